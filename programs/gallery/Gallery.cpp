#include "gallery/Gallery.h"

#include <cstdio>

#include "base/Frame.h"
#include "draw/Stage.h"
#include "files/Files.h"
#include "gallery/Samples.h"
#include "input/Input.h"
#include "input/Receiver.h"
#include "loop/Display.h"
#include "loop/FrameLoop.h"
#include "loop/Window.h"
#include "scene/Graphics.h"

namespace Vantrel::Gallery {

static auto& AllPages() {
    static std::map<std::string, std::function<void(Scene::Object&)>> pages;
    return pages;
}
const std::map<std::string, std::function<void(Scene::Object&)>>& Pages() { return AllPages(); }

Page::Page(const char* name, std::function<void(Scene::Object& canvas)> build) { AllPages()[name] = std::move(build); }

// What watches and moves on a page ends with it.
[[clang::no_destroy]] static Handle<Lifetime> shown;

void Show(const std::string& name) {
    if (auto before = std::exchange(shown, New<Lifetime>())) before->End();
    if (Handle<Scene::Object> canvas = Scene::Object::Find("Canvas")) canvas->Destroy();
    Handle<Scene::Object> canvas = Scene::Object::Create<Scene::Canvas>("Canvas");
    Within within(shown);
    AllPages().at(name)(*canvas);
}

static void TakePictures() {
    std::string folder = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "pictures";
    for (const auto& [name, build] : Pages()) {
        Show(name);
        for (int frame = 1; frame <= 30; ++frame) Loop::RunFrame(Frame::Time() + 1 / 60.0);
        Files::Write(folder + "/" + name + ".png", Draw::EncodePng(Draw::ReadFrame()));
    }
    std::printf("There is no display. Pictures of all pages are in %s\n", folder.c_str());
}

struct Quitter : Loop::Receiver {
    void OnMessage(std::string_view name, std::string_view) override {
        if (name == "BackButtonPressed") Loop::Quit();
    }
};

// At the bottom of each page. Pressed on its left half or its right half, or by the arrow keys from then on.
struct PageTurner : Input::KeyReceiver {
    static inline std::string page;

    unsigned Handles() const override { return Pressing; }
    void PointerDown(Vector2 position) override { Turn(position.x < Display::Width() / 2 ? -1 : 1); }
    void KeyPressed(const Loop::KeyEvent& key) override {
        if (key.key == Loop::Key::Left) Turn(-1);
        if (key.key == Loop::Key::Right) Turn(1);
        if (key.key == Loop::Key::Escape) Loop::Quit();
    }
    static void Turn(int direction) {
        auto place = Pages().find(page);
        if (direction < 0) place = std::prev(place == Pages().begin() ? Pages().end() : place);
        if (direction > 0 && ++place == Pages().end()) place = Pages().begin();
        page = place->first;
        Show(page);
        Handle<Scene::Object> bar = Add<Scene::RawImage, PageTurner>(*Scene::Object::Find("Canvas"), {511, 4, 400, 40});
        bar->GetGraphic()->color = {1, 1, 1, 0.1f};
        Text::ShownText& title = AddText(*bar, {0, 0, 400, 40}, "←   " + page + "   →", 24);
        title.anchor = Text::Anchor::MiddleCenter;
        bar->Get<PageTurner>()->TakeFocus();
    }
};

int Run() {
    Loop::Window window(Loop::Window::Kind::OnDisplay, 1422, 800);
    Scene::Object::Create<Quitter>("Lifecycle");
    auto& camera = *Scene::Object::Create<Draw::Camera>("Camera")->Get<Draw::Camera>();
    camera.clearColor = {0.03f, 0.03f, 0.1f, 1};
    camera.samples = 4;
    Input::Start();
    if (window.IsOnDisplay()) {
        PageTurner::page = Pages().begin()->first;
        PageTurner::Turn(0);
        Loop::Run();
    } else {
        TakePictures();
    }
    std::exchange(shown, nullptr)->End();
    Loop::TearDown();
    return 0;
}

}  // namespace Vantrel::Gallery
