// The sample game of tests/content, as the build has made it.
#include <gmock/gmock.h>

#include "Core/BackgroundData.h"
#include "Core/EffectData.h"
#include "Core/EngineConfiguration.h"
#include "Core/EngineData.h"
#include "Core/LevelData.h"
#include "Core/ParticleData.h"
#include "Core/SkinData.h"
#include "Json/Json.h"
#include "Validation/Validator.h"
#include "files/Gzip.h"
#include "support/SampleGame.h"

namespace Vantrel {

using namespace Core;

class SampleGameTest : public testing::Test {
protected:
    template <class T> Shared<T> Read(const Shared<Vrl>& resource) const {
        std::string bytes = game.Read(resource);
        return Validator::Validate(Json::Deserialize<T>(Files::Gunzip(bytes)));
    }

    // What scripts ask for and the engine does not have: a slip of the pen in either.
    template <class Imports, class Things> static void ExpectAll(const Imports& imports, const Things& things) {
        std::set<std::string> names;
        for (auto& thing : things) names.insert(thing->name.ToStd());
        for (auto& import : imports) EXPECT_THAT(names, testing::Contains(import->name.ToStd()));
    }

    SampleGame game;
};

TEST_F(SampleGameTest, IsCompleteAndValid) {
    ASSERT_FALSE(game.Levels().empty());
    for (auto& level : game.Levels()) {
        auto& engine = *level->engine;
        auto play = Read<EnginePlayData>(engine.playData);
        auto watch = Read<EngineWatchData>(engine.watchData);
        auto tutorial = Read<EngineTutorialData>(engine.tutorialData);
        auto skin = Read<SkinData>(engine.skin->data);
        auto effect = Read<EffectData>(engine.effect->data);
        auto particle = Read<ParticleData>(engine.particle->data);
        ExpectAll(play->skin->sprites, skin->sprites);
        ExpectAll(watch->skin->sprites, skin->sprites);
        ExpectAll(Read<EnginePreviewData>(engine.previewData)->skin->sprites, skin->sprites);
        ExpectAll(tutorial->skin->sprites, skin->sprites);
        ExpectAll(play->effect->clips, effect->clips);
        ExpectAll(watch->effect->clips, effect->clips);
        ExpectAll(tutorial->effect->clips, effect->clips);
        ExpectAll(play->particle->effects, particle->effects);
        ExpectAll(watch->particle->effects, particle->effects);
        ExpectAll(tutorial->particle->effects, particle->effects);

        Read<EngineConfiguration>(engine.configuration);
        Read<BackgroundData>(engine.background->data);
        Read<BackgroundConfiguration>(engine.background->configuration);
        EXPECT_GT(Read<LevelData>(level->data)->entities.Size(), 50);
    }
}

}  // namespace Vantrel
