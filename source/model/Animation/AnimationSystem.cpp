#include "Animation/AnimationSystem.h"

#include <algorithm>

#include "Reactivity/ReactivityUtils.h"
#include "base/Frame.h"

namespace Vantrel::Animation {
namespace {

float Between(float from, float to, double start, double end, Curve ease) {
    float progress = start == end ? 0 : std::clamp(static_cast<float>((Frame::Time() - start) / (end - start)), 0.0f, 1.0f);
    return (to - from) * std::clamp(ease(progress), 0.0f, 1.0f) + from;
}

struct RunningTween {
    Handle<Counted> owner;
    Handle<Scene::Object> object;
    Handler<float> effect;
    Curve ease;
    float from, to;
    double start, end;
    Completion<> completion;
    Handle<Lifetime> lifetime;

    bool IsDropped() const { return lifetime->HasEnded() || (object && !object->Exists()); }
    void Step() const { effect(Between(from, to, start, end, ease)); }
};

// Effects, and whoever waits for a tween, may start and cancel tweens. So a tween is out of the list before anybody hears
// of its end, and the place of the next one moves with the list.
[[clang::no_destroy]] std::vector<RunningTween> tweens;
int next = 0;

RunningTween Take(int index) {
    RunningTween taken = std::move(tweens[index]);
    tweens.erase(tweens.begin() + index);
    if (index < next) --next;
    return taken;
}

void StepAll(double time) {
    for (next = 0; next < std::ssize(tweens);) {
        int index = next++;
        if (tweens[index].IsDropped()) {
            Take(index).completion.TryCancel();
        } else if (time < tweens[index].end) {
            RunningTween(tweens[index]).Step();
        } else {
            RunningTween last = Take(index);
            std::exception_ptr failure;
            try {
                last.Step();
            } catch (...) {
                failure = std::current_exception();
            }
            last.completion.TryComplete();
            if (failure) std::rethrow_exception(failure);
        }
    }
}

}  // namespace

void AnimationSystem::Initialize(const Dep<double>& clock) {
    Lifetime::Current()->Enter([] { tweens.clear(); });
    Watch(clock, StepAll);
}

Task<> AnimationSystem::Tween(Handle<Counted> owner, Handle<Scene::Object> object, Handler<float> effect, Curve ease,
    float from, float to, float duration) {
    CancelTween(owner);
    double start = Frame::Time();
    Completion<> completion;
    auto task = completion.GetTask();
    tweens.push_back({std::move(owner), std::move(object), std::move(effect), ease, from, to, start, start + duration,
        std::move(completion), Lifetime::Current()});
    return task;
}

void AnimationSystem::CancelTween(const Handle<Counted>& owner) {
    if (!owner) return;
    for (auto index = static_cast<int>(tweens.size()) - 1; index >= 0; --index) {
        if (index < std::ssize(tweens) && tweens[index].owner == owner) Take(index).completion.TryCancel();
    }
}

float Tweener::Value() {
    if (Frame::Time() >= end_) start_ = end_;
    return IsActive() ? Between(from_, to_, start_, end_, Easing::OutCubic) : to_;
}

void Tweener::Tween(float from, float to) {
    from_ = from;
    to_ = to;
    start_ = Frame::Time();
    end_ = start_ + Duration::Short;
}

}  // namespace Vantrel::Animation
