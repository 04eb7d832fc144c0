#include "sound/Reserve.h"

#include <gtest/gtest.h>

using namespace Vantrel::Sound;

TEST(ReserveTest, GrowsWithEachStallAndShrinksOnlyWhereAGapDoesNoHarm) {
    constexpr int Shortest = Reserve::Shortest;
    enum Event { Nothing, Stall, Forget };
    struct Step {
        double at;
        Event event;
        int length;
    };
    Reserve reserve;
    auto time = [](double seconds) { return Reserve::Time(std::chrono::milliseconds(std::llround(seconds * 1000))); };
    EXPECT_EQ(reserve.Open(time(100)), Shortest);
    for (auto [at, event, length] : std::vector<Step>{
             {100.5, Stall, Shortest},  // ignored so soon after the start
             {102, Stall, 2 * Shortest}, {102.5, Stall, 2 * Shortest}, {104, Stall, 4 * Shortest},
             {300, Nothing, 4 * Shortest}, {302, Stall, 8 * Shortest}, {302.1, Forget, Shortest},
             {304, Stall, 2 * Shortest}}) {
        if (event == Stall) reserve.RunDry(time(at));
        if (event == Forget) reserve.Forget();
        EXPECT_EQ(reserve.Length(time(at)), length) << at;
    }
    for (double at = 310; at < 330; at += 2) reserve.RunDry(time(at));
    EXPECT_EQ(reserve.Length(time(330)), Reserve::Longest);
}
