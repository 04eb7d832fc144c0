// The eleven kinds of items. Code that is the same for all of them holds the kind as a value.
#pragma once
#include "Json/Enumeration.h"

namespace Vantrel::Core {

ENUMERATION(ItemType, Post, Playlist, Level, Skin, Background, Effect, Particle, Engine, Replay, User, Room);

namespace ItemTypeUtils {
// The kind of an item record: Get<LevelItem>() is ItemType::Level.
template <class T> constexpr ItemType Get() { return T::Type; }
// "Level": how stored files and analytics name the kind.
String GetName(ItemType type);
// "levels": how addresses name it.
String GetUrl(ItemType type);
// "Vantrel.Core.Level.LevelItem": how errors name its record.
String GetRecordName(ItemType type);
}  // namespace ItemTypeUtils

}  // namespace Vantrel::Core
