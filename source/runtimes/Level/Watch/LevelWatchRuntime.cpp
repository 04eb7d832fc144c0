#include "Level/Watch/LevelWatchRuntime.h"

#include "Level/LevelSounds.h"
#include "Level/Watch/Systems/EntitySystems.h"
#include "Level/Watch/Systems/ReplayTouchesSystem.h"
#include "Level/Watch/Systems/StatSystem.h"
#include "Lifecycle/LifecycleSystem.h"
#include "Reactivity/ReactivityUtils.h"
#include "Running/RuntimeUtils.h"
#include "Settings/Settings.h"
#include "Systems/BackgroundSystem.h"
#include "Systems/DebugSystem.h"
#include "Systems/ParticleSystem.h"
#include "Systems/RenderSystem.h"

namespace Vantrel::Runtimes::Level::Watch {

namespace LifecycleSystem = Lifecycle::LifecycleSystem;

namespace {

// Tells the scripts the time, and whether it has jumped.
class ContextSystem : public System {
public:
    ContextSystem(const Runtime& runtime, Script::State& script) : runtime_(runtime), script_(script) {}
    void Skip(float, float) override { Write(0, true); }
    void Update() override {
        if (!runtime_.IsPaused()) Write(runtime_.DeltaTime(), false);
    }

private:
    void Write(float deltaTime, bool isSkip) {
        float time = runtime_.Time();
        script_[Script::Block::Update] = {
            time, deltaTime, TimeScaleUtils::GetScaledTime(script_.timeScaleChanges, time), isSkip ? 1.0f : 0.0f};
    }
    const Runtime& runtime_;
    Script::State& script_;
};

// Lets the display prepare what does not change during the run, such as the graph of the replay.
class PreparedDisplaySystem : public DisplaySystem {
public:
    using DisplaySystem::DisplaySystem;
    void Prepare() override { Call(&RunScreens::PrepareDisplay); }
    void Resume() override { Call(&RunScreens::UpdateDisplay); }  // the pause button changes at once
};

// The largest part of the play area that has the shape of the recorded one.
Rect GetPlayArea(const Shared<Core::ReplayData>& replay) {
    Rect area = RuntimeUtils::GetPlayArea();
    float aspect = replay ? replay->playArea->width / replay->playArea->height : 0;
    if (!(aspect > 0) || !std::isfinite(aspect)) return area;
    Vector2 size = aspect > area.width / area.height ? Vector2{area.width, area.width / aspect}
                                                     : Vector2{area.height * aspect, area.height};
    Vector2 corner = area.Center() - size / 2;
    return {corner.x, corner.y, size.x, size.y};
}

}  // namespace

LevelWatchRuntime::LevelWatchRuntime(LevelWatchSetup setup)
    : setup_(std::move(setup)), offsets_(*setup_.level, setup_.client), playArea_(GetPlayArea(setup_.recording.data)),
      context_(*setup_.level, *setup_.engine, setup_.resources, setup_.recording, playArea_, offsets_),
      bgmDuration_((setup_.resources.levelBgmDuration - setup_.resources.levelData->bgmOffset) / context_.options.speed),
      duration_(setup_.recording.data ? setup_.recording.data->duration : std::max(bgmDuration_, 0.0f)) {
    LaunchResources& resources = setup_.resources;
    Commands::CommandQueues& commands = context_.script.commands;
    const Shared<Core::ReplayData>& replay = setup_.recording.data;
    Add<ContextSystem>("", *this, context_.script);
    Add<PreparationSystem>("Preparation", context_);
    stats_ = &Add<StatSystem>("Stat", *this, context_, replay);
    lifetimes_ = &Add<LifetimeSystem>("Lifetime", *this, context_);
    Add<UpdateSystem>("UpdateSequential", *this, context_, UpdateSequential);
    Add<UpdateSystem>("UpdateParallel", *this, context_, UpdateParallel);
    Add<BackgroundSystem>("Background", *this, context_.script, playArea_, resources.background, resources.backgroundData,
        resources.backgroundConfiguration, std::move(resources.backgroundImage));
    Add("Render", CreateRenderSystem(*this, context_.script, resources.skinTexture, setup_.engine->skin->renderMode));
    auto& audio = Add<AudioSystem>("Audio", *this, commands, std::move(resources.sfxPlayer), nullptr, offsets_.sound);
    Add<LevelSoundSystem>("Audio", *this, commands, audio,
        LevelMusic(resources.levelBgmPath, Settings::Audio::BgmVolume.Value(), context_.options.speed,
            resources.levelData->bgmOffset + offsets_.bgm),
        SeekRules{.startsAtTarget = true, .silence = 0.5f});
    Add("Particle", CreateParticleSystem(*this, context_.script, *resources.particleData,
        FindImports(setup_.engine->particle->effects, resources.particleData->effects), resources.particleTexture));
    Add<ReplayTouchesSystem>("ReplayTouches", *this, replay, playArea_, isPauseShown);
    Add<PreparedDisplaySystem>("UI", *this, screens, true);
    debug_ = &Add<DebugSystem>("", *this, context_.script, context_.callbacks.ArchetypeNames());

    BuildWithin([this] {
        Reactivity::Watch(LifecycleSystem::HasFocus(), [this](bool hasFocus) {
            hasLostFocus_ = !hasFocus;
            if (hasLostFocus_) WaitForViewer();
        });
    });
    session_.emplace("LevelWatch", playArea_);
}

LevelWatchRuntime::~LevelWatchRuntime() { Dispose(); }

// ---- Life cycle ----

void LevelWatchRuntime::Prepare() {
    Runtime::Prepare();
    float lastInput = MaxStat().input.time;  // a level may outlast its music
    if (!setup_.recording.data && std::isfinite(lastInput)) duration_ = std::max(duration_, lastInput + 1);
}

void LevelWatchRuntime::Start(Action onExit) {
    onExit_ = std::move(onExit);
    Start(Frame::RealTime() + StartDelay);
}

void LevelWatchRuntime::Start(double startTime) {
    Runtime::Start(startTime);
    isFirstFrame_ = true;
    hasLostFocus_ = false;  // a run may start in a window without focus
    endTime = duration_;
    ShowControls();
}

// The first frame is a jump: the entities that are active at its time have to be found.
void LevelWatchRuntime::Update() {
    if (std::exchange(isFirstFrame_, false)) return Skip(static_cast<float>(Frame::RealTime() - StartTime()));
    if (WasAway()) Pause();
    if (hasLostFocus_) WaitForViewer();  // the focus was lost while the user dragged a bar
    Runtime::Update();
}

void LevelWatchRuntime::WaitForViewer() {
    if (!Pause() && screens) screens->ShowPause();
}

void LevelWatchRuntime::OnEnd() {
    Pause();
    Skip(-StartDelay);
    Resume(Frame::RealTime());
}

bool LevelWatchRuntime::Pause() {
    if (Runtime::Pause()) return true;
    ShowControls();
    return false;
}

void LevelWatchRuntime::Resume(double resumeTime) {
    Runtime::Resume(resumeTime);
    ShowControls();
}

void LevelWatchRuntime::TogglePause() {
    if (Frame::Time() < toggleTime_ + 0.1) return;
    toggleTime_ = Frame::Time();
    if (IsPaused()) Resume(Frame::RealTime());
    else Pause();
}

void LevelWatchRuntime::Skip(float toTime) { Runtime::Skip(std::min(toTime, endTime - 0.001f)); }

void LevelWatchRuntime::Stop() {
    if (!IsPlaying()) return;
    Runtime::Stop();
    session_->ReleaseWindowSize();
    if (screens) screens->ShowResult();
}

void LevelWatchRuntime::OnOveruse() {
    Runtime::Stop();
    session_->ReleaseWindowSize();
    if (screens) screens->ShowFailure();
}

void LevelWatchRuntime::Follow(Signal signal) {
    switch (signal) {
        case Signal::Restart: return session_->TryHoldWindowSize() ? Start(onExit_) : launchAgain();
        case Signal::Exit: return IsPlaying() ? Stop() : onExit_();
    }
    throw Error(Format("Invalid signal: signal={0}", static_cast<int>(signal)).ToStd());
}

void LevelWatchRuntime::Dispose() {
    Runtime::Stop();
    Runtime::Dispose();
    session_.reset();
    screens = nullptr;
    launchAgain = onExit_ = nullptr;
}

void LevelWatchRuntime::ShowControls() { controlsEnd_ = Frame::RealTime() + 2; }

// They fade out at the end of their time.
float LevelWatchRuntime::GetControlsOpacity() const {
    return IsPaused() ? 1 : static_cast<float>(std::clamp((controlsEnd_ - Frame::Time()) / 0.2, 0.0, 1.0));
}

// ---- Results ----

int LevelWatchRuntime::InitialLife() const { return stats_->config.initialLife; }
int LevelWatchRuntime::MaxLife() const { return stats_->config.maxLife; }
const Stats::Stat& LevelWatchRuntime::Stat() const { return stats_->Now(); }
const Stats::Stat& LevelWatchRuntime::MaxStat() const { return stats_->maxStat; }
const Stats::Count& LevelWatchRuntime::Count() const { return stats_->count; }
int LevelWatchRuntime::TotalCount() const { return stats_->totalCount; }
std::span<const InputResult> LevelWatchRuntime::InputResults() const { return stats_->results; }

}  // namespace Vantrel::Runtimes::Level::Watch
