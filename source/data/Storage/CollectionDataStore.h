// The items of one collection, in a file of its own. All stores of a collection share one value. A change takes effect at
// once, and a worker writes the file soon afterwards:
//
//     CollectionDataStore store(id);
//     co_await store.Load();
//     store.Save(level, description);
//     co_await store.Finish();
//
// If something other than a store changes the file, it is read again. A file that cannot be parsed is set aside
// (Files::SetAside) before it is overwritten: it may hold what the user has collected.
#pragma once
#include "Core/CollectionData.h"
#include "base/Task.h"

namespace Vantrel::Storage {

class CollectionDataStore {
public:
    // Does not read the file yet. Any thread may create a store.
    explicit CollectionDataStore(const String& id);

    // Empty if there is no file, or if it cannot be parsed.
    Core::CollectionData GetData() const;
    // The same without blocking a frame: returns at once if the data is in memory, and reads the file on a worker otherwise.
    Task<Core::CollectionData> Load() const;
    // Whether there is a file that cannot be parsed.
    bool IsUnreadable() const;

    // The number of changes made through any store of this collection. Starts over once no store is open.
    int CountChanges() const;

    void SetShouldUpdate(bool shouldUpdate);
    // An item is identified by its kind and name. Save replaces an item of the same name and puts the new one first; Update
    // replaces it where it is, or saves the item as a new one.
    void Save(const Shared<Core::IItem>& item, const String& description);
    void Update(const Shared<Core::IItem>& item, const String& description);
    void Remove(const Core::IItem& item);
    // Moves the item `direction` places further on; does nothing if there is no such place.
    void Move(const Core::IItem& item, int direction);
    void Delete();

    // While the returned object lives, changes are not written; afterwards they are written together.
    [[nodiscard]] std::shared_ptr<void> Batch() const;
    // Ends when the files that the items need, and then all changes, are on the disk. Fails if they cannot be written; the
    // changes then still apply as long as a store is open.
    Task<> Finish() const;

private:
    struct Content;
    // Deletes the file if there is no data.
    void Change(std::optional<Core::CollectionData> data, const Shared<Core::IItem>& item = nullptr) const;

    std::shared_ptr<Content> content_;
};

}  // namespace Vantrel::Storage
