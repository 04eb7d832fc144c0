// Every setting of the program, by group. The key is what the stored files hold, so it never changes.
//
//     Watch(Settings::Audio::BgmVolume, [](float volume) { ... });
//     Settings::Audio::BgmVolume.Set(0.5f);
//
// They exist from SettingsSystem::Initialize on, the colours from LateInitialize.
#pragma once
#include "Core/GameplayResult.h"
#include "Core/Localization.h"
#include "Core/UI/Animation.h"
#include "Settings/Setting.h"
#include "Values/MultiValue.h"

namespace Vantrel::Settings {

ENUMERATION_WITH_TEXTS(LevelBgmQuality, "Routes.Settings.Audio.LevelBgmQuality.Options", Low, Mid, High);
ENUMERATION_WITH_TEXTS(PreviewBgmQuality, "Routes.Settings.Audio.PreviewBgmQuality.Options", Low, Mid, High);
ENUMERATION_WITH_TEXTS(RenderMode, "Routes.Settings.Graphics.RenderMode.Options", Standard, Lightweight);

namespace Global {
inline Setting<bool> IsNewPlayer{"IsNewPlayer-1.0.0", true};  // until the first-run screens are completed
}

namespace Graphics {
inline Setting<float> TargetFps{"TargetFps", 0};  // one of the display's rates; 0 for its own
// For engines that do not choose a render mode.
inline Setting<Settings::RenderMode> RenderMode{"RenderMode", Settings::RenderMode::Lightweight};
inline Setting<float> RenderScale{"RenderScale", 1};
inline Setting<bool> AntiAliasing{"AntiAliasing", false};
inline Setting<bool> GpuParticleSystem{"GpuParticleSystem", false};
inline Setting<MultiValue> IgnoreNotch{"IgnoreNotch", {{false, true}}};  // left and right, top and bottom
}

namespace Audio {
inline Setting<float> BgmVolume{"BgmVolume", 1};  // of levels, in the menus too
inline Setting<float> SfxVolume{"SfxVolume", 1};
inline Setting<float> UIBgmVolume{"UIBgmVolume", 1};  // of the menus' own music
inline Setting<float> UISfxVolume{"UISfxVolume", 1};
inline Setting<bool> AlwaysDecodeLevelBgm{"AlwaysDecodeLevelBgm", false};
// Whether previews play in lists, in details, in results and in rooms.
inline Setting<MultiValue> PreviewBgm{"PreviewBgm-0.8.11", {{true, true, true, true}}};
inline Setting<Settings::LevelBgmQuality> LevelBgmQuality{"LevelBgmQuality", Settings::LevelBgmQuality::High};
inline Setting<Settings::PreviewBgmQuality> PreviewBgmQuality{"PreviewBgmQuality", Settings::PreviewBgmQuality::Mid};
}

namespace Gameplay {
// The replay templates hold placeholders such as "{Title}". The description's is built in the current language.
Dep<String> GetDefaultReplayDescriptionTemplate();

inline Setting<float> UnpauseDelay{"UnpauseDelay", 1};
inline Setting<String> FavoriteCollection{"FavoriteCollection", ""};  // a collection's id; empty for the default one
inline Setting<Core::AutoExit> AutoExit{"AutoExit", Core::AutoExit::Off};
inline Setting<bool> MultiplayerPreload{"MultiplayerPreload", true};
inline Setting<String> ReplayTitleTemplate{"ReplayTitleTemplate", "{Title}"};
inline Setting<String> ReplaySubtitleTemplate{
    "ReplaySubtitleTemplate", "{Grade} {ArcScore} {AccScore} | {Perfect} / {Great} / {Good} / {Miss}"};
inline Setting<String> ReplayDescriptionTemplate{"ReplayDescriptionTemplate", GetDefaultReplayDescriptionTemplate};
inline Setting<String> ReplayCollection{"ReplayCollection", ""};
inline Setting<bool> AutoSubmitReplay{"AutoSubmitReplay", false};
inline Setting<bool> AutoDeleteSubmittedReplay{"AutoDeleteSubmittedReplay", false};
inline Setting<bool> ShowReplayTouches{"ShowReplayTouches", true};
inline Setting<bool> OverwriteReplayOptions{"OverwriteReplayOptions", false};
inline Setting<bool> TouchAbnormalityDetection{"TouchAbnormalityDetection", true};
}

namespace UI {
inline Setting<Core::AvailableLocalization> Localization{"UILocalization", {"en", "English (English)"}};
inline Setting<Core::AvailableLocalization> FallbackLocalization{"ContentLocalization", {"en", "English (English)"}};
inline Setting<String> Theme{"Theme", "Dark"};  // "Light", "Dark" or the name of a theme of the content host
inline Setting<float> Scale{"Scale", 1};
inline Setting<bool> ThinJudgmentComboOutline{"ThinJudgmentComboOutline", false};
inline Setting<bool> BoldComboNumber{"BoldComboNumber", false};
inline Setting<bool> ShowZeroCombo{"ShowZeroCombo", false};
inline Setting<bool> MetricAnimation{"MetricAnimation", true};
inline Setting<Core::UI::Visibility> TouchVisibility{"TouchVisibility", {1, 0.5f}};

// Colours as HTML texts, such as "#FF8800". Those that the user has not chosen follow the theme.
struct ColorPair {
    Ref<String> foreground, background;
};
inline Dep<String> DefaultForeground, DefaultBackground;
inline ColorPair PerfectJudgmentColors, GreatJudgmentColors, GoodJudgmentColors, MissJudgmentColors;
inline ColorPair PositiveJudgmentErrorColors, NegativeJudgmentErrorColors;
inline ColorPair AllPerfectComboColors, FullComboComboColors, PassComboColors, FailComboColors;
}

// In milliseconds, with a value for each way of listening: speakers, headphones, a wireless headset.
namespace Offsets {
inline Setting<int> DeviceIndex{"DeviceIndex", 0};
inline Ref<float> DeviceAudioOffset, DeviceInputOffset;  // of the current way of listening
}

namespace Repository {
inline Setting<int> AutoCleanSize{"AutoCleanSize", 1024};  // in megabytes
}

namespace Cache {
inline Setting<bool> AlwaysRevalidate{"AlwaysRevalidate", false};
}

namespace Developer {
inline Setting<bool> ShowFps{"ShowFps", false};
inline Setting<Core::UI::Visibility> FpsVisibility{"FpsVisibility", {1, 0.5f}};
inline Setting<bool> ShowTouches{"ShowTouches", false};
inline Setting<bool> DebugMode{"DebugMode", false};
inline Ref<bool> RecordPerformanceData;  // never stored
inline Setting<Core::UI::Visibility> DebugLogVisibility{"DebugLogVisibility", {1, 0.5f}};
}

}  // namespace Vantrel::Settings
