#include "Running/Runtime.h"

#include <gtest/gtest.h>

#include "Lifecycle/LifecycleSystem.h"
#include "base/Frame.h"
#include "loop/FrameLoop.h"

using namespace Vantrel;
using namespace Vantrel::Runtimes;

namespace {

struct Witness : System {
    std::string& heard;
    explicit Witness(std::string& text) : heard(text) {}
    void Start() override { heard += "start "; }
    void Pause() override { heard += "pause "; }
    void Resume() override { heard += "resume "; }
    void Skip(float from, float to) override { heard += Format("skip{0}-{1} ", from, to); }
    void Record() override { heard += "record "; }
    void Replay() override { heard += "replay "; }
    void Update() override { heard += "update "; }
    void Stop() override { heard += "stop "; }
};

struct RuntimeTest : testing::Test {
    std::string heard;
    struct Run : Runtime {
        explicit Run(std::string& heard) { Add<Witness>("", heard); }
    };
    double now = 100;
    Handle<Run> run;

    RuntimeTest() {
        Frame::SetRealTime([this] { return now; });
        Lifecycle::LifecycleSystem::Initialize();
        run = New<Run>(heard);
    }
    ~RuntimeTest() override {
        run = nullptr;
        Loop::TearDown();
        Frame::SetRealTime(nullptr);
    }
    std::string FrameAt(double time) {
        now = time;
        Loop::RunFrame(time);
        return std::exchange(heard, "");
    }
};

}  // namespace

TEST_F(RuntimeTest, TheClockStandsWhilePausedAndTakesUpALateResumeAtOnce) {
    run->Start(102);
    run->Start(500);
    EXPECT_EQ(FrameAt(100), "start update ");
    EXPECT_EQ(run->Time(), -2);
    FrameAt(107);
    EXPECT_EQ(run->Time(), 5);
    EXPECT_FALSE(run->Pause());
    EXPECT_TRUE(run->Pause()) << "true says that no pause took place";
    EXPECT_EQ(FrameAt(108), "pause update ");
    run->Resume(110);
    EXPECT_EQ(FrameAt(109), "resume update ");
    EXPECT_EQ(run->Time(), 5);
    EXPECT_TRUE(run->IsPaused());
    FrameAt(110.25);
    EXPECT_EQ(run->Time(), 5.25f);
    EXPECT_EQ(run->DeltaTime(), 0.25f);
    EXPECT_EQ(run->StartTime(), 105);
}

TEST_F(RuntimeTest, ASnapshotBringsBackItsTimeAndEnd) {
    run->Replay();
    run->Start(100);
    FrameAt(112);
    run->endTime = 40;
    run->Record();
    run->endTime = 30;
    FrameAt(120);
    run->Pause();
    run->Skip(25);
    run->Replay();
    EXPECT_EQ(heard, "pause skip20-25 replay ");
    run->Resume(130);
    FrameAt(130);
    EXPECT_EQ(run->Time(), 12);
    EXPECT_EQ(run->endTime, 40);
}

TEST_F(RuntimeTest, ItEndsInTheNextRunningFrameAndMayStartAgain) {
    run->Start(100);
    FrameAt(101);
    run->Pause();
    run->endTime = -Runtime::Never;
    EXPECT_EQ(FrameAt(102), "pause update ");
    run->Resume(103);
    EXPECT_EQ(FrameAt(103), "resume stop ");
    EXPECT_EQ(FrameAt(104), "");
    run->Start(104);
    EXPECT_EQ(FrameAt(105), "start update ");
    EXPECT_EQ(run->endTime, Runtime::Never);
    run->Dispose();
    EXPECT_EQ(FrameAt(106), "");
}
