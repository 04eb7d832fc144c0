#include "Stats/Graphs.h"

#include <gmock/gmock.h>

using namespace Vantrel::Runtimes;

TEST(GraphsTest, FillWhatLiesBelowTheJudgmentsWithSmoothEdges) {
    constexpr int Width = 300, Height = 101;
    auto inputs = [](std::initializer_list<float> judgments) {
        std::vector<InputResult> all;
        for (float judgment : judgments) all.push_back({judgment});
        return all;
    };
    std::vector<uint8_t> pixels(Width * Height, 1);
    auto at = [&](int column, int row) { return int(pixels[static_cast<size_t>(column + row * Width)]); };
    Graphs::Fill(Width, Height, Graphs::OfJudgments(inputs({Stats::Perfect, Stats::Perfect, Stats::Perfect, 0}), 4), pixels);
    EXPECT_EQ(at(100, 99), 255);
    EXPECT_EQ(at(100, 100), 0);
    EXPECT_EQ(at(250, 53), 255);  // on the way down to the last
    EXPECT_EQ(at(250, 54), 140);
    EXPECT_EQ(at(250, 55), 0);

    std::vector<InputResult> many(3001, {Stats::Perfect});  // ten for each column
    many[1234] = {0};
    Graphs::Fill(Width, Height, Graphs::OfJudgments(many, 3001), pixels);
    EXPECT_EQ(at(122, 80), 255);
    EXPECT_LT(at(123, 80), 128) << "the only miss";

    // No line leads to a missed input, whatever lies beside it.
    Graphs::Fill(Width, Height, Graphs::OfAccuracies(inputs({Stats::Perfect, 0}), 2), pixels);
    EXPECT_THAT(pixels, testing::Each(0));
    std::vector<InputResult> missed(8);
    missed[1] = {Stats::Perfect, 0.05f};
    Graphs::Fill(Width, Height, Graphs::OfAccuracies(missed, 8), pixels);
    EXPECT_EQ(at(42, 60), 255) << "the only hit";
    EXPECT_EQ(at(41, 60) + at(43, 60), 0);
}
