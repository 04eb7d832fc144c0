// The four ways in which an item gets into a collection. Each puts the item's files into the repository, for use without a
// network.
#pragma once
#include "Clients/Collection/CollectionClient.h"
#include "Transformers/Transformer.h"

namespace Vantrel::Transformers {

class CollectionTransformer : public Transformer {
public:
    // The copied item's description, as its source gives it; null for none.
    String description;

    explicit CollectionTransformer(Web::RequestConfig config, bool allFilesNeeded = true)
        : Transformer(std::move(config), allFilesNeeded) {}

protected:
    // Fetches the newest record of an item, and fails if this program cannot use it.
    Task<Original> FetchNewest(Item item, Client client);
    Task<Shared<Core::Vrl>> CopyFile(const Clients::Resource* resource, Item item, Client client) override;
};

// An item that the program itself has created, such as a replay. Files of the items within it may be missing.
class CollectionCreateTransformer : public CollectionTransformer {
public:
    explicit CollectionCreateTransformer(Web::RequestConfig config) : CollectionTransformer(std::move(config), false) {}

private:
    Task<Original> FindOriginal(Item item, Client client) override;
};

// An item from any source.
class CollectionSaverTransformer final : public CollectionTransformer {
public:
    using CollectionTransformer::CollectionTransformer;

private:
    Task<Original> FindOriginal(Item item, Client client) override;
};

// Fetches an item of a collection again from the server that it came from. The items within it may come from other servers.
class CollectionUpdaterTransformer final : public CollectionTransformer {
public:
    using CollectionTransformer::CollectionTransformer;

private:
    Task<Original> FindOriginal(Item item, Client client) override;
};

// An item from a package. With `shouldUpdate`, items that came from a server stay as they are in the package, since they are
// updated from that server afterwards. Only a recorded play gets what the package has of its level.
class CollectionImportTransformer final : public CollectionTransformer {
public:
    CollectionImportTransformer(bool shouldUpdate, Web::RequestConfig config)
        : CollectionTransformer(std::move(config)), shouldUpdate_(shouldUpdate) {}

private:
    Task<Original> FindOriginal(Item item, Client client) override;
    Task<Shared<Core::Vrl>> CopyFile(const Clients::Resource* resource, Item item, Client client) override;

    bool shouldUpdate_;
};

// Each changes the collection at once, or fails and leaves it as it is if a file of the item cannot be fetched. It returns
// the number of files that the item should have but came without. Before reporting success, wait for the collection's file,
// once for any number of items:
//
//     int missing = co_await SaveItem(level, client, store, config);
//     co_await store.Finish();
Task<int> SaveItem(Item item, Client client, Storage::CollectionDataStore store, Web::RequestConfig config);
Task<int> ImportItem(
    Item item, Client package, Storage::CollectionDataStore store, bool shouldUpdate, Web::RequestConfig config);
Task<int> UpdateItem(Item item, Handle<Clients::CollectionClient> collection, Web::RequestConfig config);

}  // namespace Vantrel::Transformers
