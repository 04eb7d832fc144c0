// The screens after a play. The plays of the sample game are made up, and judged as each page needs it.
#include "Results/GraphScreens.h"
#include "Results/Results.h"
#include "Settings/SettingsSystem.h"
#include "Stats/Graphs.h"
#include "base/Frame.h"
#include "gallery/Gallery.h"
#include "support/SampleGame.h"

namespace Vantrel::Gallery {
namespace {

using Runtimes::Level::Play::LevelPlayRuntime;
namespace Graphs = Runtimes::Graphs;
namespace Stats = Runtimes::Stats;

// The judgments that the inputs get in turn, and the share of the inputs that are judged.
struct Course {
    std::vector<float> judgments;
    float judgedShare = 1;
    bool hasPlaylist = false;
};

using Stats::Perfect, Stats::Great, Stats::Good;
constexpr float Miss = 0;
[[clang::no_destroy]] const std::vector<float> Mixed{
    Perfect, Perfect, Perfect, Great, Perfect, Perfect, Good, Perfect, Great, Miss, Perfect};

Handle<LevelPlayRuntime> MakePlay(const Course& course) {
    SampleGame game;
    auto setup = game.MakeSetup(game.Levels()[0]);
    if (course.hasPlaylist) setup.playlist = {.hasPrevious = false, .hasNext = true};
    auto play = New<LevelPlayRuntime>(std::move(setup));
    play->Prepare();
    auto& context = play->Context();
    auto judged = static_cast<int>(static_cast<float>(context.inputCount) * course.judgedShare);
    auto note = *std::ranges::find_if(
        context.entities, [&](auto& entity) { return context.callbacks.archetypes[entity.archetype].hasInput; });
    for (int i = 0; i < judged; ++i) {
        float judgment = course.judgments[static_cast<size_t>(i * 7 % 100) % course.judgments.size()];
        bool isHit = Graphs::IsHit(judgment);
        float accuracy = isHit ? std::sin(static_cast<float>(i * i)) * 0.03f * judgment : 1;
        auto bucket = static_cast<float>(isHit ? i % play->Buckets().Size() : -1);
        context.state.stat.Update(context.config, note.index, note.archetype, static_cast<float>(i), judgment, accuracy);
        context.state.inputs.push_back({judgment, accuracy, bucket, accuracy * 1000});
    }
    return play;
}

// Shows the result with the grade popup over it. With a delay, that has closed before the picture is taken.
Page ResultPage(const char* name, const Course& course, double delay = 0) {
    auto open = [course] {
        Settings::SettingsSystem::RemoveTip("LevelPlayResult");
        return Routes::PlayResult(MakePlay(course));
    };
    return {name, open, [delay](Handle<Routing::Route>) { return Frame::Delay(delay); }};
}
Page GraphPage(const char* name, Handle<Routing::Route> (*makeGraph)(LevelPlayRuntime& play)) {
    return {name, [makeGraph] {
        auto play = MakePlay({Mixed, 0.8f});
        auto graph = makeGraph(*play);
        graph->OnUnmount([play] {});  // keeps the play alive as long as the graph
        return graph;
    }};
}
Handle<Routing::Route> ShowBucket(LevelPlayRuntime& play) {
    auto texture = Graphs::CreateTexture();
    int width = texture->Width();
    auto samples = Graphs::OfBucket(play.InputResults(), {0, play.LevelBucket()[4], play.LevelBucket()[5]}, width);
    Graphs::Fill(width, texture->Height(), samples, texture->Pixels());
    texture->Apply();
    return Routes::BucketGraph(play, 0, texture);
}

const Page perfect = ResultPage("result-perfect", {{Perfect}});
const Page combo = ResultPage("result-combo", {{Perfect, Perfect, Great}});
const Page pass = ResultPage("result-pass", {Mixed}, 3);
const Page fail = ResultPage("result-fail", {{Miss}}, 3);
const Page left = ResultPage("result-left", {Mixed, 0.4f});
const Page playlist = ResultPage("result-playlist", {Mixed, 1, true}, 3);
const Page replay("result-replay", [] { return Routes::CreateReplayInfo(MakePlay({Mixed})); });
const Page judgments = GraphPage("result-judgments", [](LevelPlayRuntime& play) { return Routes::JudgmentGraph(play); });
const Page accuracies = GraphPage("result-accuracies", [](LevelPlayRuntime& play) { return Routes::AccuracyGraph(play); });
const Page bucket = GraphPage("result-bucket", ShowBucket);

}  // namespace
}  // namespace Vantrel::Gallery
