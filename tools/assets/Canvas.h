// Draws pictures of one tone: each pixel says how much of the tint will be seen. Positions are in the picture's own units,
// from its lower left corner, y upwards.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "Image.h"

struct _cairo;

namespace Assets {

struct Point {
    double x, y;
    double rounding = 1;  // how much of a path's corner radius this corner takes
};

class Canvas {
public:
    Canvas(double width, double height, double pixelsPerUnit);

    // Paths add up until they are filled or stroked.
    Canvas& Path(const std::vector<Point>& corners, double radius = 0, bool closed = false);
    Canvas& Circle(Point middle, double radius);
    Canvas& Arc(Point middle, double radius, double fromDegrees, double toDegrees);  // anticlockwise
    // A glyph of an icon font, by its name or character, on a square around the middle, turned anticlockwise.
    Canvas& Glyph(const std::string& font, const std::string& glyph, Point middle, double size, double degrees = 0);
    Canvas& Fill(double tone = 1);
    Canvas& Stroke(double width, double tone = 1);
    // From now on, shapes are erased instead of drawn.
    Canvas& Erase(bool erase = true);

    Image GetImage() const;

private:
    std::shared_ptr<_cairo> cairo_;
};

}  // namespace Assets
