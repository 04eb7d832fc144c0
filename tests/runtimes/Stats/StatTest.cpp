#include <gtest/gtest.h>

#include <vector>

#include "Stats/Stat.h"

using namespace Vantrel;
using namespace Vantrel::Runtimes::Stats;

namespace {

// Two entities of one archetype, with the memory blocks as an engine's scripts leave them.
struct StatTest : testing::Test {
    std::vector<float> levelScore = std::vector<float>(12), levelLife{0, 0, 0, 0, 0, 0, 1000, 1000};
    std::vector<float> entityScore{0, 0}, entityLife = std::vector<float>(8), archetypeScore{1},
                       archetypeLife = std::vector<float>(4);
    Config config;
    Stat stat;

    void Begin() {
        config = Config(levelScore, levelLife, entityScore, entityLife, archetypeScore, archetypeLife);
        stat.Initialize(config);
    }
    void Judge(float judgment, float accuracy = 0, int entity = 0) {
        stat.Update(config, entity, 0, static_cast<float>(stat.count.Total()), judgment, accuracy);
    }
};

}  // namespace

TEST_F(StatTest, ASmallPlay) {
    levelScore = {1000, 500, 250, 0, 0, 0, 0, 0, 0, 0, 0, 0};
    Begin();
    EXPECT_EQ(stat.Grade(), Core::Grade::AllPerfect);
    EXPECT_EQ(stat.ResultAccuracyScore(), 0);
    Judge(1, 0.02f), Judge(2, -0.03f), Judge(0, 0.25f);
    EXPECT_EQ(stat.GetResultArcadeScore(3000), 500000);
    EXPECT_EQ(stat.ResultAccuracyScore(), 900000);
    EXPECT_EQ(stat.combo.maxValue, 2);
    EXPECT_EQ(stat.combo.value, 0);
    EXPECT_EQ(stat.error.value, -0.03f);
    EXPECT_EQ(stat.Grade(), Core::Grade::Pass);
    EXPECT_EQ(stat.count, (Count{1, 1, 0, 1, 0, 0, 0}));
    Judge(1), Judge(3);
    EXPECT_EQ(stat.combo.value, 0) << "a Good breaks it too";
}

TEST_F(StatTest, APerfectPlayHasAllPointsInWhateverOrder) {
    levelScore[0] = 1000.1f, levelScore[1] = -1000.1f;
    entityScore = {0.1f, 0.7f};
    for (int notes = 1; notes <= 100; ++notes) {
        Begin();
        for (int i = 0; i < notes; ++i) Judge(1, 0, i < notes / 2);
        double most = stat.arcadeScore.value;
        Begin();
        for (int i = 0; i < notes; ++i) Judge(1, 0, i >= notes - notes / 2);
        EXPECT_EQ(stat.GetResultArcadeScore(most), 1000000) << notes;
        EXPECT_EQ(stat.GetResultArcadeScore(most * 1.0000005), 999999);
        Begin();
        for (int i = 0; i < notes; ++i) Judge(2, 0, i >= notes - notes / 2);
        EXPECT_EQ(stat.GetResultArcadeScore(most), -1000000) << notes;
    }
    Judge(1, 0.0001f);
    EXPECT_EQ(stat.ResultAccuracyScore(), 999999);
}

TEST_F(StatTest, RunsAndEntityTermsChangeTheScore) {
    levelScore = {1000, 0, 0, 0.1f, 10, 100, 0.1f, 10, 100, 0, 0, 0};
    entityScore = {0, 0.5f};
    Begin();
    for (int i = 0; i < 9; ++i) Judge(1);
    EXPECT_DOUBLE_EQ(stat.arcadeScore.value, 9000);
    Judge(1);
    EXPECT_NEAR(stat.arcadeScore.value, 9000 + 1210, 0.01) << "the run of Greats counts Perfects as well";
    Judge(2);
    double before = stat.arcadeScore.value;
    Judge(1, 0, 1);
    EXPECT_NEAR(stat.arcadeScore.value - before, 1000 * (1.1 + 0.5), 0.01);
}

TEST_F(StatTest, LifeKeepsItsBoundsAndNeverComesBack) {
    levelLife = {5, 2, 0, 0, 0, 0, 990, 1000};
    entityLife = {0, 0, 0, -2e9f, 0, 0, 0, 0};
    archetypeLife = {0, 0, 0, -2e9f};
    Begin();
    for (int i = 0; i < 6; ++i) Judge(1);
    EXPECT_EQ(stat.life.value, 1000);
    EXPECT_EQ(stat.life.time, 3) << "a gain at full life is no change";
    Judge(0);
    EXPECT_EQ(stat.life.value, 0);
    stat.AddLife(config, 9, 500);
    EXPECT_EQ(stat.life.value, 0);
    EXPECT_EQ(stat.Grade(), Core::Grade::Fail);
}

TEST_F(StatTest, ScriptChosenStepsNeverTrap) {
    levelScore = {1, 0, 0, 1, -1, -3e9f, 0, 0, 0, 0, 0, 0};
    levelLife = {1, -1, 0, 0, 0, 0, 1, 2e9f};
    Begin();
    Judge(1);
    EXPECT_GT(stat.arcadeScore.value, 2e9);
}
