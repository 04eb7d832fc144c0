#include "Pictures.h"

#include <numbers>

#include "Letters.h"

namespace Assets {

namespace {

constexpr double IconPixels = 128, IconUnits = 24;
constexpr Point Middle{IconUnits / 2, IconUnits / 2};

// Draws rows of letters, each in a cell of its own, with lines that an outline makes wider.
class Sheet {
public:
    Sheet(int columns, int rows, double cellWidth, double letterWidth, double line, Outline outline)
        : canvas_(columns * cellWidth, rows * 100, 2), rows_(rows), cellWidth_(cellWidth), letterWidth_(letterWidth),
          line_(line), outline_(outline == NoOutline ? 0 : outline == ThinOutline ? 8 : 22) {}

    Sheet& AddRow(int row, double firstColumn, std::string_view letters) {
        for (size_t i = 0; i < letters.size(); ++i) {
            double middle = (firstColumn + static_cast<double>(i) + 0.5) * cellWidth_;
            Box box{middle - letterWidth_ / 2, Bottom(row), letterWidth_, Height};
            AddLetter(canvas_, letters[i], box, letterWidth_ / 2, outline_ > 10);
            canvas_.Stroke(line_ * LineShare(letters[i]) + outline_);
        }
        return *this;
    }
    Image GetImage() const { return canvas_.GetImage(); }

private:
    static constexpr double Height = 57;
    double Bottom(int row) const { return (rows_ - 1 - row) * 100 + (100 - Height) / 2; }

    Canvas canvas_;
    int rows_;
    double cellWidth_, letterWidth_, line_, outline_;
};

constexpr double SmallLine = 12.5, SmallHeight = 43.75, LetterGap = 10;

void AddWord(Canvas& canvas, std::string_view letters, double x, double gap) {
    for (char letter : letters) {
        double width = SmallLetterWidth(letter) * SmallHeight;
        AddLetter(canvas, letter, {x + SmallLine / 2, SmallLine / 2, width, SmallHeight}, SmallHeight / 2);
        x += width + SmallLine + gap;
    }
}

}  // namespace

Layer::Layer(const char* glyph, double size, double degrees)
    : draw([=](Canvas& canvas) { canvas.Glyph("Material Icons", glyph, Middle, size, degrees).Fill(); }) {}

Image Icon(std::initializer_list<Layer> layers) {
    Canvas canvas(IconUnits, IconUnits, IconPixels / IconUnits);
    for (auto& layer : layers) layer.draw(canvas);
    return canvas.GetImage();
}

Layer Brand(const char* character) {
    return {[=](Canvas& canvas) { canvas.Glyph("FontAwesome", character, Middle, 23).Fill(); }};
}

Layer CornerArrows() {
    return {[](Canvas& canvas) {
        canvas.Path({{4, 7}, {17, 7}, {17, 20}}).Path({{8, 3}, {4, 7}, {8, 11}}).Path({{13, 16}, {17, 20}, {21, 16}}).Stroke(2);
    }};
}

Layer Crown() {
    return {[](Canvas& canvas) {
        canvas.Path({{3, 17}, {5, 8, 0.5}, {19, 8, 0.5}, {21, 17}, {16, 12.5}, {12, 19}, {8, 12.5}}, 1, true).Fill();
        canvas.Path({{5, 4}, {5, 6}, {19, 6}, {19, 4}}, 0.8, true).Fill();
        for (Point tip : {Point{3, 17.5}, Point{12, 19.5}, Point{21, 17.5}}) canvas.Circle(tip, 1.6).Fill();
    }};
}

Layer Fish() {
    return {[](Canvas& canvas) {
        canvas.Path({{1, 12}, {9, 20}, {18, 12}, {9, 4}}, 9, true).Fill();
        canvas.Path({{14, 12}, {22.5, 18.5}, {20.5, 12}, {22.5, 5.5}}, 1.5, true).Fill();
        canvas.Erase().Circle({6, 13.2}, 1.3).Fill();
        canvas.Path({{10, 16}, {12, 12}, {10, 8}}, 4).Stroke(1).Erase(false);
    }};
}

Layer Hat() {
    return {[](Canvas& canvas) {
        canvas.Path({{7, 5}, {6, 20.5}, {18, 20.5}, {17, 5}}, 1.2, true).Fill();
        canvas.Path({{2.5, 5}, {21.5, 5}}).Stroke(3);
        canvas.Erase().Path({{5, 9.3}, {19, 9.3}}).Stroke(1.5).Erase(false);
    }};
}

Layer Triangle(bool up, double tone) {
    double tip = up ? 21 : 3, base = up ? 14 : 10;
    return {[=](Canvas& canvas) { canvas.Path({{4.5, base}, {12, tip}, {19.5, base}}, 1, true).Fill(tone); }};
}

Layer SortArrow(bool up) {
    double tip = up ? 20 : 4, side = up ? 16 : 8;
    return {[=](Canvas& canvas) {
        canvas.Path({{6.5, 4}, {6.5, 20}}).Path({{2.5, side}, {6.5, tip}, {10.5, side}}).Stroke(2);
    }};
}

Layer Pair(char first, char second) {
    return {[=](Canvas& canvas) {
        AddLetter(canvas, first, {14.8, 14, 5.4, 6}, 2.5);
        AddLetter(canvas, second, {14.8, 4, 5.4, 6}, 2.5);
        canvas.Stroke(2);
    }};
}

Layer Bars(bool growing) {
    return {[=](Canvas& canvas) {
        for (int i = 0; i < 4; ++i) {
            double y = 20 - i * 16 / 3.0, length = 1 + (growing ? i : 3 - i) * 2.4;
            canvas.Path({{14, y}, {14 + length, y}});
        }
        canvas.Stroke(2);
    }};
}

Image Capital(char letter) {
    Canvas canvas(90, 90, 2);
    constexpr double Line = 17;
    AddLetter(canvas, letter, {8 + Line / 2, Line / 2, 80 - Line, 90 - Line}, 30);
    return canvas.Stroke(Line).GetImage();
}

Image Word(std::string_view letters) {
    double width = -LetterGap;
    for (char letter : letters) width += SmallLetterWidth(letter) * SmallHeight + SmallLine + LetterGap;
    Canvas canvas(width, 90, 2);
    AddWord(canvas, letters, 0, LetterGap);
    return canvas.Stroke(SmallLine).GetImage();
}

static void AddSign(Canvas& canvas, double left, double bottom) {
    canvas.Path({{left + 10, bottom + 74}, {left + 45, bottom + 11, 0.6}, {left + 80, bottom + 74}}, 12).Stroke(18);
    canvas.Path({{left + 45, bottom + 90}, {left + 55, bottom + 77}, {left + 45, bottom + 64}, {left + 35, bottom + 77}}, 3, true).Fill();
}

Image ProductMark(bool sign, bool name) {
    constexpr double SignWidth = 90, NameWidth = 343.75;
    double left = sign ? SignWidth + LetterGap : 0;
    Canvas canvas(name ? left + NameWidth : SignWidth, 90, 2);
    if (sign) AddSign(canvas, 0, 0);
    if (name) {
        AddWord(canvas, "antrel", left, 17.5);
        canvas.Stroke(SmallLine);
    }
    return canvas.GetImage();
}

// The sign on a dark tile.
Image ProgramIcon() {
    constexpr int Size = 256;
    Canvas tile(Size / 2, Size / 2, 2), sign(Size / 2, Size / 2, 2);
    tile.Path({{2, 2}, {2, 126}, {126, 126}, {126, 2}}, 28, true).Fill();
    AddSign(sign, 19, 16);
    Image shape = tile.GetImage(), light = sign.GetImage();
    return Image::FromShade(Size, Size, Size, Size, [&](double x, double y) {
        size_t pixel = static_cast<size_t>(Size - y) * Size + static_cast<size_t>(x);
        double white = light.pixels[pixel] / 255.0, height = y / Size;
        auto tone = [&](double bottom, double top) { return std::lerp(std::lerp(bottom, top, height), 1, white); };
        return std::array{tone(0.05, 0.20), tone(0.0, 0.13), tone(0.15, 0.45), shape.pixels[pixel] / 255.0};
    });
}

Image Digits(Weight weight, Outline outline) {
    Sheet sheet = weight == Bold ? Sheet(10, 2, 75, 34, 16, outline) : Sheet(10, 2, 75, 40, 10, outline);
    return sheet.AddRow(0, 0, "0123456789").AddRow(1, 0, ".%+-:").GetImage();
}

Image JudgmentWords(Outline outline) {
    Sheet sheet(7, 4, 100, 58, 15, outline);
    return sheet.AddRow(0, 0, "PERFECT").AddRow(1, 1, "GREAT").AddRow(2, 1.5, "GOOD").AddRow(3, 1.5, "MISS").GetImage();
}

Image ErrorMarks(Outline outline) {
    return Sheet(5, 4, 100, 58, 15, outline).AddRow(0, 0, "+-<^").AddRow(1, 0, "EARLY").AddRow(2, 0, "LATE").GetImage();
}

Image ComboCaption(Outline outline) { return Sheet(5, 1, 100, 58, 15, outline).AddRow(0, 0, "COMBO").GetImage(); }

Image Disc() { return Canvas(2, 2, 128).Circle({1, 1}, 0.99).Fill().GetImage(); }

Image Ring(double width) { return Canvas(80, 80, 3).Circle({40, 40}, 34).Stroke(width).GetImage(); }

Image HalfDisc() { return Canvas(2, 2, 32).Arc({1, 1}, 1, 0, 180).Fill().GetImage(); }

Image AlphaBar() {
    return Image::FromShade(4, 320, 1, 1, [](double, double y) { return std::array{y}; });
}

namespace {

// How much of a pixel lies inside the colour picker's triangle, whose corners are hue (top), white and black; and where
// in it: value and saturation.
struct InTriangle {
    double inside, value, saturation;
};
constexpr int TrianglePixels = 480;

InTriangle Locate(double x, double y, double inset = 0) {
    const double half = std::sqrt(3.0) / 4;  // the corners lie on the circle that fills the square
    double toBase = y - 0.25, left = (x - 0.5 + half) * std::sqrt(3.0) / 2 - toBase / 2;
    double right = (0.5 + half - x) * std::sqrt(3.0) / 2 - toBase / 2;
    double inside = std::clamp(std::min({toBase, left, right}) * TrianglePixels + 0.5 - inset, 0.0, 1.0);
    // The colour is (1 - v) black + v ((1 - s) white + s hue), so the distances from the sides are its three shares.
    double hue = std::max(toBase / 0.75, 0.0), black = std::max(right / 0.75, 0.0);
    double value = std::clamp(1 - black, 0.0, 1.0);
    return {inside, value, value == 0 ? 0 : std::clamp(hue / value, 0.0, 1.0)};
}

}  // namespace

// A little smaller than the triangle of greys, or it would show as a coloured rim around their soft edges.
Image TriangleOfHue() {
    return Image::FromShade(TrianglePixels, TrianglePixels, 1, 1, [](double x, double y) {
        return std::array{Locate(x, y, 2).inside};
    });
}

// Laid over the pure hue, the greys give each point its colour.
Image TriangleOfGreys() {
    return Image::FromShade(TrianglePixels, TrianglePixels, 1, 1, [](double x, double y) {
        auto [inside, value, saturation] = Locate(x, y);
        double alpha = 1 - value * saturation, grey = alpha == 0 ? 1 : value * (1 - saturation) / alpha;
        return std::array{grey, grey, grey, alpha * inside};
    });
}

// The hue is 0 at the top and grows clockwise.
Image HueWheel() {
    return Image::FromShade(640, 640, 320, 320, [](double x, double y) {
        double radius = std::hypot(x - 160, y - 160);
        double hue = std::atan2(x - 160, y - 160) / (2 * std::numbers::pi) + 1;
        auto part = [&](double shift) { return std::clamp(std::abs(std::fmod(hue + shift, 1) * 6 - 3) - 1, 0.0, 1.0); };
        double inside = std::clamp(std::min(radius - 120, 160 - radius) * 2, 0.0, 1.0);
        return std::array{part(0), part(2.0 / 3), part(1.0 / 3), inside};
    });
}

// A soft disc with rings that thin out, behind the product's name.
Image TitleBackdrop() {
    return Image::FromShade(1024, 1024, 2, 2, [](double x, double y) {
        double radius = std::hypot(x - 1, y - 1);
        auto edge = [&](double at, double softness) { return std::clamp((at - radius) / softness, 0.0, 1.0); };
        double tone = edge(0.72, 0.004) * 0.85;
        static constexpr double Rings[][3] = {{0.80, 0.012, 0.6}, {0.88, 0.006, 0.4}, {0.96, 0.003, 0.25}};
        for (auto [at, width, strength] : Rings) {
            tone += (edge(at + width, 0.004) - edge(at - width, 0.004)) * strength;
        }
        return std::array{tone};
    });
}

}  // namespace Assets
