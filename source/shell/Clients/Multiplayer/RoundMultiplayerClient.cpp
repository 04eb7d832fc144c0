#include "Clients/Multiplayer/RoundMultiplayerClient.h"

#include "Assets/Screen.h"
#include "Clients/ContentClient.h"
#include "I18n/Clients.h"
#include "Json/Json.h"
#include "Routing/Screens.h"
#include "UI/Popup/PopupExtensions.h"
#include "base/Frame.h"

namespace Vantrel::Clients::Multiplayer {

using Routing::Router, Routing::RoomTab, Web::WebSocket;

static const auto& Texts = I18n::Clients.Multiplayer;

RoundMultiplayerClient::RoundMultiplayerClient(Handle<CustomServerClient> server, RoomPlace place)
    : RoomReplica(place.userId, place.address, place.room, place.title), client(std::move(server)),
      levels(New<VilClient>(Core::ItemType::Level)), place_(std::move(place.place)), url_(place.url), session_(place.session) {
    Screen::NeverSleep(true);
    ContentClient::SetCacheEnabled(true);
}
RoundMultiplayerClient::~RoundMultiplayerClient() { End(); }

// ---- Entering and leaving ----

void RoundMultiplayerClient::Start(Action onExit) {
    tabs_ = New<Routing::MultiplayerTabs>();
    BuildWithin([this] {
        tabs_->news = news_;
        tabs_->highlights = MakeHighlights();
        Watch(CurrentRound(), [this](const std::optional<RoundData>& round) {
            if (!round && begunRound_) std::exchange(begunRound_, std::nullopt)->Cancel();
        });
    });
    for (size_t i = 0; i < tabs_->routers.size(); ++i) {
        auto makeScreen = [self = Handle(this), make = Routing::GetScreens().roomTabs[i]] { return make(self); };
        tabs_->routers[i] = New<Routing::MultiplayerRouter>(tabs_)->Push(makeScreen)->OnExit([self = Handle(this), i, onExit] {
            self->Leave();
            if (RoomTab(i) == RoomTab::Play) {
                self->End();
                onExit();
            }
            // The tabs and their routers hold each other. This cycle is broken when the last router has ended.
            bool isLast = std::ranges::all_of(self->tabs_->routers, [](auto& tab) { return tab->Routes().Get().IsEmpty(); });
            if (isLast) self->tabs_->routers = {};
        });
    }
    (*tabs_)[RoomTab::Play]->Activate();
    Spawn(StayConnected(stay_.Token()));
}

// The tabs close one by one. The player has left when the Play tab has closed.
void RoundMultiplayerClient::Leave() {
    for (auto& router : tabs_->routers) {
        if (router) router->RemoveAll();
    }
}

void RoundMultiplayerClient::End() {
    if (std::exchange(hasEnded_, true)) return;
    stay_.Cancel();
    socket_ = nullptr;
    OwnLifetime()->End();
    place_ = nullptr;
    Screen::NeverSleep(false);
    ContentClient::SetCacheEnabled(false);
}

// ---- The connection ----

// Shows a popup in the app's lifetime, since it may outlive the room.
template <class Show> static auto ShowBeyondRoom(const Handle<Router>& router, Show show, MakeText message) {
    Within app(&Lifetime::App());
    return show(router, std::move(message));
}

// A broken connection is reopened at once, but after longer and longer pauses if the new ones do not last either.
Task<> RoundMultiplayerClient::StayConnected(CancellationToken token) {
    constexpr double LongestPause = 30;
    MakeText closingMessage;
    try {
        for (double pause = 0; co_await TryConnect(token); pause = std::clamp(2 * pause, 1.0, LongestPause)) {
            double start = Frame::Time();
            state_.Set(MultiplayerClientState::Loading);
            AddChatMessage(SystemChatMessage{SystemChatMessage::Connected});
            if (!co_await FollowConnection(token)) {
                closingMessage = Texts.Disconnected;
                break;
            }
            if (Frame::Time() - start > LongestPause) pause = 0;
            co_await Frame::Delay(pause, token);
        }
    } catch (const std::exception&) {
        LogException(std::current_exception());
        closingMessage = Texts.Error;
    }
    auto router = co_await WaitForActiveRouter(token);  // not in the middle of a play
    if (closingMessage) Spawn(ShowBeyondRoom(router, [](auto shown, auto message) {
        return UI::Popup::ShowErrorCancel(shown, message);
    }, closingMessage));
    Leave();
}

// Returns false if the player gives up.
Task<bool> RoundMultiplayerClient::TryConnect(CancellationToken token) {
    while (true) {
        IgnoreUntilUpdate();
        std::exception_ptr failure;
        try {
            co_await OpenLine(token);
            co_return true;
        } catch (const std::exception&) {
            failure = std::current_exception();
        }
        auto isAsked = std::make_shared<bool>(false);  // stays false if no popup opens, since the player is switching tabs
        auto message = [=, self = Handle(this)] {
            *isAsked = true;
            return Texts.Connect.Error(self->Title());
        };
        auto ask = [token](auto shown, auto error) { return UI::Popup::ShowErrorRetry(shown, error, token); };
        bool wantsRetry = false;
        while (!*isAsked) wantsRetry = co_await ShowBeyondRoom(co_await WaitForActiveRouter(token), ask, message);
        token.ThrowIfCancelled();
        if (!wantsRetry) {
            LogException(failure);
            co_return false;
        }
        state_.Set(MultiplayerClientState::Reconnecting);
    }
}

// An attempt that begins while the server is unreachable retries at longer and longer intervals. So after 10 seconds, a new
// attempt replaces it.
Task<> RoundMultiplayerClient::OpenLine(CancellationToken token) {
    constexpr double Patience = 10;
    constexpr int MostAttempts = 12;
    for (int i = 0; i < MostAttempts; ++i) {
        socket_ = std::make_unique<WebSocket>(url_);
        socket_->SetHeader("Vantrel-Room-Session", session_);
        auto opening = socket_->Open(token);
        double end = Frame::Time() + Patience;
        co_await Frame::Until([=] { return opening.IsDone() || Frame::Time() >= end; }, token);
        if (opening.IsDone()) co_return co_await opening;
    }
    throw Error("The room's server does not answer");
}

// Returns whether all messages have been taken. After 20 ms, the rest waits for the next frame, so that no server can block
// the program.
bool RoundMultiplayerClient::ReceiveMessages() {
    using Clock = std::chrono::steady_clock;
    for (auto end = Clock::now() + std::chrono::milliseconds(20); Clock::now() < end;) {
        auto text = socket_->TakeText();
        if (!text) return true;
        if (!isSuspended_) Receive(*text);
    }
    return false;
}

// Returns true if the connection has broken, and false if the server has closed it.
Task<bool> RoundMultiplayerClient::FollowConnection(CancellationToken token) {
    using State = MultiplayerClientState;
    while (true) {
        auto socketState = socket_->GetState();
        if (ReceiveMessages() && !isSuspended_ && socketState != WebSocket::State::Open) {
            if (socketState == WebSocket::State::Unreadable) throw Error("The room's server has sent what cannot be read");
            bool isLost = socketState == WebSocket::State::Lost;
            state_.Set(isLost ? State::Reconnecting : State::Disconnected);
            co_return isLost;
        }
        state_.Set(isSuspended_ ? State::Suspended : HasUpdate() ? State::Connected : State::Loading);
        co_await Frame::Next(token);
    }
}

Task<Handle<Router>> RoundMultiplayerClient::WaitForActiveRouter(CancellationToken token) {
    while (true) {
        for (auto& router : tabs_->routers) {
            if (router && router->IsActive() && !router->IsInTransition()) co_return router;
        }
        co_await Frame::Next(token);
    }
}

// ---- A round's play ----

std::optional<CancellationToken> RoundMultiplayerClient::TryBegin() {
    auto* ownStatus = userStatuses_.Actual()->Find(userId);
    if (begunRound_ || !CurrentRound().Value() || !ownStatus || *ownStatus != UserStatus::Ready) return std::nullopt;
    return begunRound_.emplace().Token();
}

static Task<> WaitForTransitions(Routing::PerTab<Handle<Router>> routers) {
    while (std::ranges::any_of(routers, [](auto& router) { return router->IsInTransition(); })) {
        for (auto& router : routers) co_await router->CurrentTransition();
        co_await Frame::Next();
    }
}

Task<bool> RoundMultiplayerClient::TryFocus() {
    if (!tabs_ || !tabs_->routers[0]) co_return false;
    auto routers = tabs_->routers;
    co_await WaitForTransitions(routers);
    if (std::ranges::none_of(routers, [](auto& router) { return router->IsActive(); })) co_return false;
    co_await Focus(routers[0]);
    co_return true;
}

Task<> RoundMultiplayerClient::Open(RoomTab tab) {
    auto router = (*tabs_)[tab];
    if (!router) co_return;  // the player has left
    co_await Focus(router);
    router->BackToHome();
}

Task<> RoundMultiplayerClient::Focus(Handle<Router> tab) {
    auto routers = tabs_->routers;
    co_await WaitForTransitions(routers);
    for (auto& router : routers) {
        if (router != tab && router->IsActive()) router->Deactivate();
    }
    co_await WaitForTransitions(routers);
    if (!tab->IsActive()) tab->Activate();
}

void RoundMultiplayerClient::Suspend() {
    isSuspended_ = true;
    IgnoreUntilUpdate();
}

void RoundMultiplayerClient::Send(const Shared<Command>& command) {
    if (socket_) socket_->Send(Json::Serialize(command));
}
void RoundMultiplayerClient::SendChoice(const Shared<Command>& command, std::function<bool()> isWanted) {
    if (IsOpen() && HasUpdate()) Send(command);
    else Spawn(SendOnceMended(command, std::move(isWanted), stay_.Token()));
}
Task<> RoundMultiplayerClient::SendOnceMended(Shared<Command> command, std::function<bool()> isWanted, CancellationToken token) {
    co_await Frame::Until([this] { return IsOpen() && HasUpdate(); }, token);
    if (isWanted()) Send(command);
}
// Sends the command again if the connection breaks before the server has answered with the whole room.
Task<> RoundMultiplayerClient::SendUntilUpdate(Shared<Command> command, CancellationToken token) {
    do {
        if (!IsOpen()) co_await Frame::Until([this] { return IsOpen(); }, token);
        Send(command);
        co_await Frame::Until([this] { return HasUpdate() || !IsOpen(); }, token);
    } while (!HasUpdate());
}

}  // namespace Vantrel::Clients::Multiplayer
