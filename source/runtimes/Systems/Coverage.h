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
    explicit Coverage(const Matrix4x4& transform);

    // The whole area, including what lies off the screen.
    float AreaOf(const CornerMatrix& quad) const {
        return scale_ > 0 ? DoubleArea(quad.P1(), quad.P2(), quad.P3(), quad.P4()) * scale_ : Project(quad).area;
    }
    float VisibleAreaOf(const CornerMatrix& quad) const;  // or a bit more

    // Charges the quads of `items` to what scripts may paint in this frame.
    template <class Items, class GetQuad>
    static void Charge(const Matrix4x4& transform, const Items& items, GetQuad getQuad) {
        Coverage coverage(transform);
        constexpr double Usual = 30;  // below this, the visible area need not be computed, which takes ten times as long
        double area = 0, visibleArea = 0;
        for (const auto& item : items) area += coverage.AreaOf(std::invoke(getQuad, item));
        if (area < Usual) return Allowance::CountScreens(area);
        for (const auto& item : items) visibleArea += coverage.VisibleAreaOf(std::invoke(getQuad, item));
        Allowance::CountScreens(visibleArea);
    }

    // Twice the area of the quad's two triangles, which share the diagonal from p1 to p3.
    static float DoubleArea(Vector2 p1, Vector2 p2, Vector2 p3, Vector2 p4) {
        Vector2 middle = p3 - p1, second = p2 - p1, fourth = p4 - p1;
        return std::abs(second.x * middle.y - second.y * middle.x) + std::abs(fourth.x * middle.y - fourth.y * middle.x);
    }

private:
    struct Projection {
        Vector2 min, max;  // the screen reaches from -1 to 1
        float area;        // NaN if a corner's position is NaN
    };
    Projection Project(const CornerMatrix& quad) const;

    Vector3 x_, y_, w_;  // factors for a corner's (x, y, 1): their sums are its projected x, y and w
    float scale_ = 0;    // turns what DoubleArea returns into screens; 0 in perspective, where it differs for each quad
};

}  // namespace Vantrel::Runtimes
