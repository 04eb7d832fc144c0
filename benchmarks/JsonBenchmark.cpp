// Reading a large level into its records, against libraries that read it into a tree of their own.
#include <nlohmann/json.hpp>
#include <rapidjson/document.h>

#include "Benchmark.h"
#include "Core/LevelData.h"
#include "Json/Json.h"

namespace Vantrel::Benchmarks {

static std::string MakeLevel(size_t size) {
    std::string json = R"({"bgmOffset":0.25,"entities":[{"archetype":"Initialization","data":[]})";
    for (int i = 0; json.size() < size; ++i) {
        std::string number = std::to_string(i), beat = std::to_string(i * 0.125);
        json += R"(,{"archetype":"TapNote","name":"n)" + number + R"(","data":[{"name":"#BEAT","value":)" + beat +
            R"(},{"name":"lane","value":)" + std::to_string(i % 12 - 6) + R"(},{"name":"size","value":1.5},)"
            R"({"name":"previous","ref":"n)" + std::to_string(i / 2) + R"("}]})";
    }
    return json + "]}";
}

static const Benchmark benchmark("json/read-level", [](Race& race) {
    std::string json = MakeLevel(10'000'000);
    auto read = [&] { Keep(Json::Deserialize<Core::LevelData>(json)); };
    race.Run(read, {{"rapidjson", [&] {
                         rapidjson::Document document;
                         Keep(document.Parse(json.data(), json.size()).HasParseError());
                     }}});
    // In a race of its own: this tree frees so many small blocks that the allocator tidies up in the next contender's turn.
    race.Run(read, {{"nlohmann-json", [&] { Keep(nlohmann::json::parse(json)); }}});
});

}  // namespace Vantrel::Benchmarks
