// What a room's server tells its members: the whole room at first, then each change. A message is one event, and its "type"
// says which. Indexes count from 0.
//
// ROOM_EVENTS lists all events by their type. Reading and handling them both use this list, so that none is forgotten.
#pragma once
#include "Core/Server/Multiplayer/RoomRecords.h"
#include "Core/Server/ServerForm.h"

#define ROOM_EVENTS                                                      \
    ("update", UpdateEvent),                                             \
    ("updateTitle", UpdateTitleEvent),                                   \
    ("updateStatus", UpdateStatusEvent),                                 \
    ("updateMaster", UpdateMasterEvent),                                 \
    ("updateLead", UpdateLeadEvent),                                     \
    ("updateOptions", UpdateOptionsEvent),                               \
    ("updateOptionValues", UpdateOptionValuesEvent),                     \
    ("updateLevel", UpdateLevelEvent),                                   \
    ("updateLevelOptions", UpdateLevelOptionsEvent),                     \
    ("updateLevelOption", UpdateLevelOptionEvent),                       \
    ("updateAutoExit", UpdateAutoExitEvent),                             \
    ("startRound", StartRoundEvent),                                     \
    ("updateUsers", UpdateUsersEvent),                                   \
    ("addUser", AddUserEvent),                                           \
    ("removeUser", RemoveUserEvent),                                     \
    ("updateUserStatuses", UpdateUserStatusesEvent),                     \
    ("updateUserStatus", UpdateUserStatusEvent),                         \
    ("addChatMessage", AddChatMessageEvent),                             \
    ("updateIsSuggestionsLocked", UpdateIsSuggestionsLockedEvent),       \
    ("updateSuggestions", UpdateSuggestionsEvent),                       \
    ("addSuggestion", AddSuggestionEvent),                               \
    ("removeSuggestion", RemoveSuggestionEvent),                         \
    ("swapSuggestions", SwapSuggestionsEvent),                           \
    ("clearSuggestions", ClearSuggestionsEvent),                         \
    ("updateScoreboardDescription", UpdateScoreboardDescriptionEvent),   \
    ("updateScoreboardSections", UpdateScoreboardSectionsEvent),         \
    ("updateScoreboardSection", UpdateScoreboardSectionEvent),           \
    ("insertScoreboardSection", InsertScoreboardSectionEvent),           \
    ("moveScoreboardSection", MoveScoreboardSectionEvent),               \
    ("swapScoreboardSections", SwapScoreboardSectionsEvent),             \
    ("removeScoreboardSection", RemoveScoreboardSectionEvent),           \
    ("updateScoreboardSectionTitle", UpdateScoreboardSectionTitleEvent), \
    ("updateScoreboardSectionIcon", UpdateScoreboardSectionIconEvent),   \
    ("updateScoreboardSectionScores", UpdateScoreboardSectionScoresEvent),           \
    ("updateScoreboardSectionScoresValue", UpdateScoreboardSectionScoresValueEvent), \
    ("mergeScoreboardSectionScores", MergeScoreboardSectionScoresEvent),             \
    ("arrangeScoreboardSectionScores", ArrangeScoreboardSectionScoresEvent),         \
    ("insertScoreboardSectionScore", InsertScoreboardSectionScoreEvent),             \
    ("moveScoreboardSectionScore", MoveScoreboardSectionScoreEvent),                 \
    ("swapScoreboardSectionScores", SwapScoreboardSectionScoresEvent),               \
    ("removeScoreboardSectionScore", RemoveScoreboardSectionScoreEvent),             \
    ("addResult", AddResultEvent)

namespace Vantrel::Core::Server::Multiplayer {

struct Event {
    RECORD_WITH_KINDS(Event)
};

// ---- The room and its round ----

// Members have sent much of this, so it may be unreadable (PassedOn).
struct UpdateEvent : Event {
    RECORD_KIND(UpdateEvent,
        (bool, allowOtherServers, Needed),  // as the source of levels
        (Array<Shared<ServerForm>>, reportUserOptions, Needed),
        (String, title, Needed),
        (RoomStatus, status, Optional.PassedOn(), RoomStatus::Preparing),  // if unreadable: a status that the master can end
        (String, master, Optional.PassedOn()),
        (String, lead, Optional.PassedOn()),
        (Array<Shared<ServerForm>>, options, Needed),
        (String, optionValues, Optional.PassedOn()),  // as ServerFormData writes them
        (Shared<Vil>, level, Optional.PassedOn()),
        (Array<Shared<LevelOptionEntry>>, levelOptions, Needed.PassedOn()),
        (AutoExit, autoExit, Optional.PassedOn()),
        (bool, isSuggestionsLocked, Optional.PassedOn()),
        (Array<Shared<Suggestion>>, suggestions, Needed.PassedOn()),
        (String, scoreboardDescription, Optional),
        (Array<Shared<ScoreboardSection>>, scoreboardSections, Needed),
        (Array<Shared<ResultEntry>>, results, Needed.PassedOn()),
        (Array<Shared<RoomUser>>, users, Needed),
        (Array<Shared<UserStatusEntry>>, userStatuses, Needed))
};
struct UpdateTitleEvent : Event {
    RECORD_KIND(UpdateTitleEvent, (String, title, Needed))
};
struct UpdateStatusEvent : Event {
    RECORD_KIND(UpdateStatusEvent, (RoomStatus, status, Optional.PassedOn(), RoomStatus::Preparing))
};
struct UpdateMasterEvent : Event {
    RECORD_KIND(UpdateMasterEvent, (String, master, Optional.PassedOn()))
};
struct UpdateLeadEvent : Event {
    RECORD_KIND(UpdateLeadEvent, (String, lead, Optional.PassedOn()))
};
struct UpdateOptionsEvent : Event {
    RECORD_KIND(UpdateOptionsEvent,
        (Array<Shared<ServerForm>>, options, Needed),
        (String, optionValues, Optional.PassedOn()))
};
struct UpdateOptionValuesEvent : Event {
    RECORD_KIND(UpdateOptionValuesEvent, (String, optionValues, Optional.PassedOn()))
};
struct UpdateLevelEvent : Event {
    RECORD_KIND(UpdateLevelEvent, (Shared<Vil>, level, Optional.PassedOn()))
};
struct UpdateLevelOptionsEvent : Event {
    RECORD_KIND(UpdateLevelOptionsEvent, (Array<Shared<LevelOptionEntry>>, levelOptions, Needed.PassedOn()))
};
struct UpdateLevelOptionEvent : Event {
    RECORD_KIND(UpdateLevelOptionEvent, (Shared<LevelOptionEntry>, levelOption, Needed.PassedOn()))
};
struct UpdateAutoExitEvent : Event {
    RECORD_KIND(UpdateAutoExitEvent, (AutoExit, autoExit, Optional.PassedOn()))
};
struct StartRoundEvent : Event {
    RECORD_KIND(StartRoundEvent,
        (String, state, Needed),  // identifies the round; sent back to the server as it is
        (float, seed, Needed))    // from 0, below 1: gives all plays of the round the same random numbers
    String GetValidationResult() const;
};

// ---- Members ----

struct UpdateUsersEvent : Event {
    RECORD_KIND(UpdateUsersEvent, (Array<Shared<RoomUser>>, users, Needed))
};
struct AddUserEvent : Event {
    RECORD_KIND(AddUserEvent, (Shared<RoomUser>, user, Needed))
};
struct RemoveUserEvent : Event {
    RECORD_KIND(RemoveUserEvent, (Shared<RoomUser>, user, Needed))
};
struct UpdateUserStatusesEvent : Event {
    RECORD_KIND(UpdateUserStatusesEvent, (Array<Shared<UserStatusEntry>>, userStatuses, Needed))
};
struct UpdateUserStatusEvent : Event {
    RECORD_KIND(UpdateUserStatusEvent, (Shared<UserStatusEntry>, userStatus, Needed))
};

struct AddChatMessageEvent : Event {
    RECORD_KIND(AddChatMessageEvent,
        (int32_t, nonce, Optional),  // the number that the sender gave it
        (Shared<ChatMessage>, message, Needed))
};

// ---- Suggestions, which are identified by their whole value ----

struct UpdateIsSuggestionsLockedEvent : Event {
    RECORD_KIND(UpdateIsSuggestionsLockedEvent, (bool, isSuggestionsLocked, Optional.PassedOn()))
};
struct UpdateSuggestionsEvent : Event {
    RECORD_KIND(UpdateSuggestionsEvent, (Array<Shared<Suggestion>>, suggestions, Needed.PassedOn()))
};
struct AddSuggestionEvent : Event {
    RECORD_KIND(AddSuggestionEvent, (Shared<Suggestion>, suggestion, Needed))
};
struct RemoveSuggestionEvent : Event {
    RECORD_KIND(RemoveSuggestionEvent, (Shared<Suggestion>, suggestion, Needed))
};
struct SwapSuggestionsEvent : Event {
    RECORD_KIND(SwapSuggestionsEvent,
        (Shared<Suggestion>, suggestionA, Needed),
        (Shared<Suggestion>, suggestionB, Needed))
};
struct ClearSuggestionsEvent : Event {
    RECORD_KIND(ClearSuggestionsEvent)
};

// ---- The scoreboard's sections ----

struct UpdateScoreboardDescriptionEvent : Event {
    RECORD_KIND(UpdateScoreboardDescriptionEvent, (String, scoreboardDescription, Optional))
};
struct UpdateScoreboardSectionsEvent : Event {
    RECORD_KIND(UpdateScoreboardSectionsEvent, (Array<Shared<ScoreboardSection>>, scoreboardSections, Needed))
};
struct UpdateScoreboardSectionEvent : Event {
    RECORD_KIND(UpdateScoreboardSectionEvent,
        (int32_t, index, Needed),
        (Shared<ScoreboardSection>, scoreboardSection, Needed))
};
struct InsertScoreboardSectionEvent : Event {
    RECORD_KIND(InsertScoreboardSectionEvent,
        (int32_t, index, Needed),
        (Shared<ScoreboardSection>, scoreboardSection, Needed))
};
struct MoveScoreboardSectionEvent : Event {
    RECORD_KIND(MoveScoreboardSectionEvent,
        (int32_t, fromIndex, Needed),
        (int32_t, toIndex, Needed))
};
struct SwapScoreboardSectionsEvent : Event {
    RECORD_KIND(SwapScoreboardSectionsEvent,
        (int32_t, indexA, Needed),
        (int32_t, indexB, Needed))
};
struct RemoveScoreboardSectionEvent : Event {
    RECORD_KIND(RemoveScoreboardSectionEvent, (int32_t, index, Needed))
};
struct UpdateScoreboardSectionTitleEvent : Event {
    RECORD_KIND(UpdateScoreboardSectionTitleEvent,
        (int32_t, index, Needed),
        (String, title, Needed))
};
struct UpdateScoreboardSectionIconEvent : Event {
    RECORD_KIND(UpdateScoreboardSectionIconEvent,
        (int32_t, index, Needed),
        (String, icon, Optional))
};

// ---- The scores of one section ----

struct UpdateScoreboardSectionScoresEvent : Event {
    RECORD_KIND(UpdateScoreboardSectionScoresEvent,
        (int32_t, index, Needed),
        (Array<Shared<ScoreEntry>>, scores, Needed))
};
// New values for the first scores, which keep their users.
struct UpdateScoreboardSectionScoresValueEvent : Event {
    RECORD_KIND(UpdateScoreboardSectionScoresValueEvent,
        (int32_t, index, Needed),
        (Array<String>, values, Needed))
};
// Each score replaces the one of the same user.
struct MergeScoreboardSectionScoresEvent : Event {
    RECORD_KIND(MergeScoreboardSectionScoresEvent,
        (int32_t, index, Needed),
        (Array<Shared<ScoreEntry>>, scores, Needed))
};
struct ArrangeScoreboardSectionScoresEvent : Event {
    RECORD_KIND(ArrangeScoreboardSectionScoresEvent,
        (int32_t, sectionIndex, Needed),
        (Array<int32_t>, indexes, Needed))  // the old places of the scores, in their new order; the others are removed
};
struct InsertScoreboardSectionScoreEvent : Event {
    RECORD_KIND(InsertScoreboardSectionScoreEvent,
        (int32_t, sectionIndex, Needed),
        (int32_t, index, Needed),
        (Shared<ScoreEntry>, score, Needed))
};
struct MoveScoreboardSectionScoreEvent : Event {
    RECORD_KIND(MoveScoreboardSectionScoreEvent,
        (int32_t, sectionIndex, Needed),
        (int32_t, fromIndex, Needed),
        (int32_t, toIndex, Needed))
};
struct SwapScoreboardSectionScoresEvent : Event {
    RECORD_KIND(SwapScoreboardSectionScoresEvent,
        (int32_t, sectionIndex, Needed),
        (int32_t, indexA, Needed),
        (int32_t, indexB, Needed))
};
struct RemoveScoreboardSectionScoreEvent : Event {
    RECORD_KIND(RemoveScoreboardSectionScoreEvent,
        (int32_t, sectionIndex, Needed),
        (int32_t, index, Needed))
};

struct AddResultEvent : Event {
    RECORD_KIND(AddResultEvent, (Shared<ResultEntry>, result, Needed))
};

}  // namespace Vantrel::Core::Server::Multiplayer
