#include "Systems/Coverage.h"

#include "Devices/CameraSystem.h"

namespace Vantrel::Runtimes {

Coverage::Coverage(const Matrix4x4& place) {
    auto row = [&](int i) { return Vector3{place.at[i][0], place.at[i][1], place.at[i][3]}; };
    Vector4 view = Camera::CameraSystem::View();
    w_ = row(3);
    x_ = row(0) * view.x + w_ * view.z;
    y_ = row(1) * view.y + w_ * view.w;
    if (w_ == Vector3{0, 0, 1}) scale_ = std::abs(x_.x * y_.y - x_.y * y_.x) / 8;
}

Coverage::Picture Coverage::Place(const CornerMatrix& quad) const {
    constexpr float Everywhere = std::numeric_limits<float>::infinity();
    Picture picture{{Everywhere, Everywhere}, {-Everywhere, -Everywhere}, 0};
    Vector2 corners[4];
    int behind = 0;
    for (int i = 0; Vector2 from : {quad.P1(), quad.P2(), quad.P3(), quad.P4()}) {
        auto sum = [&](const Vector3& factors) { return factors.x * from.x + factors.y * from.y + factors.z; };
        float w = sum(w_);
        Vector2 corner = corners[i++] = Vector2{sum(x_), sum(y_)} / w;
        picture.min = {std::fmin(picture.min.x, corner.x), std::fmin(picture.min.y, corner.y)};
        picture.max = {std::fmax(picture.max.x, corner.x), std::fmax(picture.max.y, corner.y)};
        behind += w <= 0;
    }
    if (behind == 4) return {};
    // A quad that reaches behind the camera counts as infinitely large.
    if (behind > 0) return {{-Everywhere, -Everywhere}, {Everywhere, Everywhere}, Everywhere};
    picture.size = Measure(corners[0], corners[1], corners[2], corners[3]) / 8;
    return picture;
}

float Coverage::SeenOf(const CornerMatrix& quad) const {
    auto [min, max, size] = Place(quad);
    float width = std::fmin(max.x, 1) - std::fmax(min.x, -1), height = std::fmin(max.y, 1) - std::fmax(min.y, -1);
    return width > 0 && height > 0 ? std::fmin(width * height / 4, size) : 0;
}

}  // namespace Vantrel::Runtimes
