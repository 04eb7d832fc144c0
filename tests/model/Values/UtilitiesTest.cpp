#include <gtest/gtest.h>

#include <cmath>

#include "Json/Json.h"
#include "Reactivity/Loader.h"
#include "Reactivity/ReactivityUtils.h"
#include "Storage/TempContainer.h"
#include "Values/Aggregate.h"
#include "Values/Base64Url.h"
#include "Values/Formatting.h"
#include "Values/MultiValue.h"
#include "Values/SemVer.h"
#include "files/Files.h"
#include "support/TestFolder.h"

using namespace Vantrel;

TEST(Formatting, SizesSharesAndSliderValues) {
    struct {
        int64_t bytes;
        const char* text;
    } sizes[] = {
        {999, "999 B"}, {1000, "0.98 KB"}, {10240, "10.0 KB"}, {10496, "10.3 KB"}, {102400, "100 KB"},
        {1023999, "1000 KB"}, {1024000, "0.98 MB"}, {INT64_MAX, "8.00 ?"},
    };
    for (auto& [bytes, text] : sizes) EXPECT_EQ(Formatting::ToSize(bytes), text);
    struct {
        int p, q;
        const char* text;
    } shares[] = {
        {5, 5, "100 %"}, {9999, 10000, "99.9 %"}, {1, 10000, "0.1 %"}, {1, 3, "33.3 %"}, {0, 5, "0.0 %"}, {5, 0, "0.0 %"},
    };
    for (auto& [p, q, text] : shares) EXPECT_EQ(Formatting::ToResultPercentageString(p, q), text);

    EXPECT_EQ(Formatting::GetFractionalStep(0.05f), 0.01f);
    EXPECT_EQ(Formatting::GetFractionalStep(3), 1);
    EXPECT_EQ(Formatting::GetFractionalDigits(0.00001f), 0);
    EXPECT_EQ(Formatting::GetFormatter(0.1f, "#MILLISECOND_UNIT")(2), "2.0");
    EXPECT_EQ(Formatting::GetFormatter(0.05f, "#PERCENTAGE_UNIT")(0.15f), "15");
    EXPECT_EQ(Formatting::GetFormatter(0.001f, "#PERCENTAGE_UNIT")(0.15f), "15.0");
}

TEST(SemVer, ReadsExactlyThreeNumbersAndOrdersThem) {
    EXPECT_EQ(SemVer::TryParse("1.10.0"), (SemVer{1, 10, 0}));
    EXPECT_EQ(SemVer::ParseOrZeros(" 1.+2.3 ").ToString(), "1.2.3");
    for (const char* bad : {"", "1.2", "1.2.3.4", "1.2.3-beta", "v1.2.3", "1..3", "1.2.", "..."}) {
        EXPECT_FALSE(SemVer::TryParse(bad)) << bad;
    }
    EXPECT_GT(SemVer::ParseOrZeros("1.10.0"), SemVer::ParseOrZeros("1.9.9"));
}

TEST(Aggregate, MeanDeviationAndExtremes) {
    Aggregate samples;
    samples.Update(1);
    EXPECT_EQ(samples.StDev(), 0);
    samples.Update(3);
    EXPECT_EQ(samples, (Aggregate{2, 2, 2, 1, 3}));
    EXPECT_EQ(samples.StDev(), 1);

    Aggregate spoilt;
    spoilt.Update(std::nanf(""));
    spoilt.Update(2);
    EXPECT_EQ(spoilt.count, 2);
    EXPECT_EQ(spoilt.min, 2);
    EXPECT_EQ(spoilt.max, 2);
    EXPECT_TRUE(std::isnan(spoilt.mean));
}

TEST(MultiValue, IsEqualFlagByFlag) {
    MultiValue value{{true, false, true}};
    EXPECT_EQ(value.Length(), 3);
    EXPECT_EQ(value.Count(), 2);
    EXPECT_FALSE(value[1]);
    EXPECT_THROW(value[3], RangeError);
    EXPECT_EQ(value, (MultiValue{{true, false, true}}));
    EXPECT_NE(value, (MultiValue{{true, false}}));
    EXPECT_NE(MultiValue(), (MultiValue{Array<bool>(std::vector<bool>())}));

    EXPECT_EQ(Json::Serialize(value), R"({"values":[true,false,true]})");
    EXPECT_EQ(*Json::Deserialize<MultiValue>(R"({"values":[true,false,true]})"), value);
    EXPECT_THROW(Json::Deserialize<MultiValue>("{}"), Json::Failure);
}

TEST(Base64Url, ChangesSignsAndPadding) {
    EXPECT_EQ(Base64Url::Escape("ab+/cd=="), "ab-_cd");
    EXPECT_EQ(Base64Url::Unescape("ab-_cd"), "ab+/cd==");
    EXPECT_EQ(Base64Url::Unescape("abc"), "abc=");
    EXPECT_EQ(Base64Url::Unescape("abcd"), "abcd");
}

TEST(TempContainer, EachHasAFolderThatGoesWithIt) {
    TestFolder folder;
    std::string left = folder / "Temp/left";
    Files::Write(left, "by a crash");
    TempContainer::ClearAll();
    TempContainer::ClearAll();  // nothing to clear is no failure
    EXPECT_FALSE(Files::Exists(left));

    std::string path;
    {
        TempContainer a, b;
        path = a.GetPath("file");
        EXPECT_NE(path, b.GetPath("file"));
        Files::Write(path, "x");
        EXPECT_TRUE(path.starts_with(folder / "Temp/"));
    }
    EXPECT_TRUE(std::filesystem::is_empty(folder / "Temp"));
}

static Task<> WaitFor(Task<> work) { co_await work; }

TEST(Loader, OnlyTheNewestRunEndsTheLoading) {
    std::vector<Completion<>> runs;
    std::vector<CancellationToken> tokens;
    Ref<bool> isLoading{false};
    CancellationSource owner;
    Loader loader([&](CancellationToken token) {
        tokens.push_back(token);
        return WaitFor(runs.emplace_back().GetTask());
    }, isLoading, owner.Token());

    std::string changes;
    Watch(isLoading, [&](bool value) { changes += value ? '1' : '0'; });
    loader.Load();
    loader.Load();
    EXPECT_TRUE(tokens[0].IsCancelled());
    EXPECT_FALSE(tokens[1].IsCancelled());
    runs[0].TryComplete();  // took no notice of its cancellation
    EXPECT_EQ(changes, "1");
    runs[1].TryComplete();
    EXPECT_EQ(changes, "10");

    loader.Load();
    runs[2].TryFail(std::make_exception_ptr(Error("expected in this test")));
    EXPECT_EQ(changes, "1010");
    loader.Load();
    owner.Cancel();
    EXPECT_TRUE(tokens[3].IsCancelled());
    loader.Cancel();
    runs[3].TryCancel();
    EXPECT_EQ(changes, "10101");
}
