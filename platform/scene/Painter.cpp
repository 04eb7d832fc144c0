#include "scene/Painter.h"

#include "base/Try.h"
#include "scene/Graphics.h"

namespace Vantrel::Scene {

void Painter::Collect(const Object& root) {
    vertices_.clear();
    batches_.clear();
    if (root.IsActiveInScene()) Walk(root, root.Place());
}

void Painter::Walk(const Object& object, const Placement& place) {
    float outerAlpha = alpha_;
    size_t outerEdgeCount = edges_.size();
    if (const Group* group = object.GetGroup()) alpha_ *= group->alpha;
    if (alpha_ <= 0) {
        alpha_ = outerAlpha;
        return;
    }
    if (object.GetMask()) {
        AddMaskEdges(place);
    } else if (Graphic* graphic = object.GetGraphic()) {
        place_ = place;
        isClipped_ = graphic->isMaskable && !edges_.empty();
        Try([&] { graphic->Draw(*this); });  // if it fails, all else is still drawn
    }
    for (const Handle<Object>& child : object.Children()) {
        if (child->IsActive()) Walk(*child, place.PlaceChild(child->rect));
    }
    edges_.resize(outerEdgeCount);
    alpha_ = outerAlpha;
}

void Painter::AddMaskEdges(const Placement& place) {
    Rect rect = place.LocalRect();
    std::array<Vector2, 4> corners;
    int corner = 0;
    for (auto [right, top] : {std::pair{0, 0}, {0, 1}, {1, 1}, {1, 0}}) {
        corners[corner++] = place.toScreen.Map({rect.x + rect.width * right, rect.y + rect.height * top});
    }
    // A mirrored rectangle has its corners the other way round, and one without an area hides everything.
    const Affine& to = place.toScreen;
    float area = rect.width * rect.height * (to.xx * to.yy - to.xy * to.yx);
    bool isSeen = rect.width > 0 && rect.height > 0 && area != 0;
    for (int i = 0; i < 4; ++i) {
        Vector2 from = corners[i], along = corners[(i + 1) % 4] - from;
        Edge edge = area > 0 ? Edge{along.y, -along.x, 0} : Edge{-along.y, along.x, 0};
        edge.distance = isSeen ? edge.x * from.x + edge.y * from.y : std::numeric_limits<float>::infinity();
        edges_.push_back(edge);
    }
}

uint32_t Painter::Tint(Color color) const {
    auto byte = [](float value) { return static_cast<uint32_t>(std::clamp(value, 0.0f, 1.0f) * 255 + 0.5f); };
    return byte(color.r) | byte(color.g) << 8 | byte(color.b) << 16 | byte(color.a * alpha_) << 24;
}

void Painter::Add(const Draw::Texture* texture, const Quad& quad) {
    if (texture && !texture->Exists()) return;
    if (quad[0].color >> 24 == 0 && quad[1].color >> 24 == 0 && quad[2].color >> 24 == 0 && quad[3].color >> 24 == 0) return;
    if (isClipped_) {
        for (const Edge& edge : edges_) {
            bool isCut = std::ranges::any_of(quad, [&](const Vertex& corner) { return edge.DistanceOf(corner) < 0; });
            if (isCut) return AddClipped(texture, quad);
        }
    }
    AddToBatch(texture, quad);
}

void Painter::ClipSidesToPlace() {
    AddMaskEdges(place_);  // left, top, right, bottom
    edges_.pop_back();
    edges_.erase(edges_.end() - 2);
    isClipped_ = true;
}

void Painter::AddToBatch(const Draw::Texture* texture, const Quad& quad) {
    // A plain quad fits into any batch.
    if (batches_.empty() || (texture && batches_.back().texture && batches_.back().texture != texture)) {
        batches_.push_back({texture, static_cast<int>(vertices_.size()), 0});
    }
    Batch& batch = batches_.back();
    if (texture) batch.texture = texture;
    batch.vertexCount += 4;
    vertices_.insert(vertices_.end(), quad.begin(), quad.end());
}

static Vertex Interpolate(const Vertex& a, const Vertex& b, float t) {
    uint32_t color = 0;
    for (int shift = 0; shift < 32; shift += 8) {
        float from = a.color >> shift & 255, to = b.color >> shift & 255;
        color |= static_cast<uint32_t>(Lerp(from, to, t) + 0.5f) << shift;
    }
    return {Lerp(a.x, b.x, t), Lerp(a.y, b.y, t), Lerp(a.u, b.u, t), Lerp(a.v, b.v, t), Lerp(a.q, b.q, t), color};
}

void Painter::AddClipped(const Draw::Texture* texture, const Quad& quad) {
    // Clip each triangle by itself: if the quad is not a parallelogram, its texture has a bend along the diagonal.
    for (std::array<int, 3> triangle : {std::array{0, 1, 2}, {2, 3, 0}}) {
        polygon_.clear();
        for (int corner : triangle) polygon_.push_back(quad[corner]);
        for (const Edge& edge : edges_) {
            clippedPolygon_.clear();
            for (size_t i = 0; i < polygon_.size(); ++i) {
                const Vertex &from = polygon_[i], &to = polygon_[(i + 1) % polygon_.size()];
                float fromDistance = edge.DistanceOf(from), toDistance = edge.DistanceOf(to);
                if (fromDistance >= 0) clippedPolygon_.push_back(from);
                if ((fromDistance >= 0) != (toDistance >= 0)) {
                    clippedPolygon_.push_back(Interpolate(from, to, fromDistance / (fromDistance - toDistance)));
                }
            }
            polygon_.swap(clippedPolygon_);
        }
        // What is left is convex: a fan of quads fills it.
        for (size_t i = 1; i + 1 < polygon_.size(); i += 2) {
            AddToBatch(texture, {polygon_[0], polygon_[i], polygon_[i + 1], polygon_[std::min(i + 2, polygon_.size() - 1)]});
        }
    }
}

}  // namespace Vantrel::Scene
