#include "Systems/RenderSystem.h"

#include "Running/ContextUtils.h"
#include "Running/RuntimeUtils.h"

namespace Vantrel::Runtimes {

using Commands::RenderCommand;

template <class Vertex>
RenderSystem<Vertex>::RenderSystem(const Runtime& runtime, Script::State& script, Handle<Draw::Texture> texture)
    : RunningSystem(runtime), script_(script) {
    mesh_.Material().SetTexture("_MainTex", std::move(texture));
}

template <class Vertex> void RenderSystem<Vertex>::Start() {
    script_.commands.Of<RenderCommand>().clear();
    mesh_.vertices.clear();
}

template <class Vertex> void RenderSystem<Vertex>::Run() {
    auto& commands = script_.commands.Of<RenderCommand>();
    mesh_.vertices.resize(commands.size() * 4);
    Vertex* quad = mesh_.vertices.data();
    for (uint32_t i : order_.Sort(commands)) {
        Vertex::Fill(quad, commands[i].uv, commands[i].matrix, commands[i].a);
        quad += 4;
    }
    commands.clear();
    mesh_.Upload();
}

template <class Vertex> void RenderSystem<Vertex>::Replay() {
    mesh_.vertices = marked_;
    mesh_.Upload();
}

template <class Vertex> void RenderSystem<Vertex>::Render() {
    mesh_.Draw(ContextUtils::ToMatrix(script_[Script::Block::SkinTransform]));
}

template class RenderSystem<StandardVertex>;
template class RenderSystem<ProjectedVertex>;

std::unique_ptr<System> CreateRenderSystem(const Runtime& runtime, Script::State& script,
    const Handle<Draw::Texture>& texture, Core::EngineDataSkinRenderMode wanted) {
    switch (RuntimeUtils::GetRenderMode(wanted)) {
        case Settings::RenderMode::Standard: return std::make_unique<RenderStandardSystem>(runtime, script, texture);
        case Settings::RenderMode::Lightweight: return std::make_unique<RenderLightweightSystem>(runtime, script, texture);
    }
    throw Error("Invalid render mode: renderMode=" + ToText(Settings::Graphics::RenderMode.Value()).ToStd());
}

}  // namespace Vantrel::Runtimes
