#include "Display/Judgment.h"

#include "Assets/Assets.h"
#include "Display/ColorUtils.h"
#include "Display/Glyphs.h"
#include "Settings/Configurations.h"
#include "Settings/Settings.h"
#include "UI/Common/Containers.h"

namespace Vantrel::Runtimes {

using namespace UI;
using namespace UI::Common;
using namespace ColorUtils;
using Core::UI::JudgmentErrorPlacement;
using Core::UI::JudgmentErrorStyle;

namespace {

constexpr float LetterWidth = 100;

// The words are stacked in one picture, each centred in its row. Rows count from the bottom.
struct Word {
    int row, letters;
};
constexpr Word Words[] = {{0, 4}, {3, 7}, {2, 5}, {1, 4}};  // Miss, Perfect, Great, Good
const Word& FindWord(int judgment) { return Words[std::max(judgment, 0)]; }

// The marks are in another picture: single signs in the top row, below them the words for early and late.
struct Mark {
    int column, row, letters;
    float angle;

    Rect UV() const {
        return {static_cast<float>(column) * 0.2f, static_cast<float>(3 - row) * 0.25f, static_cast<float>(letters) * 0.2f, 0.25f};
    }
};
constexpr Mark Early{0, 1, 5, 0}, Late{0, 2, 4, 0}, Plus{0, 0, 1, 0}, Minus{1, 0, 1, 0};
constexpr Mark Triangle(float angle) { return {2, 0, 1, angle}; }
constexpr Mark Arrow(float angle) { return {3, 0, 1, angle}; }

struct Style {
    Mark positive, negative;
    float scale;
};
// Indexed by JudgmentErrorStyle.
constexpr Style Styles[] = {
    {{}, {}, 1}, {Late, Early, 0.5f}, {Early, Late, 0.5f}, {Plus, Minus, 1}, {Minus, Plus, 1},
    {Arrow(0), Arrow(180), 1}, {Arrow(180), Arrow(0), 1}, {Arrow(90), Arrow(-90), 1}, {Arrow(-90), Arrow(90), 1},
    {Triangle(0), Triangle(180), 1}, {Triangle(180), Triangle(0), 1}, {Triangle(90), Triangle(-90), 1},
    {Triangle(-90), Triangle(90), 1},
};

enum Slot { LeftSlot = 1, RightSlot = 2, TopSlot = 4, BottomSlot = 8, CenterSlot = 16 };
// Indexed by JudgmentErrorPlacement.
constexpr int Slots[] = {LeftSlot, RightSlot, LeftSlot | RightSlot, TopSlot, BottomSlot, TopSlot | BottomSlot, CenterSlot};

template <class Table, class E> const auto& Find(const Table& table, E value, const char* message) {
    auto index = static_cast<size_t>(value);
    if (index >= std::size(table)) throw Error(message + std::to_string(static_cast<int>(value)));
    return table[index];
}

// Anchors the word at the given fraction of its width.
WidgetTransform PlaceWord(int judgment, float side) {
    float width = static_cast<float>(FindWord(judgment).letters) * LetterWidth;
    return {{0, 0}, {1, 1}, {-side * width, 0}, {(1 - side) * width, 0}};
}
Rect FindWordPicture(int judgment) {
    const Word& word = FindWord(judgment);
    float width = static_cast<float>(word.letters) / 7;
    return {(1 - width) * 0.5f, static_cast<float>(word.row) * 0.25f, width, 0.25f};
}
Handle<Widget> MakeWord(const Dep<int>& judgment, const Dep<WidgetTransform>& place) {
    std::array<Colors, 4> colors{Read(Settings::UI::MissJudgmentColors), Read(Settings::UI::PerfectJudgmentColors),
        Read(Settings::UI::GreatJudgmentColors), Read(Settings::UI::GoodJudgmentColors)};
    auto pick = [colors](int now) { return now < 0 ? ClearColors : colors[now]; };
    bool isThin = Settings::UI::ThinJudgmentComboOutline.Value();
    return New<UIImg>()->ForegroundTexture(Assets::JudgmentForeground)
        ->BackgroundTexture(isThin ? Assets::JudgmentBackgroundThin : Assets::JudgmentBackgroundNormal)
        ->ForegroundColor(Computed(judgment, [=](int now) { return pick(now).first; }))
        ->BackgroundColor(Computed(judgment, [=](int now) { return pick(now).second; }))
        ->UV(Computed(judgment, FindWordPicture))->Transform(place);
}

// Places the mark beside the word, above it, below it or on it.
WidgetTransform PlaceMark(const Mark& mark, float scale, Slot slot, const WidgetTransform& word) {
    float gap = (1 - scale) * 50, width = scale * static_cast<float>(mark.letters) * LetterWidth;
    float left = slot == LeftSlot ? word.offsetMin.x - gap - width
        : slot == RightSlot       ? word.offsetMax.x + gap
                                  : -width / 2;
    float up = slot == TopSlot ? 1 : slot == BottomSlot ? -1 : 0;
    return {{0.5f, (1 - scale) * 0.5f + up}, {0.5f, (1 + scale) * 0.5f + up}, {left, 0}, {left + width, 0}, 1, mark.angle};
}
Handle<Widget> MakeMark(const Style& style, Slot slot, const Dep<int>& errorSide, const Dep<WidgetTransform>& word) {
    Colors positive = Read(Settings::UI::PositiveJudgmentErrorColors), negative = Read(Settings::UI::NegativeJudgmentErrorColors);
    auto pick = [=](int side) { return side > 0 ? positive : side < 0 ? negative : ClearColors; };
    auto find = [&style](int side) { return side > 0 ? style.positive : side < 0 ? style.negative : Mark{}; };
    auto place = Computed({word, errorSide}, [=, scale = style.scale] {
        return PlaceMark(find(errorSide.Get()), scale, slot, word.Get());
    });
    bool isThin = Settings::UI::ThinJudgmentComboOutline.Value();
    return New<UIImg>()->ForegroundTexture(Assets::ErrorForeground)
        ->BackgroundTexture(isThin ? Assets::ErrorBackgroundThin : Assets::ErrorBackgroundNormal)
        ->ForegroundColor(Computed(errorSide, [=](int side) { return pick(side).first; }))
        ->BackgroundColor(Computed(errorSide, [=](int side) { return pick(side).second; }))
        ->UV(Computed(errorSide, [=](int side) { return side == 0 ? Rect() : find(side).UV(); }))->Transform(place);
}

}  // namespace

Handle<Widget> Judgment::Setup() {
    namespace Chosen = Configurations::Engine::UI;
    const auto& [scope, engine, ui] = configuration_;
    auto errorStyle = Chosen::JudgmentErrorStyle(scope, engine, ui->judgmentErrorStyle).Value();
    const Style& style = Find(Styles, errorStyle, "Invalid judgment error style: judgmentErrorStyle=");
    int slots = errorStyle == JudgmentErrorStyle::None
        ? 0
        : Find(Slots, Chosen::JudgmentErrorPlacement(scope, engine, ui->judgmentErrorPlacement).Value(),
              "Invalid judgment error placement: judgmentErrorPlacement=");
    errorMin_ = Chosen::JudgmentErrorMin(scope, engine, ui->judgmentErrorMin).Value() / 1000;
    auto animation = Chosen::JudgmentAnimation(scope, engine, *ui->judgmentAnimation).Value();

    sinceInput_ = Ref(0.0f);
    judgment_ = Ref(-1);
    errorSide_ = Ref(0);
    Watch(sinceInput_, [this, tween = animation.scale->Func()](float t) { scale.Set(tween(t)); });
    auto group = Computed(sinceInput_, [tween = animation.alpha->Func()](float t) { return WidgetGroup{tween(t), false, false}; });

    float side = GetSide(alignment_);
    auto place = Computed(judgment_, [side](int judgment) { return PlaceWord(judgment, side); });
    auto mark = [&](Slot slot) { return slots & slot ? MakeMark(style, slot, errorSide_, place) : nullptr; };
    return New<Div>()->Group(group)->Transform({side, 0}, {side, 1})->Children({
        mark(LeftSlot), mark(RightSlot), mark(TopSlot), mark(BottomSlot), MakeWord(judgment_, place), mark(CenterSlot),
    });
}

void Judgment::Update() {
    const auto& stat = view_.Stat();
    float number = stat.input.judgment;
    bool isHit = number == Stats::Perfect || number == Stats::Great || number == Stats::Good;
    int judgment = stat.input.time == Stats::Never ? -1 : isHit ? static_cast<int>(number) : 0;
    judgment_.Set(judgment);
    float error = stat.error.value;
    errorSide_.Set(judgment < 1 ? 0 : error > errorMin_ ? 1 : error < -errorMin_ ? -1 : 0);
    sinceInput_.Set(view_.run.Time() - stat.input.time);
}

}  // namespace Vantrel::Runtimes
