// How soon a level starts when all its files are there. The longest parts, converting the sounds and preparing the level,
// cannot be made shorter, but the rest can run beside them. The sounds are new each time, since the program caches those of
// the last plays.
#include "Benchmark.h"
#include "Clients/Collection/CollectionClient.h"
#include "Home/Home.h"
#include "Launchers/Launchers.h"
#include "LongChart.h"
#include "Resources/Repository.h"
#include "Routing/MainRouter.h"
#include "Running/Launch.h"
#include "Transformers/CollectionTransformers.h"
#include "base/Frame.h"
#include "loop/FrameLoop.h"
#include "sound/Output.h"
#include "support/SampleGame.h"
#include "support/StartedApp.h"

namespace Vantrel::Benchmarks {
namespace {

using Runtimes::Level::Play::LevelPlayRuntime;
using Runtimes::Level::Play::Signal;

// In long steps, so that animations take next to no time.
void RunFrame() { Loop::RunFrame(Frame::Time() + 0.2); }
void RunUntil(const std::function<bool()>& condition) {
    while (!condition()) RunFrame();
}
template <class T> T Finish(const Task<T>& task) {
    RunUntil([&] { return task.IsDone(); });
    return task.Result();
}
double Measure(const std::function<void()>& work) {
    auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

class KeptLevel {
public:
    KeptLevel() {
        Files::Write(folder_.GetPath("sounds"), game_.Read(game_.Levels()[0]->engine->effect->audio));
        auto setup = game_.MakeSetup(game_.Levels()[0]);
        auto copying = New<Transformers::CollectionCreateTransformer>(Web::RequestConfig());
        level_ = *Finish(copying->Transform(game_.Levels()[0], setup.client)).As<Core::LevelItem>();
        level_.data = Core::Vrl{.hash = Finish(AppData::Repository::SaveJson(chart_))};
        router_->Activate()->Push(Routes::About);  // to come back to
    }

    double Launch() {
        Core::EffectItem effect = *level_.engine->effect;
        effect.audio = Core::Vrl{.hash = Finish(AppData::Repository::Save(Files::Read(MakeSounds())))};
        Core::EngineItem engine = *level_.engine;
        engine.effect = effect;
        level_.engine = engine;
        // Open the music before the measurement: in tests this waits until it is decoded, but a real launch does not wait.
        Sound::OpenTrack(AppData::Repository::GetPath(level_.bgm->hash).ToStd());
        double time = Measure([&] {
            router_->Push([&] { return Routes::Launch({Routes::RunKind::LevelPlay, Shared<Core::LevelItem>(level_), source_}); });
            RunUntil(Runtimes::Runtime::Playing);
            RunFrame();
        });
        Handle play(static_cast<LevelPlayRuntime*>(Runtimes::Runtime::Playing()));
        for (int i = 0; i < 2; ++i) play->Follow(Signal::Exit);  // from the play, and from its result
        RunUntil([&] { return router_->IsActive() && !router_->IsInTransition(); });
        return time;
    }
    double Convert() {
        auto setup = game_.MakeSetup(game_.Levels()[0]);
        auto& resources = setup.resources;
        auto sounds = std::make_shared<Files::ZipReader>(MakeSounds());
        return Measure([&] {
            auto task = Runtimes::LoadEffectClips(setup.engine->effect->clips, resources.effectData, sounds, &folder_,
                resources.sfxPlayer.get(), resources.nativeSfxPlayer.get(), Ref(0.0f), {});
            RunUntil([&] { return task.IsDone(); });
            task.Result();
        });
    }
    double Prepare() {
        auto setup = game_.MakeSetup(game_.Levels()[0]);
        setup.resources.levelData = chart_;
        return Measure([&] { New<LevelPlayRuntime>(std::move(setup))->Prepare(); });
    }

private:
    // The same sounds with other bytes, so that no cache knows them.
    std::string MakeSounds() {
        std::string path = folder_.GetPath("sounds" + std::to_string(++copyCount_));
        Files::ZipReader sounds(folder_.GetPath("sounds"));
        Files::ZipWriter changed(path);
        for (auto& name : sounds.Names()) changed.Add(name, sounds.Read(name) + std::to_string(copyCount_));
        changed.Close();
        return path;
    }

    StartedApp app_;
    SampleGame game_;
    TempContainer folder_;
    int copyCount_ = 0;
    Shared<Core::LevelData> chart_ = MakeLongChart();
    Handle<Clients::CollectionClient> source_ = New<Clients::CollectionClient>("mine");
    Core::LevelItem level_;
    Handle<Routing::Router> router_ = New<Routing::MainRouter>();
};

const Benchmark launching("launch/first-frame", [](Race&) {
    KeptLevel level;
    double all = 1e9, converting = 1e9, preparing = 1e9;
    for (int turn = 0; turn < 20; ++turn) {
        all = std::min(all, level.Launch());
        converting = std::min(converting, level.Convert());
        preparing = std::min(preparing, level.Prepare());
    }
    std::printf("launch/first-frame longest-part %.2f\n", std::max(converting, preparing) / all);
});

}  // namespace
}  // namespace Vantrel::Benchmarks
