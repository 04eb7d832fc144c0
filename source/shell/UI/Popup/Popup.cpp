#include "UI/Popup/Popup.h"

#include "Canvas/CanvasSystem.h"
#include "Lifecycle/LifecycleSystem.h"
#include "Theme/ThemeSystem.h"
#include "UI/Common/Block.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Images.h"
#include "UI/Common/RichTxtV.h"
#include "UI/Common/Scroll.h"
#include "UI/Common/Stacks.h"
#include "UI/Common/Texts.h"

namespace Vantrel::UI::Popup {

using namespace Common;

// On a small canvas, the margins around the popup get narrower, so that the message keeps its room.
static WidgetTransform PlaceAt(float scale) {
    constexpr float Width = 700, Height = 560, LeastEdge = 20, MostEdge = 120;
    Vector2 canvas = Canvas::CanvasSystem::Size().Value();
    Vector2 edge{std::clamp((canvas.x - Width) / 2, LeastEdge, MostEdge), std::clamp((canvas.y - Height) / 2, LeastEdge, MostEdge)};
    return {{0, 0}, {1, 1}, edge, {-edge.x, -edge.y}, scale};
}

Handle<Widget> Popup::Setup() {
    transform_ = Ref(PlaceAt(0.8f));
    group_ = Ref(WidgetGroup{.alpha = 0});
    Watch(Canvas::CanvasSystem::Size(), [this] { Show(group_.Value().alpha); });
    Lifecycle::LifecycleSystem::CaptureBackKey([this] { return Close(0); });
    return New<Div>()->Group(group_)->Children({
        New<Block>()->Transform({-0.5f, -0.5f}, {1.5f, 1.5f}),
        New<Bg>()->Color(Theme::Main::Surface)->Transform(transform_)->Children({
            New<Rows>()->Children({
                New<Cols>()->Margin(20)->Height(60)->Gap(20)->Children({
                    New<Img>()->Texture(icon)->Width(60),
                    New<Lbl>()->Text(title())->Margin(0, 0, 80, 0)->FontSize(48)->FontStyle(Text::FontStyle::Bold),
                }),
                MakeMessage(),
                New<Grd>()->Margin(20)->Children(children)->Self(childrenContainer),
            }),
        }),
    });
}

Handle<Widget> Popup::MakeMessage() {
    return New<Mask>()->Margin(50, 0, 40, 0)->Children({  // on the right, the scrollbar takes the other 10
        New<ScrollV>()->Stretches(true)->Children({
            New<RichTxtV>()->Text(message())->Shrinks(true)->Alignment(Text::Anchor::MiddleCenter)->Maskable(true)
                ->Margin(10, 0),
        }),
    });
}

Task<int> Popup::AsTask(Buttons buttons, const CancellationToken& token) {
    std::vector<Handle<Widget>> all;
    for (auto& button : buttons) {
        int index = static_cast<int>(all.size());
        all.push_back(button->OnClick([popup = Handle(this), index] { return popup->Close(index); }));
    }
    children = std::move(all);
    Render();
    Spawn(AnimateIn());
    withdrawal_ = token.Register([popup = Handle(this)] { Spawn(popup->Withdraw()); });
    return answer_.GetTask();
}

// The answer is given once the popup is invisible, but before it is destroyed.
Task<> Popup::Close(int index) {
    if (!std::exchange(isOpen_, false)) co_return;
    co_await AnimateOut();
    answer_.TryComplete(index);
    End();
}

// The popup may still be fading in or out. In either case, it fades out from its present opacity.
Task<> Popup::Withdraw() {
    if (!answer_.TryCancel()) co_return;
    isOpen_ = false;
    co_await AnimateOut();
    End();
}

void Popup::End() {
    withdrawal_ = {};
    Destroy();
    children = childrenContainer->children = nullptr;  // the buttons hold handles on the popup
}

void Popup::Show(float opacity) {
    group_.Set({.alpha = opacity});
    transform_.Set(PlaceAt(0.8f + 0.2f * opacity));
}

Task<> Popup::AnimateIn() {
    InputBlock block;
    co_await Tween([this](float t) { Show(t); });
    isOpen_ = true;
}

Task<> Popup::AnimateOut() {
    Spawn(BlockInput(0.4f));  // until it has gone, and then a moment more: a double tap must not hit what lies below
    return Tween([this, from = group_.Value().alpha](float t) { Show(from * (1 - t)); });
}

}  // namespace Vantrel::UI::Popup
