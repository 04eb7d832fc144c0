// Choosing the language and the colours of the interface.
#pragma once
#include "Core/Localization.h"
#include "Routing/Steps.h"

namespace Vantrel::Routes {

using Language = Shared<Core::AvailableLocalization>;

// One of the languages that the translation host has; null when there was no way to choose.
Handle<Routing::StepRoute<Language>> SelectLocalization();
// The same, and puts all texts into that language at once.
Handle<Routing::StepRoute<Language>> SelectUILocalization();

Handle<Routing::StepRoute<>> SelectTheme();

}  // namespace Vantrel::Routes
