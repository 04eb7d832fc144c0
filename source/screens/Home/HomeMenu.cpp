#include "Account/Account.h"
#include "Ads/AdSystem.h"
#include "AppData/UserState.h"
#include "Assets/Assets.h"
#include "Browsing/Browsing.h"
#include "Canvas/CanvasSystem.h"
#include "Clients/ServiceClient.h"
#include "Core/Product.h"
#include "Home/Home.h"
#include "I18n/Common.h"
#include "I18n/Routes.h"
#include "Links/Links.h"
#include "Servers/Servers.h"
#include "Settings/SettingsPage.h"
#include "Theme/ContentSystem.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/Containers.h"
#include "UI/Popup/PopupExtensions.h"
#include "loop/Window.h"

namespace Vantrel::Routes {
namespace {

using namespace UI::Common;

// The latest known version of the program, so that the user is told of each only once after a start.
std::optional<SemVer> lastVersion;

struct HomeRoute final : Routing::Route {
    Handle<Draw::Texture> MenuIcon() override { return Assets::VantrelLeft; }
    Dep<String> MenuTitle() override { return I18n::Routes.Home.Title; }
    Dep<String> HeaderTitle() override { return String(); }

    Task<Routing::RouteContent> Setup() override {
        OnMounted([this] {
            Update();
            return PrepareAds();
        });
        OnReactivated([this] { Update(); });

        constexpr float ButtonHeight = 220;
        const auto& texts = I18n::Routes.Home;
        auto height = [] {
            return Computed(Canvas::CanvasSystem::Size(), [](Vector2 size) { return size.y - ButtonHeight; });
        };
        co_return Widgets({
            New<Container>()->FullWidth()->Children({
                New<SizeContainer>()->GetHeight(height),
                New<Grd>()->CellHeight(ButtonHeight)->Gap(60)->Children({
                    New<LargeBtn>()->Icon(Assets::Play)->Title(texts.Play)->OnClick([this] { Play(); }),
                    OpenOnClick(Account, New<AccountBtn>()->Title(texts.Account)),
                    OpenOnClick(Link, New<LargeBtn>()->Icon(Assets::Link)->Title(texts.Link)),
                    OpenOnClick(About, New<LargeBtn>()->Icon(Assets::Heart)->Title(texts.About)),
                    OpenOnClick(SettingsPage, New<LargeBtn>()->Icon(Assets::Settings)->Title(texts.Settings)),
                }),
            }),
        });
    }

    Handle<UI::Widget> OpenOnClick(Handle<Routing::Route> (*makeRoute)(), auto button) {
        return button->OnClick([this, makeRoute] { router->Push(makeRoute); });
    }

    static Task<> PrepareAds() {
        co_await Ads::AdSystem::ShowConsentForm();
        Ads::AdSystem::Load();
    }

    void Play() {
        Routing::StepResult<Source> chosen;
        Routing::StepChain(router)
            .Step([] { return SelectSource(Sources::All, Assets::Play, I18n::Routes.Selects.ToPlay); }, chosen)
            .Complete([router = router, chosen] {
                router->Push([source = chosen.Value()] { return ServerHome(source); });
            });
    }

    void Update() {
        Spawn(CheckVersion());
        if (!AppData::UserState::Token().Value().IsNull()) Spawn(Clients::ServiceClient::GetUserInfo({.token = token}));
    }

    Task<> CheckVersion() {
        co_await Content::ContentSystem::CheckVersion(token);
        auto latest = Content::ContentSystem::Version().Value();
        if (!latest || latest == lastVersion || !router->HasScreen()) co_return;
        lastVersion = latest;
        if (*latest <= SemVer::ParseOrZeros(Product::Current().version)) co_return;

        const auto& texts = I18n::Routes.Home.UpdateAvailable;
        auto message = [=] { return texts.Description(latest->ToString()); };
        int answer = co_await UI::Popup::ShowInfo(router, texts.Title, message, {
            New<ImgLblBtn>()->Icon(Assets::XMark.Get())->Title(I18n::Common.Cancel)->Type(BtnType::Warning),
            New<ImgLblBtn>()->Icon(Assets::Open.Get())->Title(texts.Open),
        });
        if (answer == 1) Loop::OpenOutside(Product::Current().website.ToStd());
    }
};

}  // namespace

Handle<Routing::Route> Home() { return New<HomeRoute>(); }

}  // namespace Vantrel::Routes
