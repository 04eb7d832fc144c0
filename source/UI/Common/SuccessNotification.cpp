#include "UI/Common/SuccessNotification.h"

#include "Assets.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Images.h"
#include "UI/Common/Stacks.h"
#include "UI/Common/Texts.h"
#include "base/Frame.h"

namespace Vantrel::UI::Common {

static WidgetGroup Faded(float t) { return {1 - t, false, false}; }

Handle<Widget> SuccessNotification::Setup() {
    group_ = Ref(Faded(0));
    return New<Rows>()->Group(group_)->Children({
        New<Container>()->Children({
            New<Bg>()->Color(Theme::Main::Success),
            New<Img>()->Texture(Assets::CheckCircle.Get())->Transform({0, 0}, {0, 1}, {20, 20}, {80, -20}),
            New<TxtH>()->Text(title())->Height(60)->Margin(100, 20, 20, 20)->Alignment(Text::Anchor::MiddleCenter)
                ->FontSize(48)->FontStyle(Text::FontStyle::Bold),
        }),
    });
}

Task<> SuccessNotification::Show() {
    Render();
    co_await Frame::Delay(0.2);
    co_await Tween([this](float t) { group_.Set(Faded(t)); }, {.ease = Animation::Easing::Linear, .duration = 0.5f});
    Destroy();
}

}  // namespace Vantrel::UI::Common
