#include "loop/Window.h"

#include <gtest/gtest.h>

#include "base/Error.h"
#include "base/Frame.h"
#include "base/Workers.h"
#include "files/Files.h"
#include "loop/Display.h"
#include "loop/FrameLoop.h"
#include "loop/InputTimes.h"
#include "process/Process.h"
#include "support/TestFolder.h"

using namespace Vantrel;

namespace {

// A virtual X display, for as long as this object lives.
struct VirtualDisplay {
    Process server{{"Xvfb", "-displayfd", "1", "-screen", "0", "1024x600x24"}};
    VirtualDisplay() {
        std::string name = ":";
        for (char digit; server.Read(&digit, 1) == 1 && digit != '\n';) name += digit;
        setenv("DISPLAY", name.c_str(), 1);
    }
};

// Runs a command that acts as the player, and returns the events from the window.
std::vector<Loop::Event> Do(Loop::Window& window, const std::string& command) {
    EXPECT_EQ(Process({"sh", "-c", command}).Wait(), 0) << command;
    std::vector<Loop::Event> events;
    Loop::SetInput({.touches = [&](std::span<const Loop::Event> taken) { events.assign(taken.begin(), taken.end()); }});
    window.TakeEvents(0.2);
    Loop::RunFrame(Frame::RealTime());
    return events;
}
template <class What> std::vector<What> Only(const std::vector<Loop::Event>& events) {
    std::vector<What> found;
    for (const Loop::Event& event : events) {
        if (auto* what = std::get_if<What>(&event.what)) found.push_back(*what);
    }
    return found;
}

}  // namespace

TEST(Window, TapsKeepTheirTimesWhileTheProgramIsBusy) {
    VirtualDisplay display;
    Loop::Window window(Loop::Window::Kind::OnDisplay, 1422, 800);
    ASSERT_TRUE(window.IsOnDisplay());
    EXPECT_LT(Display::Width(), 1024) << "it fits on the display";
    EXPECT_LT(Display::Height(), 600);
    window.Show();
    window.TakeEvents(0.5);
    Loop::RunFrame(Frame::RealTime());
    Process hand({"xdotool", "mousemove", "500", "300", "sleep", "0.1", "mousemove", "520", "300", "sleep", "0.1", "mousedown",
        "1", "sleep", "0.1", "mouseup", "1"});
    EXPECT_EQ(hand.Wait(), 0);

    std::vector<Loop::Event> events;
    Loop::SetInput({.touches = [&](std::span<const Loop::Event> taken) { events.assign(taken.begin(), taken.end()); }});
    window.TakeEvents(0);
    Loop::RunFrame(Frame::RealTime());
    std::erase_if(events, [](const Loop::Event& event) { return !std::holds_alternative<Loop::PointerEvent>(event.what); });
    ASSERT_GE(events.size(), 4u) << "two moves, a press and its end";
    for (size_t i = 1; i < 4; ++i) EXPECT_GT(events[i].time - events[i - 1].time, 0.05) << i;
    EXPECT_LE(events[3].time, Frame::RealTime());
    Loop::TearDown();
}

TEST(Window, IsAsLargeAsOtherProgramsOnASharpDisplay) {
    TestFolder folder;
    Files::Write(folder / "desktop", "Xft.dpi: 144\n");
    setenv("XENVIRONMENT", (folder / "desktop").c_str(), 1);
    VirtualDisplay display;
    Loop::Window window(Loop::Window::Kind::OnDisplay, 400, 300);
    EXPECT_EQ(Display::WindowSize(), Vector2(600, 450));
}

TEST(Window, EventsOfOneMillisecondHaveOneTime) {
    std::chrono::duration<double, std::milli> now = std::chrono::steady_clock::now().time_since_epoch();
    auto justNow = static_cast<uint32_t>(static_cast<int64_t>(now.count()) - 5);
    double time = Loop::FromSystemTime(justNow);
    for (int i = 0; i < 1000; ++i) ASSERT_EQ(Loop::FromSystemTime(justNow), time);
}

// Hides the window once it has been visible for a while, and quits a second later.
static void CheckThatItRests(const std::vector<std::string>& hideCommand) {
    VirtualDisplay display;
    Loop::Window window(Loop::Window::Kind::OnDisplay, 400, 300);
    std::optional<Process> hand;
    int seen = 0, hidden = 0;
    double hiddenSince = 0;
    bool wasWoken = false;
    Loop::SetInput({.touches = [&](std::span<const Loop::Event>) {
        if (!window.IsHidden()) {
            if (++seen % 50 == 0) {
                std::vector<std::string> command{"xdotool", "search", "--name", "Vantrel"};
                command.insert(command.end(), hideCommand.begin(), hideCommand.end());
                hand.emplace(command);
            }
            return;
        }
        double now = Frame::RealTime();
        if (++hidden == 1) hiddenSince = now;
        if (hidden == 5) Workers::Start([&] { Frame::Post([&] { wasWoken = true; }); });
        if (now > hiddenSince + 1) Loop::Quit();
    }});
    Loop::Run();
    EXPECT_GE(seen, 50);
    EXPECT_LT(hidden, 20);
    EXPECT_TRUE(wasWoken);
    Loop::TearDown();
}

TEST(Window, RestsWhileItIsHidden) {
    CheckThatItRests({"windowunmap"});
    CheckThatItRests({"windowmove", "2000", "2000"});  // off the screen, which is like lying under another window
}

TEST(Window, WhatIsHeldWhileItIsTakenAwayIsLetGo) {
    using Phase = Loop::PointerEvent::Phase;
    VirtualDisplay display;
    Loop::Window window(Loop::Window::Kind::OnDisplay, 400, 300);
    window.Show();
    Do(window, "xdotool mousemove 500 300 mousedown 1");
    auto events = Only<Loop::PointerEvent>(Do(window, "xdotool search --name Vantrel windowunmap"));
    ASSERT_FALSE(events.empty());
    EXPECT_EQ(events[0].phase, Phase::Cancel);
    EXPECT_NE(events[0].position, Vector2());
    Do(window, "xdotool mouseup 1");
    EXPECT_TRUE(window.IsHidden());
    window.Raise();
    Do(window, "true");
    EXPECT_FALSE(window.IsHidden());
    auto again = Only<Loop::PointerEvent>(Do(window, "xdotool click 1"));
    EXPECT_TRUE(std::ranges::any_of(again, [](const auto& event) { return event.phase == Phase::Down; }));
    Loop::TearDown();
}

TEST(Window, TheMouseMayBeLetGoOutside) {
    using Phase = Loop::PointerEvent::Phase;
    VirtualDisplay display;
    Loop::Window window(Loop::Window::Kind::OnDisplay, 400, 300);
    window.Show();
    auto press = [&](const char* command) {
        auto events = Only<Loop::PointerEvent>(Do(window, std::string("xdotool ") + command));
        std::erase_if(events, [](auto& event) { return event.pointer == 0; });
        return events.empty() ? std::nullopt : std::optional(events.back().phase);
    };
    press("search --name Vantrel windowfocus mousemove 500 300");
    EXPECT_EQ(press("mousedown 1"), Phase::Down);
    press("mousemove 10 10");
    EXPECT_EQ(press("mouseup 1"), Phase::Up);
    press("windowfocus 1 mousemove 500 300");  // another program has the focus
    EXPECT_EQ(press("mousedown 1"), Phase::Down);
    press("mousemove 10 10");
    EXPECT_EQ(press("mousemove 500 300"), Phase::Move) << "it is still held";
    press("mousemove 10 10");
    press("mouseup 1");
    EXPECT_EQ(press("mousemove 500 300"), Phase::Cancel);
    EXPECT_EQ(press("mousedown 1"), Phase::Down);
    Loop::TearDown();
}

TEST(Window, ShortcutsWorkOnEveryKeyboard) {
    VirtualDisplay display;
    Loop::Window window(Loop::Window::Kind::OnDisplay, 400, 300);
    window.Show();
    Do(window, "xdotool search --name Vantrel windowfocus");
    Loop::StartTextInput({});
    struct Case {
        std::string layout;
        int a;
        std::string typed;
    };
    for (const auto& [layout, a, typed] : {Case{"us", 38, "a"}, {"ru", 38, "ф"}, {"gr", 38, "α"}, {"fr", 24, "a"}}) {
        std::string key = std::to_string(a);
        auto events = Do(window, "setxkbmap " + layout + " && xdotool keydown Control_L key " + key + " keyup Control_L key " + key);
        auto keys = Only<Loop::KeyEvent>(events);
        EXPECT_TRUE(std::ranges::any_of(keys, [](auto& event) { return event.key == Loop::Key::A && event.hasControl; })) << layout;
        auto texts = Only<Loop::TextEvent>(events);
        ASSERT_EQ(texts.size(), 1u) << layout;
        EXPECT_EQ(texts[0].text, typed);
    }
    Loop::TearDown();
}

TEST(Window, TheMouseCountsFromBelowAndPressesWithItsLeftButton) {
    using Phase = Loop::PointerEvent::Phase;
    VirtualDisplay display;
    Loop::Window window(Loop::Window::Kind::OnDisplay, 400, 300);
    window.Show();
    auto moveTo = [&](const char* place) {
        auto moves = Only<Loop::PointerEvent>(Do(window, std::string("xdotool mousemove ") + place));
        return moves.empty() ? Vector2() : moves.back().position;
    };
    Vector2 start = moveTo("500 320");
    EXPECT_EQ(moveTo("510 280") - start, (Vector2{10, 40}));
    EXPECT_LT(moveTo("--window $(xdotool search --name Vantrel) 100 0").y, Display::Height()) << "the first row";
    auto countPresses = [&](const char* command) {
        auto events = Only<Loop::PointerEvent>(Do(window, command));
        return std::ranges::count(events, Phase::Down, &Loop::PointerEvent::phase);
    };
    EXPECT_EQ(countPresses("xdotool click 3"), 0);
    EXPECT_EQ(countPresses("xdotool click 1"), 1);
    auto wheel = Only<Loop::WheelEvent>(Do(window, "xdotool click 5"));
    ASSERT_EQ(wheel.size(), 1u);
    EXPECT_EQ(wheel[0].steps, (Vector2{0, -1}));
    Do(window, "xdotool search --name Vantrel windowfocus");
    auto keys = Only<Loop::KeyEvent>(Do(window, "xdotool key KP_Enter"));
    EXPECT_TRUE(std::ranges::any_of(keys, [](auto& event) { return event.key == Loop::Key::Return; }));
    Loop::TearDown();
}

TEST(Window, IsGoneWhileTheWorkThatIsLeftIsWaitedFor) {
    VirtualDisplay display;
    Loop::Window window(Loop::Window::Kind::OnDisplay, 400, 300);
    window.Show();
    window.TakeEvents(0.5);
    int found = 0;
    Workers::Start([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(300));
        found = Process({"xdotool", "search", "--onlyvisible", "--name", "Vantrel"}).Wait();
    });
    Loop::TearDown();
    EXPECT_EQ(found, 1) << "no such window";
}

TEST(Window, OnlyTheBrowserAndTheMailProgramOpenAddresses) {
    for (const char* address : {"http://h/", "https://h/a?b=%20;c&d", "mailto:a@b"}) {
        Loop::OpenOutside(address);
        EXPECT_EQ(Loop::OpenedOutside(), address);
    }
    for (const char* address : {"", "-h", "file:///etc/passwd", "https:///x", "vantrel://h", "ssh://h", "/bin/sh"}) {
        EXPECT_THROW(Loop::OpenOutside(address), Error) << address;
    }
    EXPECT_EQ(Loop::OpenedOutside(), "mailto:a@b");
}

TEST(Display, AHeldPictureFitsIntoAnyWindow) {
    Display::SetSize(1600, 800);
    Display::HoldSize(true);
    Display::SetSize(800, 800);
    EXPECT_EQ(Display::Width(), 1600);
    EXPECT_EQ(Display::PlaceInWindow(), (Rect{0, 200, 800, 400}));
    Display::HoldSize(false);
    EXPECT_EQ(Display::Width(), 800);
    EXPECT_EQ(Display::PlaceInWindow(), (Rect{0, 0, 800, 800}));
}

TEST(Window, AChainOfShortWorkDoesNotWaitForFrames) {
    Loop::Window window(Loop::Window::Kind::Offscreen, 400, 300);
    Loop::SetTargetRate(10);
    constexpr auto Chain = []() -> Task<> {
        for (int i = 0; i < 20; ++i) co_await RunOnWorker([] {});
    };
    int begin = Frame::Number();
    auto chain = Chain();
    chain.WhenDone(Loop::Quit);
    Loop::Run();
    EXPECT_LT(Frame::Number() - begin, 18) << "a busy machine needs some too";
    Loop::SetTargetRate(60);
    Loop::TearDown();
}
