// Why a server refuses a request, in its own words. They may be keys of texts, one in a line.
#pragma once
#include "Json/Record.h"

namespace Vantrel::Core::Server {

struct ServerMessage {
    RECORD(ServerMessage, (String, message, Optional))
};

}  // namespace Vantrel::Core::Server
