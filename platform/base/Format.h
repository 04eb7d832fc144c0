// Numbers to text and back, and texts with placeholders ("{0:F1} KB"). The results do not depend on the process's locale.
//
//   Format("{0}:{1:00}", minutes, seconds)     FormatNumber(value, "0.##")     ToText(value)
//
// Translations and servers supply formats, so none ever fails: a placeholder that makes no sense is copied as it
// stands. "{{" and "}}" stand for braces. Numbers are rounded on the digits that a person would read (the fewest that
// tell the value from its neighbours), halves away from zero, and a value that rounds to zero has no sign. Without a
// format they are rounded once, from the exact value.
//
//   F2 12345.68    N1 12,345.7    P1 99.9 %    G10 up to ten significant digits    X2 hexadecimal, for integers
//   00  0.00  0.##  +0;-0;none    a pattern: digits always shown, digits shown when needed, texts around them; "%" shows
//                                 the value times 100; the second pattern is for negative values, the third for zero
#pragma once
#include <concepts>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <variant>

#include "base/String.h"
#include "base/Values.h"

namespace Vantrel {

// A value as text for people: up to 7 significant digits for a float and 15 for a double. Every type that a reactive
// value can hold has an overload, in its own namespace.
String ToText(float value);
String ToText(double value);
String ToText(std::same_as<bool> auto value) { return value ? "True" : "False"; }
String ToText(std::integral auto value) requires(!std::same_as<decltype(value), bool>) { return std::to_string(value); }
inline String ToText(const String& text) { return text.IsNull() ? String("") : text; }
template <class T> String ToText(const Shared<T>& record) { return record.IsNull() ? String("") : ToText(*record); }

// The shortest text that reads back as the same value, for files.
std::string ToFileText(float value);

// What fills a placeholder: a number, or a text, which ignores the placeholder's format.
class FormatValue {
public:
    template <class T> FormatValue(const T& value) {
        if constexpr (std::floating_point<T>) value_ = value;
        else if constexpr (std::integral<T> && !std::same_as<T, bool>) value_ = static_cast<int64_t>(value);
        else value_ = ToText(value);
    }

    // Returns false and appends nothing if the format is not valid for this value.
    bool TryAppendTo(std::string& text, std::string_view format) const;

private:
    std::variant<String, int64_t, float, double> value_;
};

String Format(std::string_view format, std::span<const FormatValue> values);
template <class... T> String Format(std::string_view format, const T&... values) {
    const FormatValue list[] = {FormatValue(values)..., FormatValue(0)};
    return Format(format, std::span(list, sizeof...(T)));
}

// One number in a placeholder's format, which is the part after its colon.
String FormatNumber(const FormatValue& value, std::string_view format);

// Reads a whole text as a number, with an optional sign and blanks around it. Floats out of range are clamped.
std::optional<float> ParseFloat(std::string_view text);
std::optional<int32_t> ParseInt(std::string_view text);
std::optional<int64_t> ParseLong(std::string_view text);

}  // namespace Vantrel
