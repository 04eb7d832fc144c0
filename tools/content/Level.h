// A level as a text: its music, and under each bar what the player does. tests/content/games/road/Lanterns.level shows how it
// reads.
#pragma once
#include <filesystem>
#include <map>
#include <nlohmann/json.hpp>

#include "Sound.h"

namespace Content {

constexpr int StepsInBar = 16;
// Where notes lie: seven places from left to right, for some games in four rows, as the keys lie on a keyboard.
constexpr std::string_view Places = "1234567" "qwertyu" "asdfghj" "zxcvbnm";

struct Bar {
    std::string chord, marks;                 // marks say which instruments join in
    std::map<std::string, std::string> rows;  // "tune", "tap", ...: a sign for each sixteenth
};

struct Level {
    std::map<std::string, std::string> facts;  // "title", "tempo", ...
    std::vector<Bar> bars;

    double Number(const std::string& fact) const { return std::stod(facts.at(fact)); }
};

Level ReadLevel(const std::filesystem::path& file);
nlohmann::json MakeChart(const Level& level);
Assets::Sound MakeMusic(const Level& level);

}  // namespace Content
