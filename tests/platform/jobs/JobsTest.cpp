#include "jobs/Jobs.h"

#include <gtest/gtest.h>

#include "base/Error.h"

namespace Vantrel::Jobs {

TEST(JobsTest, RunsEveryTurnOnceOnANumberedWorker) {
    for (int count : {0, 1, 8, 9, 1003}) {
        std::vector<int> turns(count), workers(count);
        std::vector<std::atomic<int>> busy(WorkerSlots);
        ForEachBatch(count, [&](const Batch& batch) {
            EXPECT_EQ(++busy[Worker()], 1);
            EXPECT_EQ(batch.begin, batch.number * BatchSize);
            for (int i = batch.begin; i < batch.end; ++i) {
                ++turns[i];
                workers[i] = Worker();
            }
            --busy[Worker()];
        });
        EXPECT_EQ(turns, std::vector<int>(count, 1));
        for (int worker : workers) EXPECT_TRUE(worker > 0 && worker < WorkerSlots);
        EXPECT_EQ(Worker(), 0);
    }
    std::atomic<int> inner = 0;
    ParallelFor(20, [&](int) { ParallelFor(20, [&](int) { ++inner; }); });
    EXPECT_EQ(inner, 400);
}

TEST(JobsTest, RaisesTheFirstErrorWhenAllIsDone) {
    std::atomic<int> turns = 0;
    auto run = [&] {
        ParallelFor(800, [&](int i) {
            ++turns;
            if (i % 80 == 79) throw Error(std::to_string(i));
        });
    };
    try {
        run();
        ADD_FAILURE();
    } catch (const Error& error) {
        EXPECT_STREQ(error.what(), "79");
    }
    EXPECT_EQ(turns, 800);
}

// With many short loops, and threads that start and stop, a worker might still use a loop that is over.
TEST(JobsTest, SurvivesShortLoopsAndStops) {
    for (int round = 0; round < 20; ++round) {
        for (int i = 0; i < 500; ++i) {
            std::array<int, 40> turns{};
            ParallelFor(40, [&](int turn) { ++turns[turn]; });
            ASSERT_EQ(std::accumulate(turns.begin(), turns.end(), 0), 40);
        }
        Stop();
    }
}

}  // namespace Vantrel::Jobs
