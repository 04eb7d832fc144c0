// Picture files: PNG and JPEG, decoded to pixels and back. Any thread may call these, since it is long work.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "draw/Texture.h"

namespace Vantrel::Draw {

struct Picture {
    int width = 0, height = 0;
    std::vector<uint8_t> pixels;  // red, green, blue, alpha; rows from the bottom upwards
};

// The longest side that a picture may have: a small file can claim to be gigantic.
inline constexpr int MostPixelsPerSide = 8192;

// Fails for a damaged file, for another kind of file, and for a picture that is too large, before it takes up memory.
Picture DecodePicture(std::string_view file);
std::string EncodePng(const Picture& picture);

// Main thread only.
Handle<Texture> MakeTexture(const Picture& picture, Filter filter = Filter::Smooth);

}  // namespace Vantrel::Draw
