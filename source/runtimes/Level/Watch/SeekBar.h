// The controls for seeking in a watched level: the bar with its time, and a graph of the recorded play, which can be dragged
// as well. Both appear and fade with the other controls.
#pragma once
#include "Display/RunDisplay.h"
#include "Level/Watch/LevelWatchRuntime.h"

namespace Vantrel::Runtimes::Level::Watch {

// What the bar and the graph know of each other.
struct SeekState {
    Ref<bool> isSliding{false};  // the bar is dragged
    Ref<bool> hasSteps{false};   // step buttons replace the bar
};

// Pauses the level during a drag.
class Drag {
public:
    explicit Drag(LevelWatchRuntime& watch) : watch_(watch) {}
    void Begin() { wasPlaying_ = !watch_.Pause(); }
    void End();

private:
    LevelWatchRuntime& watch_;
    bool wasPlaying_ = false;
};

class SeekBar : public RunWidget {
public:
    SeekBar(LevelWatchRuntime& watch, SeekState state) : watch_(watch), state_(std::move(state)), drag_(watch) {}
    void Update() override;

protected:
    Handle<UI::Widget> Setup() override;

private:
    LevelWatchRuntime& watch_;
    SeekState state_;
    Drag drag_;
    Ref<bool> isPaused_{false};
};

// Shows the inputs at equal distances, whatever their times. A tap switches between their judgments and their accuracy.
class ProgressGraph : public RunWidget {
public:
    struct Pictures {
        Handle<Draw::Texture> judgments, accuracies;
    };
    static Pictures Draw(const IResultRuntime& result);

    ProgressGraph(LevelWatchRuntime& watch, SeekState state, Pictures pictures)
        : watch_(watch), state_(std::move(state)), pictures_(std::move(pictures)), drag_(watch) {}
    void Update() override;

protected:
    Handle<UI::Widget> Setup() override;

private:
    void FollowFinger();
    void Slide(Vector2 pixel);

    LevelWatchRuntime& watch_;
    SeekState state_;
    Pictures pictures_;
    Drag drag_;
    Handle<UI::Widget> chart_;
    Ref<bool> isDown_{false}, showsAccuracies_{false};
    Ref<float> played_{0.0f};  // the part that has been played, from 0 to 1
    Dep<float> opacity_;
    bool hasSlid_ = false;  // since the finger went down
};

}  // namespace Vantrel::Runtimes::Level::Watch
