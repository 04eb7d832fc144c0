// The menu music: forty bars of four beats, at 125 beats a minute, so that eight bars last 15.36 s. The first eight are
// played once, the others over and over. Both end with the same two bars, so the ninth always follows on the same sound.
#include <string_view>

#include "Sounds.h"

namespace Assets {

namespace {

constexpr double Beat = 0.48, Step = Beat / 4, Bar = Beat * 4;
constexpr int Bars = 40, Steps = 16;

const Instrument Keys = {
    {{1, 1, 0.9}, {2, 0.34, 0.5}, {3, 0.14, 0.3}, {4, 0.08, 0.2}, {7.02, 0.07, 0.08}, {11.1, 0.03, 0.04}}, 0.004, 0.25};
const Instrument Bell = {{{1, 1, 0.6}, {2.005, 0.26, 0.4}, {3.01, 0.2, 0.25}, {5.4, 0.11, 0.12}, {8.9, 0.05, 0.05}}, 0.003, 0.4};
const Instrument Pluck = {{{1, 1, 0.22}, {2, 0.5, 0.16}, {3, 0.33, 0.12}, {4, 0.24, 0.09}, {5, 0.18, 0.07}, {6, 0.13, 0.05},
                              {8, 0.09, 0.03}}, 0.002, 0.1};
const Instrument Pad = {
    {{1, 1, 9}, {2, 0.42, 9}, {3, 0.22, 9}, {4, 0.14, 9}, {5, 0.09, 9}, {6, 0.06, 9}, {8, 0.035, 9}}, 0.4, 0.6, 0.13};
const Instrument Bass = {{{1, 1, 2.5}, {2, 0.45, 0.9}, {3, 0.16, 0.4}, {4, 0.06, 0.2}}, 0.008, 0.06};

struct Chord {
    int bass;
    int notes[4];
};
constexpr Chord G = {43, {62, 66, 69, 71}}, A = {45, {61, 64, 69, 71}}, FSharp = {42, {61, 64, 66, 69}},
                B = {47, {59, 62, 66, 69}}, E = {40, {59, 62, 64, 67}}, ASus = {45, {62, 64, 67, 69}},
                D = {38, {62, 64, 66, 69}}, DHigh = {38, {62, 66, 69, 74}};

// A tune gives each bar sixteen steps: a letter is a note of the scale, which holds until the next; dots let time pass.
constexpr std::string_view Scale = "GABCdefgabc89";
constexpr int ScaleNotes[] = {67, 69, 71, 73, 74, 76, 78, 79, 81, 83, 85, 86, 88};

// Eight bars. `keys`, `bass`, `hats` and `drums` are the bars from which on these instruments play, or Never.
struct Section {
    Chord chords[8];
    std::string_view tune[8];
    int keys, bass, hats, drums;
    double arpeggio;
    bool endsInTurn;  // the last two bars are those that lead into the ninth
};
constexpr int Never = 8;

constexpr Section Sections[Bars / 8] = {
    {{G, A, FSharp, B, E, ASus, D, DHigh},
        {"8...b...a.......", "f.......e.......", "a...f...e.......", "d.......f.......", "g...f...e.......",
            "d.......e.......", "", ""},
        0, 0, 4, Never, 0.8, true},
    {{G, A, FSharp, B, E, ASus, D, DHigh},
        {"f..a..b.a...f...", "e..f..a.....e.f.", "a..f..e.C...e...", "f.......d...B...", "g..f..d.e...f...",
            "e..d..e.a.......", "f.....e.d.......", "........a...b..."},
        0, 0, 0, 0, 0.45, false},
    {{G, A, FSharp, B, E, ASus, D, DHigh},
        {"b..a..f.a...b...", "c..b..a.e...f...", "a..f..e.f.a.....", "b.....a.f...d...", "g..a..b.a...g...",
            "a..g..e.d...e...", "f...a...8.......", "....f.e.d......."},
        0, 0, 0, 0, 0.7, false},
    {{B, A, G, FSharp, E, FSharp, G, ASus},
        {"c.......b.......", "a.......e...f...", "b...a...f.......", "e.......f...a...", "g.......f...e...",
            "a.......e.......", "b...a...b...8...", "9.......8...b..."},
        0, 0, 2, 4, 0.6, false},
    {{G, A, FSharp, B, E, ASus, D, DHigh},
        {"f..a..b.8...b...", "a..f..e.f.......", "a..f..e.C...e...", "f..a....f...d...", "g..f..d.e...g...",
            "a..g..e.d.......", "", ""},
        0, 0, 0, 0, 0.8, true},
};

// Instruments with the same effects share a sheet: drum beats soften the chords, the tune echoes, and both have reverb.
struct Sheets {
    Sound chords{48000, Bars * Bar}, tune = chords, rhythm = chords;
};

struct Stroke {
    int step, steps;
    double volume;
};

// Every second step comes a little late, which makes the rhythm swing.
double TimeAt(int bar, int step) { return bar * Bar + step * Step + (step % 2) * Step * 0.14; }

void PlayTune(Sound& sheet, std::string_view tune, int bar) {
    for (size_t step = 0; step < tune.size(); ++step) {
        size_t note = Scale.find(tune[step]);
        if (note == Scale.npos) continue;
        size_t next = std::min(tune.find_first_not_of('.', step + 1), static_cast<size_t>(Steps));
        double at = TimeAt(bar, static_cast<int>(step)), length = static_cast<double>(next - step) * Step;
        double volume = step % 4 == 0 ? 0.30 : 0.25;
        sheet.Note(Bell, ScaleNotes[note], at, length, volume, 0.1);
        sheet.Note(Bell, ScaleNotes[note] - 12, at, 0.2, volume * 0.35, -0.2);
    }
}

void PlayBar(Sheets& sheets, const Section& section, int bar, int inSection) {
    const Chord& chord = section.chords[inSection];
    bool isTurn = section.endsInTurn && inSection >= 6;
    for (int note : chord.notes) sheets.chords.Note(Pad, note, bar * Bar, Bar - 0.1, 0.05);
    if (inSection >= section.keys) {
        for (auto [step, steps, volume] : {Stroke{0, 5, 0.13}, Stroke{6, 3, 0.08}, Stroke{10, 5, 0.10}}) {
            double at = TimeAt(bar, step);
            for (int note : chord.notes) {
                sheets.chords.Note(Keys, note, at, steps * Step, volume, (note - 66) * 0.05);
                at += 0.006;  // fingers do not strike all keys at once
            }
        }
    }
    static constexpr int Order[] = {0, 2, 1, 3, 2, 3};
    int index = 0;
    for (int step : {0, 3, 6, 8, 11, 14}) {
        int note = chord.notes[Order[index]] + 12;
        sheets.tune.Note(Pluck, note, TimeAt(bar, step), 0.2, section.arpeggio * 0.1, index % 2 ? 0.5 : -0.5);
        ++index;
    }
    if (inSection >= section.bass) {
        static constexpr std::pair<Stroke, int> Line[] = {
            {{0, 5, 0.24}, 0}, {{6, 3, 0.24}, 0}, {{10, 3, 0.17}, 12}, {{14, 2, 0.17}, 7}};
        for (auto& [stroke, up] : Line) {
            sheets.rhythm.Note(Bass, chord.bass + up, TimeAt(bar, stroke.step), stroke.steps * Step * 0.9, stroke.volume);
        }
    }
    if (inSection >= section.hats) {
        for (int step = 0; step < Steps; ++step) {
            double volume = step % 4 == 2 ? 0.8 : step % 2 == 0 ? 0.4 : 0.26;
            sheets.rhythm.Noise(TimeAt(bar, step), step % 4 == 2 ? 0.035 : 0.014, volume, 5500, 16000, 0.25);
        }
    }
    if (inSection >= section.drums && !isTurn) {
        for (int step : {0, 10}) {
            sheets.rhythm.Thump(TimeAt(bar, step), 0.11, step == 0 ? 0.5 : 0.4, 150, 48);
            sheets.chords.Duck(TimeAt(bar, step), 0.3, 0.35);
        }
        for (int step : {4, 12}) {
            sheets.rhythm.Noise(TimeAt(bar, step), 0.055, 1.1, 1500, 9000, -0.1)
                .Thump(TimeAt(bar, step), 0.04, 0.10, 260, 185);
        }
    }
    if (inSection == 0) sheets.rhythm.Noise(bar * Bar, 0.5, 0.4, 4000, 15000);
    if (isTurn && inSection == 7) {
        // A run upwards and a rising noise lead into the next section.
        static constexpr int Run[] = {74, 76, 78, 81, 83, 86, 88, 90};
        for (int i = 0; i < 8; ++i)
            sheets.tune.Note(Pluck, Run[i], TimeAt(bar, 8 + i), 0.2, 0.05 + i * 0.008, i * 0.2 - 0.7);
        sheets.rhythm.Noise((bar + 1) * Bar, 0.25, 0.3, 2500, 11000, 0, Bar * 0.9);
    }
}

}  // namespace

Sound MenuMusic() {
    Sheets sheets;
    for (int bar = 0; bar < Bars; ++bar) {
        const Section& section = Sections[bar / 8];
        PlayBar(sheets, section, bar, bar % 8);
        PlayTune(sheets.tune, section.tune[bar % 8], bar);
    }
    return sheets.chords.Add(sheets.tune.Echo(Step * 3, 0.38)).Reverb(0.4, 1.6).Add(sheets.rhythm).ScaleToPeak(0.65);
}

// Opens with a chord. A run upwards and a rising noise then lead to the first beat of the menu music.
Sound StartMusic() {
    constexpr double MenuMusicStart = 1.6;
    Sound sound(48000, 2);
    for (int note : ASus.notes) sound.Note(Keys, note, 0.0, 1.5, 0.12, (note - 66) * 0.08);
    sound.Note(Bass, ASus.bass, 0, 1.5, 0.2).Thump(0, 0.2, 0.25, 110, 45);
    static constexpr int Run[] = {69, 71, 74, 76, 79, 81, 83, 86, 88, 91};
    for (int i = 0; i < 10; ++i) {
        sound.Note(Bell, Run[i], MenuMusicStart - (10 - i) * Step, 0.25, 0.07 + i * 0.012, i * 0.16 - 0.7);
    }
    sound.Noise(MenuMusicStart, 0.12, 0.16, 2500, 11000, 0, 1.3);
    return sound.Echo(Step * 3, 0.3).Reverb(0.4, 1.4).ScaleToPeak(0.5).FadeOut(0.3);
}

}  // namespace Assets
