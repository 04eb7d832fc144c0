// Fields for how things look: colours, and how the elements of a play appear. Most open a screen of their own, which edits the
// very same value.
#pragma once
#include "Core/UI/Animation.h"
#include "Fields/Field.h"
#include "Settings/Editors.h"

namespace Vantrel::UI::Common::Fields {

// A colour as an HTML text.
class ColorField : public ValueField<String> {
protected:
    Parts SetupField() override;
};

// A foreground and a background.
class ColorsField : public Field {
public:
    PROPERTY(Routes::EditedColors, colors, Colors)

protected:
    Parts SetupField() override;
};

class TweenField : public ValueField<Core::UI::Tween> {
public:
    PROPERTY(bool, isScale, IsScale)  // otherwise an opacity

protected:
    Parts SetupField() override;
};

// The size and opacity of an element, and its animation if it has one.
class StyleField : public Field {
public:
    PROPERTY(Ref<Core::UI::Visibility>, visibility, Visibility)
    PROPERTY(Core::UI::Visibility, defaultVisibility, DefaultVisibility)
    PROPERTY(Ref<Core::UI::Animation>, animation, Animation)
    PROPERTY(std::optional<Core::UI::Animation>, defaultAnimation, DefaultAnimation)

protected:
    Parts SetupField() override;
};

}  // namespace Vantrel::UI::Common::Fields
