// What links open: those that the program is called with, and those in texts.
#pragma once

namespace Vantrel::Routes {

// To be called before the first screen.
void TakeLinks();

}  // namespace Vantrel::Routes
