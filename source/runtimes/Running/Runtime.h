// A run of any kind (a play, a replay, a preview, a tutorial): a clock in level seconds, and the systems that do the work.
// Every call goes to each system in order. Systems that need each other get references in their constructors.
//
// Life cycle: construct, Prepare, Start. Then Pause and Resume as often as needed; Skip, Record and Replay are for pauses.
// The run stops when Stop is called or its end time is reached, and may then start again. Dispose ends it for good.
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

// One stage of a runtime. Update is also called during pauses; the time stands still then.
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

    // In milliseconds. updateDuration is that of the latest frame that was not paused.
    float prepareDuration = 0, updateDuration = 0;

    // The steps that developers see in the performance data. A system can list its own; otherwise Runtime::Add enters its
    // whole duration as one step.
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

// A judged input, as the result screen needs it.
struct InputResult {
    float judgment, accuracy, bucket, bucketValue;
};
// What the result screen shows of a finished run, whether it was played or watched.
class IResultRuntime {
public:
    virtual const Stats::Count& Count() const = 0;               // of the inputs that were judged
    virtual int TotalCount() const = 0;                          // of all inputs in the level
    virtual std::span<const InputResult> InputResults() const = 0;  // one for each judged input, in the order of judging
    virtual int InputCount() const = 0;  // the room in a graph, in inputs; its end stays empty if a play was left early
    virtual const Array<Shared<Core::EngineDataBucket>>& Buckets() const = 0;
    // Six values for each bucket: the lower and upper bounds of Perfect, Great and Good.
    virtual std::span<const float> LevelBucket() const = 0;
    virtual const IdMap<Sprite>& SkinSprites() const = 0;
    virtual const Handle<Draw::Texture>& SkinTexture() const = 0;

protected:
    ~IResultRuntime() = default;
};

// Times of the app are doubles: after some hours, a float could only count in steps of milliseconds.
class Runtime : public Owner {
public:
    static constexpr float Never = std::numeric_limits<float>::infinity();

    Runtime();
    ~Runtime() override;

    static Runtime* Playing() { return playing_; }  // the run that has the screen, or null
    double StartTime() const { return startTime_; }  // the real time of level time 0
    float Time() const { return time_; }             // negative before the level begins
    float DeltaTime() const { return deltaTime_; }
    bool IsPlaying() const { return isPlaying_; }
    bool IsPaused() const { return isPaused_; }  // also during the delay before a resume
    double ResumeTime() const { return resumeTime_; }
    bool HasSnapshot() const { return hasSnapshot_; }
    float endTime = Never;  // in level time; the run ends in the first running frame at or after it

    virtual void Prepare();
    // Only one run can have the screen. Throws an Error if another one has it.
    virtual void Start(double startTime);
    // Returns true if there was nothing to pause: the run is not playing, or is paused already.
    virtual bool Pause();
    // The clock starts moving again at the given real time.
    virtual void Resume(double resumeTime);
    virtual void Record();
    virtual void Skip(float toTime);  // only for pauses: a running clock would undo it
    virtual void Replay();            // goes back to the recorded state, and moves on with the next resume
    virtual void Stop();
    virtual void Dispose();

    // The steps of all systems, in order.
    std::vector<System::Step> Steps(std::vector<System::Step> System::*which) const;

protected:
    // Call it only in constructors. The performance data lists the system's durations under `name`, but only those of
    // methods that it overrides. Systems with the same name are added up; an empty name hides the system.
    template <class T, class... Arguments> T& Add(const char* name, Arguments&&... arguments) {
        constexpr bool prepares = !std::same_as<decltype(&T::Prepare), void (System::*)()>;
        constexpr bool updates = !std::same_as<decltype(&T::Update), void (System::*)()>;
        return static_cast<T&>(
            AddSystem(name, std::make_unique<T>(std::forward<Arguments>(arguments)...), prepares, updates));
    }
    System& Add(const char* name, std::unique_ptr<System> system, bool prepares = false) {
        return AddSystem(name, std::move(system), prepares, true);
    }
    virtual void Update();
    virtual void OnEnd() { Stop(); }
    // Called when the engine's scripts have used too much time or memory. They were interrupted, so their work is half done.
    virtual void OnOveruse() { Stop(); }
    // Cancels a resume that is still waiting: the clock stands still until the next one.
    void CancelResume();
    // Whether the user has missed the time right before this frame: the machine slept, or the program was blocked.
    bool WasAway() const { return wasAway_; }

private:
    System& AddSystem(const char* name, std::unique_ptr<System> system, bool prepares, bool updates);
    template <class... Parameters, class... Arguments>
    void ForEach(void (System::*call)(Parameters...), Arguments... arguments) {
        for (size_t i = 0; i < systems_.size(); ++i) (*systems_[i].*call)(arguments...);
    }
    void MeasureAbsence();
    void Render();
    void RunWithAllowance(const std::function<void()>& scripts);

    static inline Runtime* playing_ = nullptr;
    std::vector<std::unique_ptr<System>> systems_;
    Action unhook_;
    double startTime_ = 0, resumeTime_ = Never;
    float time_ = 0, deltaTime_ = 0, pauseTime_ = 0;
    double lastFrameTime_ = 0;
    bool isPlaying_ = false, isPaused_ = false, hasSnapshot_ = false, wasAway_ = false;
    float recordTime_ = 0, recordedEndTime_ = Never;
};

// A stage that runs in every frame that is not paused, and once at every jump.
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
