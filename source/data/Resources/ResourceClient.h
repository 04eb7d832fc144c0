// Turns the locator of a resource into something of use. Whoever asks for the same one at the same time shares the download;
// afterwards it lies in the repository. Progress may be absent.
//
//     auto skin = co_await ResourceClient::GetJson<SkinData>(rl, progress, token);
#pragma once
#include "Json/Json.h"
#include "Json/Validator.h"
#include "Resources/HrqManager.h"
#include "base/Workers.h"
#include "draw/Texture.h"
#include "files/Gzip.h"
#include "files/Zip.h"

namespace Vantrel::Clients::ResourceClient {

void Initialize();

// The bytes as they are stored; those of documents are compressed.
Task<Bytes> GetRaw(Core::RL rl, Ref<float> progress, CancellationToken token);
Task<Bytes> GetBinary(Core::RL rl, Ref<float> progress, CancellationToken token);
Task<std::shared_ptr<const Files::ZipReader>> GetZip(Core::RL rl, Ref<float> progress, CancellationToken token);
// A texture of the caller's own.
Task<Handle<Draw::Texture>> GetTexture2D(Core::RL rl, Ref<float> progress, CancellationToken token);
// The resource is then in the repository under this hash.
Task<String> GetHash(Core::RL rl, Ref<float> progress, CancellationToken token);

// A compressed document, read and checked; large ones do not hold up a frame.
template <class T> Task<Shared<T>> GetJson(Core::RL rl, Ref<float> progress, CancellationToken token) {
    Bytes bytes = co_await GetRaw(std::move(rl), std::move(progress), token);
    auto document =
        co_await RunOnWorker([bytes] { return Validator::Validate(Json::Deserialize<T>(Files::Gunzip(*bytes))); });
    token.ThrowIfCancelled();
    co_return document;
}

}  // namespace Vantrel::Clients::ResourceClient
