// What a member asks of a room. There is no response: the room tells everybody what has changed (Events.h), and ignores
// commands that do not fit.
#pragma once
#include "Core/LevelItem.h"
#include "Core/Server/Multiplayer/RoomRecords.h"

namespace Vantrel::Core::Server::Multiplayer {

struct Command {
    RECORD_WITH_KINDS(Command)
};

struct AddChatMessageCommand : Command {
    RECORD_KIND(AddChatMessageCommand,
        (int32_t, nonce, Needed),  // comes back with the message
        (Shared<ChatMessage>, message, Needed))
};
struct AddSuggestionCommand : Command {
    RECORD_KIND(AddSuggestionCommand, (Shared<Vil>, level, Needed))
};
struct ClearSuggestionsCommand : Command {
    RECORD_KIND(ClearSuggestionsCommand)
};
struct FinishGameplayCommand : Command {
    RECORD_KIND(FinishGameplayCommand,
        (String, state, Needed),  // of the round, as StartRoundEvent gave it
        (Shared<GameplayResult>, result, Needed))
};
struct RemoveSuggestionCommand : Command {
    RECORD_KIND(RemoveSuggestionCommand, (Shared<Suggestion>, suggestion, Needed))
};
struct RemoveUserCommand : Command {
    RECORD_KIND(RemoveUserCommand, (String, userId, Needed))
};
struct ReportUserCommand : Command {
    RECORD_KIND(ReportUserCommand,
        (String, userId, Needed),
        (String, optionValues, Needed))  // as ServerFormData writes them
};
struct ResetScoreboardCommand : Command {
    RECORD_KIND(ResetScoreboardCommand)
};
struct StartGameplayCommand : Command {
    RECORD_KIND(StartGameplayCommand,
        (String, state, Needed),
        (Shared<LevelItem>, level, Needed))
};
struct SwapSuggestionsCommand : Command {
    RECORD_KIND(SwapSuggestionsCommand,
        (Shared<Suggestion>, suggestionA, Needed),
        (Shared<Suggestion>, suggestionB, Needed))
};
struct UpdateAutoExitCommand : Command {
    RECORD_KIND(UpdateAutoExitCommand, (AutoExit, autoExit, Needed))
};
struct UpdateIsSuggestionsLockedCommand : Command {
    RECORD_KIND(UpdateIsSuggestionsLockedCommand, (bool, isSuggestionsLocked, Needed))
};
struct UpdateLeadCommand : Command {
    RECORD_KIND(UpdateLeadCommand, (String, lead, Needed))
};
struct UpdateLevelCommand : Command {
    RECORD_KIND(UpdateLevelCommand, (Shared<Vil>, level, Needed))
};
struct UpdateLevelOptionCommand : Command {
    RECORD_KIND(UpdateLevelOptionCommand, (Shared<LevelOptionEntry>, levelOption, Needed))
};
struct UpdateMasterCommand : Command {
    RECORD_KIND(UpdateMasterCommand, (String, master, Needed))
};
struct UpdateOptionValuesCommand : Command {
    RECORD_KIND(UpdateOptionValuesCommand, (String, optionValues, Needed))
};
struct UpdateStatusCommand : Command {
    RECORD_KIND(UpdateStatusCommand, (RoomStatus, status, Needed))
};
struct UpdateUserStatusCommand : Command {
    RECORD_KIND(UpdateUserStatusCommand, (UserStatus, status, Needed))
};

}  // namespace Vantrel::Core::Server::Multiplayer
