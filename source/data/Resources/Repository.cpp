#include "Resources/Repository.h"

#include <ctime>
#include <filesystem>

#include "base/Try.h"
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

// A power cut may have left a new file empty, so an empty file counts only if its name is the hash of no bytes.
bool Has(const String& hash) {
    if (!IsHash(hash)) return false;
    std::string path = GetPath(hash).ToStd();
    return Files::Exists(path) && (Files::GetStamp(path).size > 0 || hash == GetHash(""));
}

// A file of another length is damaged, and is replaced. A file that already exists may have been written without a flush.
static bool IsStored(const std::string& folder, const String& hash, int64_t size, Files::Flush flush) {
    if (Files::GetStamp(folder + "/" + hash.ToStd()).size != size) return false;
    if (flush == Files::Flush::BeforeReplacing) Files::FlushFiles(folder, {hash.ToStd()});
    return true;
}

NewResource::NewResource(Files::Flush flush) : flush_(flush) {}

void NewResource::Write(std::string_view bytes) {
    constexpr size_t MostHeld = 1 << 20;
    if (held_.size() + bytes.size() > MostHeld) Spill();
    held_ += bytes;
}

void NewResource::Spill() {
    if (!file_) file_ = std::make_unique<Files::NewFile>(folder_);
    file_->Write(held_);
    sum_.Add(held_);
    size_ += std::ssize(held_);
    held_.clear();
}

void NewResource::Close() {
    if (file_) Spill();
    hash_ = file_ ? String(Crypto::ToHex(sum_.Finish())) : GetHash(held_);
    std::string path = folder_ + "/" + hash_.ToStd();
    if (IsStored(folder_, hash_, file_ ? size_ : std::ssize(held_), flush_)) return file_.reset();
    if (file_) file_->MoveTo(path, flush_);
    else Files::Write(path, held_, flush_);
}

Task<String> Save(Bytes bytes, Files::Flush flush) {
    return RunOnWorker([bytes = std::move(bytes), flush, folder = GetPath().ToStd()]() -> String {
        String hash = GetHash(*bytes);
        std::string path = folder + "/" + hash.ToStd();
        try {
            if (!IsStored(folder, hash, std::ssize(*bytes), flush)) Files::Write(path, *bytes, flush);
            return hash;
        } catch (const Error&) {
            return nullptr;
        }
    });
}

void FlushFiles(const std::unordered_set<String>& hashes) {
    std::vector<std::string> names;
    for (auto& hash : hashes) {
        if (IsHash(hash)) names.push_back(hash.ToStd());
    }
    if (!names.empty()) Files::FlushFiles(GetPath().ToStd(), names);
}

bool Repair(const std::string& name) {
    auto pathOf = [](const String& hash) { return GetPath(hash).ToStd(); };
    auto hashAt = [](const std::string& path) { return GetHash(Files::Read(path)); };
    std::string path = GetPath().ToStd() + "/" + name;
    for (bool isDamaged = false;; isDamaged = true) {
        auto stamp = Files::GetStamp(path);
        String hash = hashAt(path);
        if (hash == String(name)) return isDamaged;
        bool isTaken = Files::Exists(pathOf(hash)) && hashAt(pathOf(hash)) != hash;
        if (Files::GetStamp(path) != stamp) continue;  // the right one has just been downloaded
        if (isTaken) {
            Files::Exchange(path, pathOf(hash));
            continue;
        }
        std::filesystem::rename(path, pathOf(hash));
        return true;
    }
}

static int64_t ReadClock(clockid_t clock) {
    timespec time{};
    clock_gettime(clock, &time);
    return time.tv_sec * 1'000'000'000 + time.tv_nsec;
}

// Checks the files written in the last two minutes before the power cut: older ones had reached the disk. So had those that
// were still used more than two minutes after they were written. Files accessed since boot but before this start have
// already been checked.
static void RepairNewest(int64_t now, const CancellationToken& token) {
    constexpr int64_t LongestUnflushed = 120'000'000'000;
    int64_t bootTime = now - ReadClock(CLOCK_BOOTTIME), newestWrite = 0;
    auto files = Files::List(GetPath().ToStd());
    std::erase_if(files, [&](auto& file) { return file.lastWrite > bootTime || !IsHash(file.name); });
    for (auto& file : files) newestWrite = std::max(newestWrite, file.lastWrite);
    for (auto& file : files) {
        if (token.IsCancelled()) return;
        int64_t clearedAfter = std::min(bootTime, file.lastWrite + LongestUnflushed);
        bool mayBeDamaged = file.lastWrite >= newestWrite - LongestUnflushed &&
            (file.lastAccess <= clearedAfter || file.lastAccess >= now);
        if (mayBeDamaged) Try([&] { if (!Repair(file.name)) Files::MarkAccess(GetPath(file.name).ToStd()); });
    }
}
Task<> RepairAfterPowerCut() {
    int64_t now = ReadClock(CLOCK_REALTIME_COARSE);  // the clock that file times use
    return RunOnWorker([now](const CancellationToken& token) { RepairNewest(now, token); }, {});
}

}  // namespace Vantrel::AppData::Repository
