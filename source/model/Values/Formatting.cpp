#include "Values/Formatting.h"

#include <algorithm>
#include <cmath>

#include "base/Format.h"

namespace Vantrel::Formatting {

static Formatter FormatTimes(float factor, int digits) {
    return [factor, format = "F" + std::to_string(digits)](float value) { return FormatNumber(value * factor, format); };
}

// Divided by 1024 until below 1000, so that four digits never appear.
String ToSize(int64_t bytes) {
    if (bytes <= 999) return Format("{0} B", bytes);
    constexpr const char* Units[] = {"KB", "MB", "GB", "TB", "PB", "?"};
    auto size = static_cast<double>(bytes) / 1024;
    int unit = 0;
    for (; size >= 1000; ++unit) size /= 1024;
    return Format(size >= 100 ? "{0:F0} {1}" : size >= 10 ? "{0:F1} {1}" : "{0:F2} {1}", size, Units[std::min(unit, 5)]);
}

float ToResultPercentage(int p, int q) {
    if (p == 0 || q == 0) return 0;
    if (p == q) return 1;
    return std::clamp(static_cast<float>(p) / static_cast<float>(q), 0.001f, 0.999f);
}

String ToResultPercentageString(int p, int q) {
    float share = ToResultPercentage(p, q);
    return FormatNumber(share, share == 1 ? "P0" : "P1");
}

int GetFractionalDigits(float value) {
    String text = ToText(value);
    size_t point = text.View().find('.');
    return point == text.View().npos ? 0 : static_cast<int>(text.Size() - point - 1);
}

float GetFractionalStep(float value) { return static_cast<float>(std::pow(10.0, -GetFractionalDigits(value))); }

Formatter GetFloatFormatter(float step) { return FormatTimes(1, GetFractionalDigits(step)); }
Formatter GetPercentageFormatter(float step) { return FormatTimes(100, std::max(GetFractionalDigits(step) - 2, 0)); }
Formatter GetFormatter(float step, const String& unit) {
    return unit == "#PERCENTAGE_UNIT" ? GetPercentageFormatter(step) : GetFloatFormatter(step);
}

}  // namespace Vantrel::Formatting
