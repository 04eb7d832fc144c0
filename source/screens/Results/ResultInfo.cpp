#include "Results/ResultInfo.h"

#include "Assets/Assets.h"
#include "Browsing/ItemViews.h"
#include "Canvas/CanvasSystem.h"
#include "I18n/Common.h"
#include "I18n/Texts.h"
#include "Results/GradeWords.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Images.h"
#include "UI/Common/Stacks.h"
#include "UI/Common/Texts.h"
#include "Values/Formatting.h"

namespace Vantrel::Routes {

using namespace UI::Common;
using Text::Anchor;

namespace {

Handle<Div> MakeRow(const ResultRowStyle& style) { return New<Div>()->Width(style.width)->Height(style.height); }
auto MakeLabel(const ResultRowStyle& style, Dep<String> text, float left, float right, Anchor alignment) {
    return New<Lbl>()->Text(std::move(text))->FontSize(style.fontSize)->Alignment(alignment)->Transform({left, 0}, {right, 1});
}

Handle<UI::Widget> MakeValue(const ResultRowStyle& style, const Dep<String>& title, int value, int max) {
    return MakeRow(style)->Children({
        MakeLabel(style, title, 0, 0.3f, Anchor::MiddleLeft),
        MakeLabel(style, ToText(value), 0.325f, 0.7f, Anchor::MiddleRight),
        MakeLabel(style, Formatting::ToResultPercentageString(value, max), 0.725f, 1, Anchor::MiddleRight),
    });
}

// In letters as large as those of the row, at its end; a cross for a play that was left before its end.
Handle<UI::Widget> MakeGrade(const ResultRowStyle& style, const Core::GameplayResult& result) {
    const float scale = 0.75f * static_cast<float>(style.fontSize) / GradeWord::Height;
    std::vector<Handle<UI::Widget>> pieces;
    float end = 0;
    auto add = [&](const Handle<Draw::Texture>& piece, float width, float gap) {
        float half = GradeWord::Height * scale / 2, start = end - width * scale;
        pieces.push_back(New<Img>()->Texture(piece)->Transform({1, 0.5f}, {1, 0.5f}, {start, -half}, {end, half}));
        end = start - gap * scale;
    };
    if (!result.IsCompleted()) {
        add(Assets::XMark, GradeWord::Height, 0);
    } else {
        for (auto& word : GetGradeWords(result.grade) | std::views::reverse) {
            add(word.rest, word.restWidth, GradeWord::Gap);
            add(word.capital, GradeWord::Height, GradeWord::WordGap);
        }
    }
    pieces.push_back(MakeLabel(style, I18n::Common.Grade, 0, 0.3f, Anchor::MiddleLeft));
    return MakeRow(style)->Children(pieces);
}

}  // namespace

std::vector<Handle<UI::Widget>> MakeResultRows(const Core::GameplayResult& result, const ResultRowStyle& style) {
    constexpr int FullScore = 1'000'000;
    const auto& texts = I18n::Common;
    return {
        MakeGrade(style, result),
        MakeValue(style, texts.ArcadeScore, result.arcadeScore, FullScore),
        MakeValue(style, texts.AccuracyScore, result.accuracyScore, FullScore),
        MakeValue(style, texts.Combo, result.combo, result.totalCount),
        New<Div>()->Height(style.gap),
        MakeValue(style, texts.Perfect, result.perfect, result.totalCount),
        MakeValue(style, texts.Great, result.great, result.totalCount),
        MakeValue(style, texts.Good, result.good, result.totalCount),
        MakeValue(style, texts.Miss, result.miss, result.totalCount),
    };
}

Handle<UI::Widget> ResultInfo::Setup() {
    float width = std::min(450.0f, Canvas::CanvasSystem::Size().Value().x * 0.65f - 230);
    auto rows = MakeResultRows(result, {width, 30, 24});
    rows.push_back(New<Lbl>()->Text(JoinOptionTexts())->Height(60)->Margin(0, 60, 0, 0));
    return New<Rows>()->PreferredHeight()->Gap(60)->Children({
        New<ItemHeader>(ItemType::Level)->Item(item)->Client(client),
        New<Div>()->Height(380)->Children({
            New<Div>()->Transform({0, 0}, {0.35f, 1}, {}, {60, 0})->Children({
                New<ItemThumbnail>(ItemType::Level)->Item(item)->Client(client)->Token(token)->IsFullSize(true)
                    ->Transform({0.5f, 1}, {0.5f, 1}, {-130, -260}, {130, 0}),
                New<Div>()->Transform({0.5f, 0}, {0.5f, 0}, {-120, 0}, {120, 60})->Children({button}),
            }),
            New<Rows>()->Transform({0.35f, 0}, {1, 1}, {120, 0})->Children(rows),
        }),
    });
}

String ResultInfo::JoinOptionTexts() const {
    String all = "";
    for (auto& text : nonStandardOptionTexts) all = Join(all, all.IsEmpty() ? "" : I18n::Texts.SeparatorSlash.Value(), text);
    return all;
}

}  // namespace Vantrel::Routes
