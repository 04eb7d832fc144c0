// One of the user's collections as a source of items. It answers as a server would, from what the collection holds at that
// moment, and needs no network: the files of its items are in the repository.
#pragma once
#include "Clients/Collection/CollectionSearch.h"
#include "Clients/ResourceServerClient.h"
#include "Storage/CollectionDataStore.h"

namespace Vantrel::Clients {

class CollectionClient final : public ResourceServerClient {
public:
    // Without a title, the id is used.
    explicit CollectionClient(String collectionId, String title = nullptr, String collectionDescription = nullptr,
        String collectionBannerHash = nullptr);

    const String id, description, bannerHash;
    Storage::CollectionDataStore store;

    Shared<Core::VL> GetVL() const override { return vl_; }

    Task<Shared<Core::Server::ServerInfo>> GetServerInfo(Config config) override;
    Task<Shared<Core::Server::ServerItemInfo>> GetInfo(Core::ItemType kind, String type, Config config) override;
    Task<Shared<Core::Server::ServerItemList>> GetList(
        Core::ItemType kind, Queries queries, Page page, Config config) override;
    Task<Shared<Core::Server::ServerItemDetails>> GetDetails(ItemTarget item, Config config) override;

    // Whether the collection has the item itself, not only as a part of another one.
    bool Has(const Core::IItem& item) const;
    // Moves the item past its neighbour in the list that these queries give, even if other items of the collection are in
    // between.
    void Move(const Core::IItem& item, Queries queries, int direction);

private:
    using Items = Core::CollectionData::Items;
    struct Found {
        Items items;
        Shared<Core::Server::ServerForm> form;  // for searching again
    };
    const Found& Search(Core::ItemType kind, const Items& all, const Queries& queries);

    struct {
        Core::ItemType kind = {};
        Items all;
        Queries queries;
        Found found;
    } latestSearch_;
    Shared<Core::VL> vl_;
    CollectionSearch::Offered offered_;
};

// ---- Also used for packages, which contain the same answers ----

// A button for each wanted kind, in the order in which a collection shows them.
Array<Shared<Core::Server::ServerInfoButton>> MakeItemButtons(const std::function<bool(Core::ItemType)>& isWanted);
// Up to five of the items, beginning at `from`.
Shared<Core::Server::ServerItemSection> MakeNewestSection(
    Core::ItemType kind, const Core::CollectionData::Items& items, int from = 0);

}  // namespace Vantrel::Clients
