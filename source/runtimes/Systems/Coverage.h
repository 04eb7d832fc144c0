// How much of the screen is painted by what scripts draw. A quad costs what it covers, however short the call, and without a
// graphics card a frame of a few hundred thousand large ones takes minutes.
#pragma once
#include <functional>

#include "Commands/Allowance.h"
#include "Commands/Sprite.h"

namespace Vantrel::Runtimes {

// Of quads that are drawn through one transform, in screens.
class Coverage {
public:
    explicit Coverage(const Matrix4x4& place);

    // As if the screen had no edges.
    float SizeOf(const CornerMatrix& quad) const {
        return scale_ > 0 ? Measure(quad.P1(), quad.P2(), quad.P3(), quad.P4()) * scale_ : Place(quad).size;
    }
    float SeenOf(const CornerMatrix& quad) const;  // on the screen, or a bit more

    // Takes what has such quads from what the scripts may paint in this frame.
    template <class Items, class GetQuad> static void Take(const Matrix4x4& place, const Items& items, GetQuad getQuad) {
        Coverage coverage(place);
        constexpr double Usual = 30;  // then nobody has to know what is seen, which takes ten times as long
        double size = 0, seen = 0;
        for (const auto& item : items) size += coverage.SizeOf(std::invoke(getQuad, item));
        if (size < Usual) return Allowance::Cover(size);
        for (const auto& item : items) seen += coverage.SeenOf(std::invoke(getQuad, item));
        Allowance::Cover(seen);
    }

    // Twice the size of its two triangles, which meet between the first corner and the third.
    static float Measure(Vector2 p1, Vector2 p2, Vector2 p3, Vector2 p4) {
        Vector2 middle = p3 - p1, second = p2 - p1, fourth = p4 - p1;
        return std::abs(second.x * middle.y - second.y * middle.x) + std::abs(fourth.x * middle.y - fourth.y * middle.x);
    }

private:
    struct Picture {
        Vector2 min, max;  // the screen reaches from -1 to 1
        float size;        // no number where a corner lies nowhere
    };
    Picture Place(const CornerMatrix& quad) const;

    Vector3 x_, y_, w_;  // of a corner, from its x, its y and 1
    float scale_ = 0;    // of all quads; 0 in perspective, where each has its own
};

}  // namespace Vantrel::Runtimes
