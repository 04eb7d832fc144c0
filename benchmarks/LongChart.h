// A chart for the sample game with as many notes as anybody would play, in ten minutes.
#pragma once
#include "Core/LevelData.h"

namespace Vantrel::Benchmarks {

constexpr float LongChartLength = 625;  // seconds

inline Shared<Core::LevelData> MakeLongChart() {
    using Core::LevelData;
    auto value = [](const char* name, float number) -> Nullable<LevelData::EntityData> {
        return LevelData::EntityData{.name = name, .value = number};
    };
    std::vector<Nullable<LevelData::Entity>> entities{
        LevelData::Entity{.archetype = "Stage", .data = std::vector<Nullable<LevelData::EntityData>>()},
        LevelData::Entity{.archetype = "#BPM_CHANGE", .data = {value("#BEAT", 0), value("#BPM", 60)}},
    };
    for (int i = 0; i < 5000; ++i) {
        auto beat = value("#BEAT", LongChartLength * static_cast<float>(i) / 5000), place = value("place", static_cast<float>(1 + i * 3 % 7));
        entities.push_back(LevelData::Entity{.archetype = "Tap", .data = {beat, place}});
    }
    return LevelData{0, entities};
}

}  // namespace Vantrel::Benchmarks
