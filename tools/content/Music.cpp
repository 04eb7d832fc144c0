// How levels sound: a band of instruments plays their chords and tunes.
#include "Level.h"

namespace Content {

namespace {

using Assets::Instrument;
using Assets::Sound;

const Instrument Keys = {{{1, 1, 0.9}, {2, 0.34, 0.5}, {3, 0.14, 0.3}, {4, 0.08, 0.2}, {7.02, 0.07, 0.08}}, 0.004, 0.25};
const Instrument Bell = {{{1, 1, 0.6}, {2.005, 0.26, 0.4}, {3.01, 0.2, 0.25}, {5.4, 0.11, 0.12}}, 0.003, 0.4};
const Instrument Lead = {
    {{1, 1, 1.5}, {2, 0.5, 1}, {3, 0.36, 0.8}, {4, 0.2, 0.5}, {5, 0.15, 0.4}, {6, 0.1, 0.3}}, 0.006, 0.08, 0.12};
const Instrument Pad = {{{1, 1, 9}, {2, 0.42, 9}, {3, 0.22, 9}, {4, 0.14, 9}, {5, 0.09, 9}}, 0.3, 0.5, 0.13};
const Instrument Wood = {{{1, 1, 0.42}, {3.98, 0.22, 0.07}, {10.1, 0.06, 0.02}}, 0.002, 0.3};
const Instrument Flute = {{{1, 1, 6}, {2, 0.22, 4}, {3, 0.1, 3}, {4, 0.03, 2}}, 0.06, 0.18, 0.06};
const Instrument Bass = {{{1, 1, 2.5}, {2, 0.45, 0.9}, {3, 0.16, 0.4}, {4, 0.06, 0.2}}, 0.008, 0.06};

constexpr std::string_view LettersBySemitone = "C D EF G A B";

// A chord's name: a letter, perhaps "#" or "b", then "m", "sus" or nothing. The first note is the bass.
std::vector<int> NotesOf(const std::string& chord) {
    int root = static_cast<int>(LettersBySemitone.find(chord.at(0)));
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
    int note = 60 + static_cast<int>(LettersBySemitone.find(upper)) + (upper == letter ? 0 : 12);
    return note + (std::string_view("FCGDAEB").substr(0, static_cast<size_t>(sharps)).contains(upper) ? 1 : 0);
}

// A bar, as the bands play it.
struct Passage {
    size_t number;
    std::string marks;
    std::vector<int> notes;  // of the chord, the bass first
    double start, step;
    bool isLively;

    double At(int steps) const { return start + steps * step; }
    double Length() const { return step * StepsInBar; }
    bool Has(std::string_view mark) const { return marks.contains(mark); }
};
struct Mix {
    Sound chords, tune, rhythm;
};

void PlayLights(const Passage& bar, Mix& mix) {
    auto& [chords, tune, rhythm] = mix;
    auto& notes = bar.notes;
    for (size_t i = 1; i < notes.size(); ++i) chords.Note(Pad, notes[i], bar.start, bar.Length() - 0.1, 0.05);
    for (int stroke : {0, 6, 10}) {
        for (size_t i = 1; i < notes.size(); ++i) {
            chords.Note(Keys, notes[i], bar.At(stroke) + static_cast<double>(i) * 0.006, bar.step * 3, stroke ? 0.08 : 0.12,
                (notes[i] - 65) * 0.05);
        }
    }
    for (int i = 0; i < 8; ++i) {
        tune.Note(Bell, notes[static_cast<size_t>(1 + i * 3 % 4)] + 12, bar.At(i * 2), 0.1, 0.035, i % 2 ? 0.6 : -0.6);
    }
    if (bar.Has("drums")) {
        for (int stroke : {0, 3, 6, 8, 11, 14}) {
            if (!bar.isLively && stroke % 8 == 3) continue;
            rhythm.Note(Bass, notes[0] + (stroke == 14 ? 12 : 0), bar.At(stroke), bar.step * 1.8, 0.24);
        }
        // A drum on every beat, a clap on every second one: the beat can be felt from anywhere.
        for (int stroke : {0, 4, 8, 12}) {
            rhythm.Thump(bar.At(stroke), 0.11, bar.isLively ? 0.7 : 0.5, 150, 48);
            chords.Duck(bar.At(stroke), bar.step * 2.8, 0.4);
        }
        for (int stroke : {4, 12}) rhythm.Noise(bar.At(stroke), 0.055, 1, 1500, 9000, -0.1);
        if (bar.number % 8 == 2) rhythm.Noise(bar.start, 0.5, 0.4, 4000, 15000);
    } else {
        rhythm.Note(Bass, notes[0], bar.start, bar.Length() * 0.9, 0.2);
        for (int stroke : {0, 4, 8, 12}) rhythm.Noise(bar.At(stroke), 0.02, 0.5, 5500, 16000, 0.2);
    }
    if (bar.Has("hats")) {
        for (int i = 0; i < StepsInBar; ++i) {
            rhythm.Noise(bar.At(i), i % 4 == 2 ? 0.035 : 0.014, i % 4 == 2 ? 0.7 : 0.25, 5500, 16000, 0.25);
        }
    }
}
void SingLights(const Passage& bar, Mix& mix, int note, double at, double length) {
    mix.tune.Note(bar.isLively ? Lead : Bell, note, at, length, bar.isLively ? 0.1 : 0.28, 0.1);
    mix.tune.Note(Bell, note - 12, at, 0.2, 0.1, -0.2);
}

// Plucked wood that never rests, a soft drum, and frogs in the bars that are marked "frogs".
void PlayNight(const Passage& bar, Mix& mix) {
    auto& [chords, tune, rhythm] = mix;
    auto& notes = bar.notes;
    for (size_t i = 1; i < notes.size(); ++i) chords.Note(Pad, notes[i] - 12, bar.start, bar.Length() - 0.1, 0.055);
    constexpr int Figure[] = {1, 3, 4, 2, 3, 4, 1, 3, 4, 2, 3, 4, 1, 3, 2, 4};  // threes against the fours of the bar
    for (int i = 0; i < StepsInBar; ++i) {
        bool isStrong = Figure[i] == 1;
        if (!bar.isLively && i % 2) continue;
        chords.Note(Wood, notes[static_cast<size_t>(Figure[i])] + (isStrong ? 0 : 12), bar.At(i), bar.step * 2,
            isStrong ? 0.15 : 0.075, i % 2 ? 0.45 : -0.35);
    }
    if (!bar.Has("drums")) {
        rhythm.Note(Bass, notes[0], bar.start, bar.Length() * 0.9, 0.2);
        return;
    }
    for (int stroke : {0, 6, 8, 14}) {
        if (!bar.isLively && stroke == 14) continue;
        rhythm.Note(Bass, notes[0] + (stroke == 6 ? 7 : 0), bar.At(stroke), bar.step * 2.2, stroke % 8 ? 0.16 : 0.25);
    }
    for (int stroke : {0, 4, 8, 12}) {
        rhythm.Thump(bar.At(stroke), 0.09, stroke % 8 ? 0.25 : 0.5, stroke % 8 ? 190 : 120, stroke % 8 ? 95 : 52);
        rhythm.Noise(bar.At(stroke + 2), 0.03, bar.isLively ? 0.5 : 0.28, 5000, 14000, 0.3);
    }
    if (bar.Has("frogs")) {
        // One calls, the other answers.
        for (int call : {4, 5, 12, 13, 14}) {
            double place = call < 8 ? -0.5 : 0.5;
            rhythm.Note(Wood, call < 8 ? 57 : 62, bar.At(call), 0.04, 0.22, place);
            rhythm.Thump(bar.At(call), 0.02, 0.14, call < 8 ? 210 : 260, call < 8 ? 330 : 410);
        }
    }
}
void SingNight(const Passage& bar, Mix& mix, int note, double at, double length) {
    if (!bar.isLively) mix.tune.Note(Flute, note, at, length, 0.2, 0.1);
    mix.tune.Note(Wood, note, at, length, bar.isLively ? 0.34 : 0.14, -0.1);
    if (bar.isLively) mix.tune.Note(Wood, note + 12, at, length, 0.12, 0.25);
}

}  // namespace

Sound MakeMusic(const Level& level) {
    double step = 15 / level.Number("tempo");
    bool isNight = level.facts.contains("band") && level.facts.at("band") == "night";
    double seconds = step * StepsInBar * static_cast<double>(level.bars.size());
    Mix mix = {{48000, seconds}, {48000, seconds}, {48000, seconds}};
    for (size_t number = 0; number < level.bars.size(); ++number) {
        auto& [chord, marks, rows] = level.bars[number];
        double start = static_cast<double>(number) * step * StepsInBar;
        Passage bar = {number, marks, NotesOf(chord), start, step, level.Number("tempo") > 120};
        (isNight ? PlayNight : PlayLights)(bar, mix);

        auto row = rows.find("tune");
        std::string melody = row == rows.end() ? "" : row->second;
        for (size_t i = 0; i < melody.size(); ++i) {
            if (melody[i] == '.') continue;
            size_t next = std::min(melody.find_first_not_of('.', i + 1), melody.size());
            int note = NoteOf(melody[i], static_cast<int>(level.Number("sharps")));
            double held = static_cast<double>(next - i) * step;
            (isNight ? SingNight : SingLights)(bar, mix, note, bar.At(static_cast<int>(i)), held);
        }
    }
    mix.chords.Add(mix.tune.Echo(step * 3, 0.35)).Reverb(0.35, isNight ? 2.2 : 1.5).Add(mix.rhythm);
    return std::move(mix.chords.ScaleToPeak(0.7).FadeOut(step * 8));
}

}  // namespace Content
