#include "Composer.h"

#include <algorithm>

#include "Shades.h"

namespace SampleServer {

using Assets::Chance;

namespace {

constexpr int Bars = 18, Intro = 2, Steps = Content::StepsInBar;

struct Style {
    const char* genre;
    int slowest, fastest;
    const char* rhythms[3];  // of the tune; "x" is a new note
};
constexpr Style Styles[] = {
    {"POP", 112, 128, {"x...x.x.x...x...", "x..x..x.x...x.x.", "x.......x.x.x..."}},
    {"ANIME", 140, 170, {"x.x.x...x.x.x...", "x...x.x.x.x.x.x.", "x..x..x..x..x..."}},
    {"INDIE", 92, 116, {"x.....x.x.......", "x...x...x.x...x.", "x..x..x........."}},
    {"ELECTRONIC", 122, 132, {"x..x..x...x..x..", "x.x.x.x.x.x.x.x.", "x.....x.....x..."}},
    {"FOLK", 88, 110, {"x...x...x.x.x...", "x.x.x...x.......", "x...x.x.x...x..."}},
    {"METAL", 150, 176, {"x.x.x.x.x..x..x.", "x..x..x.x..x..x.", "x.x.x.x.x.x.x.x."}},
    {"CLASSICAL", 84, 104, {"x.x.x.x.x...x...", "x.....x.x.......", "x...x...x...x.x."}},
    {"VOCALOID", 150, 180, {"x.x.x.x.x.x.x...", "x..x..x.x.x.x.x.", "x.x...x.x.x...x."}},
    {"COUNTRY", 100, 120, {"x...x.x.x...x...", "x..x..x...x.x...", "x.x.x...x......."}},
    {"HIPHOP", 84, 100, {"x..x....x.x.....", "x.....x..x..x...", "x.x.......x.x..."}},
    {"ROCK", 124, 150, {"x...x...x.x.x...", "x..x..x.x.......", "x.x.x.x.x...x..."}},
    {"INSTRUMENTAL", 80, 108, {"x.......x...x...", "x...x.......x.x.", "x.....x.x......."}},
    {"REMIX", 124, 136, {"x..x..x.x..x..x.", "x...x.x...x.x...", "x.x.x..x.x.x..x."}},
};

// The chords of four bars, by their steps in the scale.
constexpr int Progressions[][4] = {{0, 4, 5, 3}, {5, 3, 0, 4}, {0, 5, 3, 4}, {3, 4, 2, 5}, {0, 3, 5, 4}, {5, 4, 3, 4}};
constexpr std::string_view Scale = "CDEFGABcdefgab", Sharps = "FCGDAEB";
constexpr int Tonics[] = {0, 4, 1, 5, 2};  // of the scales with 0 to 4 sharps: C, G, D, A, E

std::string NameChord(int tonic, int sharps, int step) {
    char letter = Scale[static_cast<size_t>((tonic + step) % 7)];
    std::string name(1, letter);
    if (Sharps.substr(0, static_cast<size_t>(sharps)).contains(letter)) name += '#';
    return name + (step == 1 || step == 2 || step == 5 ? "m" : "");
}

// A random walk along the scale. On strong beats it stands on a note of the chord.
std::string WriteTune(std::string_view rhythm, int root, int& place, int seed) {
    std::string tune(Steps, '.');
    for (int step = 0; step < Steps; ++step) {
        if (rhythm[static_cast<size_t>(step)] != 'x') continue;
        place += static_cast<int>(Chance(step, seed) * 5) - 2;
        if (place < 4) place += 3;
        if (place > 12) place -= 3;
        while (step % 8 == 0 && (place - root + 14) % 7 % 2 == 1) --place;  // its first, third, fifth or seventh
        tune[static_cast<size_t>(step)] = Scale[static_cast<size_t>(place)];
    }
    return tune;
}

}  // namespace

Content::Level Compose(const std::string& genre, int seed) {
    auto& style = *std::ranges::find(Styles, genre, [](auto& row) { return std::string(row.genre); });
    auto choose = [&](int number, int count) { return static_cast<int>(Chance(number, seed) * count); };
    int sharps = choose(1, 5), tonic = Tonics[sharps], place = 8;
    Content::Level level;
    level.facts["tempo"] = std::to_string(style.slowest + choose(2, style.fastest - style.slowest + 1));
    level.facts["sharps"] = std::to_string(sharps);
    auto &verse = Progressions[choose(3, 6)], &chorus = Progressions[choose(4, 6)];
    for (int bar = 0; bar < Bars; ++bar) {
        int part = (bar - Intro) / 4, inPart = (bar + 4 - Intro) % 4;
        bool isChorus = bar >= Intro && part % 4 >= 2, isLast = bar == Bars - 1;
        int step = isLast ? 0 : (isChorus ? chorus : verse)[inPart];
        level.bars.push_back({NameChord(tonic, sharps, step), bar < Intro ? "" : isChorus ? " drums hats" : " drums", {}});
        if (bar < Intro) continue;
        // The second half of a verse or chorus begins like the first.
        bool isRepeat = part % 2 == 1 && inPart < 2;
        std::string& tune = level.bars.back().rows["tune"];
        if (isLast)
            tune = std::string(1, Scale[static_cast<size_t>(tonic + 7 > 12 ? tonic : tonic + 7)]) + "...............";
        else if (isRepeat) tune = level.bars[static_cast<size_t>(bar - 4)].rows["tune"];
        else tune = WriteTune(style.rhythms[choose(10 + inPart % 2 + isChorus, 3)], (tonic + step) % 7, place, seed + bar);
    }
    return level;
}

// Notes follow the tune: the higher its pitch, the further to the right. Harder levels have notes on weaker beats too.
void AddNotes(Content::Level& level, double rating, int seed) {
    for (size_t bar = Intro; bar < level.bars.size(); ++bar) {
        auto& rows = level.bars[bar].rows;
        const std::string tune = rows["tune"];
        std::string tap(Steps, '.'), drag = tap, flick = tap;
        int place = 4;
        for (int step = 0; step < Steps; ++step) {
            auto at = static_cast<size_t>(step);
            if (tune[at] != '.') place = 1 + static_cast<int>(Scale.find(tune[at])) / 2;
            double weight = step % 8 == 0 ? 0 : step % 4 == 0 ? 3 : step % 2 == 0 ? 7 : 12;
            double leastRating = weight + (tune[at] == '.' ? 5 : 0) + 2 * Chance(step, seed + static_cast<int>(bar));
            if (leastRating > rating) continue;
            bool isFlick = step == 12 && bar % 4 == 1 && rating > 3,
                 isDrag = step % 2 == 1 || (tune[at] == '.' && rating > 8);
            (isFlick ? flick : isDrag ? drag : tap)[at] = static_cast<char>('0' + place);
        }
        rows["tap"] = tap, rows["drag"] = drag, rows["flick"] = flick;
    }
}

void SpreadOverRows(Content::Level& level, int seed) {
    for (size_t bar = 0; bar < level.bars.size(); ++bar) {
        auto& rows = level.bars[bar].rows;
        for (const char* kind : {"tap", "drag", "flick"}) {
            for (size_t step = 0; step < rows[kind].size(); ++step) {
                char& place = rows[kind][step];
                if (place == '.') continue;
                // The hand wanders up and down while the tune leads it from side to side.
                double height = Assets::Wave(static_cast<double>(bar * Steps + step) / 6, seed) * 0.999;
                place = Content::Places[static_cast<size_t>(height * 4) * 7 + static_cast<size_t>(place - '1')];
                if (*kind == 'f') rows["tap"][step] = place;
            }
        }
        rows.erase("flick");
    }
}

}  // namespace SampleServer
