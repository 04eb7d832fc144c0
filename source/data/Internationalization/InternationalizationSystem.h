// Translations: lists of texts by their paths ("Common.Ok"), put into the catalogue while the program runs. The one that was
// chosen last is kept in a file, so that the next start speaks the language before any network answers. Each start fetches
// it anew in the background.
#pragma once
#include "Clients/I18nClient.h"

namespace Vantrel::Internationalization::InternationalizationSystem {

// Once, after the settings and before the first screen.
void Initialize();

// Sets every text that is named. Those that are left out stay as they are, and so do all when the list holds a null: it then
// fails. An entry without a key or a value is passed over.
void Load(const Clients::I18nClient::Localization& entries, bool save);

}  // namespace Vantrel::Internationalization::InternationalizationSystem
