#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "Reactivity/Dep.h"
#include "base/Format.h"
#include "base/Numbers.h"

using namespace Vantrel;

namespace {
constexpr float Infinity = std::numeric_limits<float>::infinity(), NaN = std::numeric_limits<float>::quiet_NaN();
}

TEST(Numbers, FloatsBecomeIntegersWithoutSurprise) {
    EXPECT_EQ(ToInt(-1.9f), -1);
    EXPECT_EQ(ToInt(NaN), 0);
    EXPECT_EQ(ToInt(1e10f), INT32_MAX);
    EXPECT_EQ(ToInt(-1e10f), INT32_MIN);
    EXPECT_EQ(ToInt(Infinity), INT32_MIN);
    EXPECT_EQ(ToInt(-Infinity), INT32_MIN);
    EXPECT_EQ(ToInt(2147483647.0), INT32_MAX);
}

TEST(Numbers, OrderPutsNaNFirstAndKeysAgree) {
    const float ordered[] = {NaN, -Infinity, -1e30f, -1, -1e-40f, 0, 1e-40f, 1, 1e30f, Infinity};
    for (float a : ordered) {
        for (float b : ordered) {
            EXPECT_EQ(FloatOrder()(a, b), SortKey(a) < SortKey(b)) << a << " " << b;
        }
    }
    EXPECT_TRUE(std::ranges::is_sorted(ordered, {}, SortKey));
    EXPECT_EQ(SortKey(0.0f), SortKey(-0.0f));
}

TEST(Format, NumbersInEveryFormat) {
    struct {
        FormatValue value;
        const char *format, *text;
    } cases[] = {
        {10.25, "F1", "10.3"}, {2.5f, "F0", "3"}, {1.005f, "F2", "1.01"}, {-0.004f, "F2", "0.00"}, {9.996, "F2", "10.00"},
        {0.05f, "F1", "0.1"}, {0.04f, "F0", "0"}, {-12.3456f, "F3", "-12.346"}, {5, "F3", "5.000"}, {1e20f, "F0", "100000000000000000000"},
        {1234567.85, "N1", "1,234,567.9"}, {999, "N1", "999.0"}, {0.0f, "N1", "0.0"},
        {1.0f, "P0", "100 %"}, {0.999f, "P1", "99.9 %"}, {1 / 3.0f, "P1", "33.3 %"}, {0, "P1", "0.0 %"}, {-0.5f, "P0", "-50 %"},
        {2.0f, "G10", "2"}, {0.1f, "G10", "0.1"}, {1e12f, "G10", "1E+12"}, {-0.00001, "G10", "-1E-05"}, {1 / 3.0, "G10", "0.3333333333"},
        {171, "X2", "AB"}, {5, "X2", "05"}, {5, "00", "05"}, {123, "00", "123"},
        {100, "+0;-0", "+100"}, {-10, "+0;-0", "-10"}, {-0.2f, "+0;-0", "+0"}, {0, "0;-0;none", "none"},
        {1.5f, "0.", "2"}, {-1.5f, "0.00", "-1.50"}, {0.125f, "0.########", "0.125"}, {7, "0.########", "7"},
        {0.255f, "0.0%", "25.5%"}, {65.5f, "00.00", "65.50"}, {3, "0 ms", "3 ms"}, {1, "On;;Off", "On"}, {0, "On;;Off", "Off"},
        {NaN, "F1", "NaN"}, {-Infinity, "", "-Infinity"}, {"text", "F1", "text"}, {true, "", "True"}, {INT64_MIN, "", "-9223372036854775808"},
    };
    for (auto& [value, format, text] : cases) EXPECT_EQ(FormatNumber(value, format).ToStd(), text) << format;
}

TEST(Format, WhatCannotBeReadIsCopied) {
    EXPECT_EQ(Format("{{{0}}} {1:F1}{0}", "a", 2.25f), "{a} 2.3a");
    for (const char* bad : {"{", "}", "{}", "{2}", "{-1}", "{0:Q}", "{x:F1}", "{0:X2", "{0:G}", "{99999999999}"}) {
        EXPECT_EQ(Format(bad, 1.5f), bad);
    }
    EXPECT_EQ(Format("{ {0}", 1), "{ 1");
    EXPECT_EQ(Format("{0{0}{0:{0}", 1), "{01{1");
}

TEST(Format, TextsForPeopleHaveSevenDigitsAndThoseForFilesReadBack) {
    struct {
        float value;
        const char *people, *file;
    } cases[] = {
        {30, "30", "30"}, {0.1f, "0.1", "0.1"}, {1 / 3.0f, "0.3333333", "0.33333334"}, {9999999, "9999999", "9999999"},
        {12345678, "1.234568E+07", "12345678"}, {0.0001f, "0.0001", "1e-04"}, {0.00001f, "1E-05", "1e-05"}, {-0.0f, "0", "-0"},
        {642 * 0.1f, "64.2", "64.200005"},
    };
    for (auto& [value, people, file] : cases) {
        EXPECT_EQ(ToText(value), people);
        EXPECT_EQ(ToFileText(value), file);
    }
    EXPECT_EQ(ToText(0.1 + 0.2), "0.3");
    EXPECT_EQ(Dep<String>(String()).ToString(), "");
    EXPECT_EQ(Dep<bool>(false).ToString(), "False");
}

TEST(Format, ParsesWholeTextsOnly) {
    EXPECT_EQ(ParseInt(" +12\n"), 12);
    EXPECT_EQ(ParseFloat("\t-1.5e2 "), -150);
    EXPECT_EQ(ParseFloat("1e39"), std::numeric_limits<float>::max());
    EXPECT_EQ(ParseFloat("-1000" + std::string(60, '0')), std::numeric_limits<float>::lowest());
    EXPECT_EQ(ParseFloat("0.1e-99999999999"), 0);
    for (const char* bad : {"", " ", "+", "+-1", "1 2", "1x", "nan", "inf", "0x1", "1,5"}) {
        EXPECT_FALSE(ParseFloat(bad)) << bad;
        EXPECT_FALSE(ParseInt(bad)) << bad;
    }
    EXPECT_FALSE(ParseInt("2147483648"));
    EXPECT_EQ(ParseLong("2147483648"), 2147483648);
}
