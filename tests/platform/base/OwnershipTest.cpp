// What keeps objects alive, and what ends them, when screens, watches and waits end in an unlucky order. The address
// sanitizer turns a broken rule into a failure here.
#include <gtest/gtest.h>

#include "Reactivity/ReactivityUtils.h"
#include "base/Frame.h"

using namespace Vantrel;

namespace {

constexpr const char* LongText = "a text that is long enough to live on the heap";

struct Screen : Owner {
    std::string title = LongText;

    Task<> Load(std::vector<std::string>* notes) {
        co_await Frame::Next();
        notes->push_back(title);
    }
    Task<> Ask(Task<> answer, std::vector<std::string>* notes) {
        co_await answer;
        notes->push_back(title);
    }
};

class Ownership : public testing::Test {
protected:
    Ref<int> language{0};  // outlives every screen
    std::vector<std::string> notes;
    Ownership() {
        Lifetime::App();
        Frame::CancelAll();  // what an earlier test left
    }

    static void NextFrame() {
        Frame::Begin(Frame::Time() + 1);
        Frame::RunDue();
    }
};

Task<> WatchLater(Ref<int> value, const Screen* screen, std::vector<std::string>* notes) {
    co_await Frame::Next();
    Watch(value, [screen, notes] { notes->push_back(screen->title); });
}

}  // namespace

TEST_F(Ownership, AnObjectDroppedByItsOwnEffectOutlivesTheCall) {
    auto screen = New<Screen>();
    auto cell = std::make_unique<Ref<int>>(0);
    screen->BuildWithin([&] {
        Watch(*cell, [&] {
            cell.reset();
            screen = nullptr;
            notes.push_back("dropped");
        });
    });
    cell->Set(1);
    Counted::EmptyBin();
    EXPECT_EQ(notes.size(), 1u);
}

TEST_F(Ownership, ACoroutineHoldsTheScreenThatItBelongsTo) {
    Spawn(New<Screen>()->Load(&notes));
    Counted::EmptyBin();
    NextFrame();
    EXPECT_EQ(notes, std::vector<std::string>{LongText});
}

TEST_F(Ownership, AnEndedLifetimeTakesNoWatchesIn) {
    auto screen = New<Screen>();
    screen->BuildWithin([&] { Spawn(WatchLater(language, screen.Get(), &notes)); });
    screen = nullptr;
    NextFrame();
    language.Set(1);
    EXPECT_TRUE(notes.empty());
}

TEST_F(Ownership, AnEffectRunsInTheLifetimeOfWhoeverWatches) {
    auto watching = New<Screen>(), setting = New<Screen>();
    Ref<int> size{0};
    watching->BuildWithin([&] {
        Watch(size, [&, screen = watching.Get()] { Watch(language, [&, screen] { notes.push_back(screen->title); }); });
    });
    setting->BuildWithin([&] { size.Set(1); });
    watching = nullptr;
    Counted::EmptyBin();
    language.Set(1);
    EXPECT_TRUE(notes.empty());
}

TEST_F(Ownership, AWaitPutsBackTheLifetimeThatItFound) {
    auto layout = New<Screen>(), screen = New<Screen>();
    layout->BuildWithin([&] {
        Spawn(screen->Load(&notes));
        Watch(language, [&, l = layout.Get()] { notes.push_back(l->title); });
    });
    layout = nullptr;
    Counted::EmptyBin();
    language.Set(1);
    EXPECT_TRUE(notes.empty());
    NextFrame();
}

TEST_F(Ownership, AComputedValueEndsWithItsMakerAndKeepsItsLastValue) {
    auto maker = New<Screen>(), reader = New<Screen>();
    Ref<int> source{1};
    Dep<int> sum, twice;
    maker->BuildWithin([&] { sum = Computed(source, [source, m = maker.Get()] { return int(m->title.size()) + source.Get(); }); });
    reader->BuildWithin([&] { twice = Computed(sum, [](int value) { return 2 * value; }); });
    source.Set(2);
    int last = 2 * (int(maker->title.size()) + 2);
    EXPECT_EQ(twice.Value(), last);
    maker = nullptr;
    Counted::EmptyBin();
    source.Set(3);
    EXPECT_EQ(twice.Value(), last);
}

TEST_F(Ownership, AComputedValueEndsWithItsLastReader) {
    auto screen = New<Screen>();
    Ref<int> percent{0};
    std::string shown;
    screen->BuildWithin([&] {
        Watch(percent, [&](int now) { shown = Computed(language, [=] { return std::to_string(now) + " %"; }).Value(); });
    });
    percent.Set(-1);
    Counted::EmptyBin();
    int before = Counted::Live();
    for (int value = 1; value <= 1000; ++value) percent.Set(value);
    Counted::EmptyBin();
    EXPECT_EQ(shown, "1000 %");
    EXPECT_EQ(Counted::Live(), before);
}

TEST_F(Ownership, ASourceThatDiesUnfinishedCancelsItsWaiters) {
    int before = Counted::Live();
    {
        auto screen = New<Screen>();
        Completion<> answered;
        std::optional<Completion<>> abandoned(std::in_place);
        Spawn(screen->Ask(answered.GetTask(), &notes));
        auto waiting = screen->Ask(abandoned->GetTask(), &notes);
        answered.TryComplete();
        EXPECT_EQ(notes.size(), 1u) << "waiters go on inside the call that completes";
        abandoned.reset();
        Counted::EmptyBin();
        NextFrame();
        EXPECT_TRUE(waiting.IsCancelled());
    }
    Counted::EmptyBin();
    EXPECT_EQ(Counted::Live(), before) << "the frame that waited was freed";
}
