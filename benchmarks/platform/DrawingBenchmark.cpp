// What our side of drawing a frame costs: quads of the interface, against a bare loop that fills one buffer and draws it.
#include "Benchmark.h"
#include "draw/Stage.h"
#include "loop/Display.h"
#include "loop/Window.h"
#include "scene/Graphics.h"

namespace Vantrel::Benchmarks {

static constexpr int Quads = 10'000;

static const Benchmark quads("drawing/10000-quads", [](Race& race) {
    Loop::Window window(Loop::Window::Kind::Offscreen, 1422, 800);
    Handle<Scene::Object> canvas = Scene::Object::Create<Scene::Canvas>("Canvas");
    auto place = [](int i) { return Rect{i % 100 * 14.0f, i / 100 * 8.0f, 2, 2}; };
    for (int i = 0; i < Quads; ++i) {
        Handle<Scene::Object> image = Scene::Object::Create<Scene::RawImage>("");
        image->SetParent(canvas.Get());
        image->rect.anchorMax = {0, 0};
        image->rect.SetOffsets(place(i).Min(), place(i).Max());
    }
    auto viaScene = [] {
        Draw::ForgetFrame();  // or it would be drawn only once
        Draw::DrawFrame();
        Draw::Gpu::Finish();
    };

    Draw::Gpu::Surface surface;
    surface.Resize(1422, 800);
    auto mesh = New<Draw::Mesh>(std::vector<Draw::VertexAttribute>{
        {Draw::Attribute::Position, 2}, {Draw::Attribute::Uv0, 3}, {Draw::Attribute::Color, 4, true}});
    std::vector<uint32_t> indexes;
    for (uint32_t corner = 0; corner < Quads * 4; corner += 4) {
        for (uint32_t next : {0, 1, 2, 2, 3, 0}) indexes.push_back(corner + next);
    }
    mesh->SetIndexes(indexes);
    std::vector<Scene::Vertex> vertices(Quads * 4);
    auto bare = [&] {
        surface.Use();
        Draw::Gpu::Clear({});
        Scene::Vertex* vertex = vertices.data();
        for (int i = 0; i < Quads; ++i) {
            Rect rect = place(i);
            for (auto [x, y] : {std::pair{rect.x, rect.y}, {rect.x, rect.y + 2}, {rect.x + 2, rect.y + 2}, {rect.x + 2, rect.y}}) {
                *vertex++ = {x, y, 0, 0, 0, 0xffffffff};
            }
        }
        mesh->SetVertices(vertices);
        Draw::Material::Find("Canvas")->Use({}, {2 / Display::Width(), 2 / Display::Height(), -1, -1});
        mesh->DrawTriangles(0, Quads * 6);
        Draw::Gpu::Finish();
    };
    race.Run(viaScene, {{"bare-loop", bare}});
    canvas->Destroy();
});

}  // namespace Vantrel::Benchmarks
