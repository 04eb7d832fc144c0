#include "AppData/Cache.h"

#include "Storage/StoreKinds.h"
#include "base/Frame.h"
#include "base/WallClock.h"
#include "base/Workers.h"
#include "files/DataFolder.h"

namespace Vantrel::AppData::Cache {

struct CacheEntry {
    RECORD(CacheEntry,
        (int64_t, time, Needed),
        (String, hash, Needed),
        (String, eTag, Optional),
        (String, lastModified, Optional))

    bool IsExpired() const { return WallClock::FileTime() - time > Day; }
    static constexpr int64_t Day = 24 * 60 * 60 * WallClock::FileTimePerSecond;
};
RECORDS(CacheEntry)

namespace {

// What the workers share with the index.
struct Writing {
    std::mutex mutex;
    bool hasEnded = false;  // the last write has been made
};

struct Index {
    std::string path = Files::DataFolder::Path("AppData", "Cache");
    Storage::DictionaryStore<Shared<CacheEntry>> store{path};
    Ref<int> count{0};
    bool hasChanged = false, isScheduled = false;
    std::shared_ptr<Writing> writing = std::make_shared<Writing>();
};
[[clang::no_destroy]] std::shared_ptr<Index> index;

// Thousands of downloads change the index one after the other, and it is large: so it is written on a worker and at most
// once a second. An entry that is lost costs one download.
Task<> SaveSoon(std::shared_ptr<Index> saved) {
    co_await Frame::Delay(1);
    saved->isScheduled = false;
    co_await RunOnWorker([path = saved->path, writing = saved->writing, entries = Storage::ToEntries(saved->store.data)] {
        std::lock_guard lock(writing->mutex);
        if (writing->hasEnded) return;
        if (entries.IsEmpty()) Files::Delete(path);
        else Files::Write(path, Json::SerializeWrapped(entries));
    });
}

void SaveAtTheEnd(Index& saved) {
    std::lock_guard lock(saved.writing->mutex);
    saved.writing->hasEnded = true;
    if (saved.hasChanged) saved.store.Save();
}

void Save() {
    index->count.Set(index->store.data.Size());
    index->hasChanged = true;
    if (!std::exchange(index->isScheduled, true)) Spawn(SaveSoon(index));
}

}  // namespace

void Initialize() {
    index = std::make_shared<Index>();
    index->store.Load();
    index->count.Set(index->store.data.Size());
    Lifetime::App().Enter([ending = index] { SaveAtTheEnd(*ending); });
}

Dep<int> Count() { return index->count; }

void Set(const String& url, const String& hash, const String& eTag, const String& lastModified) {
    if (eTag.IsNullOrEmpty() && lastModified.IsNullOrEmpty()) index->store.data.Remove(url);
    else index->store.data.Set(url, CacheEntry{WallClock::FileTime(), hash, eTag, lastModified});
    Save();
}

std::optional<Found> TryGet(const String& url) {
    auto* entry = index->store.data.Find(url);
    if (!entry) return std::nullopt;
    return Found{(*entry)->IsExpired(), (*entry)->hash, (*entry)->eTag, (*entry)->lastModified};
}

void Expire() {
    auto expired = index->store.data;
    for (auto& [url, entry] : index->store.data) expired.Set(url, CacheEntry{0, entry->hash, entry->eTag, entry->lastModified});
    index->store.data = std::move(expired);
    Save();
}

void Delete() {
    index->store.data = {};
    Save();
}

}  // namespace Vantrel::AppData::Cache
