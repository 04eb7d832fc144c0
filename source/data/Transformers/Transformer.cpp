#include "Transformers/Transformer.h"

#include "Core/ServerAddress.h"
#include "Extensions/ArrayExtensions.h"
#include "base/FrameBudget.h"
#include "files/DiskError.h"

namespace Vantrel::Transformers {

using namespace Core;

bool IsRecordedPlay(const IItem& item) { return item.GetType() == ItemType::Replay && item.Source().IsNullOrEmpty(); }

// Copies the item as one of these kinds; null if it is of another kind.
template <class... T> static std::shared_ptr<IItem> CopyAs(const IItem& item) {
    std::shared_ptr<IItem> copy;
    ((item.GetType() == T::Type && (copy = std::make_shared<T>(static_cast<const T&>(item)))) || ...);
    return copy;
}

Task<Item> Transformer::Walk(Item item, Client client) {
    co_await Frame::KeepBudget(config.token);
    Original original{item, nullptr};
    if (client) original = co_await FindOriginal(item, client);
    auto copy = CopyAs<PostItem, PlaylistItem, LevelItem, SkinItem, BackgroundItem, EffectItem, ParticleItem, EngineItem,
        ReplayItem>(*original.item);
    if (!copy) {
        String record = ItemTypeUtils::GetRecordName(original.item->GetType());
        throw Error(Join("Cannot transform: T=", record, " item.Name=", original.item->Name()).ToStd());
    }
    co_await WalkParts(copy, original.client);
    if (original.client) {
        for (auto* resource : Clients::Resources::Of(copy->GetType())) {
            copy.get()->*resource->member = co_await Replace(resource, original.item, original.client);
        }
    }
    co_return Item(copy);
}

Task<> Transformer::WalkParts(std::shared_ptr<IItem> copy, Client client) {
    if (auto* playlist = dynamic_cast<PlaylistItem*>(copy.get())) {
        auto walk = [=, this](const Shared<LevelItem>& level) { return WalkPart(level, client); };
        playlist->levels = co_await Extensions::MapInTurn(playlist->levels, walk);
    } else if (auto* level = dynamic_cast<LevelItem*>(copy.get())) {
        level->engine = co_await WalkPart(level->engine, client);
        for (auto* use : {&level->useSkin, &level->useBackground, &level->useEffect, &level->useParticle}) {
            *use = co_await WalkUse(*use, client);
        }
    } else if (auto* engine = dynamic_cast<EngineItem*>(copy.get())) {
        engine->skin = co_await WalkPart(engine->skin, client);
        engine->background = co_await WalkPart(engine->background, client);
        engine->effect = co_await WalkPart(engine->effect, client);
        engine->particle = co_await WalkPart(engine->particle, client);
    } else if (auto* replay = dynamic_cast<ReplayItem*>(copy.get())) {
        replay->level = co_await WalkPart(replay->level, client);
    }
}

template <class T> Task<Shared<T>> Transformer::WalkPart(Shared<T> part, Client client) {
    co_return (co_await Walk(part, client)).template As<T>();
}

// If the default is used, drops whatever item the source has sent beside it: nobody has checked that, and a document with it
// might never be read again. This applies even to items that are kept as they are.
Task<Shared<LevelItem::UseItem>> Transformer::WalkUse(Shared<LevelItem::UseItem> use, Client client) {
    if (use->useDefault) co_return LevelItem::UseItem{.useDefault = true};
    co_return LevelItem::UseItem{.useDefault = false, .item = co_await Walk(use->item, client)};
}

Task<Shared<Vrl>> Transformer::Replace(const Clients::Resource* resource, Item item, Client client) {
    Shared<Vrl> vrl;
    try {
        vrl = co_await CopyFile(resource, item, client);
    } catch (const Files::DiskError&) {
        throw;
    } catch (const std::exception&) {
        bool hasReference = !Vrl::IsNullOrEmpty(resource->In(*item));
        if (hasReference && needsAllFiles_) throw;
        bool isMissing = hasReference || !resource->isOptional;
        if (isMissing) missingFiles_.emplace(resource, GetServerKey(item->Source()), item->Name());
    }
    co_return vrl || resource->isOptional ? vrl : Shared<Vrl>(Vrl{});
}

Task<Shared<Vrl>> Transformer::GetFile(const Clients::Resource* resource, Item item, Client client) {
    auto fileConfig = config;
    if (Vrl::IsNullOrEmpty(resource->In(*item))) fileConfig.router = nullptr;
    return client->GetVrl(*resource, item, fileConfig);
}

}  // namespace Vantrel::Transformers
