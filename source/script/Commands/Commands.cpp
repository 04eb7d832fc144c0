#include "Commands/Commands.h"

#include <charconv>
#include <cmath>
#include <iterator>

#include "base/Format.h"
#include "base/Numbers.h"

namespace Vantrel::Runtimes::Commands {

PaintCommand::PaintCommand(const Icon& icon, float x, float y, float size, float rotation, float z, float a)
    : foregroundUV(icon.foregroundUV), backgroundUV(icon.backgroundUV), z(z), a(a) {
    float half = size * 0.5f * 1.125f;
    double angle = double{rotation * 0.017453292f};
    float sin = static_cast<float>(std::sin(angle)), cos = static_cast<float>(std::cos(angle));
    auto place = [&](Vector2 corner) {
        Vector2 p = (corner - icon.offset) * half;
        return Vector2{p.x * cos - p.y * sin, p.y * cos + p.x * sin} + Vector2{x, y};
    };
    matrix = CornerMatrix::Of(place({-1, -1}), place({-1, 1}), place({1, 1}), place({1, -1}));
}

// Reads a number from the beginning of a text. Returns `otherwise` if there is none.
static double ToNumber(const String& text, double otherwise) {
    std::string_view digits = text.ViewOrEmpty();
    std::from_chars(digits.data(), digits.data() + digits.size(), otherwise);
    return otherwise;
}

String PrintCommand::GetText() const {
    bool hasFixedPlaces = decimalPlaces >= 0 && decimalPlaces <= 8 && std::trunc(decimalPlaces) == decimalPlaces;
    std::string pattern = hasFixedPlaces ? "0." + std::string(static_cast<size_t>(decimalPlaces), '0') : "0.########";
    // Without the last digits of a float, which are its rounding error. Whole numbers have none.
    double shown = std::trunc(value) == value ? value : ToNumber(ToText(value), value);
    if (format == 1) return FormatNumber(shown, pattern + "%");
    if (format == 10) {
        shown = ToNumber(FormatNumber(shown, pattern), shown);  // round before splitting: 59.999 seconds are "1:00", not "0:60"
        return Format("{0}:{1}", ToInt(shown / 60), FormatNumber(std::fmod(shown, 60.0), "0" + pattern));
    }
    return Join(FormatNumber(shown, pattern), format == 21 ? "x" : "");
}

size_t CommandQueues::Append(CommandQueues& other) {
    size_t allocated = 0;
    auto append = [&]<class Command>(Queue<Command>& commands) {
        auto& all = Of<Command>();
        all.insert(all.end(), std::make_move_iterator(commands.begin()), std::make_move_iterator(commands.end()));
        commands.clear();
        allocated += commands.AllocatedBytes();
    };
    std::apply([&](auto&... commands) { (append(commands), ...); }, other.queues_);
    needDespawn |= std::exchange(other.needDespawn, false);
    debugPause |= std::exchange(other.debugPause, false);
    return allocated;
}

}  // namespace Vantrel::Runtimes::Commands
