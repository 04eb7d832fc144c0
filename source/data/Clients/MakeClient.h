// The source that a document, a link or a setting names.
#pragma once
#include "Clients/ServerClient.h"

namespace Vantrel::Clients {

Handle<ServerClient> MakeClient(const Core::VL& vl);

}  // namespace Vantrel::Clients
