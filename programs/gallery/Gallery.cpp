#include "gallery/Gallery.h"

#include <cstdio>
#include <filesystem>

#include "App.h"
#include "Audio/PreviewSystem.h"
#include "Canvas/CanvasSystem.h"
#include "Canvas/GlowSystem.h"
#include "Devices/CameraSystem.h"
#include "Theme/ThemeSystem.h"
#include "UI/Common/Containers.h"
#include "UI/CompositeWidget.h"
#include "UI/Hooks.h"
#include "UI/NativeWidget.h"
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
#include "text/TextField.h"

namespace Vantrel::Gallery {

namespace {

auto& AllPages() {
    static std::map<std::string, PageEntry> pages;
    return pages;
}

// What a page watches and moves ends with it.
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

// There is only one pointer, so the control is told of events that never were.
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

[[clang::no_destroy]] Handle<UI::Widget> shown, turner;

void ShowTheme(bool isLight) {
    Theme::ThemeSystem::OverrideTheme().Set(isLight ? Theme::Default::LightTheme() : Theme::Default::DarkTheme());
}

// Pressed on its left half or its right half, or by the arrow keys from then on.
struct PageTurner : Input::KeyReceiver {
    static inline std::string page = "play";

    unsigned Handles() const override { return Pressing; }
    void PointerDown(Vector2 position) override {
        TakeFocus();
        Turn(position.x < Display::Width() / 2 ? -1 : 1);
    }
    void KeyPressed(const Loop::KeyEvent& key) override {
        if (key.key == Loop::Key::Left) Turn(-1);
        if (key.key == Loop::Key::Right) Turn(1);
        if (key.key == Loop::Key::Up || key.key == Loop::Key::Down) ShowTheme(key.key == Loop::Key::Up);
        if (key.key == Loop::Key::Escape) Loop::Quit();
    }
    void Turn(int direction) {
        auto place = Pages().find(page);
        if (direction < 0) place = std::prev(place == Pages().begin() ? Pages().end() : place);
        if (direction > 0 && ++place == Pages().end()) place = Pages().begin();
        page = place->first;
        Show(page);
        GetObject().Children()[0]->Children()[0]->Get<Text::ShownText>()->text = "←   " + page + "   →";
    }
};

void AddTurner(Scene::Object& canvas) {
    Handle<Scene::Object> bar = Add<Scene::RawImage, PageTurner>(canvas, {511, 4, 400, 40});
    bar->GetGraphic()->color = {1, 1, 1, 0.1f};
    AddText(*bar, {0, 0, 400, 40}, "", 24).anchor = Text::Anchor::MiddleCenter;
    bar->Get<PageTurner>()->Turn(0);
    bar->Get<PageTurner>()->TakeFocus();
}

}  // namespace

Page::Page(const char* name, MakePage make) { AllPages()[name] = {std::move(make), true}; }
Page::Page(const char* name, std::function<void(Scene::Object& canvas)> build) {
    AllPages()[name] = {[build] { return New<Drawing>(build); }, false};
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

void Show(const std::string& name) {
    if (shown) shown->Destroy();
    shown = New<ShownPage>(AllPages().at(name).make);
    shown->Render();
}

void ShowBackground() {
    Camera::CameraSystem::SetToAlternatingBackground();
    Canvas::CanvasSystem::SetBackgroundAlpha(Theme::ThemeSystem::BackgroundAlpha);
    Glow::GlowSystem::EnableRandom(true);
}

void Open() {
    ShowBackground();
    Preview::PreviewSystem::Start(Frame::Time() + 1);
    struct Bar : Drawing {
        using Drawing::Drawing;
        UI::Layer GetLayer() const override { return UI::Layer::Developer; }
    };
    turner = New<Bar>(AddTurner);
    turner->Render();
}

void Close() {
    Glow::GlowSystem::EnableRandom(false);
    Preview::PreviewSystem::Disable();
    std::exchange(shown, nullptr)->Destroy();
    std::exchange(turner, nullptr)->Destroy();
}

int TakePictures() {
    std::string folder = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "pictures";
    Files::DataFolder::Set(folder + "/data");
    Loop::Window window(Loop::Window::Kind::Offscreen, 1422, 800);
    Input::Start();
    auto run = [](int frames) {
        while (--frames >= 0) Loop::RunFrame(Frame::Time() + 1 / 60.0);
    };
    auto start = App::Main();
    while (!start.IsDone()) run(1);
    start.Result();
    for (bool isLight : {false, true}) {
        ShowTheme(isLight);
        for (const auto& [name, page] : Pages()) {
            if (isLight && !page.followsTheme) continue;
            Show(name);
            run(30);
            Files::Write(folder + "/" + name + (isLight ? "-light.png" : ".png"), Draw::EncodePng(Draw::ReadFrame()));
        }
    }
    shown = nullptr;
    Loop::TearDown();
    Files::DeleteFolder(folder + "/data");
    std::printf("There is no display. Pictures of all pages are in %s\n", folder.c_str());
    return 0;
}

}  // namespace Vantrel::Gallery
