// The user's consent to advertisements, and the advertisement that may come between two plays. A build without the services
// for it (AdServices.h) shows nothing and waits for nothing.
#pragma once
#include "base/Task.h"

namespace Vantrel::Ads::AdSystem {

// To be called after the settings are loaded. Finds out in the background what the local law requires.
void Initialize();

// Once that is known, the first call after a start asks for the user's consent, if required, and starts the advertising
// service. All other calls end at once.
Task<> ShowConsentForm();
// The action that opens the user's privacy choices again; null while none are required.
Action GetPrivacyOptions();

// Loads an advertisement, unless one is loaded or loading.
void Load();

// For the end of a play: loads an advertisement, and returns the function that shows it if one is due. There is at most one
// in 5 minutes, and a new player's first chance is skipped. Null in a build without advertisements.
std::function<Task<>()> Prepare();

}  // namespace Vantrel::Ads::AdSystem
