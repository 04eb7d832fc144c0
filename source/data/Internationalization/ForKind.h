// Many groups of texts have a member for each kind of items. Code that works for any kind picks the right one:
//
//     I18n::ForKind(kind, I18n::Common.ItemFields.NoSelected)
//     I18n::ForKind(kind, I18n::Routes.Server.Lists, [](auto& texts) { return texts.ShareSuccess.Title; })
#pragma once
#include <functional>

#include "Core/ItemType.h"
#include "base/Error.h"

namespace Vantrel::I18n {

template <class Group, class Pick = std::identity>
auto ForKind(Core::ItemType kind, const Group& group, Pick pick = {}) {
    switch (kind) {
        case Core::ItemType::Post: return pick(group.Post);
        case Core::ItemType::Playlist: return pick(group.Playlist);
        case Core::ItemType::Level: return pick(group.Level);
        case Core::ItemType::Skin: return pick(group.Skin);
        case Core::ItemType::Background: return pick(group.Background);
        case Core::ItemType::Effect: return pick(group.Effect);
        case Core::ItemType::Particle: return pick(group.Particle);
        case Core::ItemType::Engine: return pick(group.Engine);
        case Core::ItemType::Replay: return pick(group.Replay);
        case Core::ItemType::User: return pick(group.User);
        case Core::ItemType::Room: return pick(group.Room);
    }
    throw Error("Cannot get: type=" + std::to_string(static_cast<int>(kind)));
}

}  // namespace Vantrel::I18n
