#include "Running/Runtime.h"

#include "Commands/Allowance.h"
#include "Debugging/Performance.h"
#include "Lifecycle/LifecycleSystem.h"
#include "base/Frame.h"
#include "base/TimeAsleep.h"
#include "draw/Stage.h"

namespace Vantrel::Runtimes {

namespace LifecycleSystem = Lifecycle::LifecycleSystem;

Runtime::Runtime() {
    Allowance::BeginRun();
    BuildWithin([this] { Draw::BeforeEachFrame([this] { Render(); }); });
}

Runtime::~Runtime() {
    if (playing_ == this) playing_ = nullptr;
}

System& Runtime::AddSystem(const char* name, std::unique_ptr<System> system, bool prepares, bool updates) {
    auto completeSteps = [&](std::vector<System::Step>& steps, bool hasWork, const float& duration) {
        for (System::Step& step : steps) step.name = Join(name, ".", step.name);
        if (steps.empty() && hasWork && *name) steps = {{name, &duration}};
    };
    completeSteps(system->prepareSteps, prepares, system->prepareDuration);
    completeSteps(system->updateSteps, updates, system->updateDuration);
    return *systems_.emplace_back(std::move(system));
}

std::vector<System::Step> Runtime::Steps(std::vector<System::Step> System::*which) const {
    std::vector<System::Step> steps;
    for (auto& system : systems_) std::ranges::copy((*system).*which, std::back_inserter(steps));
    return steps;
}

void Runtime::Prepare() {
    // All systems share one allowance, with four times the memory of a frame: previews draw their whole level here, and
    // watched levels spawn their entities.
    Allowance allowance(Allowance::mostBytes * 4);
    for (auto& system : systems_) {
        PerformanceTimer timer;
        system->Prepare();
        system->prepareDuration = timer.Elapsed();
    }
    Allowance::Check();
}

void Runtime::Start(double startTime) {
    if (isPlaying_) return;
    if (playing_) throw Error("Another run has the screen");
    playing_ = this;
    endTime = Never;
    startTime_ = startTime;
    time_ = static_cast<float>(Frame::RealTime() - startTime);  // a pause may come before the first frame
    isPlaying_ = true;
    isPaused_ = false;
    ForEach(&System::Start);
    MeasureAbsence();
    BuildWithin([this] {
        unhook_ = LifecycleSystem::Time().Hook([this] {
            MeasureAbsence();
            Update();
        });
    });
}

bool Runtime::Pause() {
    if (!isPlaying_ || isPaused_) return true;
    pauseTime_ = time_;
    resumeTime_ = Never;
    isPaused_ = true;
    ForEach(&System::Pause);
    return false;
}

void Runtime::Resume(double resumeTime) {
    if (!isPlaying_ || !isPaused_) return;
    time_ = pauseTime_;
    resumeTime_ = resumeTime;
    ForEach(&System::Resume);
}

void Runtime::CancelResume() {
    resumeTime_ = Never;
    ForEach(&System::Pause);
}

void Runtime::Record() {
    recordTime_ = time_;
    recordedEndTime_ = endTime;
    hasSnapshot_ = true;
    ForEach(&System::Record);
}

void Runtime::RunWithAllowance(const std::function<void()>& scripts) {
    double start = Frame::RealTime();
    try {
        Allowance allowance;
        scripts();
        Allowance::Check();
    } catch (const Overuse&) {
        LogException(std::current_exception());
        OnOveruse();
    }
    lastFrameTime_ += Frame::RealTime() - start;  // the time that its own scripts take is no absence
}

void Runtime::Skip(float toTime) {
    float fromTime = std::exchange(time_, toTime);
    pauseTime_ = toTime;
    RunWithAllowance([&] { ForEach(&System::Skip, fromTime, toTime); });
}

void Runtime::Replay() {
    if (!hasSnapshot_) return;
    time_ = pauseTime_ = recordTime_;
    endTime = recordedEndTime_;
    ForEach(&System::Replay);
}

void Runtime::MeasureAbsence() {
    constexpr double LongestFrame = 3;
    double now = Frame::RealTime() + TimeAsleep();
    wasAway_ = now - std::exchange(lastFrameTime_, now) > LongestFrame;
}

void Runtime::Update() {
    if (!isPlaying_) return;
    double now = Frame::RealTime();
    if (!isPaused_) {
        time_ = static_cast<float>(now - startTime_);
        deltaTime_ = static_cast<float>(Frame::Delta());
    } else if (now >= resumeTime_) {
        // The first frame after a resume covers all the time since then, even if it comes late.
        isPaused_ = false;
        deltaTime_ = static_cast<float>(now - resumeTime_);
        time_ += deltaTime_;
        startTime_ = Frame::RealTime() - time_;
    }
    if (!isPaused_ && time_ >= endTime) {
        OnEnd();
        return;
    }
    RunWithAllowance([this] {
        for (auto& system : systems_) {
            PerformanceTimer timer;
            system->Update();
            if (!isPaused_) system->updateDuration = timer.Elapsed();
        }
    });
}

void Runtime::Render() {
    if (isPlaying_) ForEach(&System::Render);
}

void Runtime::Stop() {
    if (!isPlaying_) return;
    isPlaying_ = false;
    playing_ = nullptr;
    std::exchange(unhook_, nullptr)();
    ForEach(&System::Stop);
}

void Runtime::Dispose() {
    ForEach(&System::Dispose);
    std::exchange(unhook_, nullptr)();
    RenewLifetime();
}

}  // namespace Vantrel::Runtimes
