// A whole level as one long picture to scroll through. The engine's scripts draw it once, before it is shown.
//
//     auto preview = New<LevelPreviewRuntime>(LevelPreviewSetup{level, engine, std::move(resources)});
//     preview->screens = New<PreviewDisplay>(*preview);
//     preview->Prepare();
//     preview->Start([] { ... });  // called when the user leaves
//     preview->Dispose();
#pragma once
#include "Level/LevelContext.h"
#include "Level/Preview/PreviewCanvas.h"
#include "Running/EndlessRuntime.h"

namespace Vantrel::Runtimes::Level::Preview {

struct LevelPreviewSetup {
    Shared<Core::LevelItem> level;
    Shared<Core::EnginePreviewData> engine;
    LaunchResources resources;  // without sounds and particles
};

class LevelPreviewRuntime : public EndlessRuntime {
public:
    explicit LevelPreviewRuntime(LevelPreviewSetup setup);
    ~LevelPreviewRuntime() override;

    const LevelPreviewSetup& Setup() const { return setup_; }
    PreviewCanvas& Canvas() { return canvas_; }
    std::span<const Commands::PrintCommand> Prints() { return script_.commands.Of<Commands::PrintCommand>(); }

    Script::State& Script() override { return script_; }
    const DebugSystem& Debug() const override { return *debug_; }
    const Runtimes::Callbacks& Callbacks() const { return callbacks_; }
    std::span<const Script::Entity> Entities() const { return entities_; }

private:
    LevelPreviewSetup setup_;
    LevelContext::Options options_;
    Runtimes::Callbacks callbacks_;
    std::vector<Entity> levelEntities_;
    std::vector<Script::Entity> entities_;
    Script::State script_;
    PreviewCanvas canvas_;
    DebugSystem* debug_;
};

}  // namespace Vantrel::Runtimes::Level::Preview
