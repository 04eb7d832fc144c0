#include "Clients/Collection/CollectionClient.h"

#include "Clients/Collection/CollectionSearch.h"
#include "Internationalization/ForSource.h"
#include "base/Format.h"
#include "base/Random.h"

namespace Vantrel::Clients {

using namespace Core::Server;
using Core::CollectionData, Core::IItem, Core::ItemType, Core::Vrl, Web::WebUtils::TaskTexts;
using Items = CollectionData::Items;

CollectionClient::CollectionClient(
    String collectionId, String title, String collectionDescription, String collectionBannerHash)
    : ResourceServerClient(std::move(title), collectionId), id(collectionId), description(std::move(collectionDescription)),
      bannerHash(std::move(collectionBannerHash)), store(id), vl_(Core::VL{Core::ServerType::Collection, id}) {}

namespace {

template <class T> using MakeAnswer = std::function<T(const CollectionData& data)>;

template <class T> Task<Shared<T>> LoadAndAnswer(Storage::CollectionDataStore store, MakeAnswer<T> makeAnswer) {
    co_return makeAnswer(co_await store.Load());
}
// Builds the answer anew for each retry.
template <class T>
Task<Shared<T>> Answer(
    const Storage::CollectionDataStore& store, TaskTexts texts, Web::RequestConfig config, MakeAnswer<T> makeAnswer) {
    config.progress = {};
    return Web::WebUtils::RunTask<Shared<T>>(texts, config, [=] { return LoadAndAnswer<T>(store, makeAnswer); });
}

I18n::TaskI18n PickTexts(ItemType kind, auto pick) { return I18n::ForSource(I18n::Source::Collection, kind, pick); }

// ---- Parts of several answers ----

Shared<ServerItemSection> MakeRandomSection(ItemType kind, const Items& all) {
    auto notDrawn = all.Items();
    std::vector<Shared<IItem>> drawn;
    while (!notDrawn.empty() && std::ssize(drawn) < ServerItemSection::ItemsLength) {
        auto place = notDrawn.begin() + Random::Below(static_cast<int>(notDrawn.size()));
        drawn.push_back((*place)->item);
        *place = std::move(notDrawn.back());
        notDrawn.pop_back();
    }
    return ServerItemSection{.itemType = kind, .title = "#RANDOM", .icon = "shuffle", .items = std::move(drawn)};
}

Array<Shared<ServerItemSection>> MakeSections(ItemType kind, const Items& all) {
    return {MakeRandomSection(kind, all), MakeNewestSection(kind, all)};
}

// The place of the item itself, or -1: another server's item of this name is not the one within a playlist, a level or a
// replay.
int FindItself(const Items& all, const IItem& item) {
    int index = CollectionData::FindIndex(all, item.Name());
    return index >= 0 && IsSameItem(*all[index]->item, item) ? index : -1;
}

std::vector<Shared<IItem>> Slice(const Items& items, int64_t from, int64_t length) {
    std::vector<Shared<IItem>> slice;
    for (int64_t i = from; i < std::min<int64_t>(from + length, items.Size()); ++i) slice.push_back(items[i]->item);
    return slice;
}

}  // namespace

Shared<ServerItemSection> MakeNewestSection(ItemType kind, const Items& items, int from) {
    return ServerItemSection{
        .itemType = kind, .title = "#NEWEST", .items = Slice(items, from, ServerItemSection::ItemsLength)};
}

Array<Shared<ServerInfoButton>> MakeItemButtons(const std::function<bool(ItemType)>& isWanted) {
    using enum ItemType;
    std::vector<Shared<ServerInfoButton>> buttons;
    for (ItemType kind : {Post, Playlist, Level, Replay, Skin, Background, Effect, Particle, Engine}) {
        if (!isWanted(kind)) continue;
        ServerInfoItemButton button;
        button.type = kind;
        buttons.push_back(button);
    }
    return buttons;
}

// ---- Answers ----

Task<Shared<ServerInfo>> CollectionClient::GetServerInfo(Config config) {
    auto texts = Web::WebUtils::TextsOf(I18n::Clients.Collection.Server.Info, Title());
    return Answer<ServerInfo>(store, texts, config, [client = Handle(this)](const CollectionData& data) {
        return ServerInfo{
            .title = client->Title(),
            .description = client->description,
            .buttons = MakeItemButtons([&](ItemType kind) { return !data.GetItems(kind).IsEmpty(); }),
            .configuration = ServerConfiguration{.options = Array<Shared<ServerOption>>({})},
            .banner = Vrl{.hash = client->bannerHash},
        };
    });
}

Task<Shared<ServerItemInfo>> CollectionClient::GetInfo(ItemType kind, String, Config config) {
    auto texts = Web::WebUtils::TextsOf(PickTexts(kind, [](auto& task) { return task.Info; }), Title());
    return Answer<ServerItemInfo>(store, texts, config, [=, client = Handle(this)](const CollectionData& data) {
        const Items& all = data.GetItems(kind);
        return ServerItemInfo{
            .searches = {CollectionSearch::MakeForm(kind, all, client->offered_)},
            .sections = MakeSections(kind, all),
            .banner = Vrl{.hash = client->bannerHash},
        };
    });
}

Task<Shared<ServerItemList>> CollectionClient::GetList(ItemType kind, Queries queries, Page page, Config config) {
    // Links may ask for any page, even a negative one.
    int64_t number = page.number, first = std::max<int64_t>(number, 0) * ServerItemList::ItemsLength;
    auto texts = Web::WebUtils::TextsOf(PickTexts(kind, [](auto& task) { return task.List; }), ToText(number + 1));
    return Answer<ServerItemList>(store, texts, config, [=, client = Handle(this)](const CollectionData& data) {
        auto& [found, form] = client->Search(kind, data.GetItems(kind), queries);
        return ServerItemList{
            .pageCount = (found.Size() + ServerItemList::ItemsLength - 1) / ServerItemList::ItemsLength,
            .items = Slice(found, first, ServerItemList::ItemsLength),
            .searches = {form},
        };
    });
}

// Keeps the latest result: the other pages of a list need the same one, and there may be hundreds.
const CollectionClient::Found& CollectionClient::Search(ItemType kind, const Items& all, const Queries& queries) {
    if (kind != latestSearch_.kind || all != latestSearch_.all || queries != latestSearch_.queries) {
        Items found = CollectionSearch::Find(kind, all, queries, offered_);
        latestSearch_ = {kind, all, queries, {found, CollectionSearch::MakeForm(kind, all, offered_)}};
    }
    return latestSearch_.found;
}

bool CollectionClient::Has(const IItem& item) const {
    return FindItself(store.GetData().GetItems(item.GetType()), item) >= 0;
}

void CollectionClient::Move(const IItem& item, Queries queries, int direction) {
    queries.Remove("random");  // a random order is not the collection's
    Items all = store.GetData().GetItems(item.GetType()), listed = Search(item.GetType(), all, queries).items;
    int place = CollectionData::FindIndex(listed, item.Name()), neighbour = place + direction;
    if (place < 0 || neighbour < 0 || neighbour >= listed.Size()) return;
    int target = CollectionData::FindIndex(all, listed[neighbour]->item->Name());
    store.Move(item, target - CollectionData::FindIndex(all, item.Name()));
}

Task<Shared<ServerItemDetails>> CollectionClient::GetDetails(ItemTarget item, Config config) {
    if (item.kind == ItemType::User) throw NotSupported();  // collections keep no users, though items name their authors
    auto texts = ServerClient::TextsOf(PickTexts(item.kind, [](auto& task) { return task.Details; }), item.title);
    return Answer<ServerItemDetails>(store, texts, config, [=](const CollectionData& data) {
        const Items& all = data.GetItems(item.kind);
        int index = item.item ? FindItself(all, *item.item) : CollectionData::FindIndex(all, item.name);
        bool isKept = index >= 0;
        if (!isKept && !item.item) {
            String record = Core::ItemTypeUtils::GetRecordName(item.kind);
            throw Error(Join("Item not found: T=", record, " name=", item.name).ToStd());
        }
        return ServerItemDetails{
            .item = isKept ? all[index]->item : item.item,
            .description = isKept ? all[index]->description : String(),
            .actions = Array<Shared<ServerForm>>({}),
            .leaderboards = Array<Shared<ServerItemLeaderboard>>({}),
            .sections = MakeSections(item.kind, all),
        };
    });
}

}  // namespace Vantrel::Clients
