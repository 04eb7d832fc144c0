// Blurring pictures: three box blurs each way come close to a Gaussian blur and cost the same whatever its strength.
#pragma once
#include <array>
#include <cstdint>
#include <span>

#include "draw/Texture.h"

namespace Vantrel::Extensions {

// Blurs a picture that will be stretched over an area of this aspect ratio, so that the blur is equally wide both ways
// there. A strength of 1 makes the deviation a tenth of the area's shorter side.
void Blur(Draw::Texture& texture, float aspectRatio, float strength);

// The same for rows of pixels, one byte for each channel. Here a strength of 1 stands for the whole shorter side.
void GaussianBlur(std::span<uint8_t> pixels, int width, int height, float aspectRatio, float strength);

// The radii of three box blurs that together have about this deviation.
std::array<int, 3> GetGaussianRadiuses(float deviation);

}  // namespace Vantrel::Extensions
