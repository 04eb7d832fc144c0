// Copies an item, with everything in it and every file that it refers to, from the source where it was found to another home.
// Each kind of transformer says of every item on the way what to go on with, and what takes the place of every reference:
//
//     auto saving = New<CollectionSaverTransformer>(config);
//     Shared<IItem> copy = co_await saving->Transform(level, client);
//
// The walk goes from an item to those in it, then to its own files, one after another. What occurs twice is visited twice.
#pragma once
#include "Clients/ServerClient.h"

namespace Vantrel::Transformers {

using Client = Handle<Clients::ServerClient>;
using Item = Shared<Core::IItem>;

class Transformer : public Owner {
public:
    // Where all files are needed, the copy fails with the first that cannot be had. Otherwise an empty reference stands for
    // it, or none where the item may lack it. An item that came without a file is copied as it is. A full disk ends each
    // copy.
    explicit Transformer(Web::RequestConfig itsConfig, bool allFilesNeeded = false)
        : config(std::move(itsConfig)), needsAllFiles_(allFilesNeeded) {}

    // The client is the source that holds the item. Fails when the item itself cannot be had.
    Task<Item> Transform(Item item, Client client) { return Walk(item, client, true); }
    // How many files the copies lack: those that could not be had, and those that an item should have but came without.
    int MissingFiles() const { return missingFiles_; }

protected:
    // What is copied in place of an item, and the source of its files and of the items in it. Without a source all of them stay
    // as they are.
    struct Step {
        Item item;
        Client client;
    };
    // `isRoot` is for the item that Transform was called with.
    virtual Task<Step> Begin(Item item, Client client, bool isRoot) = 0;
    // The new reference to a file, or null for none.
    virtual Task<Shared<Core::Vrl>> Fetch(const Clients::Resource* resource, Item item, Client client) = 0;
    // From its source. Nobody is asked to try again for one that the item does not even name.
    Task<Shared<Core::Vrl>> GetFile(const Clients::Resource* resource, Item item, Client client);

    const Web::RequestConfig config;

private:
    Task<Item> Walk(Item item, Client client, bool isRoot);
    Task<> WalkParts(std::shared_ptr<Core::IItem> copy, Client client);
    template <class T> Task<Shared<T>> WalkPart(Shared<T> part, Client client);
    Task<Shared<Core::LevelItem::UseItem>> WalkUse(Shared<Core::LevelItem::UseItem> use, Client client);
    Task<Shared<Core::Vrl>> Replace(const Clients::Resource* resource, Item item, Client client);

    const bool needsAllFiles_;
    int missingFiles_ = 0;
};

}  // namespace Vantrel::Transformers
