#include "Values/HtmlColor.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "base/Format.h"

namespace Vantrel {

namespace HtmlColor {
namespace {

constexpr struct {
    std::string_view name;
    uint32_t rgb;
} Names[] = {
    {"aqua", 0x00ffff}, {"black", 0x000000}, {"blue", 0x0000ff}, {"brown", 0xa52a2a}, {"cyan", 0x00ffff},
    {"darkblue", 0x00008b}, {"fuchsia", 0xff00ff}, {"gray", 0x808080}, {"green", 0x008000}, {"grey", 0x808080},
    {"lightblue", 0xadd8e6}, {"lime", 0x00ff00}, {"magenta", 0xff00ff}, {"maroon", 0x800000}, {"navy", 0x000080},
    {"olive", 0x808000}, {"orange", 0xffa500}, {"purple", 0x800080}, {"red", 0xff0000}, {"silver", 0xc0c0c0},
    {"teal", 0x008080}, {"white", 0xffffff}, {"yellow", 0xffff00},
};

int ToByte(float channel) {
    return channel > 0 ? static_cast<int>(std::nearbyint(std::min(channel, 1.0f) * 255)) : 0;
}

}  // namespace

String To(const Color& color) {
    int r = ToByte(color.r), g = ToByte(color.g), b = ToByte(color.b);
    return color.a >= 1 ? Format("#{0:X2}{1:X2}{2:X2}", r, g, b) :
        Format("#{0:X2}{1:X2}{2:X2}{3:X2}", r, g, b, ToByte(color.a));
}

Color FromOrDefault(const String& text, const Color& otherwise) {
    std::string_view given = text.ViewOrEmpty();
    std::string digits(given.substr(given.starts_with('#')));
    if (!given.starts_with('#')) {
        std::ranges::transform(digits, digits.begin(), [](unsigned char c) { return std::tolower(c); });
        auto named = std::ranges::find(Names, digits, [](auto& entry) { return entry.name; });
        if (named == std::end(Names)) return otherwise;
        return Color{float(named->rgb >> 16), float(named->rgb >> 8 & 255), float(named->rgb & 255), 255} / 255;
    }
    size_t width = digits.size() < 6 ? 1 : 2;  // digits for a channel
    if (digits.size() != 3 * width && digits.size() != 4 * width) return otherwise;
    float channels[4] = {0, 0, 0, 255};
    for (size_t i = 0; i < digits.size() / width; ++i) {
        unsigned value;
        const char* start = digits.data() + i * width;
        if (std::from_chars(start, start + width, value, 16).ptr != start + width) return otherwise;
        channels[i] = static_cast<float>(width == 1 ? value * 17 : value);
    }
    return Color{channels[0], channels[1], channels[2], channels[3]} / 255;
}

}  // namespace HtmlColor

Hsv Hsv::From(const Color& color) {
    auto [r, g, b, alpha] = color;
    float most = std::max({r, g, b}), range = most - std::min({r, g, b});
    if (range == 0) return {0, 0, most};
    float sixth = most == r ? (g - b) / range : most == g ? 2 + (b - r) / range : 4 + (r - g) / range;
    return {(sixth < 0 ? sixth + 6 : sixth) / 6, range / most, most};
}

Color Hsv::ToColor(float alpha) const {
    auto channel = [this](float offset) {
        float place = std::fmod(offset + hue * 6, 6.0f);
        return value - value * saturation * std::clamp(std::min(place, 4 - place), 0.0f, 1.0f);
    };
    return {channel(5), channel(3), channel(1), alpha};
}

}  // namespace Vantrel
