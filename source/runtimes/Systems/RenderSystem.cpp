#include "Systems/RenderSystem.h"

#include "Running/ContextUtils.h"
#include "Systems/Coverage.h"

namespace Vantrel::Runtimes {

using Commands::RenderCommand;

template <class Vertex>
SpriteMesh<Vertex>::SpriteMesh(Handle<Draw::Texture> texture) : QuadMesh<Vertex>(Vertex::SkinMaterial) {
    this->Material().SetTexture("_MainTex", std::move(texture));
}

template <class Vertex> void SpriteMesh<Vertex>::TakeFrom(Commands::Queue<RenderCommand>& commands) {
    this->vertices.resize(commands.size() * 4);
    Vertex* quad = this->vertices.data();
    for (uint32_t i : order_.Sort(commands)) {
        Vertex::Fill(quad, commands[i].uv, commands[i].matrix, commands[i].a);
        quad += 4;
    }
    commands.clear();
    this->Upload();
}

template <class Vertex> void RenderSystem<Vertex>::Start() {
    script_.commands.Of<RenderCommand>().clear();
    mesh_.vertices.clear();
}

template <class Vertex> void RenderSystem<Vertex>::Replay() {
    mesh_.vertices = marked_;
    mesh_.Upload();
}

template <class Vertex> void RenderSystem<Vertex>::Render() { mesh_.Draw(Transform()); }

template <class Vertex> void RenderSystem<Vertex>::Run() {
    auto& commands = script_.commands.Of<RenderCommand>();
    Coverage::Charge(Transform(), commands, &RenderCommand::matrix);
    mesh_.TakeFrom(commands);
}

template <class Vertex> Matrix4x4 RenderSystem<Vertex>::Transform() const {
    return ContextUtils::ToMatrix(script_[Script::Block::SkinTransform]);
}

template class SpriteMesh<StandardVertex>;
template class SpriteMesh<ProjectedVertex>;
template class RenderSystem<StandardVertex>;
template class RenderSystem<ProjectedVertex>;

std::unique_ptr<System> CreateRenderSystem(const Runtime& runtime, Script::State& script,
    const Handle<Draw::Texture>& texture, Core::EngineDataSkinRenderMode wanted) {
    return CreateDrawingSystem<RenderSystem>(wanted, runtime, script, texture);
}

}  // namespace Vantrel::Runtimes
