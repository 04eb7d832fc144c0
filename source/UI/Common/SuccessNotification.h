// A short banner in the middle of the screen that says what has been done: shown at once, soon fading, never in the way of a
// touch.
#pragma once
#include "UI/CompositeWidget.h"
#include "Web/PopupHost.h"

namespace Vantrel::UI::Common {

class SuccessNotification : public CompositeWidget {
public:
    PROPERTY(Web::Message, title, Title)

    Task<> Show();  // ends when the banner has gone
    Layer GetLayer() const override { return Layer::Popup; }

protected:
    Handle<Widget> Setup() override;

private:
    Ref<WidgetGroup> group_;
};

}  // namespace Vantrel::UI::Common
