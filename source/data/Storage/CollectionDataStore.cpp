#include "Storage/CollectionDataStore.h"

#include <mutex>
#include <ranges>
#include <unordered_set>

#include "Extensions/ArrayExtensions.h"
#include "Json/Json.h"
#include "Json/Validator.h"
#include "Resources/Repository.h"
#include "base/Limits.h"
#include "base/Workers.h"
#include "files/BackgroundWrites.h"
#include "files/DataFolder.h"

namespace Vantrel::Storage {

using Core::CollectionData, Core::CollectionItem, Core::IItem, Core::ItemType;

// A worker may read or write the file at any time, so the mutex guards all members that follow it.
struct CollectionDataStore::Content {
    const std::string path;
    int openBatches = 0;  // main thread only

    std::mutex mutex;
    CollectionData data;
    std::vector<Shared<CollectionItem>> added;  // saved, but not in `data` yet, oldest first: there may be thousands
    std::optional<Files::Stamp> stamp;          // the file's stamp when it was last read or written; none before that
    bool isUnreadable = false, isDeleted = false;
    std::atomic<int> changes = 0;             // counts changes; atomic, since a frame may ask while a worker holds the mutex
    int writtenChanges = 0;                   // the value of `changes` when the file was last written
    std::unordered_set<String> neededHashes;  // hashes of the files that items changed since the last write refer to

    bool HasChanges() const { return writtenChanges != changes; }
    bool IsCurrent(const Files::Stamp& now) const { return HasChanges() || stamp == now; }

    // The current data, including the added items.
    const CollectionData& GetCurrent() {
        Load();
        for (ItemType kind : CollectionData::Kinds) PutInFront(kind);
        added.clear();
        return data;
    }

    // The same, but returns nothing if the file has to be read first, or if a worker holds the mutex.
    std::optional<CollectionData> TryGetCurrent() {
        std::unique_lock lock(mutex, std::try_to_lock);
        if (!lock || !IsCurrent(Files::GetStamp(path))) return {};
        return GetCurrent();
    }

    void Load() {
        // Taken before reading, so that a change during the read is noticed next time.
        auto now = Files::GetStamp(path);
        if (IsCurrent(now)) return;
        stamp = now;
        data = CollectionData::Empty();
        isUnreadable = false;
        try {
            if (Files::Exists(path)) data = *Validator::Validate(Json::Deserialize<CollectionData>(Files::Read(path)));
        } catch (const std::exception&) {
            isUnreadable = true;
        }
    }

    // Also remembers the files that the item needs: they have to be on the disk before the collection refers to them.
    void CountChange(bool isDeletedNow, const Shared<IItem>& item) {
        isDeleted = isDeletedNow;
        ++changes;
        for (auto& hash : item ? item->GetHashes() : Core::Hashes()) neededHashes.insert(hash);
    }

    // Puts the added items of a kind in front, newest first. They replace older items of the same names.
    void PutInFront(ItemType kind) {
        std::vector<Shared<CollectionItem>> items;
        std::unordered_set<String> names;
        for (auto& entry : added | std::views::reverse) {
            bool isWanted = entry->item->GetType() == kind && names.insert(entry->item->Name()).second;
            if (isWanted) items.push_back(entry);
        }
        if (items.empty()) return;
        for (auto& entry : data.GetItems(kind)) {
            if (!names.contains(entry->item->Name())) items.push_back(entry);
        }
        data.GetItems(kind) = std::move(items);
    }

    void Write() {
        std::unique_lock lock(mutex);
        if (!HasChanges()) return;
        int savedChanges = changes;
        auto document = isDeleted ? std::nullopt : std::optional(GetCurrent());
        bool shouldSetAside = isUnreadable;
        auto hashes = std::exchange(neededHashes, {});
        lock.unlock();
        try {
            AppData::Repository::FlushFiles(hashes);
            if (shouldSetAside && document) Files::SetAside(path);
            if (document) Files::Write(path, Json::Serialize(*document), Files::Flush::BeforeReplacing);
            else Files::DeleteForGood(path);
        } catch (...) {  // the next attempt has to flush these files, too
            lock.lock();
            neededHashes.merge(hashes);
            throw;
        }
        lock.lock();
        isUnreadable = false;
        writtenChanges = savedChanges;
        stamp = Files::GetStamp(path);
    }
};

CollectionDataStore::CollectionDataStore(const String& id) {
    [[clang::no_destroy]] static std::unordered_map<std::string, std::weak_ptr<Content>> openContents;
    static std::mutex mutex;
    std::lock_guard lock(mutex);
    std::string path = Files::DataFolder::Path("Collections", id);
    auto& known = openContents[path];
    content_ = known.lock();
    if (!content_) known = content_ = std::make_shared<Content>(path);
}

CollectionData CollectionDataStore::GetData() const {
    std::lock_guard lock(content_->mutex);
    return content_->GetCurrent();
}

static Task<CollectionData> AsTask(CollectionData data) { co_return data; }

Task<CollectionData> CollectionDataStore::Load() const {
    if (auto data = content_->TryGetCurrent()) return AsTask(*data);
    return RunOnWorker([store = *this] { return store.GetData(); });
}

bool CollectionDataStore::IsUnreadable() const {
    std::lock_guard lock(content_->mutex);
    content_->GetCurrent();
    return content_->isUnreadable;
}

// ---- Changes ----

int CollectionDataStore::CountChanges() const { return content_->changes; }

static void WriteSoon(auto content) {
    Files::ChangeLater(content->path, [content] { content->Write(); });
}

void CollectionDataStore::Change(std::optional<CollectionData> data, const Shared<IItem>& item) const {
    {
        std::lock_guard lock(content_->mutex);
        content_->data = data ? *data : CollectionData::Empty();
        content_->added.clear();
        content_->CountChange(!data, item);
    }
    if (content_->openBatches == 0) WriteSoon(content_);
}

std::shared_ptr<void> CollectionDataStore::Batch() const {
    ++content_->openBatches;
    return std::shared_ptr<void>(nullptr, [content = content_](void*) {
        if (--content->openBatches == 0) WriteSoon(content);
    });
}

Task<> CollectionDataStore::Finish() const {
    WriteSoon(content_);  // a batch may have held the write back
    return Files::Finished(content_->path);
}

void CollectionDataStore::Delete() { Change(std::nullopt); }

void CollectionDataStore::SetShouldUpdate(bool shouldUpdate) {
    CollectionData data = GetData();
    data.shouldUpdate = shouldUpdate;
    Change(data);
}

static void CheckName(const IItem& item) { Limits::ItemNameBytes.Check(std::ssize(item.Name().ViewOrEmpty())); }

void CollectionDataStore::Save(const Shared<IItem>& item, const String& description) {
    CheckName(*item);
    {
        std::lock_guard lock(content_->mutex);
        content_->Load();
        (void)content_->data.GetItems(item->GetType());  // throws for a kind that no collection keeps
        content_->added.push_back(CollectionItem{item, description});
        content_->CountChange(false, item);
    }
    if (content_->openBatches == 0) WriteSoon(content_);
}

void CollectionDataStore::Update(const Shared<IItem>& item, const String& description) {
    CheckName(*item);
    CollectionData data = GetData();
    auto& items = data.GetItems(item->GetType());
    int index = CollectionData::FindIndex(items, item->Name());
    if (index < 0) return Save(item, description);
    items = Extensions::Replace(items, index, CollectionItem{item, description});
    Change(data, item);
}

void CollectionDataStore::Remove(const IItem& item) {
    CollectionData data = GetData();
    auto& items = data.GetItems(item.GetType());
    int index = CollectionData::FindIndex(items, item.Name());
    if (index < 0) return;
    items = Extensions::Remove(items, index);
    Change(data);
}

void CollectionDataStore::Move(const IItem& item, int direction) {
    CollectionData data = GetData();
    auto& items = data.GetItems(item.GetType());
    int index = CollectionData::FindIndex(items, item.Name()), target = index + direction;
    if (index < 0 || target < 0 || target >= items.Size()) return;
    items = Extensions::Move(items, index, target);
    Change(data);
}

}  // namespace Vantrel::Storage
