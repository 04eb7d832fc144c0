#include "loop/FrameLoop.h"

#include <gmock/gmock.h>

#include "base/Frame.h"

namespace Vantrel::Loop {

struct FrameLoopTest : testing::Test {
    static inline std::vector<std::string> log;

    struct LoggingReceiver : Receiver {
        void OnFrame() override {
            log.push_back("frame " + std::to_string(static_cast<int>(Frame::Time())));
            throw Error("does not stop the loop");
        }
        void OnFocusChanged(bool hasFocus) override { log.push_back(hasFocus ? "focus" : "no focus"); }
        void OnMessage(std::string_view name, std::string_view) override { log.emplace_back(name); }
    };

    FrameLoopTest() {
        log.clear();
        Scene::Object::Create<LoggingReceiver>("Lifecycle");
        SetLogSink([](LogLevel, std::string_view) {});
    }
    ~FrameLoopTest() override {
        TearDown();
        SetLogSink(WritePlatformLog);
    }
    static Task<> LogNextFrame() {
        co_await Frame::Next();
        log.push_back("wait");
    }
};

TEST_F(FrameLoopTest, KeepsTheOrderOfAFrame) {
    bool isEditing = false;
    SetInput({
        .touches = [](std::span<const Event> events) { log.push_back("touches " + std::to_string(events.size())); },
        .pointer = [] { log.push_back("pointer"); },
        .fields = [] { log.push_back("fields"); },
        .isEditing = [&] { return isEditing; },
    });
    Spawn(LogNextFrame());
    Push({0, FocusEvent{false}});
    Push({0, KeyEvent{Key::Escape}});
    RunFrame(7);
    EXPECT_THAT(log, testing::ElementsAre("no focus", "BackButtonPressed", "touches 2", "pointer", "wait", "frame 7", "fields"));

    log.clear();
    isEditing = true;
    Push({0, KeyEvent{Key::Escape}});
    RunFrame(8);
    EXPECT_THAT(log, testing::ElementsAre("touches 1", "pointer", "frame 8", "fields"));
}

}  // namespace Vantrel::Loop
