// The tutorial of an engine: its scripts draw one lesson after another, say what to do, and go on to the next when the
// player asks for it.
//
//     auto tutorial = New<EngineTutorialRuntime>(EngineTutorialSetup{engine, program, std::move(resources)});
//     tutorial->screens = New<TutorialDisplay>(*tutorial);
//     tutorial->Prepare();
//     tutorial->Start([] { ... });  // called when the user leaves
//     tutorial->Dispose();
#pragma once
#include "Core/EngineItem.h"
#include "Running/Callbacks.h"
#include "Running/EndlessRuntime.h"
#include "Running/LaunchResources.h"

namespace Vantrel::Runtimes::Engine::Tutorial {

struct EngineTutorialSetup {
    Shared<Core::EngineItem> engine;
    Shared<Core::EngineTutorialData> program;
    LaunchResources resources;  // without a level
};

// Numbered as in Script::ModeInfo.
enum class CallbackType { Unknown, Preprocess, Navigate, Update };

class EngineTutorialRuntime : public EndlessRuntime {
public:
    explicit EngineTutorialRuntime(EngineTutorialSetup setup);
    ~EngineTutorialRuntime() override;

    // Goes to the next lesson (1) or back (-1), in the next frame.
    void Navigate(float direction) { direction_ = direction; }
    // The current instruction: a text, or the key of a translated one. Null if there is none.
    String Instruction() const;

    const EngineTutorialSetup& Setup() const { return setup_; }
    const Runtimes::Callbacks& Callbacks() const { return callbacks_; }
    Script::State& Script() override { return script_; }
    const DebugSystem& Debug() const override { return *debug_; }

private:
    EngineTutorialSetup setup_;
    Runtimes::Callbacks callbacks_;
    Script::State script_;
    IdMap<String> texts_;
    float direction_ = 0;
    DebugSystem* debug_;
};

}  // namespace Vantrel::Runtimes::Engine::Tutorial
