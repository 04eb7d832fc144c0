#include "Covers.h"

#include <numbers>
#include <sstream>

#include "Shades.h"

namespace SampleServer {

using namespace Assets;

namespace {

constexpr double FullTurn = 2 * std::numbers::pi;

// As if cut out of coloured paper: a few plain tones, one on the other.
struct Paper {
    Color sky, light, far, near, accent;
};
constexpr Paper Papers[] = {
    {Hex(0x2b2d5b), Hex(0xffd6a5), Hex(0x5b4b8a), Hex(0x1c1b3a), Hex(0xff6b81)},
    {Hex(0xfde2c8), Hex(0xfff9ee), Hex(0xf4a582), Hex(0x9c4a5b), Hex(0x2a6f77)},
    {Hex(0x0f4c5c), Hex(0xfdf0d5), Hex(0x3a8a8c), Hex(0x0a2a36), Hex(0xf2a541)},
    {Hex(0xcfe8ff), Hex(0xffffff), Hex(0x7db3e8), Hex(0x2b4a7f), Hex(0xff8fa3)},
    {Hex(0x3b1f4a), Hex(0xffc2e2), Hex(0x8a3f7a), Hex(0x1f0f2b), Hex(0x66e0d0)},
    {Hex(0xf7d774), Hex(0xfffbe6), Hex(0xe58a3c), Hex(0x7a2e1d), Hex(0x2f6690)},
    {Hex(0xdff3e4), Hex(0xfffef5), Hex(0x7bbf9a), Hex(0x1f5a4b), Hex(0xf0726a)},
    {Hex(0x1a1a24), Hex(0xf5f1e8), Hex(0x4a4a5c), Hex(0x0c0c12), Hex(0xe63946)},
    {Hex(0xe8dcff), Hex(0xfffaff), Hex(0xa78bda), Hex(0x46327a), Hex(0xffb347)},
};

// A place on the picture, which is 1 unit high. With `pixelsPerUnit`, edges are one pixel wide.
struct Spot {
    double x, y, wide, pixelsPerUnit;
    int seed;
    const Paper& paper;

    double Random(int number) const { return Chance(seed, number); }
    // How much of a shape is seen at this distance inside its edge.
    double Edge(double inside) const { return Clamp01(inside * pixelsPerUnit + 0.5); }
    double Disc(double atX, double atY, double radius) const { return Edge(radius - Length(x - atX, y - atY)); }
};

Color Sky(const Spot& at) { return Mix(at.paper.sky, at.paper.light, 0.35 * Smooth(1 - at.y * 1.2)); }

Color Hills(const Spot& at) {
    double sunX = at.wide * (0.25 + 0.5 * at.Random(1)), sunY = 0.55 + 0.2 * at.Random(2);
    Color color = Mix(Sky(at), at.paper.light, 0.3 * at.Disc(sunX, sunY, 0.24));
    color = Mix(color, at.paper.light, at.Disc(sunX, sunY, 0.16));
    for (int layer = 0; layer < 4; ++layer) {
        double top = 0.56 - layer * 0.14 + 0.22 * (Ground(at.x * (1.6 + layer * 0.5), at.seed + layer * 9) - 0.75);
        color = Mix(color, Mix(at.paper.far, at.paper.near, layer / 3.0), at.Edge(top - at.y));
    }
    return color;
}

Color City(const Spot& at) {
    Color color = Mix(Sky(at), at.paper.light, at.Disc(at.wide * at.Random(1), 0.78, 0.1));
    for (int layer = 0; layer < 3; ++layer) {
        double width = 0.09 + 0.04 * layer, place = at.x / width + layer * 0.4;
        int house = static_cast<int>(std::floor(place));
        double top = 0.2 + (0.62 - layer * 0.17) * Chance(house, at.seed + layer), across = place - house;
        color = Mix(color, Mix(at.paper.far, at.paper.near, layer / 2.0), at.Edge(top - at.y));
        // Windows: some are lit.
        double column = across * 4, row = at.y * 26;
        bool isLit = Chance(house * 31 + static_cast<int>(column), static_cast<int>(row) + layer * 50 + at.seed) > 0.72;
        double frame = std::min({column - std::floor(column), 1 - column + std::floor(column), row - std::floor(row)});
        if (isLit && at.y < top - 0.03 && frame > 0.25) color = Mix(color, at.paper.accent, 0.85);
    }
    return color;
}

Color Sea(const Spot& at) {
    double moonX = at.wide * (0.3 + 0.4 * at.Random(1));
    Color color = Mix(Sky(at), at.paper.light, at.Disc(moonX, 0.72, 0.13));
    color = Mix(color, Sky(at), at.Disc(moonX + 0.06, 0.75, 0.115));
    double sail = std::min((at.y - 0.47) * 1.6, 0.62 - at.y - std::abs(at.x - at.wide * at.Random(3)) * 1.5);
    color = Mix(color, at.paper.accent, at.Edge(sail));
    for (int layer = 0; layer < 5; ++layer) {
        double place = at.x * (7 - layer * 0.6) + at.Random(layer + 5) * 9;
        double top = 0.48 - layer * 0.1 + 0.022 * std::abs(std::sin(place * 2)) * (1 + layer * 0.35);
        color = Mix(color, Mix(at.paper.far, at.paper.near, layer / 4.0), at.Edge(top - at.y));
        color = Mix(color, at.paper.light, 0.5 * at.Edge(0.006 - std::abs(at.y - top + 0.02)));
    }
    return color;
}

Color Rays(const Spot& at) {
    double x = at.x - at.wide * 0.5, y = at.y - 0.45, distance = Length(x, y),
           turn = std::atan2(y, x) / FullTurn + at.Random(1);
    int count = 10 + 2 * static_cast<int>(at.Random(2) * 5);
    double ray = std::abs(turn * count - std::floor(turn * count) - 0.5) - 0.25;
    Color color = Mix(at.paper.far, at.paper.sky, at.Edge(ray * distance * FullTurn / count));
    int corners = 5 + static_cast<int>(at.Random(3) * 3);
    double corner = std::abs(turn * corners - std::floor(turn * corners) - 0.5) * 2;
    double star = 0.15 + 0.15 * corner;
    color = Mix(color, at.paper.near, at.Edge(star + 0.035 - distance));
    color = Mix(color, at.paper.accent, at.Edge(star - distance));
    return Mix(color, at.paper.light, at.Edge(0.07 - distance));
}

Color Rings(const Spot& at) {
    double x = at.x - at.wide * (0.35 + 0.3 * at.Random(1)), y = at.y - 0.35 - 0.3 * at.Random(2), distance = Length(x, y);
    int ring = static_cast<int>(distance / 0.075);
    double turn = std::atan2(y, x) / FullTurn + Chance(ring, at.seed), inRing = distance / 0.075 - ring;
    double length = 0.2 + 0.6 * Chance(ring, at.seed + 1), part = turn - std::floor(turn);
    double inside = std::min({inRing - 0.2, 0.8 - inRing, part * 8, (length - part) * 8}) * 0.075;
    Color colors[] = {at.paper.light, at.paper.accent, at.paper.far};
    return Mix(at.paper.near, colors[static_cast<int>(Chance(ring, at.seed + 2) * 3)], at.Edge(inside));
}

Color Shards(const Spot& at) {
    double lean = 0.6 + 0.8 * at.Random(1), column = (at.x + at.y * lean) * 3.4, row = (at.y - at.x * lean * 0.5) * 3.4;
    int i = static_cast<int>(std::floor(column)), j = static_cast<int>(std::floor(row));
    bool isUpper = column - i > row - j;
    double tone = Chance(i * 2 + isUpper, j + at.seed);
    Color color = tone > 0.86 ? at.paper.accent : Mix(at.paper.near, at.paper.far, tone * tone);
    double zag = at.y * (2 + at.Random(2)), bolt = at.wide * 0.5 + 0.3 * std::abs(zag - std::floor(zag + 0.5)) - 0.075;
    return Mix(color, at.paper.light, at.Edge(0.03 * at.y + 0.004 - std::abs(at.x - bolt)));
}

Color Petals(const Spot& at) {
    Color color = Sky(at);
    for (int layer = 0; layer < 3; ++layer) {
        double scale = 2.2 + layer * 0.8;
        Color petal = Mix(layer == 1 ? at.paper.accent : at.paper.light, at.paper.far, layer * 0.12);
        double heart = 0;
        double flower = Strewn(at.x * scale, at.y * scale, at.seed + layer * 3, [&](double x, double y, double random) {
            double distance = Length(x, y), turn = std::atan2(y, x) / FullTurn * 5 + random * 5;
            double reach =
                (0.2 + 0.2 * random) * (0.72 + 0.28 * std::abs(std::cos((turn - std::floor(turn)) * FullTurn / 2)));
            heart = std::max(heart, at.Edge((0.07 - distance) / scale));
            return random < 0.3 ? 0 : at.Edge((reach - distance) / scale);
        });
        color = Mix(Mix(color, petal, flower), at.paper.near, heart * flower);
    }
    return color;
}

Color Bars(const Spot& at) {
    constexpr double Size = 0.0625;
    int column = static_cast<int>(at.x / Size), row = static_cast<int>(at.y / Size);
    double height = 3 + 11 * Wave(column * 0.45, at.seed) * (0.6 + 0.4 * Chance(column, at.seed));
    double x = at.x / Size - column - 0.5, y = at.y / Size - row - 0.5;
    double inside = (0.36 - std::max(std::abs(x), std::abs(y))) * Size;
    Color lit = Mix(at.paper.accent, at.paper.light, row / 14.0);
    return Mix(Sky(at), row < height ? lit : Mix(at.paper.sky, at.paper.far, 0.4), at.Edge(inside));
}

Color Arches(const Spot& at) {
    double width = at.wide > 1.2 ? 0.5 : 1.0 / (1 + static_cast<int>(at.Random(1) * 3));
    double x = at.x - (std::floor(at.x / width) + 0.5) * width, base = 0.62 - width * 0.2;
    double distance = at.y > base ? Length(x, at.y - base) : std::abs(x);
    Color color = at.paper.near;
    for (int arch = 0; arch < 5; ++arch) {
        Color colors[] = {at.paper.far, at.paper.light, at.paper.accent, at.paper.sky, at.paper.light};
        color = Mix(color, colors[(arch + static_cast<int>(at.Random(2) * 4)) % 5],
            at.Edge(width * (0.47 - arch * 0.08) - distance));
    }
    return Mix(color, at.paper.near, at.Edge(0.07 - at.y));
}

Color Planets(const Spot& at) {
    Color color = Mix(at.paper.near, at.paper.sky, at.y);
    double stars = Strewn(at.x * 9, at.y * 9, at.seed,
        [&](double x, double y, double random) { return at.Edge((0.02 + 0.05 * random * random - Length(x, y)) / 9); });
    color = Mix(color, at.paper.light, stars);
    for (int planet = 0; planet < 3; ++planet) {
        double radius = 0.08 + 0.16 * at.Random(planet * 4 + 1);
        double x = at.x - at.wide * (planet + 0.3 + 0.4 * at.Random(planet * 4 + 2)) / 3,
               y = at.y - 0.2 - 0.6 * at.Random(planet * 4 + 3);
        Color ball = planet == 1 ? at.paper.accent : at.paper.far;
        double stripe = std::sin((y + x * 0.3) / radius * 7) * 0.03;
        ball = Mix(ball, at.paper.light, 0.35 * at.Edge(stripe));
        color = Mix(color, ball, at.Edge(radius - Length(x, y)));
        color = Mix(color, at.paper.near,
            0.45 * at.Edge(std::min(radius - Length(x, y), Length(x + radius * 0.35, y - radius * 0.3) - radius)));
        double ring = Length(x * 0.95 + y * 0.3, (y * 0.95 - x * 0.3) * 4) - radius * 1.5;
        if (planet == 1 && (y * 0.95 < x * 0.3 || Length(x, y) > radius)) {
            color = Mix(color, at.paper.light, at.Edge(0.018 - std::abs(ring)));
        }
    }
    return color;
}

Color Confetti(const Spot& at) {
    Color color = Mix(at.paper.sky, at.paper.light, 0.6 * Clamp01(1 - Length(at.x - at.wide * 0.5, at.y - 0.4)));
    for (int layer = 0; layer < 4; ++layer) {
        Color colors[] = {at.paper.accent, at.paper.far, at.paper.near, at.paper.light};
        double scale = 3 + layer;
        double piece = Strewn(at.x * scale, at.y * scale, at.seed + layer * 5, [&](double x, double y, double random) {
            double angle = random * FullTurn, along = x * std::cos(angle) + y * std::sin(angle),
                   across = y * std::cos(angle) - x * std::sin(angle);
            double strip = std::min(0.3 - std::abs(along), 0.09 - std::abs(across + 0.07 * std::sin(along * 14)));
            double shape = random < 0.4 ? strip
                : random < 0.75         ? 0.13 - Length(x, y)
                                     : std::min(0.1 - along, along + 0.18 - std::abs(across) * 1.7);
            return at.Edge(shape / scale);
        });
        color = Mix(color, colors[layer], piece);
    }
    return color;
}

using Subject = Color (*)(const Spot&);
constexpr std::pair<const char*, Subject> Subjects[] = {
    {"FOLK", Hills},
    {"COUNTRY", Hills},
    {"HIPHOP", City},
    {"INDIE", Sea},
    {"ROCK", Rays},
    {"ELECTRONIC", Rings},
    {"METAL", Shards},
    {"ANIME", Petals},
    {"VOCALOID", Bars},
    {"CLASSICAL", Arches},
    {"INSTRUMENTAL", Planets},
    {"POP", Confetti},
};

// Two other subjects, one on each side of a tear.
Color Remix(const Spot& at) {
    double tear = at.x - at.wide * 0.5 + (at.y - 0.5) * 0.5 + 0.03 * Wave(at.y * 14, at.seed);
    size_t first = static_cast<size_t>(at.Random(11) * 12),
           second = (first + 1 + static_cast<size_t>(at.Random(12) * 11)) % 12;
    Color color = Mix(Subjects[first].second(at), Subjects[second].second(at), at.Edge(tear));
    return Mix(color, at.paper.light, at.Edge(0.012 - std::abs(tear)));
}

}  // namespace

Image DrawBanner(const std::string& what, int seed, int width, int height) {
    std::istringstream words(what);
    std::string genre;
    auto number = static_cast<size_t>(Chance(seed, 77) * std::size(Papers));
    words >> genre;
    if (size_t own; words >> own) number = own;
    auto subject = std::ranges::find(Subjects, genre, [](auto& row) { return std::string(row.first); });
    Subject draw = subject == std::end(Subjects) ? Remix : subject->second;
    const Paper& paper = Papers[number];
    double wide = static_cast<double>(width) / height;
    return Image::FromShade(width, height, wide, 1,
        [&](double x, double y) { return draw({x, y, wide, static_cast<double>(height), seed, paper}); });
}

Image DrawCover(const std::string& genre, int seed) { return DrawBanner(genre, seed, 360, 360); }

}  // namespace SampleServer
