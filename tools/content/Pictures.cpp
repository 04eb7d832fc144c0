#include "Pictures.h"

namespace Content {

using Assets::Image;

namespace {

struct Piece {
    const char* name;
    int x, y, width, height;
    int margin = 2;  // pixels above and below that are not shown
    Shade shade = nullptr;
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

Atlas MakeSkin(const std::map<std::string, Shade>& sprites) {
    std::vector<Piece> pieces = {
        // For games on a road to the horizon.
        {"Tap", 0, 0, 256, 128},
        {"Drag", 256, 0, 256, 128},
        {"Flick", 512, 0, 256, 128},
        {"Arrow", 768, 0, 128, 128},
        {"Panel", 896, 0, 64, 64},
        {"Road", 0, 128, 512, 256},
        {"Beam", 512, 128, 128, 256},
        {"Band", 640, 128, 128, 128, 30},
        {"Band Held", 768, 128, 128, 128, 30},
        {"Seam", 896, 128, 64, 128},
        {"Line", 0, 384, 1024, 32},
        // For games that are seen from above.
        {"Round Tap", 0, 416, 256, 256},
        {"Round Drag", 256, 416, 256, 256},
        {"Tap Ring", 512, 416, 256, 256},
        {"Drag Ring", 768, 416, 256, 256},
        {"Pad", 0, 672, 256, 256},
        {"Guide", 256, 672, 256, 256},
        {"Light", 512, 672, 256, 256},
        {"Trail", 768, 672, 64, 64},
        {"Trail Held", 832, 672, 64, 64},
    };
    for (Piece& piece : pieces) {
        auto sprite = sprites.find(piece.name);
        if (sprite == sprites.end()) throw std::runtime_error("A skin lacks " + std::string(piece.name));
        piece.shade = sprite->second;
    }
    constexpr int Width = 1024, Height = 928;
    return {Draw(pieces, Width, Height),
        {{"width", Width}, {"height", Height}, {"interpolation", true}, {"sprites", Sprites(pieces)}}};
}

namespace {

// A number that goes from one value to another. Values are sums: {"c", 0.2}, {"cosr1", 1} is 0.2 + cos(random angle).
using Sum = std::initializer_list<std::pair<const char*, double>>;
Json Value(Sum sum) {
    Json value = Json::object();
    for (auto& [name, factor] : sum) value[name] = factor;
    return value;
}
Json Animate(Sum from, Sum to, const char* ease) { return {{"from", Value(from)}, {"to", Value(to)}, {"ease", ease}}; }
Json Keep(Sum value) { return Animate(value, value, "linear"); }

Json Particle(
    Sprite sprite, const char* color, Json x, Json y, Json size, Json opacity, double start = 0, double duration = 1) {
    return {{"sprite", sprite}, {"color", color}, {"start", start}, {"duration", duration}, {"x", x}, {"y", y},
        {"w", size}, {"h", size}, {"r", Keep({{"r8", 6.3}})}, {"a", opacity}};
}

}  // namespace

Json Burst(const char* name, const char* color, Sprite small, int count, double reach, double rise) {
    Json middle = Json::array({
        Particle(Ring, color, Keep({}), Keep({}), Animate({{"c", 0.2}}, {{"c", 0.85}}, "outCubic"),
            Animate({{"c", 0.9}}, {}, "outQuad")),
        Particle(Dot, "#ffffff", Keep({}), Keep({}), Animate({{"c", 0.7}}, {{"c", 0.4}}, "outCubic"),
            Animate({{"c", 0.8}}, {}, "linear"), 0, 0.5),
    });
    Json around =
        Json::array({Particle(small, color, Animate({{"cosr1", 0.15}}, {{"cosr1", reach}, {"cosr2", 0.2}}, "outCubic"),
            Animate({{"sinr1", 0.15}}, {{"sinr1", reach}, {"sinr2", 0.2}, {"c", rise}}, "outCubic"),
            Animate({{"c", 0.1}, {"r3", 0.08}}, {{"c", 0.02}}, "inQuad"), Animate({{"c", 1}}, {}, "inQuad"))});
    return {
        {"name", name}, {"groups", {{{"count", 1}, {"particles", middle}}, {{"count", count}, {"particles", around}}}}};
}

Json Ripple(const char* name, const char* color, double opacity) {
    Json ring = Particle(Ring, color, Keep({}), Keep({}), Animate({{"c", 0.4}}, {{"c", 1}}, "outCubic"),
        Animate({{"c", opacity}}, {}, "linear"));
    return {{"name", name}, {"groups", {{{"count", 1}, {"particles", {ring}}}}}};
}

Json Glow(const char* name, const char* color, const char* smallColor, Sprite small) {
    Json light = Particle(Dot, color, Keep({}), Keep({}), Keep({{"c", 1}}), Keep({{"c", 0.5}}));
    Json rising = Particle(small, smallColor, Animate({{"cosr1", 0.1}}, {{"cosr1", 0.8}}, "outQuad"),
        Animate({{"c", 0}}, {{"c", 0.3}, {"r2", 0.7}}, "outQuad"), Animate({{"c", 0.12}}, {{"c", 0.03}}, "linear"),
        Animate({{"c", 1}}, {}, "linear"), 0, 0.8);
    return {{"name", name},
        {"groups", {{{"count", 1}, {"particles", {light}}}, {{"count", 8}, {"particles", {rising}}}}}};
}

Atlas MakeParticles(const Shade& own, const std::vector<Json>& effects) {
    Shade dot = [](double x, double y) { return Tint(White, std::pow(std::max(0.0, 1 - std::hypot(x, y)), 1.6)); };
    Shade ring = [](double x, double y) {
        double off = std::abs(std::hypot(x, y) - 0.82);
        return Tint(White, std::max(1 - off / 0.06, 0.4 * std::max(0.0, 1 - off / 0.16)));
    };
    std::vector<Piece> pieces = {
        {"Dot", 0, 0, 128, 128, 0, dot}, {"Ring", 128, 0, 128, 128, 0, ring}, {"Own", 256, 0, 128, 128, 0, own}};
    Json transform, sprites = Json::array();
    for (const char* corner : {"x1", "y1", "x2", "y2", "x3", "y3", "x4", "y4"}) transform[corner] = {{corner, 1}};
    for (auto& piece : pieces)
        sprites.push_back({{"x", piece.x}, {"y", piece.y}, {"w", piece.width}, {"h", piece.height}});
    Json data = {{"width", 384}, {"height", 128}, {"interpolation", true}, {"sprites", sprites}, {"effects", effects}};
    for (auto& effect : data["effects"]) effect["transform"] = transform;
    return {Draw(pieces, 384, 128), data};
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
