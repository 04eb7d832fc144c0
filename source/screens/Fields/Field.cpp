#include "Fields/Field.h"

#include "Assets/Assets.h"
#include "Canvas/CanvasSystem.h"
#include "I18n/Common.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Images.h"
#include "UI/Common/RichTxtV.h"
#include "UI/Common/Texts.h"
#include "base/Frame.h"

namespace Vantrel::UI::Common::Fields {

using Text::Anchor;

void FieldBody::Bind() {
    boundFrame_ = Frame::Number();
    targetHeight_ = shownHeight_ = 0;
    Watch(isExpanded, [this] { Layout(); });
}

void FieldBody::Arrange() {
    NativeWidget::Layout();
    float target = Measure();
    if (std::exchange(targetHeight_, target) == target) return;
    if (isOpenAtFirst && Frame::Number() == boundFrame_) ShowHeight(target);
    else Spawn(Tween([this](float height) { ShowHeight(height); }, {.from = shownHeight_, .to = target}));
}

void FieldBody::ShowHeight(float height) {
    if (std::exchange(shownHeight_, height) != height) ReportPreferredSize();
}

float FieldBody::Measure() const {
    float largest = 0;
    if (!isExpanded.Value() || children.IsNull()) return 0;
    for (auto& child : children) {
        const Vector4& space = child->margin;
        float room = GetObject().Size().x - space.x - space.z;
        float length = child->height == Size::Preferred ? child->GetPreferredHeight(room) : child->height;
        if (std::isfinite(length)) largest = std::max(largest, space.y + length + space.w);
    }
    return largest;
}

Handle<Widget> Field::Setup() {
    auto [isChanged, summary, control] = SetupField();
    Ref<bool> isExpanded(expanded);
    auto rows = New<Rows>()->Children({MakeTitleRow(isChanged, isExpanded, summary)});
    auto content = New<Rows>()->Main(Alignment::Start)->PreferredHeight();
    WatchAndTrigger(IsNarrow(), [content](bool now) {
        float sideMargin = now ? 20 : 60;  // the control needs the room
        content->Margin(sideMargin, 60, sideMargin, 60);
    });
    WatchAndTrigger(isExpanded, [=, this, rows = rows.Get(), isBuilt = false](bool now) mutable {
        if (now && !std::exchange(isBuilt, true)) rows->AppendChild(MakeBody(isExpanded, content, control));
    });
    return rows;
}

Handle<Widget> Field::MakeTitleRow(const Dep<bool>& isChanged, const Ref<bool>& isExpanded, Handle<Widget> summary) {
    auto angle = Computed(isExpanded, [](bool now) { return now ? Assets::AngleUp.Get() : Assets::AngleDown.Get(); });
    auto fade = [this](const Deps& deps, auto getAlpha, bool takesPointer) {
        auto group = [=](float alpha) { return WidgetGroup{alpha, takesPointer, takesPointer}; };
        return Computed(Tween(Computed(deps, getAlpha)), group);
    };
    auto titleGroup = fade({isChanged, isExpanded}, [=] { return isChanged.Get() || isExpanded.Get() ? 1.0f : 0.5f; }, true);
    auto warningGroup = fade({validate, isChanged},
        [isChanged, validate = validate] { return validate.Get() && !isChanged.Get() ? 1.0f : 0.0f; }, false);
    Handle<Widget> suffix;
    if (suffixIcon) suffix = New<Img>()->Texture(suffixIcon)->Width(20)->Height(20)->Margin(0, 0, 40, 0);
    return New<Div>()->Height(60)->Children({
        New<Bg>()->Color(Theme::Main::Warning)->Group(warningGroup),
        New<Btn>()->Group(titleGroup)->OnClick([isExpanded] { isExpanded.Set(!isExpanded.Value()); }),
        New<Cols>()->Margin(15, 10, 10, 10)->Children({
            New<TxtH>()->Text(title)->Shrinks(true)->Alignment(Anchor::MiddleLeft)->Margin(0, 0, suffixIcon ? 20 : 40, 0),
            suffix,
            std::move(summary),
            New<Img>()->Texture(angle)->Width(40)->Margin(20, 0, 0, 0),
        }),
    });
}

static Handle<Widget> MakeMarker(bool isShown, const Asset<Handle<Draw::Texture>>& icon, float size, Dep<String> text) {
    if (!isShown) return nullptr;
    float margin = (40 - size) / 2;
    return New<Cols>()->Gap(20)->Margin(0, 60, 0, 0)->Height(40)->Children({
        New<Img>()->Texture(icon.Get())->Maskable(true)->Width(size)->Height(size)->Margin(margin, 0, margin, 0),
        New<Lbl>()->Text(std::move(text))->Alignment(Anchor::MiddleLeft)->Maskable(true),
    });
}

Handle<Widget> Field::MakeBody(const Ref<bool>& isExpanded, const Handle<Rows>& content, Handle<Widget> control) {
    Handle<Widget> descriptionText;
    if (!description.IsAbsent()) {
        descriptionText = New<RichTxtV>()->Text(description)->Maskable(true)->Client(client)->Router(router)
            ->Margin(0, 60, 0, 0);
    }
    return New<FieldBody>()->IsExpanded(isExpanded)->IsOpenAtFirst(expanded)->Children({
        New<Bg>()->Color(Theme::Button::Pressed)->Maskable(true),
        content->Children({
            std::move(control),
            MakeMarker(isRequired, Assets::Required, 20, I18n::Common.RequiredOption),
            MakeMarker(isStandard, Assets::Standard, 20, I18n::Common.StandardOption),
            MakeMarker(isAdvanced, Assets::InfoCircle, 40, I18n::Common.AdvancedOption),
            descriptionText,
        }),
    });
}

// The title gets the width that this does not need.
Handle<Widget> Field::Summary(Dep<String> text) {
    return New<TxtH>()->Text(std::move(text))->FullWidth()->Alignment(Anchor::MiddleRight);
}

Handle<Widget> Field::Controls(Widgets widgets) {
    return New<Cols>()->Main(Alignment::End)->Height(60)->Children(widgets);
}

Handle<Widget> Field::Column(Widgets widgets) { return New<Rows>()->PreferredHeight()->Gap(20)->Children(widgets); }

Dep<bool> Field::IsNarrow() {
    return Computed(Canvas::CanvasSystem::Size(), [](Vector2 canvas) { return canvas.x < canvas.y; });
}

Handle<Widget> OptionBtn::Setup() {
    auto color = MakeContentColor();
    return New<Container>()->Children({
        New<Btn>()->Enabled(enabled)->Maskable(true)->OnClick(onClick),
        New<Img>()->Texture(icon)->Color(color)->Maskable(true)->Transform({0, 0}, {0, 1}, {10, 10}, {50, -10}),
        New<TxtH>()->Text(title)->Color(color)->Alignment(Anchor::MiddleLeft)->Maskable(true)->Margin(65, 10, 15, 10),
    });
}

Handle<ImgBtn> MakeResetButton(const Dep<bool>& enabled, const Dep<bool>& isChanged, Action reset) {
    auto canReset = Computed({enabled, isChanged}, [=] { return enabled.Get() && isChanged.Get(); });
    return New<ImgBtn>()->Icon(Assets::Undo.Get())->Type(BtnType::Warning)->Enabled(canReset)->Maskable(true)->Margin(20, 0, 0, 0)
        ->OnClick(std::move(reset));
}

Field::Parts BtnField::SetupField() {
    std::vector<Handle<Widget>> buttons;
    for (auto& button : btns) buttons.push_back(button->Maskable(true));
    return {false, Summary(value), Controls(std::move(buttons))};
}

}  // namespace Vantrel::UI::Common::Fields
