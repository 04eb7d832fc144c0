// The rows that every form is made of: a title with the value beside it, which open to show what edits the value.
//
//     New<SliderField>()->Title(Texts.Volume.Title)->Setting(Settings::Audio::BgmVolume)->Max(1)->Step(0.05f)->Percentage();
//
// A field edits a value of its caller's in place and keeps no copy. A kind of field gives three things: whether the value
// differs from its default, what sums it up in the row, and the control that edits it.
#pragma once
#include "Routing/Router.h"
#include "Settings/Setting.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/Stacks.h"
#include "UI/MeasuringWidget.h"

namespace Vantrel::UI::Common::Fields {

// Holds its children clipped. Its height glides between nothing and theirs.
class FieldBody : public MeasuringWidget {
public:
    FieldBody() { height = Size::Preferred; }
    PROPERTY(Dep<bool>, isExpanded, IsExpanded)
    PROPERTY(bool, isOpenAtFirst, IsOpenAtFirst)  // then it is there without a glide
    float GetPreferredHeight(float) override { return shown_; }

protected:
    Handle<Scene::Object> Build() override { return Scene::Object::Create<Scene::Mask>("FieldBody"); }
    void Bind() override;
    void Arrange() override;

private:
    float Measure() const;
    void Show(float now);

    float wanted_ = 0, shown_ = 0;
    int boundIn_ = 0;  // the frame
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
    PROPERTY(Handle<Counted>, client, Client)           // where the description comes from, for its links
    PROPERTY(Handle<Routing::Router>, router, Router)   // for popups, links and the screens that edit a value

protected:
    struct Parts {
        Dep<bool> isChanged;
        Handle<Widget> summary, control;
    };
    virtual Parts SetupField() = 0;
    Handle<Widget> Setup() override;

    static Handle<Widget> Summary(Dep<String> text);
    // One row, gathered at the right.
    static Handle<Widget> Controls(Widgets widgets);
    static Handle<Widget> Column(Widgets widgets);
    // On an upright screen, where a row has room for one wide button.
    static Dep<bool> IsNarrow();

private:
    Handle<Widget> MakeTitleRow(const Dep<bool>& isChanged, const Ref<bool>& isExpanded, Handle<Widget> summary);
    Handle<Widget> MakeBody(const Ref<bool>& isExpanded, const Handle<Rows>& content, Handle<Widget> control);
};

// A field with one value and its default, which a button gives back.
template <class T> class ValueField : public Field {
public:
    PROPERTY(Ref<T>, value, Value)
    PROPERTY(Dep<T>, defaultValue, DefaultValue)
    PROPERTY(Dep<bool>, enabled, Enabled, true)
    // The value with its default.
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
    // The last of the controls.
    Handle<ImgBtn> ResetButton(const Dep<bool>& isChanged);
};

// One of several things to choose, as wide as its icon and its text.
class OptionBtn : public Control {
public:
    OptionBtn() : Control(Size::Preferred, Size::Preferred) {}
    PROPERTY(Dep<Handle<Draw::Texture>>, icon, Icon)
    PROPERTY(Dep<String>, title, Title)
    PROPERTY(Action, onClick, OnClick)

protected:
    Handle<Widget> Setup() override;
};

// The button that every kind of value shares.
Handle<ImgBtn> MakeResetButton(const Dep<bool>& enabled, const Dep<bool>& isChanged, Action reset);
template <class T> Handle<ImgBtn> ValueField<T>::ResetButton(const Dep<bool>& isChanged) {
    return MakeResetButton(enabled, isChanged, [this] { value.Set(Default()); });
}

// Buttons for something that is no value, with a text beside the title.
class BtnField : public Field {
public:
    PROPERTY(Dep<String>, value, Value, "")
    PROPERTY(Array<Handle<ImgLblBtn>>, btns, Btns)

protected:
    Parts SetupField() override;
};

}  // namespace Vantrel::UI::Common::Fields
