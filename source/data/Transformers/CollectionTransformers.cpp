#include "Transformers/CollectionTransformers.h"

#include "Clients/CustomServerClient.h"
#include "Core/ServerAddress.h"
#include "I18n/Routes.h"
#include "Internationalization/TextKeys.h"
#include "Resources/Repository.h"

namespace Vantrel::Transformers {

using Clients::CustomServerClient, Core::ItemType, Core::ReplayItem;

Task<Shared<Core::Vrl>> CollectionTransformer::CopyFile(const Clients::Resource* resource, Item item, Client client) {
    return GetFile(resource, item, client);
}

Task<Transformer::Original> CollectionTransformer::FetchNewest(Item item, Client client) {
    auto details = co_await client->GetDetails(item, config);
    if (IsRoot(item)) description = details->description;
    co_await client->CheckCompatibility(details->item, config);
    co_return Original{details->item, client};
}

Task<Transformer::Original> CollectionCreateTransformer::FindOriginal(Item item, Client client) {
    co_return Original{item, client};
}

Task<Transformer::Original> CollectionSaverTransformer::FindOriginal(Item item, Client client) {
    if (!IsRoot(item)) co_return Original{item, client};
    co_return co_await FetchNewest(item, client);
}

Task<Transformer::Original> CollectionUpdaterTransformer::FindOriginal(Item item, Client client) {
    String source = item->Source();
    bool hasSource = !source.IsNullOrEmpty();
    bool isJustFetched = client->IsCustomServer() && (!hasSource || Core::IsSameServer(source, client->GetVL()->data));
    if (isJustFetched) co_return Original{item, client};  // this item has just come with the details of the one around it
    if (!IsRoot(item) && !hasSource) co_return Original{item, client};
    if (hasSource) client = New<CustomServerClient>(nullptr, source);
    co_return co_await FetchNewest(item, client);
}

Task<Transformer::Original> CollectionImportTransformer::FindOriginal(Item item, Client client) {
    Original original{item, client};
    if (IsRoot(item)) original = co_await FetchNewest(item, client);
    bool isUpdatedWhole = shouldUpdate_ && !IsRecordedPlay(*root.item) && !original.item->Source().IsNullOrEmpty();
    if (isUpdatedWhole) original.client = nullptr;
    co_return original;
}

Task<Shared<Core::Vrl>> CollectionImportTransformer::CopyFile(const Clients::Resource* resource, Item item, Client client) {
    auto& vrl = resource->In(*item);
    bool isPacked = vrl && vrl->url.ViewOrEmpty().starts_with('/');
    bool isOfPlayedLevel = IsRecordedPlay(*root.item) && item->GetType() != ItemType::Replay;
    bool isLeftToServer = shouldUpdate_ && isOfPlayedLevel && root.item->CanUpdate() && !isPacked;
    co_return isLeftToServer ? vrl : co_await GetFile(resource, item, client);
}

// ---- Items that the collection already has ----

static Item FindSaved(const Core::CollectionData& data, const Core::IItem& item) {
    auto& items = data.GetItems(item.GetType());
    int index = Core::CollectionData::FindIndex(items, item.Name());
    return index < 0 ? Item() : items[index]->item;
}

// Whether the copy is a new version of the saved item, and may replace it without a question. Only a server's own address
// proves where an item is from: any server can name another source, or answer with another item.
static bool MayReplace(const Item& saved, const Item& copy, const Item& wanted, const Client& client) {
    auto server = client.As<CustomServerClient>();
    String source = copy->Source();
    bool isSourceProven = !source.IsNullOrEmpty() && (!server || Core::IsSameServer(server->address, source));
    if (isSourceProven && IsSameItem(*copy, *saved) && copy->Name() == wanted->Name()) return true;
    return Json::Serialize(copy) == Json::Serialize(saved);
}

// Fails if the user wants to keep the saved item.
static Task<> AskToReplace(Item saved, Web::RequestConfig config) {
    auto question = [title = saved->Title()] {
        return I18n::Routes.Server.ReplaceConfirmation.Description(I18n::Text(title));
    };
    bool isWanted = config.router && co_await config.router->ShowConfirmation(question, config.token);
    config.token.ThrowIfCancelled();
    if (isWanted) co_return;
    auto kept = std::make_exception_ptr(Error("Kept: item.Name=" + saved->Name().ToStd()));
    if (config.router) config.router->GiveUp(kept);
    std::rethrow_exception(kept);
}

// ---- Saving, importing and updating ----

Task<int> SaveItem(Item item, Client client, Storage::CollectionDataStore store, Web::RequestConfig config) {
    auto saver = New<CollectionSaverTransformer>(config);
    Item copy = co_await saver->Transform(item, client);
    Item saved = FindSaved(co_await store.Load(), *copy);
    if (saved && !MayReplace(saved, copy, item, client)) co_await AskToReplace(saved, config);
    store.Save(copy, saver->description);
    co_return saver->MissingFiles();
}

Task<int> ImportItem(
    Item item, Client package, Storage::CollectionDataStore store, bool shouldUpdate, Web::RequestConfig config) {
    auto importer = New<CollectionImportTransformer>(shouldUpdate, config);
    Item copy = co_await importer->Transform(item, package);
    store.Save(copy, importer->description);
    co_return importer->MissingFiles();
}

// ---- Updates of recorded plays ----

namespace {

// Copies a recorded play. Files that it lacks are taken from its newest version.
class ReplayCompleter final : public CollectionCreateTransformer {
public:
    ReplayCompleter(Web::RequestConfig config, const Item& newest)
        : CollectionCreateTransformer(std::move(config)), newest_(newest.As<ReplayItem>()) {}

private:
    Task<Shared<Core::Vrl>> CopyFile(const Clients::Resource* resource, Item item, Client client) override {
        auto newest = resource->In(*FindNewest(item));
        try {
            auto own = co_await GetFile(resource, item, client);  // null if it is optional and absent
            co_return own ? own : newest;
        } catch (const std::exception&) {
            if (Core::Vrl::IsNullOrEmpty(newest)) throw;
        }
        co_return newest;
    }
    // What has this place in the newest version, whatever its name is by now.
    Item FindNewest(const Item& item) const {
        ItemType kind = item->GetType();
        auto& level = newest_->level;
        if (kind == ItemType::Replay) return newest_;
        if (kind == ItemType::Level) return level;
        if (kind == ItemType::Engine) return level->engine;
        bool isEnginesOwn = item == root.item.As<ReplayItem>()->level->engine->Get(kind);
        auto& use = level->GetUse(kind);
        return isEnginesOwn || use->useDefault ? level->engine->Get(kind) : use->item;
    }

    Shared<ReplayItem> newest_;
};

}  // namespace

// Older packages have none. Such a replay gets everything anew, so that its files fit together.
static bool HasItsChart(const Item& replay) {
    return AppData::Repository::Has(Core::Vrl::GetHash(replay.As<ReplayItem>()->level->data));
}

// Adds only the files that the replay lacks.
static Task<int> CompleteReplay(Item replay, Handle<Clients::CollectionClient> collection, Web::RequestConfig config) {
    auto silent = config;
    silent.router = nullptr;
    auto check = New<CollectionCreateTransformer>(silent);
    co_await check->Transform(replay, collection);
    if (check->MissingFiles() == 0) co_return 0;
    auto updater = New<CollectionUpdaterTransformer>(config);
    auto completer = New<ReplayCompleter>(silent, co_await updater->Transform(replay, collection));
    collection->store.Update(co_await completer->Transform(replay, collection), updater->description);
    co_return completer->MissingFiles();
}

Task<int> UpdateItem(Item item, Handle<Clients::CollectionClient> collection, Web::RequestConfig config) {
    if (IsRecordedPlay(*item) && HasItsChart(item)) co_return co_await CompleteReplay(item, collection, config);
    auto updater = New<CollectionUpdaterTransformer>(config);
    Item copy = co_await updater->Transform(item, collection);
    Item saved = FindSaved(co_await collection->store.Load(), *copy);
    if (saved && copy->Name() != item->Name()) co_await AskToReplace(saved, config);
    collection->store.Update(copy, updater->description);
    co_return updater->MissingFiles();
}

}  // namespace Vantrel::Transformers
