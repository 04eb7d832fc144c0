#include "video/CodeReader.h"

#include <gtest/gtest.h>

using namespace Vantrel;

TEST(CodeReaderTest, ACornerOfACodeIsNone) {
    constexpr std::string_view Corner =
        "####..##....#..##...........##.........############################..........#"
        "##..........###..######..###..######..###..######..###..######..###..######..#"
        "##..######..###..........###..........#############################...........";
    std::vector<uint8_t> pixels;
    for (char dot : Corner) pixels.insert(pixels.end(), 4, dot == '#' ? 0 : 255);
    EXPECT_EQ(Video::ReadCode(pixels, 13), "");
}
