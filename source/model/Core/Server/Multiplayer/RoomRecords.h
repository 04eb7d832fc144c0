// The records of rooms in which players meet, for the events that a room's server sends (Events.h) and for the commands of
// its players (Commands.h). Users are identified by their ids.
#pragma once
#include "Core/GameplayResult.h"
#include "Core/References.h"

namespace Vantrel::Core::Server::Multiplayer {

ENUMERATION(QuickChatMessageType, Hello, Glhf, Gg, Ns, Ty);

ENUMERATION(RoomStatus,
    Selecting,   // the lead chooses the level of the next round
    Preparing,   // the level is settled; players get ready, or sit the round out
    Playing);
ENUMERATION(UserStatus, Waiting, Ready, Skipped, Playing);

struct ChatMessage {
    RECORD_WITH_KINDS(ChatMessage,
        (String, userId, Present))  // null for a message of the room itself
};
struct QuickChatMessage : ChatMessage {
    RECORD_KIND(QuickChatMessage, (QuickChatMessageType, value, Needed))
};
struct TextChatMessage : ChatMessage {
    RECORD_KIND(TextChatMessage, (String, value, Needed))
};

// A value that the lead chooses for an option of the level's engine. Options of all kinds have numbers.
struct LevelOptionEntry {
    RECORD(LevelOptionEntry,
        (int32_t, index, Needed),
        (float, value, Optional.PassedOn()))
};

struct ResultEntry {
    RECORD(ResultEntry,
        (String, userId, Needed),
        (Shared<GameplayResult>, result, Needed))
};

// A member, as the account service vouches for them: a ServiceAuthenticateMultiplayer::Response and its signature, both as
// Base64.
struct RoomUser {
    RECORD(RoomUser,
        (String, authentication, Needed),
        (String, signature, Needed))
};

struct ScoreEntry {
    RECORD(ScoreEntry,
        (String, userId, Needed),
        (String, value, Needed))  // as it is shown; may be the key of a text, as titles may
};
struct ScoreboardSection {
    RECORD(ScoreboardSection,
        (String, title, Needed),
        (String, icon, Optional),
        (Array<Shared<ScoreEntry>>, scores, Needed))  // in the order in which they are shown
};

// A level that a member proposes.
struct Suggestion {
    RECORD(Suggestion,
        (String, userId, Needed),
        (Shared<Vil>, level, Needed))
};

struct UserStatusEntry {
    RECORD(UserStatusEntry,
        (String, userId, Needed),
        (UserStatus, status, Optional.PassedOn()))
};

}  // namespace Vantrel::Core::Server::Multiplayer
