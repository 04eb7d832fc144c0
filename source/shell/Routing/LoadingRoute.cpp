#include "Routing/LoadingRoute.h"

#include "Assets/Assets.h"
#include "Canvas/CanvasSystem.h"
#include "I18n/Common.h"
#include "Theme/ThemeSystem.h"
#include "UI/Common/Block.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Images.h"
#include "UI/Common/Texts.h"

namespace Vantrel::Routing {

using namespace UI;
using namespace UI::Common;

Handle<Draw::Texture> LoadingRouteBase::MenuIcon() { return Assets::Loading; }
Dep<String> LoadingRouteBase::MenuTitle() { return I18n::Common.Loading; }

Task<bool> LoadingRouteBase::OnBack() {
    Cancel();
    co_return true;
}

Task<RouteContent> LoadingRouteBase::Setup() {
    OnMounted([this] { return Run(); });
    auto block = MakeLoadingBlock();
    co_await Preload();
    auto widgets = GetContent().Items();
    widgets.push_back(block);
    co_return Widgets(std::move(widgets));
}

Handle<Widget> LoadingRouteBase::MakeLoadingBlock() {
    auto filled = Computed(progress, [](float p) { return WidgetTransform{{0, 0}, {p, 1}}; });
    return New<Rows>()->Height(80)->Children({
        New<Lbl>()->Text(loading)->FontSize(24)->Transform({0, 0.625f}, {1, 1}),
        New<Bg>()->Color(Theme::Button::Normal)->Transform({0.25f, 0}, {0.75f, 0.5f})->Children({
            New<Div>()->Margin(10)->Children({New<Bg>()->Color(Theme::Text::Normal)->Transform(filled)}),
        }),
    });
}

void LoadingRouteBase::ThrowIfLeft() const {
    token.ThrowIfCancelled();
    if (router->IsRemoving(id)) throw Cancelled{};
}

Handle<Widget> LoadingRouteBase::MakePicture(float rest, float least, Handle<Widget> content) {
    constexpr float Surrounding = 250;  // the width beside a screen's content, also in a room
    constexpr float Spare = 40;         // most of the margin below, which is given up first
    auto side = [=] {
        return Computed(Canvas::CanvasSystem::Size(), [=](Vector2 canvas) {
            float room = canvas.y - rest;
            return std::max(std::min(room, canvas.x - Surrounding), std::min(room + Spare, least));
        });
    };
    return New<SizeContainer>()->GetWidth(side)->GetHeight(side)->Children({std::move(content)});
}

void LoadingRouteBase::CheckActive() {
    if (layout->isInFront.Value()) return;
    Cancel();
    router->Remove(id);
    throw Cancelled{};
}

Task<> LoadingRouteBase::BlockExit(std::function<Task<>()> action, std::function<Task<>(std::exception_ptr)> onError) {
    std::exception_ptr failure;
    try {
        InputBlock block;
        co_await action();
        co_return;
    } catch (const Cancelled&) {
        throw;
    } catch (...) {
        failure = std::current_exception();
    }
    LogException(failure);  // now, since who goes back ends the rest
    co_await onError(failure);
    std::rethrow_exception(failure);
}

}  // namespace Vantrel::Routing
