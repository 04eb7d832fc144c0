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

Handle<Div> MakeRow() {
    float width = std::min(450.0f, Canvas::CanvasSystem::Size().Value().x * 0.65f - 230);
    return New<Div>()->Width(width)->Height(30);
}
auto MakeLabel(Dep<String> text, float left, float right, Anchor alignment) {
    return New<Lbl>()->Text(std::move(text))->FontSize(24)->Alignment(alignment)->Transform({left, 0}, {right, 1});
}

Handle<UI::Widget> MakeValue(const Dep<String>& title, int value, int max) {
    return MakeRow()->Children({
        MakeLabel(title, 0, 0.3f, Anchor::MiddleLeft),
        MakeLabel(ToText(value), 0.325f, 0.7f, Anchor::MiddleRight),
        MakeLabel(Formatting::ToResultPercentageString(value, max), 0.725f, 1, Anchor::MiddleRight),
    });
}

}  // namespace

Handle<UI::Widget> ResultInfo::Setup() {
    return New<Rows>()->PreferredHeight()->Gap(60)->Children({
        New<ItemHeader>(ItemType::Level)->Item(item)->Client(client),
        New<Div>()->Height(380)->Children({
            New<Div>()->Transform({0, 0}, {0.35f, 1}, {}, {60, 0})->Children({
                New<ItemThumbnail>(ItemType::Level)->Item(item)->Client(client)->Token(token)->IsFullSize(true)
                    ->Transform({0.5f, 1}, {0.5f, 1}, {-130, -260}, {130, 0}),
                New<Div>()->Transform({0.5f, 0}, {0.5f, 0}, {-120, 0}, {120, 60})->Children({button}),
            }),
            New<Rows>()->Transform({0.35f, 0}, {1, 1}, {120, 0})->Children(MakeRows()),
        }),
    });
}

UI::Widgets ResultInfo::MakeRows() {
    constexpr int FullScore = 1'000'000;
    const auto& texts = I18n::Common;
    return {
        MakeGrade(),
        MakeValue(texts.ArcadeScore, result.arcadeScore, FullScore),
        MakeValue(texts.AccuracyScore, result.accuracyScore, FullScore),
        MakeValue(texts.Combo, result.combo, result.totalCount),
        New<Div>(),
        MakeValue(texts.Perfect, result.perfect, result.totalCount),
        MakeValue(texts.Great, result.great, result.totalCount),
        MakeValue(texts.Good, result.good, result.totalCount),
        MakeValue(texts.Miss, result.miss, result.totalCount),
        New<Lbl>()->Text(JoinOptionTexts())->Height(60)->Margin(0, 60, 0, 0),
    };
}

String ResultInfo::JoinOptionTexts() const {
    String all = "";
    for (auto& text : nonStandardOptionTexts) all = Join(all, all.IsEmpty() ? "" : I18n::Texts.SeparatorSlash.Value(), text);
    return all;
}

// In small letters at the end of the row; a cross for a play that was left before its end.
Handle<UI::Widget> ResultInfo::MakeGrade() {
    constexpr float Scale = 0.2f;
    std::vector<Handle<UI::Widget>> pieces;
    float end = 0;
    auto add = [&](const Handle<Draw::Texture>& piece, float width, float gap) {
        float half = GradeWord::Height * Scale / 2, start = end - width * Scale;
        pieces.push_back(New<Img>()->Texture(piece)->Transform({1, 0.5f}, {1, 0.5f}, {start, -half}, {end, half}));
        end = start - gap * Scale;
    };
    if (!result.IsCompleted()) {
        add(Assets::XMark, GradeWord::Height, 0);
    } else {
        for (auto& word : GetGradeWords(result.grade) | std::views::reverse) {
            add(word.rest, word.restWidth, GradeWord::Gap);
            add(word.capital, GradeWord::Height, GradeWord::WordGap);
        }
    }
    pieces.push_back(MakeLabel(I18n::Common.Grade, 0, 0.3f, Anchor::MiddleLeft));
    return MakeRow()->Children(pieces);
}

}  // namespace Vantrel::Routes
