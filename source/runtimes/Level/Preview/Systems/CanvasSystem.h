// Draws the part of the level's picture that is in sight. All of it is uploaded once.
#pragma once
#include "Level/Preview/PreviewCanvas.h"
#include "Systems/RenderSystem.h"

namespace Vantrel::Runtimes::Level::Preview {

template <class Vertex> class CanvasSystem : public System {
public:
    CanvasSystem(const PreviewCanvas& canvas, Script::State& script, Handle<Draw::Texture> texture)
        : canvas_(canvas), script_(script), mesh_(std::move(texture)) {
        updateSteps = {{"Render", &updateDuration}};
    }

    void Prepare() override;
    void Update() override;
    void Render() override;

private:
    Matrix4x4 Transform() const;

    const PreviewCanvas& canvas_;
    Script::State& script_;
    SpriteMesh<Vertex> mesh_;
    SegmentIndex index_;
    std::optional<PreviewCanvas::Segments> shown_;
    std::vector<uint32_t> quads_;  // in the segments shown
};

extern template class CanvasSystem<StandardVertex>;
extern template class CanvasSystem<ProjectedVertex>;

}  // namespace Vantrel::Runtimes::Level::Preview
