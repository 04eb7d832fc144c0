#include "Engine/Tutorial/EngineTutorialRuntime.h"

#include "Running/ContextUtils.h"
#include "Settings/Settings.h"
#include "Systems/AudioSystem.h"
#include "Systems/BackgroundSystem.h"
#include "Systems/DebugSystem.h"
#include "Systems/PaintSystem.h"
#include "Systems/ParticleSystem.h"
#include "Systems/RenderSystem.h"

namespace Vantrel::Runtimes::Engine::Tutorial {

using Script::Block;

namespace {

// There is only one entity, the tutorial itself.
std::vector<Archetype> CreateArchetypes(const Core::EngineTutorialData& program) {
    return {{.callbacks = {Callback(), Callback(program.preprocess), Callback(program.navigate), Callback(program.update)}}};
}
constexpr Script::Entity TutorialEntity{.archetype = 0};

class PreparationSystem : public System {
public:
    PreparationSystem(Script::State& script, Callbacks& callbacks) : script_(script), callbacks_(callbacks) {
        prepareSteps = {{"EarlyPreparation", &callbacks.earlyDuration}, {"Preprocess", &callbacks.preprocessDuration},
            {"LatePreparation", &callbacks.lateDuration}};
    }
    void Prepare() override { callbacks_.Prepare(script_, std::span(&TutorialEntity, 1)); }

private:
    Script::State& script_;
    Callbacks& callbacks_;
};

// Gives scripts the time, and the direction in which the player wants to go.
class ContextSystem : public RunningSystem {
public:
    ContextSystem(const Runtime& runtime, Script::State& script, const float& direction)
        : RunningSystem(runtime), script_(script), direction_(direction) {}

private:
    void Run() override { script_[Block::Update] = {runtime_.Time(), runtime_.DeltaTime(), direction_}; }
    Script::State& script_;
    const float& direction_;
};

class UpdateSystem : public RunningSystem {
public:
    UpdateSystem(const Runtime& runtime, Script::State& script, Callbacks& callbacks)
        : RunningSystem(runtime), script_(script), callbacks_(callbacks) {}

protected:
    void Run() override { Call(CallbackType::Update); }
    void Call(CallbackType callback) {
        callbacks_.RunInOrder(script_, static_cast<int>(callback), std::span(&TutorialEntity, 1));
    }

private:
    Script::State& script_;
    Callbacks& callbacks_;
};

// Runs only after a button was pressed. Scripts that run later in the frame can still read the direction.
class NavigateSystem : public UpdateSystem {
public:
    NavigateSystem(const Runtime& runtime, Script::State& script, Callbacks& callbacks, float& direction)
        : UpdateSystem(runtime, script, callbacks), direction_(direction) {}

private:
    void Run() override {
        if (direction_ == 0) return;
        Call(CallbackType::Navigate);
        direction_ = 0;
    }
    float& direction_;
};

}  // namespace

EngineTutorialRuntime::EngineTutorialRuntime(EngineTutorialSetup setup)
    : EndlessRuntime("EngineTutorial"), setup_(std::move(setup)), callbacks_(CreateArchetypes(*setup_.program)),
      script_(Script::Mode::Tutorial, {.rom = static_cast<int>(setup_.resources.engineRom.size())},
          ContextUtils::InitializeProgram(setup_.program->nodes)) {
    LaunchResources& resources = setup_.resources;
    const Core::EngineTutorialData& program = *setup_.program;
    float soundOffset = Settings::Offsets::DeviceAudioOffset.Value() / 1000;
    ContextUtils::Fill(script_, setup_.engine->name, program, resources, PlayArea());
    script_[Block::Environment] = ContextUtils::InitializeRuntimeEnvironment(PlayArea(), {soundOffset});
    for (const auto& icon : program.instruction->icons) {
        if (auto known = Icon::Find(icon->name.ToStd())) script_.instructionIcons.insert_or_assign(icon->id, *known);
    }
    for (const auto& text : program.instruction->texts) texts_[text->id] = text->name;

    Add<ContextSystem>("", *this, script_, direction_);
    Add<PreparationSystem>("Preparation", script_, callbacks_);
    Add<NavigateSystem>("Navigate", *this, script_, callbacks_, direction_);
    Add<UpdateSystem>("Update", *this, script_, callbacks_);
    Add<BackgroundSystem>("Background", *this, script_, PlayArea(), resources.background, resources.backgroundData,
        resources.backgroundConfiguration, std::move(resources.backgroundImage));
    Add("Render", CreateRenderSystem(*this, script_, resources.skinTexture, program.skin->renderMode));
    Add<AudioSystem>("Audio", *this, script_.commands, std::move(resources.sfxPlayer), std::move(resources.nativeSfxPlayer),
        soundOffset);
    Add("Particle", CreateParticleSystem(*this, script_, *resources.particleData,
        FindImports(program.particle->effects, resources.particleData->effects), resources.particleTexture));
    Add<PaintSystem>("Paint", *this, script_);
    Add<DisplaySystem>("UI", *this, screens);
    debug_ = &Add<DebugSystem>("", *this, script_, std::vector<String>());
}

EngineTutorialRuntime::~EngineTutorialRuntime() { Dispose(); }

String EngineTutorialRuntime::Instruction() const {
    auto text = texts_.find(script_[Block::Instruction][0]);
    return text == texts_.end() ? String() : text->second;
}

}  // namespace Vantrel::Runtimes::Engine::Tutorial
