#include "gallery/Gallery.h"

#include <cstdio>

#include "base/Frame.h"
#include "draw/Stage.h"
#include "files/Files.h"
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

struct PageTurner : Loop::Receiver {
    void OnMessage(std::string_view name, std::string_view) override {
        if (name == "BackButtonPressed") Loop::Quit();
    }
};

int Run() {
    Loop::Window window(Loop::Window::Kind::OnDisplay, 1422, 800);
    Scene::Object::Create<PageTurner>("Lifecycle");
    Scene::Object::Create<Draw::Camera>("Camera")->Get<Draw::Camera>()->clearColor = {0.03f, 0.03f, 0.1f, 1};
    if (window.IsOnDisplay()) {
        auto page = Pages().begin();
        Show(page->first);
        Loop::SetInput({.touches = [&page](std::span<const Loop::Event> events) {
            for (const Loop::Event& event : events) {
                auto* key = std::get_if<Loop::KeyEvent>(&event.what);
                if (!key || (key->key != Loop::Key::Left && key->key != Loop::Key::Right)) continue;
                auto [first, last] = std::pair{Pages().begin(), std::prev(Pages().end())};
                if (key->key == Loop::Key::Right) page = page == last ? first : std::next(page);
                else page = page == first ? last : std::prev(page);
                Show(page->first);
            }
        }});
        Loop::Run();
    } else {
        TakePictures();
    }
    std::exchange(shown, nullptr)->End();
    Loop::TearDown();
    return 0;
}

}  // namespace Vantrel::Gallery
