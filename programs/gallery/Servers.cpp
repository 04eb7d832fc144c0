// The screens of servers, shown for the gallery's own server, which has the sample content.
#include "AppData/Collections.h"
#include "Assets/Assets.h"
#include "Browsing/ItemFields.h"
#include "Browsing/ItemViews.h"
#include "Clients/Collection/CollectionClient.h"
#include "Clients/CustomServerClient.h"
#include "Configurations/Configurations.h"
#include "Core/Product.h"
#include "Details/Details.h"
#include "Details/Resources.h"
#include "I18n/Routes.h"
#include "Packages/Packages.h"
#include "Routing/Layout.h"
#include "Routing/LoadingRoute.h"
#include "Servers/CollectionEditors.h"
#include "Servers/Servers.h"
#include "Settings/Pickers.h"
#include "Settings/SettingsSystem.h"
#include "Storage/CollectionDataStore.h"
#include "Theme/ContentSystem.h"
#include "base/Frame.h"
#include "gallery/Gallery.h"
#include "gallery/SampleServer.h"

namespace Vantrel::Gallery {

Testing::ContentServer& OpenServer() {
    [[clang::no_destroy]] static auto server = std::make_unique<Testing::ContentServer>(Testing::Content::SampleServer());
    server->hasMembers = true;
    Product product = Product::Current();
    if (product.accountService == Product().accountService) {  // nothing stands in for the maker's hosts yet
        product.accountService = product.contentHost = product.translationHost = server->Address();
        product.signatureKeyX = server->account.keyX;
        product.signatureKeyY = server->account.keyY;
        Product::Replace(product);
        Spawn(Content::ContentSystem::UpdateContent({}));  // the themes
        for (auto* tip : {"CustomServerHelp", "ServerConfiguration", "ServerPostDetails", "ServerPlaylistDetails",
                 "ServerLevelDetails", "ServerUserDetails"}) {
            Settings::SettingsSystem::RemoveTip(tip);
        }
    }
    return *server;
}

namespace {

using Core::ItemType, Routes::Source;

Source Server() { return New<Clients::CustomServerClient>(nullptr, String(OpenServer().Address())); }

AppData::Collection EveningCollection() {
    return {.id = "evening", .name = "Evening songs", .description = "For when the day is done.\n\nSlow ones first."};
}

// For screens that need something from the server first.
using Open = Task<> (*)(Handle<Routing::Route> home, Source server);
Page PageFromHome(const char* name, Open open) {
    return {name, [] { return Routes::ServerHome(Server()); }, [open](Handle<Routing::Route> home) { return open(home, Server()); }};
}

const Page sources("server-sources", [] {
    OpenServer();
    const auto& texts = I18n::Routes.Selects.ToPlay;
    auto route = Routes::SelectSource(Routes::Sources::All, Assets::Play, texts);
    route->onNext = [screen = route.Get()](const Source& chosen) {
        screen->router->Push([chosen] { return Routes::ServerHome(chosen); });
    };
    return route;
});
const Page addServer("server-address", [] { return Routes::AddServerAddress(); });
const Page newCollection("server-new-collection", [] { return Routes::CreateCollection(); });
const Page editCollection("server-edit-collection", [] { return Routes::EditCollection(EveningCollection()); });
const Page exporting = PageFromHome("server-export", [](Handle<Routing::Route> home, Source) -> Task<> {
    auto collection = New<Clients::CollectionClient>(EveningCollection().id, EveningCollection().name, nullptr, nullptr);
    Routes::ExportPackage(home->router, home->id, collection);
    co_return;
});
const Page home("server-home", [] { return Routes::ServerHome(Server()); });
const Page levels("server-levels", [] { return Routes::ItemInfo(ItemType::Level, Server()); });
const Page list("server-list", [] { return Routes::ItemList({ItemType::Level, Server(), {}, Ref(2)}); });
const Page found("server-found", [] {
    Routes::ListTarget all{ItemType::Level, Server(), {{"type", "quick"}, {"keywords", "a"}}, Ref(0)};
    return Routes::ItemList(all);
}, [](Handle<Routing::Route> list) -> Task<> {
    list->layout->ScrollV()->SetOffset(600);
    co_return;
});
const Page people("server-people", [] { return Routes::ItemList({ItemType::User, Server(), {}}); });
const Page search = PageFromHome("server-search", [](Handle<Routing::Route> home, Source server) -> Task<> {
    auto info = co_await server->GetInfo(ItemType::Level, nullptr, {.token = home->token});
    home->router->Push([=] { return Routes::Search({info->searches, {}, server}, info->quickSearchValues); });
});
const Page sectionSearch = PageFromHome("server-section-search", [](Handle<Routing::Route> home, Source server) -> Task<> {
    auto info = co_await server->GetInfo(ItemType::Level, nullptr, {.token = home->token});
    home->router->Push([=] { return Routes::SectionSearch({{info->searches[0]}, {}, server}); });
});
const Page create = PageFromHome("server-create", [](Handle<Routing::Route> home, Source server) -> Task<> {
    auto info = co_await server->GetInfo(ItemType::Level, nullptr, {.token = home->token});
    co_await Routes::CreateItem(ItemType::Level, info->creates, home, server, nullptr);
});
// The screen that all launchers show, and that is also shown while an item is saved or copied.
struct LoadingItemRoute : Routing::LoadingRoute<bool> {
    Shared<Core::IItem> item;
    Source source;
    LoadingItemRoute(Shared<Core::IItem> shown, Source from) : item(std::move(shown)), source(std::move(from)) {}
    UI::Widgets GetContent() override { return Routes::MakeLoadingHead(item, source, token); }
    Task<bool> Load() override {
        loading.Set("Loading level bgm...");
        progress.Set(0.4f);
        co_await Frame::Delay(1e9, token);
        co_return true;
    }
};
const Page loading = PageFromHome("server-loading", [](Handle<Routing::Route> home, Source server) -> Task<> {
    auto levels = co_await server->GetList(ItemType::Level, {}, {}, {.token = home->token});
    home->router->Push([=] { return New<LoadingItemRoute>(levels->items[0], server); });
});
const Page upload = PageFromHome("server-upload", [](Handle<Routing::Route> home, Source) -> Task<> {
    Spawn(Routes::Upload(home->router, [](Web::RequestConfig config) {
        config.loading.Set("Uploading the files of \"Porch Swing Blues\"...");
        config.progress.Set(0.4f);
        return Frame::Delay(1e9, config.token);
    }));
    co_return;
});
const Page collection = PageFromHome("server-collection", [](Handle<Routing::Route> home, Source server) -> Task<> {
    for (ItemType kind : {ItemType::Playlist, ItemType::Level, ItemType::Replay}) {
        auto newest = co_await server->GetList(kind, {}, {}, {.token = home->token});
        Storage::CollectionDataStore(EveningCollection().id).Save(newest->items[0], nullptr);
    }
    home->router->Push([] {
        return Routes::ServerHome(New<Clients::CollectionClient>(
            EveningCollection().id, EveningCollection().name, EveningCollection().description, nullptr));
    });
});
const Page options = PageFromHome("server-options", [](Handle<Routing::Route> home, Source server) -> Task<> {
    auto info = co_await server->GetServerInfo({.token = home->token});
    home->router->Push([=] { return Routes::SourceConfiguration(server, info->configuration, true); });
});
// Shows the newest item of a kind, or a screen about it.
using Show = void (*)(const Handle<Routing::Router>& router, const Source& server, const Shared<Core::IItem>& item);
Task<> ShowNewest(Handle<Routing::Route> home, ItemType kind, Show show) {
    auto server = Server();
    auto newest = co_await server->GetList(kind, {}, {}, {.token = home->token});
    show(home->router, server, newest->items[0]);
}
Page NewestItemPage(const char* name, ItemType kind, Show show) {
    return {name, [] { return Routes::ServerHome(Server()); },
        [=](Handle<Routing::Route> home) { return ShowNewest(std::move(home), kind, show); }};
}
constexpr Show ShowItem = [](const auto& router, const Source& server, const auto& item) { Routes::OpenItem(router, server, item); };
constexpr Show Configure = [](const auto& router, const Source& server, const auto& item) {
    router->Push([=] { return Routes::ItemConfiguration(item, server); });
};
const Page level = NewestItemPage("server-level", ItemType::Level, ShowItem);
// A level's comments and leaderboards: scrolls to so many views above the end of its screen.
Task<> ShowLower(Handle<Routing::Route> home, float views) {
    co_await ShowNewest(home, ItemType::Level, ShowItem);
    co_await home->router->CurrentTransition();
    co_await Frame::Delay(2, home->token);  // these sections appear when the server has answered
    auto scroll = home->router->Routes().Get()[1].route.Get()->layout->ScrollV();
    const auto& now = scroll->View().Get();
    scroll->SetOffset(now.maxOffset - views * now.viewLength);
}
Page LowerPartPage(const char* name, float views) {
    return {name, [] { return Routes::ServerHome(Server()); },
        [=](Handle<Routing::Route> home) { return ShowLower(std::move(home), views); }};
}
const Page comments = LowerPartPage("server-level-comments", 1);
const Page leaderboard = LowerPartPage("server-level-leaderboard", 0);
const Page post = NewestItemPage("server-post", ItemType::Post, ShowItem);
const Page playlist = NewestItemPage("server-playlist", ItemType::Playlist, ShowItem);
const Page replay = NewestItemPage("server-replay", ItemType::Replay, ShowItem);
const Page person = NewestItemPage("server-person", ItemType::User, ShowItem);
const Page engine = NewestItemPage("server-engine", ItemType::Engine, ShowItem);
const Page background = NewestItemPage("server-background", ItemType::Background, ShowItem);
const Page levelConfiguration = NewestItemPage("server-level-configuration", ItemType::Level, Configure);
const Page replayConfiguration = NewestItemPage("server-replay-configuration", ItemType::Replay, Configure);
const Page engineConfiguration = NewestItemPage("server-engine-configuration", ItemType::Engine, Configure);
const Page backgroundConfiguration = NewestItemPage("server-background-configuration", ItemType::Background, Configure);
const Page resources =
    NewestItemPage("server-resources", ItemType::Level, [](const auto& router, const Source& server, const auto& item) {
    router->Push([=] { return Routes::ItemResources(item, server); });
});
struct ItemFieldsRoute : Routing::Route {
    Handle<Draw::Texture> MenuIcon() override { return Assets::Level; }
    String DefaultMenuTitle() override { return "Items in forms"; }
    Task<Routing::RouteContent> Setup() override {
        auto source = Server();
        auto levels = co_await source->GetList(ItemType::Level, {}, {}, {.token = token});
        auto people = co_await source->GetList(ItemType::User, {}, {}, {.token = token});
        auto nameOf = [](const Shared<Core::IItem>& item) {
            return Shared<Core::Vil>(Core::Vil{item->Source(), item->Name()});
        };
        Array<Shared<Core::Vil>> chosen{nameOf(levels->items[1]), nameOf(levels->items[2])},
            players{nameOf(people->items[0]), nameOf(people->items[1])};
        Core::SavedItem played{source->GetVL(), levels->items[3]};
        auto show = [&](auto field, const char* title) {
            return field->Title(title)->Expanded(true)->Client(source)->Router(router)->Id(id)->Token(token);
        };
        co_return Widgets({
            show(New<Routes::ServerItemField>(ItemType::Level)->Value(Ref(nameOf(levels->items[0]))), "Level"),
            show(New<Routes::ServerItemField>(ItemType::Post)->Value(Ref(Shared<Core::Vil>())), "Nothing chosen"),
            show(New<Routes::ServerItemsField>(ItemType::Level)->Value(Ref(chosen))->DefaultValue(chosen)->Limit(2), "Levels in their order"),
            show(New<Routes::ServerItemsField>(ItemType::User)->Value(Ref(players))->DefaultValue(players), "Players"),
            show(New<Routes::SavedItemField>(ItemType::Level)->Value(Ref(played))->DefaultValue(played), "To play with"),
        });
    }
};
const Page itemFields("server-item-fields", [] { return New<ItemFieldsRoute>(); });
const Page languages("server-languages", [] {
    Server();
    return Routes::SelectUILocalization();
});
const Page themes("server-themes", [] {
    OpenServer();
    return Routes::SelectTheme();
});

}  // namespace
}  // namespace Vantrel::Gallery
