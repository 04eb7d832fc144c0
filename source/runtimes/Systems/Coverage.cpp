#include "Systems/Coverage.h"

#include "Devices/CameraSystem.h"

namespace Vantrel::Runtimes {

Coverage::Coverage(const Matrix4x4& transform) {
    auto row = [&](int i) { return Vector3{transform.at[i][0], transform.at[i][1], transform.at[i][3]}; };
    Vector4 view = Camera::CameraSystem::View();
    w_ = row(3);
    x_ = row(0) * view.x + w_ * view.z;
    y_ = row(1) * view.y + w_ * view.w;
    if (w_ == Vector3{0, 0, 1}) scale_ = std::abs(x_.x * y_.y - x_.y * y_.x) / 8;
}

Coverage::Projection Coverage::Project(const CornerMatrix& quad) const {
    constexpr float Infinity = std::numeric_limits<float>::infinity();
    Projection projection{{Infinity, Infinity}, {-Infinity, -Infinity}, 0};
    Vector2 corners[4];
    int cornersBehind = 0;
    for (int i = 0; Vector2 from : {quad.P1(), quad.P2(), quad.P3(), quad.P4()}) {
        auto sum = [&](const Vector3& factors) { return factors.x * from.x + factors.y * from.y + factors.z; };
        float w = sum(w_);
        Vector2 corner = corners[i++] = Vector2{sum(x_), sum(y_)} / w;
        projection.min = {std::fmin(projection.min.x, corner.x), std::fmin(projection.min.y, corner.y)};
        projection.max = {std::fmax(projection.max.x, corner.x), std::fmax(projection.max.y, corner.y)};
        cornersBehind += w <= 0;
    }
    if (cornersBehind == 4) return {};
    // A quad that reaches behind the camera counts as infinitely large.
    if (cornersBehind > 0) return {{-Infinity, -Infinity}, {Infinity, Infinity}, Infinity};
    projection.area = DoubleArea(corners[0], corners[1], corners[2], corners[3]) / 8;
    return projection;
}

float Coverage::VisibleAreaOf(const CornerMatrix& quad) const {
    auto [min, max, area] = Project(quad);
    float width = std::fmin(max.x, 1) - std::fmax(min.x, -1), height = std::fmin(max.y, 1) - std::fmax(min.y, -1);
    return width > 0 && height > 0 ? std::fmin(width * height / 4, area) : 0;
}

}  // namespace Vantrel::Runtimes
