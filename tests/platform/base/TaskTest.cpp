#include <gtest/gtest.h>

#include <thread>

#include "base/Frame.h"
#include "base/Workers.h"

using namespace Vantrel;

namespace {

void NextFrame(double seconds = 1) {
    Frame::Begin(Frame::Time() + seconds);
    Frame::RunDue();
}
Task<int> AddAfter(Task<int> a, int b) { co_return co_await a + b; }
Task<> Fail(const char* message) {
    throw Error(message);
    co_return;
}
Task<> CountFrames(int* frames, CancellationToken token) {
    while (true) {
        co_await Frame::Next(token);
        ++*frames;
    }
}

}  // namespace

TEST(Task, SeveralMayWaitForOneAndFinishedTasksDoNotSuspend) {
    Completion<int> source;
    auto first = AddAfter(source.GetTask(), 1), second = AddAfter(source.GetTask(), 2);
    EXPECT_FALSE(first.IsDone());
    EXPECT_TRUE(source.TryComplete(10));
    EXPECT_FALSE(source.TryComplete(20)) << "the first outcome wins";
    EXPECT_EQ(first.Result(), 11);
    EXPECT_EQ(second.Result(), 12);
    EXPECT_TRUE(AddAfter(source.GetTask(), 3).IsDone());
}

TEST(Task, FailuresReachEveryWaiterAndCancellationIsNoError) {
    auto failing = WhenBoth(Fail("lost"), Fail("second"));
    EXPECT_THROW(failing.Result(), Error);
    Completion<int> source;
    auto waiting = AddAfter(source.GetTask(), 1);
    source.TryCancel();
    EXPECT_TRUE(waiting.IsCancelled());
    EXPECT_THROW(waiting.Result(), Cancelled);
}

TEST(Task, WaitsForFramesEndInALaterFrameAndWithTheirToken) {
    int frames = 0;
    CancellationSource source;
    Frame::Begin(Frame::Time() + 1);
    auto counting = CountFrames(&frames, source.Token());
    auto delay = Frame::Delay(1.5);
    Frame::RunDue();
    EXPECT_EQ(frames, 0) << "not in the frame in which the wait began";
    NextFrame();
    EXPECT_EQ(frames, 1);
    EXPECT_FALSE(delay.IsDone());
    NextFrame();
    EXPECT_TRUE(delay.IsDone());
    source.Cancel();
    EXPECT_TRUE(counting.IsCancelled());
}

TEST(Task, AWorkersResultArrivesOnTheMainThread) {
    auto main = std::this_thread::get_id();
    auto result = RunOnWorker([] { return std::this_thread::get_id(); });
    auto failure = RunOnWorker([] { throw Error("broken"); });
    while (!result.IsDone() || !failure.IsDone()) NextFrame();
    EXPECT_NE(result.Result(), main);
    EXPECT_THROW(failure.Result(), Error);

    std::thread::id ended;  // captures such as a linked token must end on the main thread
    std::shared_ptr<void> held(nullptr, [&](void*) { ended = std::this_thread::get_id(); });
    auto work = RunOnWorker([held = std::move(held)] {});
    while (!work.IsDone()) NextFrame();
    EXPECT_EQ(ended, main);
    Workers::Stop();
}

TEST(Workers, LongWorkEndsWithTheProgram) {
    auto work = RunOnWorker([](const CancellationToken& workerToken) {
        while (!workerToken.IsCancelled()) std::this_thread::yield();
    }, {});
    Frame::CancelAll();
    Workers::Stop();
    EXPECT_TRUE(work.IsCancelled());
}

TEST(Cancellation, LinkedSourcesFollowEitherTokenAndCallbacksRunInsideCancel) {
    CancellationSource screen, run;
    auto linked = CancellationSource::Linked(screen.Token(), run.Token());
    int called = 0;
    auto registration = linked.Token().Register([&] { ++called; });
    { auto ended = linked.Token().Register([&] { called += 100; }); }
    run.Cancel();
    run.Cancel();
    EXPECT_TRUE(linked.IsCancelled());
    EXPECT_FALSE(screen.IsCancelled());
    EXPECT_EQ(called, 1);
    auto late = linked.Token().Register([&] { ++called; });
    EXPECT_EQ(called, 2);
}
