#include "Display/MenuButton.h"

#include "Lifecycle/LifecycleSystem.h"
#include "UI/Common/Buttons.h"

namespace Vantrel::Runtimes {

Handle<UI::Widget> MenuButton::Setup() {
    Watch(Lifecycle::LifecycleSystem::Back(), [this] {
        if (run_.IsPlaying() && IsEnabled()) Press();
    });
    return New<UI::Common::ImgBtn>()->Icon(MakeIcon())->Enabled(isEnabled_)->OnClick([this] { Press(); });
}

}  // namespace Vantrel::Runtimes
