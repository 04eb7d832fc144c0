// Measures how much of the screen scripts paint. A quad costs as much as the area it covers: without a graphics card, a
// frame with a few hundred thousand large quads takes minutes.
#pragma once
#include <functional>

#include "Commands/Allowance.h"
#include "Commands/Sprite.h"

namespace Vantrel::Runtimes {

// Measures quads that are drawn with one transform. 1 is the area of the screen.
class Coverage {
public:
    explicit Coverage(const Matrix4x4& place);

    // The whole area, including what lies off the screen.
    float SizeOf(const CornerMatrix& quad) const {
        return scale_ > 0 ? Measure(quad.P1(), quad.P2(), quad.P3(), quad.P4()) * scale_ : Place(quad).size;
    }
    float SeenOf(const CornerMatrix& quad) const;  // the visible area, or a bit more

    // Charges the quads of `items` to what scripts may paint in this frame.
    template <class Items, class GetQuad> static void Take(const Matrix4x4& place, const Items& items, GetQuad getQuad) {
        Coverage coverage(place);
        constexpr double Usual = 30;  // below this, the visible area need not be computed, which takes ten times as long
        double size = 0, seen = 0;
        for (const auto& item : items) size += coverage.SizeOf(std::invoke(getQuad, item));
        if (size < Usual) return Allowance::Cover(size);
        for (const auto& item : items) seen += coverage.SeenOf(std::invoke(getQuad, item));
        Allowance::Cover(seen);
    }

    // Twice the area of the quad's two triangles, which share the diagonal from p1 to p3.
    static float Measure(Vector2 p1, Vector2 p2, Vector2 p3, Vector2 p4) {
        Vector2 middle = p3 - p1, second = p2 - p1, fourth = p4 - p1;
        return std::abs(second.x * middle.y - second.y * middle.x) + std::abs(fourth.x * middle.y - fourth.y * middle.x);
    }

private:
    struct Picture {
        Vector2 min, max;  // the screen reaches from -1 to 1
        float size;        // NaN if a corner's position is NaN
    };
    Picture Place(const CornerMatrix& quad) const;

    Vector3 x_, y_, w_;  // factors for a corner's (x, y, 1): their sums are its projected x, y and w
    float scale_ = 0;    // turns what Measure returns into screens; 0 in perspective, where it differs for each quad
};

}  // namespace Vantrel::Runtimes
