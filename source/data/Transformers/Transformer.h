// Copies an item, with the items within it and every file that they refer to, from its source to another place. Each kind of
// transformer decides which record is copied for an item (FindOriginal), and what replaces each reference to a file
// (CopyFile):
//
//     auto saving = New<CollectionSaverTransformer>(config);
//     Shared<IItem> copy = co_await saving->Transform(level, client);
//
// The walk visits the items within an item first, then its own files, one after another. What occurs twice is visited twice.
#pragma once
#include <set>

#include "Clients/ServerClient.h"

namespace Vantrel::Transformers {

using Client = Handle<Clients::ServerClient>;
using Item = Shared<Core::IItem>;

// Whether this program has recorded it. It fits only the chart and the engine with which it was played, not newer ones that
// their server may have by now. So packages take these along, and an update adds only files that the replay lacks.
bool IsRecordedPlay(const Core::IItem& item);

class Transformer : public Owner {
public:
    // With `allFilesNeeded`, the copy fails at the first file that cannot be fetched. Otherwise the reference to that file
    // becomes empty, or null if the file is optional. An item that came without a file is copied as it is. A full disk
    // always ends the copy.
    explicit Transformer(Web::RequestConfig requestConfig, bool allFilesNeeded = false)
        : config(std::move(requestConfig)), needsAllFiles_(allFilesNeeded) {}

    // `client` is the source that holds the item. Fails if the item itself cannot be fetched.
    Task<Item> Transform(Item item, Client client) {
        root = {item, client};
        return Walk(item, client);
    }
    // How many files the copies lack: those that could not be fetched, and those that an item should have but came without.
    int MissingFiles() const { return static_cast<int>(missingFiles_.size()); }

protected:
    // The record that is copied for an item, and the source of its files and of the items within it. Without a source, these
    // stay as they are.
    struct Original {
        Item item;
        Client client;
    };
    virtual Task<Original> FindOriginal(Item item, Client client) = 0;
    // The new reference to a file, or null for none.
    virtual Task<Shared<Core::Vrl>> CopyFile(const Clients::Resource* resource, Item item, Client client) = 0;
    // Fetches a file from its source. If the item does not even refer to one, the user is not asked to retry.
    Task<Shared<Core::Vrl>> GetFile(const Clients::Resource* resource, Item item, Client client);

    const Web::RequestConfig config;
    Original root;  // what Transform was called with
    bool IsRoot(const Item& item) const { return item == root.item; }

private:
    Task<Item> Walk(Item item, Client client);
    Task<> WalkParts(std::shared_ptr<Core::IItem> copy, Client client);
    template <class T> Task<Shared<T>> WalkPart(Shared<T> part, Client client);
    Task<Shared<Core::LevelItem::UseItem>> WalkUse(Shared<Core::LevelItem::UseItem> use, Client client);
    Task<Shared<Core::Vrl>> Replace(const Clients::Resource* resource, Item item, Client client);

    const bool needsAllFiles_;
    std::set<std::tuple<const Clients::Resource*, String, String>> missingFiles_;  // each with its item's server and name
};

}  // namespace Vantrel::Transformers
