#include "Transformers/CollectionTransformers.h"

#include "Clients/CustomServerClient.h"

namespace Vantrel::Transformers {

using Clients::CustomServerClient;

Task<Shared<Core::Vrl>> CollectionTransformer::Fetch(const Clients::Resource* resource, Item item, Client client) {
    return client->GetVrl(*resource, item, config);
}

Task<Transformer::Step> CollectionTransformer::Renew(Item item, Client client, bool isRoot) {
    auto details = co_await client->GetDetails(item, config);
    if (isRoot) description = details->description;
    co_await client->CheckCompatibility(details->item, config);
    co_return Step{details->item, client};
}

Task<Transformer::Step> CollectionCreateTransformer::Begin(Item item, Client client, bool) {
    co_return Step{item, client};
}

Task<Transformer::Step> CollectionSaverTransformer::Begin(Item item, Client client, bool isRoot) {
    if (!isRoot) co_return Step{item, client};
    co_return co_await Renew(item, client, isRoot);
}

Task<Transformer::Step> CollectionUpdaterTransformer::Begin(Item item, Client client, bool isRoot) {
    String source = item->Source();
    bool hasSource = !source.IsNullOrEmpty();
    // The details of the item around it have just brought this one.
    if (client->IsCustomServer() && (!hasSource || source == client->GetVL()->data)) co_return Step{item, client};
    if (hasSource) client = New<CustomServerClient>(nullptr, source);
    co_return co_await Renew(item, client, isRoot);
}

Task<Transformer::Step> CollectionImportTransformer::Begin(Item item, Client client, bool isRoot) {
    Step step{item, client};
    if (isRoot) step = co_await Renew(item, client, isRoot);
    if (shouldUpdate_ && !step.item->Source().IsNullOrEmpty()) step.client = nullptr;
    co_return step;
}

Task<> SaveItem(Item item, Client client, Storage::CollectionDataStore store, Web::RequestConfig config) {
    auto saver = New<CollectionSaverTransformer>(config);
    Item copy = co_await saver->Transform(item, client);
    co_await store.Load();
    store.Save(copy, saver->description);
}

Task<> ImportItem(
    Item item, Client package, Storage::CollectionDataStore store, bool shouldUpdate, Web::RequestConfig config) {
    auto importer = New<CollectionImportTransformer>(shouldUpdate, config);
    Item copy = co_await importer->Transform(item, package);
    store.Save(copy, importer->description);
}

Task<> UpdateItem(Item item, Handle<Clients::CollectionClient> collection, Web::RequestConfig config) {
    auto updater = New<CollectionUpdaterTransformer>(config);
    Item copy = co_await updater->Transform(item, collection);
    collection->store.Update(copy, updater->description);
}

}  // namespace Vantrel::Transformers
