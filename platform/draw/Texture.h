// A picture that can be drawn. Its pixels stay readable; the graphics context gets them when it first draws it, so making
// and changing one needs no context.
#pragma once
#include <atomic>
#include <cstdint>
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
public:
    // All pixels are 0 at first.
    Texture(int width, int height, PixelFormat format = PixelFormat::Rgba, Filter filter = Filter::Linear,
        Wrap wrap = Wrap::Clamp);
    ~Texture() override;
    static int Live() { return live_; }
    // The memory that the pixels of all textures take. Any thread may ask.
    static int64_t HeldBytes() { return heldBytes_; }

    // Another texture with the same pixels.
    Handle<Texture> Copy() const;

    int Width() const { return width_; }
    int Height() const { return height_; }
    int BytesPerPixel() const { return format_ == PixelFormat::Rgba ? 4 : 1; }
    PixelFormat GetFormat() const { return format_; }
    Filter GetFilter() const { return filter_; }
    void SetFilter(Filter filter) { filter_ = filter; }  // before it is first drawn

    // Rows from the bottom upwards. What is written is drawn after Apply.
    std::span<uint8_t> Pixels() { return pixels_; }
    std::span<const uint8_t> Pixels() const { return pixels_; }
    void Apply() { Apply(0, 0, width_, height_); }
    void Apply(int x, int y, int width, int height);
    // Whether the next picture shows something of it that none has shown yet.
    bool HasNews() const { return exists_ && (left_ != right_ || !uploaded_.Exists()); }

    // Frees the pixels at once, while others may still hold the texture. A destroyed texture shows nothing.
    void Destroy();
    bool Exists() const { return exists_; }

private:
    friend void Gpu::Bind(const Texture* texture, int unit);

    static inline int live_ = 0;
    static inline std::atomic<int64_t> heldBytes_ = 0;
    int width_, height_;
    PixelFormat format_;
    Filter filter_;
    Wrap wrap_;
    std::vector<uint8_t> pixels_;
    mutable int left_ = 0, bottom_ = 0, right_ = 0, top_ = 0;  // what has been applied since the last upload
    mutable Gpu::Resource uploaded_{Gpu::Resource::Kind::Texture};
    bool exists_ = true;
};

}  // namespace Vantrel::Draw
