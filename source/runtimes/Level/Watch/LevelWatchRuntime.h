// A level that plays by itself: as a replay has recorded it, or perfectly without one. The user can seek to any moment at
// once. At the end, the level starts over, until the user leaves.
//
//     auto watch = New<LevelWatchRuntime>(LevelWatchSetup{.level = level, .engine = engine, .resources = std::move(resources)});
//     watch->screens = ...;
//     watch->Prepare();
//     watch->Start([] { ... });  // called when the user leaves
//     watch->Dispose();
#pragma once
#include "Level/Watch/LevelWatchContext.h"
#include "Level/Watch/Signal.h"
#include "Running/RunScreens.h"
#include "Running/RunSession.h"

namespace Vantrel::Runtimes {
class DebugSystem;
}

namespace Vantrel::Runtimes::Level::Watch {

class LifetimeSystem;
class StatSystem;

struct LevelWatchSetup {
    Shared<Core::LevelItem> level;
    Shared<Core::EngineWatchData> engine;
    LaunchResources resources;
    Handle<Clients::ServerClient> client;  // where the level came from
    Recording recording;
};

class LevelWatchRuntime : public Runtime, public IStatRuntime, public IBgmRuntime, public IResultRuntime {
public:
    static constexpr float StartDelay = 2;  // how long before level time 0 it begins

    explicit LevelWatchRuntime(LevelWatchSetup setup);
    ~LevelWatchRuntime() override;

    void Prepare() override;
    void Start(Action onExit);
    void Start(double startTime) override;
    bool Pause() override;
    void Resume(double resumeTime) override;
    void Skip(float toTime) override;
    void Stop() override;
    void Dispose() override;

    // Does what the user has chosen on a screen over the level.
    void Follow(Signal signal);
    // Pauses or resumes. Ignores a second press within a tenth of a second.
    void TogglePause();
    // Shows the controls for two seconds, and during a pause until its end.
    void ShowControls();
    float GetControlsOpacity() const;

    int InitialLife() const override;
    int MaxLife() const override;
    const Stats::Stat& Stat() const override;
    const Stats::Stat& MaxStat() const override;
    float BgmDuration() const override { return bgmDuration_; }

    const Stats::Count& Count() const override;
    int TotalCount() const override;
    int InputCount() const override { return MaxStat().count.Total(); }
    std::span<const InputResult> InputResults() const override;
    const Array<Shared<Core::EngineDataBucket>>& Buckets() const override { return setup_.engine->buckets; }
    std::span<const float> LevelBucket() const override { return context_.script[Script::Block::Bucket]; }
    const IdMap<Sprite>& SkinSprites() const override { return context_.script.skinSprites; }
    const Handle<Draw::Texture>& SkinTexture() const override { return setup_.resources.skinTexture; }

    const LevelWatchSetup& Setup() const { return setup_; }
    const Rect& PlayArea() const { return playArea_; }  // in pixels; has the shape of the recorded one
    float Duration() const { return duration_; }        // the level time at which it starts over
    LevelWatchContext& Context() { return context_; }
    const LifetimeSystem& Lifetimes() const { return *lifetimes_; }
    const StatSystem& Stats() const { return *stats_; }
    const DebugSystem& Debug() const { return *debug_; }

    Handle<RunScreens> screens;
    Action launchAgain;         // called instead of a restart if the window's size has changed
    bool isPauseShown = false;  // the pause screen covers the level

private:
    void Update() override;
    void OnEnd() override;
    void OnOveruse() override;
    void WaitForViewer();

    LevelWatchSetup setup_;
    RunOffsets offsets_;
    Rect playArea_;
    LevelWatchContext context_;
    float bgmDuration_, duration_;
    LifetimeSystem* lifetimes_;
    StatSystem* stats_;
    DebugSystem* debug_;

    Action onExit_;
    double controlsEnd_ = 0, toggleTime_ = -Never;
    bool isFirstFrame_ = false, hasLostFocus_ = false;
    std::optional<RunSession> session_;
};

}  // namespace Vantrel::Runtimes::Level::Watch
