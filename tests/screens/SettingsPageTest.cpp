#include <gtest/gtest.h>

#include "AppData/Collections.h"
#include "Assets/Assets.h"
#include "Canvas/CanvasSystem.h"
#include "Routing/MainRouter.h"
#include "Settings/Settings.h"
#include "Settings/SettingsSystem.h"
#include "files/Files.h"
#include "loop/Display.h"
#include "support/Rows.h"
#include "support/StartedApp.h"
#include "text/ShownText.h"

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

    // ---- Fields ----

    static std::vector<Scene::Object*> FindAll(const Handle<Draw::Texture>& picture) {
        return FindIn(*Scene::Object::Find("Canvas"), picture);
    }
    // From the last to the first, since a row that opens moves those below it.
    void OpenAllFields() {
        for (auto* angle : FindAll(Assets::AngleDown) | std::views::reverse) device.Tap(angle->Place().Bounds().Center());
        device.Advance(0.5);
    }
    // The texts of the open field that holds this object: its title, its value, and those below.
    static std::vector<Text::ShownText*> TextsAround(const Scene::Object& part) {
        std::vector<Text::ShownText*> texts;
        FindRow(part, Assets::AngleUp).ForEach<Text::ShownText>([&](Text::ShownText& text) { texts.push_back(&text); });
        return texts;
    }
    // The names and values in the files of the settings.
    std::map<std::string, std::string> Stored() {
        Files::FinishWrites();
        std::map<std::string, std::string> values;
        for (const char* kind : {"Bools", "Ints", "Floats", "Strings", "MultiValues", "Visibilities", "Localizations"}) {
            auto text = Files::ReadLatest(app.hosts.folder / "Settings/" + kind);
            if (!text) continue;
            for (auto& entry : Testing::Json::parse(*text)["value"]) values[entry["key"]] = entry["value"].dump();
        }
        return values;
    }
};

template <class... Settings> void SetEach(auto value, Settings&... settings) { (settings.Set(value), ...); }
template <class... Settings> void Flip(Settings&... settings) { (settings.Set(!settings.Get()), ...); }

// Changes all settings that the page can reset.
void ChangeAll() {
    using namespace Settings;
    namespace UI = Settings::UI;
    Offsets::DeviceIndex.Set(1);
    Flip(Graphics::AntiAliasing, Graphics::GpuParticleSystem, Audio::AlwaysDecodeLevelBgm, Gameplay::MultiplayerPreload,
        Gameplay::AutoSubmitReplay, Gameplay::AutoDeleteSubmittedReplay, Gameplay::ShowReplayTouches, Gameplay::OverwriteReplayOptions,
        Gameplay::TouchAbnormalityDetection, UI::ThinJudgmentComboOutline, UI::BoldComboNumber, UI::ShowZeroCombo, UI::MetricAnimation,
        Cache::AlwaysRevalidate, Developer::ShowFps, Developer::ShowTouches, Developer::DebugMode, Developer::RecordPerformanceData);
    SetEach(0.75f, Graphics::RenderScale, Audio::BgmVolume, Audio::SfxVolume, Audio::UIBgmVolume, Audio::UISfxVolume, UI::Scale);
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

TEST_F(SettingsPageTest, EachFieldGivesItsOwnSettingBack) {
    // "BGM Volume" stands for the key "BgmVolume", "Pass Combo Colors" for two keys that begin with "PassCombo".
    auto isOf = [](std::string key, const std::string& title) {
        std::string words = title == "UI Scale" ? "Scale" : title;
        if (words.ends_with("Colors") || words.ends_with("Style")) words.resize(words.rfind(' '));
        std::erase_if(words, [](char c) { return !std::isalpha(c); });
        return std::ranges::equal(words, key.substr(0, words.size()), {}, tolower, tolower);
    };
    ChangeAll();
    Open();
    EXPECT_TRUE(device.Shows("30")) << "a frame rate that this display does not offer";
    OpenAllFields();
    auto before = Stored();
    for (size_t i = FindAll(Assets::Undo).size(); i-- > 0;) {
        auto* button = FindAll(Assets::Undo)[i];
        std::string title = TextsAround(*button)[0]->text.ToStd();
        device.Tap(button->Place().Bounds().Center());
        device.Advance(title == "UI Scale" ? 2 : 0);  // moves all rows
        auto now = Stored();
        for (auto& [key, value] : before) EXPECT_TRUE(now.contains(key) || isOf(key, title)) << title << " changes " << key;
        EXPECT_TRUE(now.size() < before.size() || title == "Record Performance Data") << title << " changes nothing";
        before = now;
    }
    EXPECT_TRUE(before.empty());
    EXPECT_FALSE(Settings::Developer::RecordPerformanceData.Get());
}

TEST_F(SettingsPageTest, WhatIsChosenIsKeptUnderItsName) {
    Display::SetRefreshRates(60, {60, 120});
    Open();
    OpenAllFields();
    auto tap = [&](const char* field, const char* option) {
        Scene::Object* found = nullptr;
        Scene::Object::Find("Canvas")->ForEach<Text::ShownText>([&](Text::ShownText& text) {
            if (text.text == option && TextsAround(text.GetObject())[0]->text == field) found = &text.GetObject();
        });
        if (found) device.Tap(found->Place().Bounds().Center());
    };
    struct {
        const char *field, *option, *key, *value;
    } choices[] = {
        {"Target FPS", "120", "TargetFps", "120"}, {"Render Mode", "Standard", "RenderMode", "\"standard\""},
        {"Ignore Notch", "Horizontal", "IgnoreNotch", R"({"values":[true,true]})"},
        {"Preview BGM", "Result", "PreviewBgm-0.8.11", R"({"values":[true,true,false,true]})"},
        {"Level BGM Quality", "Mid", "LevelBgmQuality", "\"mid\""}, {"Preview BGM Quality", "Low", "PreviewBgmQuality", "\"low\""},
        {"Auto Exit", "Full Combo", "AutoExit", "\"fullCombo\""}, {"Device", "Device 3", "DeviceIndex", "2"},
        {"Auto Clean", "5 GB", "AutoCleanSize", "5120"},
        {"Replay Title Template", "{Author}", "ReplayTitleTemplate", "\"{Title}{Author}\""},
    };
    std::map<std::string, std::string> expected;
    for (auto& [field, option, key, value] : choices) {
        tap(field, option);
        expected[key] = value;
        EXPECT_EQ(Stored(), expected) << field;
    }
}

TEST_F(SettingsPageTest, TheScaleChangesOnceItsSliderRests) {
    Open();
    Tap("UI Scale");
    auto& row = FindRow(device.Find("UI Scale"), Assets::AngleRight);
    Vector2 arrow = FindIn(row, Assets::AngleRight)[0]->Place().Bounds().Center();
    for (int tap = 0; tap < 3; ++tap) {
        device.Tap(arrow);
        device.Advance(0.5);
    }
    EXPECT_NEAR(Settings::UI::Scale.Get(), 1.15f, 1e-4f);  // also if the program is closed now
    EXPECT_EQ(Canvas::CanvasSystem::Size().Value().x, 800);
    device.Advance(1);
    EXPECT_NEAR(Canvas::CanvasSystem::Size().Value().x, 800 / 1.15f, 0.01);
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

TEST_F(SettingsPageTest, FavoritesAndReplaysGoToTheChosenCollections) {
    Settings::SettingsSystem::RemoveTip("CustomServerHelp");
    for (const char* name : {"Evening", "Morning"}) AppData::Collections::Add(AppData::Collection{.id = name, .name = name});
    Open();
    auto choose = [&](const char* field, const char* collection) {
        Tap(field);
        Tap("Select");  // in the lower field, if both are open
        WaitAndTap(collection);
        device.WaitFor("Diagnostic Logs");
        device.Advance(1);
    };
    choose("Favorite Collection", "Evening");
    choose("Replay Collection", "Morning");
    EXPECT_EQ(Stored()["FavoriteCollection"], "\"Evening\"");
    EXPECT_EQ(Stored()["ReplayCollection"], "\"Morning\"");
    EXPECT_EQ(AppData::Collections::GetFavoriteCollection(), "Evening");
    AppData::Collections::RemoveAt(1);
    device.WaitFor("None");
    TapBeside(device, "Favorite Collection", Assets::XMark);
    EXPECT_TRUE(Stored().empty());
}

TEST_F(SettingsPageTest, LeadsToTheScreensOfWhatNeedsMoreRoom) {
    Open();
    OpenAllFields();
    struct {
        const char* field;
        const Handle<Draw::Texture>& button;
        const char* text;
    } ways[] = {
        {"Auto Clean", Assets::Manage, "Repair Repository"}, {"Always Revalidate", Assets::Manage, "Expire Cache"},
        {"Device Audio Offset", Assets::Offsets, "Calibrate Audio"}, {"Device Input Offset", Assets::Offsets, "Calibrate Input"},
        {"Diagnostic Logs", Assets::View, "Copy"}, {"Theme", Assets::Theme, "Select Theme"},
    };
    for (auto& [field, button, text] : ways) {
        if (field != std::string_view("Auto Clean")) device.PressKey(Loop::Key::Escape);  // closes the screen before
        device.WaitFor("Diagnostic Logs");
        device.Advance(1);
        TapBeside(device, field, button);
        device.WaitFor(text);
        device.Advance(1);
    }
    Tap("Light");
    device.PressKey(Loop::Key::Escape);
    device.WaitFor("Diagnostic Logs");
    EXPECT_TRUE(device.Shows("Light"));
    EXPECT_EQ(Stored()["Theme"], "\"Light\"");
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
