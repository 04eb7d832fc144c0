#include "Clients/ClientSystem.h"

#include "Clients/ServiceClient.h"
#include "Resources/ResourceClient.h"

namespace Vantrel::Clients::ClientSystem {

void Initialize() {
    ServiceClient::Initialize();
    ResourceClient::Initialize();
}

}  // namespace Vantrel::Clients::ClientSystem
