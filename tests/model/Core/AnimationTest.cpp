#include "Core/UI/Animation.h"

#include <gmock/gmock.h>

#include "Core/GameplayResult.h"
#include "Json/Json.h"
#include "support/Errors.h"

namespace Vantrel::Core::UI {
namespace {

TEST(Tween, RunsFromOneNumberToTheOther) {
    auto fade = Tween{1, 0, 0.5f, Ease::Linear}.Func();
    EXPECT_EQ(fade(-1), 1);
    EXPECT_EQ(fade(0.25f), 0.5f);
    EXPECT_EQ(fade(9), 0);
    EXPECT_EQ((Tween{0, 1, 0, Ease::InBack}.Func()(0)), 1);
    auto back = Tween{0, 1, 1, Ease::OutBack}.Func();
    EXPECT_GT(back(0.5f), 1);
    EXPECT_EQ(back(1), 1);
    EXPECT_EQ(ErrorOf([] { Tween{0, 1, 1, Ease(38)}.Func(); }), "Invalid Ease: value=38");
}

TEST(Enumerations, EveryChoiceHasItsLabel) {
    EXPECT_EQ(AutoExitUtils::Options()[AutoExit::FullCombo].Value(), "Full Combo");
    EXPECT_EQ(MetricUtils::Options()[Metric::GreatGoodMissPercentage].Value(), "Great + Good + Miss %");
    EXPECT_EQ(JudgmentErrorStyleUtils::Options()[JudgmentErrorStyle::TriangleRight].Value(), "► / ◄");
    EXPECT_EQ(JudgmentErrorPlacementUtils::Options()[JudgmentErrorPlacement::TopBottom].Value(), "Top + Bottom");
    EXPECT_EQ(EaseUtils::Options()[Ease::OutInSine].Value(), "Sine (Out In)");
    EXPECT_EQ(&MetricUtils::Options(), &MetricUtils::Options());
}

TEST(GameplayResult, IsCompletedWhenEveryJudgmentWasMade) {
    GameplayResult result{.grade = Grade::FullCombo, .perfect = 9, .miss = 1, .totalCount = 12};
    EXPECT_FALSE(result.IsCompleted());
    result.totalCount = 10;
    EXPECT_TRUE(result.IsCompleted());
    EXPECT_EQ(Json::Serialize(result), R"({"grade":"fullCombo","arcadeScore":0,"accuracyScore":0,"combo":0,"perfect":9,)"
                                       R"("great":0,"good":0,"miss":1,"totalCount":10})");
}

}  // namespace
}  // namespace Vantrel::Core::UI
