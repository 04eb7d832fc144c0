// The sample games of tests/content, as the build has made them.
#include <gmock/gmock.h>

#include "Core/BackgroundData.h"
#include "Core/EffectData.h"
#include "Core/EngineConfiguration.h"
#include "Core/EngineData.h"
#include "Core/LevelData.h"
#include "Core/ParticleData.h"
#include "Core/SkinData.h"
#include "loop/Display.h"
#include "support/SampleGame.h"
#include "support/SamplePlay.h"
#include "support/StartedApp.h"

namespace Vantrel {

using namespace Core;

namespace {

// What scripts ask for and the engine does not have: a slip of the pen in either.
template <class Imports, class Things> void ExpectAll(const Imports& imports, const Things& things) {
    std::set<std::string> names;
    for (auto& thing : things) names.insert(thing->name.ToStd());
    for (auto& import : imports) EXPECT_THAT(names, testing::Contains(import->name.ToStd()));
}

}  // namespace

TEST(SampleGameTest, IsCompleteAndValid) {
    SampleGame game;
    ASSERT_FALSE(game.Levels().empty());
    for (auto& level : game.Levels()) {
        auto& engine = *level->engine;
        auto play = game.Read<EnginePlayData>(engine.playData);
        auto watch = game.Read<EngineWatchData>(engine.watchData);
        auto tutorial = game.Read<EngineTutorialData>(engine.tutorialData);
        auto skin = game.Read<SkinData>(engine.skin->data);
        auto effect = game.Read<EffectData>(engine.effect->data);
        auto particle = game.Read<ParticleData>(engine.particle->data);
        ExpectAll(play->skin->sprites, skin->sprites);
        ExpectAll(watch->skin->sprites, skin->sprites);
        ExpectAll(game.Read<EnginePreviewData>(engine.previewData)->skin->sprites, skin->sprites);
        ExpectAll(tutorial->skin->sprites, skin->sprites);
        ExpectAll(play->effect->clips, effect->clips);
        ExpectAll(watch->effect->clips, effect->clips);
        ExpectAll(tutorial->effect->clips, effect->clips);
        ExpectAll(play->particle->effects, particle->effects);
        ExpectAll(watch->particle->effects, particle->effects);
        ExpectAll(tutorial->particle->effects, particle->effects);

        game.Read<EngineConfiguration>(engine.configuration);
        game.Read<BackgroundData>(engine.background->data);
        game.Read<BackgroundConfiguration>(engine.background->configuration);
        EXPECT_GT(game.Read<LevelData>(level->data)->entities.Size(), 50);
    }
}

// Every note of each level can be hit with one finger, and how exactly decides what it counts, not how fast the computer is.
TEST(SampleGameTest, IsPlayedByFingers) {
    StartedApp app;
    SampleGame game;
    for (int level = 0; level < static_cast<int>(game.Levels().size()); ++level) {
        SCOPED_TRACE(level);
        auto result = [&](std::optional<double> late, int framesPerSecond = 64) {
            Tests::SamplePlay sample(app.device, game, level);
            if (late) sample.Play(1000, *late, framesPerSecond);
            else sample.Watch(1000);
            return sample.play->GetScore();
        };
        GameplayResult exact = result(0), late = result(0.055), none = result(std::nullopt);
        EXPECT_EQ(exact.grade, Grade::AllPerfect) << exact.perfect << " of " << exact.totalCount;
        EXPECT_EQ(exact.arcadeScore, 1000000);
        for (int rate : {20, 144}) EXPECT_EQ(result(0, rate).perfect, exact.totalCount) << rate;
        EXPECT_EQ(late.grade, Grade::FullCombo) << late.miss << " missed";
        EXPECT_GT(late.great, late.totalCount / 2);
        EXPECT_EQ(none.grade, Grade::Fail);
        EXPECT_EQ(none.miss, none.totalCount);
    }
}

// The display's elements lie beside each other, and on the screen, whatever its shape; the combo with four digits.
TEST(SampleGameTest, FitsAnyScreen) {
    SampleGame game;
    for (int width : {400, 450, 600, 800, 1000, 1200, 1422, 1900}) {
        StartedApp app(width, 800);
        for (int level = 0; level < static_cast<int>(game.Levels().size()); ++level) {
            SCOPED_TRACE(std::to_string(width) + " wide, level " + std::to_string(level));
            Tests::SamplePlay sample(app.device, game, level);
            const auto& numbers = sample.play->Context().script[Runtimes::Script::Block::Interface];
            float aspect = static_cast<float>(width) / 800;
            std::vector<Rect> places;
            for (int element : {0, 1, 2, 4, 6}) {
                const float* n = &numbers[10 * element];
                float height = n[5], size = element == 2 ? height * 3 : n[4];
                Rect place{n[0] - n[2] * size, n[1] - n[3] * height, size, height};
                for (const Rect& other : places) {
                    bool isBeside = place.x >= other.Max().x || other.x >= place.Max().x;
                    EXPECT_TRUE(isBeside || place.y >= other.Max().y || other.y >= place.Max().y) << element;
                }
                EXPECT_TRUE(place.x >= -aspect && place.Max().x <= aspect) << element;
                places.push_back(place);
            }
        }
    }
}

// A replay of a wide screen on an upright one: notes lie where they lay, and what steers it is as large as ever.
TEST(SampleGameTest, IsWatchedOnAnotherScreen) {
    using Runtimes::Script::Block;
    SampleGame game;
    for (int level : {0, 2}) {
        SCOPED_TRACE(level);
        StartedApp app;
        auto placesOf = [](Runtimes::Script::State& script) {
            constexpr int Note = 5, X = 5, Y = 6;
            auto data = script.OfEntity(Block::EntityData, Note);
            return std::pair(data[X], data[Y]);
        };
        std::optional<Tests::SamplePlay> sample(std::in_place, app.device, game, level);
        auto places = placesOf(sample->play->Context().script);
        Runtimes::Level::Watch::Recording recording{sample->play->CreateReplayData(), sample->play->CreateReplayConfiguration()};
        sample.reset();
        Display::SetSize(800, 1422);
        auto watch = New<Runtimes::Level::Watch::LevelWatchRuntime>(game.MakeWatch(game.Levels()[level], recording));
        watch->Prepare();
        EXPECT_EQ(placesOf(watch->Context().script), places);
        const auto& numbers = watch->Context().script[Block::Interface];
        for (auto [element, least] : {std::pair(0, 90), {8, 45}, {9, 45}}) {
            EXPECT_GT(numbers[10 * element + 5] * watch->PlayArea().height / 2, least) << element;
        }
        watch->Dispose();
    }
}

}  // namespace Vantrel
