#pragma once
#include "Core/LevelItem.h"

namespace Vantrel::Core {

// A play of a level, recorded.
struct ReplayItem : ItemOf<ReplayItem, ItemType::Replay> {
    static constexpr int CurrentVersion = 1;
    RECORD_KIND(ReplayItem, ITEM_MEMBERS,
        (Shared<LevelItem>, level, Needed),
        (Shared<Vrl>, data, Needed),           // ReplayData
        (Shared<Vrl>, configuration, Needed))  // ReplayConfiguration

    Shared<Vrl> Thumbnail() const override { return level->Thumbnail(); }
    bool IsCompatible() const override { return ItemOf::IsCompatible() && level->IsCompatible(); }
    bool CanUpdate() const override { return ItemOf::CanUpdate() || level->CanUpdate(); }
    Hashes GetHashes() const override;
};

}  // namespace Vantrel::Core
