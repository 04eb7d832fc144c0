// Numbers that change over time: tweens, which call an effect in every frame, and Tweener, whose value is read when needed.
#pragma once
#include "Reactivity/Dep.h"
#include "Timing/Easing.h"
#include "scene/Object.h"

namespace Vantrel::Animation {

// In seconds.
namespace Duration {
constexpr float Short = 0.2f, Medium = 0.5f, Long = 1, ExtraLong = 2;
}

namespace AnimationSystem {

// Steps all tweens, in the order of their start, whenever the frame clock changes.
void Initialize(const Dep<double>& clock);

// Calls the effect in every frame, from the next one on, with a value between `from` and `to`; never beyond them, whatever
// the curve. The task ends after the last call, even if that call fails. A new tween cancels the previous one of the same
// owner; without an owner it replaces nothing. A tween is dropped, and its task cancelled, when its object (which may be
// null) is destroyed or the lifetime that it was started in ends.
Task<> Tween(Handle<Counted> owner, Handle<Scene::Object> object, Handler<float> effect, Curve ease, float from, float to,
    float duration);
void CancelTween(const Handle<Counted>& owner);

}  // namespace AnimationSystem

// A value that moves smoothly to its latest target within 0.2 seconds. It is computed when it is read.
class Tweener {
public:
    explicit Tweener(float value) : from_(value), to_(value) {}

    bool IsActive() const { return start_ < end_; }
    float Value();
    void Tween(float from, float to);
    void TweenTo(float to) { Tween(Value(), to); }
    // Shifts a transition under way, for when the origin of its values has moved.
    void Shift(float by) { from_ += by, to_ += by; }

private:
    float from_, to_;
    double start_ = 0, end_ = 0;
};

}  // namespace Vantrel::Animation
