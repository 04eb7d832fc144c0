// The user's own settings for one item: a level's or an engine's options, the skin and other items that it is played with, how
// its background is shown, and what a replay is watched with.
#pragma once
#include "Browsing/Browsing.h"

namespace Vantrel::Routes {

// For a level, an engine, a background or a replay. In a room, all players have the same standard options, by their index.
using RoomOptions = std::map<int, float>;
Handle<Routing::Route> ItemConfiguration(Shared<Core::IItem> item, Source source, std::optional<RoomOptions> room = {});

}  // namespace Vantrel::Routes
