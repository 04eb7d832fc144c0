// What each instruction does, as a function of its arguments. The machine converts them from the stack by their types: an
// int loses its fraction, and a Slot is what MapId has made of a block's number.
#pragma once
#include <cmath>

#include "Machine/Context.h"
#include "Timing/Easing.h"

namespace Vantrel::Runtimes::Script {

struct Slot {
    int number;
};

namespace Operations {

// Arithmetic. Some functions are computed in double precision, since the last bit would differ in single precision.
inline float Add(float a, float b) { return a + b; }
inline float Subtract(float a, float b) { return a - b; }
inline float Multiply(float a, float b) { return a * b; }
inline float Divide(float a, float b) { return a / b; }
float Rem(float a, float b);
inline float Mod(float a, float b) { return Rem(Rem(a, b) + b, b); }
float Power(float a, float b);
inline float Log(float x) { return static_cast<float>(std::log(double{x})); }
inline float Negate(float x) { return -x; }

inline float Equal(float a, float b) { return a == b; }
inline float NotEqual(float a, float b) { return a != b; }
inline float Greater(float a, float b) { return a > b; }
inline float GreaterOr(float a, float b) { return a >= b; }
inline float Less(float a, float b) { return a < b; }
inline float LessOr(float a, float b) { return a <= b; }
inline float Not(float x) { return x == 0; }
inline float Min(float a, float b) { return b != b || a < b ? a : b; }
inline float Max(float a, float b) { return b != b || a > b ? a : b; }

inline float Abs(float x) { return std::fabs(x); }
inline float Sign(float x) { return static_cast<float>((x > 0) - (x < 0)); }
inline float Ceil(float x) { return std::ceil(x); }
inline float Floor(float x) { return std::floor(x); }
inline float Round(float x) { return x == 0 ? 0 : std::nearbyint(x); }
inline float Frac(float x) { return x - std::floor(x); }
inline float Trunc(float x) { return std::trunc(x); }
inline float Degree(float x) { return x * 57.29578f; }
inline float Radian(float x) { return x * 0.017453292f; }

inline float Sin(float x) { return static_cast<float>(std::sin(double{x})); }
inline float Cos(float x) { return static_cast<float>(std::cos(double{x})); }
inline float Tan(float x) { return static_cast<float>(std::tan(double{x})); }
inline float Sinh(float x) { return static_cast<float>(std::sinh(double{x})); }
inline float Cosh(float x) { return static_cast<float>(std::cosh(double{x})); }
inline float Tanh(float x) { return static_cast<float>(std::tanh(double{x})); }
inline float Arcsin(float x) { return static_cast<float>(std::asin(double{x})); }
inline float Arccos(float x) { return static_cast<float>(std::acos(double{x})); }
inline float Arctan(float x) { return static_cast<float>(std::atan(double{x})); }
inline float Arctan2(float y, float x) { return static_cast<float>(std::atan2(double{y}, double{x})); }

inline float Clamp(float x, float low, float high) { return Max(low, Min(high, x)); }
inline float Lerp(float a, float b, float t) { return a + (b - a) * t; }
inline float LerpClamped(float a, float b, float t) { return Lerp(a, b, Clamp(t, 0, 1)); }
inline float Unlerp(float a, float b, float x) { return (x - a) / (b - a); }
inline float UnlerpClamped(float a, float b, float x) { return Clamp(Unlerp(a, b, x), 0, 1); }
inline float Remap(float a, float b, float c, float d, float x) { return c + (d - c) * Unlerp(a, b, x); }
inline float RemapClamped(float a, float b, float c, float d, float x) {
    return Clamp(Remap(a, b, c, d, x), Min(c, d), Max(c, d));
}

#define SCRIPT_EASINGS(Family) \
    inline float EaseIn##Family(float x) { return Animation::Easing::In##Family(Clamp(x, 0, 1)); } \
    inline float EaseOut##Family(float x) { return Animation::Easing::Out##Family(Clamp(x, 0, 1)); } \
    inline float EaseInOut##Family(float x) { return Animation::Easing::InOut##Family(Clamp(x, 0, 1)); } \
    inline float EaseOutIn##Family(float x) { return Animation::Easing::OutIn##Family(Clamp(x, 0, 1)); }
SCRIPT_EASINGS(Sine) SCRIPT_EASINGS(Quad) SCRIPT_EASINGS(Cubic) SCRIPT_EASINGS(Quart) SCRIPT_EASINGS(Quint)
SCRIPT_EASINGS(Expo) SCRIPT_EASINGS(Circ) SCRIPT_EASINGS(Back) SCRIPT_EASINGS(Elastic)
#undef SCRIPT_EASINGS

float Random(Context& context, float min, float max);
float RandomInteger(Context& context, int min, int max);

inline Slot MapId(Context& context, float id) { return {context.state->mode.MapId(id)}; }

// Memory. Each of these acts on a place, which a script names in three ways: by block and index; by index x + y * stride;
// or through a place that holds the number of another block and, next to it, an index there.
struct Place {
    int slot, index;
};
inline float Read(Context& context, Place place) { return context.Read(place.slot, place.index); }
inline float Write(Context& context, Place place, float value) {
    context.Write(place.slot, place.index, value);
    return value;
}
template <auto Function> float Update(Context& context, Place place, float right) {
    return Write(context, place, Function(Read(context, place), right));
}
template <int Step, bool YieldsNew> float StepBy(Context& context, Place place) {
    float old = Read(context, place), changed = Write(context, place, old + Step);
    return YieldsNew ? changed : old;
}

template <auto Act, class... Rest> struct At {
    static float Plain(Context& context, Slot block, int index, Rest... rest) {
        return Act(context, {block.number, index}, rest...);
    }
    static float Shifted(Context& context, Slot block, int x, int y, int stride, Rest... rest) {
        return Act(context, {block.number, x + y * stride}, rest...);
    }
    static float Pointed(Context& context, Slot block, int index, int offset, Rest... rest) {
        int slot = context.state->mode.MapId(context.Read(block.number, index));
        return Act(context, {slot, ToInt(context.Read(block.number, index + 1)) + offset}, rest...);
    }
};
#define SCRIPT_MEMORY(Name, ...) \
    inline constexpr auto Name = At<__VA_ARGS__>::Plain; \
    inline constexpr auto Name##Shifted = At<__VA_ARGS__>::Shifted; \
    inline constexpr auto Name##Pointed = At<__VA_ARGS__>::Pointed;
SCRIPT_MEMORY(Get, Read)
SCRIPT_MEMORY(Set, Write, float)
SCRIPT_MEMORY(SetAdd, Update<Add>, float)
SCRIPT_MEMORY(SetSubtract, Update<Subtract>, float)
SCRIPT_MEMORY(SetMultiply, Update<Multiply>, float)
SCRIPT_MEMORY(SetDivide, Update<Divide>, float)
SCRIPT_MEMORY(SetRem, Update<Rem>, float)
SCRIPT_MEMORY(SetMod, Update<Mod>, float)
SCRIPT_MEMORY(SetPower, Update<Power>, float)
// Pre returns the value before the change, Post the one after it.
SCRIPT_MEMORY(IncrementPre, StepBy<1, false>)
SCRIPT_MEMORY(IncrementPost, StepBy<1, true>)
SCRIPT_MEMORY(DecrementPre, StepBy<-1, false>)
SCRIPT_MEMORY(DecrementPost, StepBy<-1, true>)
#undef SCRIPT_MEMORY

inline float Get0(Context& context, int index) { return context.Read(0, index); }
inline void SetD(Context& context, Slot block, int index, float value) { context.Write(block.number, index, value); }
inline float Set0(Context& context, int index, float value) { return Write(context, {0, index}, value); }
inline void Set0D(Context& context, int index, float value) { context.Write(0, index, value); }
void Copy(Context& context, Slot from, int fromIndex, Slot to, int toIndex, int count);

// The script's own call stack: it grows downwards from the end of the temporary memory, whose last two values are the
// pointers to its top and to the current frame. Nothing keeps a script from writing them or from leaving the stack.
enum Pointer { Frame = TemporaryLength - 2, Top };
inline int GetPointer(Context& context, Pointer pointer) { return ToInt(context.temporary[pointer]); }
inline float SetPointer(Context& context, Pointer pointer, int place) {
    return context.temporary[pointer] = static_cast<float>(place);
}
inline Place StackPlace(Context& context, Pointer pointer, int offset) {
    return {0, TemporaryLength - 3 - GetPointer(context, pointer) - offset};
}
inline float StackGet(Context& context, int offset) { return Read(context, StackPlace(context, Top, offset)); }
inline float StackSet(Context& context, int offset, float value) {
    return Write(context, StackPlace(context, Top, offset), value);
}
inline float StackGetFrame(Context& context, int offset) { return Read(context, StackPlace(context, Frame, offset)); }
inline float StackSetFrame(Context& context, int offset, float value) {
    return Write(context, StackPlace(context, Frame, offset), value);
}
inline float StackGetPointer(Context& context) { return static_cast<float>(GetPointer(context, Top)); }
inline float StackGetFramePointer(Context& context) { return static_cast<float>(GetPointer(context, Frame)); }
inline float StackSetPointer(Context& context, float value) { return SetPointer(context, Top, ToInt(value)), value; }
inline float StackSetFramePointer(Context& context, float value) { return SetPointer(context, Frame, ToInt(value)), value; }
inline float StackGrow(Context& context, int size) { return SetPointer(context, Top, GetPointer(context, Top) + size); }
inline void StackInit(Context& context) {
    SetPointer(context, Top, -1);
    SetPointer(context, Frame, -1);
}
inline float StackPush(Context& context, float value) {
    float top = StackGrow(context, 1);
    StackSet(context, 0, value);
    return top;
}
inline float StackPop(Context& context) {
    float value = StackGet(context, 0);
    StackGrow(context, -1);
    return value;
}
void StackEnter(Context& context, int size);
void StackLeave(Context& context);

// Time, streams and judgments.
inline float BeatToBPM(Context& context, float beat) {
    return BPMUtils::GetBPMChange(context.state->bpmChanges, beat).bpm;
}
inline float BeatToStartingBeat(Context& context, float beat) {
    return BPMUtils::GetBPMChange(context.state->bpmChanges, beat).startingBeat;
}
inline float BeatToStartingTime(Context& context, float beat) {
    return static_cast<float>(BPMUtils::GetBPMChange(context.state->bpmChanges, beat).startingTime);
}
inline float BeatToTime(Context& context, float beat) {
    return static_cast<float>(BPMUtils::GetTime(context.state->bpmChanges, beat));
}
inline float TimeToTimeScale(Context& context, float time) {
    return TimeScaleUtils::GetTimeScaleChange(context.state->timeScaleChanges, time).timeScale;
}
inline float TimeToStartingTime(Context& context, float time) {
    return static_cast<float>(TimeScaleUtils::GetTimeScaleChange(context.state->timeScaleChanges, time).startingTime);
}
inline float TimeToStartingScaledTime(Context& context, float time) {
    return static_cast<float>(TimeScaleUtils::GetTimeScaleChange(context.state->timeScaleChanges, time).startingScaledTime);
}
inline float TimeToScaledTime(Context& context, float time) {
    return TimeScaleUtils::GetScaledTime(context.state->timeScaleChanges, time);
}
float StreamHas(Context& context, float id, float key);
float StreamGetPreviousKey(Context& context, float id, float key);
float StreamGetNextKey(Context& context, float id, float key);
float StreamGetValue(Context& context, float id, float key);
float Judge(float source, float target, float min1, float max1, float min2, float max2, float min3, float max3);
inline float JudgeSimple(float source, float target, float max1, float max2, float max3) {
    return Judge(source, target, -max1, max1, -max2, max2, -max3, max3);
}

// Effects outside the script's memory. Each leaves a command if the callback has the permission, and otherwise does nothing.
// Ids are matched exactly.
template <int Count> using Arguments = std::span<const float, Count>;

inline float HasSkinSprite(Context& context, float id) { return context.state->skinSprites.contains(id); }
inline float HasEffectClip(Context& context, float id) { return context.state->effectClips.contains(id); }
inline float HasParticleEffect(Context& context, float id) { return context.state->particleEffects.contains(id); }

// id, x1, y1 ... x4, y4, z1, a, z2, z3, z4
void Draw(Context& context, Arguments<14> arguments);
// id, x1, y1 ... x4, y4, z1, a, count of strips, x and y of the control point of each curved edge, z2, z3, z4
void DrawCurvedL(Context& context, Arguments<17> arguments);
void DrawCurvedR(Context& context, Arguments<17> arguments);
void DrawCurvedLR(Context& context, Arguments<19> arguments);
void DrawCurvedB(Context& context, Arguments<17> arguments);
void DrawCurvedT(Context& context, Arguments<17> arguments);
void DrawCurvedBT(Context& context, Arguments<19> arguments);
void Paint(Context& context, float id, float x, float y, float size, float rotation, float z, float a);
void Print(Context& context, Arguments<14> arguments);

void Play(Context& context, float id, float distance);
void PlayScheduled(Context& context, float id, float time, float distance);
float PlayLooped(Context& context, float id);
float PlayLoopedScheduled(Context& context, float id, float startTime);
void StopLooped(Context& context, float loopId);
void StopLoopedScheduled(Context& context, float loopId, float endTime);

float SpawnParticleEffect(Context& context, Arguments<11> arguments);
void MoveParticleEffect(Context& context, Arguments<9> arguments);
void DestroyParticleEffect(Context& context, float particleId);

bool CanSpawn(const State& state, float id);
void Spawn(Context& context, float id, std::span<const float> data);
void AddLifeScheduled(Context& context, int value, float time);
void ExportValue(Context& context, int index, float value);
void StreamSet(Context& context, float id, float key, float value);
void DebugPause(Context& context);
void DebugLog(Context& context, float value);

}  // namespace Operations
}  // namespace Vantrel::Runtimes::Script
