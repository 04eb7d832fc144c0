// Controls that write the user's choice directly into a value of the caller.
#pragma once
#include "UI/Common/Control.h"

namespace Vantrel::UI::Common {

class Checkbox : public CompositeWidget {
public:
    Checkbox() {
        width = 240;
        height = 60;
    }
    PROPERTY(Ref<bool>, value, Value)
    PROPERTY(Dep<String>, title, Title)

protected:
    Handle<Widget> Setup() override;
};

// One of several buttons that share a value: the index of the chosen one.
class Radio : public CompositeWidget {
public:
    Radio() {
        width = 240;
        height = 60;
    }
    PROPERTY(Ref<int>, value, Value)
    PROPERTY(int, index, Index)
    PROPERTY(Dep<String>, title, Title)

protected:
    Handle<Widget> Setup() override;
};

// A switch whose knob slides.
class Toggle : public Control {
public:
    Toggle() : Control(120, 60) {}
    PROPERTY(Ref<bool>, value, Value)

protected:
    Handle<Widget> Setup() override;
};

}  // namespace Vantrel::UI::Common
