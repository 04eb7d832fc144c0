// Keep the order of operations: it affects the last bits, and plays must come out the same wherever a curve is computed. All
// steps are in single precision, except for Sin, Cos and Exp2, which are evaluated in double precision and rounded.
#include "Timing/Easing.h"

#include <cmath>

namespace Vantrel::Animation::Easing {
namespace {

constexpr float Pi = 3.1415927f;
float Sin(float x) { return static_cast<float>(std::sin(static_cast<double>(x))); }
float Cos(float x) { return static_cast<float>(std::cos(static_cast<double>(x))); }
float Exp2(float x) { return static_cast<float>(std::exp2(static_cast<double>(x))); }
float Root(float x) { return std::sqrt(x); }

// Multiplies the last factor by the base N - 1 times.
template <int N> float Multiply(float last, float base) {
    for (int i = 1; i < N; ++i) last = base * last;
    return last;
}
template <int N> float PowerIn(float x) { return Multiply<N>(x, x); }
template <int N> float PowerOut(float x) {
    float rest = 1 - x;
    return 1 - Multiply<N>(rest, rest);
}
template <int N> float PowerInOut(float x) {
    if (x < 0.5f) return Multiply<N>(x * (1 << (N - 1)), x);
    float rest = 2 - (x + x);
    return 1 - Multiply<N>(rest, rest) * 0.5f;
}
template <int N> float PowerOutIn(float x) {
    if (x < 0.5f) {
        float rest = 1 - (x + x);
        return 0.5f - Multiply<N>(rest * 0.5f, rest);
    }
    float past = (x + x) - 1;
    return Multiply<N>(past * 0.5f, past) + 0.5f;
}

constexpr float Back = 1.70158f, BackCube = 2.70158f;  // these set how far back curves overshoot
// The end of a back curve. `before` is the progress relative to the end, so it is 0 there.
float BackOut(float before, float square, float cube) {
    return before * (before * square) + (before * (before * (before * cube)) + 1);
}

float Swing(float x) { return Sin(((x + x) * Pi) / 3); }

}  // namespace

float Linear(float x) { return x; }

float InSine(float x) { return 1 - Cos((x * Pi) * 0.5f); }
float OutSine(float x) { return Sin((x * Pi) * 0.5f); }
float InOutSine(float x) { return (Cos(x * Pi) - 1) * -0.5f; }
float OutInSine(float x) { return x < 0.5f ? Sin(x * Pi) * 0.5f : 1 - Cos((x - 0.5f) * Pi) * 0.5f; }

float InQuad(float x) { return PowerIn<2>(x); }
float OutQuad(float x) { return PowerOut<2>(x); }
float InOutQuad(float x) { return PowerInOut<2>(x); }
float OutInQuad(float x) { return PowerOutIn<2>(x); }
float InCubic(float x) { return PowerIn<3>(x); }
float OutCubic(float x) { return PowerOut<3>(x); }
float InOutCubic(float x) { return PowerInOut<3>(x); }
float OutInCubic(float x) { return PowerOutIn<3>(x); }
float InQuart(float x) { return PowerIn<4>(x); }
float OutQuart(float x) { return PowerOut<4>(x); }
float InOutQuart(float x) { return PowerInOut<4>(x); }
float OutInQuart(float x) { return PowerOutIn<4>(x); }
float InQuint(float x) { return PowerIn<5>(x); }
float OutQuint(float x) { return PowerOut<5>(x); }
float InOutQuint(float x) { return PowerInOut<5>(x); }
float OutInQuint(float x) { return PowerOutIn<5>(x); }

float InExpo(float x) { return x == 0 ? 0 : Exp2(x * 10 - 10); }
float OutExpo(float x) { return x == 1 ? 1 : 1 - Exp2(x * -10); }
float InOutExpo(float x) {
    if (x == 0 || x == 1) return x == 1;
    return x < 0.5f ? Exp2(x * 20 - 10) * 0.5f : 1 - Exp2(10 - x * 20) * 0.5f;
}
float OutInExpo(float x) {
    if (x == 0 || x == 1) return x == 1;
    return x < 0.5f ? 0.5f - Exp2(x * -20) * 0.5f : Exp2(x * 20 - 20) * 0.5f + 0.5f;
}

float InCirc(float x) { return 1 - Root(1 - x * x); }
float OutCirc(float x) { return Root(1 - (x - 1) * (x - 1)); }
float InOutCirc(float x) {
    if (x < 0.5f) return 0.5f - Root(1 - (x * 4) * x) * 0.5f;
    float rest = 2 - (x + x);
    return Root(1 - rest * rest) * 0.5f + 0.5f;
}
float OutInCirc(float x) {
    float past = (x + x) - 1, height = Root(1 - past * past);
    return x < 0.5f ? height * 0.5f : 1 - height * 0.5f;
}

float InBack(float x) { return x * BackCube * x * x - Back * x * x; }
float OutBack(float x) { return BackOut(x - 1, Back, BackCube); }
float InOutBack(float x) {
    if (x < 0.5f) return x * (4 * BackCube) * x * x - (2 * Back) * x * x;
    return BackOut((x + x) - 2, Back / 2, BackCube / 2);
}
float OutInBack(float x) {
    float past = (x + x) - 1, square = past * (past * (Back / 2)), cube = past * (past * (past * (BackCube / 2)));
    return x < 0.5f ? (cube + 0.5f) + square : (cube + 0.5f) - square;
}

float InElastic(float x) {
    if (x == 0 || x == 1) return x == 1;
    float time = x * 10;
    return -(Exp2(time - 10) * Swing(time - 10.75f));
}
float OutElastic(float x) {
    if (x == 0 || x == 1) return x == 1;
    return Swing(x * 10 - 0.75f) * Exp2(x * -10) + 1;
}
float InOutElastic(float x) {
    if (x == 0 || x == 1) return x == 1;
    float time = x * 20, swing = Swing(time - 10.75f);
    return x < 0.5f ? (swing * Exp2(time - 10)) * -0.5f : (swing * Exp2(10 - time)) * 0.5f + 1;
}
float OutInElastic(float x) {
    if (x == 0 || x == 1) return x == 1;
    if (x < 0.5f) return (Exp2(x * -20) * 0.5f) * Swing(x * 20 - 0.75f) + 0.5f;
    float time = ((x + x) - 1) * 10;
    return 0.5f - (Exp2(time - 10) * 0.5f) * Swing(time - 10.75f);
}

float None(float x) { return x == 1; }

}  // namespace Vantrel::Animation::Easing
