// Draws the sprites that scripts have asked for, all in one mesh.
#pragma once
#include "Commands/DepthOrder.h"
#include "Core/EngineData.h"
#include "Machine/Context.h"
#include "Running/Runtime.h"
#include "Systems/Quads.h"

namespace Vantrel::Runtimes {

template <class Vertex> class RenderSystem : public RunningSystem {
public:
    RenderSystem(const Runtime& runtime, Script::State& script, Handle<Draw::Texture> texture);

    void Start() override;
    void Record() override { marked_ = mesh_.vertices; }
    void Replay() override;
    void Render() override;

private:
    void Run() override;

    Script::State& script_;
    QuadMesh<Vertex> mesh_{Vertex::SkinMaterial};
    Commands::DepthOrder order_;
    std::vector<Vertex> marked_;
};

extern template class RenderSystem<StandardVertex>;
extern template class RenderSystem<ProjectedVertex>;
using RenderStandardSystem = RenderSystem<StandardVertex>;
using RenderLightweightSystem = RenderSystem<ProjectedVertex>;  // less to upload and to compute

// As the engine wants to be drawn, or as the user does.
std::unique_ptr<System> CreateRenderSystem(const Runtime& runtime, Script::State& script,
    const Handle<Draw::Texture>& texture, Core::EngineDataSkinRenderMode wanted);

}  // namespace Vantrel::Runtimes
