// Figures of the frame loop to keep an eye on: the allocations of an idle frame, and the time until the first picture.
#include <cstdio>
#include <cstdlib>

#include "Benchmark.h"
#include "base/Frame.h"
#include "draw/Stage.h"
#include "loop/FrameLoop.h"
#include "loop/Window.h"
#include "process/Process.h"
#include "text/ShownText.h"

namespace Vantrel::Benchmarks {

// A screen of a hundred buttons with texts.
static void FillCanvas() {
    Handle<Scene::Object> canvas = Scene::Object::Create<Scene::Canvas>("Canvas");
    for (int i = 0; i < 100; ++i) {
        Handle<Scene::Object> button = Scene::Object::Create<Scene::RawImage, Scene::Group>("");
        button->SetParent(canvas.Get());
        button->rect.anchorMin = {i % 10 / 10.0f, i / 10 / 10.0f};
        button->rect.anchorMax = button->rect.anchorMin + Vector2{0.09f, 0.09f};
        Handle<Scene::Object> text = Scene::Object::Create<Text::ShownText>("");
        text->SetParent(button.Get());
        text->Get<Text::ShownText>()->text = "Button " + std::to_string(i);
        text->GetGraphic()->color = {0, 0, 0, 1};
    }
}

static const Benchmark idle("frame/idle", [](Race&) {
    Loop::Window window(Loop::Window::Kind::Offscreen, 1422, 800);
    FillCanvas();
    auto runFrames = [](int count) {
        for (int i = 0; i < count; ++i) Loop::RunFrame(Frame::Time() + 1 / 60.0);
    };
    runFrames(30);
    long before = Allocations();
    runFrames(100);
    std::printf("frame/idle allocations %ld\n", Allocations() - before);
    Loop::TearDown();
});

// Measured from outside, as a player would: this program starts a copy of itself that only draws one picture.
static const Benchmark firstPicture("frame/first-picture", [](Race&) {
    if (std::getenv("VANTREL_ONLY_FIRST_PICTURE")) {
        Loop::Window window(Loop::Window::Kind::Offscreen, 1422, 800);
        FillCanvas();
        Loop::RunFrame(Frame::RealTime());
        Draw::ReadFrame();
        std::_Exit(0);
    }
    setenv("VANTREL_ONLY_FIRST_PICTURE", "1", 1);
    double best = 1e9;
    for (int turn = 0; turn < 5; ++turn) {
        double start = Frame::RealTime();
        Process({"/proc/self/exe", "frame/first-picture"}).Wait();
        best = std::min(best, Frame::RealTime() - start);
    }
    unsetenv("VANTREL_ONLY_FIRST_PICTURE");
    std::printf("frame/first-picture seconds %.2f\n", best);
});

}  // namespace Vantrel::Benchmarks
