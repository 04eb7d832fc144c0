#include "Account/Account.h"
#include "Account/ProfileEditors.h"
#include "AppData/Blacklist.h"
#include "AppData/UserState.h"
#include "Assets/Assets.h"
#include "Browsing/Browsing.h"
#include "Browsing/ItemViews.h"
#include "Clients/ServiceClient.h"
#include "Core/ServerAddress.h"
#include "DeepLink/DeepLinkUtils.h"
#include "Extensions/ArrayExtensions.h"
#include "I18n/Common.h"
#include "I18n/Routes.h"
#include "Internationalization/ForKind.h"
#include "Links/Links.h"
#include "Servers/Servers.h"
#include "Theme/ContentSystem.h"
#include "UI/Common/Avatars.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/Containers.h"
#include "UI/Common/RichTxtV.h"
#include "UI/Common/Stacks.h"
#include "UI/Common/Texts.h"
#include "Web/WebUtils.h"
#include "loop/Window.h"

namespace Vantrel::Routes {
namespace {

using namespace UI::Common;
namespace Blacklist = AppData::Blacklist;
namespace ServiceClient = Clients::ServiceClient;
using ServiceClient::UserInfo;

constexpr int MaxFavorites = 5;  // the service keeps no more

// Shown in place of a blocked player.
UserProfile Nobody() {
    Core::Service::ServiceUserProfile nobody;
    nobody.avatarType = nobody.avatarBackgroundType = "default";
    nobody.avatarForegroundType = "player";
    nobody.avatarForegroundColor = nobody.avatarBackgroundColor = "#0000";
    return nobody;
}

struct ProfileRoute final : Routing::Route {
    String name, handle;
    ProfileRoute(String knownName, String userHandle) : name(std::move(knownName)), handle(std::move(userHandle)) {}

    Ref<UserProfile> user{UserProfile()};  // null until it is loaded
    Dep<bool> isSelf, isBlocked;

    Handle<Draw::Texture> MenuIcon() override { return Assets::AvatarPlayer; }
    String DefaultMenuTitle() override { return name; }

    Task<Routing::RouteContent> Setup() override {
        isSelf = Computed(AppData::UserState::Profile(), [this](const UserProfile& self) { return self && self->handle == handle; });
        // Users always see their own profile.
        isBlocked = Computed({isSelf, user, Blacklist::Value()}, [this] {
            return !isSelf.Get() && Blacklist::Value().Get()->contains(user.Get() ? user.Get()->handle : handle);
        });
        SetMenuTitle(VisibleText([this](const UserProfile& now) { return now ? now->name : name; }));
        // The user's own profile may be open twice. Each edit of the favorites sends all of them, so both must stay current.
        Watch(AppData::UserState::Profile(), [this](const UserProfile& own) {
            if (user.Get() && own && own->handle == handle) user.Set(own);
        });

        auto found = co_await ServiceClient::GetUserProfile(handle, MakeConfig());
        token.ThrowIfCancelled();
        user.Set(found);
        auto banner = CreateBanner({
            .getTexture = [this](CancellationToken run) {
                return GetThemeBanner(ThemeImage::Banner, isBlocked.Get() ? String() : user.Get()->bannerType, run);
            },
            .scrollable = true,
            .deps = {isBlocked, user, Content::ContentSystem::Themes()},
        });
        co_return Sections({MakeMain(), MakeAboutMe(), MakeFavorites()}).WithBackgrounds(banner);
    }

    Dep<String> VisibleText(std::function<String(const UserProfile& user)> get) const {
        return Computed({user, isBlocked}, [=, this] { return isBlocked.Get() ? String("-") : get(user.Get()); });
    }

    // ---- Name, avatar and buttons ----

    Routing::RouteSection MakeMain() {
        auto avatar = Computed({user, isBlocked}, [this] { return isBlocked.Get() ? Nobody() : user.Get(); });
        return {Assets::AvatarPlayer.Get(), New<Rows>()->PreferredHeight()->Gap(60)->Children({
            New<Rows>()->PreferredHeight()->Gap(10)->Children({
                New<Lbl>()->Text(VisibleText([](const UserProfile& now) { return now->name; }))->Height(60)->FontSize(48)
                    ->FontStyle(Text::FontStyle::Bold),
                New<Lbl>()->Text(VisibleText([](const UserProfile& now) { return Join("#", now->handle); }))->Height(40),
            }),
            New<UserAvatar>()->Profile(avatar)->Token(token)->Width(200)->Height(200),
            New<Grd>()->ChildrenReactive(Computed({isSelf, isBlocked}, [this] { return MakeButtons(); })),
        })};
    }
    UI::Widgets MakeButtons() {
        const auto& texts = I18n::Routes.UserProfile.Home.Main;
        if (isSelf.Get()) {
            return {
                MakeButton(Assets::Edit, texts.EditName, [this] {
                    Edit(ServiceClient::EditName, [name = user.Get()->name] { return Routes::EditName(name); });
                }),
                MakeButton(Assets::Edit, texts.EditAvatar, [this] {
                    Edit(ServiceClient::EditAvatar, [user = user.Value()] { return Routes::EditAvatar(user); });
                }),
                MakeButton(Assets::Edit, texts.EditBanner, [this] {
                    Edit(ServiceClient::EditBanner, [banner = user.Get()->bannerType] { return Routes::EditBanner(banner); });
                }),
            };
        }
        auto block = IgnoreDoubleTap([this, next = !isBlocked.Get()] {
            return SetBlocked(user.Get()->handle, next, MakeConfig());
        });
        return {isBlocked.Get() ? MakeButton(Assets::RemoveFromBlacklist, texts.Unblock, block)
                                : MakeButton(Assets::AddToBlacklist, texts.Block, block)};
    }

    // Opens an editor and sends what it reports. The editor stays open until the service has accepted the value.
    template <class T> using Send = Task<UserInfo> (*)(T value, Web::RequestConfig config);
    template <class T> void Edit(Send<T> send, auto makeEditor) {
        router->Push([=, this] {
            auto editor = makeEditor();
            return editor->OnNext([=, this, editor = editor.Get()](const T& value) { return SaveFrom<T>(editor, send, value); });
        });
    }
    template <class T> Task<> SaveFrom(Handle<Routing::Route> editor, Send<T> send, T value) {
        auto info = co_await editor->Load([=] { return send(value, editor->MakeConfig()); });
        editor->router->Remove(editor->id);
        if (!token.IsCancelled()) user.Set(info->profile);
    }
    Task<> Save(std::function<Task<UserInfo>()> send) {
        auto info = co_await Load(send);
        if (!token.IsCancelled()) user.Set(info->profile);
    }

    // ---- About me ----

    Routing::RouteSection MakeAboutMe() {
        auto aboutMe = VisibleText([](const UserProfile& now) { return now->aboutMe; });
        auto hasAboutMe = Computed(aboutMe, [](const String& now) { return !now.IsBlank(); });
        auto copy = [=, this] {
            return UI::Widgets{New<ImgBtn>()->Icon(Assets::Copy.Get())->Enabled(hasAboutMe)->OnClick([this] { Copy(); })};
        };
        auto content = Computed(isSelf, [=, this](bool isOwn) {
            auto edit = [this] {
                Edit(ServiceClient::EditAboutMe, [aboutMe = user.Get()->aboutMe] { return Routes::EditAboutMe(aboutMe); });
            };
            return UI::Widgets{
                New<RichTxtV>()->Text(aboutMe)->Router(router),
                isOwn ? MakeButton(Assets::Edit, I18n::Common.Edit, edit) : nullptr,
            };
        });
        return {Assets::Description.Get(), I18n::Routes.UserProfile.Home.AboutMe.Title, copy, {
            New<Rows>()->PreferredHeight()->Gap(20)->ChildrenReactive(content),
        }};
    }
    void Copy() {
        String aboutMe = user.Get()->aboutMe;
        if (aboutMe.IsBlank()) return;
        Loop::SetClipboard(aboutMe.ToStd());
        router->ShowSuccess(I18n::Common.CopySuccess.Title);
    }

    // ---- Favorites: links to items, in the user's order ----

    using Favorites = Array<String>;

    Routing::RouteSection MakeFavorites() {
        auto favorites = Computed({user, isBlocked}, [this] { return isBlocked.Get() ? Favorites() : user.Get()->favorites; });
        auto content = Computed({isSelf, favorites}, [=, this] { return MakeCards(favorites.Value()); });
        return {Assets::Favorites.Get(), I18n::Routes.UserProfile.Home.Favorites.Title, {
            New<Rows>()->PreferredHeight()->Gap(20)->ChildrenReactive(content),
        }};
    }

    // Favorites that do not link to an item are not shown, but keep their index.
    UI::Widgets MakeCards(const Favorites& favorites) {
        std::vector<Handle<UI::Widget>> cards;
        int count = favorites.IsNull() ? 0 : favorites.Size();
        for (int i = 0; i < count; ++i) {
            auto link = DeepLink::DeepLinkUtils::Parse(favorites[i], false).As<DeepLink::ItemDetailsDeepLinkHandler>();
            if (!link) continue;
            auto card = MakeLinkCard(*link, router, token);
            cards.push_back(isSelf.Get() ? MakeRow(link->itemType, card, i) : card);
        }
        if (count == 0) cards.push_back(New<TxtV>()->Text(I18n::Routes.UserProfile.Home.Favorites.None));
        if (isSelf.Get()) {
            cards.push_back(MakeButton(Assets::Plus, I18n::Common.Add, [this] { AddFavorite(); })
                ->Enabled(count < MaxFavorites));
        }
        return cards;
    }
    Handle<UI::Widget> MakeRow(ItemType kind, const Handle<UI::Widget>& card, int index) {
        auto button = [](const Asset<Handle<Draw::Texture>>& icon, Action click) {
            return New<ImgBtn>()->Icon(icon.Get())->OnClick(IgnoreDoubleTap(std::move(click)));
        };
        return New<Cols>()->Height(ItemCard::GetHeight(kind))->Children(ArrangeRow(kind, card, {
            .up = button(Assets::AngleUp, [=, this] { return SwapFavorites(index, index - 1); }),
            .down = button(Assets::AngleDown, [=, this] { return SwapFavorites(index, index + 1); }),
            .remove = button(Assets::XMark, [=, this] { return SaveFavorites(Extensions::Remove(user.Get()->favorites, index)); }),
        }));
    }

    Task<> SaveFavorites(Favorites favorites) {
        return Save([=, this] { return ServiceClient::EditFavorites(favorites, MakeConfig()); });
    }
    Task<> SwapFavorites(int index, int other) {
        auto& now = user.Get()->favorites;
        if (other >= 0 && other < now.Size()) co_await SaveFavorites(Extensions::Swap(now, index, other));
    }

    // The user chooses a source, and the next item that they tap there becomes a favorite.
    void AddFavorite() {
        Routing::StepResult<Source> chosen;
        auto select = [] { return SelectSource(Sources::All, Assets::Favorites, I18n::Routes.Selects.ToAddFavorite); };
        Routing::StepChain(router).Step(select, chosen).Complete([=, this] {
            auto onItem = [this](const Shared<Core::IItem>& item) {
                SaveAsFavorite(item);
                return true;
            };
            router->Push([=, source = chosen.Value()] { return ServerHome(source, onItem); });
        });
    }
    void SaveAsFavorite(const Shared<Core::IItem>& item) {
        if (item->Source().IsNullOrEmpty()) {
            auto message = I18n::ForKind(item->GetType(), I18n::Common.ItemFields.NoSource);
            return Spawn(router->ShowErrorCancel([=] { return message; }));
        }
        router->BackTo(id);
        String link = Core::Server::ServerItemDetails::GetDeepLink(
            item->GetType(), Core::SanitizeInputAddress(item->Source()), item->Name());
        Spawn(SaveFavorites(Extensions::Push(user.Get()->favorites, link)));
    }
};

}  // namespace

Handle<Routing::Route> Profile(String name, String handle) { return New<ProfileRoute>(std::move(name), std::move(handle)); }
void OpenProfile(const Handle<Routing::Router>& router, String name, String handle) {
    router->Push([=] { return Profile(name, handle); });
}

Task<> SetBlocked(String handle, bool isBlocked, Web::RequestConfig config) {
    isBlocked ? Blacklist::Add(handle) : Blacklist::Remove(handle);
    auto failure = [handle] { return I18n::Routes.Server.SaveError.Description(handle); };
    co_await Web::WebUtils::FinishOrRetry(Blacklist::Finish, failure, config);
}

}  // namespace Vantrel::Routes
