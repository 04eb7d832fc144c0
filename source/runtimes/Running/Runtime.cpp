#include "Running/Runtime.h"

#include "Debugging/Performance.h"
#include "Lifecycle/LifecycleSystem.h"
#include "base/Frame.h"
#include "draw/Stage.h"

namespace Vantrel::Runtimes {

namespace LifecycleSystem = Lifecycle::LifecycleSystem;

Runtime::Runtime() {
    BuildWithin([this] { Draw::BeforeEachFrame([this] { Render(); }); });
}

void Runtime::Prepare() {
    for (auto& system : systems_) {
        PerformanceTimer timer;
        system->Prepare();
        system->prepareDuration = timer.Elapsed();
    }
}

void Runtime::Start(double startTime) {
    if (isPlaying_) return;
    endTime = Never;
    startTime_ = startTime;
    time_ = static_cast<float>(Frame::RealTime() - startTime);  // a pause may come before the first frame
    isPlaying_ = true;
    isPaused_ = false;
    ForEach(&System::Start);
    BuildWithin([this] { unhook_ = LifecycleSystem::Time().Hook([this] { Update(); }); });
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

void Runtime::Skip(float toTime) {
    float fromTime = std::exchange(time_, toTime);
    pauseTime_ = toTime;
    ForEach(&System::Skip, fromTime, toTime);
}

void Runtime::Replay() {
    if (!hasSnapshot_) return;
    pauseTime_ = recordTime_;
    endTime = recordedEndTime_;
    ForEach(&System::Replay);
}

void Runtime::Update() {
    if (!isPlaying_) return;
    double now = Frame::RealTime();
    if (!isPaused_) {
        time_ = static_cast<float>(now - startTime_);
        deltaTime_ = static_cast<float>(Frame::Delta());
    } else if (now >= resumeTime_) {
        // A frame that comes late has all of its delay added at once.
        isPaused_ = false;
        deltaTime_ = static_cast<float>(now - resumeTime_);
        time_ += deltaTime_;
        startTime_ = Frame::RealTime() - time_;
    }
    if (!isPaused_ && time_ >= endTime) {
        OnEnd();
        return;
    }
    for (auto& system : systems_) {
        PerformanceTimer timer;
        system->Update();
        if (!isPaused_) system->updateDuration = timer.Elapsed();
    }
}

void Runtime::Render() {
    if (LifecycleSystem::HasFocus().Get() && isPlaying_) ForEach(&System::Render);
}

void Runtime::Stop() {
    if (!isPlaying_) return;
    isPlaying_ = false;
    std::exchange(unhook_, nullptr)();
    ForEach(&System::Stop);
}

void Runtime::Dispose() {
    ForEach(&System::Dispose);
    std::exchange(unhook_, nullptr)();
    RenewLifetime();
}

}  // namespace Vantrel::Runtimes
