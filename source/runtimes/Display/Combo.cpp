#include "Display/Combo.h"

#include "Assets/Assets.h"
#include "Display/ColorUtils.h"
#include "Display/Glyphs.h"
#include "Settings/Configurations.h"
#include "Settings/Settings.h"

namespace Vantrel::Runtimes {

using namespace UI;
using namespace ColorUtils;

Dep<WidgetGroup> ComboWidget::Begin() {
    const auto& [scope, engine, ui] = configuration_;
    auto animation = Configurations::Engine::UI::ComboAnimation(scope, engine, *ui->comboAnimation).Value();
    sinceChange_ = Ref(0.0f);
    grade_ = Ref(std::optional<Core::Grade>());
    foreground_ = Ref(Color{0, 0, 0, 0});
    background_ = Ref(Color{0, 0, 0, 0});
    Watch(sinceChange_, [this, tween = animation.scale->Func()](float t) { scale.Set(tween(t)); });
    showsZero_ = Settings::UI::ShowZeroCombo.Value();
    // Indexed by Grade.
    std::array<Colors, 4> gradeColors{Read(Settings::UI::FailComboColors), Read(Settings::UI::AllPerfectComboColors),
        Read(Settings::UI::FullComboComboColors), Read(Settings::UI::PassComboColors)};
    Watch(grade_, [this, gradeColors](std::optional<Core::Grade> grade) {
        Colors colors = grade ? gradeColors[static_cast<size_t>(*grade)] : ClearColors;
        foreground_.Set(colors.first);
        background_.Set(colors.second);
    });
    return Computed(sinceChange_, [tween = animation.alpha->Func()](float t) { return WidgetGroup{tween(t), false, false}; });
}

void ComboWidget::Update() {
    const auto& stat = view_.Stat();
    bool isShown = stat.combo.value != 0 || showsZero_;
    grade_.Set(isShown ? std::optional(stat.Grade()) : std::nullopt);
    sinceChange_.Set(view_.run.Time() - stat.combo.time);
}

Handle<Widget> ComboValue::Setup() {
    auto group = Begin();
    number_ = Ref(0.0);
    return New<MonoText>()->Value(number_)->Format(IntegerText)->Alignment(alignment_)->BufferLength(4)
        ->ForegroundColor(foreground_)->BackgroundColor(background_)->Bold(Settings::UI::BoldComboNumber.Value())
        ->Thin(Settings::UI::ThinJudgmentComboOutline.Value())->Group(group);
}

void ComboValue::Update() {
    ComboWidget::Update();
    number_.Set(view_.Stat().combo.value);
}

Handle<Widget> ComboText::Setup() {
    constexpr float Width = 500, Height = 100;
    auto group = Begin();
    float side = GetSide(alignment_);
    bool thin = Settings::UI::ThinJudgmentComboOutline.Value();
    return New<UIImg>()->ForegroundTexture(Assets::ComboForeground)
        ->BackgroundTexture(thin ? Assets::ComboBackgroundThin : Assets::ComboBackgroundNormal)
        ->ForegroundColor(foreground_)->BackgroundColor(background_)->UV(Rect{0, 0, 1, 1})->Group(group)
        ->Transform({side, 0.5f}, {side, 0.5f}, {-side * Width, -Height / 2}, {(1 - side) * Width, Height / 2});
}

}  // namespace Vantrel::Runtimes
