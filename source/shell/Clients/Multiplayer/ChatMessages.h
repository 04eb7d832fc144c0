// The lines of a room's chat: what its members say, what the room itself says, and what has happened in it.
//
//     if (auto* said = std::get_if<UserChatMessage>(&line)) ...
#pragma once
#include <variant>

#include "Core/Server/Multiplayer/RoomRecords.h"
#include "Core/Service/ServiceUserProfile.h"

namespace Vantrel::Clients::Multiplayer {

using Profile = Shared<Core::Service::ServiceUserProfile>;

struct UserChatMessage {
    int32_t nonce;    // the sender's number for the message
    Profile profile;  // the sender's, as it was then
    Shared<Core::Server::Multiplayer::ChatMessage> message;
};
struct RoomChatMessage {
    int32_t nonce;
    String value;  // may be the key of a text
};
struct SystemChatMessage {
    enum Kind {
        Selecting, Preparing, Playing,
        Master, Lead, Options, Level, LevelOptions, AutoExit,  // one of these has changed
        Connected, Disconnected,
    } kind;
    Profile profile;          // the new master or lead, or who has joined or left; null if this player has connected
    Shared<Core::Vil> level;  // the new level
};
using ChatLine = std::variant<UserChatMessage, RoomChatMessage, SystemChatMessage>;

}  // namespace Vantrel::Clients::Multiplayer
