// Shows every component and screen in a window. gallery --pictures FOLDER [FILTER] saves their pictures instead.
#include <cstdlib>
#include <span>

#include "Routing/Screens.h"
#include "gallery/Gallery.h"
#include "process/Surroundings.h"

int main(int count, char** values) {
    using namespace Vantrel;
    PrepareProcess();
    std::span arguments(values + 1, size_t(count) - 1);
    bool hasDisplay = std::getenv("DISPLAY") || std::getenv("WAYLAND_DISPLAY");
    bool takesPictures = !arguments.empty() && arguments[0] == std::string_view("--pictures");
    if (hasDisplay && !takesPictures) return Gallery::RunInWindow();
    Routing::GetScreens().startTitle = Gallery::ShowBackground;
    if (!takesPictures) return Gallery::TakePictures();
    return Gallery::TakePictures(arguments.size() > 1 ? arguments[1] : "", arguments.size() > 2 ? arguments[2] : "");
}
