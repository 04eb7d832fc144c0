// Creates the client for the source that a document, a link or a setting refers to.
#pragma once
#include "Clients/ServerClient.h"

namespace Vantrel::Clients {

Handle<ServerClient> MakeClient(const Core::VL& vl);

}  // namespace Vantrel::Clients
