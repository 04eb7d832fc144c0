// Fetches resources by their locators, in the form that the caller needs. Callers that ask for the same one at the same time
// share the download; afterwards it is in the repository. `progress` may be absent.
//
//     String hash = co_await ResourceClient::GetHash(rl, progress, token);
#pragma once
#include "Resources/HrqManager.h"
#include "base/Workers.h"
#include "draw/Texture.h"
#include "files/Zip.h"

namespace Vantrel::Clients::ResourceClient {

void Initialize();

// Completes an address that begins with "/" with the host that has named it.
Core::RL ToRL(const Core::Vrl& vrl, const String& host);

// GetRaw returns the bytes as they are stored, which for documents means compressed; GetBinary decompresses them.
Task<Bytes> GetRaw(Core::RL rl, Ref<float> progress, CancellationToken token);
Task<Bytes> GetBinary(Core::RL rl, Ref<float> progress, CancellationToken token);
Task<std::shared_ptr<const Files::ZipReader>> GetZip(Core::RL rl, Ref<float> progress, CancellationToken token);
// Returns a copy of the picture, which the caller may change.
Task<Handle<Draw::Texture>> GetTexture2D(Core::RL rl, Ref<float> progress, CancellationToken token);
// Returns the hash under which the resource is then in the repository.
Task<String> GetHash(Core::RL rl, Ref<float> progress, CancellationToken token);

}  // namespace Vantrel::Clients::ResourceClient
