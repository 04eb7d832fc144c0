// Loads the settings (Settings.h) at start-up, and remembers which tips the user has seen.
#pragma once
#include "base/String.h"

namespace Vantrel::Settings::SettingsSystem {

// Call this after the content system has started: the theme setting is checked against its themes.
void Initialize();
// Call this after the theme system has started: its colours are defaults.
void LateInitialize();

// Whether a tip has yet to be shown. Call RemoveTip once it has been; that always returns true.
bool NeedTip(const String& key);
bool RemoveTip(const String& key);

}  // namespace Vantrel::Settings::SettingsSystem
