// What the player does in a room: first it shows, then the server is asked.
#include "Clients/Multiplayer/RoomValues.h"
#include "Clients/Multiplayer/RoundMultiplayerClient.h"

namespace Vantrel::Clients::Multiplayer {

// Whatever the server says meanwhile.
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

void RoundMultiplayerClient::SendUserStatus(std::vector<UserStatus> from, UserStatus to) {
    userStatuses_.Expect([=, id = userId](const SharedMap<String, UserStatus>& statuses) {
        using Changed = std::optional<SharedMap<String, UserStatus>>;
        auto* own = statuses->Find(id);
        return own && std::ranges::find(from, *own) != from.end() ? Changed(With(statuses, id, to)) : Changed();
    });
    Send(UpdateUserStatusCommand({.status = to}));
}

void RoundMultiplayerClient::SendStartGameplay(const String& state, Shared<Core::LevelItem> level) {
    Send(StartGameplayCommand({.state = state, .level = level}));
}
void RoundMultiplayerClient::SendFinishGameplay(const String& state, Shared<GameplayResult> result) {
    Spawn(SendUntilUpdate(FinishGameplayCommand({.state = state, .result = result}), stay_.Token()));
}

void RoundMultiplayerClient::SendUpdateLevel(Shared<Vil> level) {
    level_.Expect(Always(level));
    Send(UpdateLevelCommand({.level = level}));
}
void RoundMultiplayerClient::SendUpdateLevelOption(int32_t index, float value) {
    levelOptions_.Expect([=](const SharedMap<int32_t, float>& options) {
        using Changed = std::optional<SharedMap<int32_t, float>>;
        auto* now = options->Find(index);
        return now && *now == value ? Changed() : Changed(With(options, index, value));
    });
    Send(UpdateLevelOptionCommand({.levelOption = LevelOptionEntry{index, value}}));
}
void RoundMultiplayerClient::SendUpdateAutoExit(AutoExit autoExit) {
    autoExit_.Expect(UnlessThere(autoExit));
    Send(UpdateAutoExitCommand({.autoExit = autoExit}));
}

void RoundMultiplayerClient::SendUpdateMaster(Profile master) {
    master_.Expect(Always(master));
    Send(UpdateMasterCommand({.master = master->id}));
}
void RoundMultiplayerClient::SendUpdateLead(Profile lead) {
    lead_.Expect(Always(lead));
    Send(UpdateLeadCommand({.lead = lead->id}));
}
void RoundMultiplayerClient::SendUpdateOptionValues(const Core::Server::ServerFormData& data) {
    optionValues_.Expect(Always(MakeMap(data.values)));
    Send(UpdateOptionValuesCommand({.optionValues = data.SerializedValues()}));
}
void RoundMultiplayerClient::SendRemoveUser(Profile profile) {
    users_.Expect([=](const Array<Member>& users) {
        auto place = std::ranges::find(users, profile, &Member::profile);
        return place == users.end() ? std::nullopt
                                    : std::optional(Extensions::Remove(users, static_cast<int>(place - users.begin())));
    });
    Send(RemoveUserCommand({.userId = profile->id}));
}
// The player is told that it has been reported, so a broken line only delays it.
void RoundMultiplayerClient::SendReportUser(const String& id, const Core::Server::ServerFormData& data) {
    Spawn(SendUntilUpdate(ReportUserCommand({.userId = id, .optionValues = data.SerializedValues()}), stay_.Token()));
}

// The line goes when one with its number has come: the server's own copy, as a rule.
void RoundMultiplayerClient::SendAddChatMessage(Shared<ChatMessage> message) {
    int32_t nonce = ++nonce_;
    if (auto* sender = FindUser(message->userId)) {
        chatMessages_.Expect([=, profile = sender->profile](const Array<ChatLine>& log) {
            bool hasCome = std::ranges::any_of(log, [&](const ChatLine& line) {
                auto *said = std::get_if<UserChatMessage>(&line);
                auto *told = std::get_if<RoomChatMessage>(&line);
                return (said && said->nonce == nonce) || (told && told->nonce == nonce);
            });
            return hasCome ? std::nullopt : std::optional(Put(UserChatMessage{nonce, profile, message}, log));
        });
    }
    Send(AddChatMessageCommand({.nonce = nonce, .message = message}));
}

void RoundMultiplayerClient::SendUpdateIsSuggestionsLocked(bool isLocked) {
    isSuggestionsLocked_.Expect(UnlessThere(isLocked));
    Send(UpdateIsSuggestionsLockedCommand({.isSuggestionsLocked = isLocked}));
}
void RoundMultiplayerClient::SendAddSuggestion(Shared<Vil> level) {
    suggestions_.Expect([added = Shared(Suggestion{userId, level})](const Array<Shared<Suggestion>>& now) {
        return IndexOf(now, added) >= 0 ? std::nullopt : std::optional(Extensions::Push(now, added));
    });
    Send(AddSuggestionCommand({.level = level}));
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
void RoundMultiplayerClient::SendResetScoreboard() { Send(ResetScoreboardCommand()); }

}  // namespace Vantrel::Clients::Multiplayer
