// The screens of servers, over one that runs inside the gallery and has the sample's content.
#include "Assets/Assets.h"
#include "Clients/CustomServerClient.h"
#include "Core/Product.h"
#include "Details/Details.h"
#include "I18n/Routes.h"
#include "Servers/Servers.h"
#include "Settings/Pickers.h"
#include "gallery/Gallery.h"
#include "support/ContentServer.h"

namespace Vantrel::Gallery {
namespace {

using Core::ItemType, Routes::Source;

Source Server() {
    [[clang::no_destroy]] static auto server = std::make_unique<Testing::ContentServer>(Testing::Content::SampleServer());
    server->hasMembers = true;
    Product product = Product::Current();
    if (product.accountService == Product().accountService) {  // nobody plays the maker's hosts yet
        product.accountService = product.contentHost = product.translationHost = server->Address();
        product.signatureKeyX = server->account.keyX;
        product.signatureKeyY = server->account.keyY;
        Product::Replace(product);
    }
    return New<Clients::CustomServerClient>(nullptr, String(server->Address()));
}

// Opens what can only be had from the server itself.
using Open = Task<> (*)(Handle<Routing::Route> home, Source server);
Page After(const char* name, Open open) {
    return {name, [] { return Routes::ServerHome(Server()); }, [open](Handle<Routing::Route> home) { return open(home, Server()); }};
}

const Page sources("server-sources", [] {
    const auto& texts = I18n::Routes.Selects.ToPlay;
    auto route = Routes::SelectSource(Routes::Sources::All, Assets::Play, texts);
    route->onNext = [screen = route.Get()](const Source& chosen) {
        screen->router->Push([chosen] { return Routes::ServerHome(chosen); });
    };
    return route;
});
const Page home("server-home", [] { return Routes::ServerHome(Server()); });
const Page levels("server-levels", [] { return Routes::ItemInfo(ItemType::Level, Server()); });
const Page list("server-list", [] { return Routes::ItemList({ItemType::Level, Server(), {}, Ref(2)}); });
const Page people("server-people", [] { return Routes::ItemList({ItemType::User, Server(), {}}); });
const Page search = After("server-search", [](Handle<Routing::Route> home, Source server) -> Task<> {
    auto info = co_await server->GetInfo(ItemType::Level, nullptr, {.token = home->token});
    home->router->Push([=] { return Routes::Search({info->searches, {}, server}, info->quickSearchValues); });
});
const Page options = After("server-options", [](Handle<Routing::Route> home, Source server) -> Task<> {
    auto info = co_await server->GetServerInfo({.token = home->token});
    home->router->Push([=] { return Routes::SourceConfiguration(server, info->configuration, true); });
});
const Page level = After("server-level", [](Handle<Routing::Route> home, Source server) -> Task<> {
    auto newest = co_await server->GetList(ItemType::Level, {}, {}, {.token = home->token});
    Routes::OpenItem(home->router, server, newest->items[0]);
});
const Page languages("server-languages", [] {
    Server();
    return Routes::SelectUILocalization();
});
const Page themes("server-themes", [] { return Routes::SelectTheme(); });

}  // namespace
}  // namespace Vantrel::Gallery
