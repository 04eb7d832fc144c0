// Writes a package file: what a source serves, in one archive. Each document and each file is an entry named by the path at
// which a server has it, so that a package can be read, and served, as a source (KvxClient.h).
//
//     auto writer = std::make_shared<KvxWriter>(path);
//     Shared<Vrl> cover = co_await KvxWriter::WriteResource(writer, hash, progress, token);
//     writer->Write(ServerItemList::GetUrl(ItemType::Level), list);
//     writer->Close();
#pragma once
#include <unordered_set>

#include "Core/References.h"
#include "Json/Json.h"
#include "Reactivity/Dep.h"
#include "base/Cancellation.h"
#include "base/Limits.h"
#include "files/Zip.h"

namespace Vantrel::Clients {

class KvxWriter {
public:
    // Fails when there is a file already.
    explicit KvxWriter(const std::string& path) : archive_(path) {}

    // What is written first under a path stays. Fails for a document that nobody would read again, since it is too long. Any
    // thread may write, one at a time.
    template <class T> void Write(const String& url, const T& document) {
        if (!written_.insert(url).second) return;
        std::string json = Json::Serialize(document);
        Limits::DocumentBytes.Check(std::ssize(json));
        archive_.Add(NameOf(url), json);
    }
    // Copies a file of the repository, and gives the reference to it within the package. One that fails leaves nothing there.
    static Task<Shared<Core::Vrl>> WriteResource(
        std::shared_ptr<KvxWriter> writer, String hash, Ref<float> progress, CancellationToken token);
    // Before this the file is no package.
    void Close() { archive_.Close(); }

    // The entry at a path of the server.
    static std::string NameOf(const String& url) { return url.ToStd().substr(1); }

private:
    Files::ZipWriter archive_;
    std::unordered_set<String> written_;
};

}  // namespace Vantrel::Clients
