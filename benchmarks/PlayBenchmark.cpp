// A play of a level that is as full as any: thousands of entities, each with some 400 instructions and two sprites a frame.
#include "Benchmark.h"
#include "Json/Json.h"
#include "Json/Validator.h"
#include "jobs/Jobs.h"
#include "loop/FrameLoop.h"
#include "runtimes/Level/SmallLevel.h"
#include "support/StartedApp.h"

namespace Vantrel::Benchmarks {
namespace {

using namespace Tests;

constexpr int Entities = 5000, Active = 2000;

// A note with a tail of ten segments.
constexpr const char* Update = R"(Execute(
    Set(10000, 0, Subtract(0, Get(4001, 0))),
    Set(10000, 1, Unlerp(-1.5, 0, Get(10000, 0))),
    Set(10000, 2, Lerp(0.1, 1, Multiply(Get(10000, 1), Get(10000, 1)))),
    Set(10000, 3, Multiply(Subtract(Get(4001, 1), 3.5), Get(10000, 2))),
    Set(10000, 4, Multiply(Get(4001, 2), Get(10000, 2), 0.5)),
    Set(4000, 0, Subtract(Get(10000, 3), Get(10000, 4))),
    Set(4000, 1, Add(Get(10000, 3), Get(10000, 4))),
    Set(10000, 5, 0),
    While(Less(Get(10000, 5), 10), Execute(
        Set(10000, 6, Clamp(Subtract(Get(10000, 1), Multiply(Get(10000, 5), 0.08)), 0, 1)),
        Set(10000, 7, Lerp(0.1, 1, Multiply(Get(10000, 6), Get(10000, 6)))),
        Set(10000, 8, Multiply(Add(Subtract(Get(4001, 1), 3.5), Multiply(Get(10000, 5), 0.1)), Get(10000, 7))),
        Set(4000, Add(4, Multiply(Get(10000, 5), 2)), Subtract(Get(10000, 8), Multiply(Get(4001, 2), Get(10000, 7), 0.5))),
        Set(4000, Add(5, Multiply(Get(10000, 5), 2)), Subtract(0.9, Multiply(1.8, Get(10000, 7)))),
        Set(10000, 5, Add(Get(10000, 5), 1)))),
    Draw(0, Get(4000, 0), Get(4000, 5), Get(4000, 0), 1, Get(4000, 1), 1, Get(4000, 1), Get(4000, 5), Get(4001, 0), 1),
    Draw(1, Get(4000, 0), Get(4000, 7), Get(4000, 0), 1, Get(4000, 1), 1, Get(4000, 1), Get(4000, 7), 1, Get(10000, 2))))";

SmallLevel MakeLevel() {
    SmallLevel level;
    level.AddSprite({1, 1, 1});
    level.AddSprite({0, 0, 1});
    level.AddArchetype({.name = "Note", .imports = {"time", "lane", "width"},
        .preprocess = "Execute(Set(4000, 0, 0), Set(1003, 0, 0.1), Set(1003, 5, 0.1))",  // small, since there are so many
        .spawnOrder = "Get(4001, 0)", .shouldSpawn = "Less(Get(4001, 0), 1)", .updateParallel = Update});
    for (int i = 0; i < Entities; ++i) {
        auto number = static_cast<float>(i);
        level.AddEntity("Note", {{"time", number / Active}, {"lane", static_cast<float>(i % 8)}, {"width", 1.5f}});
    }
    return level;
}

double Now() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

struct FullPlay {
    StartedApp app;
    Handle<LevelPlayRuntime> play = MakeLevel().Play();

    FullPlay() {
        play->Start(app.device.Time());
        for (int i = 0; i < 10; ++i) app.device.RunFrame();
    }
    ~FullPlay() { play->Dispose(); }
};

// All of a frame but the sound: scripts, sprites and the rest of the program.
const Benchmark frame("play/frame", [](Race& race) {
    FullPlay full;
    auto runFrame = [time = full.app.device.Time()]() mutable { Loop::RunFrame(time += 0.01); };
    // Returns seconds. Many frames in a row keep the workers awake, as in a play.
    auto measure = [&](int workers) {
        Jobs::SetWorkerCount(workers);
        double best = 1;
        for (int i = 0; i < 100; ++i) {
            double start = Now();
            runFrame();
            best = std::min(best, Now() - start);
        }
        return best;
    };
    double one = 1, six = 1;
    for (int turn = 0; turn < 20; ++turn) one = std::min(one, measure(1)), six = std::min(six, measure(6));
    std::printf("play/frame one-worker %.2f\n", one / six);

    long before = Allocations();
    for (int i = 0; i < 100; ++i) runFrame();
    std::printf("play/frame allocations %ld\n", Allocations() - before);

    Jobs::SetWorkerCount(1);
    auto& context = full.play->Context();
    race.Run(runFrame, {{"bare-scripts", [&] {
        Runtimes::Script::Context& script = context.script.GetContext();
        script.Begin(UpdateParallel);
        for (auto& runner : context.runners[UpdateParallel]) {
            script.Enter(runner.entity);
            script.Run(context.callbacks.Get(runner.entity.archetype, UpdateParallel).code);
        }
        context.script.commands.Of<Runtimes::Commands::RenderCommand>().clear();
    }}});
});

// From the documents to a level that can start, with an engine as large as any.
const Benchmark preparing("play/prepare-5000-entities", [](Race& race) {
    StartedApp app;
    SmallLevel level = MakeLevel();
    for (int i = 0; i < 300; ++i) {
        level.AddArchetype({.name = "Other", .preprocess = "Set(4000, 0, 1)", .updateParallel = Update});
    }
    LevelPlaySetup setup = level.Setup();
    std::string levelData = Json::Serialize(setup.resources.levelData), engine = Json::Serialize(setup.engine);
    race.Run([&] {
        LevelPlaySetup read = level.Setup();
        read.resources.levelData = Validator::Validate(Json::Deserialize<Core::LevelData>(levelData));
        read.engine = Validator::Validate(Json::Deserialize<Core::EnginePlayData>(engine));
        SmallLevel::Play(std::move(read))->Dispose();
    }, {{"300ms", 0.3}});
});

}  // namespace
}  // namespace Vantrel::Benchmarks
