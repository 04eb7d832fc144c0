// Choosing the language and the colours of the interface.
#pragma once
#include "Core/Localization.h"
#include "Routing/Steps.h"

namespace Vantrel::Routes {

using Language = Shared<Core::AvailableLocalization>;

// Reports one of the languages that the translation host offers; null if they could not be fetched.
Handle<Routing::StepRoute<Language>> SelectLocalization();
// The same, and switches all texts to that language at once. Also reports null if those could not be fetched.
Handle<Routing::StepRoute<Language>> SelectUILocalization();

Handle<Routing::StepRoute<>> SelectTheme();

}  // namespace Vantrel::Routes
