// Watching the sample game, with 5000 notes in ten minutes: jumps must be immediate, and watching as smooth as playing.
#include "Benchmark.h"
#include "LongChart.h"
#include "Results/Results.h"
#include "support/SampleGame.h"
#include "support/StartedApp.h"

namespace Vantrel::Benchmarks {
namespace {

using Runtimes::Level::Play::LevelPlayRuntime;
using Runtimes::Level::Watch::LevelWatchRuntime;

constexpr float Length = LongChartLength;

struct LongLevel {
    StartedApp app;
    SampleGame game;
    Shared<Core::LevelData> chart = MakeLongChart();

    void RunFrames(int count) {
        while (--count >= 0) app.device.RunFrame();
    }
    void Prepare(auto& setup) {
        setup.resources.levelData = chart;
        setup.resources.levelBgmDuration = Length;
    }
    // Runs from the middle of the level, with as many notes under way as there ever are. Only one run can have the screen.
    void RunMiddle(Runtimes::Runtime& run) {
        if (auto before = Runtimes::Runtime::Playing()) before->Runtime::Stop();
        run.Start(app.device.Time() - Length / 2);
        RunFrames(5000);  // so many that the beginning hardly counts, in which a play judges all earlier notes
    }
    Handle<LevelPlayRuntime> Play() {
        auto setup = game.MakeSetup(game.Levels()[0]);
        Prepare(setup);
        auto play = New<LevelPlayRuntime>(std::move(setup));
        play->screens = Routes::MakePlayScreens(*play);
        play->Prepare();
        return play;
    }
    // Jumping to the end of a play hits all notes on the way.
    Runtimes::Level::Watch::Recording Record() {
        auto play = Play();
        play->screens = nullptr;
        play->Start(app.device.Time());
        play->Pause();
        play->Skip(Length);
        play->Resume(app.device.Time());
        RunFrames(10);
        Runtimes::Level::Watch::Recording recording{play->CreateReplayData(), play->CreateReplayConfiguration()};
        play->Dispose();
        return recording;
    }
    Handle<LevelWatchRuntime> Watch() {
        auto setup = game.MakeWatch(game.Levels()[0], Record());
        Prepare(setup);
        auto watch = New<LevelWatchRuntime>(std::move(setup));
        watch->screens = Routes::MakeWatchScreens(*watch);
        watch->Prepare();
        return watch;
    }
};

const Benchmark jumping("watch/jump", [](Race& race) {
    LongLevel level;
    auto watch = level.Watch();
    level.RunMiddle(*watch);
    int jumps = 0;
    auto jump = [&] {
        watch->Pause();
        watch->Skip(watch->Duration() * static_cast<float>(++jumps * 7919 % 1000) / 1000);
        watch->Resume(level.app.device.Time());
        level.RunFrames(1);
    };
    race.Run(jump, {{"frame", [&] { level.RunFrames(1); }}});
    watch->Dispose();
});

const Benchmark watching("watch/frames", [](Race& race) {
    LongLevel level;
    auto watch = level.Watch();
    auto play = level.Play();
    race.Run([&] { level.RunMiddle(*watch); }, {{"played", [&] { level.RunMiddle(*play); }}});
    watch->Dispose();
    play->Dispose();
});

}  // namespace
}  // namespace Vantrel::Benchmarks
