#include <gtest/gtest.h>

#include "draw/Stage.h"
#include "gallery/Samples.h"
#include "scene/Graphics.h"
#include "support/Device.h"

namespace Vantrel::Draw {

using Runtimes::StandardVertex, Runtimes::ProjectedVertex;

static constexpr Color Red{1, 0, 0, 1}, Green{0, 1, 0, 1}, Blue{0, 0, 1, 1}, White{1, 1, 1, 1};

// Red and green below, blue and white above.
static Handle<Texture> MakeFourColors() {
    auto texture = New<Texture>(2, 2, PixelFormat::Rgba, Filter::Nearest);
    std::ranges::copy(std::array{255, 0, 0, 255, 0, 255, 0, 255, 0, 0, 255, 255, 255, 255, 255, 255}, texture->Pixels().begin());
    return texture;
}

struct DrawTest : testing::Test {
    Device device{200, 100};
    Handle<Scene::Object> canvas = Scene::Object::Create<Scene::Canvas>("Canvas");
    Camera& camera = *Scene::Object::Create<Camera>("Camera")->Get<Camera>();

    void ExpectFourColors(const char* what) {
        for (auto [x, y, color] : {std::tuple{60, 10, Red}, {140, 10, Green}, {60, 90, Blue}, {140, 90, White}}) {
            EXPECT_EQ(device.ColorAt({x * 1.0f, y * 1.0f}), color) << what << " at " << x << ", " << y;
        }
    }
};

TEST_F(DrawTest, PutsPicturesTheRightWayUp) {
    Handle<Scene::Object> image = Scene::Object::Create<Scene::RawImage>("");
    image->SetParent(canvas.Get());
    auto texture = MakeFourColors();
    image->Get<Scene::RawImage>()->texture = texture;
    ExpectFourColors("image");

    texture->Pixels()[4] = 255;
    texture->Apply(1, 0, 1, 1);
    EXPECT_EQ(device.ColorAt({140, 10}), (Color{1, 1, 0, 1}));
    texture->Destroy();
    EXPECT_EQ(device.ColorAt({140, 10}), (Color{0, 0, 0, 1}));
    image->Destroy();

    Gallery::Corners quad{{{-2, -1}, {-2, 1}, {2, 1}, {2, -1}}};
    auto standard = Gallery::MakeSprites<StandardVertex>({quad}), lightweight = Gallery::MakeSprites<ProjectedVertex>({quad});
    for (auto [name, mesh] : {std::pair{"SkinStandardMaterial", standard}, {"SkinLightweightMaterial", lightweight}}) {
        auto material = Gallery::MakeMaterial(name, MakeFourColors());
        int drawing = BeforeEachFrame([&] { DrawMesh(mesh, {}, material); });
        for (auto [scale, samples] : {std::pair{1.0f, 1}, {0.5f, 4}, {1.5f, 1}}) {
            camera.renderScale = scale;
            camera.samples = samples;
            ExpectFourColors(name);
        }
        Lifetime::Current()->EndEntry(drawing);
    }
}

TEST_F(DrawTest, DrawsOnlyWhatDiffersFromTheLastPicture) {
    device.TakePicture();
    auto texture = MakeFourColors();
    auto image = Scene::Object::Create<Scene::RawImage>("");
    image->SetParent(canvas.Get());
    Gallery::Corners quad{{{-1, -1}, {-1, 1}, {1, 1}, {1, -1}}};
    auto mesh = Gallery::MakeSprites<ProjectedVertex>({quad}), other = Gallery::MakeSprites<ProjectedVertex>({quad, quad});
    auto material = Gallery::MakeMaterial("SkinLightweightMaterial", texture);
    struct Change {
        const char* what;
        std::function<void()> make;
        bool isSeen = true;
    };
    for (auto& [what, make, isSeen] : std::initializer_list<Change>{
             {"a colour", [&] { image->GetGraphic()->color = Red; }},
             {"a place", [&] { image->rect.SetOffsets({1, 0}, {1, 0}); }},
             {"a texture", [&] { image->Get<Scene::RawImage>()->texture = texture; }},
             {"its pixels", [&] { texture->Pixels()[0] = 9, texture->Apply(0, 0, 1, 1); }},
             {"the background", [&] { camera.clearColor = Blue; }},
             {"less than the screen can show", [&] { camera.clearColor.b = 0.9999f; }, false},
             {"two shades", [&] { camera.clearColor.b -= 2.01f / 255; }},
             {"a mesh", [&] { BeforeEachFrame([&] { DrawMesh(mesh, {}, material); }); }},
             {"its triangles", [&] { mesh = other; }},
             {"its colour", [&] { material->SetColor("_Color", Red); }},
             {"a lost window", ForgetFrame},
             {"nothing", [] {}, false},
         }) {
        make();
        EXPECT_EQ(DrawFrame(), isSeen) << what;
        EXPECT_FALSE(DrawFrame()) << what;
    }
}

// Squares appear, disappear, move and change on top of others. Pictures that reuse parts of the last one must look the same
// as if they were drawn from scratch.
TEST_F(DrawTest, WhatIsLeftOfTheLastPictureIsRight) {
    auto texture = MakeFourColors();
    std::vector<Handle<Scene::Object>> images;
    for (int i = 0; i < 60; ++i) {
        float side = i < 4 ? 90 : 9.5f;
        Rect place{i * 37 % 190 * 1.0f, i * 23 % 90 * 1.0f, side, side};
        auto& image = Gallery::AddImage(*canvas, place, i % 3 ? texture : nullptr);
        image.color.a = 0.5f;
        images.push_back(&image.GetObject());
    }
    device.TakePicture();
    for (int turn = 0; turn < 50; ++turn) {
        for (int change = 0; change <= turn % 4; ++change) {
            Scene::Object& image = *images[(turn * 7 + change * 11) % 60];
            if (change == 1) image.SetActive(!image.IsActive());
            else if (change == 2) image.rect.anchoredPosition.x += 11;
            else image.GetGraphic()->color.g = turn % 5 / 5.0f;
        }
        if (turn % 20 == 19) camera.clearColor.r += 0.3f;
        auto kept = device.TakePicture().pixels;
        ForgetFrame();
        ASSERT_EQ(kept, device.TakePicture().pixels) << turn;
    }
}

// A white disc on transparent black, in front of a white background.
TEST_F(DrawTest, LeavesNoRimAroundPictures) {
    auto texture = New<Texture>(16, 16, PixelFormat::Rgba, Filter::Smooth);
    for (int i = 0; i < 256; ++i) {
        if (std::hypot(i % 16 - 7.5f, i / 16 - 7.5f) < 6) std::fill_n(&texture->Pixels()[i * 4], 4, 255);
    }
    camera.clearColor = White;
    Gallery::Corners quad{{{-1, -1}, {-1, 1}, {1, 1}, {1, -1}}};
    auto mesh = Gallery::MakeSprites<ProjectedVertex>({quad});
    auto material = Gallery::MakeMaterial("SkinLightweightMaterial", texture);
    BeforeEachFrame([&] { DrawMesh(mesh, {}, material); });
    for (float size : {47, 11}) Gallery::AddImage(*canvas, {size, 5, size, size}, texture);
    for (uint8_t part : device.TakePicture().pixels) ASSERT_EQ(part, 255);
}

// Four colours on a trapezoid and on a triangle. The middle between left and right stays in the middle. How far up the lower
// colours reach depends on the material.
TEST_F(DrawTest, StretchesPicturesOverAnyQuad) {
    for (auto [top, name, makeSprites, lowerColorsEnd] : {
             std::tuple{0.5f, "SkinStandardMaterial", &Gallery::MakeSprites<StandardVertex>, 50},
             {0.5f, "SkinLightweightMaterial", &Gallery::MakeSprites<ProjectedVertex>, 67},
             {0, "SkinStandardMaterial", &Gallery::MakeSprites<StandardVertex>, 50},
             {0, "SkinLightweightMaterial", &Gallery::MakeSprites<ProjectedVertex>, 100},
         }) {
        auto mesh = makeSprites({{{{-1, -1}, {-top, 1}, {top, 1}, {1, -1}}}});
        auto material = Gallery::MakeMaterial(name, MakeFourColors());
        int drawing = BeforeEachFrame([&] { DrawMesh(mesh, {}, material); });
        for (int y : {5, 47, 53, 64, 70, 90}) {
            bool isLower = y < lowerColorsEnd;
            EXPECT_EQ(device.ColorAt({98, y * 1.0f}), isLower ? Red : Blue) << name << " " << top << " " << y;
            EXPECT_EQ(device.ColorAt({102, y * 1.0f}), isLower ? Green : White) << name << " " << top << " " << y;
        }
        EXPECT_EQ(device.ColorAt({60, 90}), (Color{0, 0, 0, 1}));
        Lifetime::Current()->EndEntry(drawing);
    }
}

// The red half of a picture on a turned square, with smoothed edges.
TEST_F(DrawTest, ShowsNoNeighbourAtASpritesEdge) {
    camera.samples = 4;
    auto expectRed = [&]<class Vertex>(Vertex) {
        Runtimes::QuadMesh<Vertex> mesh(Vertex::SkinMaterial);
        mesh.Material().SetTexture("_MainTex", MakeFourColors());
        mesh.vertices.resize(4);
        auto corners = Runtimes::CornerMatrix::Of(-0.8f, 0.1f, 0.1f, 0.8f, 0.8f, -0.1f, -0.1f, -0.8f);
        Vertex::Fill(mesh.vertices.data(), {0, 0.5f, 0, 0.5f}, corners, 1);
        mesh.Upload();
        int drawing = BeforeEachFrame([&] { mesh.Draw({}); });
        Picture picture = device.TakePicture();
        for (size_t i = 0; i < picture.pixels.size(); i += 4) ASSERT_EQ(picture.pixels[i + 1] + picture.pixels[i + 2], 0);
        EXPECT_EQ(device.ColorAt({100, 50}), Red);
        Lifetime::Current()->EndEntry(drawing);
    };
    expectRed(StandardVertex());
    expectRed(ProjectedVertex());
}

// Antialiasing smooths the edges where the two triangles of a wide quad meet, although the picture continues there.
TEST_F(DrawTest, ShowsNoSeamWithinASprite) {
    camera.samples = 4;
    camera.renderScale = 0.25f;
    auto texture = New<Texture>(1, 16, PixelFormat::Rgba, Filter::Nearest);
    for (size_t i = 0; i < texture->Pixels().size(); ++i) texture->Pixels()[i] = i / 4 % 2 ? 255 : 0;
    Gallery::Corners quad{{{-3, -0.5f}, {-3, 0.4f}, {3, 0.4f}, {3, -0.5f}}};
    for (auto [name, mesh] : {std::pair{"SkinStandardMaterial", Gallery::MakeSprites<StandardVertex>({quad})},
             {"SkinLightweightMaterial", Gallery::MakeSprites<ProjectedVertex>({quad})}}) {
        int drawing = BeforeEachFrame([&] { DrawMesh(mesh, {}, Gallery::MakeMaterial(name, texture)); });
        Picture picture = device.TakePicture();
        for (size_t i = 4; i < picture.pixels.size(); ++i) {
            if (i % 800 < 4) continue;  // a row's first pixel has no left neighbour
            ASSERT_EQ(picture.pixels[i], picture.pixels[i - 4]) << name << " " << i;
        }
        Lifetime::Current()->EndEntry(drawing);
    }
}

// Closing a window frees everything that was uploaded for it. Another window uploads it again.
TEST(WindowTest, MayBeClosedAndOpenedAgain) {
    auto texture = MakeFourColors();
    for (int turn = 0; turn < 2; ++turn) {
        Device device{200, 100};
        Handle<Scene::Object> canvas = Scene::Object::Create<Scene::Canvas>("Canvas"), image = Scene::Object::Create<Scene::RawImage>("");
        image->SetParent(canvas.Get());
        image->Get<Scene::RawImage>()->texture = texture;
        EXPECT_EQ(device.ColorAt({60, 10}), Red);
    }
}

TEST_F(DrawTest, LaysMeshesByMaterialInTheCamerasView) {
    camera.clearColor = Blue;
    camera.size = 2;
    camera.position = {2, 0};
    Gallery::Corners quad{{{0, -2}, {0, 2}, {2, 2}, {2, -2}}};  // the second quarter of the picture
    auto front = Gallery::MakeMaterial("SkinLightweightMaterial", nullptr);
    auto back = Material::Find("BackgroundMaskMaterial")->Clone();
    back->SetColor("_Color", Red);
    auto mesh = Gallery::MakeSprites<ProjectedVertex>({quad});
    auto wall = Gallery::MakeQuads<Vector2>({{Attribute::Position, 2}}, {{-9, 0}, {-9, 9}, {9, 9}, {9, 0}});
    BeforeEachFrame([&] {
        DrawMesh(mesh, {}, front);
        DrawMesh(wall, {}, back);
    });
    EXPECT_EQ(device.ColorAt({75, 75}), White);
    EXPECT_EQ(device.ColorAt({75, 25}), White);
    EXPECT_EQ(device.ColorAt({25, 75}), Red);
    EXPECT_EQ(device.ColorAt({125, 25}), Blue);
}

// Shaders are only compiled when something is first drawn with them.
TEST_F(DrawTest, CompilesEveryMaterial) {
    device.TakePicture();
    for (const char* name : {"BackgroundImage", "BackgroundMask", "Bucket", "Paint", "ParticleCpu", "ParticleGpu", "SkinLightweight",
             "SkinStandard"}) {
        EXPECT_NO_THROW(Material::Find(std::string(name) + "Material")->Use({}, {1, 1, 0, 0})) << name;
    }
}

// A particle of half its quad's width and height that fades in from the level's second 10 to 12, and comes again at 14.
TEST_F(DrawTest, MovesParticlesByTheLevelsTime) {
    struct Vertex {
        Vector3 time;
        Vector4 corner;
        Vector3 color;
        Vector4 left, right;
        Vector3 x, y, width, height, angle, alpha;
    };
    std::vector<Vertex> vertices;
    for (Vector2 corner : {Vector2{-1, -1}, {-1, 1}, {1, 1}, {1, -1}}) {
        vertices.push_back({{10, 2, 4}, {0, 0, corner.x, corner.y}, {1, 1, 1}, {-2, -1, -2, 1}, {2, -1, 2, 1},
            {0, 0, 0.5f}, {0, 0, 0.5f}, {0.5f, 0.5f, 0.5f}, {0.5f, 0.5f, 0.5f}, {0, 0, 0.5f}, {0, 1, 0.5f}});
    }
    std::vector<VertexAttribute> layout = {{Attribute::Position, 3}, {Attribute::Normal, 4}, {Attribute::Color, 3},
        {Attribute::Uv0, 4}, {Attribute::Uv1, 4}};
    for (auto uv : {Attribute::Uv2, Attribute::Uv3, Attribute::Uv4, Attribute::Uv5, Attribute::Uv6, Attribute::Uv7}) {
        layout.push_back({uv, 3});
    }
    auto mesh = Gallery::MakeQuads(layout, vertices);
    auto easing = New<Texture>(2048, 1, PixelFormat::Coverage, Filter::Nearest);
    for (int i = 0; i < 2048; ++i) easing->Pixels()[i] = static_cast<uint8_t>(i / 8);
    auto material = Gallery::MakeMaterial("ParticleGpuMaterial", nullptr);
    material->SetTexture("_EasingTex", easing);
    BeforeEachFrame([&] { DrawMesh(mesh, {}, material); });

    for (auto [time, alpha] : {std::pair{9.0f, 0.0f}, {10.5f, 0.25f}, {11.5f, 0.75f}, {13.0f, 0.0f}, {15.0f, 0.5f}}) {
        SetGlobalFloat("_LevelTime", time);
        EXPECT_NEAR(device.ColorAt({60, 50}).r, alpha, 0.01f) << time;
        EXPECT_EQ(device.ColorAt({45, 50}).r, 0) << time;
    }
}

}  // namespace Vantrel::Draw
