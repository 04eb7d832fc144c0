#include "UI/Popup/Popup.h"

#include "Lifecycle/LifecycleSystem.h"
#include "Theme/ThemeSystem.h"
#include "UI/Common/Block.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Images.h"
#include "UI/Common/RichTxtV.h"
#include "UI/Common/Stacks.h"
#include "UI/Common/Texts.h"

namespace Vantrel::UI::Popup {

using namespace Common;

static WidgetTransform PlaceAt(float scale) { return {{0, 0}, {1, 1}, {120, 120}, {-120, -120}, scale}; }

Handle<Widget> Popup::Setup() {
    transform_ = Ref(PlaceAt(0.8f));
    group_ = Ref(WidgetGroup{.alpha = 0});
    Lifecycle::LifecycleSystem::TakeBack([this] { return Close(0); });
    return New<Div>()->Group(group_)->Children({
        New<Block>()->Transform({-0.5f, -0.5f}, {1.5f, 1.5f}),
        New<Bg>()->Color(Theme::Main::Surface)->Transform(transform_)->Children({
            New<Rows>()->Children({
                New<Cols>()->Margin(20)->Height(60)->Gap(20)->Children({
                    New<Img>()->Texture(icon)->Width(60),
                    New<Lbl>()->Text(title())->Margin(0, 0, 80, 0)->FontSize(48)->FontStyle(Text::FontStyle::Bold),
                }),
                New<RichTxtV>()->Text(message())->Margin(60, 0)->FullHeight()->Alignment(Text::Anchor::MiddleCenter),
                New<Grd>()->Margin(20)->Children(children)->Self(childrenContainer),
            }),
        }),
    });
}

Task<int> Popup::AsTask(Buttons buttons) {
    std::vector<Handle<Widget>> all;
    for (auto& button : buttons) {
        int index = static_cast<int>(all.size());
        all.push_back(button->OnClick([popup = Handle(this), index] { return popup->Close(index); }));
    }
    children = std::move(all);
    Render();
    Spawn(AnimateIn());
    return answer_.GetTask();
}

// Whoever asked goes on while the popup, which nobody sees any more, is still there.
Task<> Popup::Close(int index) {
    if (!std::exchange(isOpen_, false)) co_return;
    co_await AnimateOut();
    answer_.TryComplete(index);
    Destroy();
    children = childrenContainer->children = nullptr;  // the buttons hold their popup
}

static Task<> MoveBlocked(Task<> move) {
    InputBlock block;
    co_await move;
}

Task<> Popup::AnimateIn() {
    co_await MoveBlocked(Tween([this](float t) {
        group_.Set({.alpha = t});
        transform_.Set(PlaceAt(0.8f + 0.2f * t));
    }));
    isOpen_ = true;
}

Task<> Popup::AnimateOut() {
    return MoveBlocked(Tween([this](float t) {
        group_.Set({.alpha = 1 - t});
        transform_.Set(PlaceAt(1 - 0.2f * t));
    }));
}

}  // namespace Vantrel::UI::Popup
