#include "Resources/Cache.h"

#include "Resources/Repository.h"
#include "Storage/StoreKinds.h"
#include "base/Frame.h"
#include "base/Limits.h"
#include "base/WallClock.h"
#include "files/DataFolder.h"

namespace Vantrel::AppData::Cache {

struct CacheEntry {
    RECORD(CacheEntry,
        (int64_t, time, Needed),
        (String, hash, Needed),
        (String, eTag, Optional),
        (String, lastModified, Optional))

    // An entry from the future was made while the clock was wrong.
    bool IsExpired() const {
        int64_t age = WallClock::FileTime() - time;
        return age < 0 || age > Day;
    }
    static constexpr int64_t Day = 24 * 60 * 60 * WallClock::FileTimePerSecond;
};
RECORDS(CacheEntry)

namespace {

struct Index {
    std::string path = Files::DataFolder::Path("AppData", "Cache");
    Storage::DictionaryStore<Shared<CacheEntry>> store{path};
    Ref<int> count{0};
    bool isWriteScheduled = false;
};
[[clang::no_destroy]] std::shared_ptr<Index> index;

void Write(Index& saved) {
    if (!std::exchange(saved.isWriteScheduled, false)) return;
    Files::WriteLater(saved.path, [entries = Storage::ToEntries(saved.store.data)] {
        return entries.IsEmpty() ? std::nullopt : std::optional(Json::SerializeWrapped(entries));
    }, Files::Flush::Later);
}

// Thousands of downloads change the index one after the other, and it is large: so it is written at most once a second. An
// entry that is lost costs one download.
Task<> WriteSoon(std::shared_ptr<Index> saved) {
    co_await Frame::Delay(1);
    Write(*saved);
}

void Save() {
    index->count.Set(index->store.data.Size());
    if (!std::exchange(index->isWriteScheduled, true)) Spawn(WriteSoon(index));
}

}  // namespace

void Initialize() {
    index = std::make_shared<Index>();
    index->store.Load();
    index->count.Set(index->store.data.Size());
    Lifetime::App().Enter([ending = index] { Write(*ending); });
}

Dep<int> Count() { return index->count; }

// Servers choose these texts, and every start has to read them, so long ones are not kept.
static bool IsShort(const String& url, const String& eTag, const String& lastModified) {
    size_t bytes = url.Size() + eTag.ViewOrEmpty().size() + lastModified.ViewOrEmpty().size();
    return Limits::RememberedBytes.Allows(static_cast<int64_t>(bytes));
}

void Set(const String& url, const String& hash, const String& eTag, const String& lastModified) {
    bool canRevalidate = !eTag.IsNullOrEmpty() || !lastModified.IsNullOrEmpty();
    if (!canRevalidate || !IsShort(url, eTag, lastModified)) index->store.data.Remove(url);
    else index->store.data.Set(url, CacheEntry{WallClock::FileTime(), hash, eTag, lastModified});
    Save();
}

std::optional<Found> TryGet(const String& url) {
    auto* entry = index->store.data.Find(url);
    if (!entry) return std::nullopt;
    return Found{(*entry)->IsExpired(), (*entry)->hash, (*entry)->eTag, (*entry)->lastModified};
}

void Forget(const String& url) {
    if (url.IsNullOrEmpty()) return;
    index->store.data.Remove(url);
    Save();
}

void Expire() {
    auto expired = index->store.data;
    for (auto& [url, entry] : index->store.data) expired.Set(url, CacheEntry{0, entry->hash, entry->eTag, entry->lastModified});
    index->store.data = std::move(expired);
    Save();
}

Task<> ForgetLost() {
    auto lost = co_await RunOnWorker([entries = Storage::ToEntries(index->store.data)] {
        std::unordered_set<String> hashes;
        for (auto& known : entries) {
            if (!Repository::Has(known.value->hash)) hashes.insert(known.value->hash);
        }
        return hashes;
    });
    if (lost.empty()) co_return;
    decltype(index->store.data) kept;
    for (auto& [url, entry] : index->store.data) {
        if (!lost.contains(entry->hash)) kept.Set(url, entry);
    }
    index->store.data = std::move(kept);
    Save();
}

void Delete() {
    index->store.data = {};
    Save();
}

}  // namespace Vantrel::AppData::Cache
