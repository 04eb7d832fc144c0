// Reads levels that are written as texts: the music, and under each bar what the player does. For an example, see
// tests/content/games/road/Lanterns.level.
#pragma once
#include <filesystem>
#include <map>
#include <nlohmann/json.hpp>

#include "Sound.h"

namespace Content {

constexpr int StepsInBar = 16;
// The signs for a note's place: seven from left to right, for some games in four rows, like the keys of a keyboard.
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
