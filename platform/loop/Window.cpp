#include "loop/Window.h"

#include <SDL2/SDL.h>

#include "base/Error.h"
#include "base/Frame.h"
#include "base/Log.h"
#include "draw/Gpu.h"
#include "draw/Stage.h"
#include "loop/Activation.h"
#include "loop/Display.h"
#include "loop/FrameLoop.h"
#include "process/DesktopLinks.h"
#include "web/Uri.h"

#if __has_feature(address_sanitizer)
// Graphics drivers stay loaded, since the report of leaks could not name a library that is gone. The libraries for
// fonts and D-Bus keep memory until the end, and so does the C library for the paths of languages.
extern "C" int dlclose(void*) { return 0; }
extern "C" const char* __lsan_default_options() { return "print_suppressions=0"; }
extern "C" const char* __lsan_default_suppressions() { return "leak:libfontconfig\nleak:libdbus\nleak:argz_add_sep\n"; }
#endif

namespace Vantrel::Loop {

static Window* openWindow = nullptr;
static std::string clipboard;  // when there is no window
static std::string openedOutside;
static SDL_Haptic* motor = nullptr;
static Vibration vibration;

Window* OpenWindow() { return openWindow; }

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
    if (rates.empty()) Log(LogLevel::Warning, "The display does not tell its refresh rates");
    Display::SetRefreshRates(current, std::move(rates));
}

// Leaves room for the window's borders.
static void FitOnDisplay(int& width, int& height) {
    SDL_Rect room;
    if (SDL_GetDisplayUsableBounds(0, &room) != 0) return;
    float wanted = SDL_GetCurrentVideoDriver() == std::string_view("x11") ? XWindow::Scale() : 1;
    float scale = std::min({wanted, room.w * 0.95f / static_cast<float>(width), room.h * 0.9f / static_cast<float>(height)});
    width = static_cast<int>(static_cast<float>(width) * scale);
    height = static_cast<int>(static_cast<float>(height) * scale);
}

static bool HasDisplay() { return std::getenv("DISPLAY") || std::getenv("WAYLAND_DISPLAY"); }

void ShowFailure(const std::string& reason) {
    if (HasDisplay()) SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, "Vantrel", reason.c_str(), nullptr);
}

// Without a display, SDL must be told to draw offscreen. With one, it must not fall back to that when no other driver works.
static void OpenVideo(bool isOnDisplay) {
    constexpr const char* OffscreenDriver = "offscreen";
    if (!isOnDisplay) SDL_SetHint(SDL_HINT_VIDEODRIVER, OffscreenDriver);
    Check(SDL_InitSubSystem(SDL_INIT_VIDEO) == 0);
    bool isChosen = SDL_GetHint(SDL_HINT_VIDEODRIVER);
    if (isChosen || SDL_GetCurrentVideoDriver() != std::string_view(OffscreenDriver)) return;
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
    throw Error("Cannot open a window: the display does not answer");
}

Window::Window(Kind kind, int width, int height) : kind_(kind) {
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");  // don't report a finger as a mouse, too
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");  // the click that gives the window the focus counts too
    SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");
    SDL_SetHint(SDL_HINT_IME_SHOW_UI, "1");
    if (!HasDisplay()) kind_ = Kind::Offscreen;
    OpenVideo(IsOnDisplay());
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
    if (IsOnDisplay()) FitOnDisplay(width, height);
    window_ = SDL_CreateWindow("Vantrel", SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height,
        SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI | SDL_WINDOW_HIDDEN);
    Check(window_);
    SDL_SetWindowMinimumSize(window_, 270, 270);
    context_ = SDL_GL_CreateContext(window_);
    Check(context_);
    Draw::Gpu::Open();
    SDL_GL_SetSwapInterval(0);  // the loop keeps the pace itself, so that events are dated when they arrive
    SDL_EnableScreenSaver();
    SDL_StopTextInput();
    if (IsOnDisplay()) {
        SDL_GL_GetDrawableSize(window_, &width, &height);
        ReadDisplay(window_);
        if (SDL_InitSubSystem(SDL_INIT_HAPTIC) == 0 && SDL_NumHaptics() > 0) motor = SDL_HapticOpen(0);
        if (motor && SDL_HapticRumbleInit(motor) != 0) motor = nullptr;
    }
    Display::SetSize(width, height);
    Draw::ForgetFrame();
    xWindow_.emplace(window_);
    waylandPointers_ = HearWaylandPointers(window_, std::bind_front(&Window::TakePointer, this));
    waylandPictures_.emplace(window_);
    openWindow = this;
    Frame::SetWakeUp([] {
        SDL_Event wakeUp{.type = SDL_USEREVENT};
        SDL_PushEvent(&wakeUp);
    });
}

Window::~Window() {
    Frame::SetWakeUp(nullptr);
    openWindow = nullptr;
    waylandPictures_.reset();
    waylandPointers_ = nullptr;
    xWindow_.reset();
    Draw::Gpu::Close();
    SDL_GL_DeleteContext(context_);
    SDL_DestroyWindow(window_);
    SDL_QuitSubSystem(SDL_INIT_VIDEO | (IsOnDisplay() ? SDL_INIT_HAPTIC : 0));
    motor = nullptr;
}

void Window::SetIcon(const Draw::Texture& picture) {
    std::vector<uint8_t> pixels;  // from the top row down
    size_t row = static_cast<size_t>(picture.Width()) * 4;
    for (size_t at = picture.Pixels().size(); at >= row; at -= row) {
        pixels.insert(pixels.end(), picture.Pixels().begin() + (at - row), picture.Pixels().begin() + at);
    }
    SDL_Surface* icon = SDL_CreateRGBSurfaceWithFormatFrom(pixels.data(), picture.Width(), picture.Height(), 32,
        static_cast<int>(row), SDL_PIXELFORMAT_RGBA32);
    SDL_SetWindowIcon(window_, icon);
    SDL_FreeSurface(icon);
}

void Window::Show() {
    SDL_ShowWindow(window_);
    isShown_ = true;
}
void Window::Hide() { SDL_HideWindow(window_); }
bool Window::IsHidden() const {
    bool isAway = (SDL_GetWindowFlags(window_) & (SDL_WINDOW_HIDDEN | SDL_WINDOW_MINIMIZED)) != 0;
    return IsOnDisplay() && isShown_ && (isAway || xWindow_->IsCovered() || waylandPictures_->AreUnseen());
}
void Window::Raise() {
    if (isShown_) Activate(window_);
}
void Window::Present() {
    if (isShown_) waylandPictures_->AskForNext();  // Wayland gets no picture before Show
    SDL_GL_SwapWindow(window_);
}
// With software rendering on an X server there is one buffer, which keeps its picture until the window's size changes.
// Software rendering is also where drawing less matters most.
bool Window::KeepsPicture() const { return Draw::Gpu::IsSoftware() && xWindow_->HasSize(Display::WindowSize()); }

void Window::TakeEvents(double seconds) {
    if (Display::IsKeptAwake() != isKeptAwake_) {
        isKeptAwake_ = !isKeptAwake_;
        isKeptAwake_ ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver();
    }
    SDL_Event event;
    int timeout = std::max(static_cast<int>(seconds * 1000 + 0.5), 0);
    for (bool hasEvent = SDL_WaitEventTimeout(&event, timeout); hasEvent; hasEvent = SDL_PollEvent(&event)) {
        Take(event, xWindow_->TimeOf(event));
    }
    xWindow_->Clear();
}

// Shortcuts are Latin letters. If the keyboard's layout has none, the place of the key counts.
static SDL_Keycode ToLatin(SDL_Keysym key) {
    bool hasLatin = SDL_GetScancodeFromKey(SDLK_a) != SDL_SCANCODE_UNKNOWN;
    if (hasLatin || key.scancode < SDL_SCANCODE_A || key.scancode > SDL_SCANCODE_Z) return key.sym;
    return SDLK_a + (key.scancode - SDL_SCANCODE_A);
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

constexpr int64_t Mouse = -1;  // fingers have numbers of their own

// Converts from the window's units, which may be several pixels each, to pixels of the picture.
static Vector2 ToPixel(Vector2 place, Vector2 size) {
    Vector2 inWindow = Vector2{place.x / size.x, 1 - place.y / size.y} * Display::WindowSize();
    Rect picture = Display::PlaceInWindow();
    return (inWindow - picture.Min()) * (Display::Width() / picture.width);
}

// The mouse tells the pixel that it is on; its first row and column are 0.
static Vector2 MiddleOf(int x, int y) { return {static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f}; }

static Vector2 SizeOf(SDL_Window* window) {
    int width = 1, height = 1;
    SDL_GetWindowSize(window, &width, &height);
    return {static_cast<float>(width), static_cast<float>(height)};
}

void Window::TakePointer(PointerEvent::Phase phase, int64_t device, Vector2 place, double time) {
    using Phase = PointerEvent::Phase;
    Vector2 size = SizeOf(window_);
    // The upper and the right edge belong to the picture.
    if (place.x == size.x) place.x -= 0.5f;
    if (place.y == 0) place.y = 0.5f;
    Vector2 pixel = ToPixel(place, size);
    auto push = [&](Phase what, int32_t number) { Push({time, PointerEvent{what, number, pixel}}); };
    auto press = std::ranges::find(presses_, device, &Press::device);
    if (phase == Phase::Down && press == presses_.end()) press = presses_.insert(press, {device, ++lastPress_, pixel});
    if (press != presses_.end()) push(phase, press->number);
    else if (device == Mouse && phase == Phase::Move) push(phase, 0);
    if (press == presses_.end()) return;
    press->pixel = pixel;
    if (phase != Phase::Up && phase != Phase::Cancel) return;
    presses_.erase(press);
    if (device == Mouse) push(Phase::Move, 0);  // a finger is gone, the mouse is still there
}

// Releases are not reported while the window is hidden, so all presses are cancelled.
void Window::CancelPresses(double time) {
    xWindow_->ReleaseMouse();
    for (const Press& press : std::exchange(presses_, {})) {
        Push({time, PointerEvent{PointerEvent::Phase::Cancel, press.number, press.pixel}});
    }
}

void Window::Take(const SDL_Event& event, double time) {
    using Phase = PointerEvent::Phase;
    auto push = [&](auto what) { Push({time, std::move(what)}); };
    auto finger = [&](Phase phase) {
        if (!waylandPointers_) TakePointer(phase, event.tfinger.fingerId, Vector2{event.tfinger.x, event.tfinger.y} * SizeOf(window_), time);
    };
    auto mouse = [&](Phase phase, int x, int y) {
        if (!waylandPointers_) TakePointer(phase, Mouse, MiddleOf(x, y), time);
    };
    switch (event.type) {
        case SDL_FINGERDOWN: return finger(Phase::Down);
        case SDL_FINGERMOTION: return finger(Phase::Move);
        case SDL_FINGERUP: return finger(Phase::Up);
        case SDL_MOUSEMOTION: return mouse(Phase::Move, event.motion.x, event.motion.y);
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP:
            if (event.button.button != SDL_BUTTON_LEFT) return;
            return mouse(event.type == SDL_MOUSEBUTTONDOWN ? Phase::Down : Phase::Up, event.button.x, event.button.y);
        case SDL_MOUSEWHEEL: {
            Vector2 pixel = ToPixel(MiddleOf(event.wheel.mouseX, event.wheel.mouseY), SizeOf(window_));
            return push(WheelEvent{pixel, {event.wheel.preciseX, event.wheel.preciseY}});
        }
        case SDL_KEYDOWN: {
            SDL_Keysym pressed = event.key.keysym;
            Key key = ToKey(ToLatin(pressed));
            if (key == Key::Escape && event.key.repeat) return;  // holding the key goes back only once
            bool hasControl = (pressed.mod & KMOD_CTRL) != 0, hasAlt = (pressed.mod & KMOD_ALT) != 0;
            isShortcut_ = hasControl && !hasAlt && ToLatin(pressed) != pressed.sym;
            return push(KeyEvent{key, (pressed.mod & KMOD_SHIFT) != 0, hasControl, hasAlt});
        }
        case SDL_KEYUP: isShortcut_ = false; return;
        case SDL_TEXTINPUT:
            if (!isShortcut_) push(TextEvent{event.text.text});
            return;
        case SDL_TEXTEDITING: return push(CompositionEvent{event.edit.text, event.edit.start, event.edit.length});
        case SDL_TEXTEDITING_EXT:
            push(CompositionEvent{event.editExt.text, event.editExt.start, event.editExt.length});
            return SDL_free(event.editExt.text);
        case SDL_QUIT: return push(CloseEvent{});
        case SDL_USEREVENT:  // something was posted; frames are few while the window is hidden
            if (IsHidden()) AskForExtraFrame();
            return;
        case SDL_DISPLAYEVENT: return ReadDisplay(window_);  // after one is unplugged, the next may take over its number
        case SDL_WINDOWEVENT:
            switch (event.window.event) {
                case SDL_WINDOWEVENT_FOCUS_GAINED: return push(FocusEvent{true});
                case SDL_WINDOWEVENT_FOCUS_LOST: return push(FocusEvent{false});
                case SDL_WINDOWEVENT_ENTER: {
                    // Without the focus, SDL does not notice that the mouse is let go outside.
                    int x = 0, y = 0;
                    bool seemsHeld = (SDL_GetMouseState(&x, &y) & SDL_BUTTON_LMASK) != 0;
                    if (!seemsHeld || (SDL_GetGlobalMouseState(nullptr, nullptr) & SDL_BUTTON_LMASK) != 0) return;
                    xWindow_->ReleaseMouse();
                    return mouse(Phase::Cancel, x, y);
                }
                case SDL_WINDOWEVENT_LEAVE: return push(PointerEvent{Phase::Cancel, 0, {}});
                case SDL_WINDOWEVENT_HIDDEN: return CancelPresses(time);
                case SDL_WINDOWEVENT_EXPOSED: return Draw::ForgetFrame();
                case SDL_WINDOWEVENT_DISPLAY_CHANGED: return ReadDisplay(window_);
                case SDL_WINDOWEVENT_SIZE_CHANGED: {
                    int width = 1, height = 1;
                    SDL_GL_GetDrawableSize(window_, &width, &height);
                    Display::SetSize(width, height);
                    return Draw::ForgetFrame();  // also if the size is the same as before
                }
                default: return;
            }
        default: return;
    }
}

std::string GetClipboard() {
    if (!openWindow) return clipboard;
    std::unique_ptr<char, decltype(&SDL_free)> text(SDL_GetClipboardText(), SDL_free);
    return text ? text.get() : "";
}

void SetClipboard(const std::string& text) {
    if (!openWindow) clipboard = text;
    else if (SDL_SetClipboardText(text.c_str()) != 0) Log(LogLevel::Warning, SDL_GetError());
}

static Task<> ShowOutside(std::string address) {
    if (!co_await DesktopLinks::Open(address)) SendMessage("CannotOpenOutside", address);
}

void OpenOutside(const std::string& address) {
    auto uri = Web::Uri::Parse(address);
    bool isWeb = uri && !uri->host.empty() && (uri->scheme == "http" || uri->scheme == "https");
    if (!isWeb && !(uri && uri->scheme == "mailto")) {
        throw Error("Not an address to show outside the program: " + std::string(Web::ForLog(address)));
    }
    openedOutside = uri->Text();
    if (!openWindow || !openWindow->IsOnDisplay()) return;
    Within app(&Lifetime::App());  // the caller may be gone before the desktop answers
    Spawn(ShowOutside(openedOutside));
}
const std::string& OpenedOutside() { return openedOutside; }

void Vibrate(Vibration wanted) {
    vibration = wanted;
    if (motor) SDL_HapticRumblePlay(motor, wanted.strength, static_cast<Uint32>(wanted.milliseconds));
}
Vibration LatestVibration() { return vibration; }

void StartTextInput(Rect rect) {
    if (!openWindow) return;
    int width = 1;
    SDL_GetWindowSize(SDL_GL_GetCurrentWindow(), &width, nullptr);
    float unit = static_cast<float>(width) / Display::WindowSize().x;
    SDL_Rect place{static_cast<int>(rect.x * unit), static_cast<int>((Display::Height() - rect.y - rect.height) * unit),
        static_cast<int>(rect.width * unit), static_cast<int>(rect.height * unit)};
    SDL_SetTextInputRect(&place);
    if (!SDL_IsTextInputActive()) SDL_StartTextInput();  // again, it would forget an accent that waits for its letter
}

void StopTextInput() {
    if (openWindow) SDL_StopTextInput();
}

}  // namespace Vantrel::Loop
