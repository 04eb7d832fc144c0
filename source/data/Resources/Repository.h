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
// Whether a text could be a hash at all. Texts from outside become file names only if so.
bool IsHash(const String& text);

String GetPath();
// Fails for a text that is no hash.
String GetPath(const String& hash);
bool Has(const String& hash);

// Bytes on their way into the repository, for what is too large to be held in memory. Once it is closed they are there, and
// have their hash; when it is dropped before, nothing is left of them. Any thread may hold one.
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
    std::string held_;                      // most resources are small and need no temporary file before all is there
    std::unique_ptr<Files::NewFile> file_;  // the others
    Crypto::Sha1Sum sum_;
    int64_t size_ = 0;
    String hash_;
};

// Gives the hash, or null when the file cannot be written. What can be downloaded again need not wait for the disk.
Task<String> Save(Bytes bytes, Files::Flush flush = Files::Flush::BeforeReplacing);
// Waits until these files lie on the disk, as far as they are here. Any thread may call this.
void Settle(const std::unordered_set<String>& hashes);
// The record's compressed document. Fails when it cannot be written.
template <class T> Task<String> SaveJson(T record) {
    return RunOnWorker([record] {
        NewResource file;
        file.Write(Files::Gzip(Json::Serialize(record)));
        file.Close();
        return file.Hash();
    });
}

// A file that has changed on the disk goes to the name of what it holds now, so that the right one can be had again. A damaged
// one that is there already changes places with it, and is looked at next. Gives whether the file was damaged. Long work.
bool Repair(const std::string& name);
// What can be downloaded again has not waited for the disk. So the first start after a power cut looks at what was new then.
Task<> RepairAfterPowerCut();

}  // namespace Vantrel::AppData::Repository
