#include "draw/Texture.h"

#include <string>

#include "draw/Fingerprint.h"

namespace Vantrel::Draw {

Texture::Texture(int width, int height, PixelFormat format, Filter filter, Wrap wrap)
    : width_(width), height_(height), format_(format), filter_(filter), wrap_(wrap) {
    if (width < 1 || height < 1)
        throw Error("A texture needs pixels: " + std::to_string(width) + " x " + std::to_string(height));
    pixels_.resize(static_cast<size_t>(width) * height * BytesPerPixel());
    ++live_;
    heldBytes_ += std::ssize(pixels_);
}

Texture::~Texture() { Destroy(); }

Handle<Texture> Texture::Copy() const {
    auto copy = New<Texture>(width_, height_, format_, filter_, wrap_);
    copy->pixels_ = pixels_;
    copy->Apply();
    return copy;
}

void Texture::Apply(int x, int y, int width, int height) {
    if (left_ == right_) std::tie(left_, bottom_, right_, top_) = std::tuple(width_, height_, 0, 0);
    left_ = std::clamp(x, 0, left_);
    bottom_ = std::clamp(y, 0, bottom_);
    right_ = std::clamp(x + width, right_, width_);
    top_ = std::clamp(y + height, top_, height_);
}

void AddTexture(Fingerprint& print, const Texture* texture) {
    print.Add(texture);
    if (texture) print.Add(texture->Exists());
    if (texture && texture->HasNews()) print.AddNews();
}

void Texture::Destroy() {
    if (!std::exchange(exists_, false)) return;
    heldBytes_ -= std::ssize(pixels_);
    pixels_ = {};
    uploaded_.Free();
    --live_;
}

}  // namespace Vantrel::Draw
