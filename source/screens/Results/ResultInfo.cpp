#include "Results/ResultInfo.h"

#include "Assets/Assets.h"
#include "Browsing/ItemViews.h"
#include "Canvas/CanvasSystem.h"
#include "Extensions/ArrayExtensions.h"
#include "I18n/Common.h"
#include "I18n/Texts.h"
#include "Results/GradeWords.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Images.h"
#include "UI/Common/Stacks.h"
#include "UI/Common/Texts.h"
#include "UI/MeasuringWidget.h"
#include "Values/Formatting.h"

namespace Vantrel::Routes {

using namespace UI::Common;
using Text::Anchor;

namespace {

Handle<Div> MakeRow(const ResultRowStyle& style) { return New<Div>()->Height(style.height); }
auto MakeLabel(const ResultRowStyle& style, Dep<String> text, float left, float right, Anchor alignment) {
    return New<Lbl>()->Text(std::move(text))->FontSize(style.fontSize)->Alignment(alignment)->Transform({left, 0}, {right, 1});
}

Handle<UI::Widget> MakeValue(const ResultRowStyle& style, const Dep<String>& title, int value, int max) {
    return MakeRow(style)->Children({
        MakeLabel(style, title, 0, 0.4f, Anchor::MiddleLeft),
        MakeLabel(style, ToText(value), 0.4f, 0.7f, Anchor::MiddleRight),
        MakeLabel(style, Formatting::ToResultPercentageString(value, max), 0.725f, 1, Anchor::MiddleRight),
    });
}

// The grade in letters as large as the row's text, at the end of the row; a cross for a play that was not completed.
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

// The cover with the button below it, and the table beside them, which adapts to the available width. If that is small, the
// cover shrinks, and the button goes below both.
struct Summary final : UI::MeasuringWidget {
    static constexpr float MaxCover = 260, MinTable = 300, MaxTable = 450, Gap = 30, ButtonGap = 60;
    static constexpr Vector2 ButtonSize{240, 60};

    Summary(const Handle<UI::Widget>& cover, const Handle<UI::Widget>& button, const Handle<UI::Widget>& table) {
        Children({cover, button, table});
        height = UI::Size::Preferred;
    }
    float GetPreferredHeight(float) override { return measuredHeight_; }

private:
    Handle<Scene::Object> Build() override { return Scene::Object::Create("Summary"); }
    void Arrange() override {
        // If there is room, each is centred in a column of its own.
        const float ownWidth = GetObject().Size().x, coverColumn = ownWidth * 0.35f + 60, tableColumn = coverColumn + 60;
        float tableWidth = std::clamp(ownWidth - MaxCover - Gap, MinTable, MaxTable);
        float tableStart = std::min((tableColumn + ownWidth - tableWidth) / 2, ownWidth - tableWidth);
        float tableHeight = children[2]->GetPreferredHeight(tableWidth);
        float coverSize = std::min(MaxCover, ownWidth - tableWidth - Gap);
        float middle = std::min(coverColumn, tableStart - Gap) / 2;
        bool isBelow = middle < ButtonSize.x / 2;
        float buttonTop = isBelow ? std::max(coverSize, tableHeight) + Gap : coverSize + ButtonGap;
        if (isBelow) middle = std::max(middle, coverSize / 2);

        Place(0, middle - coverSize / 2, 0, {coverSize, coverSize});
        Place(1, (isBelow ? ownWidth / 2 : middle) - ButtonSize.x / 2, buttonTop, ButtonSize);
        Place(2, tableStart, 0, {tableWidth, tableHeight});
        SetMeasure(measuredHeight_, std::max(buttonTop + ButtonSize.y, tableHeight));
        for (auto& child : UI::Widgets(children)) child->Layout();
    }
    void Place(int child, float left, float top, Vector2 size) {
        children[child]->SetTransform({0, 1}, {0, 1}, {left, -top - size.y}, {left + size.x, -top});
    }

    float measuredHeight_ = 0;
};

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
    auto rows = MakeResultRows(result, {30, 24, 20});
    if (!nonStandardOptionTexts.empty()) {
        String all = Extensions::JoinAll(nonStandardOptionTexts, I18n::Texts.SeparatorSlash.Value());
        rows.push_back(New<TxtV>()->Text(all)->Alignment(Anchor::UpperCenter)->Margin(0, 60, 0, 0));
    }
    auto isLarge = Computed(Canvas::CanvasSystem::Size(), [](Vector2 canvas) { return canvas.x > 720; });
    auto cover = New<ItemThumbnail>(ItemType::Level)->Item(item)->Client(client)->Token(token)->IsFullSize(isLarge);
    return New<Rows>()->PreferredHeight()->Gap(60)->Children({
        New<ItemHeader>(ItemType::Level)->Item(item)->Client(client),
        New<Summary>(cover, button, New<Rows>()->PreferredHeight()->Children(rows)),
    });
}

}  // namespace Vantrel::Routes
