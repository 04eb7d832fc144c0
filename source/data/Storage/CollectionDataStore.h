// What one collection holds, in a file of its own. All stores of a collection share one value. A change counts at once, and
// the file follows on a worker:
//
//     CollectionDataStore store(id);
//     co_await store.Load();
//     store.Save(level, description);
//     co_await store.Finish();
//
// A file that is changed by others than stores is read again. One that makes no sense is set aside before it is overwritten:
// it may hold what the user has gathered.
#pragma once
#include "Core/CollectionData.h"
#include "base/Task.h"

namespace Vantrel::Storage {

class CollectionDataStore {
public:
    // Reads nothing yet. Any thread may open one.
    explicit CollectionDataStore(const String& id);

    // Empty when there is no file, or one that makes no sense.
    Core::CollectionData GetData() const;
    // The same; at once when it is known, and otherwise a large file that has to be read does not hold up a frame.
    Task<Core::CollectionData> Load() const;
    // Whether there is a file, but one that makes no sense.
    bool IsUnreadable() const;

    // Grows with each change through a store, while one is open.
    int CountChanges() const;

    void SetShouldUpdate(bool shouldUpdate);
    // Items are told apart by their kind and name. Save puts the item first, in place of one of its name; Update leaves it
    // where that one was.
    void Save(const Shared<Core::IItem>& item, const String& description);
    void Update(const Shared<Core::IItem>& item, const String& description);
    void Remove(const Core::IItem& item);
    // Puts it so many places further; does nothing when there is no such place.
    void Move(const Core::IItem& item, int direction);
    void Delete();

    // While what this gives lives, changes wait; then they are written together.
    [[nodiscard]] std::shared_ptr<void> Batch() const;
    // Ends when all changes lie on the disk, after the files that the items need; fails when they cannot be written. They
    // count all the same, as long as a store is open.
    Task<> Finish() const;

private:
    struct Content;
    // Without data the file goes.
    void Change(std::optional<Core::CollectionData> data, const Shared<Core::IItem>& item = nullptr) const;

    std::shared_ptr<Content> content_;
};

}  // namespace Vantrel::Storage
