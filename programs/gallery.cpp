#include <cstdlib>

#include "App.h"
#include "Routing/Screens.h"
#include "gallery/Gallery.h"

int main() {
    using namespace Vantrel;
    bool hasDisplay = std::getenv("DISPLAY") || std::getenv("WAYLAND_DISPLAY");
    Routing::GetScreens().startTitle = hasDisplay ? Gallery::Open : Gallery::ShowBackground;
    return hasDisplay ? App::Run("") : Gallery::TakePictures();
}
