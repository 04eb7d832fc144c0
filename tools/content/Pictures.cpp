#include "Pictures.h"

#include <array>
#include <cmath>

namespace Content {

namespace {

using Assets::Image;
using Json = nlohmann::json;
using Pixel = std::array<double, 4>;  // red, green, blue, opacity
using Color = std::array<double, 3>;

constexpr Color White = {1, 1, 1}, Blue = {0.25, 0.72, 1}, Green = {0.35, 0.95, 0.6}, Pink = {1, 0.36, 0.62},
                Night = {0.05, 0.06, 0.14};

double Smooth(double part) {
    part = std::clamp(part, 0.0, 1.0);
    return part * part * (3 - 2 * part);
}
Pixel Tint(Color color, double opacity) { return {color[0], color[1], color[2], std::clamp(opacity, 0.0, 1.0)}; }
Color Mix(Color from, Color to, double part) {
    for (int i = 0; i < 3; ++i) from[i] += (to[i] - from[i]) * std::clamp(part, 0.0, 1.0);
    return from;
}

// How far outside a rounded box a point lies.
double FromBox(double x, double y, double halfWidth, double halfHeight, double radius) {
    double outX = std::abs(x) - halfWidth + radius, outY = std::abs(y) - halfHeight + radius;
    return std::hypot(std::max(outX, 0.0), std::max(outY, 0.0)) + std::min(std::max(outX, outY), 0.0) - radius;
}

// Shades get a place in their own rectangle: -1 to 1 up, and as far to the sides as it is wide.
struct Piece {
    const char* name;
    int x, y, width, height;
    std::function<Pixel(double, double)> shade;
    int margin = 2;  // above and below, that is not shown
};

Image Draw(const std::vector<Piece>& pieces, int width, int height) {
    Image atlas{width, height, 4, std::vector<uint8_t>(static_cast<size_t>(width * height * 4))};
    for (auto& piece : pieces) {
        double ratio = static_cast<double>(piece.width) / piece.height;
        Image image = Image::FromShade(piece.width, piece.height, ratio * 2, 2,
            [&](double x, double y) { return piece.shade(x - ratio, y - 1); });
        for (int row = 0; row < piece.height; ++row) {
            std::copy_n(image.pixels.begin() + row * piece.width * 4, piece.width * 4,
                atlas.pixels.begin() + ((piece.y + row) * width + piece.x) * 4);
        }
    }
    return atlas;
}

// A bright pill with a rim and a glow around it.
std::function<Pixel(double, double)> Note(Color color, double halfWidth, double halfHeight) {
    return [=](double x, double y) {
        double out = FromBox(x, y, halfWidth, halfHeight, halfHeight);
        double rim = Smooth((out + 0.16) / 0.05);
        Color inner = Mix(Mix(color, White, 0.35 + 0.3 * y), White, rim);
        if (out < 0) return Tint(inner, 1);
        return Tint(
            Mix(White, color, out / 0.04), std::max(1 - out / 0.03, 0.65 * std::pow(std::max(0.0, 1 - out / 0.42), 2)));
    };
}

std::function<Pixel(double, double)> Band(Color color, double inside) {
    return [=](double x, double) {
        double edge = Smooth((std::abs(x) - 0.72) / 0.1) * Smooth((0.98 - std::abs(x)) / 0.08);
        return Tint(Mix(color, White, edge * 0.6), (std::abs(x) < 0.8 ? inside : 0) + edge);
    };
}

Json Sprites(const std::vector<Piece>& pieces) {
    Json sprites = Json::array(), transform;
    for (const char* corner : {"x1", "y1", "x2", "y2", "x3", "y3", "x4", "y4"}) transform[corner] = {{corner, 1}};
    for (auto& piece : pieces) {
        // A little less on each side, so that nothing of a neighbour shows.
        sprites.push_back({{"name", piece.name}, {"x", piece.x + 2}, {"y", piece.y + piece.margin},
            {"w", piece.width - 4}, {"h", piece.height - 2 * piece.margin}, {"transform", transform}});
    }
    return sprites;
}

}  // namespace

Atlas MakeSkin() {
    std::vector<Piece> pieces = {
        {"Tap", 0, 0, 256, 128, Note(Blue, 1.5, 0.5)},
        {"Drag", 256, 0, 256, 128, Note(Green, 1.1, 0.32)},
        {"Flick", 512, 0, 256, 128, Note(Pink, 1.5, 0.5)},
        {"Arrow", 768, 0, 128, 128,
            [](double x, double y) {
                double out = std::abs(y + std::abs(x) * 0.8 - 0.35) - 0.16;
                double side = std::abs(x) - 0.75;
                return Tint(Mix(Pink, White, 0.6), 1 - std::max(out, side) / 0.04);
            }},
        {"Road", 0, 128, 512, 256,
            [](double x, double y) {
                double edge = Smooth((std::abs(x) - 1.9) / 0.03), outside = Smooth((std::abs(x) - 1.94) / 0.04);
                double light = 0.08 * (1 - std::abs(x) / 2);
                return Tint(Mix(Mix(Night, Blue, light), White, edge),
                    (0.78 + 0.2 * edge) * (1 - outside) * Smooth((1 - y) / 0.35));
            }},
        {"Beam", 512, 128, 128, 256,
            [](double x, double y) {
                return Tint(Mix(Blue, White, 0.5), 0.8 * Smooth((1 - y) / 2) * Smooth((0.5 - std::abs(x)) / 0.15));
            }},
        {"Band", 640, 128, 128, 128, Band(Green, 0.4), 30},
        {"Band Held", 768, 128, 128, 128, Band(Mix(Green, White, 0.35), 0.72), 30},
        {"Seam", 896, 128, 64, 128,
            [](double x, double) { return Tint(Mix(Blue, White, 0.5), 0.4 * Smooth((0.5 - std::abs(x)) / 0.4)); }},
        {"Panel", 896, 0, 64, 64, [](double, double) { return Tint(Night, 0.8); }},
        {"Line", 0, 384, 1024, 32,
            [](double x, double y) {
                double core = Smooth((0.3 - std::abs(y)) / 0.1), glow = std::pow(std::max(0.0, 1 - std::abs(y)), 2) * 0.6;
                return Tint(Mix(Blue, White, core), std::max(core, glow) * Smooth((32 - std::abs(x)) / 3));
            }},
    };
    return {Draw(pieces, 1024, 512),
        {{"width", 1024}, {"height", 512}, {"interpolation", true}, {"sprites", Sprites(pieces)}}};
}

namespace {

// A number that grows from one value to another. Values are sums: {"c", 0.2}, {"cosr1", 1} is 0.2 and a chance direction.
using Sum = std::initializer_list<std::pair<const char*, double>>;
Json Value(Sum sum) {
    Json value = Json::object();
    for (auto& [name, factor] : sum) value[name] = factor;
    return value;
}
Json Grow(Sum from, Sum to, const char* ease) { return {{"from", Value(from)}, {"to", Value(to)}, {"ease", ease}}; }
Json Keep(Sum value) { return Grow(value, value, "linear"); }

enum Sprite { Dot, Ring, Star, Streak };

Json Particle(
    Sprite sprite, const char* color, Json x, Json y, Json size, Json opacity, double start = 0, double duration = 1) {
    return {{"sprite", sprite}, {"color", color}, {"start", start}, {"duration", duration}, {"x", x}, {"y", y},
        {"w", size}, {"h", size}, {"r", Keep({{"r8", 6.3}})}, {"a", opacity}};
}

// A ring and a flash in the middle, and small things that fly off in all directions.
Json Burst(const char* name, const char* color, Sprite small, int count, double far, double up) {
    Json middle = Json::array({
        Particle(Ring, color, Keep({}), Keep({}), Grow({{"c", 0.2}}, {{"c", 0.85}}, "outCubic"),
            Grow({{"c", 0.9}}, {}, "outQuad")),
        Particle(Dot, "#ffffff", Keep({}), Keep({}), Grow({{"c", 0.7}}, {{"c", 0.4}}, "outCubic"),
            Grow({{"c", 0.8}}, {}, "linear"), 0, 0.5),
    });
    Json around =
        Json::array({Particle(small, color, Grow({{"cosr1", 0.15}}, {{"cosr1", far}, {"cosr2", 0.2}}, "outCubic"),
            Grow({{"sinr1", 0.15}}, {{"sinr1", far}, {"sinr2", 0.2}, {"c", up}}, "outCubic"),
            Grow({{"c", 0.1}, {"r3", 0.08}}, {{"c", 0.02}}, "inQuad"), Grow({{"c", 1}}, {}, "inQuad"))});
    return {
        {"name", name}, {"groups", {{{"count", 1}, {"particles", middle}}, {{"count", count}, {"particles", around}}}}};
}

}  // namespace

Atlas MakeParticles() {
    std::vector<Piece> pieces = {
        {"Dot", 0, 0, 128, 128,
            [](double x, double y) { return Tint(White, std::pow(std::max(0.0, 1 - std::hypot(x, y)), 1.6)); }},
        {"Ring", 128, 0, 128, 128,
            [](double x, double y) {
                double off = std::abs(std::hypot(x, y) - 0.82);
                return Tint(White, std::max(1 - off / 0.06, 0.4 * std::max(0.0, 1 - off / 0.16)));
            }},
        {"Star", 256, 0, 128, 128,
            [](double x, double y) {
                double ray = std::pow(std::abs(x), 0.55) + std::pow(std::abs(y), 0.55);
                return Tint(White, (0.96 - ray) * 6);
            }},
        {"Streak", 384, 0, 128, 128, [](double x, double y) { return Tint(White, 1.2 - std::hypot(x * 5, y) * 1.25); }},
    };
    Json effects = Json::array({
        Burst("Burst", "#8fdcff", Star, 12, 0.75, 0.1),
        Burst("Spark", "#a8ffd0", Dot, 6, 0.6, 0),
        Burst("Gust", "#ff86b4", Star, 14, 0.55, 0.8),
        {{"name", "Ripple"},
            {"groups",
                {{{"count", 1},
                    {"particles",
                        {Particle(Ring, "#ffffff", Keep({}), Keep({}), Grow({{"c", 0.4}}, {{"c", 1}}, "outCubic"),
                            Grow({{"c", 0.4}}, {}, "linear"))}}}}}},
        {{"name", "Glow"},
            {"groups",
                {{{"count", 1},
                     {"particles", {Particle(Dot, "#a8ffd0", Keep({}), Keep({}), Keep({{"c", 1}}), Keep({{"c", 0.5}}))}}},
                    {{"count", 8},
                        {"particles",
                            {Particle(Star, "#d8ffe8", Grow({{"cosr1", 0.1}}, {{"cosr1", 0.8}}, "outQuad"),
                                Grow({{"c", 0}}, {{"c", 0.3}, {"r2", 0.7}}, "outQuad"),
                                Grow({{"c", 0.12}}, {{"c", 0.03}}, "linear"), Grow({{"c", 1}}, {}, "linear"), 0,
                                0.8)}}}}}},
    });
    Json same;
    for (const char* corner : {"x1", "y1", "x2", "y2", "x3", "y3", "x4", "y4"}) same[corner] = {{corner, 1}};
    for (auto& effect : effects) effect["transform"] = same;
    Json sprites = Json::array();
    for (auto& piece : pieces)
        sprites.push_back({{"x", piece.x}, {"y", piece.y}, {"w", piece.width}, {"h", piece.height}});
    return {Draw(pieces, 512, 128),
        {{"width", 512}, {"height", 128}, {"interpolation", true}, {"sprites", sprites}, {"effects", effects}}};
}

Image Square(const Image& picture, int size) {
    Image square{size, size, picture.channels, {}};
    int scale = picture.height / size, left = (picture.width - scale * size) / 2;
    for (int y = 0; y < size; ++y) {
        for (int x = 0; x < size; ++x) {
            for (int channel = 0; channel < picture.channels; ++channel) {
                int sum = 0;
                for (int i = 0; i < scale * scale; ++i) {
                    int row = y * scale + i / scale, column = left + x * scale + i % scale;
                    sum +=
                        picture.pixels[static_cast<size_t>((row * picture.width + column) * picture.channels + channel)];
                }
                square.pixels.push_back(static_cast<uint8_t>(sum / (scale * scale)));
            }
        }
    }
    return square;
}

}  // namespace Content
