// What a level is played with: an engine, which is the gameplay itself, and its pictures and sounds.
#pragma once
#include "Core/Item.h"
#include "Core/UserItem.h"

namespace Vantrel::Core {

// The pictures that scripts draw: one texture and what lies where in it.
struct SkinItem : ItemOf<SkinItem, ItemType::Skin> {
    static constexpr int CurrentVersion = 4;
    RECORD_KIND(SkinItem, ITEM_MEMBERS,
        (Shared<Vrl>, thumbnail, Needed),
        (Shared<Vrl>, data, Needed),     // SkinData
        (Shared<Vrl>, texture, Needed))
    Resources GetResources() const override { return {data, texture}; }
};

// The picture behind the play area.
struct BackgroundItem : ItemOf<BackgroundItem, ItemType::Background> {
    static constexpr int CurrentVersion = 2;
    RECORD_KIND(BackgroundItem, ITEM_MEMBERS,
        (Shared<Vrl>, thumbnail, Needed),
        (Shared<Vrl>, data, Needed),  // BackgroundData
        (Shared<Vrl>, image, Needed),
        (Shared<Vrl>, configuration, Needed))  // BackgroundConfiguration
    Resources GetResources() const override { return {data, image, configuration}; }
};

// The sounds that scripts play.
struct EffectItem : ItemOf<EffectItem, ItemType::Effect> {
    static constexpr int CurrentVersion = 5;
    RECORD_KIND(EffectItem, ITEM_MEMBERS,
        (Shared<Vrl>, thumbnail, Needed),
        (Shared<Vrl>, data, Needed),    // EffectData
        (Shared<Vrl>, audio, Needed))   // an archive with a file for each clip
    Resources GetResources() const override { return {data, audio}; }
};

// The particle effects that scripts spawn.
struct ParticleItem : ItemOf<ParticleItem, ItemType::Particle> {
    static constexpr int CurrentVersion = 3;
    RECORD_KIND(ParticleItem, ITEM_MEMBERS,
        (Shared<Vrl>, thumbnail, Needed),
        (Shared<Vrl>, data, Needed),     // ParticleData
        (Shared<Vrl>, texture, Needed))
    Resources GetResources() const override { return {data, texture}; }
};

struct EngineItem : ItemOf<EngineItem, ItemType::Engine> {
    static constexpr int CurrentVersion = 13;
    RECORD_KIND(EngineItem, ITEM_MEMBERS,
        (Shared<SkinItem>, skin, Needed),  // these four are its own; a level may bring others
        (Shared<BackgroundItem>, background, Needed),
        (Shared<EffectItem>, effect, Needed),
        (Shared<ParticleItem>, particle, Needed),
        (Shared<Vrl>, thumbnail, Needed),
        (Shared<Vrl>, playData, Needed),       // EnginePlayData
        (Shared<Vrl>, watchData, Needed),      // EngineWatchData
        (Shared<Vrl>, previewData, Needed),    // EnginePreviewData
        (Shared<Vrl>, tutorialData, Needed),   // EngineTutorialData
        (Shared<Vrl>, rom, Optional),          // numbers for the scripts: 32-bit floats, little-endian
        (Shared<Vrl>, configuration, Needed))  // EngineConfiguration

    // The engine's own skin, background, effect or particle; fails for any other kind.
    Shared<IItem> Get(ItemType type) const;

    bool IsCompatible() const override;
    bool CanUpdate() const override;
    Hashes GetHashes() const override;
};

}  // namespace Vantrel::Core
