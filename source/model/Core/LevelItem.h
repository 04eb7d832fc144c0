#pragma once
#include "Core/EngineItem.h"

namespace Vantrel::Core {

struct LevelItem : ItemOf<LevelItem, ItemType::Level> {
    static constexpr int CurrentVersion = 1;

    // Which item of one kind the level is played with: the engine's own, or one that the level brings.
    struct UseItem {
        ITEMS_LEFT_OPEN(UseItem)
        RECORD(UseItem,
            (bool, useDefault, Needed),
            (Shared<IItem>, item, Optional.Unchecked()))

        bool IsCompatible() const { return useDefault || item->IsCompatible(); }
        bool CanUpdate() const { return !useDefault && item->CanUpdate(); }
        Hashes GetHashes() const { return useDefault ? Hashes() : item->GetHashes(); }
        String GetValidationResult() const;
    };

    RECORD_KIND(LevelItem,
        (String, name, Needed),
        (String, source, Optional),
        (int32_t, version, Needed),
        (float, rating, Needed),
        (String, title, Needed),
        (String, artists, Needed),
        (String, author, Needed),
        (Shared<UserItem>, authorUser, Optional),
        (Array<Shared<Tag>>, tags, Needed),
        (Shared<EngineItem>, engine, Needed),
        (Shared<UseItem>, useSkin, Needed.Of(ItemType::Skin)),
        (Shared<UseItem>, useBackground, Needed.Of(ItemType::Background)),
        (Shared<UseItem>, useEffect, Needed.Of(ItemType::Effect)),
        (Shared<UseItem>, useParticle, Needed.Of(ItemType::Particle)),
        (Shared<Vrl>, cover, Needed),
        (Shared<Vrl>, bgm, Needed),
        (Shared<Vrl>, preview, Optional),
        (Shared<Vrl>, data, Needed))  // LevelData

    // The choice of a skin, background, effect or particle; fails for any other kind.
    const Shared<UseItem>& GetUse(ItemType type) const;

    String Subtitle() const override { return artists; }
    Shared<Vrl> Thumbnail() const override { return cover; }
    bool IsCompatible() const override;
    bool CanUpdate() const override;
    Hashes GetHashes() const override;
};

}  // namespace Vantrel::Core
