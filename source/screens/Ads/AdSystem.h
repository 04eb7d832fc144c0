// The user's consent to advertisements, and the advertisement that may come between two plays. A build without the services
// for it (AdServices.h) shows nothing and waits for nothing.
#pragma once
#include "base/Task.h"

namespace Vantrel::Ads::AdSystem {

// After the settings. Asks in the background what the law of the place wants.
void Initialize();

// When that is known, the first call in a run lets the user decide, and starts the service of the advertisements. All other
// calls end at once.
Task<> ShowConsentForm();
// What opens the user's choices again; null while there need be none.
Action GetPrivacyOptions();

// Gets an advertisement ready, unless one is there or on its way.
void Load();

// For the end of a play: gets one ready, and gives what shows it if one is due. At most one comes in 5 minutes, and none at
// the first chance of somebody who is new. Null in a build without advertisements.
std::function<Task<>()> Prepare();

}  // namespace Vantrel::Ads::AdSystem
