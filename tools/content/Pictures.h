// Draws the sample games' textures from pieces, each with the document that says what lies where in it.
#pragma once
#include <functional>
#include <map>
#include <nlohmann/json.hpp>

#include "Image.h"
#include "Shades.h"

namespace Content {

using Json = nlohmann::json;
using Assets::Color;
using Assets::Smooth;
using Pixel = std::array<double, 4>;  // red, green, blue, opacity

constexpr Color White = {1, 1, 1};
inline Color Blend(Color from, Color to, double part) { return Assets::Mix(from, to, Assets::Clamp01(part)); }
inline Pixel Tint(Color color, double opacity) { return {color[0], color[1], color[2], Assets::Clamp01(opacity)}; }

// Returns the pixel at a point of a piece. (0, 0) is its middle; y runs from -1 to 1 upwards, and x has the same unit.
using Shade = std::function<Pixel(double, double)>;

struct Atlas {
    Assets::Image image;
    Json data;
};
// Draws a skin from its sprites, which are given by name. All skins must have the sprites of every game, so that any skin
// can be chosen in any game.
Atlas MakeSkin(const std::map<std::string, Shade>& sprites);

// Draws a game's particles: these shapes, and one of its own. Like sounds, effects are named after what they are for.
enum Sprite { Dot, Ring, OwnShape };
Atlas MakeParticles(const Shade& own, const std::vector<Json>& effects);

// A ring and a flash in the middle, and small things that fly off in all directions; some rise.
Json Burst(const char* name, const char* color, Sprite small, int count, double reach, double rise);
// A ring that grows and fades.
Json Ripple(const char* name, const char* color, double opacity);
// A light that stays, with small things that rise from it.
Json Glow(const char* name, const char* color, const char* smallColor, Sprite small);

// A square from the middle of a picture.
Assets::Image Square(const Assets::Image& picture, int size);

}  // namespace Content
