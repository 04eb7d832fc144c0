// A source whose files are fetched by address, or lie in the repository: all but packages.
#pragma once
#include "Clients/ServerClient.h"

namespace Vantrel::Clients {

class ResourceServerClient : public ServerClient {
public:
    using ServerClient::ServerClient, ServerClient::GetVrl;

    Task<Handle<Draw::Texture>> GetTexture2D(
        Shared<Core::Vrl> vrl, Ref<float> progress, CancellationToken token) override;
    Task<std::shared_ptr<const Files::ZipReader>> GetZip(
        Shared<Core::Vrl> vrl, Ref<float> progress, CancellationToken token) override;
    Task<Bytes> GetBinary(Shared<Core::Vrl> vrl, Ref<float> progress, CancellationToken token) override;
    Task<Shared<Core::Vrl>> GetVrl(Shared<Core::Vrl> vrl, Ref<float> progress, CancellationToken token) override;
};

}  // namespace Vantrel::Clients
