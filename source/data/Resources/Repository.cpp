#include "Resources/Repository.h"

#include "crypto/Crypto.h"
#include "files/DataFolder.h"

namespace Vantrel::AppData::Repository {

String GetHash(std::string_view bytes) { return Crypto::ToHex(Crypto::Sha1(bytes)); }

bool IsHash(const String& text) {
    return text.ViewOrEmpty().size() == 40 && std::ranges::all_of(text.View(), [](char c) {
        return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'f');
    });
}

String GetPath() { return Files::DataFolder::Path("Repository"); }

String GetPath(const String& hash) {
    if (!IsHash(hash)) throw Error("Not a hash: " + std::string(hash.ViewOrEmpty()));
    return Files::DataFolder::Path("Repository", hash);
}

bool Has(const String& hash) { return IsHash(hash) && Files::Exists(GetPath(hash).ToStd()); }

Task<String> Save(Bytes bytes, Files::Flush flush) {
    return RunOnWorker([bytes = std::move(bytes), flush, folder = GetPath()]() -> String {
        String hash = GetHash(*bytes);
        std::string path = Join(folder, "/", hash).ToStd();
        try {
            if (!Files::Exists(path)) Files::Write(path, *bytes, flush);
            return hash;
        } catch (const Error&) {
            return nullptr;
        }
    });
}

void Settle(const std::unordered_set<String>& hashes) {
    std::vector<std::string> names;
    for (auto& hash : hashes) {
        if (IsHash(hash)) names.push_back(hash.ToStd());
    }
    if (!names.empty()) Files::Settle(GetPath().ToStd(), names);
}

}  // namespace Vantrel::AppData::Repository
