#include <gtest/gtest.h>

#include "Assets/Assets.h"
#include "Routing/MainRouter.h"
#include "Settings/Settings.h"
#include "Settings/SettingsSystem.h"
#include "files/DataFolder.h"
#include "files/Files.h"
#include "support/StartedApp.h"

using namespace Vantrel;

namespace {

struct SettingsPageTest : testing::Test {
    // So high that all rows are on the screen, open or not.
    StartedApp app{800, 40000};
    Device& device = app.device;
    Handle<Routing::Router> router = New<Routing::MainRouter>();

    SettingsPageTest() { Settings::SettingsSystem::RemoveTip("Settings"); }
    ~SettingsPageTest() override {
        router->RemoveAll();
        device.Advance(1);
    }
    void Open() {
        router->Activate()->Push(Routing::GetScreens().settings);
        device.WaitFor("Diagnostic Logs");
        device.Advance(1);
    }
    void Tap(const String& text) {
        device.TapOn(text);
        device.Advance(0.5);
    }
    void WaitAndTap(const String& text) {
        device.WaitAndTap(text);
        device.Advance(0.5);
    }
    std::vector<Vector2> FindAll(const Handle<Draw::Texture>& picture) {
        std::vector<Vector2> places;
        Scene::Object::Find("Canvas")->ForEach<Scene::RawImage>([&](Scene::RawImage& image) {
            if (image.texture == picture) places.push_back(image.GetObject().Place().Bounds().Center());
        });
        return places;
    }
    // From the last to the first, since a row that opens moves those below it.
    void TapAll(const Handle<Draw::Texture>& picture) {
        for (Vector2 place : FindAll(picture) | std::views::reverse) device.Tap(place);
        device.Advance(0.5);
    }
};

template <class... Settings> void SetEach(auto value, Settings&... settings) { (settings.Set(value), ...); }
template <class... Settings> void Flip(Settings&... settings) { (settings.Set(!settings.Get()), ...); }

// Changes all settings except the scale, which would move the buttons away from the finger.
void ChangeAll() {
    using namespace Settings;
    namespace UI = Settings::UI;
    Flip(Graphics::AntiAliasing, Graphics::GpuParticleSystem, Audio::AlwaysDecodeLevelBgm, Gameplay::MultiplayerPreload,
        Gameplay::AutoSubmitReplay, Gameplay::AutoDeleteSubmittedReplay, Gameplay::ShowReplayTouches, Gameplay::OverwriteReplayOptions,
        Gameplay::TouchAbnormalityDetection, UI::ThinJudgmentComboOutline, UI::BoldComboNumber, UI::ShowZeroCombo, UI::MetricAnimation,
        Cache::AlwaysRevalidate, Developer::ShowFps, Developer::ShowTouches, Developer::DebugMode, Developer::RecordPerformanceData);
    SetEach(0.75f, Graphics::RenderScale, Audio::BgmVolume, Audio::SfxVolume, Audio::UIBgmVolume, Audio::UISfxVolume);
    SetEach(30.0f, Graphics::TargetFps, Offsets::DeviceAudioOffset, Offsets::DeviceInputOffset);
    SetEach("{Time}", Gameplay::ReplayTitleTemplate, Gameplay::ReplaySubtitleTemplate, Gameplay::ReplayDescriptionTemplate);
    SetEach(Core::UI::Visibility{2, 1}, UI::TouchVisibility, Developer::FpsVisibility, Developer::DebugLogVisibility);
    Gameplay::UnpauseDelay.Set(2);
    Repository::AutoCleanSize.Set(100);
    Graphics::RenderMode.Set(RenderMode::Standard);
    Audio::LevelBgmQuality.Set(LevelBgmQuality::Low);
    Audio::PreviewBgmQuality.Set(PreviewBgmQuality::Low);
    Gameplay::AutoExit.Set(Core::AutoExit::Pass);
    Graphics::IgnoreNotch.Set({{true, true}});
    Audio::PreviewBgm.Set({{true, false, true, true}});
    for (auto* colors : {&UI::PerfectJudgmentColors, &UI::GreatJudgmentColors, &UI::GoodJudgmentColors, &UI::MissJudgmentColors,
             &UI::PositiveJudgmentErrorColors, &UI::NegativeJudgmentErrorColors, &UI::AllPerfectComboColors,
             &UI::FullComboComboColors, &UI::PassComboColors, &UI::FailComboColors}) {
        SetEach("#123456", colors->foreground, colors->background);
    }
}

TEST_F(SettingsPageTest, EachFieldGivesItsSettingBack) {
    auto isStored = [](const char* kind) { return Files::Exists(Files::DataFolder::Path("Settings", kind)); };
    const char* kinds[] = {"Bools", "Ints", "Floats", "Strings", "MultiValues", "Visibilities"};
    ChangeAll();
    for (const char* kind : kinds) device.WaitUntil([&] { return isStored(kind); });
    Open();
    EXPECT_TRUE(device.Shows("30")) << "a frame rate that this display does not offer";
    TapAll(Assets::AngleDown);
    TapAll(Assets::Undo);
    for (const char* kind : kinds) device.WaitUntil([&] { return !isStored(kind); });
    EXPECT_FALSE(Settings::Developer::RecordPerformanceData.Get());
}

TEST_F(SettingsPageTest, OffsetsFollowTheDevice) {
    Settings::Offsets::DeviceAudioOffset.Set(35);
    Settings::Offsets::DeviceInputOffset.Set(-20);
    Open();
    Tap("Device");
    Tap("Device 2");
    EXPECT_EQ(Settings::Offsets::DeviceAudioOffset.Get(), 0);
    EXPECT_EQ(Settings::Offsets::DeviceInputOffset.Get(), 0);
    Tap("Device 1");
    device.Find("35ms");
    device.Find("-20ms");
}

TEST_F(SettingsPageTest, SamplesOfColorsHaveTheChosenOutline) {
    Open();
    Tap("Good Judgment Colors");
    Tap("Colors");
    device.Find(Assets::JudgmentBackgroundNormal);
    Settings::UI::ThinJudgmentComboOutline.Set(true);
    device.Find(Assets::JudgmentBackgroundThin);
}

TEST_F(SettingsPageTest, TheFallbackLanguageIsOnlyRemembered) {
    app.hosts.server.Serve("/list.json", {200, R"([{"name":"de","title":"Deutsch"}])"});
    Open();
    Tap("Fallback Language");
    Tap("Select");
    WaitAndTap("Deutsch");
    device.WaitFor("Diagnostic Logs");
    EXPECT_EQ(Settings::UI::FallbackLocalization.Get().name, "de");
    EXPECT_EQ(Settings::UI::Localization.Get().name, "en");
    device.Find("Deutsch");
}

}  // namespace
