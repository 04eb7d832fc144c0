#include "Core/Server/ServerMessage.h"

#include "Json/RecordTable.h"

namespace Vantrel::Core::Server {
RECORDS(ServerMessage)
}
