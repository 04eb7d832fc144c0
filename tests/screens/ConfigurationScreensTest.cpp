// The screens on which players set up a level, an engine, a background or a replay, and what their runs make of it.
#include "Assets/Assets.h"
#include "Configurations/Configurations.h"
#include "Core/ReplayItem.h"
#include "Level/RunOffsets.h"
#include "Settings/Configurations.h"
#include "Settings/Settings.h"
#include "Systems/BackgroundSystem.h"
#include "Values/HtmlColor.h"
#include "files/DataFolder.h"
#include "files/Files.h"
#include "loop/Display.h"
#include "screens/DetailsFixture.h"
#include "support/Rows.h"
#include "support/SampleGame.h"

using namespace Vantrel;
using namespace Vantrel::Routes;
using Runtimes::Script::Block;

namespace {

// The elements of the display as the engine's configuration names them, and their rows in the same order.
constexpr const char* Elements[] = {
    "menu", "judgment", "combo", "primaryMetric", "secondaryMetric", "progress", "tutorialNavigation", "tutorialInstruction"};
constexpr const char* Styles[] = {"Menu Style", "Judgment Style", "Combo Style", "Primary Metric Style",
    "Secondary Metric Style", "Progress Style", "Tutorial Navigation Style", "Tutorial Instruction Style"};
constexpr const char* Offsets[] = {
    "Level Audio Offset", "Server Audio Offset", "Device Audio Offset", "Engine Input Offset", "Device Input Offset"};
float DefaultScale(int element) { return 0.6f + 0.05f * static_cast<float>(element); }

class ConfigurationScreensTest : public DetailsFixture {
protected:
    SampleGame game;
    Shared<Core::LevelItem> level =
        Wait(source->GetDetails({ItemType::Level, game.Levels()[0]->name, ""}, {}))->item.As<Core::LevelItem>();

    ConfigurationScreensTest() : DetailsFixture(MakeContent()) {
        Display::SetSize(800, 20000);  // so high that all rows are on the screen, open or not
    }
    ~ConfigurationScreensTest() override { router->RemoveAll(); }

    // The sample games, with an engine that scales each element of the display differently.
    static Testing::Content MakeContent() {
        SampleGame game;
        auto content = Testing::Content::FromPackage(SampleGame::File());
        auto& stored = game.Levels()[0]->engine->configuration;
        auto configuration = Testing::Json::parse(Files::Gunzip(game.Read(stored)));
        for (int i = 0; i < static_cast<int>(std::size(Elements)); ++i) {
            configuration["ui"][std::string(Elements[i]) + "Visibility"]["scale"] = DefaultScale(i);
        }
        auto changed = content.AddResource(Files::Gzip(configuration.dump()));
        content.ForEach([&](Testing::Json& json) {
            for (auto& [member, value] : json.items()) {
                if (member == "configuration" && value.value("hash", "") == stored->hash.ToStd()) value = changed;
            }
        });
        return content;
    }

    // A replay of the level.
    Shared<Core::ReplayItem> MakeReplay(const std::string& configuration) {
        auto json = Testing::Content().MakeItem("replays", "mine");
        json["level"] = Testing::Json::parse(Json::SerializeToString(Shared<Core::IItem>(level)).ToStd());
        server.Serve("/mine", {200, Files::Gzip(configuration)});
        json["configuration"] = {{"url", "/mine"}};
        return Validator::Validate(Json::Deserialize<Core::ReplayItem>(json.dump()));
    }

    void Open(const Shared<Core::IItem>& item, const String& lastRow) {
        OpenItem(router->Activate(), source, item);
        Reopen(lastRow);
    }
    void Reopen(const String& lastRow) {
        device.WaitAndTap("Configuration");
        device.WaitFor(lastRow);
        device.Advance(1);
    }
    void Show(const Shared<Core::IItem>& item, const std::optional<RoomOptions>& room = {}) {
        router->Activate()->Push([=, this] { return ItemConfiguration(item, source, room); });
        device.WaitFor("Device Input Offset");
        device.Advance(1);
    }
    void Back() {
        device.PressKey(Loop::Key::Escape);
        device.Advance(1);
    }
    void Tap(const String& text) {
        device.TapOn(text);
        device.Advance(0.5);
    }
    std::string Shown(const std::string& row) { return ReadAfter(device, row); }  // the row's value

    // ---- Opens a row and changes its value. The rows below it must be closed ----

    void Choose(const String& row, const String& option) {
        Tap(row);
        Tap(option);
    }
    void ChooseItem(const String& row, const String& item) {
        Choose(row, "Select");
        device.WaitAndTap(item);
        device.WaitFor(row);
        device.Advance(1);
    }
    void Toggle(const String& row) {
        Tap(row);
        device.Tap(FindReset() - Vector2{100, 0});
    }
    void Step(const String& row, int count) {
        Tap(row);
        Vector2 right = device.Find(Assets::AngleRight.Get()).Place().Bounds().Center(), left{800 - FindReset().x, right.y};
        for (int i = 0; i < std::abs(count); ++i) device.Tap(count > 0 ? right : left);
    }
    void Reset(const String& row) {
        Tap(row);
        device.Tap(FindReset());
        Tap(row);
    }
    Vector2 FindReset() { return device.Find(Assets::Undo.Get()).Place().Bounds().Center(); }

    // Each value of a level's screen becomes one that no other row has.
    void ChangeEachRow() {
        for (const char* row : {"Skin", "Background", "SFX", "Particle"}) ChooseItem(row, "Pond");
        Step("Level Speed", 1);
        Step("Note Speed", 2);
        Step("Stage Size", -3);
        Toggle("Mirror Level");
        Toggle("Sounds of Notes");
        Step("BGM Volume", -4);
        Step("SFX Volume", -5);
        Choose("Auto Exit", "Pass");
        Choose("Primary Metric", "Accuracy Score");
        Choose("Secondary Metric", "Miss");
        Choose("Judgment Error Style", "+ / -");
        Choose("Judgment Error Placement", "Bottom");
        Step("Minimum Judgment Error", 6);
        for (int i = 0; i < static_cast<int>(std::size(Styles)); ++i) {
            Choose(Styles[i], "Visibility");
            Step("Scale", i + 1);
            Back();
            if (i != 1 && i != 2) continue;  // only these two move
            Tap("Animation");
            Choose("Scale", "Tween");
            Step("Duration", i);
            Back();
            Back();
        }
        int milliseconds = 0;
        for (const char* offset : Offsets) Step(offset, ++milliseconds);
    }

    // ---- What a run has got of these changes ----

    template <class Run> Run& WaitForRun() {
        device.WaitUntil([&] { return Runtimes::Runtime::Playing() && !router->IsInTransition(); });
        return dynamic_cast<Run&>(*Runtimes::Runtime::Playing());
    }
    // For the elements that this kind of run has.
    void ExpectScales(Runtimes::Script::State& script, std::initializer_list<const char*> elements) {
        const float* scale = script[Block::InterfaceConfiguration].data();
        for (std::string_view element : elements) {
            auto index = static_cast<int>(std::ranges::find(Elements, element) - Elements);
            EXPECT_NEAR(*scale, DefaultScale(index) + 0.05f * static_cast<float>(index + 1), 1e-5) << element;
            scale += 2;  // there is an opacity after each scale
        }
    }
};

}  // namespace

TEST_F(ConfigurationScreensTest, WhatIsChangedForALevelIsKeptAndReachesItsRuns) {
    Open(level, "Device Input Offset");
    ChangeEachRow();
    Back();
    Reopen("Device Input Offset");
    for (auto& [row, value] : std::initializer_list<std::pair<const char*, const char*>>{
             {"Skin", "Pond"}, {"Background", "Pond"}, {"SFX", "Pond"}, {"Particle", "Pond"}, {"Level Speed", "1.05"},
             {"Note Speed", "7.0"}, {"Stage Size", "0.85"}, {"Mirror Level", "ON"}, {"Sounds of Notes", "OFF"},
             {"Note Effect", "ON"}, {"BGM Volume", "80%"}, {"SFX Volume", "75%"}, {"Auto Exit", "Pass"},
             {"Primary Metric", "Accuracy Score"}, {"Secondary Metric", "Miss"}, {"Judgment Error Style", "+ / -"},
             {"Judgment Error Placement", "Bottom"}, {"Minimum Judgment Error", "26ms"}, {"Level Audio Offset", "1ms"},
             {"Server Audio Offset", "2ms"}, {"Device Audio Offset", "3ms"}, {"Engine Input Offset", "4ms"},
             {"Device Input Offset", "5ms"},
         }) {
        EXPECT_EQ(Shown(row), value) << row;
    }
    Back();

    Display::SetSize(1422, 800);
    server.TakeLines();
    device.WaitAndTap("Tutorial");
    auto& tutorial = WaitForRun<Runtimes::Engine::Tutorial::EngineTutorialRuntime>();
    auto& pond = *game.Levels()[2]->engine;
    auto requests = server.TakeLines();
    for (auto& file : {pond.skin->texture, pond.effect->audio, pond.particle->texture}) {
        EXPECT_THAT(requests, testing::Contains("GET " + file->url.ToStd()));
    }
    EXPECT_EQ(tutorial.Setup().resources.background->title, level->engine->background->title) << "the level has its own";
    ExpectScales(tutorial.Script(), {"menu", "tutorialNavigation", "tutorialInstruction"});
    device.Advance(1);
    device.TapOn(Assets::XMark.Get());
    device.WaitAndTap("Preview");
    auto& preview = WaitForRun<Runtimes::Level::Preview::LevelPreviewRuntime>();
    ExpectScales(preview.Script(), {"menu", "progress"});
    device.Advance(1);
    device.TapOn(Assets::XMark.Get());
    for (const char* button : {"Play", "Cancel", "Cancel"}) device.WaitAndTap(button);  // no tutorial, no configuration
    auto& play = WaitForRun<Runtimes::Level::Play::LevelPlayRuntime>();
    EXPECT_EQ(play.Setup().resources.background->name, pond.background->name);
    ExpectScales(play.Context().script, {"menu", "judgment", "combo", "primaryMetric", "secondaryMetric"});
    auto options = play.Context().script[Block::Option];
    options.resize(6);  // those whose rows are known here
    EXPECT_THAT(options, testing::Pointwise(testing::FloatEq(), {1.05f, 7.0f, 0.85f, 1.0f, 0.0f, 1.0f}));

    Runtimes::Level::RunOffsets offset(*level, source), ofOtherLevel(*game.Levels()[1], source);
    EXPECT_FLOAT_EQ(offset.bgm, 0.003f);
    EXPECT_FLOAT_EQ(ofOtherLevel.bgm, 0.002f);
    EXPECT_FLOAT_EQ(offset.sound, 0.003f);
    EXPECT_FLOAT_EQ(offset.input, 0.009f);
    EXPECT_FLOAT_EQ(Settings::Audio::BgmVolume.Get(), 0.8f);
    EXPECT_FLOAT_EQ(Settings::Audio::SfxVolume.Get(), 0.75f);
    EXPECT_EQ(Settings::Gameplay::AutoExit.Get(), Core::AutoExit::Pass);
    namespace Chosen = Configurations::Engine::UI;
    using namespace Core::UI;
    const String scope = "vantrel-road", engine = level->engine->name;
    EXPECT_EQ(Chosen::PrimaryMetric(scope, engine, {}).Get(), Metric::Accuracy);
    EXPECT_EQ(Chosen::SecondaryMetric(scope, engine, {}).Get(), Metric::Miss);
    EXPECT_FLOAT_EQ(Chosen::JudgmentAnimation(scope, engine, {}).Get().scale->duration, 0.15f);
    EXPECT_FLOAT_EQ(Chosen::ComboAnimation(scope, engine, {}).Get().scale->duration, 0.2f);
}

TEST_F(ConfigurationScreensTest, EachResetButtonBringsBackWhatTheLevelCameWith) {
    Open(level, "Device Input Offset");
    const auto before = device.Texts();
    EXPECT_THAT(before, testing::IsSupersetOf<String>({"1.00", "6.0", "Arcade Score", "Life", "Late / Early", "Top", "20ms"}));
    ChangeEachRow();
    Back();
    Reopen("Device Input Offset");
    for (const char* row : {"Skin", "Background", "SFX", "Particle", "Level Speed", "Note Speed", "Stage Size", "Mirror Level",
             "Sounds of Notes", "BGM Volume", "SFX Volume", "Auto Exit", "Primary Metric", "Secondary Metric",
             "Judgment Error Style", "Judgment Error Placement", "Minimum Judgment Error"}) Reset(row);
    for (const char* row : Styles) Reset(row);
    for (const char* row : Offsets) Reset(row);
    Back();
    Reopen("Device Input Offset");
    EXPECT_EQ(device.Texts(), before);
    Files::FinishWrites();
    for (auto& entry : std::filesystem::recursive_directory_iterator(Files::DataFolder::Path("Configurations"))) {
        EXPECT_TRUE(entry.is_directory()) << entry.path();
    }
}

TEST_F(ConfigurationScreensTest, AnEngineHasWhatItsLevelsShare) {
    Open(level->engine, "Device Input Offset");
    for (const char* row : {"Level Speed", "BGM Volume", "Auto Exit", "Level Audio Offset", "Server Audio Offset"}) {
        EXPECT_FALSE(device.Shows(row)) << row;
    }
    ChooseItem("Skin", "Pond");
    ChooseItem("Background", "Pond");
    Step("Note Speed", 3);
    Choose("Primary Metric", "Miss");
    auto expectCalibration = [&](const char* row, const char* screen) {
        Tap(row);
        device.Tap(FindReset() - Vector2{80, 0});
        device.WaitFor(screen);
        device.Advance(1);
        Back();
    };
    expectCalibration("Device Audio Offset", "Calibrate Audio");
    Step("Engine Input Offset", 4);
    expectCalibration("Device Input Offset", "Calibrate Input");
    router->RemoveAll();
    device.Advance(1);
    Open(level, "Device Input Offset");
    EXPECT_EQ(Shown("Skin"), "Pond");
    EXPECT_EQ(Shown("Background"), "Paper Lanterns") << "which is the level's own";
    EXPECT_EQ(Shown("Note Speed"), "7.5");
    EXPECT_EQ(Shown("Primary Metric"), "Miss");
    EXPECT_EQ(Shown("Engine Input Offset"), "4ms");
}

TEST_F(ConfigurationScreensTest, ABackgroundIsBlurredAndMaskedAsThePlayerLikes) {
    auto background = level->useBackground->item.As<Core::BackgroundItem>();
    auto configuration = game.Read<Core::BackgroundConfiguration>(background->configuration);
    Open(background, "Mask");
    String blur = Shown("Blur");
    Step("Blur", 3);
    Tap("Mask");
    Tap(configuration->mask);
    device.PressKey(Loop::Key::A, true);
    device.Type("#11223344");
    device.PressKey(Loop::Key::Escape);  // leaves the text field, then the screen
    Back();
    Reopen("Mask");
    Runtimes::ChosenBackground chosen(*background, *configuration);
    EXPECT_FLOAT_EQ(chosen.blur, configuration->blur + 0.15f);
    EXPECT_EQ(chosen.mask, HtmlColor::FromOrDefault("#11223344"));
    Reset("Blur");
    Reset("Mask");
    EXPECT_EQ(Shown("Blur"), blur);
    EXPECT_TRUE(device.Shows(configuration->mask));
}

TEST_F(ConfigurationScreensTest, AReplayIsWatchedAsItWasPlayedOrAsTheViewerLikes) {
    auto replay = MakeReplay(R"({"options":[1.5,9],"optionNames":["#SPEED","#NOTE_SPEED"]})");
    Show(replay);
    EXPECT_EQ(Shown("Level Speed"), "1.50");
    EXPECT_EQ(Shown("Note Speed"), "9.0");
    Toggle("Show Replay Touches");
    EXPECT_EQ(Settings::Gameplay::ShowReplayTouches.Get(), false);
    Toggle("Overwrite Replay Options");
    EXPECT_EQ(Shown("Level Speed"), "1.50");
    EXPECT_EQ(Shown("Note Speed"), "6.0");
}

TEST_F(ConfigurationScreensTest, InARoomAllPlayWithTheSameStandardOptions) {
    Show(level, RoomOptions{{0, 1.5f}});
    Step("Level Speed", 1);
    Step("Note Speed", 1);
    EXPECT_EQ(Shown("Level Speed"), "1.50") << "which is for the lead to change";
    EXPECT_EQ(Shown("Note Speed"), "6.5");
}
