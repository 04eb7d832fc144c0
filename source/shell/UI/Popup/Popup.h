// A panel over all screens that asks or tells the user something. Only its buttons close it. The back key presses the first
// button, so that must be the one that changes nothing: Cancel, or the only button.
//
// A long message gets smaller, and scrolls if it does not fit at half its size either.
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

    // Shows the popup and returns the index of the button that closed it. If the token is cancelled, the popup closes and
    // the task is cancelled, too.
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
    bool isOpen_ = false;  // false during the animations, when no button works
    Ref<WidgetTransform> transform_;
    Ref<WidgetGroup> group_;
};

}  // namespace Vantrel::UI::Popup
