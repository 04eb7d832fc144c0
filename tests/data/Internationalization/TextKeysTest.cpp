#include "Internationalization/TextKeys.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "I18n/Texts.h"
#include "Settings/Settings.h"
#include "Settings/SettingsSystem.h"
#include "Theme/ContentSystem.h"
#include "base/WallClock.h"
#include "support/MakersHosts.h"
#include "support/TestFolder.h"

using namespace Vantrel;

namespace {

constexpr int64_t Now = 1'700'000'000'000, Day = 86'400'000;

class TextKeys : public testing::Test {
protected:
    TextKeys() {
        setenv("TZ", "JST-9", true);
        setenv("LC_ALL", "C", true);
        WallClock::Set([] { return WallClock::FileTimeFromUnix(Now); });
    }
    ~TextKeys() override { WallClock::Set({}); }
};

TEST_F(TextKeys, ShowWhatServersMean) {
    std::pair<std::string, std::string> cases[] = {
        {"", ""}, {"Hard", "Hard"}, {"#LEVEL", "Level"}, {"#LEVEL:", "Level"}, {"#LEVEL:2", "Level2"},
        {"#level", "#level"}, {"#UI_COMBO:1", "#UI_COMBO:1"}, {"Note: #LEVEL", "Note: #LEVEL"}, {" #LEVEL", " #LEVEL"},
        {"#PERCENTAGE_UNIT:50", "50%"}, {"#SURROUND_BRACKETS:#EFFECT", "[SFX]"}, {"#SURROUND_BRACKETS", "[{0}]"},
        {"#SURROUND_PARENTHESES:#SURROUND_QUOTES_SINGLE:a:b", "('a:b')"}, {"#SURROUND_BRACKETS:{0}", "[{0}]"},
        {"##:#LEVEL", "#LEVEL"}, {"##:a:b", "a:b"}, {"#LEVEL:##:#LEVEL", "Level#LEVEL"}, {"##LOCALIZE", "##LOCALIZE"},
        {"##OTHER:a", "##OTHER:a"},
        {"##TIME_FULL:0", "01/01/1970 09:00:00"}, {"##TIME_FULL: +1700000000999 ", "11/15/2023 07:13:20"},
        {"##TIME_FULL:-1", "01/01/1970 08:59:59"}, {"##TIME_FULL:x", ""}, {"##TIME_FULL:9223372036854775807", ""},
        {"##TIME_RELATIVE:1.5", ""},
    };
    for (auto& [text, shown] : cases) EXPECT_EQ(I18n::TextValue(text).ToStd(), shown) << text;
    EXPECT_EQ(I18n::MultilineTextValue("#LEVEL\r\n\na: b\n#SKIN\n"), "Level\n\na: b\nSkin\n");
}

TEST_F(TextKeys, DatesHaveTheWholeYearInTheLanguagesOwnDigits) {
    TestFolder folder;
    ASSERT_EQ(std::system(("localedef -i or_IN -f UTF-8 " + folder / "or_IN.UTF-8").c_str()), 0);
    setenv("LOCPATH", (folder / "").c_str(), true);
    setenv("LC_ALL", "or_IN.UTF-8", true);
    EXPECT_THAT(I18n::TextValue("##TIME_FULL:1700000000000").ToStd(), testing::StartsWith("୧୫-୧୧-୨୦୨୩ "));
    EXPECT_THAT(I18n::TextValue("##TIME_FULL:1100000000000").ToStd(), testing::StartsWith("୯-୧୧-2004 "));
    unsetenv("LOCPATH");
    setenv("LC_ALL", "C", true);
}

TEST_F(TextKeys, TellHowLongAgo) {
    std::pair<int64_t, std::string> cases[] = {
        {0, "0s ago"}, {500, "In 0s"}, {-59'900, "59s ago"}, {-60'000, "1m ago"}, {7'200'000, "In 2h"},
        {-5'400'000, "1h ago"}, {Day * -299 / 10, "29d ago"}, {-30 * Day, "1mo ago"},
        {-364 * Day, "12mo ago"}, {-365 * Day, "1yr ago"}, {INT64_MAX, "In 292471168yr"},
    };
    for (auto& [distance, shown] : cases) {
        int64_t time = distance == INT64_MAX ? distance : Now + distance;
        EXPECT_EQ(I18n::TextValue(Join("##TIME_RELATIVE:", std::to_string(time))).ToStd(), shown) << distance;
    }
}

TEST_F(TextKeys, FollowTheLanguage) {
    EXPECT_EQ(I18n::Text("#LEVEL"), I18n::Texts.Level.Ref());
    Dep<String> both = I18n::Text("#SURROUND_BRACKETS:#LEVEL"), time = I18n::Text("##TIME_RELATIVE:0"),
        lines = I18n::MultilineText("#LEVEL\n#SKIN");
    I18n::Texts.Level.Ref().Set("Stufe");
    EXPECT_EQ(both.Value(), "[Stufe]");
    I18n::Texts.SurroundBrackets.Ref().Set("Das ist: ");
    EXPECT_EQ(both.Value(), "Das ist: Stufe");

    I18n::Texts.YearPast.Ref().Set("vor {0} J.");
    EXPECT_EQ(time.Value(), "53yr ago");
    EXPECT_EQ(lines.Value(), "Level\nSkin");
    I18n::NotifyUpdate();
    EXPECT_EQ(time.Value(), "vor 53 J.");
    EXPECT_EQ(lines.Value(), "Stufe\nSkin");
}

TEST_F(TextKeys, PickTheWordsOfThePlayersLanguage) {
    MakersHosts hosts;
    Content::ContentSystem::Initialize();
    Settings::SettingsSystem::Initialize();
    auto &language = Settings::UI::Localization, &second = Settings::UI::FallbackLocalization;
    language.Set({"aa", ""});
    auto shown = I18n::Text(R"(##LOCALIZE:{"zz":"first","aa":"second","ja":"A","fr":null})");
    EXPECT_EQ(shown.Value(), "second");
    language.Set({"fr", ""});
    EXPECT_EQ(shown.Value(), "first");
    second.Set({"ja", ""});
    EXPECT_EQ(shown.Value(), "A");
    EXPECT_EQ(I18n::TextValue("##LOCALIZE:{}"), "");
    EXPECT_EQ(I18n::TextValue(R"(##LOCALIZE:{"ja":1})"), R"({"ja":1})");
}

TEST_F(TextKeys, EndSomewhere) {
    std::string text;
    for (int i = 0; i < 200'000; ++i) text += "#ON:";
    EXPECT_TRUE(I18n::TextValue(text).View().starts_with("ONON"));
    EXPECT_TRUE(I18n::Text(text).Value().View().ends_with("#ON:"));
}

}  // namespace
