// The whole program on the device without a screen, with the maker's hosts and a data folder of its own. Whatever is to be
// seen at first is the test's to open.
#pragma once
#include "App.h"
#include "Routing/Screens.h"
#include "support/Device.h"
#include "support/MakersHosts.h"

namespace Vantrel {

struct StartedApp {
    MakersHosts hosts;
    Device device;

    explicit StartedApp(int width = 1422, int height = 800) : device(width, height) { Start(); }
    // As if the program had been closed: what it has kept in its folder is all that it knows.
    void Restart(int width = 1422, int height = 800) {
        std::destroy_at(&device);
        std::construct_at(&device, width, height);
        Start();
    }

private:
    void Start() {
        Routing::GetScreens().startTitle = [] {};
        auto start = App::Main();
        device.WaitUntil([&] { return start.IsDone(); });
        start.Result();
    }
};

}  // namespace Vantrel
