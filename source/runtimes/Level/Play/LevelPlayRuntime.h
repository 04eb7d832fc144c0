// One interactive play of one level: touches are judged, score and combo rise, and a replay is recorded. The player can
// pause, seek, jump back to a marked moment and restart.
//
//     auto play = New<LevelPlayRuntime>(LevelPlaySetup{.level = level, .engine = engine, .resources = std::move(resources)});
//     play->screens = ...;  // leave it out for a play without a display
//     play->Prepare();
//     co_await play->Start([](int direction, GameplayResult result) { ... });  // called when the player leaves
//     play->Dispose();  // or release the last handle to the play
#pragma once
#include "Core/ReplayData.h"
#include "Level/Play/LevelPlayContext.h"
#include "Level/Play/Signal.h"
#include "Running/RunScreens.h"
#include "Running/RunSession.h"

namespace Vantrel::Runtimes {
class DebugSystem;
}

namespace Vantrel::Runtimes::Level::Play {

class AutoExitSystem;
class ContextSystem;
class PreparationSystem;
class ReplaySystem;

struct LevelPlaySetup {
    Shared<Core::LevelItem> level;
    Shared<Core::EnginePlayData> engine;
    LaunchResources resources;
    Handle<Clients::ServerClient> client;   // where the level came from
    std::optional<PlaylistPlace> playlist;  // only for a level that is played from a playlist
    std::optional<Multiplayer> multiplayer;
};

class LevelPlayRuntime : public Runtime, public IStatRuntime, public IBgmRuntime, public IResultRuntime {
public:
    static constexpr float StartDelay = 2;  // how long before level time 0 a play begins

    explicit LevelPlayRuntime(LevelPlaySetup setup);
    ~LevelPlayRuntime() override;

    // Called once, when the play is left for good: -1 for the previous level of the playlist, 1 for the next, 0 for neither.
    using OnExit = Handler<int, Core::GameplayResult>;
    // Starts the play behind an animation that lights up the screen. Done when the clock runs.
    Task<> Start(OnExit onExit);
    void Follow(Signal signal);

    void Start(double startTime) override;
    bool Pause() override;
    void Resume(double resumeTime) override;
    void Skip(float toTime) override;
    void Replay() override;
    void Stop() override;
    void Dispose() override;

    int InitialLife() const override { return context_.config.initialLife; }
    int MaxLife() const override { return context_.config.maxLife; }
    const Stats::Stat& Stat() const override { return context_.state.stat; }
    const Stats::Stat& MaxStat() const override;
    float BgmDuration() const override { return bgmDuration_; }

    const Stats::Count& Count() const override { return Stat().count; }
    int TotalCount() const override { return MaxStat().count.Total(); }
    std::span<const InputResult> InputResults() const override { return context_.state.inputs; }
    int InputCount() const override { return context_.inputCount; }
    const Array<Shared<Core::EngineDataBucket>>& Buckets() const override { return setup_.engine->buckets; }
    std::span<const float> LevelBucket() const override { return context_.script[Script::Block::Bucket]; }
    const IdMap<Sprite>& SkinSprites() const override { return context_.script.skinSprites; }
    const Handle<Draw::Texture>& SkinTexture() const override { return setup_.resources.skinTexture; }

    // GetScore returns the current score; GetResult returns the final one, or a failure if the play has not ended.
    Core::GameplayResult GetScore() const;
    Core::GameplayResult GetResult() const;
    int64_t StartedAt() const;  // in milliseconds since 1970
    Core::ReplayData CreateReplayData();
    Core::ReplayConfiguration CreateReplayConfiguration() const;
    Array<Shared<Core::Tag>> CreateReplayTags() const;

    const LevelPlaySetup& Setup() const { return setup_; }
    const Rect& PlayArea() const { return playArea_; }  // in pixels
    LevelPlayContext& Context() { return context_; }
    float ResumeDelay() const { return resumeDelay_; }         // seconds from the pause screen until the play goes on
    bool HasUsedPause() const { return hasUsedPause_; }        // or sought to another time
    bool HasUsedSnapshot() const { return hasUsedSnapshot_; }  // jumped back to the marked moment
    bool DidAutoExit() const;
    int AbnormalityCount() const;  // frames in which the device interfered with the touches
    const DebugSystem& Debug() const { return *debug_; }

    Handle<RunScreens> screens;
    Action launchAgain;  // called instead of a restart if the window's size has changed

private:
    void Update() override;
    void OnOveruse() override;
    void WaitForPlayer();
    void Leave(int direction);

    LevelPlaySetup setup_;
    RunOffsets offsets_;
    Rect playArea_;
    LevelPlayContext context_;
    float resumeDelay_, bgmDuration_;
    ContextSystem* contextSystem_;
    PreparationSystem* preparation_;
    ReplaySystem* replay_;
    AutoExitSystem* autoExit_;
    DebugSystem* debug_;

    OnExit onExit_;
    std::optional<Core::GameplayResult> result_;
    bool hasBegun_ = false, hasUsedPause_ = false, hasUsedSnapshot_ = false;
    std::optional<RunSession> session_;
};

}  // namespace Vantrel::Runtimes::Level::Play
