#include <gtest/gtest.h>

#include "text/Characters.h"

namespace Vantrel::Text {

TEST(CharactersTest, CountsPairsAndBrokenBytes) {
    struct Case {
        std::string_view text;
        int count;
    };
    for (auto [text, count] : {Case{"", 0}, {"añ漢", 3}, {"a🎵b", 4}, {"\xff\xc3", 2}, {"\xed\xa0\x80", 3}, {"\xc0\x80", 2}}) {
        EXPECT_EQ(CountCharacters(text), count) << text;
    }
    EXPECT_EQ(Slice("a🎵漢b", 1, 4), "🎵漢");
    EXPECT_EQ(Slice("a🎵b", 2, 9), "🎵b");  // a surrogate pair is never split
    EXPECT_EQ(Slice("ab", 2, 1), "");

    std::string all = "añ漢🎵", copy;
    for (size_t byte = 0; byte < all.size();) Encode(Decode(all, byte), copy);
    EXPECT_EQ(copy, all);
}

}  // namespace Vantrel::Text
