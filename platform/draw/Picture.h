// Picture files: PNG and JPEG, decoded to pixels and back. Any thread may call these, since it is long work.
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

// Pictures that no screen can show in full are made smaller, and the smaller the more memory all textures take by then: a file
// of some kilobytes can hold a picture of many megabytes. Fails for a damaged file, for another kind of file, and for a size
// that nobody would send, before it takes up memory. A cancelled token keeps it from beginning.
Picture DecodePicture(std::string_view file, const CancellationToken& token = {});
// The same for what users choose among their own files: photos of any size, and of more kinds.
Picture DecodePhoto(std::string_view file);
std::string EncodePng(const Picture& picture);

// Main thread only.
Handle<Texture> MakeTexture(Picture picture, Filter filter = Filter::Smooth);

}  // namespace Vantrel::Draw
