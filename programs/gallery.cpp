#include <cstdlib>

#include "App.h"
#include "gallery/Gallery.h"

int main() {
    using namespace Vantrel;
    bool hasDisplay = std::getenv("DISPLAY") || std::getenv("WAYLAND_DISPLAY");
    return hasDisplay ? App::Run("", Gallery::Open) : Gallery::TakePictures();
}
