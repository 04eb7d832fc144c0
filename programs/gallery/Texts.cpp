// Texts in many scripts, sizes and alignments, and the field that edits them.
#include "gallery/Gallery.h"
#include "gallery/Samples.h"
#include "text/TextField.h"

namespace Vantrel::Gallery {

using Text::Anchor;
using Text::FontStyle;

static const Page scripts("text-scripts", [](Scene::Object& canvas) {
    float y = 730;
    for (const char* sample : {"A title by somebody, naïve café", "Τίτλος από κάποιον", "Заголовок от кого-то",
             "عُنْوَانٌ مِنْ شَخْصٍ", "誰かのタイトル", "누군가의 제목", "某人的标题", "किसी का शीर्षक", "ชื่อเรื่องที่นี่",
             "Một tiêu đề", "← → ▲ ▼ ★ ♪ ½ ∞ 🎵 👍🏽 🎉"}) {
        AddText(canvas, {40, y, 460, 44}, sample).anchor = Anchor::MiddleLeft;
        y -= 60;
    }
    AddText(canvas, {540, 560, 400, 214}, "Wrapped at the width, with anOverlongWordThatHasToBeBrokenSomewhere in the middle "
        "and lines that lie past the bottom left out of it, so that nobody will ever read these last few words here.", 28);
    AddText(canvas, {540, 320, 400, 214}, "نص عربي طويل بما يكفي ليمتد على عدة أسطر، مع some Latin words في وسطه.", 28)
        .anchor = Anchor::UpperRight;
    AddText(canvas, {540, 80, 400, 214}, "吾輩は猫である。名前はまだ無い。どこで生れたかとんと見当がつかぬ。何でも薄暗いじめじめした所で"
        "ニャーニャー泣いていた事だけは記憶している。", 28).anchor = Anchor::MiddleCenter;
    y = 740;
    for (int size : {12, 16, 20, 24, 28, 32, 40}) {
        float height = size * 1.2f;
        AddText(canvas, {980, y - height + 34, 400, height}, "Sphinx of black quartz", size);
        y -= height + 12;
    }
    for (auto style : {FontStyle::Normal, FontStyle::Bold, FontStyle::Italic, FontStyle::BoldAndItalic}) {
        AddText(canvas, {980, y - 10, 400, 44}, "Judge my vow 判決 0123", 32).font.style = style;
        y -= 56;
    }
});

static const Page labels("text-labels", [](Scene::Object& canvas) {
    for (int i = 0; i < 9; ++i) {
        AddText(canvas, {40 + i % 3 * 200.0f, 620 - i / 3 * 120.0f, 180, 100}, "Anchor", 28).anchor = static_cast<Anchor>(i);
    }
    float y = 680;
    for (const char* title : {"OK", "Configuration", "Level Configuration", "A label too long for its place",
             "A label that is much too long for its place, wherever it may end", "設定をすべて元に戻します"}) {
        Text::ShownText& label = AddText(canvas, {700, y, 240, 40}, title);
        label.anchor = Anchor::MiddleCenter;
        label.smallestSize = 16;
        y -= 60;
    }
    for (int i = 0; i < 5; ++i) {
        Text::ShownText& turned = AddText(canvas, {1000, 640 - i * 130.0f, 320, 60}, "Turned and stretched", 28);
        turned.anchor = Anchor::MiddleCenter;
        turned.GetObject().Parent()->rect.rotation = i * 8.0f;
        turned.GetObject().Parent()->rect.scale = Vector2{1, 1} * (0.7f + i * 0.15f);
    }
    Handle<Scene::Object> mask = Add<Scene::Mask>(canvas, {60, 120, 560, 120});
    mask->rect.rotation = 4;
    AddText(*mask, {-40, -20, 700, 160}, "A mask cuts this text through the middle of its letters, on every side of it.", 56);
});

static Text::TextField& AddField(Scene::Object& canvas, Rect place, const char* hint, const char* text) {
    Handle<Scene::Object> button = Add<Scene::RawImage, Text::TextField>(canvas, place);
    button->GetGraphic()->color = {0.2f, 0.25f, 0.45f, 1};
    auto addText = [&] {
        Rect inner{15, 10, place.width - 30, place.height - 20};
        Text::ShownText& shown = *Add<Text::ShownText>(*button, inner)->Get<Text::ShownText>();
        shown.smallestSize = 16;
        shown.anchor = Anchor::MiddleLeft;
        return &shown;
    };
    auto& field = *button->Get<Text::TextField>();
    field.placeholder = addText();
    field.placeholder->text = hint;
    field.placeholder->color.a = 0.5f;
    field.placeholder->font.style = FontStyle::Italic;
    field.shownText = addText();
    field.selectionColor = {0.35f, 0.5f, 0.9f, 1};
    field.SetText(text);
    return field;
}

static const Page fields("text-fields", [](Scene::Object& canvas) {
    AddField(canvas, {40, 680, 600, 60}, "Search for something", "");
    Text::TextField& edited = AddField(canvas, {40, 600, 600, 60}, "Search for something", "Some selected words");
    AddField(canvas, {40, 520, 600, 60}, "", "A line that is too long for the field even at half its size, so that it moves "
        "under the caret while it is edited");
    AddField(canvas, {40, 440, 600, 60}, "A whole number", "").SetValidation(Text::Validation::Integer);
    Text::TextField& password = AddField(canvas, {40, 360, 600, 60}, "A password", "");
    password.inputType = Text::InputType::Password;
    password.SetText("secret");
    Text::TextField& area = AddField(canvas, {700, 360, 680, 380}, "", "");
    area.shownText->smallestSize = 0;
    area.shownText->anchor = Anchor::UpperLeft;
    area.SetHasLines(true);
    area.SetText("Several lines,\nwrapped where they are longer than the field is wide.\n\n日本語もできます。\nوالعربية أيضا");
    edited.Clicked();
    edited.KeyPressed({.key = Loop::Key::End});
    edited.KeyPressed({.key = Loop::Key::Left, .hasShift = true, .hasControl = true});
});

}  // namespace Vantrel::Gallery
