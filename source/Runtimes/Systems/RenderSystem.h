// Draws the sprites that scripts have asked for, all in one mesh.
#pragma once
#include "Core/EngineData.h"
#include "Runtimes/Commands/DepthOrder.h"
#include "Runtimes/Runtime.h"
#include "Runtimes/Script/Context.h"
#include "Runtimes/Systems/Quads.h"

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

// Each pixel looks up its place in the sprite: right for any quad, and for the parts of a curved one.
struct StandardVertex {
    static constexpr const Asset<Handle<Draw::Material>>& SkinMaterial = Assets::SkinStandardMaterial;
    static std::vector<Draw::VertexAttribute> Layout() {
        return {{Draw::Attribute::Position, 2}, {Draw::Attribute::Color, 1}, {Draw::Attribute::Uv0, 4},
            {Draw::Attribute::Uv1, 4}, {Draw::Attribute::Uv2, 4}};
    }
    static void Fill(StandardVertex* quad, TextureRectangle uv, const CornerMatrix& corners, float alpha);

    Vector2 position;
    float alpha;
    TextureRectangle uv;
    CornerMatrix corners;
};

extern template class RenderSystem<StandardVertex>;
extern template class RenderSystem<ProjectedVertex>;
using RenderStandardSystem = RenderSystem<StandardVertex>;
using RenderLightweightSystem = RenderSystem<ProjectedVertex>;  // less to upload and to compute

// As the engine wants to be drawn, or as the user does.
std::unique_ptr<System> CreateRenderSystem(const Runtime& runtime, Script::State& script,
    const Handle<Draw::Texture>& texture, Core::EngineDataSkinRenderMode wanted);

}  // namespace Vantrel::Runtimes
