// What one local collection holds.
#pragma once
#include "Core/Item.h"

namespace Vantrel::Core {

struct CollectionItem {
    ITEMS_LEFT_OPEN(CollectionItem)
    RECORD(CollectionItem,
        (Shared<IItem>, item, Needed),
        (String, description, Optional))  // the user's own words
};

struct CollectionData {
    using Items = Array<Shared<CollectionItem>>;
    RECORD(CollectionData,
        (bool, shouldUpdate, Optional),  // the next time it is opened, ask whether to fetch its items anew
        (Items, posts, Needed.Of(ItemType::Post)),
        (Items, playlists, Needed.Of(ItemType::Playlist)),
        (Items, levels, Needed.Of(ItemType::Level)),
        (Items, skins, Needed.Of(ItemType::Skin)),
        (Items, backgrounds, Needed.Of(ItemType::Background)),
        (Items, effects, Needed.Of(ItemType::Effect)),
        (Items, particles, Needed.Of(ItemType::Particle)),
        (Items, engines, Needed.Of(ItemType::Engine)),
        (Items, replays, Needed.Of(ItemType::Replay)))

    static constexpr ItemType Kinds[] = {ItemType::Post, ItemType::Playlist, ItemType::Level, ItemType::Skin,
        ItemType::Background, ItemType::Effect, ItemType::Particle, ItemType::Engine, ItemType::Replay};

    static CollectionData Empty();
    // The items of a kind, newest first; fails for users and rooms, which no collection keeps.
    const Items& GetItems(ItemType type) const { return const_cast<CollectionData*>(this)->GetItems(type); }
    Items& GetItems(ItemType type);
    // The place of the item with this name, or -1.
    static int FindIndex(const Items& items, const String& name);
};

}  // namespace Vantrel::Core
