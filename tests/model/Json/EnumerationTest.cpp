#include "Json/Enumeration.h"

#include <gmock/gmock.h>

#include "support/Errors.h"

namespace Vantrel {
namespace {

ENUMERATION(Mood, Off, InOutSine, BeatToBPM, UI);

TEST(Enumeration, TextsAreCamelCaseAndExact) {
    std::string texts;
    for (Mood mood : MoodUtils::Values()) texts += MoodUtils::ToString(mood).ToStd() + " ";
    EXPECT_EQ(texts, "off inOutSine beatToBPM ui ");
    EXPECT_EQ(MoodUtils::FromString("beatToBPM"), Mood::BeatToBPM);
    EXPECT_EQ(ToText(Mood::InOutSine), "InOutSine");
    for (String wrong : {String(), String(""), String("Off"), String("0"), String("INOUTSINE")}) {
        EXPECT_FALSE(MoodUtils::Validate(wrong));
        EXPECT_EQ(ErrorOf([&] { MoodUtils::FromString(wrong); }), "Invalid Mood: value=" + std::string(wrong.ViewOrEmpty()));
    }
    EXPECT_EQ(ErrorOf([] { MoodUtils::ToString(Mood(4)); }), "Invalid Mood: value=4");
    EXPECT_EQ(MoodUtils::Values(), MoodUtils::Values());
}

}  // namespace
}  // namespace Vantrel
