// Where the program keeps the bytes of resources: one file each, named by the hash of its bytes. Equal resources are kept
// once, and a file never changes, so whoever knows a hash needs no server.
#pragma once
#include <unordered_set>

#include "Json/Json.h"
#include "base/Task.h"
#include "base/Values.h"
#include "base/Workers.h"
#include "files/Files.h"
#include "files/Gzip.h"

namespace Vantrel::AppData::Repository {

// SHA-1 as 40 lowercase hexadecimal digits. Any thread may ask.
String GetHash(std::string_view bytes);
// Whether a text could be a hash at all. Texts from outside become file names only if so.
bool IsHash(const String& text);

String GetPath();
// Fails for a text that is no hash.
String GetPath(const String& hash);
bool Has(const String& hash);

// Gives the hash, or null when the file cannot be written. What can be downloaded again need not wait for the disk.
Task<String> Save(Bytes bytes, Files::Flush flush = Files::Flush::BeforeReplacing);
// Waits until these files lie on the disk, as far as they are here. Any thread may call this.
void Settle(const std::unordered_set<String>& hashes);
// The record's compressed document.
template <class T> Task<String> SaveJson(T record) {
    Bytes bytes = co_await RunOnWorker([record]() -> Bytes { return Files::Gzip(Json::Serialize(record)); });
    co_return co_await Save(bytes);
}

}  // namespace Vantrel::AppData::Repository
