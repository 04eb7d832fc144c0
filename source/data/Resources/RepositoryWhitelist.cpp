#include "Resources/RepositoryWhitelist.h"

#include <filesystem>

#include "AppData/Collections.h"
#include "AppData/CustomServers.h"
#include "Resources/Repository.h"
#include "Storage/CollectionDataStore.h"
#include "Theme/ContentSystem.h"
#include "base/Workers.h"
#include "files/BackgroundWrites.h"
#include "files/DataFolder.h"

namespace Vantrel::AppData::RepositoryWhitelist {

namespace {

using Whitelist = std::unordered_set<String>;

void Add(const String& hash, Whitelist& hashes) {
    if (!hash.IsNullOrEmpty()) hashes.insert(hash);
}

// Adds everything in the text that could be a hash: a document that cannot be parsed may still refer to files.
void AddFromText(std::string_view text, Whitelist& hashes) {
    size_t start = 0;
    for (size_t i = 0; i <= text.size(); ++i) {
        if (i < text.size() && std::isxdigit(static_cast<unsigned char>(text[i]))) continue;
        String piece = text.substr(start, i - start);
        if (Repository::IsHash(piece)) hashes.insert(piece);
        start = i + 1;
    }
}

void AddCollection(const String& id, Whitelist& hashes) {
    Storage::CollectionDataStore store(id);
    auto data = store.GetData();
    if (store.IsUnreadable()) AddFromText(Files::Read(Files::DataFolder::Path("Collections", id)), hashes);
    for (Core::ItemType type : Core::CollectionData::Kinds) {
        for (auto& entry : data.GetItems(type)) {
            for (auto& hash : entry->item->GetHashes()) Add(hash, hashes);
        }
    }
}

}  // namespace

// Call this on a worker: it reads every collection. The list's collections are passed in, since they may have no file yet
// while the disk is full.
static Whitelist AddFromFiles(Whitelist hashes, std::unordered_set<String> collections) {
    Files::FinishWrites();  // so that what has just been saved is found as well
    // Every file counts, even if it was set aside, or if its entry was lost together with the list.
    for (auto& file : Files::List(Files::DataFolder::Path("Collections"))) {
        if (!file.name.starts_with(Collections::TempCollectionId)) collections.insert(file.name);
    }
    for (auto& id : collections) AddCollection(id, hashes);
    for (auto& file : Files::List(Files::DataFolder::Path("AppData"))) {
        bool isList = file.name.starts_with("Collections") || file.name.starts_with("CustomServers");
        if (isList) AddFromText(Files::Read(Files::DataFolder::Path("AppData", file.name)), hashes);
    }
    // What was chosen for an engine or a level lasts, though its collection may hold it no longer.
    constexpr std::string_view Choices[] = {"Skin", "Background", "Effect", "Particle"};
    std::string choices = Files::DataFolder::Path("Configurations");
    if (!std::filesystem::exists(choices)) return hashes;
    for (auto& file : std::filesystem::recursive_directory_iterator(choices)) {
        bool isChoice = std::ranges::find(Choices, file.path().filename()) != std::end(Choices);
        if (isChoice && file.is_regular_file()) AddFromText(Files::Read(file.path()), hashes);
    }
    return hashes;
}

Task<Whitelist> GetWhitelist() {
    Whitelist hashes;
    for (auto& theme : Content::ContentSystem::Themes().Get()) {
        for (auto& image : {theme->thumbnail, theme->background, theme->avatar, theme->avatarBackground, theme->banner,
                 theme->multiplayerBanner}) {
            Add(image->hash, hashes);
        }
    }
    for (auto& server : CustomServers::Value().Get()) Add(server->bannerHash, hashes);
    std::unordered_set<String> collections;
    for (auto& collection : Collections::Value().Get()) {
        Add(collection->bannerHash, hashes);
        collections.insert(collection->id);
    }
    co_return co_await RunOnWorker([=] { return AddFromFiles(hashes, collections); });
}

}  // namespace Vantrel::AppData::RepositoryWhitelist
