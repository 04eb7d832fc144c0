#include "Clients/ServerClient.h"

namespace Vantrel::Clients {

String ServerClient::Title() const { return baseTitle.IsBlank() ? fallbackTitle : baseTitle; }

template <class T> static Task<T> NotImplemented() {
    throw Error("This source serves no files");
    co_return T();
}

Task<Handle<Draw::Texture>> ServerClient::GetTexture2D(Shared<Core::Vrl>, Ref<float>, CancellationToken) {
    return NotImplemented<Handle<Draw::Texture>>();
}
Task<std::shared_ptr<const Files::ZipReader>> ServerClient::GetZip(Shared<Core::Vrl>, Ref<float>, CancellationToken) {
    return NotImplemented<std::shared_ptr<const Files::ZipReader>>();
}
Task<Bytes> ServerClient::GetBinary(Shared<Core::Vrl>, Ref<float>, CancellationToken) {
    return NotImplemented<Bytes>();
}
Task<Shared<Core::Vrl>> ServerClient::GetVrl(Shared<Core::Vrl>, Ref<float>, CancellationToken) {
    return NotImplemented<Shared<Core::Vrl>>();
}

}  // namespace Vantrel::Clients
