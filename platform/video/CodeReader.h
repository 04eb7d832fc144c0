// Reads QR codes and other barcodes.
#pragma once
#include <cstdint>
#include <span>

#include "base/String.h"

namespace Vantrel::Video {

// Returns the text of a code in the picture, or an empty one if there is none. The pixels are a texture's (draw/Texture.h).
// Any thread may call this.
String ReadCode(std::span<const uint8_t> pixels, int width);

}  // namespace Vantrel::Video
