#include "App.h"
#include "Routing/Screens.h"
#include "base/Workers.h"
#include "gallery/Gallery.h"
#include "process/DesktopLinks.h"

// The one argument is the link that the program is opened with.
int main(int count, char** arguments) {
    using namespace Vantrel;
    Routing::GetScreens().startTitle = Gallery::Open;  // until there is a title
    Workers::Start([] { DesktopLinks::Register("vantrel"); });
    return App::Run(count > 1 ? arguments[1] : "");
}
