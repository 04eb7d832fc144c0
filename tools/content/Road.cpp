// The road: notes come from the horizon to a line. Light on glass, at night.
#include "Games.h"
#include "Scenes.h"
#include "Shapes.h"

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

Pixel Star(double x, double y) {
    double ray = std::pow(std::abs(x), 0.55) + std::pow(std::abs(y), 0.55);
    return Tint(White, (0.96 - ray) * 6);
}

// Dark glass, which the light catches at its edge.
Pixel Plate(double x, double y) {
    double distance = std::hypot(x, y);
    return Tint(Blend(Night, Blue, Smooth((distance - 0.8) / 0.12) * 0.8), 0.85 * Smooth((0.95 - distance) / 0.03));
}

// A star with a glow, that leads the finger.
Pixel Comet(double x, double y) {
    double star = Star(x, y)[3], glow = std::pow(std::max(0.0, 1 - std::hypot(x, y)), 2);
    return Tint(Blend(Green, White, star + glow), std::max(star, glow));
}

Atlas DrawSkin() {
    return MakeSkin({
        {"Tap", Note(Blue, 1.5, 0.5)},
        {"Drag", Note(Green, 1.1, 0.32)},
        {"Flick", Note(Pink, 1.5, 0.5)},
        {"Arrow", Arrow(Pink)},
        {"Panel", Plain(Night, 0.8)},
        {"Road", Way(Night, Blue, White)},
        {"Beam", Beam(Blue)},
        {"Band", Band(Green, 0.4)},
        {"Band Held", Band(Blend(Green, White, 0.35), 0.72)},
        {"Seam", Seam(Blue)},
        {"Line", Line(Blue)},
        {"Round Tap", Note(Blue, 0.62, 0.62)},
        {"Round Drag", Note(Green, 0.56, 0.56)},
        {"Tap Ring", Circle(Blue)},
        {"Drag Ring", Circle(Green)},
        {"Pad", Plate},
        {"Guide", Comet},
        {"Light", Light(Blue, 0.6)},
        {"Trail", Light(Green, 1.4)},
        {"Trail Held", Light(Blend(Green, White, 0.5), 2)},
    });
}

Atlas DrawParticles() {
    return MakeParticles(Star,
        {Burst("Perfect", "#8fdcff", OwnShape, 12, 0.75, 0.1), Burst("Hit", "#8fdcff", Dot, 6, 0.6, 0),
            Burst("Drag", "#a8ffd0", Dot, 6, 0.6, 0), Burst("Flick", "#ff86b4", OwnShape, 14, 0.55, 0.8),
            Ripple("Empty", "#ffffff", 0.4), Glow("Hold", "#a8ffd0", "#d8ffe8", OwnShape)});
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
    Scene night = {"A clear night <ja> 晴れた夜", Assets::NightScene(), "#151b30", "#00000060"};
    Scene spring = {"Hills in spring <ja> 春の丘", Assets::SpringScene(), "#fbe9e7", "#5a1f5a70"};
    return {
        .name = "road",
        .title = "Road <ja> 道",
        .subtitle = "Tap, drag and flick <ja> タップ、ドラッグ、フリック",
        .skin = {"Light on glass <ja> ガラスに映る光", DrawSkin()},
        .background = night,
        .effect = {"Wood and glass <ja> 木とガラス", PlayClips()},
        .particle = {"Stars <ja> 星", DrawParticles()},
        .levels = {{"Lanterns", spring}, {"Comet", night}},
    };
}

}  // namespace Content
