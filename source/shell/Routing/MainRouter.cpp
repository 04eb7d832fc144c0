#include "Routing/MainRouter.h"

#include "DeepLink/DeepLinkHandlers.h"
#include "Lifecycle/LifecycleSystem.h"
#include "Routing/LoadingRoute.h"
#include "base/Frame.h"

namespace Vantrel::Routing {

namespace LifecycleSystem = Lifecycle::LifecycleSystem;

static Handle<Layout> ShowMainLayout(LayoutEntry entry) {
    auto layout = New<MainLayout>(std::move(entry));
    layout->Render();
    return layout;
}

MainRouter::MainRouter() {
    BuildWithin([this] { Watch(LifecycleSystem::PendingLink(), [this] { return HandleDeepLink(); }); });
}

Handle<Layout> MainRouter::CreateLayout(RouteId id, const Ref<Handle<Route>>& route, const MakeRoute& get) {
    return ShowMainLayout({this, id, route, get, isMain_});
}

// A link waits until a screen of this router is shown, and until a loading screen has finished, since another screen on top
// of it would cancel its work.
void MainRouter::OnUpdate() { Spawn(HandleDeepLink()); }

static bool IsAtWork(const Array<Router::Entry>& shown) {
    auto top = shown.IsEmpty() ? nullptr : shown[shown.Size() - 1].route.Value().As<LoadingRouteBase>();
    return top && top->IsAtWork();
}

Task<> MainRouter::HandleDeepLink() {
    co_await Frame::Next();
    auto link = LifecycleSystem::PendingLink().Value();
    if (!link || !isMain_ || !IsActive() || IsInTransition() || IsAtWork(Routes().Value())) co_return;
    LifecycleSystem::ClearDeepLink();
    link->Open(this);
}

LoginRouter::LoginRouter() {
    BuildWithin([this] { Watch(LifecycleSystem::PendingLink(), [this] { return HandleDeepLink(); }); });
}

Handle<Layout> LoginRouter::CreateLayout(RouteId id, const Ref<Handle<Route>>& route, const MakeRoute& get) {
    return ShowMainLayout({this, id, route, get});
}

Task<> LoginRouter::HandleDeepLink() {
    co_await Frame::Next();
    if (!IsActive()) co_return;
    auto answer = LifecycleSystem::PendingLink().Value().As<DeepLink::UserLoginDeepLinkHandler>();
    LifecycleSystem::ClearDeepLink();
    if (answer) answer->Open(this);
}

}  // namespace Vantrel::Routing
