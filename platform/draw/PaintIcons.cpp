#include "draw/PaintIcons.h"

namespace Vantrel::Draw {

// Each shape is a function that returns a point's distance from its edge, negative inside. Subtracting from it adds a rim.
static float Length(Vector2 v) { return std::hypot(v.x, v.y); }

// A line with round ends, two radii thick.
static float Stroke(Vector2 point, Vector2 from, Vector2 to, float radius) {
    Vector2 along = to - from, offset = point - from;
    float t = (offset.x * along.x + offset.y * along.y) / (along.x * along.x + along.y * along.y);
    return Length(offset - along * std::clamp(t, 0.0f, 1.0f)) - radius;
}

static float Hand(Vector2 point) {
    float palm = Length({std::max(std::abs(point.x - 0.06f) - 0.22f, 0.0f), std::max(std::abs(point.y + 0.42f) - 0.12f, 0.0f)}) - 0.25f;
    float fingers = std::min({Stroke(point, {-0.275f, 0.765f}, {-0.275f, -0.4f}, 0.12f),
        Stroke(point, {-0.04f, 0.14f}, {-0.04f, -0.4f}, 0.125f), Stroke(point, {0.2f, 0.08f}, {0.2f, -0.4f}, 0.125f),
        Stroke(point, {0.42f, -0.02f}, {0.42f, -0.4f}, 0.11f)});
    float thumb = Stroke(point, {-0.56f, -0.08f}, {-0.2f, -0.5f}, 0.11f);
    return std::min({palm, fingers, thumb});
}

static float Arrow(Vector2 point) {
    return std::min({Stroke(point, {0, 0.665f}, {0, -0.7f}, 0.11f), Stroke(point, {0, 0.665f}, {-0.45f, 0.215f}, 0.11f),
        Stroke(point, {0, 0.665f}, {0.45f, 0.215f}, 0.11f)});
}

Handle<Texture> DrawPaintIcons() {
    constexpr int Side = 256;
    auto texture = New<Texture>(2 * Side, 2 * Side, PixelFormat::Coverage, Filter::Smooth);
    for (int y = 0; y < 2 * Side; ++y) {
        for (int x = 0; x < 2 * Side; ++x) {
            Vector2 point{(x % Side + 0.5f) * 2 / Side - 1, (y % Side + 0.5f) * 2 / Side - 1};
            float distance = x < Side ? Hand(point) : Arrow(point);
            if (y < Side) distance -= 0.08f;
            texture->Pixels()[y * 2 * Side + x] = static_cast<uint8_t>(std::clamp(0.5f - distance * Side / 2, 0.0f, 1.0f) * 255);
        }
    }
    return texture;
}

}  // namespace Vantrel::Draw
