#include "gallery/Gallery.h"

#include <cstdio>
#include <filesystem>

#include "App.h"
#include "Audio/MenuMusic.h"
#include "Canvas/CanvasSystem.h"
#include "Canvas/GlowSystem.h"
#include "Devices/CameraSystem.h"
#include "Internationalization/Catalogue.h"
#include "Internationalization/TextKeys.h"
#include "Lifecycle/LifecycleSystem.h"
#include "Routing/MainRouter.h"
#include "Routing/Screens.h"
#include "Settings/Settings.h"
#include "Theme/ThemeSystem.h"
#include "UI/Common/Containers.h"
#include "UI/CompositeWidget.h"
#include "UI/Hooks.h"
#include "UI/NativeWidget.h"
#include "UI/Popup/PopupExtensions.h"
#include "base/Frame.h"
#include "draw/Stage.h"
#include "files/DataFolder.h"
#include "files/Files.h"
#include "gallery/Samples.h"
#include "input/Input.h"
#include "input/Receiver.h"
#include "loop/Display.h"
#include "loop/FrameLoop.h"
#include "loop/Window.h"
#include "support/TestFolder.h"
#include "text/TextField.h"

namespace Vantrel::Gallery {

namespace {

auto& AllPages() {
    static std::map<std::string, PageEntry> pages;
    return pages;
}

// Gives a page its own lifetime: whatever it watches and animates ends with it.
struct ShownPage : UI::CompositeWidget {
    explicit ShownPage(MakePage makePage) : make(std::move(makePage)) {}
    Handle<UI::Widget> Setup() override { return New<UI::Common::Div>()->Children({make()}); }
    MakePage make;
};

struct Drawing : UI::NativeWidget {
    explicit Drawing(std::function<void(Scene::Object&)> buildPage) : build(std::move(buildPage)) {}
    Handle<Scene::Object> Build() override { return Scene::Object::Create("Drawing"); }
    void Bind() override { build(GetObject()); }
    std::function<void(Scene::Object&)> build;
};

// Shows a control in use. There is only one pointer, so the control gets made-up events.
template <class Receiver> struct Used : UI::CompositeWidget {
    Used(Handle<UI::Widget> usedControl, void (*useReceiver)(Receiver&)) : control(std::move(usedControl)), use(useReceiver) {
        width = control->width;
        height = control->height;
        margin = control->margin;
    }
    Handle<UI::Widget> Setup() override {
        OnMounted([this] { GetObject().template ForEach<Receiver>(use); });
        return control;
    }
    Handle<UI::Widget> control;
    void (*use)(Receiver&);
};

[[clang::no_destroy]] Handle<UI::Widget> shownWidget, pageTurner;
[[clang::no_destroy]] Handle<Routing::Router> router;  // of the screen that is shown in place of a widget
[[clang::no_destroy]] std::optional<Task<>> opening;
[[clang::no_destroy]] Handle<Runtimes::Runtime> run;

Task<> ShowScreen(PageEntry page) {
    Ref isMounted(false);
    auto screenRouter = router = New<Routing::MainRouter>()->Activate()->Push([=] {
        auto screen = page.makeScreen();
        screen->OnMounted([isMounted] { isMounted.Set(true); });
        return screen;
    });
    co_await screenRouter->CurrentTransition();
    while (!isMounted.Value() && screenRouter->Routes().Get().Size() > 0) co_await Frame::Next();
    if (page.then && screenRouter == router && screenRouter->Routes().Get().Size() > 0) {
        try {
            co_await page.then(Handle<Routing::Route>(screenRouter->Routes().Get()[0].route.Get()));
        } catch (const Cancelled&) {  // the page was turned, and another screen may be open by now
        }
        co_await screenRouter->CurrentTransition();
    }
    if (screenRouter != router) screenRouter->RemoveAll();
}

// Makes texts as long as a translation may be: half as long again, and with higher letters. Also scales the interface up.
void ShowLongWords() {
    Settings::UI::Scale.Set(1.25f);
    for (auto& row : I18n::Rows) {
        std::string extension;
        for (char c : row.words.substr(0, row.words.size() / 2)) extension += c == '{' || c == '}' || c == '\n' ? ' ' : c;
        I18n::FindText(row.path).Set(Join(row.words, extension.empty() ? "" : " Ä", extension));
    }
    I18n::NotifyUpdate();
}

void ShowTheme(bool isLight) {
    Theme::ThemeSystem::OverrideTheme().Set(isLight ? Theme::Default::LightTheme() : Theme::Default::DarkTheme());
}

// Turns the pages when its left or right half is pressed, or by the arrow keys, unless the user is typing a text.
struct PageTurner : Input::KeyReceiver {
    static inline std::string page = "play";
    bool isPageInUse = false;  // then the back key goes to the page

    unsigned Handles() const override { return Pressing; }
    void PointerDown(Vector2 position) override {
        TakeFocus();
        Turn(position.x < Display::Width() / 2 ? -1 : 1);
    }
    void KeyPressed(const Loop::KeyEvent& key) override {
        if (key.key == Loop::Key::Left) Turn(-1);
        if (key.key == Loop::Key::Right) Turn(1);
        if (key.key == Loop::Key::Up || key.key == Loop::Key::Down) ShowTheme(key.key == Loop::Key::Up);
        if (key.key == Loop::Key::Escape) isPageInUse ? Loop::SendMessage("BackButtonPressed", "") : Loop::Quit();
    }
    void FocusLost() override { isPageInUse = true; }
    void Turn(int direction) {
        auto place = Pages().find(page);
        if (direction < 0) place = std::prev(place == Pages().begin() ? Pages().end() : place);
        if (direction > 0 && ++place == Pages().end()) place = Pages().begin();
        page = place->first;
        Show(page);
        TakeFocus();  // also from a text field that the page shows
        isPageInUse = false;
        GetObject().Children()[0]->Children()[0]->Get<Text::ShownText>()->text = "←   " + page + "   →";
    }
};

void AddTurner(Scene::Object& canvas) {
    Handle<Scene::Object> bar = Add<Scene::RawImage, PageTurner>(canvas, {-200, 4, 400, 40});
    bar->rect.anchorMin.x = bar->rect.anchorMax.x = 0.5f;  // in the middle of any window
    bar->GetGraphic()->color = {1, 1, 1, 0.1f};
    AddText(*bar, {0, 0, 400, 40}, "", 24).anchor = Text::Anchor::MiddleCenter;
    bar->Get<PageTurner>()->Turn(0);
    // Takes the focus back, which is lost whenever something is pressed on a page or opens over it.
    Watch(Lifecycle::LifecycleSystem::Time(), [bar](double) {
        if (!Input::FocusedObject()) bar->Get<PageTurner>()->TakeFocus();
    });
}

}  // namespace

Page::Page(const char* name, MakePage make) { AllPages()[name] = {.make = std::move(make)}; }
Page::Page(const char* name, std::function<void(Scene::Object& canvas)> build) {
    AllPages()[name] = {.make = [build] { return New<Drawing>(build); }, .followsTheme = false};
}
Page::Page(const char* name, Routing::MakeRoute make, Then then) {
    AllPages()[name] = {.makeScreen = std::move(make), .then = std::move(then)};
}
Page::Page(const char* name, StartRun start) { AllPages()[name] = {.startRun = std::move(start)}; }
Page::Page(const char* name, double seconds, MakePage make) {
    AllPages()[name] = {.make = std::move(make), .seconds = seconds};
}
const std::map<std::string, PageEntry>& Pages() { return AllPages(); }

using Hooks::ClickableHook;
Handle<UI::Widget> Hovered(Handle<UI::Widget> control) {
    return New<Used<ClickableHook>>(std::move(control), [](ClickableHook& hook) { hook.onEnter(); });
}
Handle<UI::Widget> Pressed(Handle<UI::Widget> control) {
    return New<Used<ClickableHook>>(std::move(control), [](ClickableHook& hook) { hook.onDown(); });
}
Handle<UI::Widget> Edited(Handle<UI::Widget> control) {
    return New<Used<Text::TextField>>(std::move(control), [](Text::TextField& field) {
        field.Clicked();
        field.KeyPressed({.key = Loop::Key::End, .hasControl = true});
        field.KeyPressed({.key = Loop::Key::Left, .hasShift = true, .hasControl = true});
    });
}

static void Clear() {
    Spawn(UI::Popup::CancelAll());
    if (auto widget = std::exchange(shownWidget, nullptr)) widget->Destroy();
    if (auto screens = std::exchange(router, nullptr)) screens->RemoveAll();
    if (auto running = std::exchange(run, nullptr)) running->Dispose();
}

void Show(const std::string& name) {
    Clear();
    const PageEntry& page = AllPages().at(name);
    if (page.makeScreen) return Spawn(opening.emplace(ShowScreen(page)));
    if (page.startRun) {
        run = page.startRun(Clear);
        return;
    }
    shownWidget = New<ShownPage>(page.make);
    shownWidget->Render();
}

void ShowBackground() {
    Camera::CameraSystem::SetToAlternatingBackground();
    Canvas::CanvasSystem::SetBackgroundAlpha(Theme::ThemeSystem::BackgroundAlpha);
    Glow::GlowSystem::EnableRandom(true);
}

void Open() {
    ShowBackground();
    Audio::MenuMusic::Start(Frame::Time() + 1);
    struct Bar : Drawing {
        using Drawing::Drawing;
        UI::Layer GetLayer() const override { return UI::Layer::Developer; }
    };
    pageTurner = New<Bar>(AddTurner);
    pageTurner->Render();
}

void Close() {
    Glow::GlowSystem::EnableRandom(false);
    Audio::MenuMusic::Disable();
    Clear();
    std::exchange(pageTurner, nullptr)->Destroy();
}

int RunInWindow() {
    TestFolder data;
    Routing::GetScreens().startTitle = Open;
    return App::Run("");
}

namespace {

void RunFrames(int frames) {
    while (--frames >= 0) Loop::RunFrame(Frame::Time() + 1 / 30.0);
}

// A kind of window in which pictures of the pages are taken.
struct Look {
    const char* suffix;
    int width = 1422, height = 800;
    bool isLight = false, isForScreens = false;
    void (*prepare)() = [] {};
};
constexpr Look Looks[] = {
    {""},
    {"-upright", 960, 1080, false, true},  // half of a common screen
    {"-light", 1422, 800, true},
    {"-long", 1422, 800, false, true, ShowLongWords},  // must be the last: the long words and the scale stay
};

void TakePicture(const std::string& name, const PageEntry& page, const std::string& path) {
    Show(name);
    if (page.startRun) RunFrames(20);  // until there is more to see
    for (int frames = 0; frames < page.seconds * 30; ++frames) {
        RunFrames(1);
        std::this_thread::sleep_for(std::chrono::milliseconds(20));  // loading pictures takes real time
    }
    // Servers take real time to answer.
    auto limit = std::chrono::steady_clock::now() + std::chrono::seconds(5);
    while (page.makeScreen && !opening->IsDone() && std::chrono::steady_clock::now() < limit) RunFrames(1);
    for (int i = 0; i < 15; ++i) {
        RunFrames(2);
        if (page.makeScreen) std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    Files::Write(path, Draw::EncodePng(Draw::ReadFrame()));
    Clear();
    if (page.makeScreen) RunFrames(20);  // until it has gone
}

void TakePictures(const Look& look, const std::string& folder, const std::string& filter) {
    Display::SetSize(look.width, look.height);
    ShowTheme(look.isLight);
    look.prepare();
    RunFrames(20);  // until everything has its new size
    for (const auto& [name, page] : Pages()) {
        if (!name.contains(filter) || (look.isLight && !page.followsTheme) || (look.isForScreens && !page.FillsScreen())) continue;
        TakePicture(name, page, folder + "/" + name + look.suffix + ".png");
    }
}

}  // namespace

int TakePictures(std::string folder, const std::string& filter) {
    std::span looks(Looks, folder.empty() ? 1 : std::size(Looks));
    if (folder.empty()) folder = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "pictures";
    Files::DataFolder::Set(folder + "/data");
    Loop::Window window(Loop::Window::Kind::Offscreen, 1422, 800);
    Input::Start();
    Frame::SetRealTime(Frame::Time);
    auto start = App::Main();
    while (!start.IsDone()) RunFrames(1);
    start.Result();
    for (const Look& look : looks) TakePictures(look, folder, filter);
    Loop::TearDown();
    Files::DeleteFolder(folder + "/data");
    std::printf("Pictures of the pages are in %s\n", folder.c_str());
    return 0;
}

}  // namespace Vantrel::Gallery
