#include "draw/Texture.h"

#include <string>

#include "draw/Fingerprint.h"

namespace Vantrel::Draw {

static std::vector<uint8_t> MakePixels(int width, int height, PixelFormat format) {
    if (width < 1 || height < 1)
        throw Error("A texture needs pixels: " + std::to_string(width) + " x " + std::to_string(height));
    return std::vector<uint8_t>(static_cast<size_t>(width) * height * (format == PixelFormat::Rgba ? 4 : 1));
}

Texture::Texture(int width, int height, PixelFormat format, Filter filter, Wrap wrap)
    : Texture(Shape{width, height, format, filter, wrap}, std::make_shared<Content>(MakePixels(width, height, format))) {}
Texture::Texture(int width, int height, std::vector<uint8_t> pixels, Filter filter)
    : Texture(Shape{width, height, PixelFormat::Rgba, filter, Wrap::Clamp}, std::make_shared<Content>(std::move(pixels))) {}
Texture::Texture(const Shape& shape, std::shared_ptr<Content> content) : shape_(shape), content_(std::move(content)) {
    live_ += Exists();
}
Texture::~Texture() { Destroy(); }

Handle<Texture> Texture::Copy() const { return New<Texture>(shape_, content_); }

std::function<Handle<Texture>()> Texture::Remember() const {
    if (content_) content_->isRemembered = true;
    return [shape = shape_, content = std::weak_ptr(content_)] {
        auto kept = content.lock();
        return kept ? New<Texture>(shape, std::move(kept)) : nullptr;
    };
}

// Gives the texture pixels of its own before they change. Its copies keep the old ones, and a function that Remember has
// returned makes no copies of the changed ones.
void Texture::StopSharing() {
    if (content_.use_count() > 1) content_ = std::make_shared<Content>(content_->pixels);
    else if (content_ && content_->isRemembered) {
        heldBytes_ -= std::ssize(content_->pixels);  // the new Content counts them again
        content_ = std::make_shared<Content>(std::move(content_->pixels));
    }
}

void Texture::SetFilter(Filter filter) {
    if (std::exchange(shape_.filter, filter) != filter) StopSharing();
}

std::span<uint8_t> Texture::Pixels() {
    StopSharing();
    return content_ ? std::span(content_->pixels) : std::span<uint8_t>();
}
std::span<const uint8_t> Texture::Pixels() const { return content_ ? std::span(content_->pixels) : std::span<uint8_t>(); }

void Texture::Apply(int x, int y, int width, int height) {
    if (!content_) return;
    auto& [pixels, left, bottom, right, top, uploaded, isRemembered] = *content_;
    if (left == right) std::tie(left, bottom, right, top) = std::tuple(Width(), Height(), 0, 0);
    left = std::clamp(x, 0, left);
    bottom = std::clamp(y, 0, bottom);
    right = std::clamp(x + width, right, Width());
    top = std::clamp(y + height, top, Height());
}

void AddTexture(Fingerprint& print, const Texture* texture) {
    print.Add(texture);
    if (texture) print.Add(texture->Exists());
    if (texture && texture->NeedsUpload()) print.MarkChanged();
}

void Texture::Destroy() {
    if (!content_) return;
    content_ = nullptr;
    --live_;
}

}  // namespace Vantrel::Draw
