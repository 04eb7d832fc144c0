// Watching the sample games: a made-up replay, stopped in the middle, and the result screen.
#include "Assets/Assets.h"
#include "Display/PauseScreen.h"
#include "Level/Watch/DebugSection.h"
#include "Results/Results.h"
#include "Settings/SettingsSystem.h"
#include "base/Frame.h"
#include "gallery/Gallery.h"
#include "support/SampleGame.h"

namespace Vantrel::Gallery {
namespace {

using namespace Runtimes::Level::Watch;
using Runtimes::Script::Block;

// Makes up a replay in which every note is judged at its time, with varying accuracy.
Recording Record(const SampleGame& game, int level) {
    auto watch = New<LevelWatchRuntime>(game.MakeWatch(game.Levels()[level]));
    watch->Prepare();
    auto& context = watch->Context();
    std::vector<std::pair<float, int>> notes;
    for (int i = 0; i < std::ssize(context.entities); ++i) {
        auto [index, archetype] = context.entities[i];
        if (context.callbacks.archetypes[archetype].hasInput) notes.emplace_back(context.script.OfEntity(Block::EntityInput, i)[0], index);
    }
    std::ranges::sort(notes);

    std::vector<int> entities;
    std::vector<float> times, judgments, accuracies;
    Core::GameplayResult result{.grade = Core::Grade::Pass, .arcadeScore = 871'230, .accuracyScore = 954'321, .combo = 57};
    std::pair<float, int> last{};
    for (auto& note : notes) {
        auto number = times.size();
        float judgment = std::array{1.0f, 1.0f, 2.0f, 1.0f, 1.0f, 3.0f, 1.0f, 2.0f, 1.0f, 1.0f, 0.0f}[number * 7 % 11];
        entities.push_back(note.second - last.second);
        times.push_back(note.first - last.first);
        judgments.push_back(judgment);
        accuracies.push_back(std::sin(static_cast<float>(number * number)) * 0.03f * judgment);
        ++(judgment == 1 ? result.perfect : judgment == 2 ? result.great : judgment == 3 ? result.good : result.miss);
        last = note;
    }
    result.totalCount = static_cast<int>(notes.size());
    const auto& chart = *watch->Setup().resources.levelData;
    using Data = Core::ReplayData;
    Data::Entity nothing{std::vector<Nullable<Data::Entity::EntityData>>()};
    return {Data{.duration = watch->Duration(), .playArea = Data::ReplayPlayArea{1422, 800}, .result = result,
        .inputs = Data::ReplayInputs{entities, times, judgments, accuracies},
        .entities = std::vector<Nullable<Data::Entity>>(chart.entities.Size(), nothing),
        .touches = Data::ReplayTouches{std::vector<int>(), std::vector<int>(), std::vector<int>(), std::vector<int>()}}};
}

Handle<LevelWatchRuntime> MakeWatch(int level = 0) {
    SampleGame game;
    auto watch = New<LevelWatchRuntime>(game.MakeWatch(game.Levels()[level], Record(game, level)));
    watch->screens = Routes::MakeWatchScreens(*watch);
    watch->Prepare();
    return watch;
}

Task<> StopAt(Handle<LevelWatchRuntime> watch, float time) {
    co_await Frame::Delay(0.1);  // the run begins with its first frame
    if (watch->Pause()) co_return;  // the run was left meanwhile
    watch->Skip(time);
}
Handle<Runtimes::Runtime> Watch(int level, Action onExit) {
    auto watch = MakeWatch(level);
    watch->launchAgain = onExit;
    watch->Start(std::move(onExit));
    Spawn(StopAt(watch, 20));
    return watch;
}
const Page road("watch", [](Action onExit) { return Watch(0, std::move(onExit)); });
const Page pond("watch-pond", [](Action onExit) { return Watch(2, std::move(onExit)); });

const Page pause("watch-pause", [] {
    return New<Runtimes::PauseScreen>(Assets::Watch)->MakeDebug([watch = MakeWatch()](auto& route) {
        return MakeDebugSection(route, *watch);
    });
});

const Page result("watch-result", [] {
    Settings::SettingsSystem::RemoveTip("LevelWatchResult");
    return Routes::WatchResult(MakeWatch());
});

}  // namespace
}  // namespace Vantrel::Gallery
