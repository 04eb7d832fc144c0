#include "base/Format.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>

namespace Vantrel {
namespace {

// A finite number as the digits that a person would read: 0.DIGITS times ten to the power of `point`. Zero has no digits.
struct Decimal {
    char digits[20];
    int count = 0, point = 0;
    bool isNegative;

    explicit Decimal(std::signed_integral auto value) : isNegative(value < 0) {
        char text[24];
        char* end = std::to_chars(text, std::end(text), value).ptr;
        char* start = text + isNegative;
        point = count = static_cast<int>(end - start);
        std::memcpy(digits, start, count);
        Trim();
    }
    // With the fewest digits that tell the value from its neighbours, or rounded to `kept` digits.
    explicit Decimal(std::floating_point auto value, int kept = 0) : isNegative(std::signbit(value)) {
        constexpr auto Form = std::chars_format::scientific;
        char text[40];
        char* limit = std::end(text);
        value = std::abs(value);
        char* end = (kept ? std::to_chars(text, limit, value, Form, kept - 1) : std::to_chars(text, limit, value, Form)).ptr;
        char* exponent = std::find(text, end, 'e');
        for (char* c = text; c != exponent; ++c) {
            if (*c != '.') digits[count++] = *c;
        }
        std::from_chars(exponent + (exponent[1] == '+' ? 2 : 1), end, point);
        ++point;
        Trim();
    }

    // Rounds to this many digits, halves away from zero.
    void RoundTo(int kept) {
        if (kept >= count) return;
        bool roundsUp = kept >= 0 && digits[kept] >= '5';
        count = std::max(kept, 0);
        while (roundsUp && count > 0 && digits[count - 1] == '9') --count;
        if (roundsUp && count > 0) ++digits[count - 1];
        if (roundsUp && count == 0) {
            digits[count++] = '1';
            ++point;
        }
        Trim();
    }
    void RoundToDecimals(int decimals) { RoundTo(point + decimals); }

    // The digit at a place before (0, -1, ...) or after (1, 2, ...) the point.
    char At(int place) const {
        int index = point + place - 1;
        return index >= 0 && index < count ? digits[index] : '0';
    }
    void AppendWhole(std::string& text, int leastDigits, bool isGrouped = false) const {
        for (int places = std::max(count ? point : 0, leastDigits); places > 0; --places) {
            text += At(1 - places);
            if (isGrouped && places > 1 && places % 3 == 1) text += ',';
        }
    }
    // All decimals that the number has, filled up with zeros to at least this many.
    void AppendDecimals(std::string& text, int leastDecimals) const {
        int decimals = std::max(leastDecimals, count - point);
        if (decimals > 0) text += '.';
        for (int place = 1; place <= decimals; ++place) text += At(place);
    }

private:
    void Trim() {
        while (count > 0 && digits[count - 1] == '0') --count;
        if (count == 0) point = 0, isNegative = false;
    }
};

void AppendGeneral(std::string& text, Decimal number, int precision) {
    number.RoundTo(precision);
    if (number.isNegative) text += '-';
    int exponent = number.point - 1;
    bool needsNoExponent = number.count == 0 || (exponent > -5 && exponent < precision);
    if (!needsNoExponent) number.point = 1;
    number.AppendWhole(text, 1);
    number.AppendDecimals(text, 0);
    if (needsNoExponent) return;
    text += exponent < 0 ? "E-" : "E+";
    if (std::abs(exponent) < 10) text += '0';
    text += std::to_string(std::abs(exponent));
}

bool TryAppendStandard(std::string& text, Decimal number, char letter, std::optional<int> digits) {
    switch (letter) {
    case 'G':
        if (!digits.value_or(0)) return false;
        AppendGeneral(text, number, *digits);
        return true;
    case 'P':
        number.point += number.count ? 2 : 0;
        [[fallthrough]];
    case 'F':
    case 'N': {
        int decimals = digits.value_or(2);
        number.RoundToDecimals(decimals);
        if (number.isNegative) text += '-';
        number.AppendWhole(text, 1, letter != 'F');
        number.AppendDecimals(text, decimals);
        if (letter == 'P') text += " %";
        return true;
    }
    default: return false;
    }
}

// Also rounds the number to the digits that the pattern shows. A pattern without "0" or "#" is plain text.
void AppendPattern(std::string& text, Decimal& number, std::string_view pattern, bool showsSign) {
    size_t start = std::min(pattern.find_first_of("0#"), pattern.size());
    size_t point = std::min(pattern.find_first_not_of("0#", start), pattern.size()), end = point;
    if (point < pattern.size() && pattern[point] == '.') {
        end = std::min(pattern.find_first_not_of("0#", point + 1), pattern.size());
    }
    auto whole = pattern.substr(start, point - start), decimals = pattern.substr(point, end - point);
    if (number.count && pattern.contains('%')) number.point += 2;
    number.RoundToDecimals(std::max(static_cast<int>(decimals.size()) - 1, 0));

    if (showsSign && number.isNegative) text += '-';
    text += pattern.substr(0, start);
    if (start == pattern.size()) return;
    size_t firstShown = whole.find('0'), lastShown = decimals.rfind('0');
    number.AppendWhole(text, firstShown == whole.npos ? 0 : static_cast<int>(whole.size() - firstShown));
    number.AppendDecimals(text, lastShown == decimals.npos ? 0 : static_cast<int>(lastShown));
    text += pattern.substr(end);
}

bool TryAppendNumber(std::string& text, const Decimal& number, std::string_view format) {
    bool isStandard = std::isalpha(static_cast<unsigned char>(format[0])) && format.size() <= 3 &&
        std::ranges::all_of(format.substr(1), [](unsigned char c) { return std::isdigit(c); });
    if (isStandard) return TryAppendStandard(text, number, format[0], ParseInt(format.substr(1)));

    std::string_view patterns[3];  // for positive values, negative ones, and zero
    for (auto& pattern : patterns) {
        size_t end = std::min(format.find(';'), format.size());
        pattern = format.substr(0, end);
        format.remove_prefix(std::min(end + 1, format.size()));
    }
    auto choose = [&](const Decimal& value) {
        if (value.count == 0) return patterns[2].empty() ? 0 : 2;
        return value.isNegative && !patterns[1].empty() ? 1 : 0;
    };
    Decimal rounded = number;
    size_t size = text.size();
    int chosen = choose(number);
    AppendPattern(text, rounded, patterns[chosen], chosen == 0);
    if (choose(rounded) != chosen) {  // rounded to zero
        text.resize(size);
        AppendPattern(text, rounded, patterns[choose(rounded)], false);
    }
    return true;
}

template <class T> String ToTextOfFloat(T value) {
    std::string text;
    FormatValue(value).TryAppendTo(text, "");
    return text;
}

std::string_view WithoutBlanks(std::string_view text) {
    constexpr auto Blanks = " \t\n\v\f\r";
    size_t start = text.find_first_not_of(Blanks);
    return start == text.npos ? "" : text.substr(start, text.find_last_not_of(Blanks) - start + 1);
}

// Removes what the standard functions don't read: blanks around the number, and a plus sign.
std::string_view ReadyToParse(std::string_view text) {
    text = WithoutBlanks(text);
    bool hasPlus = text.size() > 1 && text[0] == '+' && text[1] != '-';
    return hasPlus ? text.substr(1) : text;
}

template <class T> std::optional<T> ParseWhole(std::string_view text) {
    text = ReadyToParse(text);
    T value;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    return error == std::errc() && end == text.data() + text.size() ? std::optional(value) : std::nullopt;
}

}  // namespace

String ToText(float value) { return ToTextOfFloat(value); }
String ToText(double value) { return ToTextOfFloat(value); }

std::string ToFileText(float value) {
    char text[32];
    return std::string(text, std::to_chars(text, std::end(text), value).ptr);
}

bool FormatValue::TryAppendTo(std::string& text, std::string_view format) const {
    if (auto* words = std::get_if<String>(&value_)) {
        text += words->View();
        return true;
    }
    if (auto* integer = std::get_if<int64_t>(&value_)) {
        if (format.empty()) {
            text += std::to_string(*integer);
            return true;
        }
        if (format[0] != 'X') return TryAppendNumber(text, Decimal(*integer), format);
        auto leastDigits = format.size() == 1 ? 1 : ParseInt(format.substr(1, 3));
        if (!leastDigits || format.size() > 3) return false;
        char digits[16];
        auto size = std::to_chars(digits, std::end(digits), static_cast<uint64_t>(*integer), 16).ptr - digits;
        text.append(std::max<ptrdiff_t>(*leastDigits - size, 0), '0');
        for (int i = 0; i < size; ++i) text += static_cast<char>(std::toupper(digits[i]));
        return true;
    }
    auto append = [&](auto value, int precision) {
        if (!std::isfinite(value)) text += std::isnan(value) ? "NaN" : value > 0 ? "Infinity" : "-Infinity";
        else if (format.empty()) AppendGeneral(text, Decimal(value, precision), precision);
        else return TryAppendNumber(text, Decimal(value), format);
        return true;
    };
    auto* single = std::get_if<float>(&value_);
    return single ? append(*single, 7) : append(std::get<double>(value_), 15);
}

String Format(std::string_view format, std::span<const FormatValue> values) {
    std::string text;
    text.reserve(format.size() + 16);
    size_t end = 0;  // the next '}', searched for only once, however many '{' come before it
    for (size_t place = 0; place < format.size();) {
        char c = format[place];
        if ((c == '{' || c == '}') && format.substr(place + 1).starts_with(c)) {
            text += c;
            place += 2;
            continue;
        }
        if (c == '{' && end <= place) end = format.find('}', place);
        if (c == '{' && end != format.npos) {
            size_t indexEnd = format.find_first_of("{:}", place + 1);
            auto index = format[indexEnd] == '{' ? std::nullopt : ParseInt(format.substr(place + 1, indexEnd - place - 1));
            auto valueFormat = indexEnd < end ? format.substr(indexEnd + 1, end - indexEnd - 1) : "";
            if (index && *index >= 0 && *index < std::ssize(values) && values[*index].TryAppendTo(text, valueFormat)) {
                place = end + 1;
                continue;
            }
        }
        text += c;
        ++place;
    }
    return text;
}

String FormatNumber(const FormatValue& value, std::string_view format) {
    std::string text;
    return value.TryAppendTo(text, format) ? text : std::string(format);
}

std::optional<int32_t> ParseInt(std::string_view text) { return ParseWhole<int32_t>(text); }
std::optional<int64_t> ParseLong(std::string_view text) { return ParseWhole<int64_t>(text); }

std::optional<float> ParseFloat(std::string_view text) {
    text = ReadyToParse(text);
    if (text.find_first_not_of("+-.0123456789eE") != text.npos) return {};  // no "inf" and no "nan"
    float value;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (end != text.data() + text.size() || error == std::errc::invalid_argument) return {};
    if (error == std::errc()) return value;

    // Out of range: too large if its first significant digit is before the point, with the exponent applied, else too small.
    size_t mantissaEnd = std::min(text.find_first_of("eE"), text.size());
    auto mantissa = text.substr(0, mantissaEnd), exponent = text.substr(std::min(mantissaEnd + 1, text.size()));
    auto firstDigit = static_cast<int64_t>(mantissa.find_first_of("123456789"));
    auto point = static_cast<int64_t>(std::min(mantissa.find('.'), mantissa.size()));
    int64_t exponentValue = exponent.empty() ? 0 : ParseInt(exponent).value_or(exponent[0] == '-' ? INT32_MIN : INT32_MAX);
    value = point - firstDigit + exponentValue > 0 ? std::numeric_limits<float>::max() : 0;
    return text[0] == '-' ? -value : value;
}

}  // namespace Vantrel
