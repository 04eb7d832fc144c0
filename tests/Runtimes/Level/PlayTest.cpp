#include <gmock/gmock.h>

#include "Runtimes/Level/SmallLevel.h"
#include "support/StartedApp.h"

using namespace Vantrel;
using namespace Vantrel::Tests;

namespace {

// Judges itself at its time as it is told.
const SmallLevel::Archetype Note{
    .name = "Note",
    .imports = {"time", "judgment", "accuracy"},
    .updateSequential = R"(If(GreaterOr(Get(1001, 0), Get(4001, 0)),
        Execute(Set(4005, 0, Get(4001, 1)), Set(4005, 1, Get(4001, 2)), Set(4004, 0, 1)), 0))",
};

struct PlayTest : testing::Test {
    StartedApp app;
    SmallLevel level;
    Handle<LevelPlayRuntime> play;

    void AddNote(float time, float judgment, float accuracy) {
        level.AddEntity("Note", {{"time", time}, {"judgment", judgment}, {"accuracy", accuracy}});
    }
    void Start() {
        play = level.Play();
        play->Start(app.device.Time());
    }
};

}  // namespace

TEST_F(PlayTest, ASmallPlayIsScoredAndEnds) {
    level.AddArchetype({.name = "Rules", .hasInput = false,
        .preprocess = "Execute(Set(2004, 0, 1000), Set(2004, 1, 500), Set(2004, 2, 250))"});
    level.AddArchetype(Note);
    level.AddEntity("Rules");
    AddNote(1, 1, 0.02f);
    AddNote(2, 2, -0.03f);
    AddNote(3, 0, 0.25f);
    level.bgmDuration = 3.5f;
    Start();
    app.device.Advance(3);
    EXPECT_TRUE(play->IsPlaying());
    EXPECT_EQ(play->GetScore(), (Core::GameplayResult{Core::Grade::Pass, 500000, 900000, 2, 1, 1, 0, 1, 3}));
}
