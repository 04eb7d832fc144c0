#pragma once
#include "Core/LevelItem.h"

namespace Vantrel::Core {

struct PlaylistItem : ItemOf<PlaylistItem, ItemType::Playlist> {
    static constexpr int CurrentVersion = 1;
    RECORD_KIND(PlaylistItem, ITEM_MEMBERS,
        (Array<Shared<LevelItem>>, levels, Needed),
        (Shared<Vrl>, thumbnail, Optional))

    bool CanUpdate() const override;
    Hashes GetHashes() const override;
};

}  // namespace Vantrel::Core
