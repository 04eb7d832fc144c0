// The whole program without a window, with stand-ins for the maker's hosts and its own data folder. It starts without a
// title screen: each test opens the screens that it needs.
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
    // As if the program had been closed and opened again: only the data in its folder survives.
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
