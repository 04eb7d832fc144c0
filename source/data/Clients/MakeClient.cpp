#include "Clients/MakeClient.h"

#include "Clients/Collection/CollectionClient.h"
#include "Clients/CustomServerClient.h"
#include "base/Format.h"

namespace Vantrel::Clients {

Handle<ServerClient> MakeClient(const Core::VL& vl) {
    switch (vl.type) {
        case Core::ServerType::CustomServer: return New<CustomServerClient>(nullptr, vl.data);
        case Core::ServerType::Collection: return New<CollectionClient>(vl.data);
    }
    throw Error(Format("Cannot get client: Type={0} Data={1}", vl.type, vl.data).ToStd());
}

}  // namespace Vantrel::Clients
