#include <cstdlib>

#include "App.h"
#include "Home/Home.h"
#include "LocalHosts.h"
#include "Routing/Screens.h"
#include "base/Try.h"
#include "base/Workers.h"
#include "gallery/Gallery.h"
#include "loop/Window.h"
#include "process/DesktopLinks.h"
#include "process/Surroundings.h"

// The one argument is the link that the program is opened with.
int main(int count, char** arguments) {
    using namespace Vantrel;
    PrepareProcess();
    bool hasDisplay = std::getenv("DISPLAY") || std::getenv("WAYLAND_DISPLAY");
    Routing::GetScreens().startTitle = hasDisplay ? Routes::StartTitle : Gallery::ShowBackground;
    if (!hasDisplay) return Gallery::TakePictures();
    Workers::Start([] { DesktopLinks::Register("vantrel"); });
    std::optional<LocalHosts> hosts;
    if (Product::Current().samplePort) Try([&] { hosts.emplace(); });
    auto prepare = [&] {
        if (hosts) hosts->Await();
    };
    return App::Run(count > 1 ? arguments[1] : "", prepare, Loop::ShowFailure);
}
