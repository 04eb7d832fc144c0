// The rows that every form is made of. Each shows a title and the value, and expands to the control that edits the value.
//
//     New<SliderField>()->Title(Texts.Volume.Title)->Setting(Settings::Audio::BgmVolume)->Max(1)->Step(0.05f)->Percentage();
//
// A field edits its caller's value in place and keeps no copy. Each kind of field provides three things: whether the value
// differs from its default, a summary for the row, and the control that edits it.
#pragma once
#include "Routing/Router.h"
#include "Settings/Setting.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/Stacks.h"
#include "UI/MeasuringWidget.h"

namespace Vantrel::UI::Common::Fields {

// Clips its children. Its height is animated between zero and theirs.
class FieldBody : public MeasuringWidget {
public:
    FieldBody() { height = Size::Preferred; }
    PROPERTY(Dep<bool>, isExpanded, IsExpanded)
    PROPERTY(bool, isOpenAtFirst, IsOpenAtFirst)  // shown at first without an animation
    float GetPreferredHeight(float) override { return shownHeight_; }

protected:
    Handle<Scene::Object> Build() override { return Scene::Object::Create<Scene::Mask>("FieldBody"); }
    void Bind() override;
    void Arrange() override;

private:
    float Measure() const;
    void ShowHeight(float height);

    float targetHeight_ = 0, shownHeight_ = 0;
    int boundFrame_ = 0;  // the frame of its latest Bind
};

class Field : public CompositeWidget {
public:
    Field() { height = Size::Preferred; }
    PROPERTY(Dep<String>, title, Title)
    PROPERTY(Handle<Draw::Texture>, suffixIcon, SuffixIcon)  // right after the title
    PROPERTY(bool, isRequired, IsRequired)
    PROPERTY(bool, isStandard, IsStandard)
    PROPERTY(bool, isAdvanced, IsAdvanced)
    PROPERTY(Dep<String>, description, Description)
    PROPERTY(bool, expanded, Expanded)
    PROPERTY(Dep<bool>, validate, Validate, false)      // whether to warn while the value is still the default
    PROPERTY(Handle<Counted>, client, Client)           // the description's source, for its links
    PROPERTY(Handle<Routing::Router>, router, Router)   // for popups, links and the screens that edit a value

protected:
    struct Parts {
        Dep<bool> isChanged;
        Handle<Widget> summary, control;
    };
    virtual Parts SetupField() = 0;
    Handle<Widget> Setup() override;

    static Handle<Widget> Summary(Dep<String> text);
    // A row, aligned to the right.
    static Handle<Widget> Controls(Widgets widgets);
    static Handle<Widget> Column(Widgets widgets);
    // Whether the screen is upright: then a row has room for only one wide button.
    static Dep<bool> IsNarrow();

private:
    Handle<Widget> MakeTitleRow(const Dep<bool>& isChanged, const Ref<bool>& isExpanded, Handle<Widget> summary);
    Handle<Widget> MakeBody(const Ref<bool>& isExpanded, const Handle<Rows>& content, Handle<Widget> control);
};

// A field with one value, which a button resets to its default.
template <class T> class ValueField : public Field {
public:
    PROPERTY(Ref<T>, value, Value)
    PROPERTY(Dep<T>, defaultValue, DefaultValue)
    PROPERTY(Dep<bool>, enabled, Enabled, true)
    // Takes the value and the default from a setting.
    auto Setting(this auto& self, const Settings::Setting<T>& setting) { return self.Value(setting)->DefaultValue(setting.Default()); }

protected:
    T Default() const { return defaultValue.IsAbsent() ? T() : defaultValue.Value(); }
    Dep<bool> IsChanged() const {
        Deps deps{value};
        if (!defaultValue.IsAbsent()) deps.push_back(defaultValue);
        return Computed(deps, [value = value, initial = defaultValue] {
            return !(value.Get() == (initial.IsAbsent() ? T() : initial.Value()));
        });
    }
    // Belongs at the end of the controls.
    Handle<ImgBtn> ResetButton(const Dep<bool>& isChanged);
};

// A button for one of several options, as wide as its icon and text.
class OptionBtn : public Control {
public:
    OptionBtn() : Control(Size::Preferred, Size::Preferred) {}
    PROPERTY(Dep<Handle<Draw::Texture>>, icon, Icon)
    PROPERTY(Dep<String>, title, Title)
    PROPERTY(Action, onClick, OnClick)

protected:
    Handle<Widget> Setup() override;
};

// The reset button, for values of any kind.
Handle<ImgBtn> MakeResetButton(const Dep<bool>& enabled, const Dep<bool>& isChanged, Action reset);
template <class T> Handle<ImgBtn> ValueField<T>::ResetButton(const Dep<bool>& isChanged) {
    return MakeResetButton(enabled, isChanged, [this] { value.Set(Default()); });
}

// Has no value to edit, only buttons and a text beside the title.
class BtnField : public Field {
public:
    PROPERTY(Dep<String>, value, Value, "")
    PROPERTY(Array<Handle<ImgLblBtn>>, btns, Btns)

protected:
    Parts SetupField() override;
};

}  // namespace Vantrel::UI::Common::Fields
