#include "Resources/ResourceClient.h"

#include <mutex>

#include "Resources/Repository.h"
#include "base/Limits.h"
#include "base/Workers.h"
#include "draw/Picture.h"
#include "files/Gzip.h"

namespace Vantrel::Clients::ResourceClient {

namespace Repository = AppData::Repository;

namespace {

// A file whose bytes are read when they are first needed, once for all who share this object.
class StoredFile {
public:
    explicit StoredFile(const String& hash) : path_(Repository::GetPath(hash).ToStd()) {}
    // Call this on a worker, since the first call reads the whole file. Any thread may.
    const Bytes& Read() const {
        std::call_once(isRead_, [this] { bytes_ = Files::Read(path_); });
        return bytes_;
    }

private:
    std::string path_;
    mutable std::once_flag isRead_;
    mutable Bytes bytes_;
};
using FilePointer = std::shared_ptr<const StoredFile>;

Task<std::any> OpenFile(String hash, CancellationToken) {
    if (!Repository::Has(hash)) throw Error("Not in the repository: " + hash.ToStd());
    Files::MarkAccess(Repository::GetPath(hash).ToStd());
    co_return FilePointer(std::make_shared<StoredFile>(hash));
}

// The pictures in use, by the hashes of their files. All who want the same picture share its pixels.
class SharedPictures {
public:
    Handle<Draw::Texture> Find(const String& hash) const {
        auto known = pictures_.find(hash);
        return known == pictures_.end() ? nullptr : known->second();
    }
    void Add(const String& hash, const Draw::Texture& picture) {
        if (pictures_.size() >= cleanUpSize_) {
            std::erase_if(pictures_, [](auto& entry) { return !entry.second(); });
            cleanUpSize_ = std::max(2 * pictures_.size(), LeastCleanUpSize);
        }
        pictures_[hash] = picture.Remember();
    }

private:
    static constexpr size_t LeastCleanUpSize = 100;
    std::unordered_map<String, std::function<Handle<Draw::Texture>()>> pictures_;
    size_t cleanUpSize_ = LeastCleanUpSize;
};
[[clang::no_destroy]] SharedPictures sharedPictures;

Task<std::any> OpenPicture(String hash, CancellationToken token) {
    std::string path = Repository::GetPath(hash).ToStd();
    auto texture = sharedPictures.Find(hash);
    if (texture) {
        Files::MarkAccess(path);
        co_return texture;
    }
    auto picture = co_await RunOnWorker([path](const CancellationToken& workerToken) {
        workerToken.ThrowIfCancelled();
        Files::MarkAccess(path);
        return std::make_shared<Draw::Picture>(Draw::DecodePicture(Files::Read(path, Limits::PictureBytes.most), workerToken));
    }, token);
    texture = Draw::MakeTexture(std::move(*picture));
    sharedPictures.Add(hash, *texture);
    co_return texture;
}

[[clang::no_destroy]] Handle<Web::HrqManager> files, pictures;

}  // namespace

void Initialize() {
    files = New<Web::HrqManager>(OpenFile);
    pictures = New<Web::HrqManager>(OpenPicture);
}

Core::RL ToRL(const Core::Vrl& vrl, const String& host) {
    return {vrl.hash, vrl.url.ViewOrEmpty().starts_with('/') ? Join(host, vrl.url) : vrl.url};
}

Task<Bytes> GetRaw(Core::RL rl, Ref<float> progress, CancellationToken token) {
    auto file = std::any_cast<FilePointer>((co_await files->Get(rl, progress, token)).content);
    Bytes bytes = co_await RunOnWorker([file] { return file->Read(); });
    token.ThrowIfCancelled();
    co_return bytes;
}

template <class T>
static Task<T> Read(Core::RL rl, Ref<float> progress, CancellationToken token, T (*read)(const std::string& path)) {
    String hash = co_await GetHash(rl, progress, token);
    try {
        T content = co_await RunOnWorker([read, path = Repository::GetPath(hash).ToStd()] { return read(path); });
        token.ThrowIfCancelled();
        co_return content;
    } catch (const std::exception&) {
        AppData::Cache::Forget(rl.url);
        throw;
    }
}

Task<Bytes> GetBinary(Core::RL rl, Ref<float> progress, CancellationToken token) {
    return Read<Bytes>(rl, progress, token, [](const std::string& path) -> Bytes {
        return Files::Gunzip(Files::Read(path, Limits::DocumentBytes.most));
    });
}

using Archive = std::shared_ptr<const Files::ZipReader>;
Task<Archive> GetZip(Core::RL rl, Ref<float> progress, CancellationToken token) {
    return Read<Archive>(rl, progress, token, [](const std::string& path) -> Archive {
        return std::make_shared<const Files::ZipReader>(path);
    });
}

Task<Handle<Draw::Texture>> GetTexture2D(Core::RL rl, Ref<float> progress, CancellationToken token) {
    co_return std::any_cast<Handle<Draw::Texture>>((co_await pictures->Get(rl, progress, token)).content)->Copy();
}

Task<String> GetHash(Core::RL rl, Ref<float> progress, CancellationToken token) {
    co_return (co_await files->Get(rl, progress, token)).hash;
}

}  // namespace Vantrel::Clients::ResourceClient
