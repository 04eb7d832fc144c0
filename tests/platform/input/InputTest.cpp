#include <gtest/gtest.h>

#include "base/Frame.h"
#include "input/Input.h"
#include "input/Receiver.h"
#include "loop/Display.h"
#include "loop/FrameLoop.h"
#include "scene/Graphics.h"

namespace Vantrel::Input {

using Phase = Loop::PointerEvent::Phase;

// Records the calls that it receives.
struct Witness : Receiver {
    std::string name;
    unsigned kinds = 0;
    std::function<void()> whenClicked;
    bool slides = false;
    static inline std::string heard;

    void Note(const std::string& what) { heard += (heard.empty() ? "" : " ") + name + "." + what; }
    unsigned Handles() const override { return kinds; }
    void PointerEntered() override { Note("enter"); }
    void PointerLeft() override { Note("leave"); }
    void PointerDown(Vector2) override { Note("down"); }
    void PointerUp(Vector2) override { Note("up"); }
    void Clicked() override {
        Note("click");
        if (whenClicked) whenClicked();
    }
    void DragExpected() override {
        Note("expect");
        if (slides) TakePress();
    }
    void DragBegan(Vector2 at) override { Note("begin" + std::to_string(int(at.x))); }
    void Dragged(Vector2 at) override { Note("drag" + std::to_string(int(at.x))); }
    void DragEnded() override { Note("end"); }
    void Scrolled(Vector2 way) override { scrolled = scrolled + way; }
    static inline Vector2 scrolled;
};

// A list with a button and a slider in it, on a canvas of one unit to a pixel.
struct InputTest : testing::Test {
    static constexpr unsigned Button = Receiver::Hovering | Receiver::Pressing, Slider = Receiver::Pressing | Receiver::Dragging;

    InputTest() {
        Display::SetSize(1422, 800);
        Witness::heard.clear();
        Start();
    }
    ~InputTest() override {
        list = button = slider = canvas = nullptr;
        Loop::TearDown();
    }
    Handle<Scene::Object> Add(Scene::Object& parent, float left, float right, const char* name, unsigned kinds) {
        Handle<Scene::Object> made = Scene::Object::Create<Scene::RawImage>(name);
        made->SetParent(&parent);
        made->rect.anchorMax = {0, 0};
        made->rect.SetOffsets({left, 0}, {right, 100});
        AddWitness(*made, name, kinds);
        return made;
    }
    void AddWitness(Scene::Object& object, const char* name, unsigned kinds) {
        Witness& witness = object.Add<Witness>();
        witness.name = name;
        witness.kinds = kinds;
    }

    // Runs a frame with these events, and returns the recorded calls.
    std::string Frame(std::vector<std::tuple<Phase, int, float>> events = {}) {
        for (auto [phase, pointer, x] : events) Loop::Push({time, Loop::PointerEvent{phase, pointer, {x, 50}}});
        return RunFrame();
    }
    std::string RunFrame() {
        Loop::RunFrame(time += 1 / 64.0);
        return std::exchange(Witness::heard, "");
    }

    double time = Frame::Time();
    Handle<Scene::Object> canvas = Scene::Object::Create<Scene::Canvas>("Canvas");
    Handle<Scene::Object> list = Add(*canvas, 0, 600, "list", Receiver::Dragging);
    Handle<Scene::Object> button = Add(*list, 0, 200, "button", Button);
    Handle<Scene::Object> slider = Add(*list, 200, 400, "slider", Slider);
};

TEST_F(InputTest, ClicksHoverAndLeave) {
    EXPECT_EQ(Frame({{Phase::Down, 1, 50}}), "button.enter list.expect button.down");
    EXPECT_EQ(Frame({{Phase::Up, 1, 55}}), "button.up button.click button.leave");
    // The mouse pointer is still over the button.
    EXPECT_EQ(Frame({{Phase::Move, 0, 50}}), "button.enter");
    EXPECT_EQ(Frame({{Phase::Down, 2, 50}, {Phase::Up, 2, 50}, {Phase::Move, 0, 50}}),
        "list.expect button.down button.up button.click");
    EXPECT_EQ(Frame({{Phase::Cancel, 0, 0}}), "button.leave");
    // A second finger starts nothing, whatever it does.
    EXPECT_EQ(Frame({{Phase::Down, 3, 50}, {Phase::Down, 4, 300}, {Phase::Up, 4, 300}}),
        "button.enter list.expect button.down");
    EXPECT_EQ(Frame({{Phase::Cancel, 3, 50}}), "button.up button.leave");
    // A child whose receiver handles nothing leaves its events to its parent.
    Add(*button, 0, 200, "icon", 0);
    EXPECT_EQ(Frame({{Phase::Down, 5, 50}, {Phase::Up, 5, 550}}), "button.enter list.expect button.down button.up button.leave");
    // On a sharp screen, a finger that means to rest moves over more pixels.
    Display::SetSize(2844, 1600);
    EXPECT_EQ(Frame({{Phase::Down, 6, 50}, {Phase::Move, 6, 65}, {Phase::Up, 6, 65}}),
        "button.enter list.expect button.down button.up button.click button.leave");
}

TEST_F(InputTest, DragsGoToTheNearestThatTakesThem) {
    // A drag that begins on a button moves the list, and does not click the button.
    EXPECT_EQ(Frame({{Phase::Down, 1, 50}}), "button.enter list.expect button.down");
    EXPECT_EQ(Frame({{Phase::Move, 1, 58}}), "");
    EXPECT_EQ(Frame({{Phase::Move, 1, 60}, {Phase::Move, 1, 70}}), "button.up list.begin70 list.drag70");
    EXPECT_EQ(Frame({{Phase::Move, 1, 50}, {Phase::Up, 1, 50}}), "list.drag50 list.end button.leave");

    // A slider takes the drag itself, and may be clicked. All receivers of an object get the calls.
    AddWitness(*slider, "face", Button);
    EXPECT_EQ(Frame({{Phase::Down, 2, 250}, {Phase::Move, 2, 300}, {Phase::Up, 2, 300}}),
        "face.enter slider.expect list.expect slider.down face.down slider.begin300 slider.drag300 slider.up face.up "
        "slider.click face.click slider.end face.leave");

    // But a list that slides is only stopped and dragged on: the slider keeps its value.
    list->GetAll<Witness>()[0]->slides = true;
    EXPECT_EQ(Frame({{Phase::Down, 3, 250}, {Phase::Move, 3, 300}, {Phase::Up, 3, 300}}),
        "face.enter slider.expect list.expect list.begin300 list.drag300 list.end face.leave");
    Add(*list, 400, 600, "inner", Receiver::Dragging);
    EXPECT_EQ(Frame({{Phase::Down, 4, 450}, {Phase::Move, 4, 500}, {Phase::Up, 4, 500}}),
        "inner.expect list.expect list.begin500 list.drag500 list.end");
}

TEST_F(InputTest, WhatIsHiddenHearsTheEndAndWhatIsDestroyedNothing) {
    Frame({{Phase::Down, 1, 50}});
    button->SetActive(false);
    EXPECT_EQ(Frame(), "button.up button.leave");
    button->SetActive(true);
    EXPECT_EQ(Frame({{Phase::Up, 1, 50}}), "");

    Frame({{Phase::Down, 2, 50}, {Phase::Move, 2, 80}});
    list->SetActive(false);
    EXPECT_EQ(Frame(), "list.end button.leave");
    list->SetActive(true);
    Frame({{Phase::Up, 2, 80}});

    Frame({{Phase::Down, 3, 50}});
    button->Destroy();
    EXPECT_EQ(Frame({{Phase::Up, 3, 50}}), "");

    // A click may destroy the list that contains it. If one handler fails, the others are still called.
    slider->GetAll<Witness>()[0]->whenClicked = [&] {
        list->Destroy();
        throw Error("a click that fails");
    };
    AddWitness(*slider, "other", Receiver::Pressing);
    EXPECT_EQ(Frame({{Phase::Down, 4, 250}, {Phase::Up, 4, 250}}),
        "slider.expect list.expect slider.down other.down slider.up other.up slider.click other.click");
    EXPECT_EQ(Frame({{Phase::Down, 5, 250}}), "");
}

TEST_F(InputTest, TheWheelScrollsListsInTheirDirection) {
    auto turn = [&](Vector2 steps, int frames) {
        Loop::Push({time, Loop::WheelEvent{{250, 50}, steps}});
        for (int i = 0; i < frames; ++i) RunFrame();
        Vector2 way = std::exchange(Witness::scrolled, {});
        return Vector2{std::round(way.x), std::round(way.y)};
    };
    AddWitness(*list, "wheel", Receiver::Scrolling);
    EXPECT_EQ(turn({-2, 1}, 30), Vector2(96, -48));
    EXPECT_EQ(turn({0, 1}, 30), Vector2(0, -48));
    // A list that moves only sideways is turned by every wheel, but not within one that scrolls up and down.
    list->GetAll<Witness>()[1]->kinds = Receiver::ScrollingSideways;
    EXPECT_EQ(turn({0, -1}, 30), Vector2(-48, 0));
    AddWitness(*canvas, "page", Receiver::Scrolling);
    EXPECT_EQ(turn({0, -1}, 30), Vector2(0, 96)) << "each of both is told";

    turn({0, -8}, 1);
    Frame({{Phase::Down, 1, 450}});
    EXPECT_EQ(turn({}, 5), Vector2()) << "a press ends it";
}

TEST_F(InputTest, ListsTouches) {
    struct Seen {
        int id;
        Touch::Phase phase;
        double time, startTime;
        float x, startX;
        bool operator==(const Seen&) const = default;
    };
    auto frame = [&](std::vector<Loop::Event> events) {
        for (Loop::Event& event : events) Loop::Push(std::move(event));
        RunFrame();
        std::vector<Seen> seen;
        for (const Touch& touch : Touches()) {
            seen.push_back({touch.id, touch.phase, touch.time, touch.startTime, touch.position.x, touch.startPosition.x});
        }
        return seen;
    };
    auto event = [](double at, Phase phase, int id, float x) { return Loop::Event{at, Loop::PointerEvent{phase, id, {x, 50}}}; };
    using enum Touch::Phase;

    EXPECT_EQ(frame({event(1, Phase::Down, 1, 10), event(1.125, Phase::Move, 1, 20), event(1.25, Phase::Down, 2, 90)}),
        (std::vector<Seen>{{1, Down, 1.125, 1, 20, 10}, {2, Down, 1.25, 1.25, 90, 90}}));
    // A tap within a single frame is reported once, and so is the end of a touch.
    EXPECT_EQ(frame({event(1.5, Phase::Cancel, 1, 30), event(1.5, Phase::Down, 3, 5), event(1.75, Phase::Up, 3, 6)}),
        (std::vector<Seen>{{1, Cancelled, 1.5, 1, 30, 10}, {2, Down, 1.25, 1.25, 90, 90}, {3, Ended, 1.75, 1.5, 6, 5}}));
    EXPECT_EQ(frame({event(2, Phase::Move, 0, 30)}), (std::vector<Seen>{{2, Down, 1.25, 1.25, 90, 90}}));
}

}  // namespace Vantrel::Input
