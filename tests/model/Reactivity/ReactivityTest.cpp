#include <gtest/gtest.h>

#include <limits>

#include "Reactivity/ReactivityUtils.h"

using namespace Vantrel;
using Reactivity::HookAndTrigger;
using Reactivity::Scope;
using Reactivity::ScopeBlock;

namespace {
constexpr float NaN = std::numeric_limits<float>::quiet_NaN();
}

TEST(Ref, RunsEffectsInHookOrderWhileTheyHookAndUnhook) {
    Ref<int> value{0};
    std::string order;
    Action unhookA, unhookB;
    bool first = true;
    unhookA = value.Hook([&] {
        order += 'A';
        if (std::exchange(first, false)) value.Hook([&] { order += 'D'; });
    });
    unhookB = value.Hook([&] {
        order += 'B';
        unhookB();
        unhookA();
    });
    value.Hook([&] { order += 'C'; });
    value.Set(1);
    EXPECT_EQ(std::exchange(order, ""), "ABC");
    value.Set(2);
    EXPECT_EQ(std::exchange(order, ""), "CD");
    value.Set(2);
    EXPECT_EQ(order, "");
}

TEST(Ref, ARunKeepsItsPlaceWhileMostEffectsGo) {
    Ref<int> value{0};
    std::string order;
    std::vector<Action> unhooks;
    for (char name = 'A'; name <= 'J'; ++name) {
        unhooks.push_back(value.Hook([&, name] {
            order += name;
            if (name != 'F') return;
            for (char gone : {'A', 'B', 'C', 'D', 'E', 'F', 'H'}) unhooks[gone - 'A']();
        }));
    }
    value.Set(1);
    value.Set(2);
    EXPECT_EQ(order, "ABCDEFGIJGIJ");
}

// Like the effects of a long screen, which all watch the theme.
TEST(Ref, ManyEffectsGoInNoTime) {
    Ref<int> value{0};
    auto screen = New<Lifetime>();
    {
        Within within(screen);
        for (int i = 0; i < 400'000; ++i) Watch(value, [] {});
    }
    auto start = std::chrono::steady_clock::now();
    screen->End();
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(10));
}

TEST(Ref, AValueSetInItsOwnEffectRunsAllAnew) {
    Ref<int> value{0};
    std::string order;
    for (char name : {'A', 'B', 'C'}) {
        Watch(value, [&, name](int now) {
            order += name + std::to_string(now) + " ";
            if (name == 'B') value.Set(5);
        });
    }
    value.Set(9);
    EXPECT_EQ(order, "A9 B9 A5 B5 C5 ");
}

TEST(Ref, EqualValuesRunNothingAndAFailingEffectEndsTheRun) {
    Ref<float> number{NaN};
    Ref<String> text{"same"};
    int runs = 0;
    Watch({number, text}, [&] { ++runs; });
    number.Set(NaN);
    text.Set(String("same"));
    EXPECT_EQ(runs, 0);
    Ref<float> zero{0.0f};
    Watch(zero, [&] { ++runs; });
    zero.Set(-0.0f);
    EXPECT_EQ(runs, 0);

    bool fails = true;
    auto unhook = number.Hook([&] {
        if (fails) throw Error("effect");
    });
    number.Hook([&] { runs += 10; });
    EXPECT_THROW(number.Set(1), Error);
    EXPECT_EQ(number.Value(), 1);
    EXPECT_EQ(runs, 1);
    fails = false;
    number.Set(2);
    EXPECT_EQ(runs, 12);
}

TEST(Ref, AnEffectHookedTwiceLosesOneHookPerUnhookAndTheRestWithItsOwner) {
    struct Counter {
        int runs = 0;
        void Run() { ++runs; }
    } counter;
    Ref<int> value{0};
    auto owner = New<Lifetime>();
    Action unhook;
    {
        Within within(owner);
        value.Hook(Action::Bind(&counter, &Counter::Run));
        unhook = value.Hook(Action::Bind(&counter, &Counter::Run));
    }
    value.Set(1);
    EXPECT_EQ(counter.runs, 2);
    unhook();
    value.Set(2);
    EXPECT_EQ(counter.runs, 3);
    owner->End();
    value.Set(3);
    EXPECT_EQ(counter.runs, 3);
}

TEST(Scope, IdsAdvanceOnlyAtExit) {
    std::string ids;
    auto note = [&] { ids += std::to_string(Scope::ActiveId()); };
    note();
    Scope::Enter(), note();
    Scope::Enter(), note();
    Scope::Exit(), note();
    Scope::Enter(), note();
    Scope::Exit(), Scope::Exit(), note();
    Scope::Enter(), note();
    Scope::Exit();
    EXPECT_EQ(ids, "0111204");
    EXPECT_THROW(Scope::Exit(), Error);
}

TEST(Scope, ItsExitActionUndoesWatchesOnOuterValuesOnly) {
    Ref<int> outer{0};
    std::string runs;
    Scope::Enter();
    Ref<int> inner{0};
    Watch(outer, [&] { runs += 'o'; });
    Watch(inner, [&] { runs += 'i'; });
    auto kept = HookAndTrigger(outer, [&] { runs += 'h'; });
    auto exit = Scope::Exit();
    outer.Set(1), inner.Set(1);
    exit();
    outer.Set(2), inner.Set(2);
    EXPECT_EQ(runs, "hohihi");
    kept();
    outer.Set(3);
    EXPECT_EQ(runs, "hohihi");
}

TEST(Scope, AnErrorClosesItsBlockAndUndoesItsWatches) {
    Ref<int> outer{0};
    int runs = 0;
    EXPECT_THROW(
        {
            ScopeBlock scope;
            Watch(outer, [&] { ++runs; });
            throw Error("setup");
        },
        Error);
    outer.Set(1);
    EXPECT_EQ(runs, 0);
    EXPECT_EQ(Scope::ActiveId(), 0);
}

TEST(Watch, EachKindOfEffectHearsItsValues) {
    Ref<int> value{1};
    std::string heard;
    auto note = [&](auto... values) { ((heard += std::to_string(values) + ","), ...), heard += " "; };
    WatchAndTrigger(value, [&](int now) { note(now); });
    WatchAndTrigger(value, [&](int old, int now) { note(old, now); });
    WatchAndTriggerWithFlag(value, [&](int old, int now, bool first) { note(old, now, first); });
    EXPECT_EQ(std::exchange(heard, ""), "1, 1,1, 1,1,1, ");
    value.Set(2);
    EXPECT_EQ(std::exchange(heard, ""), "2, 1,2, 1,2,0, ");

    Ref<int> other{0};
    WatchAndTriggerWithFlag({value, other, value}, [&](bool first) { note(first); });
    EXPECT_EQ(std::exchange(heard, ""), "1, ");
    other.Set(1);
    EXPECT_EQ(heard, "0, ");
}

TEST(Watch, ATaskThatTheEffectGivesIsStarted) {
    Ref<int> value{0}, heard{0};
    Watch(value, [=](int now) -> Task<> {
        return [](Ref<int> place, int number) -> Task<> {
            place.Set(number);
            co_return;
        }(heard, now);
    });
    value.Set(3);
    EXPECT_EQ(heard.Value(), 3);
}

TEST(Watch, AConstantNeverRunsItsEffects) {
    int runs = 0;
    Dep<int> constant = 5;
    WatchAndTrigger(constant, [&](int now) { runs += now; });
    EXPECT_EQ(runs, 5);
    EXPECT_EQ(Computed(constant, [](int now) { return now + 1; }).Value(), 6);
}

TEST(Computed, PublishesEveryIntermediateResultAndSurvivesAFailingGetter) {
    Ref<int> a{1}, b{10};
    auto sum = Computed({a, b}, [=] {
        if (a.Get() < 0) throw Error("negative");
        return a.Get() + b.Get();
    });
    std::vector<int> published;
    Watch(sum, [&](int now) { published.push_back(now); });
    a.Set(2);
    b.Set(20);
    EXPECT_EQ(published, (std::vector{12, 22}));
    EXPECT_THROW(a.Set(-1), Error);
    EXPECT_EQ(sum.Value(), 22);
    a.Set(3);
    EXPECT_EQ(sum.Value(), 23);
    Counted::EmptyBin();
    int live = Reactivity::CellBase::Live();
    EXPECT_THROW(Computed(a, []() -> int { throw Error("first"); }), Error);
    Counted::EmptyBin();
    EXPECT_EQ(Reactivity::CellBase::Live(), live);
}

// So a text that a function chooses still follows the language.
TEST(Computed, FollowsTheValueThatItsFunctionGives) {
    Ref<bool> isOn{true};
    Ref<String> on{"on"}, off{"off"};
    Lifetime::EndApp();
    Counted::EmptyBin();
    int live = Reactivity::CellBase::Live();
    {
        auto words = Computed(isOn, [=](bool now) { return now ? on : off; });
        std::string heard;
        Watch(words, [&](String now) { heard += now.ToStd() + " "; });
        on.Set("ON");
        isOn.Set(false);
        on.Set("On");
        off.Set("OFF");
        EXPECT_EQ(heard, "ON off OFF ");
    }
    Lifetime::EndApp();
    Counted::EmptyBin();
    EXPECT_EQ(Reactivity::CellBase::Live(), live);
    on.Set("on");
}
