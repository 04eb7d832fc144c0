// The screen after watching: the result of the recorded play, or without a recording, that of a perfect one.
#include "Results/GraphScreens.h"
#include "Results/ResultInfo.h"
#include "Results/ResultScreen.h"
#include "Results/Results.h"
#include "UI/Common/Buttons.h"

namespace Vantrel::Routes {
namespace {

using namespace UI::Common;
using namespace Runtimes::Level::Watch;

Core::GameplayResult GetResult(const LevelWatchRuntime& watch) {
    if (const auto& replay = watch.Setup().recording.data) return *replay->result;
    constexpr int FullScore = 1'000'000;
    const auto& perfect = watch.MaxStat();
    return {.grade = Core::Grade::AllPerfect, .arcadeScore = FullScore, .accuracyScore = FullScore,
        .combo = perfect.combo.maxValue, .perfect = perfect.count.perfect, .totalCount = perfect.count.Total()};
}

struct WatchResultRoute : ResultScreen<Signal> {
    Handle<LevelWatchRuntime> watch;

    explicit WatchResultRoute(Handle<LevelWatchRuntime> ended)
        : ResultScreen(ended->Setup().level, ended->Setup().client), watch(std::move(ended)) {}

    Task<Routing::RouteContent> Setup() override {
        OnMounted([this] { layout->ShowPullTip("LevelWatchResult"); });
        auto restart = MakeButton(Assets::Redo, I18n::Runtimes.Control.Restart, [this] {
            onNext(Signal::Restart);
        });
        Routing::RouteSection result{Assets::Level.Get(), New<ResultInfo>()->Result(GetResult(*watch))->Item(level)->Client(source)
            ->Token(token)->NonStandardOptionTexts(watch->Context().options.changes)->Button(restart)};
        co_return Sections({result, MakeGraphSection(router, *watch)}).WithBackgrounds(ShowLevel());
    }
};

}  // namespace

Handle<Routing::StepRoute<Signal>> WatchResult(Handle<LevelWatchRuntime> watch) { return New<WatchResultRoute>(std::move(watch)); }

Handle<Runtimes::RunScreens> MakeWatchScreens(LevelWatchRuntime& watch) {
    return New<WatchDisplay>(watch, [&watch] { return WatchResult(Handle(&watch)); });
}

}  // namespace Vantrel::Routes
