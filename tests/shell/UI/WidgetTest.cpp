#include "shell/UI/WidgetFixture.h"

#include "UI/CompositeWidget.h"
#include "loop/Display.h"

using namespace Vantrel;
using namespace Vantrel::UI;

TEST_F(WidgetTest, ATreeIsBuiltOncePlacedAndCulled) {
    Handle<Box> inside, outside;
    auto root = New<Box>()->Children({
        New<Box>()->Margin(10, 20, 30, 40)->Self(inside),
        New<Box>()->Transform({1, 0}, {2, 1})->Self(outside),
    });
    Box::built = 0;
    root->Render();
    EXPECT_EQ(Box::built, 1);
    EXPECT_EQ(inside->Bounds(), (Rect{10, 40, 1560, 740}));
    EXPECT_FALSE(outside->GetObject().IsActive()) << "it only touches the screen's edge";
    root->Deactivate();
    EXPECT_FALSE(root->GetObject().IsActiveInScene());
    EXPECT_EQ(inside->Bounds(), (Rect{10, 40, 1560, 740})) << "a parked widget keeps its size";
    root->Reactivate();
    EXPECT_TRUE(root->GetObject().IsActiveInScene());
    root->Destroy();
    EXPECT_FALSE(inside->IsMounted());
}

TEST_F(WidgetTest, ItFollowsItsOwnPlaceAndItsValuesWhileItIsMounted) {
    Ref<WidgetTransform> place{WidgetTransform{.anchorMax = {0.5f, 1}}};
    Ref<float> value{1.0f};
    auto box = New<Box>()->Transform(place)->Shown(value);
    box->Render();
    EXPECT_EQ(box->Bounds().width, 800);
    place.Set({.anchorMin = {2, 0}, .anchorMax = {3, 1}});
    EXPECT_FALSE(box->GetObject().IsActive());
    value.Set(2);
    EXPECT_EQ(box->heard, 2);
    box->Destroy();
    value.Set(3);
    place.Set({});
    EXPECT_EQ(box->heard, 2);
    box->Render();
    EXPECT_EQ(box->heard, 3);
    box->Destroy();
}

TEST_F(WidgetTest, ACompositeIsSetUpAnewEachTimeAndHandsOnItsOwnSettings) {
    struct Card : CompositeWidget {
        std::string events;
        Handle<Box> root;
        Handle<Widget> Setup() override {
            OnMounted([this] { events += "m"; });
            OnUnmount([this] { events += "u"; });
            events += "s";
            return New<Box>()->Height(5)->Children(children)->Self(childrenContainer)->Self(root);
        }
    };
    auto card = New<Card>()->Height(70);
    card->OnMounted([card = card.Get()] { card->events += "M"; });
    for (int time = 0; time < 2; ++time) {
        card->Render();
        EXPECT_EQ(card->root->height, 70);
        card->AppendChild(New<Box>());
        EXPECT_EQ(card->root->children.Size(), time + 1);
        card->Destroy();
    }
    EXPECT_EQ(card->events, "sMmusMmu");
}

TEST_F(WidgetTest, ChildrenMayComeBeforeTheWidgetIsThereAndNullOnesNever) {
    struct Card : CompositeWidget {
        Handle<Widget> Setup() override { return New<Box>()->Children(children)->Self(childrenContainer); }
        int Count() const { return childrenContainer->children.Size(); }
    };
    Ref<Widgets> list{Widgets()};
    auto card = New<Card>()->ChildrenReactive(list);
    for (int time = 0; time < 2; ++time) {
        list.Set({New<Box>(), nullptr});
        card->Render();
        EXPECT_EQ(card->Count(), 1);
        list.Set({New<Box>(), nullptr, New<Box>()});
        EXPECT_EQ(card->Count(), 2);
        card->AppendChild(nullptr);
        card->AppendChild(New<Box>());
        EXPECT_EQ(card->Count(), 3);
        card->Destroy();
    }
}

TEST_F(WidgetTest, ChildrenMayBeReplacedWhileTheyAreMounted) {
    struct Trigger : Box {
        Action trigger;
        void Bind() override { trigger(); }
    };
    Ref<Widgets> list{Widgets()};
    auto root = New<Box>();
    auto first = New<Trigger>(), last = New<Trigger>();
    first->trigger = [&] { list.Set({New<Box>(), last}); };
    last->trigger = [&] { root->AppendChild(New<Box>()); };
    list.Set({New<Box>(), first, New<Box>()});
    root->ChildrenReactive(list);
    for (int time = 0; time < 2; ++time) {
        root->Render();
        EXPECT_EQ(root->children.Size(), 3);
        EXPECT_EQ(root->GetObject().Children().size(), 3);
        EXPECT_FALSE(first->IsMounted());
        root->Destroy();
    }
}

TEST_F(WidgetTest, WhatANeighbourTakesAwayIsLeftAlone) {
    struct Trigger : Box {
        Action onLayout, onCull;
        void Layout() override { std::exchange(onLayout, nullptr)(); }
        void Cull() override { std::exchange(onCull, nullptr)(); }
    };
    for (Action Trigger::*moment : {&Trigger::onLayout, &Trigger::onCull}) {
        auto root = New<Box>(), neighbour = New<Box>(), late = New<Box>();
        auto first = New<Trigger>();
        first.Get()->*moment = [&] {
            root->UpdateChildren({first});
            neighbour->UpdateChildren({late});
        };
        root->Children({first, neighbour})->Render();
        EXPECT_FALSE(late->IsMounted());
        EXPECT_TRUE(first->IsMounted());
        root->Destroy();
    }
}

TEST_F(WidgetTest, AFlagFadesAWidgetOnTopOfItsGroupForAsLongAsItIsThere) {
    struct Card : CompositeWidget {
        Handle<Widget> Setup() override { return New<Box>()->Group(0.5f, true, true); }
    };
    Ref<bool> flag{true};
    for (Handle<Widget> widget : {Handle<Widget>(New<Box>()->Group(0.5f, true, true)), Handle<Widget>(New<Card>())}) {
        flag.Set(true);
        widget->ShownWhile(flag)->Render();
        auto& group = *widget->GetObject().GetGroup();
        EXPECT_EQ(group.alpha, 0.5f);
        EXPECT_TRUE(group.blocksPointer);
        flag.Set(false);
        EXPECT_FALSE(group.blocksPointer || group.isInteractable);
        Wait(0.1);
        EXPECT_TRUE(group.alpha > 0 && group.alpha < 0.25f);
        Wait(0.2);
        EXPECT_EQ(group.alpha, 0);
        widget->Destroy();
    }
    Counted::EmptyBin();
    flag.Set(true);
    Wait(0.3);
}

TEST_F(WidgetTest, WhatCannotBeShownLeavesNothingBehind) {
    struct Broken : CompositeWidget {
        Handle<Widget> Setup() override { throw Error("setup"); }
    };
    int left[2];
    for (int time : {0, 1}) {
        Handle<Box> before;
        auto root = New<Box>()->Children({New<Box>()->Self(before), New<Broken>(), New<Box>()});
        EXPECT_THROW(root->Render(), Error);
        EXPECT_FALSE(root->IsMounted() || before->IsMounted());
        root->Destroy();
        root->UpdateChildren({before});
        root->Render();
        EXPECT_THROW(root->AppendChild(New<Broken>()), Error);
        EXPECT_TRUE(before->IsMounted());
        EXPECT_THROW(root->UpdateChildren({New<Box>(), New<Broken>(), New<Box>()}), Error);
        Display::SetSize(1500 + time, 700);
        Wait(0.1);
        EXPECT_EQ(root->Bounds().width, 1500 + time) << "it goes on without children";
        root->Destroy();
        root = before = nullptr;
        Counted::EmptyBin();
        left[time] = Scene::Object::Live();
    }
    EXPECT_EQ(left[1], left[0]);
}

TEST_F(WidgetTest, AFollowingValueGlidesFromWhatIsShown) {
    auto box = New<Box>();
    box->Render();
    Ref<float> source{0.0f};
    Dep<float> first, second;
    box->BuildWithin([&] {
        first = box->Tween(source);
        second = box->Tween(source);
    });
    source.Set(10);
    EXPECT_EQ(first.Value(), 0);
    Wait(0.1);
    float half = first.Value();
    EXPECT_TRUE(half > 5 && half < 10) << half;
    source.Set(0);
    Wait(1.0 / 60);
    EXPECT_TRUE(first.Value() < half && first.Value() > half - 3);
    Wait(0.25);
    EXPECT_EQ(first.Value(), 0);
    EXPECT_EQ(second.Value(), 0) << "two that follow one source do not cancel each other";
    box->Destroy();
}

TEST_F(WidgetTest, TheCanvasRescalesWithAnAnimationAndItsSizeAtOnce) {
    Display::SetInsets(100, 0, 0, 0);
    Wait(0.02);
    EXPECT_EQ(Canvas::CanvasSystem::Size().Value(), (Vector2{1500, 800}));
    auto box = New<Box>()->Margin(10);
    box->Render();
    EXPECT_EQ(box->Bounds().x, 100);
    Settings::UI::Scale.Set(2);
    EXPECT_EQ(Canvas::CanvasSystem::Size().Value(), (Vector2{750, 400}));
    auto* canvas = Scene::Object::Find("Canvas")->Get<Scene::Canvas>();
    EXPECT_EQ(canvas->referenceSize.y, 800);
    Wait(0.3);
    EXPECT_EQ(canvas->referenceSize.y, 400);
    box->Destroy();
}
