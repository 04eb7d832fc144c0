#include "Canvas/GlowSystem.h"
#include "Devices/CameraSystem.h"
#include "Display/BucketDisplay.h"
#include "Json/Json.h"
#include "Settings/Configurations.h"
#include "Settings/Settings.h"
#include "Systems/PaintSystem.h"
#include "Theme/ThemeSystem.h"
#include "base/Random.h"
#include "jobs/Jobs.h"
#include "loop/Display.h"
#include "runtimes/Level/PlayFixture.h"

using namespace Vantrel;
using namespace Vantrel::Tests;

namespace {

constexpr Color Red{1, 0, 0}, Green{0, 1, 0}, Blue{0, 0, 1}, Black{0, 0, 0};

std::string Quad(float left, float bottom, float right, float top) {
    return Format("{0}, {1}, {0}, {3}, {2}, {3}, {2}, {1}", left, bottom, right, top).ToStd();
}

class DrawingTest : public PlayTest {
protected:
    DrawingTest() : PlayTest(320, 200) {}
    // The colour at a place in the play area.
    Color At(float x, float y) { return app.device.ColorAt({160 + x * 100, 100 + y * 100}); }
};

}  // namespace

TEST_F(DrawingTest, DeeperSpritesLieBelow) {
    for (Color color : {Red, Green, Blue, Color{0.5f, 0, 0, 0.5f}}) level.AddSprite(color);
    // In each place, red is drawn last, but one of green's depths is greater.
    std::string script = "Execute(";
    for (int place = 0; place < 4; ++place) {
        std::string where = Quad(place * 0.2f, 0, place * 0.2f + 0.2f, 1);
        std::string depths[] = {"5, 1, 5, 5, 5", "5, 1, 5, 5, 5"};
        for (int i = 0; i < 2; ++i) depths[i][place == 0 ? 0 : 3 + 3 * place] = i == 0 ? '6' : '5';
        for (int i = 0; i < 2; ++i) script += "Draw(" + std::to_string(1 - i) + ", " + where + ", " + depths[i] + "), ";
    }
    // At equal depths, the later call wins, or the entity that comes later in the level.
    script += "Draw(0, " + Quad(-0.2f, 0, 0, 1) + ", 1, 1), Draw(1, " + Quad(-0.2f, 0, 0, 1) + ", 1, 1), ";
    script += "Draw(0, " + Quad(0.8f, 0, 1, 1) + ", 5, 1, 5, 5, 5), Draw(3, " + Quad(1.2f, 0, 1.4f, 1) + ", 1, 3))";
    std::string above = "Draw(2, " + Quad(-0.2f, 0.5f, 1, 1) + ", 5, 1, 5, 5, 5)";
    level.AddArchetype({.name = "Sprites", .spawnOrder = "2", .updateParallel = script.c_str()});
    level.AddArchetype({.name = "Above", .spawnOrder = "1", .updateParallel = above.c_str()});
    level.AddEntity("Sprites");
    level.AddEntity("Above");
    for (auto mode : {Core::EngineDataSkinRenderMode::Standard, Core::EngineDataSkinRenderMode::Lightweight}) {
        level.renderMode = mode;
        Start();
        app.device.RunFrame();
        for (int place = -1; place < 4; ++place) EXPECT_EQ(At(place * 0.2f + 0.1f, 0.3f), Green) << place;
        EXPECT_EQ(At(-0.1f, 0.7f), Blue);
        EXPECT_EQ(At(0.1f, 0.7f), Green) << "its depth is greater";
        EXPECT_EQ(At(0.9f, 0.7f), Blue);
        EXPECT_EQ(At(1.1f, 0.7f), Black);
        EXPECT_NEAR(At(1.3f, 0.7f).r, 0.5f, 0.01f) << "three times as opaque, and no brighter";
        SetFocus(false);
        EXPECT_TRUE(play->IsPaused());
        EXPECT_EQ(At(0.1f, 0.3f), Green) << "its window may still be seen";
        SetFocus(true);
        play->Dispose();
    }
}

TEST_F(DrawingTest, ScriptsMoveAllSpritesAtOnceAndTiltThem) {
    level.AddSprite(Red);
    std::string script = "Execute(Set(1003, 3, 0.5), Set(1003, 13, 1), Draw(0, " + Quad(0, 0, 0.5f, 0.5f) + ", 1, 1))";
    level.AddArchetype({.name = "Tilted", .updateSequential = script.c_str()});
    level.AddEntity("Tilted");
    Start();
    app.device.RunFrame();
    // The farther up, the farther away: at the upper edge, everything is half as large.
    for (auto [x, y, color] : {std::tuple{0.55f, 0.05f, Red}, {0.9f, 0.05f, Red}, {0.45f, 0.05f, Black}, {0.36f, 0.3f, Red},
             {0.64f, 0.3f, Red}, {0.75f, 0.3f, Black}, {0.5f, 0.36f, Black}}) {
        EXPECT_EQ(At(x, y), color) << x << " " << y;
    }
}

TEST_F(DrawingTest, TheBackgroundFollowsItsScriptUnderTheMask) {
    level.background = {.aspectRatio = 1, .fit = Core::BackgroundFit::Height, .color = "#00F", .scaleX = 0.5f};
    level.mask = "#0008";
    level.AddArchetype({.name = "Mover", .updateSequential = "If(GreaterOr(Get(1001, 0), 1), Set(1005, 5, 0), 0)"});
    level.AddEntity("Mover");
    Start();
    app.device.RunFrame();
    constexpr float Half = 119 / 255.0f;
    EXPECT_EQ(At(0, 0.9f), (Color{Half, Half, Half}));
    EXPECT_EQ(At(0.6f, 0), (Color{0, 0, Half}));
    EXPECT_EQ(At(0.4f, 0.9f), (Color{Half, Half, Half}));
    AdvanceTo(1);
    EXPECT_EQ(At(0.4f, 0.9f), (Color{0, 0, Half})) << "its upper right corner has come down";
    EXPECT_EQ(At(-0.4f, 0.8f), (Color{Half, Half, Half}));
}

// The play area keeps clear of a notch on the left; the square picture in its middle is dark in the lower left quarter.
TEST_F(DrawingTest, TheBackgroundIsBlurredAndMaskedToTheScreensEdgeAsThePlayerHasChosen) {
    Display::SetInsets(20, 0, 0, 0);
    level.background = {.aspectRatio = 1, .fit = Core::BackgroundFit::Height, .color = "#00F", .scaleX = 1, .scaleY = 1};
    level.AddArchetype({.name = "Opener", .preprocess = "Execute(Set(1005, 0, 1), Set(1005, 2, 1))",
        .updateSequential = "Execute(Set(1005, 0, -1), Set(1005, 2, -1))"});
    Configurations::Background::Blur({}, "background", 0).Set(1);
    Configurations::Background::Mask({}, "background", {}).Set("#0008");
    for (bool isOpened : {false, true}) {  // by a script, when the level begins
        if (isOpened) level.AddEntity("Opener");
        LevelPlaySetup setup = level.Setup();
        auto picture = New<Draw::Texture>(16, 16);
        for (size_t i = 0; i < picture->Pixels().size(); ++i) {
            picture->Pixels()[i] = i % 4 == 3 || i / 4 % 16 >= 8 || i / 64 >= 8 ? 255 : 0;
        }
        setup.resources.backgroundImage = picture;
        Camera::CameraSystem::SetToAlternatingBackground();  // begins anew, as it does after a level
        Glow::GlowSystem::ClearRandom();
        app.device.RunFrame();
        Color menu = app.device.ColorAt({5, 5});
        Start(std::move(setup));
        app.device.RunFrame();
        EXPECT_EQ(app.device.ColorAt({5, 5}), (Color{0, 0, 119 / 255.0f}));
        float beside = app.device.ColorAt({150, 40}).r, below = app.device.ColorAt({110, 80}).r;
        EXPECT_EQ(app.device.ColorAt({80, 10}).r, 0);
        EXPECT_TRUE(beside > 0.02f && beside < 0.2f) << beside;
        EXPECT_NEAR(beside, below, 0.01f) << "equally far in all directions";
        play->Dispose();
        app.device.RunFrame();
        EXPECT_EQ(app.device.ColorAt({5, 5}), menu) << "the menus have their colours back";
    }
}

TEST_F(DrawingTest, AMarkBringsBackItsPicture) {
    level.AddSprite(Red);
    level.background = {.aspectRatio = 1, .fit = Core::BackgroundFit::Height, .color = "#00F", .scaleX = 1, .scaleY = 1};
    level.mask = "#0008";
    level.AddArchetype({.name = "Mover", .updateSequential = R"(Execute(Set(1003, 3, Get(1001, 0)), Set(1005, 5, Get(1001, 0)),
        Draw(0, 0, 0, 0, 0.5, Get(1001, 0), 0.5, Get(1001, 0), 0, 1, 1)))"});
    level.AddEntity("Mover");
    Start();
    AdvanceTo(0.25);
    play->Pause();
    play->Record();
    auto marked = app.device.TakePicture().pixels;
    play->Resume(app.device.Time());
    app.device.Advance(0.25);
    play->Pause();
    EXPECT_FALSE(app.device.TakePicture().pixels == marked);
    play->Replay();
    EXPECT_TRUE(app.device.TakePicture().pixels == marked);
}

TEST_F(DrawingTest, ParticlesFlyTheSameOnEitherProcessor) {
    using Effect = Core::ParticleData::Effect;
    using Particle = Effect::Group::Particle;
    auto always = [](float value) {
        Shared constant(Effect::Expression{.c = value});
        return Particle::Property{constant, constant};
    };
    constexpr Color Spark{0.6f, 0, 0};
    Particle::Property flight{Effect::Expression{.c = -0.75f}, Effect::Expression{.c = 0.75f}, Core::UI::Ease::InQuad};
    // The particle lives in the second quarter of the effect, and is turned by half a circle.
    Particle particle{0, "#FF0000", 0.25f, 0.25f, flight, always(0), always(0.25f), always(0.5f), always(3.14159265f),
        always(0.6f)};
    // The effect's quad is as wide as the given one, and twice as high.
    using Factors = Effect::Expression;
    Effect::EffectTransform higher{.x1 = Factors{.x1 = 1}, .y1 = Factors{.y1 = 2}, .x2 = Factors{.x2 = 1},
        .y2 = Factors{.y2 = 2}, .x3 = Factors{.x3 = 1}, .y3 = Factors{.y3 = 2}, .x4 = Factors{.x4 = 1}, .y4 = Factors{.y4 = 2}};
    level.effects = {Effect{"spark", higher, {Effect::Group{1, {particle}}}}};
    level.effectImports = {Core::EngineDataImportEntry{"spark", 3}};
    std::string spawn = "Set(2000, 0, SpawnParticleEffect(3, " + Quad(-1, -0.5f, 1, 0.5f) + ", 4, 1))";
    std::string move = "If(Equal(Get(1001, 0), 6), MoveParticleEffect(Get(2000, 0), " + Quad(-1, 0, 1, 0.5f) +
        "), If(Equal(Get(1001, 0), 10), DestroyParticleEffect(Get(2000, 0)), 0))";
    level.AddArchetype({.name = "Effect", .shouldSpawn = "GreaterOr(Get(1001, 0), 1)", .updateSequential = move.c_str()});
    level.AddArchetype({.name = "Spawner", .initialize = "0", .updateSequential = spawn.c_str(), .updateParallel = "Set(4004, 0, 1)"});
    level.AddEntity("Effect");
    level.AddEntity("Spawner");
    for (bool isGpu : {false, true}) {
        SCOPED_TRACE(isGpu);
        Settings::Graphics::GpuParticleSystem.Set(isGpu);
        Start();
        AdvanceTo(1.875);
        EXPECT_EQ(At(-0.75f, 0), Black);
        AdvanceTo(2.5);
        for (auto [x, y, color] : {std::tuple{-0.375f, 0.45f, Spark}, {-0.15f, 0.45f, Spark}, {-0.6f, -0.45f, Spark},
                 {-0.375f, 0.55f, Black}, {-0.05f, 0, Black}}) {
            EXPECT_EQ(At(x, y), color) << x << " " << y;
        }
        AdvanceTo(3.125);
        EXPECT_EQ(At(0.75f, 0), Black);
        AdvanceTo(6.5);
        EXPECT_EQ(At(-0.375f, 0.5f), Spark) << "it lives again after each loop, where it was moved";
        EXPECT_EQ(At(-0.375f, 0.2f), Black);
        play->Pause();
        play->Record();
        play->Resume(app.device.Time());
        app.device.Advance(4);
        EXPECT_EQ(At(-0.375f, 0.5f), Black) << "it was ended";
        play->Pause();
        play->Replay();
        app.device.RunFrame();
        EXPECT_EQ(At(-0.375f, 0.5f), Spark);
        play->Skip(6.5f);
        app.device.RunFrame();
        EXPECT_EQ(At(-0.375f, 0.5f), Black) << "nothing is found again after a jump";
        play->Replay();
        play->Runtime::Stop();
        play->Start(app.device.Time());
        AdvanceTo(2.5);
        EXPECT_EQ(At(-0.375f, 0.45f), Spark) << "a new start has only its own";
        play->Dispose();
    }
}

// Without a graphics card, such a frame would take minutes, and nobody could close the window. Only visible parts count.
TEST_F(DrawingTest, AFrameThatPaintsTheScreenHundredsOfTimesEndsThePlay) {
    using Effect = Core::ParticleData::Effect;
    using Corner = Effect::Expression;
    auto always = [](float value) { return Effect::Group::Particle::Property{Corner{.c = value}, Corner{.c = value}}; };
    Effect::EffectTransform same{.x1 = Corner{.x1 = 1}, .y1 = Corner{.y1 = 1}, .x2 = Corner{.x2 = 1}, .y2 = Corner{.y2 = 1},
        .x3 = Corner{.x3 = 1}, .y3 = Corner{.y3 = 1}, .x4 = Corner{.x4 = 1}, .y4 = Corner{.y4 = 1}};
    level.effects = {Effect{"flash", same, {Effect::Group{1, {Effect::Group::Particle{
        0, "#FFF", 0, 1, always(0), always(0), always(1), always(1), always(0), always(1)}}}}}};
    level.effectImports = {Core::EngineDataImportEntry{"flash", 0}};
    std::string screen = Quad(-2, -1, 2, 1), dot = Quad(-0.1f, -0.1f, 0.1f, 0.1f);
    std::string close = "Execute(Set(1003, 0, 20), Set(1003, 5, 20), ";  // twenty times as large
    for (auto& [script, goesOn] : {std::pair{"Draw(0, " + screen + ", 1, 1)", false}, {"Draw(0, " + dot + ", 1, 1)", true},
             {"Draw(0, " + Quad(-2, 1.1f, 2, 9) + ", 1, 1)", true}, {close + "Draw(0, " + dot + ", 1, 1))", false},
             {"SpawnParticleEffect(0, " + screen + ", 9, 0)", false}, {"SpawnParticleEffect(0, " + dot + ", 9, 0)", true}}) {
        SCOPED_TRACE(script);
        level.AddSprite(Red);
        level.AddArchetype({.name = "Painter", .updateSequential =
            ("If(Less(Get(1001, 0), 0.1), While(Less(IncrementPost(4000, 0), 600), " + script + "), 0)").c_str()});
        level.AddEntity("Painter");
        Start();
        app.device.Advance(0.5);
        EXPECT_EQ(play->IsPlaying(), goesOn);
        play->Dispose();
        level.archetypes.clear();
        level.entities.clear();
    }
}

TEST_F(DrawingTest, WhatIconsPaintOfAResultHasALimit) {
    level.AddSprite(Red);
    auto makeIcon = [](int sprites, float size) {
        return Core::EngineDataBucket{std::vector(sprites, Shared(Core::EngineDataBucket::Sprite{.w = size, .h = size}))};
    };
    LevelPlaySetup setup = level.Setup();
    Core::EnginePlayData engine = *setup.engine;
    engine.buckets = {makeIcon(50, 3), makeIcon(5000, 1e9f), makeIcon(1'000'000, 0)};
    setup.engine = engine;
    Start(std::move(setup));
    int quads[3];
    for (int i = 0; i < 3; ++i) {
        auto icon = New<Runtimes::BucketDisplay>(*play, i);
        icon->Transform({0.5f, 0.5f}, {0.5f, 0.5f}, {-20, -20}, {20, 20});
        icon->Render();
        Scene::Painter painter;
        painter.Collect(icon->GetObject());
        quads[i] = static_cast<int>(painter.Vertices().size() / 4);
        icon->Destroy();
    }
    EXPECT_EQ(quads[0], 50);
    EXPECT_EQ(quads[1], 34);
    EXPECT_LT(quads[2], 50'000);
}

TEST_F(DrawingTest, InstructionsAreInTheColorsOfTheTheme) {
    struct Tutorial : Runtimes::Runtime {
        Runtimes::Script::State script{Runtimes::Script::Mode::Tutorial, {}, ScriptText("0").Build()};
        Tutorial() { Add<Runtimes::PaintSystem>("", *this, script); }
    };
    auto tutorial = New<Tutorial>();
    tutorial->Start(app.device.Time());
    Camera::CameraSystem::SetTo(Red);
    // One arrow points up. The other is painted later, but lies deeper, and points to the left.
    const Runtimes::Icon& arrow = *Runtimes::Icon::Find("#ARROW");
    tutorial->script.commands.Add(Runtimes::Commands::PaintCommand(arrow, 0, 0, 2, 0, 2, 1));
    tutorial->script.commands.Add(Runtimes::Commands::PaintCommand(arrow, -0.8f, -0.5f, 2, 90, 1, 1));
    app.device.RunFrame();
    for (auto [x, y, color] : {std::tuple{0.0f, -0.3f, Theme::Text::Normal.Get()}, {-0.17f, -0.85f, Theme::Main::Surface.Get()},
             {0.9f, -0.5f, Theme::Text::Normal.Get()}, {0.6f, -0.1f, Red}, {0, 0.2f, Red}}) {
        EXPECT_EQ(At(x, y), color) << x << " " << y;
    }
    app.device.RunFrame();
    EXPECT_EQ(At(0, -0.3f), Red) << "they are painted anew in every frame";
    tutorial->Dispose();
}

TEST_F(DrawingTest, TheNumberOfWorkersChangesNothing) {
    level.AddSprite({1, 1, 0, 0.5f});
    level.AddSprite({0, 0.5f, 1, 0.5f});
    level.AddArchetype({.name = "Chance", .exports = {"x"}, .initialize = "Set(4000, 0, Random(-1, 1))",
        .touch = "Set(4000, 0, Add(Get(4000, 0), Multiply(0.1, Get(1002, 9))))", .updateParallel = R"(Execute(
        Set(4000, 1, Random(-1, 1)),
        Draw(RandomInteger(0, 2), Get(4000, 0), 0, 0, Get(4000, 1), 0.1, 0.1, 0.2, 0, 1, 0.5),
        ExportValue(0, Get(4000, 1)), Set(4005, 0, RandomInteger(0, 4)), Set(4005, 1, Get(4000, 1)),
        If(Less(Random(0, 1), 0.01), Spawn(1, 0), 0), Set(4004, 0, Less(Random(0, 1), 0.02))))"});
    level.AddArchetype({.name = "Spawned", .updateParallel = "Draw(0, Random(-1, 1), 0, 0, 1, 0.1, 0.1, 0.2, 0, 1, 0.1)"});
    for (int i = 0; i < 300; ++i) level.AddEntity("Chance");
    std::vector<std::pair<std::string, std::vector<uint8_t>>> outcomes;
    for (int workers : {1, 8}) {
        Jobs::SetWorkerCount(workers);
        Random::Seed(1);
        Start();
        app.device.Press({100, 100});
        app.device.Advance(0.25);
        app.device.Move({200, 100});
        app.device.Advance(0.25);
        app.device.Release();
        Core::ReplayData replay = play->CreateReplayData();
        replay.startTime = replay.saveTime = 0;
        EXPECT_GT(replay.inputs->time.Size(), 50);
        outcomes.emplace_back(Json::Serialize(replay), app.device.TakePicture().pixels);
        play->Dispose();
    }
    EXPECT_EQ(outcomes[0].first, outcomes[1].first);
    EXPECT_TRUE(outcomes[0].second == outcomes[1].second);
}
