// Fields for flags and numbers.
#pragma once
#include "Fields/Field.h"

namespace Vantrel::UI::Common::Fields {

class ToggleField : public ValueField<bool> {
protected:
    Parts SetupField() override;
};

// A number from min to max, in steps that begin at min. Without a positive step, any number in between is possible.
class SliderField : public ValueField<float> {
public:
    PROPERTY(float, min, Min)
    PROPERTY(float, max, Max)
    PROPERTY(float, step, Step)
    PROPERTY(String, unit, Unit)  // the key of a text with a placeholder for the number; blank: no unit
    auto Millisecond(this auto& self) { return self.Unit("#MILLISECOND_UNIT"); }
    auto Second(this auto& self) { return self.Unit("#SECOND_UNIT"); }
    auto Percentage(this auto& self) { return self.Unit("#PERCENTAGE_UNIT"); }

    // The possible value that is nearest to this number.
    float ToGrid(float number) const;

protected:
    Parts SetupField() override;
    virtual Handle<Widget> MakeButton() { return nullptr; }  // between the slider and the reset button
};

// How late or early the device plays sounds or reports touches, in whole milliseconds. A button opens the screen that
// measures it.
class DeviceOffsetField : public SliderField {
public:
    DeviceOffsetField() {
        min = -500;
        max = 500;
        step = 1;
        unit = "#MILLISECOND_UNIT";
    }
    PROPERTY(Routing::MakeRoute, calibrate, Calibrate)

protected:
    Handle<Widget> MakeButton() override;
};

}  // namespace Vantrel::UI::Common::Fields
