#include <gtest/gtest.h>

#include "base/Values.h"

using namespace Vantrel;

TEST(Values, AbsentDiffersFromEmptyAndFollowingItIsAnError) {
    String none, empty = "";
    EXPECT_NE(none, empty);
    EXPECT_LT(none, empty);
    EXPECT_FALSE(none == "" || none == std::string());
    EXPECT_EQ(Join(none, "a", String("b")), "ab");
    EXPECT_TRUE(none.IsBlank() && String(" \n\u3000").IsBlank());
    EXPECT_FALSE(String(" é").IsBlank());
    EXPECT_THROW(none.Size(), NullError);
    EXPECT_THROW(Array<int>().Size(), NullError);
    EXPECT_THROW((Array<int>{1}[1]), RangeError);
    EXPECT_THROW(*Shared<String>(), NullError);
}

TEST(Values, ArraysCompareByIdentityRecordsByContent) {
    Array<int> a{1, 2}, same = a, rebuilt{1, 2};
    EXPECT_EQ(a, same);
    EXPECT_NE(a, rebuilt);
    EXPECT_EQ(Shared<String>(String("x")), Shared<String>(String("x")));
    EXPECT_NE(Shared<String>(String("x")), Shared<String>());
}

TEST(Values, AnOverwrittenKeyKeepsItsPlace) {
    OrderedMap<String, int> map{{"b", 1}, {"a", 2}, {"c", 3}};
    map.Set("b", 4);
    map.Remove("a");
    map.Set("a", 5);
    std::string order;
    for (auto& [key, value] : map) order += key.ToStd() + std::to_string(value);
    EXPECT_EQ(order, "b4c3a5");
    EXPECT_EQ(map["c"], 3);
    EXPECT_THROW(map["z"], RangeError);
}
