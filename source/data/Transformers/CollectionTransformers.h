// The four ways in which an item comes into a collection. Each leaves its files in the repository, so that it can be used
// without a network.
#pragma once
#include "Clients/Collection/CollectionClient.h"
#include "Transformers/Transformer.h"

namespace Vantrel::Transformers {

class CollectionTransformer : public Transformer {
public:
    // What the item's source says of the copied item; null for none.
    String description;

    explicit CollectionTransformer(Web::RequestConfig config, bool allFilesNeeded = true)
        : Transformer(std::move(config), allFilesNeeded) {}

protected:
    // The newest record of an item, which must be one that this program can use.
    Task<Step> Renew(Item item, Client client, bool isRoot);
    Task<Shared<Core::Vrl>> Fetch(const Clients::Resource* resource, Item item, Client client) override;
};

// An item that the program itself has made. What it has of others may lack files.
class CollectionCreateTransformer final : public CollectionTransformer {
public:
    explicit CollectionCreateTransformer(Web::RequestConfig config) : CollectionTransformer(std::move(config), false) {}

private:
    Task<Step> Begin(Item item, Client client, bool isRoot) override;
};

// An item from any source.
class CollectionSaverTransformer final : public CollectionTransformer {
public:
    using CollectionTransformer::CollectionTransformer;

private:
    Task<Step> Begin(Item item, Client client, bool isRoot) override;
};

// An item of a collection, anew from the server that it came from. What is in it may come from other servers.
class CollectionUpdaterTransformer final : public CollectionTransformer {
public:
    using CollectionTransformer::CollectionTransformer;

private:
    Task<Step> Begin(Item item, Client client, bool isRoot) override;
};

// An item from a package. One that is to be updated from its server afterwards is kept as the package has it.
class CollectionImportTransformer final : public CollectionTransformer {
public:
    CollectionImportTransformer(bool shouldUpdate, Web::RequestConfig config)
        : CollectionTransformer(std::move(config)), shouldUpdate_(shouldUpdate) {}

private:
    Task<Step> Begin(Item item, Client client, bool isRoot) override;
    bool shouldUpdate_;
};

// Each changes the collection at once, or fails and leaves it as it is when a file of the item cannot be had. It gives the
// number of files that the item should have but came without. Whoever reports success waits for the collection's file first,
// once for however many items:
//
//     int missing = co_await SaveItem(level, client, store, config);
//     co_await store.Finish();
Task<int> SaveItem(Item item, Client client, Storage::CollectionDataStore store, Web::RequestConfig config);
Task<int> ImportItem(
    Item item, Client package, Storage::CollectionDataStore store, bool shouldUpdate, Web::RequestConfig config);
Task<int> UpdateItem(Item item, Handle<Clients::CollectionClient> collection, Web::RequestConfig config);

}  // namespace Vantrel::Transformers
