// Colours as documents write them, and as people pick them.
#pragma once
#include "base/Geometry.h"
#include "base/String.h"

namespace Vantrel {

namespace HtmlColor {
// "#RRGGBB", with two more digits when the colour is not opaque.
String To(const Color& color);
// Reads these, their short forms "#RGB" and "#RGBA", and common names. Returns the default for any other text and for null.
Color FromOrDefault(const String& text, const Color& otherwise = {0, 0, 0, 0});
}  // namespace HtmlColor

// Each from 0 to 1. Hsv::From returns 0 for the hue of a grey and for the saturation of black, so code that edits a colour
// has to keep the Hsv.
struct Hsv {
    float hue = 0, saturation = 0, value = 0;

    static Hsv From(const Color& color);
    Color ToColor(float alpha = 1) const;
    bool operator==(const Hsv&) const = default;
};

}  // namespace Vantrel
