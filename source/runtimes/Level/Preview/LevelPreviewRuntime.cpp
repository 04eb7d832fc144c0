#include "Level/Preview/LevelPreviewRuntime.h"

#include "Debugging/Performance.h"
#include "Level/Preview/Systems/CanvasSystem.h"
#include "Running/Runners.h"
#include "Systems/BackgroundSystem.h"
#include "Systems/DebugSystem.h"

namespace Vantrel::Runtimes::Level::Preview {

using Script::Block;

namespace {

constexpr int RenderCallback = 2;  // the callback's number in Script::ModeInfo

std::vector<Archetype> CreateArchetypes(const Core::EnginePreviewData& engine) {
    std::vector<Archetype> archetypes;
    for (const auto& a : engine.archetypes) {
        archetypes.push_back({.name = a->name, .callbacks = {Callback(), a->preprocess, a->render}});
    }
    return archetypes;
}

LevelContext::Options GetOptions(const LevelPreviewSetup& setup) {
    auto options = LevelContext::GetOptions(*setup.level, *setup.resources.engineConfiguration,
        [](int, const auto&, float, float chosen) { return chosen; });
    options.speed = 1;  // the speed must not change the picture
    return options;
}

// Runs all scripts, then reads the direction and the size of the canvas from what they have written.
class PreparationSystem : public System {
public:
    PreparationSystem(Script::State& script, Callbacks& callbacks, std::span<const Script::Entity> entities, PreviewCanvas& canvas,
        const Rect& playArea)
        : script_(script), callbacks_(callbacks), entities_(entities), canvas_(canvas), aspect_(playArea.width / playArea.height) {
        prepareSteps = {{"EarlyPreparation", &callbacks.earlyDuration}, {"Preprocess", &callbacks.preprocessDuration},
            {"LatePreparation", &callbacks.lateDuration}, {"Render", &renderDuration_}};
    }

    void Prepare() override {
        callbacks_.Prepare(script_, entities_);
        PerformanceTimer timer;
        Runners runners(script_, callbacks_);
        for (const Script::Entity& entity : entities_) {
            runners.Add(RenderCallback, static_cast<uint32_t>(entity.index), entity);
        }
        runners.Run(RenderCallback);
        renderDuration_ = timer.Elapsed();
        const std::vector<float>& canvas = script_[Block::Canvas];
        canvas_ = PreviewCanvas(canvas[0], canvas[1], aspect_);
    }

private:
    Script::State& script_;
    Callbacks& callbacks_;
    std::span<const Script::Entity> entities_;
    PreviewCanvas& canvas_;
    float aspect_, renderDuration_ = 0;
};

}  // namespace

LevelPreviewRuntime::LevelPreviewRuntime(LevelPreviewSetup setup)
    : EndlessRuntime("LevelPreview"), setup_(std::move(setup)), options_(GetOptions(setup_)),
      callbacks_(CreateArchetypes(*setup_.engine)),
      levelEntities_(LevelContext::FindEntities(*setup_.resources.levelData, callbacks_.archetypes)),
      entities_(LevelContext::ToScriptEntities(levelEntities_)),
      script_(Script::Mode::Preview, LevelContext::GetSizes(*setup_.engine, setup_.resources, levelEntities_),
          ContextUtils::InitializeProgram(setup_.engine->nodes)) {
    LaunchResources& resources = setup_.resources;
    LevelContext::Fill(script_, {*setup_.level, resources, PlayArea(), options_, levelEntities_}, *setup_.engine);
    script_[Block::Environment] = ContextUtils::InitializeRuntimeEnvironment(PlayArea());

    Add<PreparationSystem>("Preparation", script_, callbacks_, entities_, canvas_, PlayArea());
    Add<BackgroundSystem>("Background", *this, script_, PlayArea(), resources.background, resources.backgroundData,
        resources.backgroundConfiguration, std::move(resources.backgroundImage));
    Add("Canvas", CreateDrawingSystem<CanvasSystem>(setup_.engine->skin->renderMode, canvas_, script_, resources.skinTexture), true);
    Add<DisplaySystem>("Canvas.Print", *this, screens, true);  // most of its time goes into the printed numbers
    debug_ = &Add<DebugSystem>("", *this, script_, callbacks_.ArchetypeNames());
}

LevelPreviewRuntime::~LevelPreviewRuntime() { Dispose(); }

}  // namespace Vantrel::Runtimes::Level::Preview
