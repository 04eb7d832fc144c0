#include "Level/Preview/Systems/CanvasSystem.h"

#include "Running/ContextUtils.h"
#include "Systems/Coverage.h"

namespace Vantrel::Runtimes::Level::Preview {

using Script::Block;

template <class Vertex> void CanvasSystem<Vertex>::Prepare() {
    mesh_.TakeFrom(script_.commands.Of<Commands::RenderCommand>());
    Matrix4x4 transform = ContextUtils::ToMatrix(script_[Block::SkinTransform]);
    std::vector<SegmentIndex::Stretch> quads;
    for (size_t first = 0; first < mesh_.vertices.size(); first += 4) {
        SegmentIndex::Stretch stretch{Runtime::Never, -Runtime::Never};
        for (const Vertex& vertex : std::span(mesh_.vertices).subspan(first, 4)) {
            Vector4 corner = transform.Map({vertex.position.x, vertex.position.y, 0, 1});
            float along = canvas_.Along(Vector2{corner.x, corner.y} / corner.w);
            stretch = {std::fmin(stretch.from, along), std::fmax(stretch.to, along)};
        }
        quads.push_back(stretch);
    }
    index_ = SegmentIndex(canvas_.screens, quads);
}

template <class Vertex> void CanvasSystem<Vertex>::Update() {
    PreviewCanvas::Segments visible = canvas_.Visible();
    if (shown_ != visible) {
        shown_ = visible;
        quads_ = index_.Find(visible);
        std::ranges::sort(quads_);  // into the order of drawing
        mesh_.Choose(quads_);
    }
    Coverage::Charge(Transform(), quads_, [this](uint32_t quad) { return mesh_.Corners(quad); });
}

template <class Vertex> void CanvasSystem<Vertex>::Render() {
    if (shown_) mesh_.Draw(Transform());
}

template <class Vertex> Matrix4x4 CanvasSystem<Vertex>::Transform() const {
    Matrix4x4 transform = ContextUtils::ToMatrix(script_[Block::SkinTransform]);
    Vector2 shift = canvas_.Shift();
    for (int column = 0; column < 4; ++column) {
        transform.at[0][column] += shift.x * transform.at[3][column];
        transform.at[1][column] += shift.y * transform.at[3][column];
    }
    return transform;
}

template class CanvasSystem<StandardVertex>;
template class CanvasSystem<ProjectedVertex>;

}  // namespace Vantrel::Runtimes::Level::Preview
