// Loads the settings (Settings.h) at start-up, and remembers which tips the user has seen.
#pragma once
#include "base/String.h"

namespace Vantrel::Settings::SettingsSystem {

// After the content system, whose themes the theme setting is held against.
void Initialize();
// After the theme system, whose colours are defaults.
void LateInitialize();

// Whether a tip has yet to be shown; RemoveTip when it has been, which always gives true.
bool NeedTip(const String& key);
bool RemoveTip(const String& key);

}  // namespace Vantrel::Settings::SettingsSystem
