// The first screen of a source: its title and description, and a button for everything that it offers.
#include "AppData/CustomServers.h"
#include "Assets/Assets.h"
#include "Browsing/Browsing.h"
#include "Clients/Collection/CollectionClient.h"
#include "Clients/CustomServerClient.h"
#include "Details/Details.h"
#include "Details/Saving.h"
#include "I18n/Common.h"
#include "I18n/Routes.h"
#include "Internationalization/ForKind.h"
#include "Internationalization/TextKeys.h"
#include "Logging/AnalyticsSystem.h"
#include "Packages/Packages.h"
#include "Routing/Layout.h"
#include "Storage/CollectionDataStore.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/Containers.h"
#include "UI/Common/RichTxtV.h"
#include "UI/Common/Texts.h"
#include "UI/WidgetCount.h"
#include "loop/Window.h"

namespace Vantrel::Routes {
namespace {

using namespace UI::Common;
using namespace Core::Server;
using Core::Vrl;

struct ServerHomeRoute : Routing::Route {
    Source source;
    Handle<Clients::CustomServerClient> server;    // one of these is null
    Handle<Clients::CollectionClient> collection;
    OnItem onItem;
    Ref<String> title;
    Shared<ServerInfo> info;
    String bannerHash;
    bool isSaving = false;

    ServerHomeRoute(Source from, OnItem take)
        : source(from), server(from.As<Clients::CustomServerClient>()), collection(from.As<Clients::CollectionClient>()),
          onItem(std::move(take)), title(source->Title()) {}

    Handle<Draw::Texture> MenuIcon() override { return server ? Assets::CustomServer : Assets::Collection; }
    String DefaultMenuTitle() override { return I18n::TextValue(source->Title()); }

    Task<Routing::RouteContent> Setup() override {
        OnMounted([this] { Analytics::AnalyticsSystem::LogViewServerRouteEvent("ServerHome", source); });
        auto banner = CreateBanner({.getTexture = [this](CancellationToken run) { return GetBanner(run); }, .scrollable = true});
        SetMenuTitle(Computed({I18n::Update(), title}, [title = title] { return I18n::TextValue(title.Get()); }));
        if (collection) OnMounted([this] { return AskForUpdate(); });
        FollowSource(*this, source, [this] { layout->Refresh(); });

        info = co_await source->GetServerInfo(MakeConfig());
        if (server) AppData::CustomServers::UpdateTitleAndDescription(server->address, info->title, info->description);
        if (!info->title.IsBlank()) title.Set(info->title);
        Handle<UI::Widget> description;
        if (!info->description.IsBlank()) {
            description = New<RichTxtV>()->Text(I18n::MultilineText(info->description))->Alignment(Text::Anchor::UpperCenter)
                ->Client(source)->Router(router);
        }
        std::vector<Handle<UI::Widget>> buttons;
        for (auto& button : info->buttons) {
            UI::CheckWidgetCount();
            buttons.push_back(MakeInfoButton(button));
        }
        co_return Widgets({New<Rows>()->PreferredHeight()->Gap(120)->Children({
            New<Rows>()->PreferredHeight()->Gap(60)->Children({
                New<Lbl>()->Text(MenuTitleRef())->Height(60)->FontSize(48)->FontStyle(Text::FontStyle::Bold),
                New<Grd>()->Children(server ? MakeServerButtons() : MakeCollectionButtons()),
            }),
            description,
            New<Grd>()->CellHeight(220)->Children(std::move(buttons)),
        })}).WithBackgrounds(banner);
    }

    // ---- The banner, whose file the list of servers shows as well ----

    Task<Handle<Draw::Texture>> GetBanner(CancellationToken run) {
        auto picture = co_await source->GetServerBanner(info->banner, {.loading = loading, .token = run});
        Spawn(KeepBannerHash(run));
        co_return picture;
    }
    Task<> KeepBannerHash(CancellationToken run) {
        try {
            bannerHash = Vrl::GetHash(co_await source->GetServerBannerVrl(info->banner, {.token = run}));
        } catch (const std::exception&) {
            co_return;
        }
        if (server) AppData::CustomServers::UpdateBannerHash(server->address, bannerHash);
    }

    // ---- What can be done with the source itself ----

    UI::Widgets MakeServerButtons() {
        return {
            MakeButton(Assets::Save, I18n::Common.Save, [this] { return SaveServer(); }),
            MakeButton(Assets::Share, I18n::Common.Share, [=, this] {
                Loop::SetClipboard(server->address.ToStd());
                router->ShowSuccess(I18n::Routes.Server.Home.ShareSuccess.Title);
            }),
        };
    }
    Task<> SaveServer() {
        if (std::exchange(isSaving, true)) co_return;  // on a slow disk, a second tap would save the server twice
        std::shared_ptr<void> resetWhenDone(nullptr, [this](void*) { isSaving = false; });
        AppData::CustomServers::Add(AppData::CustomServer{server->address, title.Value(), info->description, bannerHash});
        auto failure = [name = title.Value()] { return I18n::Routes.Server.SaveError.Description(I18n::Text(name)); };
        co_await Web::WebUtils::FinishOrRetry(AppData::CustomServers::Finish, failure, {.token = token, .router = router});
        router->ShowSuccess(I18n::Routes.Server.Home.SaveSuccess.Title);
    }
    UI::Widgets MakeCollectionButtons() {
        return {
            MakeButton(Assets::Refresh, I18n::Common.Update, [this] { UpdateItems(); }),
            MakeButton(Assets::Export, I18n::Common.Export, [this] { ExportPackage(router, id, collection); }),
        };
    }

    // The question is asked once, whatever the answer.
    Task<> AskForUpdate() {
        Storage::CollectionDataStore store(collection->id);
        if (!store.GetData().shouldUpdate) co_return;
        store.SetShouldUpdate(false);
        const auto& question = I18n::Routes.Server.Home.CollectionUpdateConfirmation.Description;
        if (co_await router->ShowConfirmation(question, token)) UpdateItems();
    }
    void UpdateItems() {
        std::vector<Shared<Core::IItem>> outdated;
        auto data = Storage::CollectionDataStore(collection->id).GetData();
        for (ItemType kind : Core::ItemTypeUtils::Values()) {
            if (kind == ItemType::User || kind == ItemType::Room) continue;
            for (auto& entry : data.GetItems(kind)) {
                if (entry->item->CanUpdate()) outdated.push_back(entry->item);
            }
        }
        if (outdated.empty()) return;
        auto update = [items = Ref(Items(outdated)), source = source] { return Routes::UpdateItems(items, source); };
        Routing::StepChain(router).Step(update).CompleteAndBackTo(id);
    }

    // ---- What the source offers ----

    Handle<UI::Widget> MakeInfoButton(const Shared<ServerInfoButton>& button) {
        if (auto items = button.As<ServerInfoItemButton>()) return MakeItemButton(*items);
        if (button.As<ServerInfoAuthenticationButton>()) return MakeAuthenticationButton();
        if (button.As<ServerInfoConfigurationButton>()) return MakeConfigurationButton();
        throw Error("Cannot create: button=" + ToText(*button).ToStd());
    }
    Handle<UI::Widget> MakeItemButton(const ServerInfoItemButton& button) {
        auto icon = Assets::GetIcon(button.icon);
        Dep<String> name = I18n::ForKind(button.type, I18n::Routes.Server.Home);
        if (!button.title.IsNullOrEmpty()) name = I18n::Text(button.title);
        return New<LargeBtn>()->Icon(icon ? icon : Assets::GetTexture(button.type))->Title(name)->Count(button.badgeCount)
            ->OnClick([=, this, kind = button.type, type = button.infoType, item = button.itemName] {
                if (!item.IsNullOrEmpty()) return OpenItem(router, source, {kind, item, item}, onItem);
                router->Push([=, source = source, onItem = onItem] { return ItemInfo(kind, source, type, onItem); });
            });
    }
    Handle<UI::Widget> MakeAuthenticationButton() {
        const auto& texts = I18n::Routes.Server.Home;
        bool isLoggedIn = server->IsAuthenticated();
        OnReactivated([=, this] {  // the user may have signed in or out on a screen above
            if (server->IsAuthenticated() != isLoggedIn) layout->Refresh();
        });
        return New<LargeBtn>()->Icon(isLoggedIn ? Assets::Logout : Assets::Login)
            ->Title(isLoggedIn ? texts.Logout : texts.Login)
            ->OnClick(IgnoreDoubleTap([=, this] { return ChangeAuthentication(isLoggedIn); }));
    }
    Task<> ChangeAuthentication(bool isLoggedIn) {
        if (isLoggedIn) server->Logout();
        else co_await Load([this] { return server->Login(MakeConfig()); });
        layout->Refresh();
    }
    Handle<UI::Widget> MakeConfigurationButton() {
        return New<LargeBtn>()->Icon(Assets::Configuration)->Title(I18n::Routes.Server.Home.Configuration)->OnClick([this] {
            bool hasAuthentication = std::ranges::any_of(info->buttons, [](auto& button) {
                return bool(button.template As<ServerInfoAuthenticationButton>());
            });
            router->Push([=, source = source, configuration = info->configuration] {
                return SourceConfiguration(source, configuration, hasAuthentication);
            });
        });
    }
};

}  // namespace

Handle<Routing::Route> ServerHome(Source source, OnItem onItem) { return New<ServerHomeRoute>(std::move(source), std::move(onItem)); }

}  // namespace Vantrel::Routes
