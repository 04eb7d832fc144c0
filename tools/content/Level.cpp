#include "Level.h"

#include <fstream>
#include <sstream>

namespace Content {

using Json = nlohmann::json;

Level ReadLevel(const std::filesystem::path& file) {
    Level level;
    std::ifstream lines(file);
    int number = 0;
    for (std::string line; std::getline(lines, line);) {
        ++number;
        std::istringstream words(line.substr(0, line.find("//")));
        std::string first, second;
        if (!(words >> first >> second)) continue;
        if (second == "=") {
            std::getline(words >> std::ws, level.facts[first]);
        } else if (first == "bar") {
            level.bars.push_back({second, "", {}});
            std::getline(words, level.bars.back().marks);
        } else if (level.bars.empty() || second.size() > StepsInBar + 1) {
            throw std::runtime_error(file.filename().string() + ":" + std::to_string(number) + ": what is this?");
        } else {
            level.bars.back().rows[first] = second;
        }
    }
    if (level.bars.empty()) throw std::runtime_error(file.string() + " has no music");
    return level;
}

Json MakeChart(const Level& level) {
    Json entities = Json::array();
    entities.push_back({{"archetype", "#BPM_CHANGE"},
        {"data", {{{"name", "#BEAT"}, {"value", 0}}, {{"name", "#BPM"}, {"value", level.Number("tempo")}}}}});
    entities.push_back({{"archetype", "Stage"}, {"data", Json::array()}});
    int notes = 0;
    auto add = [&](const char* archetype, double beat, size_t place) {
        std::string name = "n" + std::to_string(++notes);
        Json data = {{{"name", "#BEAT"}, {"value", beat}}, {{"name", "place"}, {"value", place % 7 + 1}}};
        if (place >= 7) data.push_back({{"name", "row"}, {"value", place / 7}});
        entities.push_back({{"name", name}, {"archetype", archetype}, {"data", data}});
        return name;
    };
    for (size_t bar = 0; bar < level.bars.size(); ++bar) {
        for (auto& [kind, row] : level.bars[bar].rows) {
            if (kind == "tune") continue;
            std::string last;
            for (size_t step = 0; step < row.size(); ++step) {
                size_t place = Places.find(row[step]);
                if (place == Places.npos) continue;
                double beat = static_cast<double>(bar * StepsInBar + step) / 4;
                bool isFlick = kind == "flick" || row.substr(step + 1) == "^";
                bool isDrag = kind == "drag" || (kind == "slide" && !last.empty());
                std::string name = add(isFlick ? "Flick" : isDrag ? "Drag" : "Tap", beat, place);
                if (kind == "slide" && !last.empty()) {
                    entities.push_back({{"archetype", "Slide"},
                        {"data", {{{"name", "from"}, {"ref", last}}, {{"name", "to"}, {"ref", name}}}}});
                }
                last = name;
            }
        }
    }
    return {{"bgmOffset", 0}, {"entities", entities}};
}

}  // namespace Content
