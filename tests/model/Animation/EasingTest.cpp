#include <gtest/gtest.h>

#include <bit>

#include "Core/UI/Ease.h"
#include "base/Error.h"

using namespace Vantrel;
using Core::UI::Ease;
using Core::UI::EaseUtils::ExecuteFunc;

TEST(Easing, CurvesHaveTheirExactBits) {
    struct {
        Ease ease;
        float x;
        uint32_t bits;
    } cases[] = {
        {Ease::InBack, 0.5f, 0xBDB39AC0}, {Ease::OutBack, 0.5f, 0x3F8B39AC}, {Ease::InSine, 0.5f, 0x3E95F61A},
        {Ease::OutInExpo, 0.5f, 0x3F002000}, {Ease::OutInElastic, 0.5f, 0x3EFFE000}, {Ease::InOutSine, 0, 0x80000000},
        {Ease::OutElastic, 0.5f, std::bit_cast<uint32_t>(1.015625f)},
        {Ease::InOutBack, 0.75f, std::bit_cast<uint32_t>(1.0438488f)},
    };
    for (auto& [ease, x, bits] : cases) EXPECT_EQ(std::bit_cast<uint32_t>(ExecuteFunc(ease, x)), bits) << int(ease);
}

TEST(Easing, CurvesMeetTheirEndsAndTheMiddle) {
    for (int number = 0; number <= static_cast<int>(Ease::None); ++number) {
        auto ease = static_cast<Ease>(number);
        EXPECT_EQ(ExecuteFunc(ease, 0), 0) << number;
        EXPECT_EQ(ExecuteFunc(ease, 1), 1) << number;
        bool isBothWays = number % 4 == 3 || (number % 4 == 0 && number > 0);
        if (!isBothWays || ease == Ease::OutInExpo || ease == Ease::OutInElastic) continue;
        EXPECT_EQ(ExecuteFunc(ease, 0.5f), 0.5f) << number;
    }
    EXPECT_EQ(ExecuteFunc(Ease::None, 2), 0);
    EXPECT_THROW(ExecuteFunc(static_cast<Ease>(38), 0), Error);
}

TEST(Ease, DocumentsAndPlayersHaveTheirOwnNamesForIt) {
    EXPECT_EQ(Core::UI::EaseUtils::FromString("inSine"), Ease::InSine);
    EXPECT_THROW(Core::UI::EaseUtils::FromString("InSine"), Error);
    EXPECT_EQ(Core::UI::EaseUtils::Options()[Ease::OutInBack].Get(), "Back (Out In)");
}
