// The base of controls that are made of other widgets, such as a button with an icon, a switch or a field. It can be
// disabled.
#pragma once
#include "Theme/ThemeSystem.h"
#include "UI/CompositeWidget.h"

namespace Vantrel::UI::Common {

class Control : public CompositeWidget {
public:
    PROPERTY(Dep<bool>, enabled, Enabled, true)
    PROPERTY(bool, maskable, Maskable)

protected:
    Control(float ownWidth, float ownHeight) {
        width = ownWidth;
        height = ownHeight;
    }
    // The colour of texts and icons on the control: the theme's text colour, paler while the control is disabled.
    Dep<Color> MakeContentColor() {
        return Tween(Computed({enabled, Theme::Text::Normal, Theme::Text::Disabled}, [enabled = enabled] {
            return enabled.Value() ? Theme::Text::Normal.Value() : Theme::Text::Disabled.Value();
        }));
    }
};

}  // namespace Vantrel::UI::Common
