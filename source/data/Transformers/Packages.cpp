#include "Transformers/Packages.h"

#include "AppData/Collections.h"
#include "Clients/Kvx/KvxClient.h"
#include "Extensions/ArrayExtensions.h"
#include "I18n/Routes.h"
#include "Resources/Repository.h"
#include "Transformers/CollectionTransformers.h"
#include "crypto/Crypto.h"
#include "files/DiskError.h"

namespace Vantrel::Transformers {

using namespace Core;
using namespace Core::Server;
using AppData::Collection, Clients::CollectionClient, Clients::KvxClient, Clients::KvxWriter, Package::PackageInfo;
using Storage::CollectionDataStore, Web::RequestConfig;
using Items = CollectionData::Items;

// ---- From a collection to a package ----

std::string GetPackageName(const String& title) {
    std::string name;
    bool isReplaced = false;
    for (char c : title.View()) {
        bool wasReplaced = std::exchange(isReplaced, (c >= 0 && c <= ' ') || std::string_view("\x7f<>:\"/\\|?*.").contains(c));
        if (!isReplaced) name += c;
        else if (!wasReplaced) name += '-';
    }
    // File names may have 255 bytes, and must not end within a character.
    size_t end = std::min<size_t>(name.size(), 251);
    while (end < name.size() && (name[end] & 0xc0) == 0x80) --end;
    return name.substr(0, end) + ".kvx";
}

// Copies the items' files into the package, and returns the items with references to them.
static Task<Items> CopyItems(Items items, Handle<KvxTransformer> transformer, Handle<CollectionClient> collection) {
    auto copy = [](Shared<CollectionItem> entry, Handle<KvxTransformer> copier, Handle<CollectionClient> source)
        -> Task<Shared<CollectionItem>> {
        co_return CollectionItem{co_await copier->Transform(entry->item, source), entry->description};
    };
    return Extensions::MapInTurn(items, [=](auto& entry) { return copy(entry, transformer, collection); });
}

static void WriteItems(
    KvxWriter& writer, ItemType kind, const Items& items, const Shared<Vrl>& banner, const CancellationToken& token) {
    auto noActions = [] { return Array<Shared<ServerForm>>({}); };
    writer.Write(ServerItemInfo::GetUrl(kind),
        ServerItemInfo{.sections = {Clients::MakeNewestSection(kind, items)}, .banner = banner});
    auto all = Extensions::Map(items, [](auto& entry) { return entry->item; });
    writer.Write(ServerItemList::GetUrl(kind), ServerItemList{.pageCount = 1, .items = all});
    for (int i = 0; i < items.Size(); ++i) {
        token.ThrowIfCancelled();
        writer.Write(ServerItemDetails::GetUrl(kind, items[i]->item->Name()),
            ServerItemDetails{
                .item = items[i]->item,
                .description = items[i]->description,
                .actions = noActions(),
                .leaderboards = Array<Shared<ServerItemLeaderboard>>({}),
                .sections = {Clients::MakeNewestSection(kind, items, i + 1)},
            });
    }
}

Task<int> ExportPackage(Handle<CollectionClient> collection, KvxTransformMode mode, std::string path, RequestConfig config) {
    auto writer = std::make_shared<KvxWriter>(path);
    auto transformer = New<KvxTransformer>(writer, mode, config);
    Shared<Vrl> banner;  // if its file is lost, the collection is exported without it
    if (AppData::Repository::Has(collection->bannerHash)) {
        banner = co_await KvxWriter::WriteResource(writer, collection->bannerHash, config.progress, config.token);
    }
    CollectionData data = co_await collection->store.Load();
    for (ItemType kind : CollectionData::Kinds) {
        Items& items = data.GetItems(kind);
        if (mode == KvxTransformMode::SourceOnly) {
            auto kept = items.Items();
            std::erase_if(kept, [](auto& entry) { return entry->item->Source().IsNullOrEmpty(); });
            items = kept;
        }
        items = co_await CopyItems(items, transformer, collection);
    }
    ServerInfo info{
        .title = collection->Title(),
        .description = collection->description,
        .buttons = Clients::MakeItemButtons([](ItemType) { return true; }),
        .configuration = ServerConfiguration{.options = Array<Shared<ServerOption>>({})},
        .banner = banner,
    };
    auto finish = [=](const CancellationToken& token) {
        writer->Write(PackageInfo::GetUrl(), PackageInfo{.shouldUpdate = mode != KvxTransformMode::Full});
        writer->Write(ServerInfo::GetUrl(), info);
        for (ItemType kind : CollectionData::Kinds) WriteItems(*writer, kind, data.GetItems(kind), banner, token);
        writer->Close();
    };
    if (!config.progress.IsAbsent()) config.progress.Set(1);  // all files are copied; the documents take no long time
    co_await RunOnWorker(finish, config.token);
    co_return transformer->MissingFiles();
}

// ---- From a package to a collection ----

static Task<Handle<KvxClient>> OpenPackage(String name, std::string path, RequestConfig config) {
    auto texts = Web::WebUtils::TextsOf(I18n::Routes.ImportKvx.Kvx, name);
    auto open = [=] { return KvxClient::Open(name, path); };
    return Web::WebUtils::Once<Handle<KvxClient>>(
        [=] { return Web::WebUtils::Attempt<Handle<KvxClient>>(open, texts.loading, config); }, texts.error, config);
}

// Returns an empty result if the task fails, and logs the error. A full disk ends the whole import.
template <class T> static Task<T> TryOrLog(Task<T> task) {
    try {
        co_return co_await task;
    } catch (const Files::DiskError&) {
        throw;
    } catch (const std::exception&) {
        LogException(std::current_exception());
    }
    co_return T();
}

static Task<Collection> ReadCollection(Handle<KvxClient> package, RequestConfig config) {
    config.router = nullptr;
    auto info = co_await TryOrLog(package->GetServerInfo(config));
    auto banner = co_await TryOrLog(package->GetServerBannerVrl(info ? info->banner : Shared<Vrl>(), config));
    String hash = Vrl::GetHash(banner);
    co_await RunOnWorker([hash] { AppData::Repository::FlushFiles({hash}); });
    co_return Collection{
        .id = Crypto::NewGuid(),
        .name = info ? info->title : package->Title(),
        .description = info && !info->description.IsBlank() ? info->description : String(),
        .bannerHash = hash,
    };
}

static Task<std::optional<int>> Import(
    Item item, Handle<KvxClient> package, CollectionDataStore store, bool shouldUpdate, RequestConfig config) {
    co_return co_await ImportItem(item, package, store, shouldUpdate, config);
}

static Task<Imported> ImportItems(
    ItemType kind, Handle<KvxClient> package, CollectionDataStore store, bool shouldUpdate, RequestConfig config) {
    RequestConfig silent = config;
    silent.router = nullptr;
    auto list = co_await TryOrLog(package->GetList(kind, {}, {}, silent));
    if (!list) co_return Imported{.leftOut = package->CountItems(kind)};
    auto batch = store.Batch();
    Imported result;
    // Backwards, since each item is put in front of those before it.
    for (int i = list->items.Size(); i-- > 0;) {
        auto count = static_cast<float>(list->items.Size());
        if (!config.progress.IsAbsent()) config.progress.Set((count - 1 - static_cast<float>(i)) / count);
        auto missing = co_await TryOrLog(Import(list->items[i], package, store, shouldUpdate, config));
        ++(missing ? result.kept : result.leftOut);
        result.missingFiles += missing.value_or(0);
    }
    co_return result;
}

static Task<Imported> ImportAll(
    Handle<KvxClient> package, CollectionDataStore store, bool shouldUpdate, RequestConfig config) {
    Imported all;
    for (ItemType kind : CollectionData::Kinds) {
        Imported some = co_await ImportItems(kind, package, store, shouldUpdate, config);
        all.kept += some.kept;
        all.leftOut += some.leftOut;
        all.missingFiles += some.missingFiles;
    }
    if (all.kept == 0 && all.leftOut > 0) throw Error("No item could be imported");
    co_await store.Finish();
    co_await AppData::Collections::Finish();
    co_return all;
}

static void RemoveIfEmpty(const String& id) {
    CollectionDataStore store(id);
    CollectionData data = store.GetData();
    if (!std::ranges::all_of(CollectionData::Kinds, [&](ItemType kind) { return data.GetItems(kind).IsEmpty(); })) return;
    auto all = AppData::Collections::Value().Get();
    auto place = std::ranges::find(all, id, [](auto& collection) { return collection->id; });
    if (place != all.end()) AppData::Collections::RemoveAt(static_cast<int>(place - all.begin()));
    store.Delete();
}

Task<Imported> ImportPackage(std::string path, RequestConfig config) {
    String fileName = path.substr(path.rfind('/') + 1);
    auto package = co_await OpenPackage(fileName, path, config);
    auto info = co_await package->GetPackageInfo(config);
    Collection collection = co_await ReadCollection(package, config);
    AppData::Collections::Add(collection);
    CollectionDataStore store(collection.id);
    store.SetShouldUpdate(info->shouldUpdate);
    try {
        Imported result = co_await ImportAll(package, store, info->shouldUpdate, config);
        result.id = collection.id;
        co_return result;
    } catch (...) {  // also if the import was cancelled
        RemoveIfEmpty(collection.id);
        throw;
    }
}

}  // namespace Vantrel::Transformers
