#include "loop/Window.h"

#include <SDL2/SDL.h>

#include "base/Error.h"
#include "base/Frame.h"
#include "base/Log.h"
#include "draw/Gpu.h"
#include "loop/Display.h"
#include "loop/FrameLoop.h"
#include "web/Uri.h"

#if __has_feature(address_sanitizer)
// Graphics drivers that are unloaded before the search for leaks would have no name in it, so they stay. The libraries for
// fonts and for the desktop's messages keep things until the end.
extern "C" int dlclose(void*) { return 0; }
extern "C" const char* __lsan_default_options() { return "print_suppressions=0"; }
extern "C" const char* __lsan_default_suppressions() { return "leak:libfontconfig\nleak:libdbus\n"; }
#endif

namespace Vantrel::Loop {

static Window* open = nullptr;
static std::string clipboard;  // when there is no window
static std::string openedOutside;
static SDL_Haptic* motor = nullptr;
static Vibration vibration;

Window* OpenWindow() { return open; }

static void Check(bool isFine) {
    if (!isFine) throw Error(std::string("Cannot open a window: ") + SDL_GetError());
}

static void ReadDisplay(SDL_Window* window) {
    int display = SDL_GetWindowDisplayIndex(window);
    SDL_DisplayMode mode;
    float current = SDL_GetCurrentDisplayMode(display, &mode) == 0 ? mode.refresh_rate : 0;
    std::vector<float> rates;
    for (int i = 0; i < SDL_GetNumDisplayModes(display); ++i) {
        if (SDL_GetDisplayMode(display, i, &mode) != 0 || mode.refresh_rate == 0) continue;
        if (std::ranges::find(rates, mode.refresh_rate) == rates.end()) rates.push_back(mode.refresh_rate);
    }
    Display::SetRefreshRates(current, std::move(rates));
}

Window::Window(Kind kind, int width, int height) : kind_(kind) {
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");  // a finger is reported once
    SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");
    SDL_SetHint(SDL_HINT_IME_SHOW_UI, "1");
    // Asked without a display, the library would complain, and then choose a driver that shows nothing.
    if (!std::getenv("DISPLAY") && !std::getenv("WAYLAND_DISPLAY")) kind_ = Kind::Offscreen;
    if (!IsOnDisplay() || SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) {
        kind_ = Kind::Offscreen;
        SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
        Check(SDL_InitSubSystem(SDL_INIT_VIDEO) == 0);
    }
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
    SDL_Window* window = SDL_CreateWindow("Vantrel", SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height,
        SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI | SDL_WINDOW_HIDDEN);
    Check(window);
    window_ = window;
    SDL_SetWindowMinimumSize(window, 480, 270);
    context_ = SDL_GL_CreateContext(window);
    Check(context_);
    Draw::Gpu::Open();
    SDL_GL_SetSwapInterval(0);  // the loop keeps the pace itself, so that events are dated when they arrive
    SDL_EnableScreenSaver();
    SDL_StopTextInput();
    if (IsOnDisplay()) {
        SDL_GL_GetDrawableSize(window, &width, &height);
        ReadDisplay(window);
        if (SDL_InitSubSystem(SDL_INIT_HAPTIC) == 0 && SDL_NumHaptics() > 0) motor = SDL_HapticOpen(0);
        if (motor && SDL_HapticRumbleInit(motor) != 0) motor = nullptr;
    }
    Display::SetSize(width, height);
    open = this;
}

Window::~Window() {
    open = nullptr;
    Draw::Gpu::Close();
    SDL_GL_DeleteContext(context_);
    SDL_DestroyWindow(static_cast<SDL_Window*>(window_));
    SDL_QuitSubSystem(SDL_INIT_VIDEO | (IsOnDisplay() ? SDL_INIT_HAPTIC : 0));
    motor = nullptr;
}

void Window::Show() { SDL_ShowWindow(static_cast<SDL_Window*>(window_)); }
void Window::Raise() { SDL_RaiseWindow(static_cast<SDL_Window*>(window_)); }
void Window::Present() { SDL_GL_SwapWindow(static_cast<SDL_Window*>(window_)); }

void Window::TakeEvents(double seconds) {
    if (Display::IsKeptAwake() != isKeptAwake_) {
        isKeptAwake_ = !isKeptAwake_;
        isKeptAwake_ ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver();
    }
    SDL_Event event;
    int timeout = std::max(static_cast<int>(seconds * 1000 + 0.5), 0);
    for (bool isThere = SDL_WaitEventTimeout(&event, timeout); isThere; isThere = SDL_PollEvent(&event)) {
        Take(&event, Frame::RealTime());
    }
}

static Key ToKey(SDL_Keycode code) {
    switch (code) {
        case SDLK_ESCAPE:
        case SDLK_AC_BACK: return Key::Escape;
        case SDLK_RETURN:
        case SDLK_KP_ENTER: return Key::Return;
        case SDLK_TAB: return Key::Tab;
        case SDLK_BACKSPACE: return Key::Backspace;
        case SDLK_DELETE: return Key::Delete;
        case SDLK_LEFT: return Key::Left;
        case SDLK_RIGHT: return Key::Right;
        case SDLK_UP: return Key::Up;
        case SDLK_DOWN: return Key::Down;
        case SDLK_HOME: return Key::Home;
        case SDLK_END: return Key::End;
        case SDLK_a: return Key::A;
        case SDLK_c: return Key::C;
        case SDLK_v: return Key::V;
        case SDLK_x: return Key::X;
        case SDLK_y: return Key::Y;
        case SDLK_z: return Key::Z;
        default: return Key::Other;
    }
}

void Window::Take(const void* taken, double time) {
    const SDL_Event& event = *static_cast<const SDL_Event*>(taken);
    using Phase = PointerEvent::Phase;
    constexpr int64_t Mouse = -1;  // fingers have numbers of their own

    // Mouse positions count in the window's units, which are several pixels on dense displays.
    int width = 1, height = 1;
    SDL_GetWindowSize(static_cast<SDL_Window*>(window_), &width, &height);
    auto toPixel = [&](float x, float y) {
        Vector2 inWindow = Vector2{x / width, 1 - y / height} * Display::WindowSize();
        Rect picture = Display::PlaceInWindow();
        return (inWindow - picture.Min()) * (Display::Width() / picture.width);
    };
    auto push = [&](auto what) { Push({time, std::move(what)}); };
    auto press = [&](Phase phase, int64_t device, Vector2 position) {
        auto place = std::ranges::find(presses_, device, &std::pair<int64_t, int32_t>::first);
        if (phase == Phase::Down && place == presses_.end()) place = presses_.insert(place, {device, ++lastPress_});
        if (place != presses_.end()) push(PointerEvent{phase, place->second, position});
        else if (device == Mouse && phase == Phase::Move) push(PointerEvent{phase, 0, position});
        if (phase != Phase::Up || place == presses_.end()) return;
        presses_.erase(place);
        if (device == Mouse) push(PointerEvent{Phase::Move, 0, position});  // a finger is gone, the mouse is still there
    };
    auto finger = [&](Phase phase) {
        press(phase, event.tfinger.fingerId, toPixel(event.tfinger.x * width, event.tfinger.y * height));
    };
    switch (event.type) {
        case SDL_FINGERDOWN: return finger(Phase::Down);
        case SDL_FINGERMOTION: return finger(Phase::Move);
        case SDL_FINGERUP: return finger(Phase::Up);
        case SDL_MOUSEMOTION: return press(Phase::Move, Mouse, toPixel(event.motion.x, event.motion.y));
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP:
            if (event.button.button != SDL_BUTTON_LEFT) return;
            return press(event.type == SDL_MOUSEBUTTONDOWN ? Phase::Down : Phase::Up, Mouse,
                toPixel(event.button.x, event.button.y));
        case SDL_MOUSEWHEEL:
            return push(WheelEvent{toPixel(event.wheel.mouseX, event.wheel.mouseY),
                {event.wheel.preciseX, event.wheel.preciseY}});
        case SDL_KEYDOWN: {
            Key key = ToKey(event.key.keysym.sym);
            if (key == Key::Escape && event.key.repeat) return;  // a held key goes back once
            int with = event.key.keysym.mod;
            return push(KeyEvent{key, (with & KMOD_SHIFT) != 0, (with & KMOD_CTRL) != 0, (with & KMOD_ALT) != 0});
        }
        case SDL_TEXTINPUT: return push(TextEvent{event.text.text});
        case SDL_TEXTEDITING: return push(CompositionEvent{event.edit.text, event.edit.start, event.edit.length});
        case SDL_TEXTEDITING_EXT:
            push(CompositionEvent{event.editExt.text, event.editExt.start, event.editExt.length});
            return SDL_free(event.editExt.text);
        case SDL_QUIT: return push(CloseEvent{});
        case SDL_WINDOWEVENT:
            switch (event.window.event) {
                case SDL_WINDOWEVENT_FOCUS_GAINED: return push(FocusEvent{true});
                case SDL_WINDOWEVENT_FOCUS_LOST: return push(FocusEvent{false});
                case SDL_WINDOWEVENT_LEAVE: return push(PointerEvent{Phase::Cancel, 0, {}});
                case SDL_WINDOWEVENT_DISPLAY_CHANGED: return ReadDisplay(static_cast<SDL_Window*>(window_));
                case SDL_WINDOWEVENT_SIZE_CHANGED:
                    SDL_GL_GetDrawableSize(static_cast<SDL_Window*>(window_), &width, &height);
                    return Display::SetSize(width, height);
                default: return;
            }
        default: return;
    }
}

std::string GetClipboard() {
    if (!open) return clipboard;
    std::unique_ptr<char, decltype(&SDL_free)> text(SDL_GetClipboardText(), SDL_free);
    return text ? text.get() : "";
}

void SetClipboard(const std::string& text) {
    if (!open) clipboard = text;
    else if (SDL_SetClipboardText(text.c_str()) != 0) Log(LogLevel::Warning, SDL_GetError());
}

void OpenOutside(const std::string& address) {
    auto uri = Web::Uri::Parse(address);
    bool isWeb = uri && !uri->host.empty() && (uri->scheme == "http" || uri->scheme == "https");
    if (!isWeb && !(uri && uri->scheme == "mailto")) throw Error("Not an address to show outside the program: " + address);
    openedOutside = uri->Text();
    if (!open || !open->IsOnDisplay()) return;
    if (SDL_OpenURL(openedOutside.c_str()) != 0) throw Error(std::string("Cannot open the browser: ") + SDL_GetError());
}
const std::string& OpenedOutside() { return openedOutside; }

void Vibrate(Vibration wanted) {
    vibration = wanted;
    if (motor) SDL_HapticRumblePlay(motor, wanted.strength, static_cast<Uint32>(wanted.milliseconds));
}
Vibration LatestVibration() { return vibration; }

void StartTextInput(Rect rect) {
    if (!open) return;
    SDL_Rect place{static_cast<int>(rect.x), static_cast<int>(Display::Height() - rect.y - rect.height),
        static_cast<int>(rect.width), static_cast<int>(rect.height)};
    SDL_SetTextInputRect(&place);
    SDL_StartTextInput();
}

void StopTextInput() {
    if (open) SDL_StopTextInput();
}

}  // namespace Vantrel::Loop
