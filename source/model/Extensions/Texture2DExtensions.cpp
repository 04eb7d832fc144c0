#include "Extensions/Texture2DExtensions.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "jobs/Jobs.h"

namespace Vantrel::Extensions {
namespace {

// Blurs one row or column, whose pixels are `step` bytes apart. Beyond its ends, the end pixels repeat.
template <int Channels> void BlurLine(const uint8_t* source, uint8_t* target, int length, int step, int radius) {
    using Pixel = uint8_t __attribute__((ext_vector_type(Channels)));
    using Sum = float __attribute__((ext_vector_type(Channels)));  // of whole numbers, so the sum stays exact
    auto at = [=](int index) {
        Pixel pixel;
        std::memcpy(&pixel, source + std::clamp(index, 0, length - 1) * step, Channels);
        return __builtin_convertvector(pixel, Sum);
    };
    Sum sum = at(0);
    for (int i = -radius; i < radius; ++i) sum += at(i);
    float share = 1 / static_cast<float>(2 * radius + 1);
    for (int i = 0; i < length; ++i) {
        sum += at(i + radius) - at(i - radius - 1);
        constexpr float Rounding = 3 << 22;  // adding it rounds to a whole number
        Pixel mean = __builtin_convertvector((sum * share + Rounding) - Rounding, Pixel);
        std::memcpy(target + i * step, &mean, Channels);
    }
}

template <int Channels>
void BlurLines(const uint8_t* source, uint8_t* target, int lines, int lineStep, int length, int step, int radius) {
    radius = std::min(radius, (length - 1) / 2);
    Jobs::ParallelFor(lines, [=](int line) {
        BlurLine<Channels>(source + line * lineStep, target + line * lineStep, length, step, radius);
    });
}

template <int Channels> void BoxBlur(uint8_t* pixels, uint8_t* scratch, int width, int height, int radiusX, int radiusY) {
    BlurLines<Channels>(pixels, scratch, height, width * Channels, width, Channels, radiusX);
    BlurLines<Channels>(scratch, pixels, width, Channels, height, width * Channels, radiusY);
}

}  // namespace

std::array<int, 3> GetGaussianRadiuses(float deviation) {
    if (!(deviation > 0)) return {};
    float square = deviation * 12 * deviation;
    int narrow = static_cast<int>(std::sqrt(square / 3 + 1));  // the greatest odd width that is not too wide
    if (narrow % 2 == 0) --narrow;
    float ideal = (square - static_cast<float>(3 * narrow * narrow) - static_cast<float>(12 * narrow) - 9) /
        static_cast<float>(-4 * narrow - 4);
    auto narrowCount = std::lrint(ideal);
    std::array<int, 3> radii;
    for (int i = 0; i < 3; ++i) radii[i] = (narrow - 1) / 2 + (i < narrowCount ? 0 : 1);
    return radii;
}

void GaussianBlur(std::span<uint8_t> pixels, int width, int height, float aspectRatio, float strength) {
    if (pixels.empty()) return;
    auto w = static_cast<float>(width), h = static_cast<float>(height);
    float areaWidth = std::max(w, h * aspectRatio), areaHeight = std::max(h, w / aspectRatio);
    float size = std::min(areaWidth, areaHeight) * strength;
    // The strength may be any number, so the deviation is limited to the picture's size.
    auto radiiX = GetGaussianRadiuses(std::min(size * w / areaWidth, w));
    auto radiiY = GetGaussianRadiuses(std::min(size * h / areaHeight, h));
    auto blur = pixels.size() == size_t(4) * width * height ? BoxBlur<4> : BoxBlur<1>;
    std::vector<uint8_t> scratch(pixels.size());
    for (int i = 0; i < 3; ++i) blur(pixels.data(), scratch.data(), width, height, radiiX[i], radiiY[i]);
}

void Blur(Draw::Texture& texture, float aspectRatio, float strength) {
    GaussianBlur(texture.Pixels(), texture.Width(), texture.Height(), aspectRatio, strength * 0.1f);
    texture.Apply();
}

}  // namespace Vantrel::Extensions
