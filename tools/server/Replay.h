// A play of a made-up level by somebody with steady hands, as the program records one.
#pragma once
#include <nlohmann/json.hpp>

namespace SampleServer {

// The chart's notes are where MakeChart puts them; they are played on the road or on the pond.
nlohmann::json MakeReplay(const nlohmann::json& chart, int seed, bool isOnPond);

}  // namespace SampleServer
