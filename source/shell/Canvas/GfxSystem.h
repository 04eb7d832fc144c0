// Applies the graphics settings to the world: its resolution, and whether its edges are smoothed.
#pragma once

namespace Vantrel::Gfx::GfxSystem {
// Call it after the camera's initialization.
void Initialize();
}
