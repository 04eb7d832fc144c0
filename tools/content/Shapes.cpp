#include "Shapes.h"

namespace Content {

using Assets::Clamp01;

Shade Circle(Color color) {
    return [=](double x, double y) {
        double off = std::abs(std::hypot(x, y) - 0.86), core = Clamp01(1.6 - off / 0.028);
        return Tint(Blend(color, White, core * 0.6), std::max(core, 0.55 * std::pow(std::max(0.0, 1 - off / 0.13), 2)));
    };
}

Shade Light(Color color, double opacity) {
    return [=](double x, double y) { return Tint(color, opacity * std::pow(std::max(0.0, 1 - std::hypot(x, y)), 1.7)); };
}

Shade Arrow(Color color) {
    return [=](double x, double y) {
        double out = std::abs(y + std::abs(x) * 0.8 - 0.35) - 0.16, side = std::abs(x) - 0.75;
        return Tint(Blend(color, White, 0.6), 1 - std::max(out, side) / 0.04);
    };
}

Shade Plain(Color color, double opacity) {
    return [=](double, double) { return Tint(color, opacity); };
}

Shade Way(Color ground, Color light, Color edge) {
    return [=](double x, double y) {
        double rim = Smooth((std::abs(x) - 1.9) / 0.03), outside = Smooth((std::abs(x) - 1.94) / 0.04);
        return Tint(Blend(Blend(ground, light, 0.08 * (1 - std::abs(x) / 2)), edge, rim),
            (0.78 + 0.2 * rim) * (1 - outside) * Smooth((1 - y) / 0.8));
    };
}

Shade Beam(Color color) {
    return [=](double x, double y) {
        return Tint(Blend(color, White, 0.5), 0.8 * Smooth((1 - y) / 2) * Smooth((0.5 - std::abs(x)) / 0.15));
    };
}

Shade Seam(Color color) {
    return [=](double x, double) { return Tint(Blend(color, White, 0.5), 0.4 * Smooth((0.5 - std::abs(x)) / 0.4)); };
}

Shade Line(Color color) {
    return [=](double x, double y) {
        double core = Smooth((0.3 - std::abs(y)) / 0.1), glow = std::pow(std::max(0.0, 1 - std::abs(y)), 2) * 0.6;
        return Tint(Blend(color, White, core), std::max(core, glow) * Smooth((32 - std::abs(x)) / 3));
    };
}

Shade Band(Color color, double inside) {
    return [=](double x, double) {
        double edge = Smooth((std::abs(x) - 0.72) / 0.1) * Smooth((0.98 - std::abs(x)) / 0.08);
        return Tint(Blend(color, White, edge * 0.6), (std::abs(x) < 0.8 ? inside : 0) + edge);
    };
}

}  // namespace Content
