// The player's stay in a room: the connection to its server, what is known of the room (RoomReplica.h), and the five tabs on
// which it is shown. It reconnects when the connection breaks, and leaves when the server closes it.
//
//     auto client = New<RoundMultiplayerClient>(server, std::move(place));
//     client->Start([router] { router->Activate(); });                     // back to the screens before the room
//
// The table in Routing/Screens.h has the screens of the tabs. They watch the values and change the room with the Send
// methods: each change shows at once, and the server confirms it or not. The server decides who may do what; screens only
// offer what makes sense:
//
//     New<LblBtn>()->Enabled(Computed(client->Lead(), [=](const Profile& lead) { return client->IsOwn(lead); }))
//         ->OnClick([=] { client->SendConfirmLevel(); })
//
// Screens, popups and plays may hold the client as long as they like. Once the player has left, it does nothing any more.
#pragma once
#include "Clients/CustomServerClient.h"
#include "Clients/Multiplayer/RoomReplica.h"
#include "Clients/VilClient.h"
#include "Core/Server/Multiplayer/Commands.h"
#include "Routing/MultiplayerRouter.h"
#include "web/WebSocket.h"

namespace Vantrel::Clients::Multiplayer {

enum class MultiplayerClientState {
    Connecting,
    Loading,    // connected, but the room's data has not arrived yet
    Connected,
    Suspended,  // during a play
    Reconnecting,
    Disconnected,
};

I18n::PlainText GetText(QuickChatMessageType phrase);

class RoundMultiplayerClient : public RoomReplica {
public:
    RoundMultiplayerClient(Handle<CustomServerClient> server, RoomPlace place);
    ~RoundMultiplayerClient() override;

    const Handle<CustomServerClient> client;
    const Handle<VilClient> levels;  // fetches details of the levels that the room names

    // Opens the tabs and the connection. When the player has left, the action runs.
    void Start(Action onExit);
    void Leave();
    const Dep<MultiplayerClientState>& State() const { return state_; }

    // The message in words. For a new level this is a general text; the chat shows the level itself.
    Dep<String> GetText(const SystemChatMessage& message) const;

    // Brings the first screen of a tab to the front.
    Task<> Open(Routing::RoomTab tab);

    // ---- A round's play ----

    // Begins this player's play of the current round, if the server has confirmed that the player is ready. Returns the
    // play's token, which is cancelled when the round is over. This succeeds only once per round, even if the screen that
    // calls it is refreshed.
    std::optional<CancellationToken> TryBegin();
    // Brings the Play tab to the front. Returns false if none of the tabs is on the screen.
    Task<bool> TryFocus();
    // Messages of the room are dropped until Resume. Afterwards, the server sends the whole room again.
    void Suspend();
    void Resume() { isSuspended_ = false; }

    // ---- What the player does ----

    void SendConfirmLevel() { SendStatus(RoomStatus::Selecting, RoomStatus::Preparing); }
    void SendCancelPreparation() { SendStatus(RoomStatus::Preparing, RoomStatus::Selecting); }
    void SendStartPlaying() { SendStatus(RoomStatus::Preparing, RoomStatus::Playing); }
    void SendFinishPlaying() { SendStatus(RoomStatus::Playing, RoomStatus::Selecting); }

    void SendUserReady() { SendUserStatus({UserStatus::Waiting}, UserStatus::Ready); }
    void SendUserSkip() { SendUserStatus({UserStatus::Waiting}, UserStatus::Skipped); }
    void SendUserCancelReadyOrSkipped() { SendUserStatus({UserStatus::Ready, UserStatus::Skipped}, UserStatus::Waiting); }
    void SendUserCancelPlaying();
    // `state` is that of the round. The connection may have broken during the play, so the result waits for a new one.
    void SendStartGameplay(const String& state, Shared<Core::LevelItem> level);
    void SendFinishGameplay(const String& state, Shared<GameplayResult> result);

    void SendUpdateLevel(Shared<Vil> level);
    void SendUpdateLevelOption(int32_t index, float value);
    void SendUpdateAutoExit(AutoExit autoExit);

    void SendUpdateMaster(Profile master);
    void SendUpdateLead(Profile lead);
    void SendUpdateOptionValues(const Core::Server::ServerFormData& data);
    void SendRemoveUser(Profile profile);
    void SendReportUser(const String& userId, const Core::Server::ServerFormData& data);

    void SendAddChatMessage(Shared<ChatMessage> message);  // with the player's own id as the sender

    void SendUpdateIsSuggestionsLocked(bool isLocked);
    void SendAddSuggestion(Shared<Vil> level);
    void SendRemoveSuggestion(Shared<Suggestion> suggestion);
    void SendSwapSuggestions(Shared<Suggestion> a, Shared<Suggestion> b);  // a must be listed before b
    void SendClearSuggestions();
    void SendResetScoreboard();

private:
    void Send(const Shared<Command>& command);  // lost while there is no connection
    // For what the player has chosen: without a connection, it waits for a new one, and is sent if it is still wanted then.
    void SendChoice(const Shared<Command>& command, std::function<bool()> isWanted);
    Task<> SendOnceMended(Shared<Command> command, std::function<bool()> isWanted, CancellationToken token);
    Task<> SendUntilUpdate(Shared<Command> command, CancellationToken token);
    void SendStatus(RoomStatus from, RoomStatus to);
    void SendUserStatus(std::vector<UserStatus> from, UserStatus to);
    void ExpectUserStatus(std::vector<UserStatus> from, UserStatus to);
    bool IsOpen() const { return socket_ && socket_->GetState() == Web::WebSocket::State::Open; }
    std::function<bool()> WhileLeadChooses() const;
    std::function<bool()> WhileMaster(const Profile& member = nullptr) const;  // and while that member is there

    Task<> StayConnected(CancellationToken token);
    Task<bool> TryConnect(CancellationToken token);
    Task<> OpenLine(CancellationToken token);
    Task<bool> FollowConnection(CancellationToken token);
    bool ReceiveMessages();
    Task<Handle<Routing::Router>> WaitForActiveRouter(CancellationToken token);
    Task<> Focus(Handle<Routing::Router> tab);
    void End();

    // RoomNews.cpp
    void AddChatMessage(ChatLine line) override;
    void Announce(const ChatLine& line);
    String GetNews(const ChatLine& line) const;
    Routing::PerTab<Dep<float>> MakeHighlights();
    bool IsAwaited() const;

    decltype(RoomPlace::place) place_;
    const String url_, session_;
    Ref<MultiplayerClientState> state_{MultiplayerClientState::Connecting};
    Ref<Routing::News> news_{Routing::News()};
    Handle<Routing::MultiplayerTabs> tabs_;
    CancellationSource stay_;
    std::unique_ptr<Web::WebSocket> socket_;
    bool isSuspended_ = false, hasEnded_ = false;
    int32_t nonce_ = 0;
    std::optional<CancellationSource> begunRound_;
};

}  // namespace Vantrel::Clients::Multiplayer
