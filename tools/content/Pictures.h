// What the sample games' pictures are made of: a texture is drawn from pieces, beside the document that says what lies where.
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
inline Color Blend(Color from, Color to, double part) { return Assets::Mix(from, to, Assets::Within(part)); }
inline Pixel Tint(Color color, double opacity) { return {color[0], color[1], color[2], Assets::Within(opacity)}; }

// Shades get a place in their own rectangle: -1 to 1 up, and as far to the sides as it is wide.
using Shade = std::function<Pixel(double, double)>;

struct Atlas {
    Assets::Image image;
    Json data;
};
// What the sprites of a skin look like, by their names. All skins have the same ones, those of every game, so any skin can be
// chosen in any game.
Atlas MakeSkin(const std::map<std::string, Shade>& sprites);

// What flies in a game's effects: these shapes, and one of its own. Like sounds, effects bear the names of what they are for.
enum Sprite { Dot, Ring, Own };
Atlas MakeParticles(const Shade& own, const std::vector<Json>& effects);

// A ring and a flash in the middle, and small things that fly off in all directions; some rise.
Json Burst(const char* name, const char* color, Sprite small, int count, double far, double up);
// A ring that grows and fades.
Json Ripple(const char* name, const char* color, double opacity);
// A light that stays, with small things that rise from it.
Json Glow(const char* name, const char* color, const char* smallColor, Sprite small);

// A square from the middle of a picture.
Assets::Image Square(const Assets::Image& picture, int size);

}  // namespace Content
