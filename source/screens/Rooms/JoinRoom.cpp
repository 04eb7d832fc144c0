#include "Account/Account.h"
#include "Assets/Assets.h"
#include "Clients/Multiplayer/RoundMultiplayerClient.h"
#include "Core/ServerAddress.h"
#include "Details/Details.h"
#include "Internationalization/TextKeys.h"
#include "Lifecycle/LifecycleSystem.h"
#include "Rooms/Rooms.h"
#include "Rooms/TabScreen.h"
#include "Routing/Layout.h"
#include "Routing/Screens.h"
#include "Routing/Steps.h"
#include "UI/Popup/PopupExtensions.h"
#include "base/Frame.h"

namespace Vantrel::Routes {

using Clients::Multiplayer::RoundMultiplayerClient;
namespace LifecycleSystem = Lifecycle::LifecycleSystem;

namespace {

// Joins a room, whose screens replace the others until the player leaves it. This screen stays until then: it may be the
// only one of its router, and a router without screens ends.
struct JoinRoomRoute : Routing::StepRoute<> {
    const RoomTarget room;
    bool isAgreed = false, hasEntered = false;
    explicit JoinRoomRoute(RoomTarget target) : room(std::move(target)) {}

    Handle<Draw::Texture> MenuIcon() override { return Assets::Plus; }
    String DefaultMenuTitle() override { return I18n::TextValue(room.title); }

    Task<Routing::RouteContent> Setup() override {
        SetMenuTitle(I18n::Text(room.title));
        WatchLinks();
        Web::RequestConfig config = MakeConfig();
        // Joining tells the server who the player is. A link may come from anybody, so ask first.
        if (room.isInvitation && !co_await AskForIdentity(room.server->address, config)) throw Cancelled{};
        isAgreed = true;
        auto place = co_await Load([=, this] {
            return room.server->JoinRoom(room.name, room.title, room.key, room.options, config);
        });
        token.ThrowIfCancelled();
        // The player has gone back meanwhile, so that this screen is closing, or is playing a level by now.
        if (router->IsRemoving(id) || !router->HasScreen()) throw Cancelled{};
        hasEntered = true;
        auto client = New<RoundMultiplayerClient>(room.server, std::move(place));
        router->Deactivate();
        co_await router->CurrentTransition();
        co_await UI::Popup::CancelAll();  // popups that a screen below has opened meanwhile
        client->Start([router = router, done = onNext] {
            router->Activate();
            done();
        });
        co_return Widgets(std::vector<Handle<UI::Widget>>());
    }

    // Handles links to rooms that arrive meanwhile. An invitation is easily opened twice, so one to the same room is
    // dropped, even shortly after the player has left the room; but if a popup offers a retry, it retries. One to another
    // room closes this screen, unless the player has already entered.
    void HandleLink(const Handle<DeepLink::IDeepLinkHandler>& link) {
        auto item = link.As<DeepLink::ItemDetailsDeepLinkHandler>();
        if (!item || item->itemType != ItemType::Room) return;
        bool isSame = item->name == room.name && Core::IsSameServer(item->address, room.server->address);
        if (isSame) LifecycleSystem::ClearDeepLink();
        if (hasEntered || !router->IsActive()) return;
        if (!isSame) router->Remove(id);
        else if (isAgreed && LifecycleSystem::IsBackKeyCaptured()) layout->Refresh();
    }
    void OnClosed() override {
        if (hasEntered) Spawn(HandleLateLinks());
    }
    Task<> HandleLateLinks() {
        constexpr double Patience = 2;  // seconds; opening the link again on purpose takes longer
        RenewLifetime();
        BuildWithin([this] { WatchLinks(); });
        co_await Frame::Delay(Patience);
        OwnLifetime()->End();
    }
    void WatchLinks() {
        WatchAndTrigger(LifecycleSystem::PendingLink(), [this](const auto& link) { HandleLink(link); });
    }
};

}  // namespace

void ConnectRooms() {
    Routing::GetScreens().roomTabs = {PlayTab, ChatTab, SuggestionsTab, ScoreboardTab, PlayersTab};
    GetDestinations().joinRoom = [](RoomTarget room) { return New<JoinRoomRoute>(std::move(room)); };
}

}  // namespace Vantrel::Routes
