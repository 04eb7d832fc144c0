#include <gtest/gtest.h>

#include "loop/Display.h"
#include "scene/Graphics.h"

namespace Vantrel::Scene {

// A canvas of 100 x 100 units on a screen of 200 x 200 pixels.
struct SceneTest : testing::Test {
    SceneTest() {
        Display::SetSize(200, 200);
        canvas->GetCanvas()->referenceSize = {100, 100};
    }
    ~SceneTest() override {
        Object::DestroyAll();
        canvas = nullptr;
        Counted::EmptyBin();
    }
    template <class... Components> Handle<Object> AddChild(Object& parent, Vector2 offsetMin, Vector2 offsetMax) {
        Handle<Object> child = Object::Create<Components...>("");
        child->SetParent(&parent);
        child->rect.anchorMax = {0, 0};
        child->rect.SetOffsets(offsetMin, offsetMax);
        return child;
    }

    Handle<Object> canvas = Object::Create<Canvas>("Canvas");
    Painter painter;
};

TEST_F(SceneTest, PlacesByAnchorsOffsetsAndPivot) {
    Handle<Object> child = AddChild(*canvas, {10, 20}, {30, 60});
    EXPECT_EQ(child->Place().Bounds(), (Rect{20, 40, 40, 80}));
    EXPECT_EQ(child->Place().LocalRect(), (Rect{-10, -20, 20, 40}));

    // Other anchors keep the offsets, while another pivot moves the rectangle.
    child->rect.anchorMax = {1, 0};
    EXPECT_EQ(child->Size(), (Vector2{120, 40}));
    child->rect.anchorMax = {0, 0};
    child->rect.pivot = {0, 1};
    EXPECT_EQ(child->Place().Bounds(), (Rect{40, 0, 40, 80}));
    EXPECT_EQ(child->rect.OffsetMin(), (Vector2{20, 0}));
    EXPECT_EQ(child->rect.OffsetMax(), (Vector2{40, 40}));

    child->rect.pivot = {0.5f, 0.5f};
    child->rect.SetOffsets({0, 0}, {20, 20});
    child->rect.rotation = 45;
    child->rect.scale = {2, 2};
    EXPECT_NEAR(child->Place().Bounds().width, 80 * std::sqrt(2.0f), 0.001f);
    EXPECT_TRUE(child->Place().Contains({20, -20}));
    EXPECT_FALSE(child->Place().Contains({55, 55}));
}

TEST_F(SceneTest, ClonesAndDestroysWholeSubtrees) {
    Handle<Object> shelf = Object::Create("Shelf");
    shelf->SetActive(false);
    Handle<Object> original = Object::Create<RawImage>("Row");
    Handle<Object> hidden = Object::Create<Group>("Hidden");
    hidden->SetParent(original.Get());
    hidden->SetActive(false);
    hidden->GetGroup()->alpha = 0.5f;
    original->SetParent(shelf.Get());
    EXPECT_FALSE(original->IsActiveInScene());

    Handle<Object> clone = original->CloneUnder(*canvas);
    EXPECT_TRUE(clone->IsActiveInScene());
    Handle<Object> cloneOfHidden = clone->Children()[0];
    EXPECT_FALSE(cloneOfHidden->IsActive());
    hidden->GetGroup()->alpha = 1;
    EXPECT_EQ(cloneOfHidden->GetGroup()->alpha, 0.5f);
    EXPECT_EQ(&clone->Get<RawImage>()->GetObject(), clone.Get());

    clone->Destroy();
    EXPECT_FALSE(cloneOfHidden->Exists());
    EXPECT_TRUE(canvas->Children().empty());
    EXPECT_THROW(original->SetParent(hidden.Get()), Error);

    int live = Object::Live();
    clone = nullptr;
    Counted::EmptyBin();
    EXPECT_EQ(cloneOfHidden->Place().size, Vector2()) << "whoever still holds it may ask";
    cloneOfHidden = nullptr;
    Counted::EmptyBin();
    EXPECT_EQ(Object::Live(), live - 2);
}

TEST_F(SceneTest, FindsTheFrontMostTarget) {
    Handle<Object> back = AddChild<RawImage>(*canvas, {0, 0}, {50, 50});
    Handle<Object> group = AddChild<Group>(*canvas, {0, 0}, {50, 50});
    Handle<Object> front = AddChild<RawImage>(*group, {0, 0}, {20, 20});
    front->GetGraphic()->color.a = group->GetGroup()->alpha = 0;

    EXPECT_EQ(FindTarget(*canvas, {10, 10}), front.Get());
    EXPECT_EQ(FindTarget(*canvas, {60, 60}), back.Get());
    EXPECT_EQ(FindTarget(*canvas, {150, 60}), nullptr);
    group->GetGroup()->isInteractable = false;
    EXPECT_EQ(FindTarget(*canvas, {10, 10}), front.Get());
    EXPECT_FALSE(IsInteractable(*front));
    group->GetGroup()->blocksPointer = false;
    EXPECT_EQ(FindTarget(*canvas, {10, 10}), back.Get());

    Handle<Object> mask = AddChild<Mask>(*canvas, {0, 0}, {10, 10});
    Handle<Object> masked = AddChild<RawImage>(*mask, {0, 0}, {50, 50});
    EXPECT_EQ(FindTarget(*canvas, {10, 10}), masked.Get());
    EXPECT_EQ(FindTarget(*canvas, {30, 30}), back.Get());
}

TEST_F(SceneTest, BatchesQuadsByTexture) {
    Handle<Object> group = AddChild<Group>(*canvas, {0, 0}, {50, 50});
    group->GetGroup()->alpha = 0.5f;
    AddChild<RawImage>(*group, {0, 0}, {20, 20});
    auto texture = New<Draw::Texture>(1, 1), other = New<Draw::Texture>(1, 1);
    AddChild<RawImage>(*canvas, {0, 0}, {20, 20})->Get<RawImage>()->texture = texture;
    AddChild<RawImage>(*canvas, {0, 0}, {20, 20});
    AddChild<RawImage>(*canvas, {0, 0}, {20, 20})->Get<RawImage>()->texture = other;
    AddChild<RawImage>(*canvas, {0, 0}, {20, 20})->SetActive(false);

    painter.Collect(*canvas);
    ASSERT_EQ(painter.Batches().size(), 2u);
    EXPECT_EQ(painter.Batches()[0].texture, texture.Get());
    EXPECT_EQ(painter.Batches()[0].vertexCount, 12);
    EXPECT_EQ(painter.Vertices()[0].color, 0x80ffffff);
    EXPECT_EQ(painter.Vertices()[4].color, 0xffffffff);
}

// What is drawn inside nested masks, one of them turned, covers just the area that they share.
TEST_F(SceneTest, MasksCutQuads) {
    auto area = [&] {
        painter.Collect(*canvas);
        double sum = 0;
        std::span<const Vertex> v = painter.Vertices();
        for (size_t i = 0; i < v.size(); i += 4) {
            for (auto [a, b, c] : {std::tuple{v[i], v[i + 1], v[i + 2]}, {v[i + 2], v[i + 3], v[i]}}) {
                sum += std::abs((b.x - a.x) * (c.y - a.y) - (c.x - a.x) * (b.y - a.y)) / 2;
                for (const Vertex& corner : {a, b, c}) EXPECT_NEAR(corner.u * 200, corner.x, 0.01);
            }
        }
        return sum;
    };
    Handle<Object> outer = AddChild<Mask, RawImage>(*canvas, {30, 30}, {70, 70});
    Handle<Object> inner = AddChild<Mask>(*outer, {0, 0}, {40, 40});
    Handle<Object> image = AddChild<RawImage>(*inner, {-30, -30}, {70, 70});
    EXPECT_NEAR(area(), 80 * 80, 0.1);

    inner->rect.rotation = 45;
    image->rect.rotation = -45;  // lies straight on the screen again
    double outside = 40 * std::sqrt(2.0) - 40;  // what a corner of one square reaches beyond the other
    EXPECT_NEAR(area(), 80 * 80 - 4 * outside * outside, 0.1);

    image->GetGraphic()->isMaskable = false;
    EXPECT_DOUBLE_EQ(area(), 200 * 200);
    image->GetGraphic()->isMaskable = true;
    inner->rect.SetOffsets({0, 0}, {0, 40});
    EXPECT_EQ(area(), 0);
}

}  // namespace Vantrel::Scene
