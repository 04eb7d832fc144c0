// Decodes PNG and JPEG files, and encodes PNG. Any thread may call these functions, since they can take long.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "base/Cancellation.h"
#include "draw/Texture.h"

namespace Vantrel::Draw {

struct Picture {
    int width = 0, height = 0;
    std::vector<uint8_t> pixels;  // red, green, blue, alpha; rows from the bottom upwards
};

// Shrinks pictures that are larger than any screen, and shrinks them further if textures already take much memory: a file of
// a few kilobytes can hold a picture of many megabytes. Fails for damaged files and for other kinds of file, and for absurd
// sizes before it allocates any memory. A cancelled token keeps it from starting.
Picture DecodePicture(std::string_view file, const CancellationToken& token = {});
// The same for files that users choose on their own device: allows larger pictures, and also WebP, GIF, BMP and TIFF.
Picture ReadPhoto(const std::string& path);
// The size that a PNG or JPEG file states for its picture, which decoding may have shrunk.
struct PictureSize {
    int width, height;
};
PictureSize ReadPictureSize(std::string_view file);
std::string EncodePng(const Picture& picture);

// Main thread only.
Handle<Texture> MakeTexture(Picture picture, Filter filter = Filter::Smooth);

}  // namespace Vantrel::Draw
