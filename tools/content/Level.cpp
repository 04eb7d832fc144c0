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
    auto add = [&](const char* archetype, double beat, int place) {
        std::string name = "n" + std::to_string(++notes);
        entities.push_back({{"name", name}, {"archetype", archetype},
            {"data", {{{"name", "#BEAT"}, {"value", beat}}, {{"name", "place"}, {"value", place}}}}});
        return name;
    };
    for (size_t bar = 0; bar < level.bars.size(); ++bar) {
        for (auto& [kind, row] : level.bars[bar].rows) {
            std::string last;
            for (size_t step = 0; step < row.size(); ++step) {
                if (!std::isdigit(row[step])) continue;
                double beat = static_cast<double>(bar * StepsInBar + step) / 4;
                bool isFlick = kind == "flick" || row.substr(step + 1) == "^";
                bool isDrag = kind == "drag" || (kind == "slide" && !last.empty());
                std::string name = add(isFlick ? "Flick" : isDrag ? "Drag" : "Tap", beat, row[step] - '0');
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

namespace {

using Assets::Instrument;
using Assets::Sound;

const Instrument Keys = {{{1, 1, 0.9}, {2, 0.34, 0.5}, {3, 0.14, 0.3}, {4, 0.08, 0.2}, {7.02, 0.07, 0.08}}, 0.004, 0.25};
const Instrument Bell = {{{1, 1, 0.6}, {2.005, 0.26, 0.4}, {3.01, 0.2, 0.25}, {5.4, 0.11, 0.12}}, 0.003, 0.4};
const Instrument Lead = {
    {{1, 1, 1.5}, {2, 0.5, 1}, {3, 0.36, 0.8}, {4, 0.2, 0.5}, {5, 0.15, 0.4}, {6, 0.1, 0.3}}, 0.006, 0.08, 0.12};
const Instrument Pad = {{{1, 1, 9}, {2, 0.42, 9}, {3, 0.22, 9}, {4, 0.14, 9}, {5, 0.09, 9}}, 0.3, 0.5, 0.13};
const Instrument Bass = {{{1, 1, 2.5}, {2, 0.45, 0.9}, {3, 0.16, 0.4}, {4, 0.06, 0.2}}, 0.008, 0.06};

constexpr std::string_view Letters = "C D EF G A B";

// A chord's name: a letter, perhaps "#" or "b", then "m", "sus" or nothing. The first note is the bass.
std::vector<int> NotesOf(const std::string& chord) {
    int root = static_cast<int>(Letters.find(chord.at(0)));
    size_t rest = 1;
    if (chord.substr(1, 1) == "#") ++root, ++rest;
    if (chord.substr(1, 1) == "b") --root, ++rest;
    std::string kind = chord.substr(rest);
    std::vector<int> notes = {root < 4 ? 48 + root : 36 + root};
    for (int above : {0, kind == "m" ? 3 : kind == "sus" ? 5 : 4, 7, kind == "m" ? 10 : 14}) {
        notes.push_back(59 + (root + above + 1 + 12) % 12);
    }
    std::sort(notes.begin() + 1, notes.end());
    return notes;
}

int NoteOf(char letter, int sharps) {
    char upper = static_cast<char>(std::toupper(letter));
    int note = 60 + static_cast<int>(Letters.find(upper)) + (upper == letter ? 0 : 12);
    return note + (std::string_view("FCGDAEB").substr(0, static_cast<size_t>(sharps)).contains(upper) ? 1 : 0);
}

}  // namespace

Sound MakeMusic(const Level& level) {
    double beat = 60 / level.Number("tempo"), step = beat / 4, length = beat * 4;
    bool isLively = level.Number("tempo") > 120;
    Sound chords(48000, length * static_cast<double>(level.bars.size())), tune = chords, rhythm = chords;
    for (size_t bar = 0; bar < level.bars.size(); ++bar) {
        double start = static_cast<double>(bar) * length;
        auto at = [&](int steps) { return start + steps * step; };
        auto& [chord, marks, rows] = level.bars[bar];
        std::vector<int> notes = NotesOf(chord);
        bool hasDrums = marks.contains("drums"), hasHats = marks.contains("hats");

        for (size_t i = 1; i < notes.size(); ++i) chords.Note(Pad, notes[i], start, length - 0.1, 0.05);
        for (int stroke : {0, 6, 10}) {
            for (size_t i = 1; i < notes.size(); ++i) {
                chords.Note(Keys, notes[i], at(stroke) + static_cast<double>(i) * 0.006, step * 3, stroke ? 0.08 : 0.12,
                    (notes[i] - 65) * 0.05);
            }
        }
        for (int i = 0; i < 8; ++i) {
            tune.Note(Bell, notes[static_cast<size_t>(1 + i * 3 % 4)] + 12, at(i * 2), 0.1, 0.035, i % 2 ? 0.6 : -0.6);
        }
        if (hasDrums) {
            for (int stroke : {0, 3, 6, 8, 11, 14}) {
                if (!isLively && stroke % 8 == 3) continue;
                rhythm.Note(Bass, notes[0] + (stroke == 14 ? 12 : 0), at(stroke), step * 1.8, 0.24);
            }
            // A drum on every beat, a clap on every second one: the beat can be felt from anywhere.
            for (int stroke : {0, 4, 8, 12}) {
                rhythm.Thump(at(stroke), 0.11, isLively ? 0.7 : 0.5, 150, 48);
                chords.Duck(at(stroke), beat * 0.7, 0.4);
            }
            for (int stroke : {4, 12}) rhythm.Noise(at(stroke), 0.055, 1, 1500, 9000, -0.1);
        } else {
            rhythm.Note(Bass, notes[0], start, length * 0.9, 0.2);
            for (int stroke : {0, 4, 8, 12}) rhythm.Noise(at(stroke), 0.02, 0.5, 5500, 16000, 0.2);
        }
        if (hasHats) {
            for (int i = 0; i < StepsInBar; ++i) {
                rhythm.Noise(at(i), i % 4 == 2 ? 0.035 : 0.014, i % 4 == 2 ? 0.7 : 0.25, 5500, 16000, 0.25);
            }
        }
        if (bar % 8 == 2 && hasDrums) rhythm.Noise(start, 0.5, 0.4, 4000, 15000);

        auto row = rows.find("tune");
        std::string melody = row == rows.end() ? "" : row->second;
        for (size_t i = 0; i < melody.size(); ++i) {
            if (melody[i] == '.') continue;
            size_t next = std::min(melody.find_first_not_of('.', i + 1), melody.size());
            int note = NoteOf(melody[i], static_cast<int>(level.Number("sharps")));
            double held = static_cast<double>(next - i) * step;
            tune.Note(isLively ? Lead : Bell, note, at(static_cast<int>(i)), held, isLively ? 0.1 : 0.28, 0.1);
            tune.Note(Bell, note - 12, at(static_cast<int>(i)), 0.2, 0.1, -0.2);
        }
    }
    return chords.Add(tune.Echo(step * 3, 0.35)).Room(0.35, 1.5).Add(rhythm).ScaleToPeak(0.7).FadeOut(beat * 2);
}

}  // namespace Content
