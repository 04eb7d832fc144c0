// Scrolling through the preview of a level, which must not be slower for a longer level.
#include "Benchmark.h"
#include "Level/Preview/PreviewDisplay.h"
#include "loop/FrameLoop.h"
#include "runtimes/Level/SmallLevel.h"
#include "support/StartedApp.h"

namespace Vantrel::Benchmarks {
namespace {

using namespace Tests;
using namespace Runtimes::Level::Preview;

// Eight notes and one number for each second, and each second is one screen long.
Handle<LevelPreviewRuntime> MakePreview(int seconds) {
    SmallLevel level;
    level.AddSprite({1, 1, 1});
    String size = Format("Execute(Set(1001, 0, 3), Set(1001, 1, {0}))", seconds * 2);
    auto callback = [&](const char* text) { return Core::EngineDataCallback{level.script.Add(text)}; };
    Core::EnginePreviewData engine{.archetypes = {Core::EnginePreviewData::Archetype{"Note", callback(size.ToStd().c_str()),
        callback(R"(Execute(Set(10000, 0, Divide(Get(4002, 0), 4)),
            Draw(0, -0.1, Get(10000, 0), -0.1, Add(Get(10000, 0), 0.1), 0.1, Add(Get(10000, 0), 0.1), 0.1, Get(10000, 0), 0, 1),
            If(Mod(Get(4002, 0), 8), 0, Print(Get(4002, 0), 0, 0, 0.5, Get(10000, 0), 0, 0, 0.4, 0.1, 0, 0, 1, 0, 0))))"),
        std::vector<Shared<Core::EngineDataImport>>()}}};
    for (int i = 0; i < seconds * 8; ++i) level.AddEntity("Note");
    auto setup = level.Setup();
    engine.skin = setup.engine->skin;
    engine.nodes = level.Nodes();
    auto preview = New<LevelPreviewRuntime>(LevelPreviewSetup{setup.level, engine, std::move(setup.resources)});
    preview->screens = New<PreviewDisplay>(*preview);
    preview->Prepare();
    return preview;
}

const Benchmark scrolling("preview/scroll-ten-minutes", [](Race& race) {
    StartedApp app;
    Handle<LevelPreviewRuntime> shown;
    double time = app.device.Time();
    // Scrolls to and fro over thirty screens, often enough that the time to open the preview hardly counts.
    auto scroll = [&](const Handle<LevelPreviewRuntime>& preview) {
        if (shown != preview) {
            if (shown) shown->Stop();
            shown = preview;
            preview->Start([] {});
        }
        float rest = preview->Canvas().screens - 1;
        for (int way = 0; way < 20; ++way) {
            static_cast<PreviewDisplay&>(*preview->screens).ScrollTo(way % 2 ? 0 : 30 / rest);
            for (int i = 0; i < 30; ++i) Loop::RunFrame(time += 0.01);
        }
    };
    auto ten = MakePreview(600), one = MakePreview(60);
    race.Run([&] { scroll(ten); }, {{"one-minute", [&] { scroll(one); }}});
    for (auto& preview : {ten, one}) preview->Dispose();
});

}  // namespace
}  // namespace Vantrel::Benchmarks
