// What scripts draw: textured quads, each given by its four corners.
#pragma once
#include <array>
#include <string_view>

#include "base/Geometry.h"

namespace Vantrel::Runtimes {

// Four corners, or eight factors for them: (x1, y1, x2, y2) and (x4, y4, x3, y3). Corner 1 takes the left bottom of the
// texture rectangle, 2 the left top, 3 the right top and 4 the right bottom.
struct CornerMatrix {
    Vector4 left, right;

    static constexpr CornerMatrix Of(float x1, float y1, float x2, float y2, float x3, float y3, float x4, float y4) {
        return {{x1, y1, x2, y2}, {x4, y4, x3, y3}};
    }
    static constexpr CornerMatrix Of(Vector2 p1, Vector2 p2, Vector2 p3, Vector2 p4) {
        return Of(p1.x, p1.y, p2.x, p2.y, p3.x, p3.y, p4.x, p4.y);
    }
    constexpr Vector2 P1() const { return {left.x, left.y}; }
    constexpr Vector2 P2() const { return {left.z, left.w}; }
    constexpr Vector2 P3() const { return {right.z, right.w}; }
    constexpr Vector2 P4() const { return {right.x, right.y}; }
    bool operator==(const CornerMatrix&) const = default;
};

// The left and right u, then the bottom and top v of a part of a texture.
using TextureRectangle = Vector4;

// A sprite of a skin. The skin may move the corners: each coordinate becomes a sum of all eight, each times a factor.
class Sprite {
public:
    // The factors for each coordinate, in their usual order: x1, y1, x2 ... y4.
    Sprite(TextureRectangle uv, const std::array<CornerMatrix, 8>& factors);
    CornerMatrix Transform(const CornerMatrix& corners) const;

    TextureRectangle uv;

private:
    std::array<std::array<float, 8>, 8> factors_;  // [input coordinate][output coordinate]
};

// An instruction icon of tutorials. Its texture has a column for each icon: the foreground above the background.
struct Icon {
    static constexpr int Count = 2;
    constexpr Icon(int column, Vector2 offset)
        : foregroundUV{column / float{Count}, (column + 1) / float{Count}, 0.5f, 1},
          backgroundUV{column / float{Count}, (column + 1) / float{Count}, 0, 0.5f}, offset(offset) {}
    static const Icon* Find(std::string_view name);  // null when there is none

    TextureRectangle foregroundUV, backgroundUV;
    Vector2 offset;  // the point of the icon, from -1 to 1 both ways, that lies at the painted position
};

// Edges of curved quads, at t from 0 to 1.
namespace DrawUtils {
constexpr Vector2 GetLinearPoint(Vector2 from, Vector2 to, float t) { return from + (to - from) * t; }
constexpr Vector2 GetQuadraticBezierPoint(Vector2 from, Vector2 to, Vector2 control, float t) {
    return GetLinearPoint(GetLinearPoint(from, control, t), GetLinearPoint(control, to, t), t);
}
}  // namespace DrawUtils

}  // namespace Vantrel::Runtimes
