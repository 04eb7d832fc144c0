#include "draw/Texture.h"

#include <string>

namespace Vantrel::Draw {

Texture::Texture(int width, int height, PixelFormat format, Filter filter, Wrap wrap)
    : width_(width), height_(height), format_(format), filter_(filter), wrap_(wrap) {
    if (width < 1 || height < 1) throw Error("A texture needs pixels: " + std::to_string(width) + " x " + std::to_string(height));
    pixels_.resize(static_cast<size_t>(width) * height * BytesPerPixel());
    ++live_;
}

Texture::~Texture() { Destroy(); }

void Texture::Apply(int, int, int, int) {}

void Texture::Destroy() {
    if (!std::exchange(exists_, false)) return;
    pixels_ = {};
    --live_;
}

}  // namespace Vantrel::Draw
