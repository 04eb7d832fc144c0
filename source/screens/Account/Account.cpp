#include "Account/Account.h"

#include "AppData/UserState.h"
#include "Assets/Assets.h"
#include "Clients/ServiceClient.h"
#include "I18n/Routes.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Stacks.h"
#include "UI/Common/Texts.h"

namespace Vantrel::Routes {
namespace {

using namespace UI::Common;
namespace ServiceClient = Clients::ServiceClient;
namespace UserState = AppData::UserState;

struct AccountRoute final : Routing::Route {
    Handle<Draw::Texture> MenuIcon() override { return Assets::AvatarPlayer; }
    Dep<String> MenuTitle() override { return I18n::Routes.Account.Title; }

    Task<Routing::RouteContent> Setup() override {
        OnMounted([this] {
            if (!UserState::Token().Value().IsNull()) Spawn(ServiceClient::GetUserInfo({.token = token, .router = router}));
        });
        // Depends on the name and handle alone, so that the buttons are not rebuilt whenever the service sends the profile
        // again: a press at that moment would be lost.
        using ServiceClient::UserProfile;
        auto name = Computed(UserState::Profile(), [](const UserProfile& user) { return user ? user->name : String(); });
        auto handle = Computed(UserState::Profile(), [](const UserProfile& user) { return user ? user->handle : String(); });
        auto account = Computed({name, handle}, [=, this] {
            return handle.Get().IsNull() ? MakeSignIn() : MakeAccount(name.Get(), handle.Get());
        });
        co_return Sections({{Assets::AvatarPlayer.Get(), I18n::Routes.Account.MyAccount.Title, {
            New<Rows>()->PreferredHeight()->Gap(20)->ChildrenReactive(account),
        }}});
    }

    static UI::Widgets MakeSignIn() {
        const auto& texts = I18n::Routes.Account.MyAccount.Login;
        return {
            MakeButton(Assets::Apple, texts.Apple, IgnoreDoubleTap(ServiceClient::StartAppleLogin))->Width(480),
            MakeButton(Assets::Google, texts.Google, IgnoreDoubleTap(ServiceClient::StartGoogleLogin))->Width(480),
            MakeButton(Assets::Wechat, texts.Wechat, IgnoreDoubleTap(ServiceClient::StartWechatLogin))->Width(480),
        };
    }

    UI::Widgets MakeAccount(const String& name, const String& handle) {
        const auto& texts = I18n::Routes.Account.MyAccount;
        return {New<Rows>()->PreferredHeight()->Gap(60)->Children({
            New<Rows>()->PreferredHeight()->Gap(10)->Children({
                New<Lbl>()->Text(name)->Height(60)->FontSize(48)->FontStyle(Text::FontStyle::Bold),
                New<Lbl>()->Text(Join("#", handle))->Height(40),
            }),
            New<Grd>()->Children({
                MakeButton(Assets::AvatarPlayer, texts.Profile, [=, this] {
                    OpenProfile(router, name, handle);
                }),
                MakeButton(Assets::Logout, texts.Logout, [this] { return Run(ServiceClient::Logout); }),
                MakeButton(Assets::Delete, texts.Delete.Title, [this] { return Delete(); }),
            }),
        })};
    }

    Task<> Run(Task<> (*call)(Web::RequestConfig config)) {
        return Load([=, this] { return call(MakeConfig()); });
    }

    // Another user may sign in while the question is open; then nothing is deleted.
    Task<> Delete() {
        auto user = UserState::Profile().Value();
        if (!user) co_return;
        auto question = [user] { return I18n::Routes.Account.MyAccount.Delete.Confirmation.Description(user->FullName()); };
        bool isWanted = co_await router->ShowConfirmation(question, token);
        auto now = UserState::Profile().Value();
        if (isWanted && now && now->id == user->id) co_await Run(ServiceClient::Delete);
    }
};

}  // namespace

Handle<Routing::Route> Account() { return New<AccountRoute>(); }

}  // namespace Vantrel::Routes
