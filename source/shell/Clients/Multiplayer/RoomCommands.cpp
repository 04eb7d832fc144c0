// What the player changes in a room: each change is shown first, and then requested from the server.
#include "Clients/Multiplayer/RoomValues.h"
#include "Clients/Multiplayer/RoundMultiplayerClient.h"

namespace Vantrel::Clients::Multiplayer {

// Shows the value until the change expires, whatever the server says meanwhile.
template <class T> static auto Always(T value) {
    return [value](const T&) { return std::optional(value); };
}
template <class T> static auto UnlessThere(T value) {
    return [value](const T& now) { return now == value ? std::nullopt : std::optional(value); };
}

void RoundMultiplayerClient::SendStatus(RoomStatus from, RoomStatus to) {
    status_.Expect([=](RoomStatus now) { return now == from ? std::optional(to) : std::nullopt; });
    Send(UpdateStatusCommand({.status = to}));
}

// Conditions for choices that wait for a new connection: by then, another member may be the lead or the master.
std::function<bool()> RoundMultiplayerClient::WhileLeadChooses() const {
    return [this] { return status_.Actual() == RoomStatus::Selecting && IsOwn(lead_.Actual()); };
}
std::function<bool()> RoundMultiplayerClient::WhileMaster(const Profile& member) const {
    return [=, this] { return IsOwn(master_.Actual()) && (!member || FindUser(member->id)); };
}

void RoundMultiplayerClient::ExpectUserStatus(std::vector<UserStatus> from, UserStatus to) {
    userStatuses_.Expect([=, id = userId](const SharedMap<String, UserStatus>& statuses) {
        using Changed = std::optional<SharedMap<String, UserStatus>>;
        auto* ownStatus = statuses->Find(id);
        return ownStatus && std::ranges::find(from, *ownStatus) != from.end() ? Changed(With(statuses, id, to)) : Changed();
    });
}
void RoundMultiplayerClient::SendUserStatus(std::vector<UserStatus> from, UserStatus to) {
    ExpectUserStatus(std::move(from), to);
    Send(UpdateUserStatusCommand({.status = to}));
}
// The other members wait for this, so it is sent even after a lost connection, as long as the round goes on.
void RoundMultiplayerClient::SendUserCancelPlaying() {
    ExpectUserStatus({UserStatus::Playing}, UserStatus::Waiting);
    SendChoice(UpdateUserStatusCommand({.status = UserStatus::Waiting}), [this, round = CurrentRound().Value()] {
        return round && CurrentRound().Get() == round;
    });
}

void RoundMultiplayerClient::SendStartGameplay(const String& state, Shared<Core::LevelItem> level) {
    Send(StartGameplayCommand({.state = state, .level = level}));
}
void RoundMultiplayerClient::SendFinishGameplay(const String& state, Shared<GameplayResult> result) {
    Spawn(SendUntilUpdate(FinishGameplayCommand({.state = state, .result = result}), stay_.Token()));
}

void RoundMultiplayerClient::SendUpdateLevel(Shared<Vil> level) {
    level_.Expect(Always(level));
    SendChoice(UpdateLevelCommand({.level = level}), WhileLeadChooses());
}
void RoundMultiplayerClient::SendUpdateLevelOption(int32_t index, float value) {
    levelOptions_.Expect([=](const SharedMap<int32_t, float>& options) {
        using Changed = std::optional<SharedMap<int32_t, float>>;
        auto* now = options->Find(index);
        return now && *now == value ? Changed() : Changed(With(options, index, value));
    });
    SendChoice(UpdateLevelOptionCommand({.levelOption = LevelOptionEntry{index, value}}), WhileLeadChooses());
}
void RoundMultiplayerClient::SendUpdateAutoExit(AutoExit autoExit) {
    autoExit_.Expect(UnlessThere(autoExit));
    SendChoice(UpdateAutoExitCommand({.autoExit = autoExit}), WhileLeadChooses());
}

void RoundMultiplayerClient::SendUpdateMaster(Profile master) {
    master_.Expect(Always(master));
    SendChoice(UpdateMasterCommand({.master = master->id}), WhileMaster(master));
}
void RoundMultiplayerClient::SendUpdateLead(Profile lead) {
    lead_.Expect(Always(lead));
    SendChoice(UpdateLeadCommand({.lead = lead->id}), WhileMaster(lead));
}
void RoundMultiplayerClient::SendUpdateOptionValues(const Core::Server::ServerFormData& data) {
    optionValues_.Expect(Always(MakeMap(data.values)));
    SendChoice(UpdateOptionValuesCommand({.optionValues = data.SerializedValues()}), WhileMaster());
}
void RoundMultiplayerClient::SendRemoveUser(Profile profile) {
    users_.Expect([=](const Array<Member>& users) {
        auto place = std::ranges::find(users, profile, &Member::profile);
        return place == users.end() ? std::nullopt
                                    : std::optional(Extensions::Remove(users, static_cast<int>(place - users.begin())));
    });
    SendChoice(RemoveUserCommand({.userId = profile->id}), WhileMaster(profile));
}
// The player is told that the report has been made, so a broken connection may only delay it.
void RoundMultiplayerClient::SendReportUser(const String& id, const Core::Server::ServerFormData& data) {
    Spawn(SendUntilUpdate(ReportUserCommand({.userId = id, .optionValues = data.SerializedValues()}), stay_.Token()));
}

// The player's own line is shown until a message with the same nonce arrives, normally the server's copy of it.
void RoundMultiplayerClient::SendAddChatMessage(Shared<ChatMessage> message) {
    int32_t nonce = ++nonce_;
    if (auto* sender = FindUser(message->userId)) {
        Announce(UserChatMessage{nonce, sender->profile, message});
        chatMessages_.Expect([=, profile = sender->profile](const Array<ChatLine>& log) {
            bool hasArrived = std::ranges::any_of(log, [&](const ChatLine& line) {
                auto *fromUser = std::get_if<UserChatMessage>(&line);
                auto *fromRoom = std::get_if<RoomChatMessage>(&line);
                return (fromUser && fromUser->nonce == nonce) || (fromRoom && fromRoom->nonce == nonce);
            });
            return hasArrived ? std::nullopt : std::optional(WithLine(UserChatMessage{nonce, profile, message}, log));
        });
    }
    SendChoice(AddChatMessageCommand({.nonce = nonce, .message = message}), [] { return true; });
}

void RoundMultiplayerClient::SendUpdateIsSuggestionsLocked(bool isLocked) {
    isSuggestionsLocked_.Expect(UnlessThere(isLocked));
    Send(UpdateIsSuggestionsLockedCommand({.isSuggestionsLocked = isLocked}));
}
void RoundMultiplayerClient::SendAddSuggestion(Shared<Vil> level) {
    Shared added = Suggestion{userId, level};
    suggestions_.Expect([=](const Array<Shared<Suggestion>>& now) {
        return IndexOf(now, added) >= 0 ? std::nullopt : std::optional(Extensions::Push(now, added));
    });
    SendChoice(AddSuggestionCommand({.level = level}), [=, this] { return IndexOf(suggestions_.Actual(), added) < 0; });
}
void RoundMultiplayerClient::SendRemoveSuggestion(Shared<Suggestion> suggestion) {
    suggestions_.Expect([=](const Array<Shared<Suggestion>>& now) {
        int index = IndexOf(now, suggestion);
        return index < 0 ? std::nullopt : std::optional(Extensions::Remove(now, index));
    });
    Send(RemoveSuggestionCommand({.suggestion = suggestion}));
}
void RoundMultiplayerClient::SendSwapSuggestions(Shared<Suggestion> first, Shared<Suggestion> second) {
    suggestions_.Expect([=](const Array<Shared<Suggestion>>& now) {
        int a = IndexOf(now, first), b = IndexOf(now, second);
        return a >= 0 && a < b ? std::optional(Extensions::Swap(now, a, b)) : std::nullopt;
    });
    Send(SwapSuggestionsCommand({.suggestionA = first, .suggestionB = second}));
}
void RoundMultiplayerClient::SendClearSuggestions() {
    suggestions_.Expect([](const Array<Shared<Suggestion>>& now) {
        return now.IsEmpty() ? std::nullopt : std::optional(Empty<Shared<Suggestion>>());
    });
    Send(ClearSuggestionsCommand());
}
void RoundMultiplayerClient::SendResetScoreboard() { SendChoice(ResetScoreboardCommand(), WhileMaster()); }

}  // namespace Vantrel::Clients::Multiplayer
