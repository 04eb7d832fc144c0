#include "loop/InputTimes.h"

#include <SDL2/SDL.h>
#include <SDL2/SDL_syswm.h>
#include <X11/extensions/XInput2.h>

#include <chrono>

#include "base/Frame.h"
#include "base/Log.h"

namespace Vantrel::Loop {

double FromSystemTime(uint32_t milliseconds) {
    constexpr double Wrap = 4294967296, Longest = 60'000;
    std::chrono::duration<double, std::milli> now = std::chrono::steady_clock::now().time_since_epoch();
    // Both clocks are the same but for this. It is read only once, so that events of one millisecond get exactly the same time.
    static const double difference = now.count() / 1000 - Frame::RealTime();
    double age = std::remainder(now.count() - milliseconds, Wrap);
    return age > 0 && age < Longest ? std::round(now.count() - age) / 1000 - difference : Frame::RealTime();
}

// These events arise only on the main thread, while events are fetched; others may come from any thread.
static bool IsInput(const SDL_Event& event) { return event.type >= SDL_KEYDOWN && event.type <= SDL_MULTIGESTURE; }

static uint32_t SystemTimeOf(const XEvent& event) {
    switch (event.type) {
        case KeyPress:
        case KeyRelease: return static_cast<uint32_t>(event.xkey.time);
        case ButtonPress:
        case ButtonRelease: return static_cast<uint32_t>(event.xbutton.time);
        case MotionNotify: return static_cast<uint32_t>(event.xmotion.time);
        default: return 0;
    }
}

// By default, such an error ends the program: for example, if another one asks for the clipboard and ends before it gets it.
static int LogError(::Display* display, XErrorEvent* error) {
    char reason[200];
    XGetErrorText(display, error->error_code, reason, sizeof reason);
    Log(LogLevel::Warning, std::string("The display reports an error: ") + reason);
    return 0;
}

XWindow::XWindow(SDL_Window* window) {
    SDL_EventState(SDL_SYSWMEVENT, SDL_ENABLE);
    SDL_AddEventWatch(OnEvent, this);
    SDL_SysWMinfo info;
    SDL_VERSION(&info.version);
    if (!SDL_GetWindowWMInfo(window, &info) || info.subsystem != SDL_SYSWM_X11) return;
    // SDL does not ask X for this kind of message.
    auto [display, id] = std::pair(info.info.x11.display, info.info.x11.window);
    display_ = display;
    window_ = id;
    XSetErrorHandler(LogError);
    XWindowAttributes attributes;
    if (XGetWindowAttributes(display, id, &attributes)) XSelectInput(display, id, attributes.your_event_mask | VisibilityChangeMask);
}

XWindow::~XWindow() { SDL_DelEventWatch(OnEvent, this); }

float XWindow::Scale() {
    std::unique_ptr<::Display, decltype(&XCloseDisplay)> display(XOpenDisplay(nullptr), XCloseDisplay);
    const char* dotsPerInch = display ? XGetDefault(display.get(), "Xft", "dpi") : nullptr;
    return dotsPerInch ? std::clamp(std::strtof(dotsPerInch, nullptr) / 96, 1.0f, 4.0f) : 1;
}

bool XWindow::HasSize(Vector2 size) const {
    XWindowAttributes attributes;
    return display_ && XGetWindowAttributes(static_cast<::Display*>(display_), window_, &attributes) &&
        Vector2{attributes.width * 1.0f, attributes.height * 1.0f} == size;
}

void XWindow::ReleaseMouse() const {
    if (!display_) return;
    auto* display = static_cast<::Display*>(display_);
    XEvent event{.xbutton{.type = ButtonRelease, .display = display, .window = window_, .button = Button1}};
    XSendEvent(display, window_, False, NoEventMask, &event);
}

int XWindow::OnEvent(void* self, SDL_Event* event) {
    auto& [entries, entriesAtMessage, messageTime, isCovered] = static_cast<XWindow*>(self)->state_;
    if (IsInput(*event)) {
        event->common.timestamp = static_cast<Uint32>(entries.size());
        entries.push_back({event->type, messageTime});
    }
    if (event->type != SDL_SYSWMEVENT || event->syswm.msg->subsystem != SDL_SYSWM_X11) return 0;
    const XEvent& message = event->syswm.msg->msg.x11.event;
    if (message.type == VisibilityNotify) isCovered = message.xvisibility.state == VisibilityFullyObscured;
    if (message.type != GenericEvent) {
        uint32_t time = SystemTimeOf(message);
        messageTime = time ? FromSystemTime(time) : NAN;
    } else {
        int kind = message.xcookie.evtype;
        bool isTouch = kind == XI_TouchBegin || kind == XI_TouchUpdate || kind == XI_TouchEnd;
        if (!isTouch && kind != XI_Motion) return 0;
        double time = FromSystemTime(static_cast<uint32_t>(static_cast<const XIDeviceEvent*>(message.xcookie.data)->time));
        for (auto& entry : std::span(entries).subspan(entriesAtMessage)) {
            if (isTouch ? entry.type >= SDL_FINGERDOWN : entry.type == SDL_MOUSEMOTION) entry.time = time;
        }
    }
    entriesAtMessage = entries.size();
    return 0;
}

double XWindow::TimeOf(const SDL_Event& event) const {
    const auto& entries = state_.entries;
    double time = IsInput(event) && event.common.timestamp < entries.size() ? entries[event.common.timestamp].time : NAN;
    return std::isnan(time) ? Frame::RealTime() : time;
}

void XWindow::Clear() {
    state_.entries.clear();
    state_.entriesAtMessage = 0;
}

}  // namespace Vantrel::Loop
