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
    SamplePlay(Device& device, Handle<LevelPlayRuntime> started);  // by somebody else
    ~SamplePlay() { play->Dispose(); }

    // Up to a moment of the level, by default until all is judged. Each note is hit so many seconds after its time.
    void Play(float until = 1000, double late = 0, int framesPerSecond = 64);
    void Watch(float until) {
        while (play->Time() < until && play->IsPlaying()) device_.RunFrame();
    }

    Handle<LevelPlayRuntime> play;

private:
    // What a finger does: along the notes of a slide, or on one; at a flick's end it is off and away.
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
    std::vector<Gesture> gestures_;  // in the order of their beginnings
};

}  // namespace Vantrel::Tests
