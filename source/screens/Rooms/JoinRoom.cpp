#include "Assets/Assets.h"
#include "Clients/Multiplayer/RoundMultiplayerClient.h"
#include "Details/Details.h"
#include "Internationalization/TextKeys.h"
#include "Rooms/Rooms.h"
#include "Rooms/TabScreen.h"
#include "Routing/Screens.h"
#include "Routing/Steps.h"

namespace Vantrel::Routes {

using Clients::Multiplayer::RoundMultiplayerClient;

namespace {

// The room takes the place of the other screens. They come back when the player has left it, and only then this one is done:
// it may be the last, and a router without any screen ends.
struct JoinRoomRoute : Routing::StepRoute<> {
    const RoomTarget room;
    explicit JoinRoomRoute(RoomTarget target) : room(std::move(target)) {}

    Handle<Draw::Texture> MenuIcon() override { return Assets::Plus; }
    String DefaultMenuTitle() override { return I18n::TextValue(room.title); }

    Task<Routing::RouteContent> Setup() override {
        SetMenuTitle(I18n::Text(room.title));
        auto place = co_await Load([this] {
            return room.server->JoinRoom(room.name, room.title, room.key, room.options,
                {.loading = loading, .token = token, .router = router});
        });
        token.ThrowIfCancelled();
        if (router->IsRemoving(id)) throw Cancelled{};  // the player has turned back, and the screen is on its way out
        auto client = New<RoundMultiplayerClient>(room.server, std::move(place));
        router->Deactivate();
        co_await router->CurrentTransition();
        client->Start([router = router, done = onNext] {
            router->Activate();
            done();
        });
        co_return Widgets(std::vector<Handle<UI::Widget>>());
    }
};

}  // namespace

void ConnectRooms() {
    Routing::GetScreens().roomTabs = {PlayTab, ChatTab, SuggestionsTab, ScoreboardTab, PlayersTab};
    GetDestinations().joinRoom = [](RoomTarget room) { return New<JoinRoomRoute>(std::move(room)); };
}

}  // namespace Vantrel::Routes
