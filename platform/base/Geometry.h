// Points, rectangles, colours, and the matrices that place them: plain values in 32-bit floats. y grows upwards, and
// angles turn x towards y. A vector with a NaN component equals nothing, not even itself; colours and rectangles with
// NaN can be equal.
#pragma once
#include <algorithm>
#include <cmath>
#include <functional>

#include "base/SameValue.h"

namespace Vantrel {

struct Vector2 {
    float x = 0, y = 0;
    bool operator==(const Vector2&) const = default;
    static constexpr Vector2 Zip(auto f, Vector2 a, Vector2 b) { return {f(a.x, b.x), f(a.y, b.y)}; }
};
struct Vector3 {
    float x = 0, y = 0, z = 0;
    bool operator==(const Vector3&) const = default;
    static constexpr Vector3 Zip(auto f, Vector3 a, Vector3 b) { return {f(a.x, b.x), f(a.y, b.y), f(a.z, b.z)}; }
};
struct Vector4 {
    float x = 0, y = 0, z = 0, w = 0;
    bool operator==(const Vector4&) const = default;
    static constexpr Vector4 Zip(auto f, Vector4 a, Vector4 b) {
        return {f(a.x, b.x), f(a.y, b.y), f(a.z, b.z), f(a.w, b.w)};
    }
};
// Components from 0 to 1; the colour is not premultiplied by alpha.
struct Color {
    float r = 0, g = 0, b = 0, a = 1;

    constexpr Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }
    constexpr Color MultiplyAlpha(float factor) const { return {r, g, b, a * factor}; }
    friend bool operator==(const Color& a, const Color& b) {
        return SameValue(a.r, b.r) && SameValue(a.g, b.g) && SameValue(a.b, b.b) && SameValue(a.a, b.a);
    }
    static constexpr Color Zip(auto f, Color a, Color b) { return {f(a.r, b.r), f(a.g, b.g), f(a.b, b.b), f(a.a, b.a)}; }
};

// Sums, products and mixes, component by component.
template <class T> concept Components = requires(T value) { T::Zip(std::plus<float>(), value, value); };
template <Components T> constexpr T operator+(T a, T b) { return T::Zip(std::plus<float>(), a, b); }
template <Components T> constexpr T operator-(T a, T b) { return T::Zip(std::minus<float>(), a, b); }
template <Components T> constexpr T operator*(T a, T b) { return T::Zip(std::multiplies<float>(), a, b); }
template <Components T> constexpr T operator*(T a, float factor) {
    return T::Zip([factor](float x, float) { return x * factor; }, a, a);
}
template <Components T> constexpr T operator/(T a, T b) { return T::Zip(std::divides<float>(), a, b); }
template <Components T> constexpr T operator/(T a, float divisor) {
    return T::Zip([divisor](float x, float) { return x / divisor; }, a, a);
}
constexpr float Lerp(float a, float b, float t) { return a + (b - a) * t; }
template <Components T> constexpr T Lerp(T a, T b, float t) { return a + (b - a) * t; }

// x and y are the lower left corner.
struct Rect {
    float x = 0, y = 0, width = 0, height = 0;

    static constexpr Rect FromCorners(Vector2 min, Vector2 max) { return {min.x, min.y, max.x - min.x, max.y - min.y}; }
    constexpr Vector2 Min() const { return {x, y}; }
    constexpr Vector2 Max() const { return {x + width, y + height}; }
    constexpr Vector2 Size() const { return {width, height}; }
    constexpr Vector2 Center() const { return {x + width / 2, y + height / 2}; }
    constexpr bool Contains(Vector2 point) const {
        return point.x >= x && point.x < x + width && point.y >= y && point.y < y + height;
    }
    friend bool operator==(const Rect& a, const Rect& b) {
        return SameValue(a.x, b.x) && SameValue(a.y, b.y) && SameValue(a.width, b.width) && SameValue(a.height, b.height);
    }
};

// Moves, turns and stretches points of the plane.
struct Affine {
    float xx = 1, xy = 0, x = 0;
    float yx = 0, yy = 1, y = 0;

    static constexpr Affine Move(Vector2 by) { return {1, 0, by.x, 0, 1, by.y}; }
    static constexpr Affine Scale(Vector2 by) { return {by.x, 0, 0, 0, by.y, 0}; }
    static Affine Rotate(float degrees) {
        float angle = degrees * 0.017453292f, cos = std::cos(angle), sin = std::sin(angle);
        return {cos, -sin, 0, sin, cos, 0};
    }
    constexpr Vector2 Map(Vector2 point) const {
        return {xx * point.x + xy * point.y + x, yx * point.x + yy * point.y + y};
    }
    // Not finite when everything is mapped onto a line.
    constexpr Affine Inverse() const {
        float d = xx * yy - xy * yx;
        return {yy / d, -xy / d, (xy * y - yy * x) / d, -yx / d, xx / d, (yx * x - xx * y) / d};
    }
    // `b` is applied first.
    friend constexpr Affine operator*(const Affine& a, const Affine& b) {
        return {a.xx * b.xx + a.xy * b.yx, a.xx * b.xy + a.xy * b.yy, a.xx * b.x + a.xy * b.y + a.x,
            a.yx * b.xx + a.yy * b.yx, a.yx * b.xy + a.yy * b.yy, a.yx * b.x + a.yy * b.y + a.y};
    }
    bool operator==(const Affine&) const = default;
};

// Places meshes: at[row][column], with the translation in the last column.
struct Matrix4x4 {
    float at[4][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};

    constexpr Vector4 Map(Vector4 v) const {
        auto row = [&](const float (&r)[4]) { return r[0] * v.x + r[1] * v.y + r[2] * v.z + r[3] * v.w; };
        return {row(at[0]), row(at[1]), row(at[2]), row(at[3])};
    }
    bool operator==(const Matrix4x4&) const = default;
};

}  // namespace Vantrel
