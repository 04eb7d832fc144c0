#include "Clients/ClientSystem.h"

#include "Resources/ResourceClient.h"
#include "Clients/ServiceClient.h"

namespace Vantrel::Clients::ClientSystem {

void Initialize() {
    ServiceClient::Initialize();
    ResourceClient::Initialize();
}

}  // namespace Vantrel::Clients::ClientSystem
