#include <gmock/gmock.h>

#include "Assets/Assets.h"
#include "Level/Preview/PreviewDisplay.h"
#include "Settings/Configurations.h"
#include "Settings/Settings.h"
#include "Theme/ThemeSystem.h"
#include "loop/Display.h"
#include "loop/FrameLoop.h"
#include "runtimes/Level/SmallLevel.h"
#include "support/Errors.h"
#include "support/SampleGame.h"
#include "support/StartedApp.h"

namespace Vantrel::Tests {
namespace {

using namespace Runtimes::Level::Preview;

struct LevelPreviewTest : testing::Test {
    StartedApp app;
    Device& device = app.device;
    SmallLevel level;
    Core::EnginePreviewData engine;
    Handle<LevelPreviewRuntime> preview;
    int exits = 0;

    void SetArchetype(const char* name, const char* preprocess, const char* render) {
        auto callback = [&](const char* text) -> Core::EngineCallback {
            if (!text) return nullptr;
            return Core::EngineDataCallback{level.script.Add(text)};
        };
        engine.archetypes = {Core::EnginePreviewData::Archetype{
            name, callback(preprocess), callback(render), std::vector<Shared<Core::EngineDataImport>>()}};
        level.AddEntity(name);
    }
    Handle<LevelPreviewRuntime> Make() {
        auto setup = level.Setup();
        engine.skin = setup.engine->skin;
        engine.nodes = level.Nodes();
        auto made = New<LevelPreviewRuntime>(LevelPreviewSetup{setup.level, engine, std::move(setup.resources)});
        made->screens = New<PreviewDisplay>(*made);
        made->Prepare();
        return made;
    }
    void Start(Handle<LevelPreviewRuntime> made) {
        preview = std::move(made);
        preview->Start([this] { ++exits; });
        device.Advance(0.1);
    }
    float Position() { return preview->Canvas().position.Value(); }
    ~LevelPreviewTest() override {
        if (preview) preview->Dispose();
    }
};

}  // namespace

TEST(SegmentIndexTest, FindsWhatIsInSight) {
    PreviewCanvas canvas(1, 6, 1.5f);
    ASSERT_EQ(canvas.screens, 3);
    constexpr float None = std::numeric_limits<float>::quiet_NaN(), Far = 1e30f;
    std::vector<SegmentIndex::Stretch> things;
    for (int k = 0; k < 12; ++k) things.push_back({canvas.Along({0, 1 - 0.5f * k}), canvas.Along({0, 0.9f - 0.5f * k})});
    SegmentIndex index(canvas.screens, things);
    auto count = [&](float position) {
        canvas.position.Set(position);
        return index.Find(canvas.Visible()).size();
    };
    EXPECT_EQ(count(0), 4u);
    EXPECT_EQ(count(0.5f), 4u);
    EXPECT_EQ(count(0.51f), 5u);
    EXPECT_EQ(count(-1), 0u);

    // Whatever values scripts set, each segment is found once. Without a canvas, there are none.
    things = {{-Far, Far}, {-1, 0.3f}, {0.1f, 0.5f}, {None, 1}, {7, 8}, {0, Runtimes::Runtime::Never}};
    EXPECT_THAT(SegmentIndex(3, things).Find({0, 8}), testing::ElementsAre(0, 1, 2));
    EXPECT_THAT(SegmentIndex(0, things).Find({0, 8}), testing::IsEmpty());
    EXPECT_EQ(PreviewCanvas(0, None, 1).screens, 0);
    EXPECT_LT(PreviewCanvas(0, Far, 1).screens, 1e5f);
}

// A red square near the beginning of the first screen, and a green one near the end of the second.
TEST_F(LevelPreviewTest, ThePictureGoesOnInEachDirection) {
    level.AddSprite({1, 0, 0, 1});
    level.AddSprite({0, 1, 0, 1});
    struct Case {
        float code;
        Vector2 way;
    };
    for (auto [code, way] : {Case{0, {1, 0}}, {1, {0, -1}}, {2, {-1, 0}}, {3, {0, 1}}, {7, {1, 0}}}) {
        SCOPED_TRACE(code);
        level.entities.clear();
        float aspect = 1422 / 800.0f, length = way.x != 0 ? aspect : 1;
        auto draw = [&](int sprite, float along) {
            Vector2 middle = way * (along * length);
            return Format("Draw({0}, {1}, {2}, {1}, {4}, {3}, {4}, {3}, {2}, 0, 1)", sprite, middle.x - 0.2f, middle.y - 0.2f,
                middle.x + 0.2f, middle.y + 0.2f).ToStd();
        };
        // The play area keeps its shape, whatever scripts write into its block. The transform changes nothing: everything is
        // drawn twice as large at twice the distance.
        std::string preprocess = Format("Execute(Set(1001, 0, {0}), Set(1001, 1, {1}), Set(1000, 1, 9), "
            "Set(1002, 0, 2), Set(1002, 5, 2), Set(1002, 15, 2))", code, length * 4).ToStd();
        std::string render = "Execute(" + draw(0, -0.75f) + ", " + draw(1, 2.75f) + ")";
        SetArchetype("Note", preprocess.c_str(), render.c_str());
        Start(Make());
        auto seen = [&](float along) {
            return device.ColorAt(Vector2{711, 400} + way * (along * length * 400));
        };
        EXPECT_EQ(seen(-0.75f), (Color{1, 0, 0, 1}));
        EXPECT_EQ(seen(0.75f), (Color{0, 0, 0, 1}));
        Vector2 middle{711, 400}, pull = way * (way.x != 0 ? 600 : 350);
        for (int i = 0; i < 4; ++i) device.Drag(middle + pull, middle - pull);
        device.Advance(3);
        EXPECT_FLOAT_EQ(Position(), 1);
        EXPECT_EQ(seen(0.75f), (Color{0, 1, 0, 1}));
        static_cast<PreviewDisplay&>(*preview->screens).ScrollTo(0.25f);
        device.Advance(1);
        EXPECT_NEAR(Position(), 0.25f, 0.01f);
        preview->Dispose();
    }
}

TEST_F(LevelPreviewTest, ScriptsMayAskForAnything) {
    level.AddSprite({1, 0, 0, 1});
    SetArchetype("Huge", "Execute(Set(1001, 0, 1), Set(1001, 1, 1e30))", R"(Execute(
        Draw(0, -1e30, -1e30, -1e30, 1e30, 1e30, 1e30, 1e30, -1e30, 0, 1),
        Print(1e30, 10, 0, 0, 0, 0.5, 0.5, 1e30, 1e30, 0, 0, 1, 0, 1),
        Print(Divide(0, 0), 0, 0, Divide(0, 0), 0, 0, 0, 1, 1, 0, 0, 1, 0, 0)))");
    Start(Make());
    device.Drag({700, 100}, {700, 700});
    device.Advance(1);
    preview->Dispose();
    for (int length : {-1, std::numeric_limits<int>::max()}) {
        engine.entityDataLength = length;
        EXPECT_NE(ErrorOf([&] { Make(); }), "");
    }
    EXPECT_TRUE(Display::IsRotationAllowed() && !Display::IsKeptAwake()) << "what has failed gives everything back";
    engine.entityDataLength = 1;
    Start(Make());
}

TEST_F(LevelPreviewTest, APictureWithTooMuchInOnePlaceEndsWhenItIsReached) {
    level.AddSprite({1, 0, 0, 1});
    SetArchetype("Pile", "Set(1001, 1, 30)", R"(Execute(Set(10000, 0, 0), While(Less(IncrementPost(10000, 0), 600),
        Draw(0, 9, -1, 9, 1, 13, 1, 13, -1, 0, 1))))");
    Start(Make());
    EXPECT_TRUE(preview->IsPlaying());
    static_cast<PreviewDisplay&>(*preview->screens).ScrollTo(0.4f);
    device.Advance(1);
    EXPECT_FALSE(preview->IsPlaying());
}

TEST_F(LevelPreviewTest, TheWheelMovesItWhereverItRuns) {
    for (const char* way : {"Set(1001, 0, 0)", "Set(1001, 0, 1)"}) {
        level.entities.clear();
        SetArchetype("Line", Format("Execute(Set(1001, 1, 100), {0})", way).ToStd().c_str(), nullptr);
        Start(Make());
        for (int i = 0; i < 5; ++i) {
            Loop::Push({device.Time(), Loop::WheelEvent{{700, 400}, {0, -1}}});
            device.Advance(0.1);
        }
        EXPECT_GT(Position(), 0.1f) << way;
        preview->Dispose();
    }
}

TEST_F(LevelPreviewTest, NumbersComeAndGoWithThePicture) {
    SetArchetype("Line", "Set(1001, 1, 100)", R"(Execute(Set(10000, 0, 0), While(Less(Get(10000, 0), 4000),
        Execute(Print(Get(10000, 0), 21, 1, Divide(Get(10000, 0), 40), 0, 0.5, 0.5, 0.02, 0.1, 0, 0, 1, 0, 0),
            Set(10000, 0, Add(Get(10000, 0), 1))))))");
    Start(Make());
    auto numbers = [&] {
        return std::ranges::count_if(device.Texts(), [](const String& text) { return text.ToStd().ends_with(".0x"); });
    };
    EXPECT_THAT(device.Texts(), testing::Contains("3.0x"));
    EXPECT_EQ(numbers(), 50);
    int objects[2];
    for (int& count : objects) {
        for (int i = 0; i < 4; ++i) device.Drag({1300, 400}, {100, 400});
        device.Advance(3);
        EXPECT_THAT(numbers(), testing::AllOf(testing::Gt(30), testing::Le(50)));
        count = Scene::Object::Live();
    }
    EXPECT_EQ(objects[0], objects[1]);
    EXPECT_THAT(device.Texts(), testing::Not(testing::Contains("3.0x")));
}

// Each number has a box of its own, 0.8 wide and 0.2 high.
TEST_F(LevelPreviewTest, NumbersLookAsScriptsAsk) {
    level.mask = "#303";
    // The player's options change the picture, but their speed changes no time in it.
    level.options = {Core::EngineConfiguration::SliderOption({.name = "#SPEED", .def = 2}),
        Core::EngineConfiguration::SliderOption({.name = "Beat", .def = 1})};
    Configurations::Engine::Option({}, level.Item(), "Beat", 1.0f).Set(3.25f);
    level.AddEntity("#BPM_CHANGE", {{"#BEAT", 0.0f}, {"#BPM", 60.0f}});
    SetArchetype("Line", "Set(1001, 1, 3)", R"(Execute(
        Print(0.5, 1, 0, -1, 0.5, 0.5, 0.5, 0.8, 0.2, 0, 1, 1, -1, 0),
        Print(125.5, 10, 1, 0, 0.5, 0.5, 0.5, 0.8, 0.2, 0, 2, 1, 1, 0),
        Print(1.25, 21, 2, 1, 0.5, 0.5, 0.5, 0.8, 0.2, 0, 3, 0.5, 0, 0),
        Print(BeatToTime(Get(2001, 1)), 0, 9, 0, -0.4, 0.5, 0.5, 0.8, 0.2, 90, 4, 1, 0, 1)))");
    Start(Make());
    EXPECT_THAT(device.Texts(), testing::IsSupersetOf({String("50%"), String("2:05.5"), String("1.25x"), String("3.25")}));
    Draw::Picture picture = device.TakePicture();
    // Whether the colour is somewhere in a square around this place, in the units of the scripts.
    auto shows = [&](Vector2 place, Color color) {
        Vector2 corner = Vector2{711, 400} + (place - Vector2{0.09f, 0.09f}) * 400;
        for (int i = 0; i < 72 * 72; ++i) {
            int x = static_cast<int>(corner.x) + i % 72, y = static_cast<int>(corner.y) + i / 72;
            const uint8_t* pixel = &picture.pixels[(y * picture.width + x) * 4];
            auto isNear = [](uint8_t seen, float wanted) { return std::abs(seen - wanted * 255) < 3; };
            if (isNear(pixel[0], color.r) && isNear(pixel[1], color.g) && isNear(pixel[2], color.b)) return true;
        }
        return false;
    };
    constexpr Color Red{1, 0.25f, 0.25f}, Green{0.25f, 1, 0.25f}, Yellow{1, 1, 0.25f}, Behind{0.2f, 0, 0.2f},
        Blue{0.25f, 0.25f, 1}, PaleBlue{0.225f, 0.125f, 0.6f};
    Color surface = Theme::Main::Surface.Value();
    struct Case {
        Vector2 place;
        Color color;
        bool isThere;
    };
    for (auto [place, color, isThere] : {Case{{-1.3f, 0.5f}, Red, true}, {{-0.7f, 0.5f}, Red, false},
             {{0.3f, 0.5f}, Green, true}, {{-0.3f, 0.5f}, Green, false}, {{-0.3f, 0.5f}, Behind, true},
             {{1, 0.5f}, PaleBlue, true}, {{1, 0.5f}, Blue, false}, {{0, -0.4f}, Yellow, true}, {{0, -0.7f}, surface, true},
             {{0.3f, -0.4f}, surface, false}}) {
        EXPECT_EQ(shows(place, color), isThere) << place.x << " " << place.y;
    }
}

TEST_F(LevelPreviewTest, TheSampleIsScrolledByItsBarAndLeft) {
    SampleGame game;
    Start(game.MakePreview(game.Levels()[0]));
    EXPECT_EQ(Position(), 0);
    EXPECT_LT(device.Find("0:05").Place().Bounds().Max().x, 711) << "on the other side is the button that leads out";
    const auto& layout = preview->Script()[Block::Interface];
    float aspect = preview->PlayArea().width / 800;  // the bar begins in the corner
    Vector2 bar{(layout[9] + layout[13] * 0.5f + aspect) * 400, (layout[10] - layout[14] * 0.5f + 1) * 400};
    device.Tap(bar);
    device.Advance(0.5);
    EXPECT_EQ(Position(), 0) << "it only shows itself";
    device.Tap(bar);
    device.Advance(1);
    float rest = preview->Canvas().screens - 1;
    EXPECT_NEAR(Position(), rest / 2, rest * 0.01f);
    device.Advance(4);
    Loop::Push({device.Time(), Loop::WheelEvent{{700, 400}, {0, -1}}});
    device.Advance(0.1);
    device.Tap(bar - Vector2{layout[13] * 100, 0});
    device.Advance(1);
    EXPECT_NEAR(Position(), rest / 4, rest * 0.01f) << "it also shows itself while the picture moves";
    device.TapOn(Assets::XMark.Get());
    EXPECT_EQ(exits, 1);
}

TEST_F(LevelPreviewTest, DevelopersLookIntoIt) {
    Settings::Developer::DebugMode.Set(true);
    SetArchetype("Note", R"(Execute(Set(1003, 2, 0.5), Set(1003, 3, 0.5), Set(1003, 5, 0.2), Set(1003, 7, 1),
        Set(4001, 0, 7.5)))", "DebugLog(3)");
    Start(Make());
    EXPECT_EQ(preview->Debug().Logs()[0].text, "0:Note.Render");
    auto tables = preview->Debug().CreatePerformanceData();
    EXPECT_THAT(tables[0]->names.Items(), testing::ElementsAre("Preparation.EarlyPreparation", "Preparation.Preprocess",
        "Preparation.LatePreparation", "Preparation.Render", "Background", "Canvas"));
    EXPECT_THAT(tables[1]->names.Items(), testing::ElementsAre("t", "Background", "Canvas.Render", "Canvas.Print"));
    device.TapOn(Assets::Menu.Get());
    device.Advance(1);
    device.Tap({1200, device.Find("Entities").Place().Bounds().Center().y});
    device.Advance(1);
    device.Tap({1200, device.Find("0:Note").Place().Bounds().Center().y});
    device.Advance(1);
    device.Tap({1200, device.Find("Entity Shared Memory").Place().Bounds().Center().y});
    device.Advance(1);
    EXPECT_THAT(device.Texts(), testing::Contains("7.5"));
}

}  // namespace Vantrel::Tests
