#include "Settings/Settings.h"

#include <gtest/gtest.h>

#include "Animation/AnimationSystem.h"
#include "I18n/Common.h"
#include "Internationalization/TextKeys.h"
#include "Settings/SettingsSystem.h"
#include "Theme/ContentSystem.h"
#include "Theme/ThemeSystem.h"
#include "Values/HtmlColor.h"
#include "files/Files.h"
#include "loop/Display.h"
#include "support/MakersHosts.h"

using namespace Vantrel;
using namespace Vantrel::Settings;

namespace {

class SettingsTest : public testing::Test {
protected:
    MakersHosts hosts;
    Ref<double> clock{0.0};

    void Start() {
        Animation::AnimationSystem::Initialize(clock);
        Content::ContentSystem::Initialize();
        SettingsSystem::Initialize();
        Theme::ThemeSystem::Initialize();
        SettingsSystem::LateInitialize();
    }
    void Restart() {
        Frame::CancelAll();
        Lifetime::EndApp();
        Start();
    }
    std::string Stored(const char* file) {
        Files::FinishWrites();
        std::string path = hosts.folder / "Settings/" + file;
        return Files::Exists(path) ? Files::Read(path) : "";
    }
};

}  // namespace

TEST_F(SettingsTest, WhatDiffersFromItsDefaultIsStored) {
    Start();
    EXPECT_FALSE(std::filesystem::exists(hosts.folder / "Settings"));
    Settings::Audio::BgmVolume.Set(0.5f);
    EXPECT_EQ(Stored("Floats"), R"({"value":[{"key":"BgmVolume","value":0.5}]})");
    Settings::Audio::BgmVolume.Set(1);
    EXPECT_EQ(Stored("Floats"), "");
    EXPECT_TRUE(std::filesystem::exists(hosts.folder / "Settings"));

    Settings::Audio::LevelBgmQuality.Set(LevelBgmQuality::Mid);
    Settings::Graphics::IgnoreNotch.Set({{true, true}});
    Settings::UI::FallbackLocalization.Set({"ja", "Japanese"});
    Settings::UI::TouchVisibility.Set({2, 0.5f});
    EXPECT_EQ(Stored("Strings"), R"({"value":[{"key":"LevelBgmQuality","value":"mid"}]})");
    EXPECT_EQ(Stored("Localizations"),
        R"({"value":[{"key":"ContentLocalization","value":{"name":"ja","title":"Japanese"}}]})");
    Restart();
    EXPECT_EQ(Settings::Audio::LevelBgmQuality.Get(), LevelBgmQuality::Mid);
    EXPECT_EQ(Settings::Graphics::IgnoreNotch.Get(), (MultiValue{{true, true}}));
    EXPECT_EQ(Settings::UI::FallbackLocalization.Get().name, "ja");
    EXPECT_EQ(Settings::UI::TouchVisibility.Get().scale, 2);
}

TEST_F(SettingsTest, WhatAnotherVersionHasStoredNeverBreaksAStart) {
    Display::SetRefreshRates(60, {60, 120});
    Files::Write(hosts.folder / "Settings/Strings",
        R"({"value":[{"key":"LevelBgmQuality","value":"High"},{"key":"RenderMode","value":"standard"},)"
        R"({"key":"AutoExit","value":null},{"key":"Theme","value":"Gone"}]})");
    Files::Write(
        hosts.folder / "Settings/MultiValues", R"({"value":[{"key":"PreviewBgm-0.8.11","value":{"values":[false]}}]})");
    Files::Write(
        hosts.folder / "Settings/Floats", R"({"value":[{"key":"TargetFps","value":90},{"key":"Scale","value":1.25}]})");
    Files::Write(hosts.folder / "Settings/Bools", "damaged");
    hosts.ServeInfo("1.0.0", {"Red"}, "1");
    Start();
    EXPECT_EQ(Settings::UI::Theme.Get(), "Gone") << "until it is known which themes there are";
    Await(Content::ContentSystem::CheckVersion({}));
    EXPECT_EQ(Settings::Audio::LevelBgmQuality.Get(), LevelBgmQuality::High);
    EXPECT_EQ(Settings::Graphics::RenderMode.Get(), RenderMode::Standard);
    EXPECT_EQ(Settings::UI::Theme.Get(), "Dark");
    EXPECT_EQ(Settings::Audio::PreviewBgm.Get().Count(), 4);
    EXPECT_EQ(Settings::Graphics::TargetFps.Get(), 0) << "the display has no such rate";
    EXPECT_EQ(Settings::UI::Scale.Get(), 1.25f);
    EXPECT_TRUE(Settings::Global::IsNewPlayer.Get());
    Settings::Graphics::TargetFps.Set(60);
    Display::SetRefreshRates(0, {});
    Restart();
    EXPECT_EQ(Settings::Graphics::TargetFps.Get(), 0) << "this one tells of none";
}

// The files of somebody who has changed everything: no later version may lose any of it.
TEST_F(SettingsTest, EveryStoredKeyIsStillRead) {
    auto store = [&](const char* file, const std::string& value, const std::string& keys) {
        std::string entries;
        std::istringstream words(keys);
        for (std::string key; words >> key;) {
            size_t equals = std::min(key.find('='), key.size());
            std::string ownValue = key.substr(std::min(equals + 1, key.size()));
            entries += (entries.empty() ? "" : ",") + ("{\"key\":\"" + key.substr(0, equals)) + "\",\"value\":" +
                       (ownValue.empty() ? value : ownValue) + "}";
        }
        Files::Write(hosts.folder / "Settings/" + file, "{\"value\":[" + entries + "]}");
    };
    store("Bools", "true",
        "IsNewPlayer-1.0.0=false AntiAliasing GpuParticleSystem AlwaysDecodeLevelBgm MultiplayerPreload=false AutoSubmitReplay "
        "AutoDeleteSubmittedReplay ShowReplayTouches=false OverwriteReplayOptions TouchAbnormalityDetection=false "
        "ThinJudgmentComboOutline BoldComboNumber ShowZeroCombo MetricAnimation=false AlwaysRevalidate ShowFps ShowTouches "
        "DebugMode");
    store("Ints", "2", "DeviceIndex AutoCleanSize");
    store("Floats", "0.5", "TargetFps RenderScale BgmVolume SfxVolume UIBgmVolume UISfxVolume UnpauseDelay Scale "
                           "DeviceAudioOffset2 DeviceInputOffset2");
    store("Strings", "\"#010203\"",
        "RenderMode=\"standard\" LevelBgmQuality=\"low\" PreviewBgmQuality=\"low\" FavoriteCollection AutoExit=\"pass\" "
        "ReplayTitleTemplate ReplaySubtitleTemplate ReplayDescriptionTemplate ReplayCollection Theme=\"Light\" "
        "PerfectJudgmentForegroundColor FailComboBackgroundColor");
    store("MultiValues", R"({"values":[true,false]})", R"(IgnoreNotch PreviewBgm-0.8.11={"values":[true,true,true,false]})");
    store("Visibilities", R"({"scale":2,"alpha":1})", "TouchVisibility FpsVisibility DebugLogVisibility");
    store("Localizations", R"({"name":"ja","title":"J"})", "UILocalization ContentLocalization");
    Display::SetRefreshRates(0.5f, {0.5f});
    Start();
    Display::SetRefreshRates(0, {});

    using namespace Settings;
    auto count = [](const auto&... settings) { return (int(settings.Get() != settings.Default().Get()) + ...); };
    EXPECT_EQ(count(Global::IsNewPlayer, Graphics::AntiAliasing, Graphics::GpuParticleSystem, Audio::AlwaysDecodeLevelBgm,
                  Gameplay::MultiplayerPreload, Gameplay::AutoSubmitReplay, Gameplay::AutoDeleteSubmittedReplay,
                  Gameplay::ShowReplayTouches, Gameplay::OverwriteReplayOptions, Gameplay::TouchAbnormalityDetection,
                  UI::ThinJudgmentComboOutline, UI::BoldComboNumber, UI::ShowZeroCombo, UI::MetricAnimation,
                  Cache::AlwaysRevalidate, Developer::ShowFps, Developer::ShowTouches, Developer::DebugMode),
        18);
    EXPECT_EQ(count(Offsets::DeviceIndex, Repository::AutoCleanSize, Graphics::TargetFps, Graphics::RenderScale,
                  Audio::BgmVolume, Audio::SfxVolume, Audio::UIBgmVolume, Audio::UISfxVolume, Gameplay::UnpauseDelay, UI::Scale),
        10);
    EXPECT_EQ(count(Graphics::RenderMode, Audio::LevelBgmQuality, Audio::PreviewBgmQuality, Gameplay::FavoriteCollection,
                  Gameplay::AutoExit, Gameplay::ReplayTitleTemplate, Gameplay::ReplaySubtitleTemplate,
                  Gameplay::ReplayDescriptionTemplate, Gameplay::ReplayCollection, UI::Theme),
        10);
    EXPECT_EQ(count(Graphics::IgnoreNotch, Audio::PreviewBgm, UI::TouchVisibility, Developer::FpsVisibility,
                  Developer::DebugLogVisibility, UI::Localization, UI::FallbackLocalization),
        7);
    EXPECT_EQ(Offsets::DeviceAudioOffset.Get() + Offsets::DeviceInputOffset.Get(), 1);
    EXPECT_EQ(UI::PerfectJudgmentColors.foreground.Get(), "#010203");
    EXPECT_EQ(UI::FailComboColors.background.Get(), "#010203");
}

TEST_F(SettingsTest, UnchosenValuesFollowTheirDefault) {
    Start();
    auto& description = Settings::Gameplay::ReplayDescriptionTemplate;
    EXPECT_EQ(description.Get(),
        "Grade {Grade}\nArc Score {ArcScore} / {ArcScore%}\nAcc Score {AccScore} / {AccScore%}\n"
        "Combo {Combo} / {Combo%}\n\nPerfect {Perfect} / {Perfect%}\nGreat {Great} / {Great%}\n"
        "Good {Good} / {Good%}\nMiss {Miss} / {Miss%}\n\n{Options}\n\n{Time}");
    EXPECT_EQ(description.Get().Size(), 228u);
    I18n::Common.Grade.Ref().Set("Note");
    I18n::NotifyUpdate();
    EXPECT_TRUE(description.Get().View().starts_with("Note {Grade}\n"));
    description.Set("Mine");
    I18n::Common.Grade.Ref().Set("Grade");
    I18n::NotifyUpdate();
    EXPECT_EQ(description.Get(), "Mine");

    auto& colors = Settings::UI::MissJudgmentColors;
    EXPECT_EQ(colors.foreground.Get(), "#FFFFFF");
    Settings::UI::FailComboColors.foreground.Set("#242424");
    Settings::UI::Theme.Set("Light");
    EXPECT_EQ(colors.foreground.Get(), "#242424");
    Settings::UI::Theme.Set("Dark");
    EXPECT_EQ(Settings::UI::FailComboColors.foreground.Get(), "#FFFFFF")
        << "chosen as the theme's own, so it follows the theme again";
}

TEST_F(SettingsTest, EachWayToListenHasItsOwnOffsets) {
    Files::Write(hosts.folder / "Settings/Ints", R"({"value":[{"key":"DeviceIndex","value":1}]})");
    Files::Write(hosts.folder / "Settings/Floats", R"({"value":[{"key":"DeviceAudioOffset1","value":30}]})");
    Start();
    auto& offset = Settings::Offsets::DeviceAudioOffset;
    EXPECT_EQ(offset.Get(), 30);
    Settings::Offsets::DeviceIndex.Set(0);
    EXPECT_EQ(offset.Get(), 0);
    offset.Set(-5);
    Settings::Offsets::DeviceIndex.Set(2);
    Settings::Offsets::DeviceIndex.Set(7);
    EXPECT_EQ(offset.Get(), -5);
    Settings::Offsets::DeviceIndex.Set(1);
    EXPECT_EQ(offset.Get(), 30);
}

TEST_F(SettingsTest, TipsAreShownOnce) {
    Start();
    EXPECT_TRUE(SettingsSystem::NeedTip("Help"));
    EXPECT_TRUE(SettingsSystem::RemoveTip("Help"));
    String endless(std::string(100'000, 'x'));  // such as an engine's name
    EXPECT_TRUE(SettingsSystem::RemoveTip(endless));
    Restart();
    EXPECT_FALSE(SettingsSystem::NeedTip("Help"));
    EXPECT_TRUE(SettingsSystem::NeedTip(endless)) << "every start reads it";
}

TEST_F(SettingsTest, ColoursGlideToTheNewTheme) {
    hosts.ServeInfo("1.0.0", {"Red", "Light"}, "1");
    Start();
    Await(Content::ContentSystem::CheckVersion({}));
    auto surfaceAfter = [&](double seconds) {
        RunFrame(seconds);
        clock.Set(Frame::Time());
        return HtmlColor::To(Theme::Main::Surface.Get());
    };
    EXPECT_EQ(surfaceAfter(1), "#000000");
    Settings::UI::Theme.Set("Red");
    EXPECT_EQ(surfaceAfter(0.1), "#DF0000") << "seven eighths of the way after half the time";
    EXPECT_EQ(surfaceAfter(0.2), "#FF0000");
    EXPECT_EQ(Theme::Main::TransparentSurface.Get().a, 0);
    EXPECT_EQ(Theme::ThemeSystem::CurrentTheme().Get()->title.Get(), "Red");
    Theme::ThemeSystem::OverrideTheme().Set(Theme::Default::LightTheme());
    EXPECT_EQ(surfaceAfter(1), "#A38FF5");
    Theme::ThemeSystem::OverrideTheme().Set(nullptr);
    EXPECT_EQ(surfaceAfter(1), "#FF0000");

    hosts.ServeInfo("1.0.0", {}, "2");
    Await(Content::ContentSystem::CheckVersion({}));
    EXPECT_EQ(Settings::UI::Theme.Get(), "Dark") << "a theme that is gone";
    EXPECT_EQ(surfaceAfter(1), "#000000");
}
