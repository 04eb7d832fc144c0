// The sample games of tests/content, as the build has made them.
#include <gmock/gmock.h>

#include "Core/BackgroundData.h"
#include "Core/EffectData.h"
#include "Core/EngineConfiguration.h"
#include "Core/EngineData.h"
#include "Core/LevelData.h"
#include "Core/ParticleData.h"
#include "Core/SkinData.h"
#include "Internationalization/TextKeys.h"
#include "Settings/Configurations.h"
#include "loop/Display.h"
#include "support/Content.h"
#include "support/SampleGame.h"
#include "support/SamplePlay.h"
#include "support/StartedApp.h"

namespace Vantrel {

using namespace Core;

namespace {

// Finds typing errors: whatever a script imports must exist under the same name.
template <class Imports, class Things> void ExpectAll(const Imports& imports, const Things& things) {
    std::set<std::string> names;
    for (auto& thing : things) names.insert(thing->name.ToStd());
    for (auto& import : imports) EXPECT_THAT(names, testing::Contains(import->name.ToStd()));
}

// Reads one file of each item of a kind that players can choose for a play, and validates it as the program does.
template <class T> std::vector<Shared<T>> FindOffered(const char* kind, const char* file = "data") {
    static const auto server = Testing::Content::SampleServer();
    std::vector<Shared<T>> found;
    for (auto& item : server.documents.at(Join("vantrel/", kind, "/list").ToStd())["items"]) {
        auto& resource = server.resources.at(item[file]["hash"]);
        found.push_back(Validator::Validate(Json::Deserialize<T>(Files::Gunzip(resource.Bytes()))));
    }
    return found;
}

}  // namespace

TEST(SampleGameTest, WhateverIsOfferedWorksInEachGame) {
    SampleGame game;
    auto skins = FindOffered<SkinData>("skins");
    auto effects = FindOffered<EffectData>("effects");
    auto particles = FindOffered<ParticleData>("particles");
    EXPECT_GT(std::min({skins.size(), effects.size(), particles.size()}), 1u);
    EXPECT_EQ(FindOffered<BackgroundData>("backgrounds").size(),
        FindOffered<BackgroundConfiguration>("backgrounds", "configuration").size());
    for (auto& level : game.Levels()) {
        auto& engine = *level->engine;
        SCOPED_TRACE(engine.title.ToStd());
        auto expectSprites = [&](auto& program) {
            for (auto& skin : skins) ExpectAll(program.skin->sprites, skin->sprites);
        };
        auto expectThings = [&](auto& program) {
            expectSprites(program);
            for (auto& effect : effects) ExpectAll(program.effect->clips, effect->clips);
            for (auto& particle : particles) ExpectAll(program.particle->effects, particle->effects);
        };
        expectThings(*game.Read<EnginePlayData>(engine.playData));
        expectThings(*game.Read<EngineWatchData>(engine.watchData));
        expectThings(*game.Read<EngineTutorialData>(engine.tutorialData));
        expectSprites(*game.Read<EnginePreviewData>(engine.previewData));
        EXPECT_GT(game.Read<LevelData>(level->data)->entities.Size(), 50);
        for (auto& tag : level->tags) EXPECT_NE(I18n::TextValue(tag->title), tag->title) << "is no text's key";
    }
}

// Every note can be hit with one finger. The judgment depends on how exactly it is hit, not on the frame rate.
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
        EXPECT_EQ(none.accuracyScore, 0);
    }
}

TEST(SampleGameTest, IsHeardWhenANoteIsHit) {
    StartedApp app;
    SampleGame game;
    TempContainer folder;
    auto setup = game.MakeSetup(game.Levels()[0]);
    auto load = SampleGame::LoadSounds(&game, &setup, &folder);
    app.device.WaitUntil([&] { return load.IsDone(); });
    load.Result();
    setup.resources.levelBgmPath = "";  // only hits are heard
    auto play = New<Runtimes::Level::Play::LevelPlayRuntime>(std::move(setup));
    play->Prepare();
    play->Start(app.device.Time());
    Tests::SamplePlay sample(app.device, play);
    auto isHeardUntil = [&](float time, auto move) {
        double before = app.device.Time();
        int judged = play->Stat().count.Total();
        move(time);
        EXPECT_GT(play->Stat().count.Total(), judged);
        return std::ranges::max(app.device.Heard(before, app.device.Time())) > 0.01f;
    };
    EXPECT_FALSE(isHeardUntil(8, [&](float time) { sample.Watch(time); })) << "they are all missed";
    EXPECT_TRUE(isHeardUntil(12, [&](float time) { sample.Play(time); }));
}

// Whatever the screen's shape, the display's elements stay on the screen and don't overlap, even with a combo of four
// digits. Only the judgment may cover the road on which the notes come.
TEST(SampleGameTest, FitsAnyScreen) {
    using Runtimes::Script::Block;
    SampleGame game;
    for (int width : {400, 450, 600, 800, 1000, 1200, 1422, 1900}) {
        StartedApp app(width, 800);
        float aspect = static_cast<float>(width) / 800;
        auto expectFree = [&](auto& script, int length, std::initializer_list<int> elements, bool hasRoad) {
            constexpr float Line = -0.62f, Farthest = 0.12f;
            float placeWidth = script[Block::Data][0], horizon = script[Block::Data][1];
            std::vector<Rect> places;
            for (int element : elements) {
                const float* n = &script[Block::Interface][length * element];
                bool isCombo = length == 10 && element == 2, isJudgment = length == 10 && element == 1;
                float height = n[5], size = isCombo ? height * 3 : n[4];
                Rect place{n[0] - n[2] * size, n[1] - n[3] * height, size, height};
                for (const Rect& other : places) {
                    bool isBeside = place.x >= other.Max().x || other.x >= place.Max().x;
                    EXPECT_TRUE(isBeside || place.y >= other.Max().y || other.y >= place.Max().y) << element;
                }
                EXPECT_TRUE(place.x >= -aspect && place.Max().x <= aspect) << element;
                places.push_back(place);
                float nearness = (horizon - place.y) / (horizon - Line), roadside = placeWidth * 3.5f * nearness;
                if (!hasRoad || isJudgment || nearness < Farthest) continue;
                EXPECT_TRUE(place.x >= roadside || place.Max().x <= -roadside) << element;
            }
        };
        for (int level = 0; level < static_cast<int>(game.Levels().size()); ++level) {
            SCOPED_TRACE(std::to_string(width) + " wide, level " + std::to_string(level));
            Tests::SamplePlay sample(app.device, game, level);
            expectFree(sample.play->Context().script, 10, {0, 1, 2, 4, 6}, level < 2);
            auto tutorial = game.MakeTutorial(game.Levels()[level]);
            expectFree(tutorial->Script(), 9, {0, 1, 2, 3}, level < 2);
            tutorial->Dispose();
        }
    }
}

// The game's options hold for all its levels, but each level has a speed of its own.
TEST(SampleGameTest, KeepsOptionsForAllItsLevels) {
    StartedApp app;
    SampleGame game;
    auto options = game.Read<EngineConfiguration>(game.Levels()[0]->engine->configuration)->options;
    for (int i : {0, 1}) {
        Configurations::Engine::Option(options[i]->scope, *game.Levels()[0], options[i]->name, 1.0f).Set(2);
    }
    Tests::SamplePlay other(app.device, game, 1);
    auto chosen = other.play->Context().script[Runtimes::Script::Block::Option];
    EXPECT_EQ(chosen[0], 1);
    EXPECT_EQ(chosen[1], 2);
}

// A replay from a wide screen, watched on an upright one: the notes keep their places, and the controls keep their size.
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
        const float* topRight = &watch->Context().script[Block::Background][4];
        EXPECT_GE(std::round(topRight[0] * watch->PlayArea().height), 800);
        EXPECT_GE(std::round(topRight[1] * watch->PlayArea().height), 1422);
        watch->Dispose();
    }
}

}  // namespace Vantrel
