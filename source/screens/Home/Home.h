// The way into the program: the title, the first steps of a new player, and the home menu with what it tells about the
// program itself.
#pragma once
#include "Routing/Steps.h"

namespace Vantrel::Routes {

// Shows the title until the user taps, and then the first screen. The title returns when the last screen has been closed.
void StartTitle();
Handle<UI::Widget> MakeTitle();

Handle<Routing::Route> Home();
Handle<Routing::Route> About();
Handle<Routing::Route> DiagnosticLogs();
// The legal documents, to which the user agrees by going on.
Handle<Routing::StepRoute<>> LegalNotice();

}  // namespace Vantrel::Routes
