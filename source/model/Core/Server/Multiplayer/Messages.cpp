#include "Core/Server/Multiplayer/Commands.h"
#include "Core/Server/Multiplayer/Events.h"
#include "Json/RecordTable.h"

namespace Vantrel::Core::Server::Multiplayer {

RECORDS(LevelOptionEntry, ResultEntry, RoomUser, ScoreEntry, ScoreboardSection, Suggestion, UserStatusEntry)
KINDS(ChatMessage, "type", ("quick", QuickChatMessage), ("text", TextChatMessage))
KINDS(Event, "type", ROOM_EVENTS)
KINDS(Command, "type",
    ("addChatMessage", AddChatMessageCommand),
    ("addSuggestion", AddSuggestionCommand),
    ("clearSuggestions", ClearSuggestionsCommand),
    ("finishGameplay", FinishGameplayCommand),
    ("removeSuggestion", RemoveSuggestionCommand),
    ("removeUser", RemoveUserCommand),
    ("reportUser", ReportUserCommand),
    ("resetScoreboard", ResetScoreboardCommand),
    ("startGameplay", StartGameplayCommand),
    ("swapSuggestions", SwapSuggestionsCommand),
    ("updateAutoExit", UpdateAutoExitCommand),
    ("updateIsSuggestionsLocked", UpdateIsSuggestionsLockedCommand),
    ("updateLead", UpdateLeadCommand),
    ("updateLevel", UpdateLevelCommand),
    ("updateLevelOption", UpdateLevelOptionCommand),
    ("updateMaster", UpdateMasterCommand),
    ("updateOptionValues", UpdateOptionValuesCommand),
    ("updateStatus", UpdateStatusCommand),
    ("updateUserStatus", UpdateUserStatusCommand))

String StartRoundEvent::GetValidationResult() const { return seed >= 0 && seed < 1 ? String() : ".Seed is out of range"; }

}  // namespace Vantrel::Core::Server::Multiplayer
