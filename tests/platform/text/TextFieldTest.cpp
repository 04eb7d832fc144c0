#include "text/TextField.h"

#include <gtest/gtest.h>

#include "base/Frame.h"
#include "input/Input.h"
#include "loop/Display.h"
#include "loop/FrameLoop.h"
#include "loop/Window.h"

namespace Vantrel::Text {

using Loop::Key;
using Phase = Loop::PointerEvent::Phase;

// A field in the middle of the screen, 300 units wide, and what it reports.
struct TextFieldTest : testing::Test {
    TextFieldTest() {
        Display::SetSize(1422, 800);
        Input::Start();
        back->SetParent(canvas.Get());
        back->rect.anchorMin = back->rect.anchorMax = {0.5f, 0.5f};
        back->rect.sizeDelta = {300, 400};
        auto addText = [&] {
            Handle<Scene::Object> object = Scene::Object::Create<ShownText>("");
            object->SetParent(back.Get());
            return object->Get<ShownText>();
        };
        field.placeholder = addText();
        field.shownText = addText();
        field.valueChanged = [this](String text) { changes.push_back(text); };
        field.submitted = [this] { ++submits; };
    }
    ~TextFieldTest() override {
        back = canvas = nullptr;
        Loop::TearDown();
    }

    void RunFrame() { Loop::RunFrame(time += 1 / 64.0); }
    void Push(auto what) { Loop::Push({time, std::move(what)}); }
    void Press(Vector2 pixel) {
        Push(Loop::PointerEvent{Phase::Down, ++presses, pixel});
        Push(Loop::PointerEvent{Phase::Up, presses, pixel});
        RunFrame();
    }
    // The pixel on the left of a character.
    Vector2 At(int character) { return Vector2{711, 400} + field.shownText->CaretAt(character).Center() + Vector2{1, 0}; }
    void Begin(const char* text) {
        field.SetText(text);
        Press({711, 400});
        field.KeyPressed({Key::End, false, true, false});
        changes.clear();
    }
    void Type(const char* text) {
        Push(Loop::TextEvent{text});
        RunFrame();
    }
    // "^" stands for the control key and "+" for the shift key.
    void Keys(std::string_view with, std::initializer_list<Key> keys) {
        for (Key key : keys) Push(Loop::KeyEvent{key, with.contains('+'), with.contains('^'), false});
        RunFrame();
    }
    // The text with the selection, or the caret, in brackets.
    std::string State() {
        std::string text = field.GetText().ToStd();
        auto [from, to] = std::pair(field.shownText->editing->selectionFrom, field.shownText->editing->selectionTo);
        return text.substr(0, from) + "[" + text.substr(from, to - from) + "]" + text.substr(to);
    }

    double time = Frame::Time();
    int presses = 0, submits = 0;
    std::vector<String> changes;
    Handle<Scene::Object> canvas = Scene::Object::Create<Scene::Canvas>("Canvas");
    Handle<Scene::Object> back = Scene::Object::Create<Scene::RawImage, TextField>("Back");
    TextField& field = *back->Get<TextField>();
};

TEST_F(TextFieldTest, EditsByKeys) {
    Type("unheard");
    Begin("one two");
    Type("!");
    EXPECT_EQ(changes, std::vector<String>{"one two!"});
    struct Case {
        const char* with;
        std::initializer_list<Key> keys;
        const char* state;
    };
    for (auto [with, keys, state] : {
             Case{"", {Key::Left, Key::Backspace}, "one tw[]!"},
             {"^+", {Key::Left}, "one [tw]!"},
             {"^", {Key::X}, "one []!"},
             {"", {Key::Home, Key::Right, Key::Delete}, "o[]e !"},
             {"^", {Key::V, Key::V}, "otwtw[]e !"},
             {"^", {Key::Z, Key::Z, Key::Z, Key::Z, Key::Y}, "o[]ne !"},
             {"^+", {Key::Z}, "o[]e !"},
             {"^", {Key::A, Key::C}, "[oe !]"},
             {"", {Key::Left}, "[]oe !"},
             {"^", {Key::Delete}, "[] !"},
         }) {
        Keys(with, keys);
        EXPECT_EQ(State(), state);
    }
    EXPECT_EQ(Loop::GetClipboard(), "oe !");
    field.SetText("");
    Keys("^", {Key::Z});
    EXPECT_EQ(State(), "[] !") << "after a button has emptied the field";
    Keys("", {Key::Return});
    EXPECT_EQ(submits, 1);
    Keys("", {Key::Escape});
    Type("unheard");
    EXPECT_EQ(field.GetText(), " !");
}

TEST_F(TextFieldTest, SelectsByPointer) {
    // Before it is edited, a drag moves the list around it.
    field.SetText("one two");
    EXPECT_FALSE(field.Handles() & Input::Receiver::Dragging);
    Press(At(2));
    EXPECT_EQ(State(), "on[]e two");
    Press(At(2));
    EXPECT_EQ(State(), "[one] two");
    Press(At(2));
    EXPECT_EQ(State(), "[one two]");

    Push(Loop::PointerEvent{Phase::Down, 99, At(6)});
    Push(Loop::PointerEvent{Phase::Move, 99, At(1)});
    RunFrame();
    EXPECT_EQ(State(), "o[ne tw]o");
    Push(Loop::PointerEvent{Phase::Up, 99, At(1)});
    Press({5, 5});
    field.Insert("-\n-");
    EXPECT_EQ(State(), "o- -[]o") << "in place of what was selected before the field was left";
}

TEST_F(TextFieldTest, EditsLines) {
    field.SetHasLines(true);
    Begin("first\nab\nthird");
    Keys("", {Key::Up});
    EXPECT_EQ(State(), "first\nab[]\nthird");
    Keys("", {Key::Up});
    EXPECT_EQ(State(), "first[]\nab\nthird");  // keeps its column
    Keys("", {Key::Down, Key::Home, Key::Return});
    EXPECT_EQ(State(), "first\n\n[]ab\nthird");
    Keys("", {Key::Up, Key::Up, Key::Up, Key::Backspace});
    EXPECT_EQ(State(), "[]first\n\nab\nthird");
    Keys("+", {Key::End});
    EXPECT_EQ(State(), "[first]\n\nab\nthird");
    // A full line of Japanese has no blank at its end, so the caret also stands behind its last letter.
    Begin("漢漢漢漢漢漢漢漢漢漢漢漢漢漢漢漢漢漢漢漢漢漢漢漢漢漢漢");
    for (auto keys : {std::initializer_list<Key>{Key::Up, Key::Up}, {Key::Home, Key::End}}) {
        Keys("", keys);
        EXPECT_EQ(field.shownText->editing->caret, 9);
        EXPECT_GT(field.UpdateFocused().x, 800);
    }
    field.SetText("stays\r\n\tas it is");
    EXPECT_EQ(field.GetText(), "stays\r\n\tas it is");
}

TEST_F(TextFieldTest, TakesEveryKeyWhileItIsEmpty) {
    for (bool hasLines : {false, true}) {
        field.SetHasLines(hasLines);
        Begin("");
        for (Key key : {Key::Left, Key::Right, Key::Up, Key::Down, Key::Home, Key::End, Key::Backspace, Key::Delete}) Keys("+", {key});
        EXPECT_EQ(State(), "[]");
    }
}

// Keys move over and delete whole characters, whatever they consist of, except that Backspace takes back a single Thai mark.
// The right arrow moves right in every script.
TEST_F(TextFieldTest, MovesThroughEveryScript) {
    Begin("a👍🏽é");
    Keys("", {Key::Left, Key::Backspace});
    EXPECT_EQ(field.GetText(), "aé");
    Begin("ที่");
    Keys("", {Key::Backspace});
    EXPECT_EQ(field.GetText(), "ที");
    Begin("שלום");
    Keys("", {Key::Right, Key::Backspace});
    EXPECT_EQ(field.GetText(), "שלם");
    Begin("ask سلمى now");
    Keys("", {Key::Home});
    for (int letter = 0; letter < 12; ++letter) Keys("", {Key::Right});
    EXPECT_EQ(field.shownText->editing->caret, 12) << "past a name in another direction";
    auto pressTwice = [&](Vector2 pixel, int caret, int from, int to) {
        Press(pixel);
        EXPECT_EQ(field.shownText->editing->caret, caret);
        Press(pixel);
        EXPECT_EQ(field.shownText->editing->selectionFrom, from);
        EXPECT_EQ(field.shownText->editing->selectionTo, to);
    };
    pressTwice(At(7) - Vector2{15, 0}, 8, 4, 8);  // on the left half of the name's last letter
    Begin("a 👍🏽");
    pressTwice(At(4), 6, 2, 6);  // on its right half
    Begin("ask ליל");
    Press({850, At(0).y});
    EXPECT_EQ(field.shownText->editing->caret, 7) << "beside the line: behind its last letter, which is not the nearest one";
}

TEST_F(TextFieldTest, TakesOnlyWhatMayBeEntered) {
    struct Case {
        Validation validation;
        int limit;
        const char *entered, *text;
    };
    for (auto [validation, limit, entered, text] : {
             Case{Validation::None, 6, "a\r\nb\tc🎵", "a b c"},
             {Validation::None, 0, "copied whole\n", "copied whole"},
             {Validation::Integer, 0, "-1-2.5x", "-125"},
             {Validation::Integer, 0, "１٢३", "123"},
             {Validation::Decimal, 0, "1,25.5", "1.255"},
             {Validation::Alphanumeric, 0, "aB 3_é", "aB3"},
             {Validation::Name, 0, " Ánna  d'Arc3", "Ánna d'Arc"},
             {Validation::EmailAddress, 0, "a.b..c@d@e, é", "a.b.c@de"},
         }) {
        field.SetValidation(validation);
        field.SetCharacterLimit(limit);
        Begin("");
        Type(entered);
        EXPECT_EQ(field.GetText(), text);
        field.SetText(entered);
        EXPECT_EQ(field.GetText(), entered) << "which is only shown";
    }
}

TEST_F(TextFieldTest, ShowsCompositionsAndHidesPasswords) {
    auto shown = [&] { return field.shownText->editing->text; };
    Begin("ab");
    EXPECT_FALSE(field.placeholder->isShown);
    Keys("", {Key::Left});
    Push(Loop::CompositionEvent{"にほ", 1, 1});
    RunFrame();
    EXPECT_EQ(shown(), "aにほb");
    EXPECT_EQ(field.shownText->editing->selectionFrom, 2);
    EXPECT_TRUE(changes.empty());
    Keys("", {Key::Backspace});  // belongs to the input method
    Type("日本");
    EXPECT_EQ(changes, std::vector<String>{"a日本b"});
    Push(Loop::CompositionEvent{"ご", 1, 0});
    Press({5, 5});
    EXPECT_EQ(field.GetText(), "a日本ごb");
    Press(At(0));
    Push(Loop::CompositionEvent{});
    Type("ご");
    EXPECT_EQ(field.GetText(), "a日本ごb") << "some input methods enter what was composed when the next field begins";
    Type("ご");
    EXPECT_EQ(field.GetText(), "ごa日本ごb");
    Push(Loop::CompositionEvent{"hà", 2, 0});
    RunFrame();
    Push(Loop::KeyEvent{Key::Return});
    Type("hà");
    EXPECT_EQ(field.GetText(), "ごhàa日本ごb");
    EXPECT_EQ(submits, 1) << "the key that ends a composition counts, too";

    field.inputType = InputType::Password;
    field.SetText("🎵x");
    field.shownText->text = "🎵x";  // like a label that shows the same value
    EXPECT_EQ(shown(), "•••");
    Loop::SetClipboard("before");
    Press({711, 400});
    Keys("^", {Key::A, Key::C});
    EXPECT_EQ(Loop::GetClipboard(), "before");
    field.SetText("סוד");
    Keys("", {Key::Home, Key::Right});
    EXPECT_EQ(field.shownText->editing->caret, 1) << "since the dots run to the right";
    field.SetText("");
    EXPECT_TRUE(field.placeholder->isShown);
}

TEST_F(TextFieldTest, EndsWhenItIsSwitchedOffOrDestroyed) {
    Begin("a");
    Push(Loop::CompositionEvent{"に", 1, 0});
    RunFrame();
    field.SetEnabled(false);
    EXPECT_FALSE(field.HasFocus());
    EXPECT_EQ(field.shownText->editing->text, "a") << "nobody is told of what was composed";
    Press({711, 400});
    Type("b");
    EXPECT_EQ(field.GetText(), "a");

    field.SetEnabled(true);
    Begin("a");
    back->SetActive(false);
    Type("b");
    EXPECT_EQ(field.GetText(), "ab") << "it has only been scrolled out of sight";
    auto& group = back->Add<Scene::Group>();
    group.isInteractable = false;
    RunFrame();
    EXPECT_FALSE(field.HasFocus());
    back->SetActive(true);
    group.isInteractable = true;
    Begin("a");
    back->Destroy();
    Type("b");
    EXPECT_TRUE(changes.empty());
}

// In a line that is too long the caret stays in sight, and its beginning is shown when nobody edits it.
TEST_F(TextFieldTest, KeepsTheCaretInSight) {
    Scene::Painter painter;
    auto caret = [&](int character) {
        painter.Collect(*canvas);
        return field.shownText->CaretAt(character).x;
    };
    field.shownText->anchor = Anchor::MiddleCenter;
    Begin("A line that is much too long for the field in which it stands");
    EXPECT_NEAR(caret(61), 150, 5);
    Keys("", {Key::Left});
    EXPECT_NEAR(caret(61), 150, 5);
    Keys("", {Key::Home});
    EXPECT_EQ(caret(0), -150);
    Keys("", {Key::End});
    Press({5, 5});
    EXPECT_EQ(caret(0), -150);
    field.SetText("سطر أطول بكثير من الحقل الذي يقف فيه، مهما كان الحقل واسعا");
    EXPECT_NEAR(caret(0), 150, 0.01);
}

}  // namespace Vantrel::Text
