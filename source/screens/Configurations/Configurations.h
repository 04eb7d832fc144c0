// The user's own settings for one item: a level's or an engine's options, the skin and other items that it is played with, how
// its background is shown, and what a replay is watched with.
#pragma once
#include "Browsing/Browsing.h"

namespace Vantrel::Routes {

// Of a level, an engine, a background or a replay.
Handle<Routing::Route> ItemConfiguration(Shared<Core::IItem> item, Source source);

}  // namespace Vantrel::Routes
