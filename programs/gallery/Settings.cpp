// The settings, from their first section to their last, and the calibration.
#include "Settings/Calibration.h"
#include "Routing/Layout.h"
#include "Settings/SettingsPage.h"
#include "Settings/SettingsSystem.h"
#include "base/Frame.h"
#include "gallery/Gallery.h"

namespace Vantrel::Gallery {

static Handle<Routing::Route> OpenSettings() {
    Settings::SettingsSystem::RemoveTip("Settings");
    return Routes::SettingsPage();
}
static const Page settings("screen-settings", OpenSettings);
static const Page middle("screen-settings-middle", OpenSettings, [](Handle<Routing::Route> route) -> Task<> {
    co_await Frame::Delay(2, route->token);  // its rows come one by one
    route->layout->ScrollV()->SetOffset(1800);
});
static const Page audio("screen-calibrate-audio", [] { return Routes::CalibrateAudio(); });
static const Page input("screen-calibrate-input", [] { return Routes::CalibrateInput(); });

}  // namespace Vantrel::Gallery
