#include "Animation/AnimationSystem.h"

#include <algorithm>

#include "Reactivity/ReactivityUtils.h"
#include "base/Frame.h"

namespace Vantrel::Animation {
namespace {

float CurrentValue(float from, float to, double start, double end, Curve ease) {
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
    void Step() const { effect(CurrentValue(from, to, start, end, ease)); }
};

// Effects, and code that waits for a tween, may start and cancel tweens. So a tween that ends leaves the list first.
using Tweens = std::map<int64_t, RunningTween>;
[[clang::no_destroy]] Tweens tweens;  // numbered in the order of their start
[[clang::no_destroy]] std::unordered_multimap<const Counted*, int64_t> numbersByOwner;
int64_t lastNumber = 0;

RunningTween Extract(Tweens::iterator place) {
    auto [first, end] = numbersByOwner.equal_range(place->second.owner.Get());
    auto found = std::find_if(first, end, [=](auto& entry) { return entry.second == place->first; });
    if (found != end) numbersByOwner.erase(found);
    return std::move(tweens.extract(place).mapped());
}

void StepAll(double time) {
    int64_t number = 0;
    for (auto place = tweens.begin(); place != tweens.end(); place = tweens.upper_bound(number)) {
        number = place->first;
        if (place->second.IsDropped()) {
            Extract(place).completion.TryCancel();
        } else if (time < place->second.end) {
            RunningTween(place->second).Step();
        } else {
            RunningTween ended = Extract(place);
            std::exception_ptr failure;
            try {
                ended.Step();
            } catch (...) {
                failure = std::current_exception();
            }
            ended.completion.TryComplete();
            if (failure) std::rethrow_exception(failure);
        }
    }
}

}  // namespace

void AnimationSystem::Initialize(const Dep<double>& clock) {
    Lifetime::Current()->Enter([] {
        tweens.clear();
        numbersByOwner.clear();
    });
    Watch(clock, StepAll);
}

Task<> AnimationSystem::Tween(Handle<Counted> owner, Handle<Scene::Object> object, Handler<float> effect, Curve ease,
    float from, float to, float duration) {
    CancelTween(owner);
    double start = Frame::Time();
    Completion<> completion;
    auto task = completion.GetTask();
    if (owner) numbersByOwner.emplace(owner.Get(), lastNumber + 1);
    tweens.emplace(++lastNumber, RunningTween{std::move(owner), std::move(object), std::move(effect), ease, from, to, start,
        start + duration, std::move(completion), Lifetime::Current()});
    return task;
}

void AnimationSystem::CancelTween(const Handle<Counted>& owner) {
    if (!owner) return;
    std::vector<int64_t> numbers;
    for (auto [place, end] = numbersByOwner.equal_range(owner.Get()); place != end; ++place) {
        numbers.push_back(place->second);
    }
    for (int64_t number : numbers) {
        if (auto place = tweens.find(number); place != tweens.end()) Extract(place).completion.TryCancel();
    }
}

float Tweener::Value() {
    if (Frame::Time() >= end_) start_ = end_;
    return IsActive() ? CurrentValue(from_, to_, start_, end_, Easing::OutCubic) : to_;
}

void Tweener::Tween(float from, float to) {
    from_ = from;
    to_ = to;
    start_ = Frame::Time();
    end_ = start_ + Duration::Short;
}

}  // namespace Vantrel::Animation
