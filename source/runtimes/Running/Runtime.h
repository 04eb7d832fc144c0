// A run of any kind (a play, a replay, a preview, a tutorial): a clock in level seconds and the systems that do its work, in
// order. Every call goes to each system in turn; they reach each other through their constructors.
//
// Construct, Prepare, Start; Pause and Resume as often as wanted, with Skip, Record and Replay while it is paused; Stop, by
// itself when the end time is reached; then it may start again. Dispose ends it for good.
#pragma once
#include <limits>
#include <memory>
#include <vector>

#include "Commands/IdMap.h"
#include "Core/EngineData.h"
#include "Reactivity/Dep.h"
#include "Stats/Stat.h"

namespace Vantrel::Draw {
class Texture;
}

namespace Vantrel::Runtimes {

class Sprite;

// One stage of a runtime. While a runtime is paused its systems are still updated, with time standing still.
class System {
public:
    virtual ~System() = default;
    virtual void Prepare() {}
    virtual void Start() {}
    virtual void Pause() {}
    virtual void Resume() {}
    virtual void Skip(float /*from*/, float /*to*/) {}
    virtual void Record() {}  // keeps its state for Replay
    virtual void Replay() {}
    virtual void Update() {}
    virtual void Render() {}  // once for each frame that is drawn
    virtual void Stop() {}
    virtual void Dispose() {}

    // In milliseconds; of the latest frame that was not paused.
    float prepareDuration = 0, updateDuration = 0;

    // What developers see of the time that it takes: nothing, all of it, or its parts under names of their own.
    struct Step {
        String name;
        const float* duration;
    };
    std::vector<Step> prepareSteps, updateSteps;
};

// What progress displays and widgets need to know of a runtime.
class IBgmRuntime {
public:
    virtual float BgmDuration() const = 0;  // in level seconds

protected:
    ~IBgmRuntime() = default;
};
class IStatRuntime {
public:
    virtual int InitialLife() const = 0;
    virtual int MaxLife() const = 0;
    virtual const Stats::Stat& Stat() const = 0;
    virtual const Stats::Stat& MaxStat() const = 0;  // of a run in which every input is perfect

protected:
    ~IStatRuntime() = default;
};

// What a judged input has left for the result screen.
struct InputResult {
    float judgment, accuracy, bucket, bucketValue;
};
// What that screen shows of a run that is over, whether it was played or watched.
class IResultRuntime {
public:
    virtual const Stats::Count& Count() const = 0;               // of the inputs that were judged
    virtual int TotalCount() const = 0;                          // of all that the level has
    virtual std::span<const InputResult> InputResults() const = 0;  // as many as were judged, in that order
    virtual int InputCount() const = 0;  // for how many graphs have room: where a play was left early, they end in empty space
    virtual const Array<Shared<Core::EngineDataBucket>>& Buckets() const = 0;
    // Six for each bucket: from where to where an input is Perfect, Great and Good.
    virtual std::span<const float> LevelBucket() const = 0;
    virtual const IdMap<Sprite>& SkinSprites() const = 0;
    virtual const Handle<Draw::Texture>& SkinTexture() const = 0;

protected:
    ~IResultRuntime() = default;
};

// Times of the app are kept in double: after some hours a float of them steps by milliseconds.
class Runtime : public Owner {
public:
    static constexpr float Never = std::numeric_limits<float>::infinity();

    Runtime();
    ~Runtime() override;

    static Runtime* Playing() { return playing_; }  // the one that has the screen
    double StartTime() const { return startTime_; }  // when level time 0 falls, in real time
    float Time() const { return time_; }             // negative before the level begins
    float DeltaTime() const { return deltaTime_; }
    bool IsPlaying() const { return isPlaying_; }
    bool IsPaused() const { return isPaused_; }  // until the wait of a resume is over
    double ResumeTime() const { return resumeTime_; }
    bool HasSnapshot() const { return hasSnapshot_; }
    float endTime = Never;  // level time; the run ends in the next running frame from then on

    virtual void Prepare();
    // One run has the screen at a time. Raises an Error while another does.
    virtual void Start(double startTime);
    // True when no pause took place: it does not run, or is paused already.
    virtual bool Pause();
    // The clock moves on from the given real time.
    virtual void Resume(double resumeTime);
    virtual void Record();
    virtual void Skip(float toTime);  // lasts only while it is paused
    virtual void Replay();            // back to what was recorded; moves on with the next resume
    virtual void Stop();
    virtual void Dispose();

    // Of all systems in their order.
    std::vector<System::Step> Steps(std::vector<System::Step> System::*which) const;

protected:
    // Only while it is constructed. Developers see the time that a system takes under its name, if it does anything then, and
    // that of several of one name together; an empty name hides it.
    template <class T, class... Arguments> T& Add(const char* name, Arguments&&... arguments) {
        constexpr bool prepares = !std::same_as<decltype(&T::Prepare), void (System::*)()>;
        constexpr bool updates = !std::same_as<decltype(&T::Update), void (System::*)()>;
        return static_cast<T&>(Enter(name, std::make_unique<T>(std::forward<Arguments>(arguments)...), prepares, updates));
    }
    System& Add(const char* name, std::unique_ptr<System> system, bool prepares = false) {
        return Enter(name, std::move(system), prepares, true);
    }
    virtual void Update();
    virtual void OnEnd() { Stop(); }
    // The engine's scripts have taken too much time or memory: whatever they were doing is left half done.
    virtual void OnOveruse() { Stop(); }
    // The clock was to move on, and stands still again until the next resume.
    void CancelResume();
    // Nobody has seen the moments before this frame: the machine slept, or something else kept the program from its work.
    bool WasAway() const { return wasAway_; }

private:
    System& Enter(const char* name, std::unique_ptr<System> system, bool prepares, bool updates);
    template <class... Parameters, class... Arguments>
    void ForEach(void (System::*call)(Parameters...), Arguments... arguments) {
        for (size_t i = 0; i < systems_.size(); ++i) (*systems_[i].*call)(arguments...);
    }
    void MeasureAbsence();
    void Render();
    void Run(const std::function<void()>& scripts);

    static inline Runtime* playing_ = nullptr;
    std::vector<std::unique_ptr<System>> systems_;
    Action unhook_;
    double startTime_ = 0, resumeTime_ = Never;
    float time_ = 0, deltaTime_ = 0, pauseTime_ = 0;
    double lastFrame_ = 0;
    bool isPlaying_ = false, isPaused_ = false, hasSnapshot_ = false, wasAway_ = false;
    float recordTime_ = 0, recordedEndTime_ = Never;
};

// A stage that does the same in every frame that is not paused, and once at every jump.
class RunningSystem : public System {
public:
    explicit RunningSystem(const Runtime& runtime) : runtime_(runtime) {}
    void Update() override {
        if (!runtime_.IsPaused()) Run();
    }
    void Skip(float, float) override { Run(); }

protected:
    virtual void Run() = 0;
    const Runtime& runtime_;
};

}  // namespace Vantrel::Runtimes
