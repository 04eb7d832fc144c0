// The routers for all screens outside rooms. The main router also opens links that reach the app; the login router accepts
// only the link that answers a sign-in.
#pragma once
#include "Routing/Router.h"

namespace Vantrel::Routing {

class MainRouter : public Router {
public:
    MainRouter();
    // Marks the app's home router: its menu leads to the settings, and it opens links.
    auto Main(this auto& self, bool value) {
        self.isMain_ = value;
        return Handle(&self);
    }

protected:
    void OnUpdate() override;
    Handle<Layout> CreateLayout(RouteId id, const Ref<Handle<Route>>& route, const MakeRoute& get) override;

private:
    Task<> HandleDeepLink();
    bool isMain_ = false;
};

class LoginRouter : public Router {
public:
    LoginRouter();

protected:
    Handle<Layout> CreateLayout(RouteId id, const Ref<Handle<Route>>& route, const MakeRoute& get) override;

private:
    Task<> HandleDeepLink();
};

}  // namespace Vantrel::Routing
