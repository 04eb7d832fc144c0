// The picture and the colours of one title. Titles take turns: none comes back before all others were shown, also in later
// runs.
#pragma once
#include "base/Geometry.h"
#include "base/Task.h"
#include "draw/Texture.h"

namespace Vantrel::Routes {

struct TitleTheme {
    Task<Handle<Draw::Texture>> image;
    Color text, surface, background;

    // Also starts to fetch a missing picture, for a later title.
    static TitleTheme Pick();
};

}  // namespace Vantrel::Routes
