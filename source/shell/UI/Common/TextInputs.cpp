#include "UI/Common/TextInputs.h"

#include "Assets/Assets.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Images.h"
#include "UI/Common/Stacks.h"

namespace Vantrel::UI::Common {

using Vantrel::Text::Anchor;
using Vantrel::Text::FontStyle;

void TextInput::EditOnceMounted(Parts parts) {
    OnMounted([this, parts] {
        auto& field = parts.button->GetObject().Add<Text::TextField>();
        field_ = &field;
        field.shownText = parts.text->GetObject().Get<Text::ShownText>();
        field.placeholder = parts.placeholder->GetObject().Get<Text::ShownText>();
        field.SetCharacterLimit(characterLimit);
        Configure(field);
        field.valueChanged = [this](String text) {
            if (enabled.Value()) value.Set(text);
        };
        WatchAndTrigger(Theme::Main::Surface, [&field](Color now) { field.selectionColor = now; });
        WatchAndTrigger(enabled, [&field](bool now) { field.SetEnabled(now); });
        WatchAndTrigger(value, [&field](const String& text) { field.SetText(text); });
    });
}

void TextInput::UseShortcut(const String& shortcut) {
    if (field_) field_->Insert(shortcut.ViewOrEmpty());
}

void TextInput::Begin() {
    if (field_) field_->Begin();
}

Handle<Widget> TxtInput::Setup() {
    auto color = MakeContentColor();
    Parts parts;
    Handle<Widget> image, unit;
    if (!icon.IsAbsent()) {
        image = New<Img>()->Texture(icon)->Color(color)->Maskable(maskable)->Transform({0, 0}, {0, 1}, {10, 10}, {50, -10});
    }
    if (!suffix.IsAbsent()) {
        unit = New<TxtH>()->Text(suffix)->Color(color)->Alignment(Anchor::MiddleRight)->Maskable(maskable);
    }
    auto row = New<Cols>()->Children({
        New<Btn>()->Enabled(enabled)->Maskable(maskable)->Self(parts.button)->Children({
            image,
            New<Cols>()->Margin(65, 10, 15, 10)->Children({
                New<Div>()->Children({
                    New<Lbl>()->Text(placeholder)->Color(Theme::Text::Disabled)->FontStyle(FontStyle::Italic)
                        ->Alignment(alignment)->Maskable(maskable)->Self(parts.placeholder),
                    New<Lbl>()->Text(value)->Color(color)->Alignment(alignment)->Maskable(maskable)->Self(parts.text),
                }),
                unit,
            }),
        }),
        New<ImgBtn>()->Icon(Assets::XMark.Get())->Enabled(enabled)->Maskable(maskable)->OnClick([this] {
            value.Set("");
            Begin();
        }),
    });
    EditOnceMounted(parts);
    return row;
}

void TxtInput::Configure(Vantrel::Text::TextField& field) {
    field.inputType = inputType;
    field.keyboardType = keyboardType;
    field.SetValidation(characterValidation);
    field.submitted = [this] {
        if (enabled.Value() && submitEnabled.Value()) onSubmit();
    };
}

Handle<Widget> TxtArea::Setup() {
    shown_ = Ref<String>(value.Value());
    Parts parts;
    auto area = New<Container>()->Children({
        New<Div>()->Height(240),  // the minimum height
        New<Btn>()->Enabled(enabled)->Maskable(maskable)->Self(parts.button),
        New<TxtV>()->Text(placeholder)->Color(Theme::Text::Disabled)->FontStyle(FontStyle::Italic)->Maskable(maskable)
            ->Margin(15, 10)->Self(parts.placeholder),
        New<TxtV>()->Text(shown_)->Color(MakeContentColor())->Maskable(maskable)->Margin(15, 10)
            ->Self(parts.text),
    });
    EditOnceMounted(parts);
    return area;
}

void TxtArea::Configure(Vantrel::Text::TextField& field) {
    field.inputType = Vantrel::Text::InputType::AutoCorrect;
    field.SetHasLines(true);
    field.textShown = [this](const String& text) { shown_.Set(text); };
}

}  // namespace Vantrel::UI::Common
