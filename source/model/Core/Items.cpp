#include "Core/Items.h"

#include "Core/ServerAddress.h"
#include "Json/RecordTable.h"
#include "Json/Validator.h"
#include "base/WallClock.h"

namespace Vantrel::Core {

RECORDS(Vrl, RL, Vil, VL, SavedItem, ItemName, Tag, LevelItem::UseItem)

KINDS(IItem, nullptr,
    ("post", PostItem), ("playlist", PlaylistItem), ("level", LevelItem), ("skin", SkinItem), ("background", BackgroundItem),
    ("effect", EffectItem), ("particle", ParticleItem), ("engine", EngineItem), ("replay", ReplayItem), ("user", UserItem),
    ("room", RoomItem))

namespace {

void Append(Hashes& hashes, const Hashes& more) { hashes.insert(hashes.end(), more.begin(), more.end()); }

[[noreturn]] void Refuse(const char* what, ItemType type) {
    throw Error(what + std::string(": T=") + ItemTypeUtils::GetRecordName(type).ToStd());
}

// The four kinds of items that an engine has and a level may replace, in the order in which they are asked.
constexpr ItemType Parts[] = {ItemType::Skin, ItemType::Background, ItemType::Effect, ItemType::Particle};

}  // namespace

String ItemTypeUtils::GetName(ItemType type) { return ToText(type); }
String ItemTypeUtils::GetUrl(ItemType type) { return Join(ToString(type), "s"); }
String ItemTypeUtils::GetRecordName(ItemType type) {
    String name = GetName(type);
    return Join("Vantrel.Core.", name, ".", name, "Item");
}

bool Vrl::IsNullOrEmpty(const Shared<Vrl>& vrl) {
    return vrl.IsNull() || (vrl->hash.IsNullOrEmpty() && vrl->url.IsNullOrEmpty());
}

bool IsSameItem(const IItem& a, const IItem& b) {
    return a.GetType() == b.GetType() && a.Name() == b.Name() && IsSameServer(a.Source(), b.Source());
}

String PostItem::Subtitle() const { return WallClock::ToText(time); }

// ---- Engines ----

Shared<IItem> EngineItem::Get(ItemType type) const {
    switch (type) {
        case ItemType::Skin: return skin;
        case ItemType::Background: return background;
        case ItemType::Effect: return effect;
        case ItemType::Particle: return particle;
        default: Refuse("Cannot get", type);
    }
}

bool EngineItem::IsCompatible() const {
    return ItemOf::IsCompatible() && std::ranges::all_of(Parts, [&](auto part) { return Get(part)->IsCompatible(); });
}
bool EngineItem::CanUpdate() const {
    return ItemOf::CanUpdate() || std::ranges::any_of(Parts, [&](auto part) { return Get(part)->CanUpdate(); });
}
Hashes EngineItem::GetHashes() const {
    Hashes hashes;
    for (auto& file : {thumbnail, playData, watchData, previewData, tutorialData, rom, configuration}) {
        hashes.push_back(Vrl::GetHash(file));
    }
    for (ItemType part : Parts) Append(hashes, Get(part)->GetHashes());
    return hashes;
}

// ---- Levels and what holds them ----

String LevelItem::UseItem::GetValidationResult() const {
    String fault = useDefault ? String() : Validator::GetValidationResult(item);
    return fault.IsNull() ? fault : Join(".Item", fault);
}

const Shared<LevelItem::UseItem>& LevelItem::GetUse(ItemType type) const {
    switch (type) {
        case ItemType::Skin: return useSkin;
        case ItemType::Background: return useBackground;
        case ItemType::Effect: return useEffect;
        case ItemType::Particle: return useParticle;
        default: Refuse("Cannot get use", type);
    }
}

bool LevelItem::IsCompatible() const {
    return ItemOf::IsCompatible() && engine->IsCompatible() &&
        std::ranges::all_of(Parts, [&](auto part) { return GetUse(part)->IsCompatible(); });
}
bool LevelItem::CanUpdate() const {
    return ItemOf::CanUpdate() || engine->CanUpdate() ||
        std::ranges::any_of(Parts, [&](auto part) { return GetUse(part)->CanUpdate(); });
}
Hashes LevelItem::GetHashes() const {
    Hashes hashes;
    for (auto& file : {cover, bgm, preview, data}) hashes.push_back(Vrl::GetHash(file));
    Append(hashes, engine->GetHashes());
    for (ItemType part : Parts) Append(hashes, GetUse(part)->GetHashes());
    return hashes;
}

bool PlaylistItem::CanUpdate() const {
    return ItemOf::CanUpdate() || std::ranges::any_of(levels, [](auto& level) { return level->CanUpdate(); });
}
Hashes PlaylistItem::GetHashes() const {
    Hashes hashes;
    for (auto& level : levels) Append(hashes, level->GetHashes());
    hashes.push_back(Vrl::GetHash(thumbnail));
    return hashes;
}

Hashes ReplayItem::GetHashes() const {
    Hashes hashes{Vrl::GetHash(data), Vrl::GetHash(configuration)};
    Append(hashes, level->GetHashes());
    return hashes;
}

}  // namespace Vantrel::Core
