// Turns the locator of a resource into something of use. Whoever asks for the same one at the same time shares the download;
// afterwards it lies in the repository. Progress may be absent.
//
//     String hash = co_await ResourceClient::GetHash(rl, progress, token);
#pragma once
#include "Resources/HrqManager.h"
#include "base/Workers.h"
#include "draw/Texture.h"
#include "files/Zip.h"

namespace Vantrel::Clients::ResourceClient {

void Initialize();

// An address that begins with "/" lies on the host that has named it.
Core::RL ToRL(const Core::Vrl& vrl, const String& host);

// The bytes as they are stored; those of documents are compressed.
Task<Bytes> GetRaw(Core::RL rl, Ref<float> progress, CancellationToken token);
Task<Bytes> GetBinary(Core::RL rl, Ref<float> progress, CancellationToken token);
Task<std::shared_ptr<const Files::ZipReader>> GetZip(Core::RL rl, Ref<float> progress, CancellationToken token);
// A texture of the caller's own.
Task<Handle<Draw::Texture>> GetTexture2D(Core::RL rl, Ref<float> progress, CancellationToken token);
// The resource is then in the repository under this hash.
Task<String> GetHash(Core::RL rl, Ref<float> progress, CancellationToken token);

}  // namespace Vantrel::Clients::ResourceClient
