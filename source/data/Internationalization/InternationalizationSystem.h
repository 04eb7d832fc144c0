// Loads translations: lists of texts by their paths ("Common.Ok"), which replace those in the catalogue while the program
// runs. The latest one is kept in a file, so that the next start has the right language before any network answers. Each
// start also fetches it again in the background.
#pragma once
#include "Clients/I18nClient.h"

namespace Vantrel::Internationalization::InternationalizationSystem {

// Call this once, after the settings have been loaded and before the first screen.
void Initialize();

// Sets every text that the list names, and leaves the others as they are. Skips entries without a key or a value. A list
// that contains a null fails before any text changes.
void Load(const Clients::I18nClient::Localization& entries, bool save);

}  // namespace Vantrel::Internationalization::InternationalizationSystem
