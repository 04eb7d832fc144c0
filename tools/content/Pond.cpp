// The pond: notes are lilies anywhere on the water, and rings close in on them. A summer night, seen from above.
#include "Games.h"
#include "Shapes.h"

namespace Content {

namespace {

using namespace Assets;

constexpr double FullTurn = 2 * std::numbers::pi;
constexpr Color Rose = Hex(0xff7fb0), Moon = Hex(0xfff3c9), Dew = Hex(0x7fe9ff), Spark = Hex(0xd8ff6a),
                Orange = Hex(0xffb07f), Deep = Hex(0x0c2b3a);

// How far a direction is from the middle of the nearest of so many petals: 0 to 1.
double FromPetal(double x, double y, int count, double turn) {
    double place = (std::atan2(y, x) / FullTurn + turn) * count;
    return std::abs(place - std::floor(place) - 0.5) * 2;
}

// A lily from above: petals in two rows around a golden heart.
Pixel Lily(double x, double y) {
    double distance = std::hypot(x, y);
    Color color = Rose;
    double seen = 0;
    for (int row = 0; row < 2; ++row) {
        double reach = row ? 0.64 : 0.92, off = FromPetal(x, y, 8, row / 16.0);
        double edge = reach * (1 - 0.42 * std::pow(off, 2.2)) - distance, inside = Clamp01(edge / 0.02);
        Color petal = Blend(
            Blend(Rose, Hex(0xc63d7f), 0.7 - distance / reach), Hex(0xfff0f6), std::pow(distance / reach, 2) * 0.9);
        petal = Blend(petal, Hex(0x8f2a63), 0.55 * Smooth((off - 0.72) / 0.28));  // the fold between two
        color = Blend(color, petal, inside);
        seen = std::max(seen, inside);
    }
    double heart = Clamp01((0.2 - distance) / 0.03);
    return Tint(Blend(color, Blend(Hex(0xffd34d), Hex(0xfff6c2), 1 - distance / 0.16), heart), seen);
}

// The leaf under a lily, with the notch that water lilies have.
Pixel Leaf(double x, double y) {
    double distance = std::hypot(x, y), notch = std::abs(std::atan2(y, -x)) - 0.16;
    double seen = Clamp01((0.94 - distance) / 0.02) * Clamp01(notch * distance / 0.02);
    double vein = Smooth(1 - std::abs(FromPetal(x, y, 12, 0) - 1) * distance / 0.045) * Smooth(distance * 3);
    Color color = Blend(Hex(0x1d5a4c), Hex(0x3f9a74), distance * 0.8 + vein * 0.4);
    return Tint(Blend(color, Hex(0xa8e6b8), Smooth((distance - 0.86) / 0.08) * 0.7), seen);
}

Pixel Bubble(double x, double y) {
    double distance = std::hypot(x, y), rim = Smooth((distance - 0.5) / 0.36), shine = std::hypot(x + 0.3, (y - 0.36) * 1.2);
    Color color = Blend(Dew, White, 0.25 * rim + Smooth(1.4 - shine / 0.16));
    return Tint(color, Clamp01((0.88 - distance) / 0.025) * (0.32 + 0.6 * rim + Smooth(1.4 - shine / 0.16)));
}

// A body of light between two wings.
Pixel Firefly(double x, double y) {
    double body = std::hypot(x * 1.9, y), wing = std::hypot((std::abs(x) - 0.34) * 1.9, (y - 0.2 + std::abs(x) * 0.3) * 3.4);
    double glow = std::pow(std::max(0.0, 1 - std::hypot(x, y)), 1.5), core = Smooth((0.5 - body) / 0.12);
    double wings = Clamp01((0.5 - wing) / 0.05) * 0.6;
    return Tint(Blend(Blend(Spark, White, wings), Hex(0xfffff0), core), std::max({core, wings, glow * 0.9}));
}

// A flower on its leaf, flattened as if seen from far away over the water.
Shade Flat(const Shade& flower) {
    return [=](double x, double y) {
        Pixel top = flower(x * 0.62, y * 1.24), below = Leaf(x / 2, y);
        Color color = Blend({below[0], below[1], below[2]}, {top[0], top[1], top[2]}, top[3]);
        return Tint(color, std::max(top[3], below[3]));
    };
}
Pixel OrangeLily(double x, double y) {
    auto [red, green, blue, opacity] = Lily(x, y);
    return {red, blue, green, opacity};
}

Atlas DrawSkin() {
    return MakeSkin({
        {"Tap", Flat(Lily)},
        {"Drag", [](double x, double y) { return Bubble(x / 1.5, y * 1.2); }},
        {"Flick", Flat(OrangeLily)},
        {"Arrow", Arrow(Orange)},
        {"Panel", Plain(Deep, 0.85)},
        {"Road", Way(Deep, Dew, Hex(0xa8e6b8))},
        {"Beam", Beam(Moon)},
        {"Band", Band(Spark, 0.3)},
        {"Band Held", Band(Hex(0xf8ffd0), 0.6)},
        {"Seam", Seam(Dew)},
        {"Line", Line(Moon)},
        {"Round Tap", Lily},
        {"Round Drag", Bubble},
        {"Tap Ring", Circle(Moon)},
        {"Drag Ring", Circle(Dew)},
        {"Pad", Leaf},
        {"Guide", Firefly},
        {"Light", Light(Moon, 0.8)},
        {"Trail", Light(Spark, 1.4)},
        {"Trail Held", Light(Hex(0xf8ffd0), 2)},
    });
}

Atlas DrawParticles() {
    auto petal = [](double x, double y) {
        double width = 0.5 * std::sqrt(std::max(0.0, 1 - y * y)) * (1 + 0.4 * y);
        return Tint(Blend(White, Hex(0xffd0e2), 0.5 - y * 0.5), (width - std::abs(x)) / 0.05);
    };
    return MakeParticles(petal,
        {Burst("Perfect", "#ffb3d1", OwnShape, 10, 0.75, 0), Burst("Hit", "#bfe9ff", Dot, 8, 0.6, 0),
            Burst("Drag", "#8ff0ff", Dot, 7, 0.5, 0.1), Burst("Flick", "#ffc08f", OwnShape, 12, 0.55, 0.8),
            Ripple("Empty", "#bfe9ff", 0.6), Glow("Hold", "#e4ff8a", "#fbffd8", Dot)});
}

// Drops, plucked wood and a far bell.
std::vector<Clip> PlayClips() {
    const Instrument Reed = {{{1, 1, 0.09}, {3.93, 0.25, 0.025}, {9.2, 0.08, 0.01}}, 0.001, 0.05};
    const Instrument Far = {{{1, 1, 0.28}, {2.76, 0.2, 0.12}}, 0.002, 0.12};
    auto sound = [](double seconds) { return Sound(48000, seconds); };
    // A drop's tone rises while it falls silent.
    auto drop = [&](double volume, double from, double to) { return sound(0.45).Thump(0, 0.035, volume, from, to); };
    Sound hold = sound(1);
    for (int i = 0; i < 10; ++i) hold.Note(Far, 86 + i % 2 * 5, i * 0.1, 0.06, 0.04, i % 2 ? 0.5 : -0.5);
    return {
        {"Perfect", drop(0.3, 620, 1500).Note(Reed, 81, 0, 0.15, 0.3).Note(Far, 93, 0.01, 0.15, 0.06)},
        {"Hit", drop(0.32, 420, 900).Note(Reed, 74, 0, 0.1, 0.2)},
        {"Drag", drop(0.26, 1000, 2100).Note(Far, 88, 0, 0.1, 0.07)},
        {"Flick", drop(0.3, 500, 2600).Note(Reed, 86, 0, 0.1, 0.2).Note(Far, 98, 0.05, 0.15, 0.08)},
        {"Empty", drop(0.12, 260, 480)},
        {"Hold", hold},
    };
}

struct Water {
    Color light, deep, wave, star, leaf, leafRim;
};
constexpr Water Night = {Hex(0x1d5566), Hex(0x081a2b), Hex(0x3d8090), Hex(0xd6f2ff), Hex(0x0d3038), Hex(0x1c5a52)};
constexpr Water Dusk = {Hex(0xa3567a), Hex(0x2a1638), Hex(0xf0a070), Hex(0xffe2b0), Hex(0x2c1c3c), Hex(0x6a4458)};

// Still water with a light in it, and leaves along the shore.
Image DrawScene(const Water& water) {
    constexpr double Wide = 16 / 9.0;
    return Image::FromShade(1920, 1080, Wide, 1, [&](double x, double y) {
        double toMoon = std::hypot(x - Wide / 2, (y - 0.55) * 1.1);
        Color color = Mix(water.light, water.deep, Smooth(toMoon * 1.15));
        // Long, soft waves.
        double row = y * 26 + Wave(x * 2, 3), across = std::abs(2 * (row - std::floor(row)) - 1);
        double wave = Ground(x * 3, 11 + static_cast<int>(row)) - 0.75;
        color = Blend(color, water.wave, 0.16 * Smooth(wave * 2) * Smooth(1 - across) * Smooth(1.1 - toMoon));
        double stars = Strewn(x * 16, y * 16, 5, [](double dx, double dy, double random) {
            return Clamp01(1.4 - std::hypot(dx * 0.6, dy * 2) / (0.03 + 0.05 * random * random)) * random * random;
        });
        color = Blend(color, water.star, stars * 0.35);
        for (int layer = 0; layer < 2; ++layer) {
            double scale = 5.5 - layer * 2;
            double light = 0, leaf = Strewn(x * scale, y * scale, 31 + layer * 9, [&](double dx, double dy, double random) {
                double size = 0.2 + 0.3 * random, distance = Length(dx, dy);
                if (distance > size + 0.01) return 0.0;
                // They lie thick at the shore and thin out towards the middle.
                double atX = x - dx / scale, atY = y - dy / scale;
                if (random > 1.9 * std::max(std::abs(atX / Wide - 0.5), std::abs(atY - 0.5)) * 2 - 1.15) return 0.0;
                double notch = std::abs(std::remainder(std::atan2(dy, dx) + random * 40, FullTurn)) - 0.2;
                double seen = Clamp01((size - distance) * 1080 / scale) * Clamp01(notch * distance * 300);
                if (seen > 0) light = std::max(light, distance / size);
                return seen;
            });
            color = Blend(color, Mix(water.leaf, water.leafRim, light * light), leaf * 0.9);
        }
        return color;
    });
}

}  // namespace

Game MakePond() {
    Scene night = {"Dark water <ja> 夜の水面", DrawScene(Night), "#081a2b", "#00000020"};
    Scene dusk = {"The last light <ja> 日暮れの光", DrawScene(Dusk), "#2a1638", "#00000038"};
    return {
        .name = "pond",
        .title = "Pond <ja> 池",
        .subtitle = "Lilies, bubbles and fireflies <ja> 睡蓮と泡とホタル",
        .skin = {"Flowers of the night <ja> 夜の花", DrawSkin()},
        .background = night,
        .effect = {"Drops and reeds <ja> しずくと葦", PlayClips()},
        .particle = {"Petals <ja> 花びら", DrawParticles()},
        .levels = {{"Moon", night}, {"Frogs", dusk}},
    };
}

}  // namespace Content
