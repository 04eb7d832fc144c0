#include "Systems/Quads.h"

namespace Vantrel::Runtimes {

void StandardVertex::Fill(StandardVertex* quad, TextureRectangle uv, const CornerMatrix& corners, float alpha) {
    for (Vector2 position : {corners.P1(), corners.P2(), corners.P3(), corners.P4()}) *quad++ = {position, alpha, uv, corners};
}

// The weights grow to infinity as a quad approaches a triangle. This limit is more than it takes to draw one.
static constexpr float MostWeight = 10'000;

// The weights follow from where the diagonals intersect.
void ProjectedVertex::Fill(ProjectedVertex* quad, TextureRectangle uv, const CornerMatrix& corners, float alpha) {
    Vector2 p1 = corners.P1(), p2 = corners.P2(), p3 = corners.P3(), p4 = corners.P4();
    auto fill = [&](float q1, float q2, float q3, float q4) {
        quad[0] = {p1, alpha, {uv.x * q1, uv.z * q1, q1}};
        quad[1] = {p2, alpha, {uv.x * q2, uv.w * q2, q2}};
        quad[2] = {p3, alpha, {uv.y * q3, uv.w * q3, q3}};
        quad[3] = {p4, alpha, {uv.y * q4, uv.z * q4, q4}};
    };
    if (p1 + p3 == p2 + p4) return fill(2, 2, 2, 2);  // most quads are parallelograms, whose diagonals bisect each other
    Vector2 first = p1 - p3, second = p2 - p4;
    float cross = first.x * second.y - first.y * second.x;
    if (cross == 0) return fill(2, 2, 2, 2);  // parallel diagonals never intersect

    float c1 = p1.x * p3.y - p1.y * p3.x, c2 = p2.x * p4.y - p2.y * p4.x;
    Vector2 middle{(c1 * second.x - first.x * c2) / cross, (c1 * second.y - first.y * c2) / cross};
    auto distance = [&](Vector2 p) {
        Vector2 offset = p - middle;
        return std::sqrt(offset.x * offset.x + offset.y * offset.y);
    };
    auto weigh = [](float own, float opposite) { return std::min(MostWeight, (own + opposite) / opposite); };
    float d1 = distance(p1), d2 = distance(p2), d3 = distance(p3), d4 = distance(p4);
    fill(weigh(d1, d3), weigh(d2, d4), weigh(d3, d1), weigh(d4, d2));
}

}  // namespace Vantrel::Runtimes
