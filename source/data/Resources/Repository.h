// Where the program keeps the bytes of resources: one file each, named by the hash of its bytes. Equal resources are kept
// once, and a file never changes, so whoever knows a hash needs no server.
#pragma once
#include <memory>
#include <unordered_set>

#include "Json/Json.h"
#include "base/Task.h"
#include "base/Values.h"
#include "base/Workers.h"
#include "crypto/Crypto.h"
#include "files/Gzip.h"
#include "files/NewFile.h"
#include "files/Stream.h"

namespace Vantrel::AppData::Repository {

// SHA-1 as 40 lowercase hexadecimal digits. Any thread may ask.
String GetHash(std::string_view bytes);
// Whether a text has the form of a hash. Texts from outside may become file names only if they do.
bool IsHash(const String& text);

String GetPath();
// Fails for a text that is no hash.
String GetPath(const String& hash);
bool Has(const String& hash);

// Writes a new file into the repository piece by piece, for content that is too large for memory. After Close the file is
// there and has its hash; without Close, nothing is left of it. Any thread may hold one.
class NewResource final : public Files::Sink {
public:
    explicit NewResource(Files::Flush flush = Files::Flush::BeforeReplacing);
    void Write(std::string_view bytes) override;
    void Close() override;
    const String& Hash() const { return hash_; }

private:
    void Spill();

    std::string folder_ = GetPath().ToStd();
    Files::Flush flush_;
    std::string held_;                      // small resources stay here until Close, without a temporary file
    std::unique_ptr<Files::NewFile> file_;  // for larger ones
    Crypto::Sha1Sum sum_;
    int64_t size_ = 0;
    String hash_;
};

// Returns the hash, or null if the file cannot be written. Files that can be downloaded again need no flush.
Task<String> Save(Bytes bytes, Files::Flush flush = Files::Flush::BeforeReplacing);
// Waits until those of these files that exist are on the disk. Any thread may call this.
void FlushFiles(const std::unordered_set<String>& hashes);
// Saves the record as a compressed document and returns its hash. Fails if it cannot be written.
template <class T> Task<String> SaveJson(T record) {
    return RunOnWorker([record] {
        NewResource file;
        file.Write(Files::Gzip(Json::Serialize(record)));
        file.Close();
        return file.Hash();
    });
}

// Renames a damaged file to the hash of its current content, so that the right one can be downloaded again. If another
// damaged file has that name, the two swap names, and the other one is checked next. Returns whether the file was damaged.
// Reads whole files, so call this on a worker.
bool Repair(const std::string& name);
// Downloads are not flushed, so a power cut may damage the newest ones. The first start after a boot checks them.
Task<> RepairAfterPowerCut();

}  // namespace Vantrel::AppData::Repository
