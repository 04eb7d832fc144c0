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
    };
    for (auto& [ease, x, bits] : cases) EXPECT_EQ(std::bit_cast<uint32_t>(ExecuteFunc(ease, x)), bits) << int(ease);

    // The values at 0.25 and at 0.75 as bits, in the order of the curves. Each line is a family.
    constexpr std::array<uint32_t, 2> quarters[] = {
        {0x3E800000, 0x3F400000},
        {0x3D9BE510, 0x3F1E0876}, {0x3EC3EF16, 0x3F6C835E}, {0x3E15F61A, 0x3F5A827A}, {0x3EB504F3, 0x3F257D86},
        {0x3D800000, 0x3F100000}, {0x3EE00000, 0x3F700000}, {0x3E000000, 0x3F600000}, {0x3EC00000, 0x3F200000},
        {0x3C800000, 0x3ED80000}, {0x3F140000, 0x3F7C0000}, {0x3D800000, 0x3F700000}, {0x3EE00000, 0x3F100000},
        {0x3B800000, 0x3EA20000}, {0x3F2F0000, 0x3F7F0000}, {0x3D000000, 0x3F780000}, {0x3EF00000, 0x3F080000},
        {0x3A800000, 0x3E730000}, {0x3F434000, 0x3F7FC000}, {0x3C800000, 0x3F7C0000}, {0x3EF80000, 0x3F040000},
        {0x3BB504F3, 0x3E3504F3}, {0x3F52BEC3, 0x3F7E95F6}, {0x3C800000, 0x3F7C0000}, {0x3EF80000, 0x3F040000},
        {0x3D0210A0, 0x3EAD5806}, {0x3F2953FD, 0x3F77DEF6}, {0x3D8930A4, 0x3F6ED9EC}, {0x3EDDB3D7, 0x3F112614},
        {0xBD835A08, 0x3E3AF8F0}, {0x3F5141C4, 0x3F8835A0}, {0xBD339AC0, 0x3F859CD6}, {0x3F0B39AC, 0x3EE98CA8},
        {0xBBB504F3, 0x3DB504F4}, {0x3F695F61, 0x3F80B505}, {0xBC000007, 0x3F810000}, {0x3F020000, 0x3EFC0000},
        {0x00000000, 0x00000000},
    };
    for (int number = 0; number < std::ssize(quarters); ++number) {
        for (auto [x, bits] : {std::pair{0.25f, quarters[number][0]}, {0.75f, quarters[number][1]}}) {
            EXPECT_EQ(std::bit_cast<uint32_t>(ExecuteFunc(static_cast<Ease>(number), x)), bits) << number << " at " << x;
        }
    }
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
