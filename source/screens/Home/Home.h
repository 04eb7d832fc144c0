// The way into the program: the title, the first steps of a new player, and the home menu with what it tells about the
// program itself.
#pragma once
#include "Routing/Steps.h"

namespace Vantrel::Routes {

// Shows the title until somebody taps, and then what comes next. It comes back whenever the last screen has been closed.
void StartTitle();
Handle<UI::Widget> MakeTitle();

Handle<Routing::Route> Home();
Handle<Routing::Route> About();
Handle<Routing::Route> DiagnosticLogs();
// What one agrees to; going on is the consent.
Handle<Routing::StepRoute<>> LegalNotice();

}  // namespace Vantrel::Routes
