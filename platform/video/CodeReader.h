// Reads QR codes, and the other codes that are made of lines and squares.
#pragma once
#include <cstdint>
#include <span>

#include "base/String.h"

namespace Vantrel::Video {

// What a code in the picture says, empty when there is none. The pixels are those of a texture (draw/Texture.h), row by row.
// Any thread may call this.
String ReadCode(std::span<const uint8_t> pixels, int width);

}  // namespace Vantrel::Video
