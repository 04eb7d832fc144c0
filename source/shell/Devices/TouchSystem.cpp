#include "Devices/TouchSystem.h"

#include "Lifecycle/LifecycleSystem.h"
#include "Reactivity/ReactivityUtils.h"
#include "input/Input.h"

namespace Vantrel::Touch {

namespace {

struct State {
    std::vector<Touch> touches, lastTouches;
    int32_t lastId = 100;
    bool isAbnormal = false;
};
[[clang::no_destroy]] State state;

Touch Describe(const Input::Touch& source) {
    auto before = std::ranges::find_if(state.lastTouches, [&](const Touch& touch) {
        return touch.systemId == source.id && !touch.ended;
    });
    bool started = before == state.lastTouches.end();
    Touch touch{};
    touch.systemId = source.id;
    touch.touchId = started ? ++state.lastId : before->touchId;
    touch.started = started;
    touch.ended = source.phase != Input::Touch::Phase::Down;
    touch.t = source.time;
    touch.sT = source.startTime;
    touch.x = source.position.x;
    touch.y = source.position.y;
    touch.sX = source.startPosition.x;
    touch.sY = source.startPosition.y;

    touch.dX = touch.x - (started ? touch.sX : before->x);
    touch.dY = touch.y - (started ? touch.sY : before->y);
    auto time = static_cast<float>(touch.t - (started ? touch.sT : before->t));
    if (time > 0) {
        touch.vX = touch.dX / time;
        touch.vY = touch.dY / time;
        touch.vR = std::sqrt(touch.dX * touch.dX + touch.dY * touch.dY) / time;
        touch.vW = std::atan2(touch.dY, touch.dX);
    }
    return touch;
}

void Update() {
    std::swap(state.touches, state.lastTouches);
    state.touches.clear();
    int cancelled = 0;
    for (const Input::Touch& touch : Input::Touches()) {
        cancelled += touch.phase == Input::Touch::Phase::Cancelled;
        state.touches.push_back(Describe(touch));
    }
    state.isAbnormal = cancelled > 1;
}

}  // namespace

void TouchSystem::Initialize() {
    state = {};
    Watch(Lifecycle::LifecycleSystem::Time(), Update);
}

const std::vector<Touch>& TouchSystem::Touches() { return state.touches; }
bool TouchSystem::IsAbnormal() { return state.isAbnormal; }

}  // namespace Vantrel::Touch
