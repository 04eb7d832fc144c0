// What else an engine shows of itself, and what an effect and a background are like: of the sample game.
#include "Background/BackgroundPreview.h"
#include "Effect/EffectPreview.h"
#include "Level/Preview/PreviewDisplay.h"
#include "gallery/Gallery.h"
#include "support/SampleGame.h"

namespace Vantrel::Gallery {
namespace {

const Page tutorial("run-tutorial", [](const Action& onExit) -> Handle<Runtimes::Runtime> {
    auto run = SampleGame().MakeTutorial();
    run->Start(onExit);
    return run;
});
const Page preview("run-preview", [](const Action& onExit) -> Handle<Runtimes::Runtime> {
    SampleGame game;
    auto run = game.MakePreview(game.Levels()[1]);
    run->Start(onExit);
    static_cast<Runtimes::Level::Preview::PreviewDisplay&>(*run->screens).ScrollTo(0.3f);
    return run;
});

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
