// Pixels, and a PNG encoder of our own. Saved data names packaged pictures by the hash of their bytes, so these must depend
// on the pixels alone, not on the version of some library.
#pragma once
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <string>
#include <vector>

namespace Assets {

struct Image {
    int width, height;
    int channels;  // 1: how much of the tint is seen; 3: red, green, blue; 4: alpha too, not multiplied in
    std::vector<uint8_t> pixels;  // rows from the top down

    // Computes each pixel with a function of its middle's position. The picture is unitsWide by unitsHigh large, y upwards.
    template <class Shade> static Image FromShade(int width, int height, double unitsWide, double unitsHigh, Shade shade) {
        using Pixel = decltype(shade(0.0, 0.0));
        constexpr int Channels = std::tuple_size_v<Pixel>;
        Image image{width, height, Channels, {}};
        image.pixels.reserve(static_cast<size_t>(width) * height * Channels);
        for (int row = 0; row < height; ++row) {
            for (int column = 0; column < width; ++column) {
                Pixel pixel = shade((column + 0.5) * unitsWide / width, (height - row - 0.5) * unitsHigh / height);
                for (double part : pixel) {
                    image.pixels.push_back(static_cast<uint8_t>(std::clamp(part, 0.0, 1.0) * 255 + 0.5));
                }
            }
        }
        return image;
    }
};

std::string EncodePng(const Image& image);

}  // namespace Assets
