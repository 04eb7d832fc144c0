#include "UI/Common/Notifications.h"

#include "Assets/Assets.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Images.h"
#include "UI/Common/Stacks.h"
#include "UI/Common/Texts.h"
#include "base/Frame.h"

namespace Vantrel::UI::Common {

static WidgetGroup Faded(float t) { return {1 - t, false, false}; }

SuccessNotification::SuccessNotification() {
    icon = Assets::CheckCircle;
    color = Theme::Main::Success;
}

Handle<Widget> Notification::Setup() {
    group_ = Ref(Faded(0));
    Handle<Widget> picture;
    if (icon) picture = New<Img>()->Texture(icon)->Transform({0, 0}, {0, 1}, {20, 20}, {80, -20});
    return New<Rows>()->Group(group_)->Children({
        New<Container>()->Margin(20, 0)->Children({
            New<Bg>()->Color(color),
            picture,
            New<TxtH>()->Text(title())->Height(60)->Margin(icon ? 100 : 20, 20, 20, 20)->Alignment(Text::Anchor::MiddleCenter)
                ->FontSize(48)->FontStyle(Text::FontStyle::Bold),
        }),
    });
}

Task<> Notification::Show() {
    Render();
    co_await Frame::Delay(0.2);
    co_await Tween([this](float t) { group_.Set(Faded(t)); }, {.ease = Animation::Easing::Linear, .duration = 0.5f});
    Destroy();
}

}  // namespace Vantrel::UI::Common
