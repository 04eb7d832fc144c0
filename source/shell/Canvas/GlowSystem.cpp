#include "Canvas/GlowSystem.h"

#include "Assets/Screen.h"
#include "Lifecycle/LifecycleSystem.h"
#include "UI/Glow.h"
#include "base/Frame.h"
#include "base/Random.h"

namespace Vantrel::Glow {

namespace {

namespace LifecycleSystem = Lifecycle::LifecycleSystem;

struct Cell {
    Handle<UI::Glow> widget;
    float radius;
    float light = 0;
};
struct Flash {
    int cell;
    double start;
    float length, peak;

    float LightAt(double time) const {
        float progress = static_cast<float>(time - start) / length;
        return peak * std::clamp(1 - std::abs(progress * 2 - 1), 0.0f, 1.0f);
    }
};
struct Animation {
    GlowSystem::Effect effect;
    double start;
    float duration;
    Completion<> ended;
};

struct State {
    std::vector<Cell> cells;
    std::vector<Flash> flashes;
    std::vector<Animation> animations;
    float largestRadius = 0;
    bool isRandomEnabled = false;
};
[[clang::no_destroy]] State state;

void Resize(Rect area) {
    for (Cell& cell : state.cells) cell.widget->Destroy();
    state.cells.clear();
    state.flashes.clear();

    // The centre cell lies in the middle of the safe area. `count` gives the number of cells from there to an edge of the
    // screen.
    float side = std::min(area.width, area.height) / 8;
    Vector2 center = area.Center();
    auto count = [side](float distance) { return static_cast<int>(std::ceil(distance / side - 0.5f)); };
    int left = count(center.x), right = count(Screen::Width() - center.x);
    int down = count(center.y), up = count(Screen::Height() - center.y);
    Vector2 size{side / area.width, side / area.height}, middle{0.5f, 0.5f};
    for (int x = -left; x <= right; ++x) {
        for (int y = -down; y <= up; ++y) {
            Vector2 place{static_cast<float>(x), static_cast<float>(y)};
            auto widget = New<UI::Glow>()->Transform(size * (place - middle) + middle, size * (place + middle) + middle);
            widget->Render();
            state.cells.push_back({widget, std::hypot(place.x, place.y)});
        }
    }
    state.largestRadius = std::hypot(static_cast<float>(std::max(up, down)), static_cast<float>(std::max(left, right)));
}

void Brighten(Cell& cell, float light) { cell.light = std::max(cell.light, light); }

void UpdateFlashes(double time) {
    auto tenths = [](double seconds) { return static_cast<int>(seconds * 10); };
    if (state.isRandomEnabled && tenths(time) != tenths(time - Frame::Delta())) {
        int cell = Random::Below(static_cast<int>(state.cells.size()));
        state.flashes.push_back({cell, time, Random::Between(1, 3), Random::Between(0, 0.25f)});
    }
    std::erase_if(state.flashes, [time](const Flash& flash) { return flash.start + flash.length <= time; });
    // Flashes fade in steps too small to be seen. As long as nothing else moves, no frame is drawn between two steps.
    double step = std::floor(time * 30) / 30;
    for (const Flash& flash : state.flashes) Brighten(state.cells[flash.cell], std::round(flash.LightAt(step) * 128) / 128);
}

void UpdateAnimations(double time) {
    std::vector<Completion<>> ended;
    std::erase_if(state.animations, [&](const Animation& animation) {
        auto passed = static_cast<float>(time - animation.start);
        float progress = animation.duration > 0 ? std::clamp(passed / animation.duration, 0.0f, 1.0f) : 0;
        for (Cell& cell : state.cells) Brighten(cell, animation.effect(progress, cell.radius, state.largestRadius));
        if (passed >= animation.duration) ended.push_back(animation.ended);
        return passed >= animation.duration;
    });
    for (auto& completion : ended) completion.TryComplete();
}

void Update(double time) {
    for (Cell& cell : state.cells) cell.light = 0;
    UpdateFlashes(time);
    UpdateAnimations(time);
    for (Cell& cell : state.cells) cell.widget->Set(cell.light);
}

// A cell's light, from 0 to 1. The ripple's front reaches the farthest cells halfway, and they are fully lit at the end.
float Ripple(float progress, float radius, float largestRadius) {
    return largestRadius > 0 ? std::clamp(2 * progress - radius / largestRadius, 0.0f, 1.0f) : 0;
}

}  // namespace

void GlowSystem::Initialize() {
    state = {};
    WatchAndTrigger(LifecycleSystem::ScreenSafeArea(), Resize);
    Watch(LifecycleSystem::Time(), Update);
}

void GlowSystem::EnableRandom(bool enable) { state.isRandomEnabled = enable; }
void GlowSystem::ClearRandom() { state.flashes.clear(); }

Task<> GlowSystem::Animate(Effect effect, float duration) {
    Completion<> ended;
    auto task = ended.GetTask();
    state.animations.push_back({std::move(effect), LifecycleSystem::Time().Value(), duration, std::move(ended)});
    co_await task;
    co_await Frame::Next();
}
Task<> GlowSystem::AnimateIn() { return Animate(Ripple, 1); }
Task<> GlowSystem::AnimateOut() {
    return Animate([](float progress, float radius, float largest) { return 1 - Ripple(progress, radius, largest); }, 1);
}

}  // namespace Vantrel::Glow
