// The road: notes come from the horizon to a line. Light on glass, at night.
#include "Games.h"
#include "Scenes.h"

namespace Content {

namespace {

constexpr Color Blue = {0.25, 0.72, 1}, Green = {0.35, 0.95, 0.6}, Pink = {1, 0.36, 0.62}, Night = {0.05, 0.06, 0.14};

// How far outside a rounded box a point lies.
double FromBox(double x, double y, double halfWidth, double halfHeight, double radius) {
    double outX = std::abs(x) - halfWidth + radius, outY = std::abs(y) - halfHeight + radius;
    return std::hypot(std::max(outX, 0.0), std::max(outY, 0.0)) + std::min(std::max(outX, outY), 0.0) - radius;
}

// A bright pill with a rim and a glow around it.
Shade Note(Color color, double halfWidth, double halfHeight) {
    return [=](double x, double y) {
        double out = FromBox(x, y, halfWidth, halfHeight, halfHeight);
        double rim = Smooth((out + 0.16) / 0.05);
        Color inner = Blend(Blend(color, White, 0.35 + 0.3 * y), White, rim);
        if (out < 0) return Tint(inner, 1);
        return Tint(
            Blend(White, color, out / 0.04), std::max(1 - out / 0.03, 0.65 * std::pow(std::max(0.0, 1 - out / 0.42), 2)));
    };
}

Shade Band(Color color, double inside) {
    return [=](double x, double) {
        double edge = Smooth((std::abs(x) - 0.72) / 0.1) * Smooth((0.98 - std::abs(x)) / 0.08);
        return Tint(Blend(color, White, edge * 0.6), (std::abs(x) < 0.8 ? inside : 0) + edge);
    };
}

Atlas DrawSkin() {
    std::vector<Piece> pieces = {
        {"Tap", 0, 0, 256, 128, Note(Blue, 1.5, 0.5)},
        {"Drag", 256, 0, 256, 128, Note(Green, 1.1, 0.32)},
        {"Flick", 512, 0, 256, 128, Note(Pink, 1.5, 0.5)},
        {"Arrow", 768, 0, 128, 128,
            [](double x, double y) {
                double out = std::abs(y + std::abs(x) * 0.8 - 0.35) - 0.16;
                double side = std::abs(x) - 0.75;
                return Tint(Blend(Pink, White, 0.6), 1 - std::max(out, side) / 0.04);
            }},
        {"Road", 0, 128, 512, 256,
            [](double x, double y) {
                double edge = Smooth((std::abs(x) - 1.9) / 0.03), outside = Smooth((std::abs(x) - 1.94) / 0.04);
                double light = 0.08 * (1 - std::abs(x) / 2);
                return Tint(Blend(Blend(Night, Blue, light), White, edge),
                    (0.78 + 0.2 * edge) * (1 - outside) * Smooth((1 - y) / 0.35));
            }},
        {"Beam", 512, 128, 128, 256,
            [](double x, double y) {
                return Tint(Blend(Blue, White, 0.5), 0.8 * Smooth((1 - y) / 2) * Smooth((0.5 - std::abs(x)) / 0.15));
            }},
        {"Band", 640, 128, 128, 128, Band(Green, 0.4), 30},
        {"Band Held", 768, 128, 128, 128, Band(Blend(Green, White, 0.35), 0.72), 30},
        {"Seam", 896, 128, 64, 128,
            [](double x, double) { return Tint(Blend(Blue, White, 0.5), 0.4 * Smooth((0.5 - std::abs(x)) / 0.4)); }},
        {"Panel", 896, 0, 64, 64, [](double, double) { return Tint(Night, 0.8); }},
        {"Line", 0, 384, 1024, 32,
            [](double x, double y) {
                double core = Smooth((0.3 - std::abs(y)) / 0.1), glow = std::pow(std::max(0.0, 1 - std::abs(y)), 2) * 0.6;
                return Tint(Blend(Blue, White, core), std::max(core, glow) * Smooth((32 - std::abs(x)) / 3));
            }},
    };
    return MakeSkin(pieces, 1024, 512);
}

Atlas DrawParticles() {
    auto star = [](double x, double y) {
        double ray = std::pow(std::abs(x), 0.55) + std::pow(std::abs(y), 0.55);
        return Tint(White, (0.96 - ray) * 6);
    };
    return MakeParticles(star,
        {Burst("Burst", "#8fdcff", Own, 12, 0.75, 0.1), Burst("Spark", "#a8ffd0", Dot, 6, 0.6, 0),
            Burst("Gust", "#ff86b4", Own, 14, 0.55, 0.8), Ripple("Ripple", "#ffffff", 0.4),
            Glow("Glow", "#a8ffd0", "#d8ffe8", Own)});
}

std::vector<Clip> PlayClips() {
    const Instrument Wood = {{{1, 1, 0.05}, {2.7, 0.4, 0.02}, {5.1, 0.2, 0.01}}, 0.001, 0.03};
    const Instrument Glass = {{{1, 1, 0.16}, {2.01, 0.4, 0.09}, {4.2, 0.2, 0.04}}, 0.001, 0.1};
    auto sound = [](double seconds) { return Sound(48000, seconds); };
    Sound hold = sound(1);
    for (int i = 0; i < 20; ++i) hold.Note(Glass, 74 + i % 2 * 7, i * 0.05, 0.05, 0.05, i % 2 ? 0.4 : -0.4);
    return {
        {"Perfect",
            sound(0.4).Note(Wood, 84, 0, 0.1, 0.35).Note(Glass, 91, 0, 0.2, 0.14).Noise(0, 0.012, 0.5, 3000, 14000)},
        {"Hit", sound(0.25).Note(Wood, 79, 0, 0.1, 0.3).Noise(0, 0.012, 0.35, 2000, 9000)},
        {"Drag", sound(0.3).Note(Glass, 86, 0, 0.1, 0.14).Noise(0, 0.01, 0.2, 5000, 15000)},
        {"Flick",
            sound(0.5).Note(Glass, 88, 0, 0.1, 0.14).Note(Glass, 95, 0.04, 0.2, 0.14).Noise(0, 0.05, 0.5, 2500, 12000)},
        {"Empty", sound(0.15).Note(Wood, 67, 0, 0.05, 0.08)},
        {"Hold", hold},
    };
}

}  // namespace

Game MakeRoad() {
    Scene night = {"A clear night", Assets::NightScene(), "#151b30", "#00000060"};
    Scene spring = {"Hills in spring", Assets::SpringScene(), "#fbe9e7", "#1b203880"};
    return {
        .name = "road",
        .title = "Road",
        .subtitle = "Tap, drag and flick",
        .skin = {"Light on glass", DrawSkin()},
        .background = night,
        .effect = {"Wood and glass", PlayClips()},
        .particle = {"Stars", DrawParticles()},
        .levels = {{"Lanterns", spring}, {"Comet", night}},
    };
}

}  // namespace Content
