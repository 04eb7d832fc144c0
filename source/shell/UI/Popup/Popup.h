// A panel over all screens that asks something or tells something. It closes through its buttons only. The back key presses
// the first, which is the one that changes nothing: Cancel, or the only one.
#pragma once
#include "Reactivity/MakeText.h"
#include "UI/Common/Buttons.h"
#include "UI/CompositeWidget.h"

namespace Vantrel::UI::Popup {

using Buttons = std::vector<Handle<Common::ImgLblBtn>>;

class Popup : public CompositeWidget {
public:
    PROPERTY(Dep<Handle<Draw::Texture>>, icon, Icon)
    PROPERTY(MakeText, title, Title)
    PROPERTY(MakeText, message, Message)

    // Shows the popup and gives the place of the button that closed it.
    Task<int> AsTask(Buttons buttons);
    Layer GetLayer() const override { return Layer::Popup; }

protected:
    Handle<Widget> Setup() override;

private:
    Task<> AnimateIn();
    Task<> AnimateOut();
    Task<> Close(int index);

    Completion<int> answer_;
    bool isOpen_ = false;  // nothing can be pressed while it comes and goes
    Ref<WidgetTransform> transform_;
    Ref<WidgetGroup> group_;
};

}  // namespace Vantrel::UI::Popup
