#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>

#include "App.h"
#include "Home/Home.h"
#include "LocalHosts.h"
#include "Routing/Screens.h"
#include "base/Try.h"
#include "base/Workers.h"
#include "loop/Window.h"
#include "process/DesktopLinks.h"
#include "process/Surroundings.h"

// Goes on as the gallery, which lies beside this program and saves pictures of the screens when there is no display.
static int TakePictures() {
    std::string gallery = std::filesystem::read_symlink("/proc/self/exe").replace_filename("gallery");
    execl(gallery.c_str(), gallery.c_str(), nullptr);
    std::perror(("There is no display, and the program that saves pictures instead does not start: " + gallery).c_str());
    return 1;
}

// The one argument is the link that the program is opened with.
int main(int count, char** arguments) {
    using namespace Vantrel;
    if (!std::getenv("DISPLAY") && !std::getenv("WAYLAND_DISPLAY")) return TakePictures();
    PrepareProcess();
    Routing::GetScreens().startTitle = Routes::StartTitle;
    Workers::Start([] { DesktopLinks::Register("vantrel"); });
    std::optional<LocalHosts> hosts;
    if (Product::Current().samplePort) Try([&] { hosts.emplace(); });
    auto prepare = [&] {
        if (hosts) hosts->Await();
    };
    return App::Run(count > 1 ? arguments[1] : "", prepare, Loop::ShowFailure);
}
