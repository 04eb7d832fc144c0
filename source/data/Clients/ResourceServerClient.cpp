#include "Clients/ResourceServerClient.h"

#include "Resources/ResourceClient.h"

namespace Vantrel::Clients {

using Core::Vrl;

Task<Handle<Draw::Texture>> ResourceServerClient::GetTexture2D(Shared<Vrl> vrl, Ref<float> progress, CancellationToken token) {
    return ResourceClient::GetTexture2D(ToRL(*vrl), progress, token);
}
Task<std::shared_ptr<const Files::ZipReader>> ResourceServerClient::GetZip(
    Shared<Vrl> vrl, Ref<float> progress, CancellationToken token) {
    return ResourceClient::GetZip(ToRL(*vrl), progress, token);
}
Task<Bytes> ResourceServerClient::GetBinary(Shared<Vrl> vrl, Ref<float> progress, CancellationToken token) {
    return ResourceClient::GetBinary(ToRL(*vrl), progress, token);
}
Task<Shared<Vrl>> ResourceServerClient::GetVrl(Shared<Vrl> vrl, Ref<float> progress, CancellationToken token) {
    co_return Vrl{.hash = co_await ResourceClient::GetHash(ToRL(*vrl), progress, token)};
}

}  // namespace Vantrel::Clients
