// The local copy of a room, which follows the events of the room's server. Each event is checked against what is known; one
// that does not fit throws an error, which ends the stay. Arrays and maps are replaced, never changed in place, so a copy
// that is held elsewhere stays as it was.
//
// Screens watch the values below. Most show the player's own changes before the server has confirmed them; those are made
// with the Send methods of RoundMultiplayerClient.h. While an event is handled, the values change one after the other:
// users before their statuses, for example.
#pragma once
#include "Clients/Multiplayer/ChatMessages.h"
#include "Clients/Multiplayer/OptimisticState.h"
#include "Core/Server/Multiplayer/Events.h"

namespace Vantrel::Clients::Multiplayer {

using namespace Core::Server::Multiplayer;
using Core::AutoExit, Core::GameplayResult, Core::Vil, Core::Server::ServerForm;

// Never null. Compared by identity: a rebuilt map always counts as a change.
template <class K, class V> using SharedMap = std::shared_ptr<const OrderedMap<K, V>>;

struct Member {
    Shared<RoomUser> user;
    Profile profile;
};

// What the plays of all members in a round have in common.
struct RoundData {
    String state;  // identifies the round; sent back to the server when a play begins and ends
    float seed = 0;
    friend bool operator==(const RoundData&, const RoundData&) = default;
};

class RoomReplica : public Owner {
public:
    // The player's own id, the server's address and the room's name are needed to check the members.
    RoomReplica(String ownId, String serverAddress, String roomName, const String& title);

    const String userId, address, room;

    // ---- The room ----

    const Dep<String>& Title() const { return title_; }
    const Dep<RoomStatus>& Status() const { return status_.Shown(); }
    const Dep<Profile>& Master() const { return master_.Shown(); }  // may change the room; null for nobody
    const Dep<Profile>& Lead() const { return lead_.Shown(); }      // chooses the level; null for nobody
    bool IsOwn(const Profile& profile) const { return profile && profile->id == userId; }

    const Dep<Array<Shared<ServerForm>>>& Options() const { return options_; }
    const Dep<SharedMap<String, String>>& OptionValues() const { return optionValues_.Shown(); }  // "type" selects the form
    bool AllowOtherServers() const { return allowOtherServers_; }                                // as sources of levels
    const Array<Shared<ServerForm>>& ReportUserOptions() const { return reportUserOptions_; }

    // ---- The round ----

    const Dep<Shared<Vil>>& Level() const { return level_.Shown(); }
    const Dep<SharedMap<int32_t, float>>& LevelOptions() const { return levelOptions_.Shown(); }  // by index
    const Dep<AutoExit>& GetAutoExit() const { return autoExit_.Shown(); }
    const Dep<std::optional<RoundData>>& CurrentRound() const { return currentRound_; }
    const Dep<SharedMap<String, Shared<GameplayResult>>>& Results() const { return results_; }  // by the user's id

    // ---- Members, chat and suggestions ----

    const Dep<Array<Member>>& Users() const { return users_.Shown(); }
    const Dep<SharedMap<String, UserStatus>>& UserStatuses() const { return userStatuses_.Shown(); }  // by the user's id
    const Dep<Array<ChatLine>>& ChatMessages() const { return chatMessages_.Shown(); }  // the newest first, 20 at the most
    // Whether the player has blocked this user. Nothing of a blocked user is shown.
    bool IsHidden(const Profile& profile) const;
    // "Ann#1234", or "-" for a hidden user.
    String ToFullName(const Profile& profile) const;

    const Dep<bool>& IsSuggestionsLocked() const { return isSuggestionsLocked_.Shown(); }
    const Dep<Array<Shared<Suggestion>>>& Suggestions() const { return suggestions_.Shown(); }

    const Dep<String>& ScoreboardDescription() const { return scoreboardDescription_; }  // may be null
    const Dep<Array<Shared<ScoreboardSection>>>& ScoreboardSections() const { return scoreboardSections_; }

    // ---- For the connection ----

    // Handles a message of the server. Until the event with the whole room has arrived, all others are parsed and dropped.
    // An invalid event that only passes on what a member has sent is logged and ignored.
    void Receive(std::string_view message);
    void IgnoreUntilUpdate() { hasUpdate_ = false; }
    bool HasUpdate() const { return hasUpdate_; }

protected:
    virtual void AddChatMessage(ChatLine line);
    const Member* FindUser(const String& id) const;  // null for nobody

    OptimisticState<RoomStatus> status_{RoomStatus::Selecting};
    OptimisticState<Profile> master_{nullptr}, lead_{nullptr};
    OptimisticState<SharedMap<String, String>> optionValues_;
    OptimisticState<Shared<Vil>> level_{nullptr};
    OptimisticState<SharedMap<int32_t, float>> levelOptions_;
    OptimisticState<AutoExit> autoExit_{AutoExit::Off};
    OptimisticState<bool> isSuggestionsLocked_{false};
    OptimisticState<Array<Shared<Suggestion>>> suggestions_;
    OptimisticState<Array<Member>> users_;
    OptimisticState<SharedMap<String, UserStatus>> userStatuses_;
    OptimisticState<Array<ChatLine>> chatMessages_;

private:
    void Dispatch(std::string_view message);
    // Each kind of event has its handler.
#define HANDLE_EVENT(row) HANDLE_EVENT_OF row
#define HANDLE_EVENT_OF(type, Event) void On(const Event& event);
    FOR_EACH(HANDLE_EVENT, ROOM_EVENTS)
#undef HANDLE_EVENT
#undef HANDLE_EVENT_OF

    // These check what the server sends. Most throw if it is invalid; a few leave out or replace invalid parts. `refusal` is
    // the error's message.
    Member Admit(const Shared<RoomUser>& user) const;
    Array<Member> Admit(const Array<Shared<RoomUser>>& users) const;
    Profile GetProfile(const String& id) const;  // null for a user who is not here
    void SetUserStatuses(const Array<Shared<UserStatusEntry>>& entries);
    void SetOptions(const Array<Shared<ServerForm>>& options, const String& values);
    void SetOptionValues(const String& text);
    void CheckSelecting(std::string_view refusal) const;
    void SetLevelOptions(const Array<Shared<LevelOptionEntry>>& entries);
    void AddResult(OrderedMap<String, Shared<GameplayResult>>& results, const ResultEntry& entry) const;
    void SetResults(const Array<Shared<ResultEntry>>& entries);
    void SetSuggestions(const Array<Shared<Suggestion>>& suggestions);
    int FindSuggestion(const Shared<Suggestion>& suggestion) const;

    void CheckSection(const ScoreboardSection& section) const;
    void SetSections(const Array<Shared<ScoreboardSection>>& sections);
    const ScoreboardSection& GetSection(int32_t index) const;
    void ReplaceSection(int32_t index, const Shared<ScoreboardSection>& section);
    const Array<Shared<ScoreEntry>>& GetScores(int32_t sectionIndex) const;
    void SetScores(int32_t index, const Array<Shared<ScoreEntry>>& scores);

    bool hasUpdate_ = false;
    bool allowOtherServers_ = false;
    Array<Shared<ServerForm>> reportUserOptions_;
    Ref<String> titleText_;  // may be the key of a text
    Dep<String> title_;
    Ref<Array<Shared<ServerForm>>> options_;
    Ref<std::optional<RoundData>> currentRound_{std::nullopt};
    Ref<SharedMap<String, Shared<GameplayResult>>> results_;
    Ref<String> scoreboardDescription_{String()};
    Ref<Array<Shared<ScoreboardSection>>> scoreboardSections_;
};

}  // namespace Vantrel::Clients::Multiplayer
