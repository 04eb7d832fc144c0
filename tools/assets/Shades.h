// For pictures whose every pixel is computed: colours, and random numbers that are the same on every machine. Only plain
// arithmetic and roots are used, whose results the standard fixes to the last bit.
#pragma once
#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <initializer_list>

namespace Assets {

using Color = std::array<double, 3>;

constexpr Color Hex(int value) {
    return {(value >> 16) / 255.0, (value >> 8 & 255) / 255.0, (value & 255) / 255.0};
}
inline Color Mix(Color from, Color to, double part) {
    for (int i = 0; i < 3; ++i) from[i] += (to[i] - from[i]) * part;
    return from;
}
inline double Clamp01(double value) { return std::clamp(value, 0.0, 1.0); }
inline double Smooth(double part) {
    part = Clamp01(part);
    return part * part * (3 - 2 * part);
}
inline double Length(double x, double y) { return std::sqrt(x * x + y * y); }

// The colour at a height, from stops between 0 and 1.
inline Color Gradient(std::initializer_list<std::pair<double, Color>> stops, double at) {
    auto below = stops.begin();
    for (auto stop = stops.begin(); stop != stops.end(); ++stop) {
        if (stop->first > at && stop != below) {
            return Mix(below->second, stop->second, (at - below->first) / (stop->first - below->first));
        }
        below = stop;
    }
    return below->second;
}

// A random number between 0 and 1, always the same for the same two whole numbers.
inline double Chance(int x, int y) {
    uint32_t hash = static_cast<uint32_t>(x) * 0x9E3779B1u ^ static_cast<uint32_t>(y) * 0x85EBCA77u;
    hash = (hash ^ hash >> 15) * 0x2C1B3C6Du;
    hash = (hash ^ hash >> 12) * 0x297A2D39u;
    return static_cast<double>(hash ^ hash >> 15) / 4294967296.0;
}

inline double Wave(double x, int seed) {
    double whole = std::floor(x);
    int index = static_cast<int>(whole);
    double from = Chance(index, seed), to = Chance(index + 1, seed);
    return from + (to - from) * Smooth(x - whole);
}
// Rough ground: waves on waves.
inline double Ground(double x, int seed) {
    return Wave(x, seed) + Wave(x * 2.3, seed + 1) * 0.4 + Wave(x * 5.1, seed + 2) * 0.12;
}

// Things strewn over a grid, each at a random place in its cell. The function gets the distance from one of them and that
// one's own random number, and returns how much of it is seen.
template <class Thing> double Strewn(double x, double y, int seed, Thing thing) {
    double seen = 0;
    int column = static_cast<int>(std::floor(x)), row = static_cast<int>(std::floor(y));
    for (int i = column - 1; i <= column + 1; ++i) {
        for (int j = row - 1; j <= row + 1; ++j) {
            double atX = i + Chance(i, j * 7 + seed), atY = j + Chance(i, j * 7 + seed + 1);
            seen = std::max(seen, thing(x - atX, y - atY, Chance(i, j * 7 + seed + 2)));
        }
    }
    return seen;
}

}  // namespace Assets
