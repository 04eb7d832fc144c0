// How somebody who watches a level moves through it: the bar with its time, and over it a graph of how the recorded play went,
// which can be dragged as well. Both are there while the controls are.
#pragma once
#include "Display/RunDisplay.h"
#include "Level/Watch/LevelWatchRuntime.h"

namespace Vantrel::Runtimes::Level::Watch {

// What the two know of each other.
struct SeekState {
    Ref<bool> isSliding{false};  // the bar is dragged
    Ref<bool> hasSteps{false};   // it makes room for buttons
};

// The level stands still while it is dragged.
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

// Along the inputs, not along the time. A press shows how exact they were in place of how they were judged.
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
    Ref<float> played_{0.0f};  // up to where it has been played
    Dep<float> opacity_;
    bool hasSlid_ = false;  // since the finger is down
};

}  // namespace Vantrel::Runtimes::Level::Watch
