// What one collection holds, in a file of its own. Several stores of one collection may be open: each sees the others'
// changes at its next look.
#pragma once
#include "Core/CollectionData.h"
#include "Storage/FileStore.h"

namespace Vantrel::Storage {

class CollectionDataStore final : public FileStore<Core::CollectionData> {
public:
    explicit CollectionDataStore(const String& id);

    void SetShouldUpdate(bool shouldUpdate);

    // Items are told apart by their kind and name. Lists are changed in place, so nobody may walk one across a change.
    // Save puts the item first, in place of one of its name; Update leaves it where that one was.
    void Save(const Shared<Core::IItem>& item, const String& description);
    void Update(const Shared<Core::IItem>& item, const String& description);
    void Remove(const Core::IItem& item);
    // Swaps it with the one so many places further; does nothing when there is none.
    void Move(const Core::IItem& item, int direction);

protected:
    std::string Serialize(const Core::CollectionData& data) const override;
    Core::CollectionData Deserialize(std::string_view bytes) const override;
    Core::CollectionData GetDefault() const override { return Core::CollectionData::Empty(); }
};

}  // namespace Vantrel::Storage
