// Fields for flags and numbers.
#pragma once
#include "Fields/Field.h"

namespace Vantrel::UI::Common::Fields {

class ToggleField : public ValueField<bool> {
protected:
    Parts SetupField() override;
};

// A number between two ends, on a grid of steps that begins at the lower end. A step that is none leaves any number in between.
class SliderField : public ValueField<float> {
public:
    PROPERTY(float, min, Min)
    PROPERTY(float, max, Max)
    PROPERTY(float, step, Step)
    PROPERTY(String, unit, Unit)  // the key of a text with a gap for the number; blank for the number alone
    auto Millisecond(this auto& self) { return self.Unit("#MILLISECOND_UNIT"); }
    auto Second(this auto& self) { return self.Unit("#SECOND_UNIT"); }
    auto Percentage(this auto& self) { return self.Unit("#PERCENTAGE_UNIT"); }

    // The value that stands for this number.
    float ToGrid(float number) const;

protected:
    Parts SetupField() override;
    virtual Handle<Widget> MakeButton() { return nullptr; }  // between the slider and the one that resets
};

// How much later or earlier than it should the device plays or takes touches, in whole milliseconds. A button opens the screen
// that measures it.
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
