#include "Level/Play/LevelPlayRuntime.h"

#include "Canvas/GlowSystem.h"
#include "Level/LevelSounds.h"
#include "Level/Play/Systems/ContextSystem.h"
#include "Level/Play/Systems/PreparationSystem.h"
#include "Level/Play/Systems/ReplaySystem.h"
#include "Level/Play/Systems/ScoreSystems.h"
#include "Lifecycle/LifecycleSystem.h"
#include "Reactivity/ReactivityUtils.h"
#include "Running/Launch.h"
#include "Running/RuntimeUtils.h"
#include "Settings/Settings.h"
#include "Systems/BackgroundSystem.h"
#include "Systems/DebugSystem.h"
#include "Systems/ParticleSystem.h"
#include "Systems/RenderSystem.h"

namespace Vantrel::Runtimes::Level::Play {

namespace LifecycleSystem = Lifecycle::LifecycleSystem;

LevelPlayRuntime::LevelPlayRuntime(LevelPlaySetup setup)
    : setup_(std::move(setup)), offsets_(*setup_.level, setup_.client), playArea_(RuntimeUtils::GetPlayArea()),
      context_(*setup_.level, *setup_.engine, setup_.resources, setup_.multiplayer, playArea_, offsets_),
      resumeDelay_(Settings::Gameplay::UnpauseDelay.Value()),
      bgmDuration_((setup_.resources.levelBgmDuration - setup_.resources.levelData->bgmOffset) / context_.options.speed) {
    LaunchResources& resources = setup_.resources;
    Commands::CommandQueues& commands = context_.script.commands;
    contextSystem_ = &Add<ContextSystem>("Context", *this, context_, playArea_, offsets_.input);
    preparation_ = &Add<PreparationSystem>("Preparation", context_);
    replay_ = &Add<ReplaySystem>("Replay", *this, context_, resources.levelData, setup_.engine, playArea_, offsets_.input);
    Add<SpawnSystem>("Spawn", *this, context_);
    for (CallbackType callback : {Initialize, UpdateSequential, Touch, UpdateParallel, Terminate}) {
        Add<CallbackSystem>(context_.script.mode.Callbacks()[callback].name.data(), *this, context_, callback);
    }
    Add<BackgroundSystem>("Background", *this, context_.script, playArea_, resources.background, resources.backgroundData,
        resources.backgroundConfiguration, std::move(resources.backgroundImage));
    Add("Render", CreateRenderSystem(*this, context_.script, resources.skinTexture, setup_.engine->skin->renderMode));
    auto& audio = Add<AudioSystem>(
        "Audio", *this, commands, std::move(resources.sfxPlayer), std::move(resources.nativeSfxPlayer), offsets_.sound);
    Add<LevelSoundSystem>("Audio", *this, commands, audio, LevelMusic(resources.levelBgmPath,
        Settings::Audio::BgmVolume.Value(), context_.options.speed, resources.levelData->bgmOffset + offsets_.bgm));
    Add("Particle", CreateParticleSystem(*this, context_.script, *resources.particleData,
        FindImports(setup_.engine->particle->effects, resources.particleData->effects), resources.particleTexture));
    Add<LifeSystem>("Life", *this, context_);
    Add<DespawnSystem>("Despawn", *this, *this, context_, replay_->inputs);
    autoExit_ = &Add<AutoExitSystem>("", *this, *this,
        setup_.multiplayer ? setup_.multiplayer->autoExit : Settings::Gameplay::AutoExit.Value());
    Add<DisplaySystem>("UI", *this, screens);
    debug_ = &Add<DebugSystem>("", *this, context_.script, context_.callbacks.ArchetypeNames());

    BuildWithin([this] {
        Watch(LifecycleSystem::HasFocus(), [this](bool hasFocus) {
            if (!hasFocus) WaitForPlayer();
        });
    });
    session_.emplace("LevelPlay", playArea_);
}

LevelPlayRuntime::~LevelPlayRuntime() { Dispose(); }

// ---- Life cycle ----

Task<> LevelPlayRuntime::Start(OnExit onExit) {
    onExit_ = std::move(onExit);
    co_await Glow::GlowSystem::AnimateIn();
    if (!session_) co_return;  // the play was disposed of during the animation
    Runtime::Stop();
    Start(Frame::RealTime() + StartDelay);
    Spawn(Glow::GlowSystem::AnimateOut());
}

void LevelPlayRuntime::Start(double startTime) {
    Runtime::Start(startTime);
    result_.reset();
    hasBegun_ = hasUsedPause_ = hasUsedSnapshot_ = false;
}

void LevelPlayRuntime::Follow(Signal signal) {
    switch (signal) {
        case Signal::Resume: return Resume(Frame::RealTime() + resumeDelay_);
        case Signal::Restart: return session_->TryHoldWindowSize() ? Spawn(Start(onExit_)) : launchAgain();
        case Signal::PlaylistPrevious: return Leave(-1);
        case Signal::PlaylistNext: return Leave(1);
        case Signal::Exit: return IsPlaying() ? Stop() : Leave(0);
    }
    throw Error(Format("Invalid signal: signal={0}", static_cast<int>(signal)).ToStd());
}

void LevelPlayRuntime::Leave(int direction) {
    Runtime::Stop();
    onExit_(direction, GetResult());
}

// Pauses, or cancels a resume, while the player is away. Rounds in a room go on, since the others do not wait: players may
// look away for a moment, or play in windows side by side.
void LevelPlayRuntime::WaitForPlayer() {
    if (setup_.multiplayer || !IsPlaying()) return;
    if (!IsPaused()) {
        Pause();
    } else if (ResumeTime() != Never) {
        CancelResume();
        if (screens) screens->ShowPause();
    }
}

void LevelPlayRuntime::Update() {
    if (WasAway() || !LifecycleSystem::HasFocus().Get()) WaitForPlayer();  // the focus may have been lost before the start
    Runtime::Update();
    hasBegun_ |= !IsPaused();
}

bool LevelPlayRuntime::Pause() {
    if (Runtime::Pause()) return true;
    if (screens) screens->ShowPause();
    return false;
}

void LevelPlayRuntime::Resume(double resumeTime) {
    Runtime::Resume(resumeTime);
    hasUsedPause_ |= hasBegun_;  // a pause before the first frame does not count: the player has missed nothing
}

void LevelPlayRuntime::Skip(float toTime) {
    endTime = Never;
    Runtime::Skip(toTime);
    hasUsedPause_ = true;
}

void LevelPlayRuntime::Replay() {
    Runtime::Replay();
    hasUsedSnapshot_ = true;
}

void LevelPlayRuntime::Stop() {
    if (!IsPlaying()) return;
    Runtime::Stop();
    session_->ReleaseWindowSize();
    result_ = GetScore();
    if (screens) screens->ShowResult();
}

void LevelPlayRuntime::OnOveruse() {
    Runtime::Stop();
    session_->ReleaseWindowSize();
    if (screens) screens->ShowFailure();
}

void LevelPlayRuntime::Dispose() {
    Runtime::Stop();  // gives the menus their music and colours back, also when the start has failed half-way
    Runtime::Dispose();
    session_.reset();
    screens = nullptr;
    onExit_ = nullptr;
    launchAgain = nullptr;
}

// ---- Results ----

const Stats::Stat& LevelPlayRuntime::MaxStat() const { return preparation_->maxStat; }
bool LevelPlayRuntime::DidAutoExit() const { return autoExit_->didAutoExit; }
int LevelPlayRuntime::AbnormalityCount() const { return contextSystem_->abnormalityCount; }

Core::GameplayResult LevelPlayRuntime::GetScore() const {
    const Stats::Stat& stat = Stat();
    return {
        .grade = stat.Grade(),
        .arcadeScore = stat.GetResultArcadeScore(MaxStat().arcadeScore.value),
        .accuracyScore = stat.ResultAccuracyScore(),
        .combo = stat.combo.maxValue,
        .perfect = stat.count.perfect,
        .great = stat.count.great,
        .good = stat.count.good,
        .miss = stat.count.miss,
        .totalCount = MaxStat().count.Total(),
    };
}

Core::GameplayResult LevelPlayRuntime::GetResult() const {
    return result_ ? *result_ : Core::GameplayResult{.grade = Core::Grade::Fail, .totalCount = MaxStat().count.Total()};
}

int64_t LevelPlayRuntime::StartedAt() const { return replay_->StartTime(); }
Core::ReplayData LevelPlayRuntime::CreateReplayData() {
    return replay_->CreateData(GetScore());
}

Core::ReplayConfiguration LevelPlayRuntime::CreateReplayConfiguration() const {
    std::vector<String> names;
    for (const auto& option : setup_.resources.engineConfiguration->options) names.push_back(option->name);
    return {context_.options.values, names};
}

Array<Shared<Core::Tag>> LevelPlayRuntime::CreateReplayTags() const {
    std::vector<Shared<Core::Tag>> tags;
    for (const String& change : context_.options.changes) tags.push_back(Core::Tag{.title = change});
    return tags;
}

}  // namespace Vantrel::Runtimes::Level::Play
