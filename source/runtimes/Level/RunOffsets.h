// How much earlier or later this player wants to hear and to touch, in seconds. Read once, when a run is made.
#pragma once
#include "Clients/ServerClient.h"
#include "Core/LevelItem.h"

namespace Vantrel::Runtimes::Level {

struct RunOffsets {
    // The client is where the level came from; null for none.
    RunOffsets(const Core::LevelItem& level, const Handle<Clients::ServerClient>& client);

    float bgm;    // the level's music is played from further on
    float sound;  // everything is played earlier, since the device is late
    float input;  // touches count as earlier
};

}  // namespace Vantrel::Runtimes::Level
