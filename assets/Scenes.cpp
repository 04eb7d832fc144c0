#include "Scenes.h"

#include "Shades.h"

namespace Assets {

namespace {

constexpr int Wide = 1920, High = 1080;

// Ranges of hills, one behind the other, with mist between them.
class Hills {
public:
    Hills(double height, double roughness, double scale, Color far, Color near, int seed) : far_(far), near_(near) {
        for (int column = 0; column < Wide; ++column) {
            for (int layer = 0; layer < Layers; ++layer) {
                double depth = Depth(layer), x = (column + 0.5) / High * scale * (0.7 + depth);
                tops_[layer].push_back(height * (1 - depth * 0.75) + roughness * (Ground(x, seed + layer * 10) - 0.75));
            }
        }
    }
    Color DrawOver(Color color, double x, double y) const {
        for (int layer = 0; layer < Layers; ++layer) {
            double below = tops_[layer][static_cast<size_t>(x * High)] - y;
            Color ground = Mix(far_, near_, Depth(layer));
            ground = Mix(ground, far_, 0.35 * (1 - Depth(layer)) * Smooth(below / 0.25));
            color = Mix(color, ground, Clamp01(below * High + 0.5));
        }
        return color;
    }

private:
    static constexpr int Layers = 5;
    static double Depth(int layer) { return layer / (Layers - 1.0); }

    Color far_, near_;
    std::vector<double> tops_[Layers];
};

}  // namespace

Image NightScene() {
    Hills hills(0.44, 0.30, 2.4, Hex(0x8a5a9c), Hex(0x1b2038), 40);
    return Image::FromShade(Wide, High, 16 / 9.0, 1, [&](double x, double y) {
        Color color = Gradient({{0.25, Hex(0xc77ba8)}, {0.38, Hex(0x7a4f98)}, {0.58, Hex(0x3b3377)}, {1, Hex(0x151b30)}}, y);
        double stars = Strewn(x * 26, y * 26, 1, [](double dx, double dy, double random) {
            double size = 0.012 + 0.05 * random * random * random * random;
            return Clamp01(1.5 - Length(dx, dy) / size) * (0.25 + 0.75 * random);
        });
        color = Mix(color, Hex(0xffffff), stars * Smooth((y - 0.35) * 2.2));

        double moonX = x - 1.34, moonY = y - 0.73, radius = Length(moonX, moonY);
        color = Mix(color, Hex(0xe9c8f0), 0.35 * Smooth(1 - radius / 0.42) * Smooth(1 - radius / 0.42));
        double lit = Smooth(0.5 + (moonX * 0.5 - moonY * 0.4 + 0.02) * -7);
        color = Mix(color, Mix(Hex(0x8f78c0), Hex(0xfff1e8), lit), Clamp01((0.115 - radius) * High + 0.5));
        // The ring passes behind the upper half of the planet.
        double ringX = moonX * 0.94 + moonY * 0.34, ringY = (moonY * 0.94 - moonX * 0.34) * 4.6;
        double ring = Length(ringX, ringY), density = ring > 0.178 && ring < 0.184 ? 0.25 : 0.8;
        double band = Clamp01((0.205 - ring) * 260) * Clamp01((ring - 0.158) * 260) * density;
        if (ringY < 0 || radius > 0.115) color = Mix(color, Hex(0xf6d9f2), band);

        return hills.DrawOver(color, x, y);
    });
}

Image SpringScene() {
    Hills hills(0.42, 0.26, 1.9, Hex(0xf2c9d0), Hex(0xcf8aa6), 140);
    return Image::FromShade(Wide, High, 16 / 9.0, 1, [&](double x, double y) {
        Color color = Gradient({{0.2, Hex(0xfff4e6)}, {0.5, Hex(0xfbe3dd)}, {1, Hex(0xeec3d2)}}, y);
        double sun = Length(x - 0.46, y - 0.66);
        color = Mix(color, Hex(0xfffaf0), 0.8 * Smooth(1 - sun / 0.5) * Smooth(1 - sun / 0.5));
        color = Mix(color, Hex(0xfffdf7), Clamp01((0.1 - sun) * High + 0.5));
        // Clouds: long, flat below, soft above.
        for (int layer = 0; layer < 3; ++layer) {
            double base = 0.58 + 0.13 * layer, over = y - base;
            double height = 0.10 * std::max(Ground(x * 2.1 + layer * 3.7, 80 + layer) - 0.72, 0.0);
            color = Mix(color, Hex(0xfffaf6), 0.75 * Clamp01((height - over) * 90) * Smooth(over * 40 + 0.5));
        }
        color = hills.DrawOver(color, x, y);
        double petals = Strewn(x * 7 + y * 2, y * 7, 9, [](double dx, double dy, double random) {
            double turnX = random * 2 - 1, turnY = std::sqrt(1 - turnX * turnX);
            double along = dx * turnX + dy * turnY, across = dy * turnX - dx * turnY;
            double size = 0.05 + 0.07 * random;
            // Pointed at one end, round at the other.
            return random < 0.35 ? 0 : Clamp01((size - Length(along, across * (2 + along / size))) * 150);
        });
        return Mix(color, Mix(Hex(0xfff1f4), Hex(0xe79ab6), 0.5 + 0.5 * Wave(x * 9, 5)), petals * 0.85);
    });
}

namespace {
constexpr int BannerWide = 1440, BannerHigh = 480;
}

// Diamonds, as in the product's sign, that light up along a wave.
Image NewsBanner() {
    return Image::FromShade(BannerWide, BannerHigh, 3, 1, [](double x, double y) {
        Color color = Mix(Hex(0x2a3f7c), Hex(0x6a4a9e), Clamp01(x / 3 + (y - 0.5) * 0.3));
        constexpr double Size = 0.125;
        double column = (x + y) / Size, row = (y - x) / Size;
        int i = static_cast<int>(std::floor(column)), j = static_cast<int>(std::floor(row));
        double middleX = (i - j) * Size / 2, middleY = (i + j + 1) * Size / 2;
        double crest = 0.5 + 0.7 * (Wave(middleX * 1.4, 21) - 0.5), light = Smooth(1 - std::abs(middleY - crest) * 2.6);
        double edge = std::min({column - i, i + 1 - column, row - j, j + 1 - row});
        double inside = Clamp01((edge - 0.07) * 22);
        Color lit = Mix(Hex(0x66c6ff), Hex(0xffb3e6), Clamp01(x / 3));
        return Mix(color, lit, inside * (0.06 + 0.75 * light * light * (0.45 + 0.55 * Chance(i, j))));
    });
}

// Lanes that come from a distant light, with notes on their way.
Image GameBanner() {
    return Image::FromShade(BannerWide, BannerHigh, 3, 1, [](double x, double y) {
        constexpr double Horizon = 0.74;
        double glow = Length((x - 1.5) * 0.5, y - Horizon);
        Color color = Gradient({{0, Hex(0x14102e)}, {Horizon, Hex(0x4a2a78)}, {1, Hex(0x1c1640)}}, y);
        color = Mix(color, Hex(0xff9ad5), 0.8 * Smooth(1 - glow / 0.55) * Smooth(1 - glow / 0.55));
        double below = Horizon - y;
        if (below <= 0.002) {
            double stars = Strewn(x * 22, y * 22, 3, [](double dx, double dy, double random) {
                return Clamp01(1.4 - Length(dx, dy) / (0.02 + 0.05 * random * random)) * random;
            });
            return Mix(color, Hex(0xffffff), stars * 0.8);
        }
        double distance = 0.3 / below, lane = (x - 1.5) * distance * 2.2, pixel = distance * 2.2 * 3 / BannerWide;
        double fade = Smooth(below * 4);
        double line = Clamp01(1.2 - std::abs(lane - std::floor(lane + 0.5)) / (0.012 + pixel));
        color = Mix(color, Hex(0x9be7ff), line * 0.55 * fade * Clamp01(0.04 / pixel));
        int laneIndex = static_cast<int>(std::floor(lane)), step = static_cast<int>(std::floor(distance * 3));
        double across = lane - laneIndex, along = distance * 3 - step;
        if (std::abs(laneIndex + 0.5) < 5 && Chance(laneIndex, step + 60) > 0.66) {
            double note = Clamp01((0.40 - std::abs(across - 0.5)) * 18) * Clamp01((0.17 - std::abs(along - 0.5)) * 14);
            color = Mix(color, Chance(laneIndex, step) > 0.5 ? Hex(0x7df3ff) : Hex(0xffd0f0), note * fade);
        }
        return color;
    });
}

}  // namespace Assets
