// Follows the graphics settings: how finely the world is drawn, and whether its edges are smoothed.
#pragma once

namespace Vantrel::Gfx::GfxSystem {
// After the camera.
void Initialize();
}
