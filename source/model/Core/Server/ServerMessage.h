// Why a server refuses a request, in its own words. Each line may be the key of a text.
#pragma once
#include "Json/Record.h"

namespace Vantrel::Core::Server {

struct ServerMessage {
    RECORD(ServerMessage, (String, message, Optional))
};

}  // namespace Vantrel::Core::Server
