#include "Runtimes/Systems/RenderSystem.h"

#include "Runtimes/ContextUtils.h"
#include "Runtimes/RuntimeUtils.h"
#include "jobs/Jobs.h"

namespace Vantrel::Runtimes {

using Commands::RenderCommand;

void StandardVertex::Fill(StandardVertex* quad, TextureRectangle uv, const CornerMatrix& corners, float alpha) {
    for (Vector2 position : {corners.P1(), corners.P2(), corners.P3(), corners.P4()}) *quad++ = {position, alpha, uv, corners};
}

template <class Vertex> void RenderSystem<Vertex>::Prepare() {
    mesh_.emplace(Vertex::SkinMaterial);
    mesh_->Material().SetTexture("_MainTex", texture_);
}

template <class Vertex> void RenderSystem<Vertex>::Start() {
    script_.commands.Of<RenderCommand>().clear();
    mesh_->vertices.clear();
}

template <class Vertex> void RenderSystem<Vertex>::Run() {
    auto& commands = script_.commands.Of<RenderCommand>();
    auto order = order_.Sort(commands);
    auto& vertices = mesh_->vertices;
    vertices.resize(commands.size() * 4);
    constexpr int Together = 16;  // so little work each that a core should take some at a time
    int count = static_cast<int>(order.size());
    Jobs::ParallelFor((count + Together - 1) / Together, [&](int part) {
        int end = std::min(count, (part + 1) * Together);
        for (int i = part * Together; i < end; ++i) {
            const RenderCommand& command = commands[order[i]];
            Vertex::Fill(&vertices[i * 4], command.uv, command.matrix, command.a);
        }
    });
    commands.clear();
    mesh_->Upload();
}

template <class Vertex> void RenderSystem<Vertex>::Replay() {
    mesh_->vertices = marked_;
    mesh_->Upload();
}

template <class Vertex> void RenderSystem<Vertex>::Render() {
    mesh_->Draw(ContextUtils::ToMatrix(script_[Script::Block::SkinTransform]));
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
