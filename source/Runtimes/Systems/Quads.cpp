#include "Runtimes/Systems/Quads.h"

namespace Vantrel::Runtimes {

// The weights follow from how the diagonals cut each other. A quad whose diagonals do not gets no finite ones.
void ProjectedVertex::Fill(ProjectedVertex* quad, TextureRectangle uv, const CornerMatrix& corners, float alpha) {
    Vector2 p1 = corners.P1(), p2 = corners.P2(), p3 = corners.P3(), p4 = corners.P4();
    auto fill = [&](float q1, float q2, float q3, float q4) {
        quad[0] = {p1, alpha, {uv.x * q1, uv.z * q1, q1}};
        quad[1] = {p2, alpha, {uv.x * q2, uv.w * q2, q2}};
        quad[2] = {p3, alpha, {uv.y * q3, uv.w * q3, q3}};
        quad[3] = {p4, alpha, {uv.y * q4, uv.z * q4, q4}};
    };
    if (p1 + p3 == p2 + p4) return fill(2, 2, 2, 2);  // most are parallelograms: they cut each other in the middle

    Vector2 first = p1 - p3, second = p2 - p4;
    float cross = first.x * second.y - first.y * second.x;
    float c1 = p1.x * p3.y - p1.y * p3.x, c2 = p2.x * p4.y - p2.y * p4.x;
    Vector2 middle{(c1 * second.x - first.x * c2) / cross, (c1 * second.y - first.y * c2) / cross};
    auto distance = [&](Vector2 p) {
        Vector2 way = p - middle;
        return std::sqrt(way.x * way.x + way.y * way.y);
    };
    float d1 = distance(p1), d2 = distance(p2), d3 = distance(p3), d4 = distance(p4);
    fill((d1 + d3) / d3, (d2 + d4) / d4, (d1 + d3) / d1, (d2 + d4) / d2);
}

}  // namespace Vantrel::Runtimes
