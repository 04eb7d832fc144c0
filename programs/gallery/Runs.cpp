// Tutorials and previews of the sample games, and previews of an effect and a background.
#include "Background/BackgroundPreview.h"
#include "Effect/EffectPreview.h"
#include "Level/Preview/PreviewDisplay.h"
#include "gallery/Gallery.h"
#include "support/SampleGame.h"

namespace Vantrel::Gallery {
namespace {

constexpr int Road = 0, Pond = 2;  // the first level of each game

Handle<Runtimes::Runtime> StartTutorial(int level, const Action& onExit) {
    SampleGame game;
    auto run = game.MakeTutorial(game.Levels()[level]);
    run->Start(onExit);
    return run;
}
const Page roadTutorial("run-tutorial", [](const Action& onExit) { return StartTutorial(Road, onExit); });
const Page pondTutorial("run-tutorial-pond", [](const Action& onExit) { return StartTutorial(Pond, onExit); });

Handle<Runtimes::Runtime> StartPreview(int level, const Action& onExit) {
    SampleGame game;
    auto run = game.MakePreview(game.Levels()[level]);
    run->Start(onExit);
    static_cast<Runtimes::Level::Preview::PreviewDisplay&>(*run->screens).ScrollTo(0.3f);
    return run;
}
const Page roadPreview("run-preview", [](const Action& onExit) { return StartPreview(Road + 1, onExit); });
const Page pondPreview("run-preview-pond", [](const Action& onExit) { return StartPreview(Pond, onExit); });

const Page effect("preview-effect", []() -> Handle<Routing::Route> {
    SampleGame game;
    auto setup = game.MakeSetup(game.Levels()[0]);
    auto& resources = setup.resources;
    auto& effect = setup.level->engine->effect;
    return Runtimes::EffectPreview(effect, resources.effectData, std::move(resources.nativeSfxPlayer))->MakeScreen();
});
const Page background("preview-background", []() -> Handle<Routing::Route> {
    SampleGame game;
    auto resources = game.MakeSetup(game.Levels()[0]).resources;
    return Runtimes::BackgroundPreview(resources.background, resources.backgroundData, resources.backgroundConfiguration,
        resources.backgroundImage)->MakeScreen();
});

}  // namespace
}  // namespace Vantrel::Gallery
