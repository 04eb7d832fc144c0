// Draws the sprites that scripts have asked for, all in one mesh.
#pragma once
#include "Commands/DepthOrder.h"
#include "Core/EngineData.h"
#include "Machine/Context.h"
#include "Running/Runtime.h"
#include "Running/RuntimeUtils.h"
#include "Systems/Quads.h"

namespace Vantrel::Runtimes {

template <class Vertex> class SpriteMesh : public QuadMesh<Vertex> {
public:
    explicit SpriteMesh(Handle<Draw::Texture> texture);
    // Replaces the mesh's quads by those of the commands, sorted by depth, and clears the commands.
    void TakeFrom(Commands::Queue<Commands::RenderCommand>& commands);

private:
    Commands::DepthOrder order_;
};

template <class Vertex> class RenderSystem : public RunningSystem {
public:
    RenderSystem(const Runtime& runtime, Script::State& script, Handle<Draw::Texture> texture)
        : RunningSystem(runtime), script_(script), mesh_(std::move(texture)) {}

    void Start() override;
    void Record() override { marked_ = mesh_.vertices; }
    void Replay() override;
    void Render() override;

private:
    void Run() override;
    Matrix4x4 Transform() const;

    Script::State& script_;
    SpriteMesh<Vertex> mesh_;
    std::vector<Vertex> marked_;
};

extern template class SpriteMesh<StandardVertex>;
extern template class SpriteMesh<ProjectedVertex>;  // less to upload and to compute than with StandardVertex
extern template class RenderSystem<StandardVertex>;
extern template class RenderSystem<ProjectedVertex>;

// Creates a system that draws sprites, in the engine's render mode or, if the engine leaves it open, in the user's.
template <template <class Vertex> class DrawingSystem, class... Arguments>
std::unique_ptr<System> CreateDrawingSystem(Core::EngineDataSkinRenderMode wanted, Arguments&&... arguments) {
    switch (RuntimeUtils::GetRenderMode(wanted)) {
        case Settings::RenderMode::Standard:
            return std::make_unique<DrawingSystem<StandardVertex>>(std::forward<Arguments>(arguments)...);
        case Settings::RenderMode::Lightweight:
            return std::make_unique<DrawingSystem<ProjectedVertex>>(std::forward<Arguments>(arguments)...);
    }
    throw Error("Invalid render mode: renderMode=" + ToText(Settings::Graphics::RenderMode.Value()).ToStd());
}
std::unique_ptr<System> CreateRenderSystem(const Runtime& runtime, Script::State& script,
    const Handle<Draw::Texture>& texture, Core::EngineDataSkinRenderMode wanted);

}  // namespace Vantrel::Runtimes
