#include "Resources/ResourceClient.h"

#include "Resources/Repository.h"

namespace Vantrel::Clients::ResourceClient {

// One for each way of reading an answer.
[[clang::no_destroy]] static Handle<Web::HrqManager> raw, textures;

void Initialize() {
    raw = New<Web::HrqManager>(Web::Hrq::Get, Web::Hrq::ReadFile);
    textures = New<Web::HrqManager>(Web::Hrq::GetTexture, Web::Hrq::ReadTexture);
}

Task<Bytes> GetRaw(Core::RL rl, Ref<float> progress, CancellationToken token) {
    co_return (co_await raw->Get(rl, progress, token)).hrq.Body();
}

Task<Bytes> GetBinary(Core::RL rl, Ref<float> progress, CancellationToken token) {
    Bytes bytes = co_await GetRaw(rl, progress, token);
    Bytes unpacked = co_await RunOnWorker([bytes]() -> Bytes { return Files::Gunzip(*bytes); });
    token.ThrowIfCancelled();
    co_return unpacked;
}

Task<std::shared_ptr<const Files::ZipReader>> GetZip(Core::RL rl, Ref<float> progress, CancellationToken token) {
    String hash = co_await GetHash(rl, progress, token);
    co_return std::make_shared<Files::ZipReader>(AppData::Repository::GetPath(hash).ToStd());
}

Task<Handle<Draw::Texture>> GetTexture2D(Core::RL rl, Ref<float> progress, CancellationToken token) {
    co_return Web::Hrq::Texture2D((co_await textures->Get(rl, progress, token)).hrq);
}

Task<String> GetHash(Core::RL rl, Ref<float> progress, CancellationToken token) {
    co_return (co_await raw->Get(rl, progress, token)).hash;
}

}  // namespace Vantrel::Clients::ResourceClient
