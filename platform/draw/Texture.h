// A picture that can be drawn. Its pixels stay readable. They are uploaded when the texture is first drawn, so creating and
// changing one needs no graphics context.
#pragma once
#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <vector>

#include "base/Lifetime.h"
#include "draw/Gpu.h"

namespace Vantrel::Draw {

enum class PixelFormat {
    Rgba,      // four bytes a pixel, alpha not multiplied in
    Coverage,  // one byte a pixel: how much of the tint is seen
};
enum class Filter {
    Linear,
    Nearest,
    Smooth,  // linear, and free of flicker when drawn much smaller: for pictures and icons
};
enum class Wrap { Clamp, Repeat };

class Texture final : public Counted {
    struct Content;
    struct Shape {
        int width, height;
        PixelFormat format;
        Filter filter;
        Wrap wrap;
    };

public:
    // All pixels are 0 at first.
    Texture(int width, int height, PixelFormat format = PixelFormat::Rgba, Filter filter = Filter::Linear,
        Wrap wrap = Wrap::Clamp);
    Texture(int width, int height, std::vector<uint8_t> pixels, Filter filter);
    Texture(const Shape& shape, std::shared_ptr<Content> content);  // for copies
    ~Texture() override;
    static int Live() { return live_; }
    // The memory that the pixels of all textures take. Any thread may ask.
    static int64_t HeldBytes() { return heldBytes_; }

    // Another texture with the same pixels. It takes no memory of its own until one of the two is changed.
    Handle<Texture> Copy() const;
    // Returns a function that makes further copies for as long as any texture has these pixels, and returns null afterwards.
    std::function<Handle<Texture>()> Remember() const;

    int Width() const { return shape_.width; }
    int Height() const { return shape_.height; }
    int BytesPerPixel() const { return shape_.format == PixelFormat::Rgba ? 4 : 1; }
    PixelFormat GetFormat() const { return shape_.format; }
    void SetFilter(Filter filter);  // only before it is first drawn

    // Rows from the bottom upwards. Changes are shown after Apply.
    std::span<uint8_t> Pixels();
    std::span<const uint8_t> Pixels() const;
    void Apply() { Apply(0, 0, Width(), Height()); }
    void Apply(int x, int y, int width, int height);
    // Whether it has changes that are not uploaded yet, so that the next frame looks different.
    bool NeedsUpload() const { return content_ && (content_->left != content_->right || !content_->uploaded.Exists()); }

    // Releases the pixels at once, even if others still hold the texture. A destroyed texture shows nothing.
    void Destroy();
    bool Exists() const { return content_ != nullptr; }

private:
    friend void Gpu::Bind(const Texture* texture, int unit);

    // Shared by all copies.
    struct Content {
        explicit Content(std::vector<uint8_t> taken) : pixels(std::move(taken)) { heldBytes_ += std::ssize(pixels); }
        ~Content() { heldBytes_ -= std::ssize(pixels); }
        std::vector<uint8_t> pixels;
        int left = 0, bottom = 0, right = 0, top = 0;  // what has been applied since the last upload
        Gpu::Resource uploaded{Gpu::Resource::Kind::Texture};
        bool isRemembered = false;
    };
    void StopSharing();

    static inline int live_ = 0;
    static inline std::atomic<int64_t> heldBytes_ = 0;
    Shape shape_;
    std::shared_ptr<Content> content_;  // null when the texture is destroyed
};

}  // namespace Vantrel::Draw
