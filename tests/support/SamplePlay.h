// Plays a sample game as a person would, with fingers on the device's screen.
//
//     SamplePlay sample(app.device, game, 0);
//     sample.Play(1000, 0.07);  // to the end, each note a little late
//     EXPECT_EQ(sample.play->GetScore().great, ...);
#pragma once
#include "Level/Play/LevelPlayRuntime.h"
#include "support/Device.h"
#include "support/SampleGame.h"

namespace Vantrel::Tests {

using Runtimes::Level::Play::LevelPlayRuntime;
using Runtimes::Level::Play::LevelPlaySetup;

class SamplePlay {
public:
    SamplePlay(Device& device, const SampleGame& game, int level);
    SamplePlay(Device& device, Handle<LevelPlayRuntime> started);  // for a play that already runs
    ~SamplePlay() { play->Dispose(); }

    // Plays up to a time in the level, by default to the end. Hits each note `late` seconds after its time.
    void Play(float until = 1000, double late = 0, int framesPerSecond = 64);
    void Watch(float until) {
        while (play->Time() < until && play->IsPlaying()) device_.RunFrame();
    }

    Handle<LevelPlayRuntime> play;

private:
    // The path of one finger: along the notes of a slide, or on a single note. After a flick, the finger moves on sideways.
    struct Gesture {
        struct Point {
            double time;
            Vector2 place;
        };
        std::vector<Point> points;
        bool endsInFlick = false;

        Vector2 PlaceAt(double time) const;
    };
    void FindGestures(const Core::LevelData& chart);
    Vector2 ToPixel(Vector2 place) const;

    Device& device_;
    std::vector<Gesture> gestures_;  // sorted by their first times
};

}  // namespace Vantrel::Tests
