#include "Replay.h"

#include "Shades.h"

namespace SampleServer {

using Json = nlohmann::json;

namespace {

struct Hit {
    size_t entity;
    double time, error;
    int x, y;  // in pixels from the middle
};

constexpr int Width = 1422, Height = 800;

// Notes lie on the road's line, or in the pond's rows, where the games' scripts place them on a screen of this size.
std::pair<double, double> PlaceOf(const Json& data, bool isOnPond) {
    double place = data[1]["value"].get<double>() - 4, row = data.size() > 2 ? data[2]["value"].get<double>() : 0;
    return isOnPond ? std::pair(place * 0.46, 0.43 - row * 0.395) : std::pair(place * 0.37, -0.62);
}

std::vector<Hit> FindHits(const Json& chart, int seed, bool isOnPond) {
    std::vector<Hit> hits;
    double beat = 60 / chart["entities"][0]["data"][1]["value"].get<double>();
    for (size_t i = 0; i < chart["entities"].size(); ++i) {
        auto& entity = chart["entities"][i];
        if (!entity.contains("name")) continue;
        double error = 0.03 * (Assets::Chance(static_cast<int>(i), seed) - 0.5);
        double time = entity["data"][0]["value"].get<double>() * beat;
        auto [x, y] = PlaceOf(entity["data"], isOnPond);
        hits.push_back({i, time + error, error, static_cast<int>(x * Height / 2), static_cast<int>(y * Height / 2)});
    }
    std::ranges::stable_sort(hits, {}, &Hit::time);
    return hits;
}

}  // namespace

Json MakeReplay(const Json& chart, int seed, bool isOnPond) {
    auto hits = FindHits(chart, seed, isOnPond);
    // Entities and times of inputs are differences from the input before, and a touch's later samples from the sample before.
    Json inputs = {
        {"entityIndex", Json::array()}, {"time", Json::array()}, {"judgment", Json::array()}, {"accuracy", Json::array()}};
    Json touches = {{"l", Json::array()}, {"t", Json::array()}, {"x", Json::array()}, {"y", Json::array()}};
    Hit last{};
    for (auto& hit : hits) {
        inputs["entityIndex"].push_back(static_cast<int>(hit.entity) - static_cast<int>(last.entity));
        inputs["time"].push_back(hit.time - last.time);
        inputs["judgment"].push_back(1);
        inputs["accuracy"].push_back(hit.error);
        last = hit;
        touches["l"].push_back(2);
        touches["t"].insert(touches["t"].end(), {static_cast<int>(hit.time * 1000), 60});
        touches["x"].insert(touches["x"].end(), {hit.x, 0});
        touches["y"].insert(touches["y"].end(), {hit.y, 0});
    }
    auto count = hits.size();
    Json result = {{"grade", "allPerfect"}, {"arcadeScore", 1'000'000}, {"accuracyScore", 1'000'000}, {"combo", count},
        {"perfect", count}, {"great", 0}, {"good", 0}, {"miss", 0}, {"totalCount", count}};
    return {{"startTime", 1'700'000'000'000}, {"saveTime", 1'700'000'060'000}, {"duration", last.time + 2},
        {"inputOffset", 0}, {"playArea", {{"width", Width}, {"height", Height}}}, {"result", result}, {"inputs", inputs},
        {"entities", std::vector<Json>(chart["entities"].size(), {{"data", Json::array()}})}, {"touches", touches},
        {"streams", Json::array()}};
}

}  // namespace SampleServer
