#include "Assets/Assets.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Stacks.h"
#include "UI/Common/TextInputs.h"
#include "loop/FrameLoop.h"
#include "shell/UI/WidgetFixture.h"

using namespace Vantrel;
using namespace Vantrel::UI;
using namespace Vantrel::UI::Common;
using Loop::Key;

namespace {

class TextInputsTest : public WidgetTest {
protected:
    Ref<String> value{"abcd"};
    // Taps beside the field, which ends the editing.
    void TapAside() { device.Tap({800, 10}); }
};

}  // namespace

TEST_F(TextInputsTest, ALineFollowsItsValueAndTheValueFollowsTheLine) {
    Ref<bool> enabled{true}, submitEnabled{false};
    int submitted = 0;
    auto input = New<TxtInput>()->Value(value)->Placeholder("Name")->Suffix("ms")->Enabled(enabled)->CharacterLimit(6)
        ->SubmitEnabled(submitEnabled)->OnSubmit([&] { ++submitted; });
    auto screen = New<Rows>()->Children({input});
    screen->Render();
    EXPECT_TRUE(device.Shows("ms"));
    EXPECT_FALSE(device.Shows("Name"));
    device.TapOn(String("abcd"));
    device.PressKey(Key::End);
    device.Type("e");
    EXPECT_EQ(value.Value(), "abcde");
    device.Type("fgh");
    EXPECT_EQ(value.Value(), "abcdef");
    device.PressKey(Key::Return);
    EXPECT_EQ(submitted, 0);
    submitEnabled.Set(true);
    device.PressKey(Key::Return);
    EXPECT_EQ(submitted, 1);

    device.TapOn(Assets::XMark.Get());
    EXPECT_EQ(value.Value(), "");
    EXPECT_TRUE(device.Shows("Name"));
    device.Type("new");
    EXPECT_EQ(value.Value(), "new") << "the field still has the keys";
    value.Set("set");
    EXPECT_TRUE(device.Shows("set"));
    enabled.Set(false);
    device.TapOn(String("set"));
    device.Type("x");
    device.TapOn(Assets::XMark.Get());
    EXPECT_EQ(value.Value(), "set");
    screen->Destroy();
}

TEST_F(TextInputsTest, AShortcutTakesThePlaceOfWhatWasSelected) {
    auto input = New<TxtInput>()->Value(value);
    auto screen = New<Rows>()->Children({input});
    screen->Render();
    input->UseShortcut("é");
    EXPECT_EQ(value.Value(), "abcdé") << "at the end, before anything was edited";
    value.Set("ábcd");
    device.TapOn(String("ábcd"));
    device.PressKey(Key::Home);
    device.PressKey(Key::Right);
    for (int i = 0; i < 2; ++i) device.PressKey(Key::Right, false, true);
    TapAside();
    input->UseShortcut("X");
    EXPECT_EQ(value.Value(), "áXd");
    input->UseShortcut("Y");
    EXPECT_EQ(value.Value(), "áXYd");
    screen->Destroy();
}

TEST_F(TextInputsTest, ANumberIsTypedInAFieldThatTakesNothingElse) {
    auto input = New<TxtInput>()->Value(value)->Icon(Assets::Plus.Get())->CharacterValidation(Text::Validation::Integer);
    auto screen = New<Rows>()->Children({input});
    value.Set("1");
    screen->Render();
    EXPECT_NO_THROW(device.Find(Assets::Plus.Get()));
    input->Begin();
    device.Type("2x3");
    EXPECT_EQ(value.Value(), "123");
    screen->Destroy();
}

TEST_F(TextInputsTest, TheCaretBlinksAndWhatIsSelectedIsMarked) {
    auto screen = New<Rows>()->Children({New<TxtInput>()->Value(value)});
    screen->Render();
    device.TapOn(String("abcd"));
    auto look = [this] {
        Wait(0.25);
        return device.TakePicture().pixels;
    };
    auto countChanges = [](const std::vector<uint8_t>& before, const std::vector<uint8_t>& now) {
        return std::ranges::count(std::views::iota(size_t{0}, now.size()), true, [&](size_t i) { return now[i] != before[i]; });
    };
    auto withCaret = look();
    Wait(0.25);
    auto caret = countChanges(withCaret, look());
    EXPECT_GT(caret, 0);
    device.PressKey(Key::A, true);
    EXPECT_GT(countChanges(withCaret, look()), 5 * caret);
    screen->Destroy();
}

TEST_F(TextInputsTest, ATextThatIsTooLongStaysWholeUntilItIsEdited) {
    value.Set("one\ntwo");
    auto input = New<TxtInput>()->Value(value)->CharacterLimit(4);
    auto screen = New<Rows>()->Children({input});
    screen->Render();
    device.TapOn(String("one two"));
    device.PressKey(Key::End);
    device.Type("x");
    TapAside();
    input->UseShortcut("X");
    EXPECT_EQ(value.Value(), "one\ntwo");
    device.TapOn(String("one two"));
    device.PressKey(Key::Home);
    device.PressKey(Key::Delete);
    EXPECT_EQ(value.Value(), "ne\ntwo");
    value.Set("ab");
    input->UseShortcut("xyz");
    input->UseShortcut("xy");
    EXPECT_EQ(value.Value(), "abxy");
    screen->Destroy();
}

TEST_F(TextInputsTest, APasswordIsNeverShown) {
    auto input = New<TxtInput>()->Value(value)->InputType(Text::InputType::Password);
    input->Render();
    EXPECT_TRUE(device.Shows("••••"));
    value.Set("secret");
    Wait(0.1);
    EXPECT_TRUE(device.Shows("••••••"));
    EXPECT_FALSE(device.Shows("secret"));
    input->Destroy();
}

TEST_F(TextInputsTest, AnAreaGrowsWithItsText) {
    auto area = New<TxtArea>()->Value(value);
    auto screen = New<Rows>()->Children({area});
    screen->Render();
    auto height = [&] { return area->GetObject().Size().y; };
    EXPECT_EQ(height(), 240);
    device.TapOn(String("abcd"));
    for (int line = 0; line < 9; ++line) device.PressKey(Key::Return);
    device.Type("end");
    EXPECT_TRUE(value.Value().ToStd().ends_with("\n\nend"));
    EXPECT_FLOAT_EQ(height(), 10 * 32 * Text::LineHeight + 20);
    std::string composed;
    while (composed.size() < 180) composed += "に";
    for (int lines : {11, 10}) {
        Loop::Push({device.Time(), Loop::CompositionEvent{std::exchange(composed, ""), 0, 0}});
        device.RunFrame();
        EXPECT_FLOAT_EQ(height(), lines * 32 * Text::LineHeight + 20) << "of what an input method has not entered yet";
    }

    std::string words;
    while (words.size() < 3000) words += "word ";
    value.Set(words);
    auto& shown = *device.Find(String(words)).Get<Text::ShownText>();
    EXPECT_FLOAT_EQ(height(), shown.PreferredHeight(1570) + 20) << "of the lines as they are wrapped within its margins";
    screen->Destroy();
}
