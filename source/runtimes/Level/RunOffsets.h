// The player's offsets for sounds and touches, in seconds. Read once, when a run is made.
#pragma once
#include "Clients/ServerClient.h"
#include "Core/LevelItem.h"

namespace Vantrel::Runtimes::Level {

struct RunOffsets {
    // `client` is where the level came from: a server, a collection or a package. It may be null.
    RunOffsets(const Core::LevelItem& level, const Handle<Clients::ServerClient>& client);

    float bgm;    // the level's music plays from this much further on
    float sound;  // all sounds play this much earlier, to make up for the device's delay
    float input;  // touches count as this much earlier
};

}  // namespace Vantrel::Runtimes::Level
