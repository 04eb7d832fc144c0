#include <gtest/gtest.h>

#include "Animation/AnimationSystem.h"
#include "Animation/EasingTexture.h"
#include "base/Frame.h"

using namespace Vantrel;
using namespace Vantrel::Animation;

namespace {

class AnimationTest : public testing::Test {
protected:
    AnimationTest() {
        Frame::Begin(10);
        clock.Set(10);
        AnimationSystem::Initialize(clock);
    }
    ~AnimationTest() override {
        Lifetime::EndApp();
        Frame::Begin(0);
        Frame::RunDue();
    }

    void GoTo(double time) {
        Frame::Begin(time);
        clock.Set(time);
    }
    // Starts a tween that records each of its values after the name.
    Task<> Tween(char name, Handle<Counted> owner, Curve ease, float from, float to, float duration) {
        return AnimationSystem::Tween(owner, object, [this, name](float value) {
            shown += name + ToText(value).ToStd() + " ";
        }, ease, from, to, duration);
    }
    std::string Shown() { return std::exchange(shown, ""); }

    Ref<double> clock{0.0};
    Handle<Scene::Object> object;
    std::string shown;
};

}  // namespace

TEST_F(AnimationTest, ValuesFollowTheCurveButStayBetweenTheEnds) {
    auto quad = Tween('q', nullptr, Easing::InQuad, 2, 6, 0.5f);
    auto in = Tween('i', nullptr, Easing::InBack, 2, 6, 0.5f), out = Tween('o', nullptr, Easing::OutBack, 2, 6, 0.5f);
    EXPECT_EQ(Shown(), "");
    GoTo(10.25);
    EXPECT_EQ(Shown(), "q3 i2 o6 ");
    EXPECT_FALSE(quad.IsDone());
    GoTo(10.5);
    EXPECT_EQ(Shown(), "q6 i6 o6 ");
    EXPECT_TRUE(quad.IsDone());
    auto none = Tween('n', nullptr, Easing::Linear, 2, 6, 0);
    GoTo(11);
    EXPECT_EQ(Shown(), "n2 ");
    EXPECT_TRUE(none.IsDone());
}

TEST_F(AnimationTest, ANewTweenReplacesTheOwnersOldOneEvenInsideItsEffect) {
    Handle<Counted> owner = New<Counted>(), other = New<Counted>();
    auto first = Tween('1', owner, Easing::Linear, 0, 1, 1), second = Tween('2', other, Easing::Linear, 0, 1, 1);
    auto third = Tween('3', owner, Easing::Linear, 0, 1, 1);
    EXPECT_TRUE(first.IsCancelled());

    // This tween cancels one that has already run in the same frame. The one after that must still run exactly once.
    bool isFirst = true;
    Spawn(AnimationSystem::Tween(nullptr, nullptr, [&](float) {
        if (std::exchange(isFirst, false)) AnimationSystem::CancelTween(other);
    }, Easing::Linear, 0, 1, 1));
    auto last = Tween('4', nullptr, Easing::Linear, 0, 1, 1);
    GoTo(10.5);
    EXPECT_EQ(Shown(), "20.5 30.5 40.5 ");
    EXPECT_TRUE(second.IsCancelled());
    GoTo(11);
    EXPECT_EQ(Shown(), "31 41 ");
}

TEST_F(AnimationTest, EndsWithItsObjectOrLifetimeAndAlsoWhenItsLastEffectFails) {
    object = Scene::Object::Create("moved");
    auto moving = Tween('m', nullptr, Easing::Linear, 0, 1, 1);
    object->Destroy();
    object = nullptr;
    auto screen = New<Lifetime>();
    std::optional<Task<>> within;
    {
        Within building(screen);
        within = Tween('w', nullptr, Easing::Linear, 0, 1, 1);
    }
    screen->End();
    auto failing = AnimationSystem::Tween(nullptr, nullptr, [](float) { throw Error("no"); }, Easing::Linear, 0, 1, 0);
    EXPECT_THROW(GoTo(10.5), Error);
    EXPECT_EQ(Shown(), "");
    EXPECT_TRUE(moving.IsCancelled());
    EXPECT_TRUE(within->IsCancelled());
    EXPECT_TRUE(failing.IsDone());
}

TEST_F(AnimationTest, ATweenerGoesOnFromWhereItIs) {
    Tweener tweener(3);
    EXPECT_EQ(tweener.Value(), 3);
    tweener.TweenTo(5);
    Frame::Begin(10.1);
    EXPECT_NEAR(tweener.Value(), 4.75f, 1e-4f);
    tweener.TweenTo(0);
    EXPECT_NEAR(tweener.Value(), 4.75f, 1e-4f);
    Frame::Begin(10.31);
    EXPECT_TRUE(tweener.IsActive());
    EXPECT_EQ(tweener.Value(), 0);
    EXPECT_FALSE(tweener.IsActive());
}

TEST(EasingTexture, HasARowForEachCurve) {
    auto texture = Easing::Texture();
    auto row = [&](int number) { return texture->Pixels().subspan(number * 2048, 2048); };
    EXPECT_EQ(texture->Height(), 38);
    EXPECT_EQ(row(0)[1024], 128);
    EXPECT_EQ(row(37)[2046], 0);
    EXPECT_EQ(row(37)[2047], 255);
    texture->Destroy();
    EXPECT_TRUE(Easing::Texture()->Exists());
}
