#include "Runtimes/Systems/Quads.h"

namespace Vantrel::Runtimes {

// The weights follow from how the diagonals cut each other. A quad whose diagonals do not gets no finite ones.
void ProjectedVertex::Fill(ProjectedVertex* quad, TextureRectangle uv, const CornerMatrix& corners, float alpha) {
    Vector2 p1 = corners.P1(), p2 = corners.P2(), p3 = corners.P3(), p4 = corners.P4();
    Vector2 first = p1 - p3, second = p2 - p4;
    float cross = first.x * second.y - first.y * second.x;
    float c1 = p1.x * p3.y - p1.y * p3.x, c2 = p2.x * p4.y - p2.y * p4.x;
    Vector2 middle{(c1 * second.x - first.x * c2) / cross, (c1 * second.y - first.y * c2) / cross};
    auto distance = [&](Vector2 p) {
        Vector2 way = p - middle;
        return std::sqrt(way.x * way.x + way.y * way.y);
    };
    float d1 = distance(p1), d2 = distance(p2), d3 = distance(p3), d4 = distance(p4);
    auto vertex = [&](Vector2 p, float u, float v, float q) { return ProjectedVertex{p, alpha, {u * q, v * q, q}}; };
    quad[0] = vertex(p1, uv.x, uv.z, (d1 + d3) / d3);
    quad[1] = vertex(p2, uv.x, uv.w, (d2 + d4) / d4);
    quad[2] = vertex(p3, uv.y, uv.w, (d1 + d3) / d1);
    quad[3] = vertex(p4, uv.y, uv.z, (d2 + d4) / d2);
}

}  // namespace Vantrel::Runtimes
