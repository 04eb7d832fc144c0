#include "Links/Links.h"

#include "Account/Account.h"
#include "Browsing/ItemViews.h"
#include "Core/Product.h"
#include "Core/ServerAddress.h"
#include "Details/Details.h"
#include "Links/WaitingRoute.h"
#include "Routing/Screens.h"
#include "loop/Window.h"

namespace Vantrel::Routes {
namespace {

using namespace DeepLink;
using Server = Handle<Clients::CustomServerClient>;
using Routing::Router;

void OpenLinked(const Handle<Router>& router, const Server& server, const Clients::ItemTarget& item) {
    if (item.kind != ItemType::Room) return OpenItem(router, server, item);
    EnterRoom(router, {server, item.name, item.title, nullptr, {}, true});
}

// ---- For each kind of link: what it shows, and how to ask its server whether that exists ----

void ShowTarget(const ServerDeepLinkHandler&, const Handle<Router>& router, const Server& server) {
    router->Push([server] { return ServerHome(server); });
}
Task<bool> TargetExists(const ServerDeepLinkHandler&, const Server& server, const CancellationToken& token) {
    return server->CheckServerInfo(token);
}

void ShowTarget(const ItemInfoDeepLinkHandler& link, const Handle<Router>& router, const Server& server) {
    router->Push([=, kind = link.itemType, type = link.type] { return ItemInfo(kind, server, type); });
}
Task<bool> TargetExists(const ItemInfoDeepLinkHandler& link, const Server& server, const CancellationToken& token) {
    return server->CheckInfo(link.itemType, link.type, token);
}

void ShowTarget(const ItemListDeepLinkHandler& link, const Handle<Router>& router, const Server& server) {
    router->Push([list = ListTarget{link.itemType, server, link.queries, Ref(link.page)}] { return ItemList(list); });
}
Task<bool> TargetExists(const ItemListDeepLinkHandler& link, const Server& server, const CancellationToken& token) {
    return server->CheckList(link.itemType, link.queries, link.page, token);
}

void ShowTarget(const ItemDetailsDeepLinkHandler& link, const Handle<Router>& router, const Server& server) {
    OpenLinked(router, server, {link.itemType, link.name, link.name});
}
Task<bool> TargetExists(const ItemDetailsDeepLinkHandler& link, const Server& server, const CancellationToken& token) {
    return server->CheckDetails(link.itemType, link.name, token);
}

// ---- Opening links ----

Server MakeServer(const String& address) { return New<Clients::CustomServerClient>(nullptr, address); }

// Going back from the link's screen leads to the server's home screen.
template <class Link> void Open(const Link& link, const DeepLink::Router& host) {
    auto router = host.As<Router>();
    auto server = MakeServer(link.address);
    if constexpr (!std::same_as<Link, ServerDeepLinkHandler>) router->Push([server] { return ServerHome(server); });
    ShowTarget(link, router, server);
}

// The address of any web page can look like a link to a server. So an unknown host is first asked whether it has what the
// link names; if not, the browser opens the address.
template <class Link>
void OpenFromText(const Handle<Link>& link, const String& url, const Handle<Router>& router, const Handle<Counted>& client) {
    auto server = MakeServer(link->address);
    auto source = client.As<Clients::CustomServerClient>();
    if (source && Core::IsSameServer(source->address, link->address)) return ShowTarget(*link, router, source);
    if (link->address.View().starts_with(Product::Current().communityHost.ToStd() + "/")) return Open(*link, router);

    Routing::StepResult<bool> exists;
    auto ask = [=] {
        return New<WaitingRoute<bool>>([=](Web::RequestConfig config) { return TargetExists(*link, server, config.token); });
    };
    Routing::StepChain(router).Step(ask, exists).Complete([=] {
        if (exists.Value()) Open(*link, router);
        else if (Router::IsAnyActive()) Loop::OpenOutside(url.ToStd());  // not in the middle of a play
        router->Remove(exists.Id());
    });
}

template <class... Links> void ConnectServerLinks() {
    ((Links::open = Open<Links>), ...);
    Routing::GetScreens().openServerLink = [](auto& handler, const String& url, auto& host, auto& client) {
        auto open = [&](const auto& link) {
            if (link) OpenFromText(link, url, host.template As<Router>(), client);
        };
        (open(handler.template As<Links>()), ...);
    };
}

}  // namespace

void ConnectLinks() {
    ConnectServerLinks<ServerDeepLinkHandler, ItemInfoDeepLinkHandler, ItemListDeepLinkHandler, ItemDetailsDeepLinkHandler>();
    UserLoginDeepLinkHandler::open = FinishSignIn;
    ExternalLoginDeepLinkHandler::open = SignInOutside;
    PlayerIdDeepLinkHandler::open = [](const PlayerIdDeepLinkHandler& link, const DeepLink::Router& host) {
        GetDestinations().openProfile(host.As<Router>(), Join("#", link.handle), link.handle);
    };
}

Handle<UI::Widget> MakeLinkCard(
    const ItemDetailsDeepLinkHandler& link, const Handle<Router>& router, const CancellationToken& token) {
    auto server = MakeServer(link.address);
    return New<SourceItemCard>(link.itemType, server, link.name)->Token(token)->Maskable(true)->OnClick([=](const Item& item) {
        router->Push([server] { return ServerHome(server); });
        OpenLinked(router, server, item);
    });
}

}  // namespace Vantrel::Routes
