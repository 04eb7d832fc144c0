// Draws the instruction icons that scripts have painted, in the colours of the theme.
#pragma once
#include "Machine/Context.h"
#include "Running/Runtime.h"
#include "Systems/Quads.h"

namespace Vantrel::Runtimes {

class PaintSystem : public System {
public:
    PaintSystem(const Runtime& runtime, Script::State& script);
    void Start() override { mesh_.vertices.clear(); }
    void Update() override;
    void Render() override { mesh_.Draw({}); }

private:
    struct Vertex {
        static std::vector<Draw::VertexAttribute> Layout() {
            return {{Draw::Attribute::Position, 2}, {Draw::Attribute::Color, 1}, {Draw::Attribute::Uv0, 4}};
        }
        Vector2 position;
        float alpha;
        Vector2 foreground, background;  // in the texture
    };
    const Runtime& runtime_;
    Script::State& script_;
    QuadMesh<Vertex> mesh_{Assets::PaintMaterial};
};

}  // namespace Vantrel::Runtimes
