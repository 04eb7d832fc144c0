// Numbers that change over time: tweens, which call an effect in every frame, and values that are asked for.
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
// the curve. The task ends after the last call, also when that call fails. A new tween cancels the one before of the same
// owner; one without an owner replaces nothing. A tween is dropped, and its task cancelled, when its object has been
// destroyed (there may be none) or the lifetime that it was started in has ended.
Task<> Tween(Handle<Counted> owner, Handle<Scene::Object> object, Handler<float> effect, Curve ease, float from, float to,
    float duration);
void CancelTween(const Handle<Counted>& owner);

}  // namespace AnimationSystem

// A value that glides to where it was last sent, in 0.2 seconds. It is worked out when asked for.
class Tweener {
public:
    explicit Tweener(float value) : from_(value), to_(value) {}

    bool IsActive() const { return start_ < end_; }
    float Value();
    void Tween(float from, float to);
    void TweenTo(float to) { Tween(Value(), to); }
    // Moves a transition under way, for when all it counts from has moved.
    void Shift(float by) { from_ += by, to_ += by; }

private:
    float from_, to_;
    double start_ = 0, end_ = 0;
};

}  // namespace Vantrel::Animation
