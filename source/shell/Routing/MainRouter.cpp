#include "Routing/MainRouter.h"

#include "DeepLink/DeepLinkHandlers.h"
#include "Lifecycle/LifecycleSystem.h"
#include "Routing/Layout.h"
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

// A link that was there before the first screen is opened right after it has come in.
void MainRouter::OnUpdate() {
    if (!IsActive() || std::exchange(hasActivated_, true)) return;
    Spawn(HandleDeepLink());
}

Task<> MainRouter::HandleDeepLink() {
    if (!isMain_ || !IsActive()) co_return;
    co_await Frame::Next();
    if (auto link = LifecycleSystem::PendingLink().Value()) link->Open(this);
    LifecycleSystem::ClearDeepLink();
}

LoginRouter::LoginRouter() {
    BuildWithin([this] { Watch(LifecycleSystem::PendingLink(), [this] { return HandleDeepLink(); }); });
}

Handle<Layout> LoginRouter::CreateLayout(RouteId id, const Ref<Handle<Route>>& route, const MakeRoute& get) {
    return ShowMainLayout({this, id, route, get});
}

Task<> LoginRouter::HandleDeepLink() {
    if (!IsActive()) co_return;
    co_await Frame::Next();
    if (auto answer = LifecycleSystem::PendingLink().Value().As<DeepLink::UserLoginDeepLinkHandler>()) answer->Open(this);
    LifecycleSystem::ClearDeepLink();
}

}  // namespace Vantrel::Routing
