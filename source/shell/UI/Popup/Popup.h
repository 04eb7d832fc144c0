// A panel over all screens that asks something or tells something. It closes through its buttons only. The back key presses
// the first, which is the one that changes nothing: Cancel, or the only one.
//
// A message that is too long is written smaller, and scrolls when half its size is not enough.
#pragma once
#include "Reactivity/MakeText.h"
#include "UI/Common/Buttons.h"
#include "UI/CompositeWidget.h"
#include "base/Cancellation.h"

namespace Vantrel::UI::Popup {

using Buttons = std::vector<Handle<Common::ImgLblBtn>>;

class Popup : public CompositeWidget {
public:
    PROPERTY(Dep<Handle<Draw::Texture>>, icon, Icon)
    PROPERTY(MakeText, title, Title)
    PROPERTY(MakeText, message, Message)

    // Shows the popup and gives the place of the button that closed it. When the token is cancelled the popup goes, and
    // whoever waits is cancelled too.
    Task<int> AsTask(Buttons buttons, const CancellationToken& token = {});
    Layer GetLayer() const override { return Layer::Popup; }

protected:
    Handle<Widget> Setup() override;

private:
    Handle<Widget> MakeMessage();
    void Show(float opacity);
    Task<> AnimateIn();
    Task<> AnimateOut();
    Task<> Close(int index);
    Task<> Withdraw();
    void End();

    Completion<int> answer_;
    CancellationRegistration withdrawal_;
    bool isOpen_ = false;  // nothing can be pressed while it comes and goes
    Ref<WidgetTransform> transform_;
    Ref<WidgetGroup> group_;
};

}  // namespace Vantrel::UI::Popup
