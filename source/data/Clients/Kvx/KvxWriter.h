// Writes a package file: what a source serves, in one archive. Each document and each file is an entry named by the path at
// which a server would serve it, so that a package can be read, and served, as a source (KvxClient.h).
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
    // Fails if the file already exists.
    explicit KvxWriter(const std::string& path) : archive_(path) {}

    // Does nothing if the path has been written before. Fails if the document is too long to be read again. Any thread may
    // write, but only one at a time.
    template <class T> void Write(const String& url, const T& document) {
        if (!written_.insert(url).second) return;
        std::string json = Json::Serialize(document);
        Limits::DocumentBytes.Check(std::ssize(json));
        archive_.Add(EntryNameOf(url), json);
    }
    // Copies a file of the repository into the package, and returns the reference to it there. A failed copy leaves no
    // entry.
    static Task<Shared<Core::Vrl>> WriteResource(
        std::shared_ptr<KvxWriter> writer, String hash, Ref<float> progress, CancellationToken token);
    // Finishes the archive; until then it cannot be read.
    void Close() { archive_.Close(); }

    // The name of the entry for a server's path.
    static std::string EntryNameOf(const String& url) { return url.ToStd().substr(1); }

private:
    Files::ZipWriter archive_;
    std::unordered_set<String> written_;
};

}  // namespace Vantrel::Clients
