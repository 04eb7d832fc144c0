// Makes up replays, in the form in which the program records them: somebody with steady hands hits every note.
#pragma once
#include <nlohmann/json.hpp>

namespace SampleServer {

// The chart comes from MakeChart. It is played in one of the two sample games, the pond or the road.
nlohmann::json MakeReplay(const nlohmann::json& chart, int seed, bool isOnPond);

}  // namespace SampleServer
