#include "Canvas.h"

#include <pango/pangocairo.h>

#include <numbers>
#include <stdexcept>

namespace Assets {

Canvas::Canvas(double width, double height, double pixelsPerUnit) {
    auto* surface = cairo_image_surface_create(CAIRO_FORMAT_A8, static_cast<int>(std::lround(width * pixelsPerUnit)),
        static_cast<int>(std::lround(height * pixelsPerUnit)));
    cairo_.reset(cairo_create(surface), cairo_destroy);
    cairo_surface_destroy(surface);
    cairo_scale(cairo_.get(), pixelsPerUnit, -pixelsPerUnit);
    cairo_translate(cairo_.get(), 0, -height);
    cairo_set_line_cap(cairo_.get(), CAIRO_LINE_CAP_ROUND);
    cairo_set_line_join(cairo_.get(), CAIRO_LINE_JOIN_ROUND);
}

Canvas& Canvas::Path(const std::vector<Point>& corners, double radius, bool closed) {
    auto* cairo = cairo_.get();
    size_t count = corners.size();
    auto towards = [](Point from, Point to, double distance) -> Point {
        double length = std::hypot(to.x - from.x, to.y - from.y);
        double part = length == 0 ? 0 : distance / length;
        return {from.x + (to.x - from.x) * part, from.y + (to.y - from.y) * part};
    };
    cairo_new_sub_path(cairo);
    for (size_t i = 0; i < count; ++i) {
        Point corner = corners[i], before = corners[(i + count - 1) % count], after = corners[(i + 1) % count];
        if (!closed && (i == 0 || i == count - 1)) {
            cairo_line_to(cairo, corner.x, corner.y);
            continue;
        }
        // A corner may take half of the shorter side at most, so that its neighbours have room too.
        auto side = [&](Point other) { return std::hypot(other.x - corner.x, other.y - corner.y); };
        double room = std::min(side(before), side(after));
        double cut = std::min(radius * corner.rounding, room / 2);
        Point begin = towards(corner, before, cut), end = towards(corner, after, cut);
        Point leave = towards(corner, before, cut * 0.4477), arrive = towards(corner, after, cut * 0.4477);
        cairo_line_to(cairo, begin.x, begin.y);
        cairo_curve_to(cairo, leave.x, leave.y, arrive.x, arrive.y, end.x, end.y);
    }
    if (closed) cairo_close_path(cairo);
    return *this;
}

Canvas& Canvas::Circle(Point middle, double radius) { return Arc(middle, radius, 0, 360); }

Canvas& Canvas::Arc(Point middle, double radius, double fromDegrees, double toDegrees) {
    constexpr double Degree = std::numbers::pi / 180;
    cairo_new_sub_path(cairo_.get());
    cairo_arc(cairo_.get(), middle.x, middle.y, radius, fromDegrees * Degree, toDegrees * Degree);
    return *this;
}

Canvas& Canvas::Fill(double tone) {
    cairo_set_source_rgba(cairo_.get(), 1, 1, 1, tone);
    cairo_fill(cairo_.get());
    return *this;
}

Canvas& Canvas::Stroke(double width, double tone) {
    cairo_set_source_rgba(cairo_.get(), 1, 1, 1, tone);
    cairo_set_line_width(cairo_.get(), width);
    cairo_stroke(cairo_.get());
    return *this;
}

Canvas& Canvas::Erase(bool erase) {
    cairo_set_operator(cairo_.get(), erase ? CAIRO_OPERATOR_DEST_OUT : CAIRO_OPERATOR_OVER);
    return *this;
}

Canvas& Canvas::Glyph(const std::string& font, const std::string& glyph, Point middle, double size, double degrees) {
    constexpr double Measured = 1000;  // laid out large, so that hinting changes nothing
    auto* cairo = cairo_.get();
    cairo_save(cairo);
    cairo_translate(cairo, middle.x, middle.y);
    cairo_rotate(cairo, degrees * std::numbers::pi / 180);
    cairo_scale(cairo, size / Measured, -size / Measured);

    std::shared_ptr<PangoLayout> layout(pango_cairo_create_layout(cairo), g_object_unref);
    std::shared_ptr<PangoFontDescription> description(
        pango_font_description_from_string(font.c_str()), pango_font_description_free);
    pango_font_description_set_absolute_size(description.get(), Measured * PANGO_SCALE);
    pango_layout_set_font_description(layout.get(), description.get());
    pango_layout_set_text(layout.get(), glyph.c_str(), -1);
    // The font turns the name of a glyph into that glyph. A name that it does not know stays a row of letters.
    std::shared_ptr<PangoLayoutIter> place(pango_layout_get_iter(layout.get()), pango_layout_iter_free);
    const PangoLayoutRun* run = pango_layout_iter_get_run_readonly(place.get());
    if (!run || run->glyphs->num_glyphs != 1) throw std::runtime_error(font + " has no glyph " + glyph);

    PangoRectangle extents;
    pango_layout_get_pixel_extents(layout.get(), nullptr, &extents);
    cairo_translate(cairo, -extents.x - extents.width / 2.0, -extents.y - extents.height / 2.0);
    pango_cairo_layout_path(cairo, layout.get());
    cairo_restore(cairo);
    return *this;
}

Image Canvas::GetImage() const {
    auto* surface = cairo_get_target(cairo_.get());
    cairo_surface_flush(surface);
    Image image{cairo_image_surface_get_width(surface), cairo_image_surface_get_height(surface), 1, {}};
    const uint8_t* row = cairo_image_surface_get_data(surface);
    for (int y = 0; y < image.height; ++y, row += cairo_image_surface_get_stride(surface)) {
        image.pixels.insert(image.pixels.end(), row, row + image.width);
    }
    return image;
}

}  // namespace Assets
