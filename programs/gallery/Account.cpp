// The screens of accounts and links. Where a user has to be signed in, that is Ann.
#include "Account/Account.h"

#include "Account/ProfileEditors.h"
#include "AppData/UserState.h"
#include "Clients/CustomServerClient.h"
#include "Clients/ServiceClient.h"
#include "Core/Server/ServerItems.h"
#include "Json/Json.h"
#include "Links/Links.h"
#include "Routing/Layout.h"
#include "Theme/ContentSystem.h"
#include "gallery/Gallery.h"
#include "gallery/SampleServer.h"

namespace Vantrel::Gallery {

namespace ServiceClient = Clients::ServiceClient;
namespace UserState = AppData::UserState;

Shared<Core::Service::ServiceUserProfile> SignIn() {
    auto answer = OpenServer().account.SignIn();
    auto info = Json::Deserialize<Core::Service::ServiceUserInfo>(answer["userInfo"].dump());
    UserState::Login(answer["token"].get<std::string>(), info);
    return info->profile;
}

namespace {

Task<> FillProfile(Handle<Routing::Route> profile) {
    String server = OpenServer().Address();
    auto levels = co_await New<Clients::CustomServerClient>(nullptr, server)->GetList(Core::ItemType::Level, {}, {}, {});
    std::vector<String> links;
    for (int i = 0; i < 2; ++i) {
        links.push_back(Core::Server::ServerItemDetails::GetDeepLink(Core::ItemType::Level, server, levels->items[i]->Name()));
    }
    co_await ServiceClient::EditFavorites(links, {});
    co_await ServiceClient::EditAboutMe("Plays at night, mostly the slow ones.\nMore at https://vantrel.example", {});
    profile->layout->Refresh();
}

const Page signedOut("server-user-new", [] {
    OpenServer();
    UserState::Logout();
    return Routes::Account();
});
const Page account("server-user-account", [] {
    SignIn();
    return Routes::Account();
});
const Page profile("server-user-profile", [] {
    auto user = SignIn();
    return Routes::Profile(user->name, user->handle);
}, FillProfile);
const Page other("server-user-other", [] {
    OpenServer();
    return Routes::Profile("Ben", "0043");
});
const Page name("server-user-name", [] { return Routes::EditName(SignIn()->name); });
const Page avatar("server-user-avatar", [] { return Routes::EditAvatar(SignIn()); });
const Page banner("server-user-banner", [] { return Routes::EditBanner(SignIn()->bannerType); },
    [](Handle<Routing::Route> editor) -> Task<> {
        co_await Content::ContentSystem::UpdateContent({.token = editor->token});  // banners belong to themes
        editor->layout->Refresh();
    });
const Page link("server-link", [] { return Routes::Link(); });

}  // namespace
}  // namespace Vantrel::Gallery
