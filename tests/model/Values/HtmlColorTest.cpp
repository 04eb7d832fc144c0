#include <gtest/gtest.h>

#include "Values/HtmlColor.h"

using namespace Vantrel;

TEST(HtmlColor, WritesAndReads) {
    struct {
        Color color;
        const char* text;
    } cases[] = {
        {{1, 0, 0, 1}, "#FF0000"}, {{1, 0, 0, 0.5f}, "#FF000080"}, {{0, 1, 0.2f, 0}, "#00FF3300"}, {{2, -1, 0, 9}, "#FF0000"},
    };
    for (auto& [color, text] : cases) {
        EXPECT_EQ(HtmlColor::To(color), text);
        EXPECT_EQ(HtmlColor::To(HtmlColor::FromOrDefault(text)), text);
    }
    EXPECT_EQ(HtmlColor::FromOrDefault("#f008"), HtmlColor::FromOrDefault("#FF000088"));
    EXPECT_EQ(HtmlColor::FromOrDefault("Lime"), (Color{0, 1, 0, 1}));
    const Color other{0.5f, 0, 0, 1};
    for (const char* bad : {"", "#", "#12", "#12345", "#1234567", "#GG0000", "#+10000", "FF0000", "#123456789"}) {
        EXPECT_EQ(HtmlColor::FromOrDefault(bad, other), other) << bad;
    }
    EXPECT_EQ(HtmlColor::FromOrDefault(nullptr), (Color{0, 0, 0, 0}));
}

TEST(HtmlColor, HueSaturationAndValueReadBack) {
    for (const char* text : {"#000000", "#FFFFFF", "#808080", "#FF0000", "#00FF01", "#0102FF", "#12AB9C", "#FFEE10"}) {
        EXPECT_EQ(HtmlColor::To(Hsv::From(HtmlColor::FromOrDefault(text)).ToColor()), text);
    }
    EXPECT_EQ(HtmlColor::To(Hsv{1 / 3.0f, 1, 1}.ToColor()), "#00FF00");
    EXPECT_EQ(HtmlColor::To(Hsv{1, 0.5f, 1}.ToColor(0)), "#FF808000");
}

TEST(Geometry, OnlyVectorsTakeNaNAsAChange) {
    float nan = std::nanf("");
    EXPECT_EQ((Color{nan, 0, 0, 1}), (Color{nan, 0, 0, 1}));
    EXPECT_EQ((Rect{0, nan, 0, 1}), (Rect{0, nan, 0, 1}));
    EXPECT_NE((Vector2{nan, 0}), (Vector2{nan, 0}));
}
