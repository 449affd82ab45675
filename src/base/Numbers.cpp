/*
 * Converts numbers to text and back and narrows doubles to integers without undefined casts. The
 * parsers share ParseWhole, apart from those for bool and hexadecimal digits, and answer absent
 * unless the whole text is used up. The text functions build on to_chars, which ignores the
 * locale, so the decimal separator is a point everywhere.
 */
#include "base/Numbers.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>

#include "base/Text.h"

namespace {

// Clamps to the range of Int, since casting a double beyond it is undefined; NaN gives 0. For
// int32_t, 3e9 becomes 2147483647.
template <class Int>
Int Saturate(double whole) {
    if (std::isnan(whole)) return 0;
    // The largest 64-bit value has no exact double; the next power of two does.
    if (whole >= -static_cast<double>(std::numeric_limits<Int>::min()))
        return std::numeric_limits<Int>::max();
    if (whole <= static_cast<double>(std::numeric_limits<Int>::min())) return std::numeric_limits<Int>::min();
    return static_cast<Int>(whole);
}

// Leading and trailing space is allowed, other leftovers are not: "12x" is absent, and so is a
// number out of range. from_chars takes no plus sign, so one is removed here; the check after it
// keeps "+-5" from passing as -5.
template <class Number, class... Format>
std::optional<Number> ParseWhole(std::string_view text, Format... format) {
    text = Trim(text);
    if (text.starts_with('+')) {
        text.remove_prefix(1);
        if (text.starts_with('-')) return {};
    }
    Number value{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value, format...);
    if (error != std::errc() || end != text.data() + text.size()) return {};
    return value;
}

std::string GeneralText(double value, int digits) {
    if (std::isnan(value)) return "NaN";
    if (std::isinf(value)) return value > 0 ? "Infinity" : "-Infinity";
    if (value == 0) return "0";
    char buffer[64];
    const auto result =
        std::to_chars(buffer, buffer + sizeof buffer, value, std::chars_format::general, digits);
    std::string text(buffer, result.ptr);
    const size_t exponent = text.find('e');
    if (exponent != std::string::npos) text[exponent] = 'E';
    return text;
}

}  // namespace

double RoundHalfEven(double value) {
    // Under the default rounding mode, 2.5 gives 2 and 3.5 gives 4.
    return std::nearbyint(value);
}
int32_t RoundToInt32(double value) {
    return Saturate<int32_t>(std::nearbyint(value));
}
int32_t TruncToInt32(double value) {
    return Saturate<int32_t>(std::trunc(value));
}
int64_t TruncToInt64(double value) {
    return Saturate<int64_t>(std::trunc(value));
}

std::optional<int64_t> ToWholeNumber(double value) {
    // The comparison is negated so that NaN, which fails both halves, is refused too. The upper
    // bound is excluded because 2 to the 63rd is one more than int64_t can hold.
    if (!(value >= -0x1p63 && value < 0x1p63) || value != std::trunc(value)) return {};
    return static_cast<int64_t>(value);
}

bool Approximately(float a, float b) {
    const float scale = std::max(std::abs(a), std::abs(b));
    // The tolerance grows with the larger value. Its tiny floor makes two zeros equal, which a
    // strict comparison with 0 would not.
    return std::abs(a - b) < std::max(1e-6f * scale, 8 * std::numeric_limits<float>::denorm_min());
}

std::string IntText(int64_t value, int minimumDigits) {
    // Negating as unsigned also works for the smallest int64_t, whose positive counterpart doesn't
    // fit. The sign isn't counted as a digit: -7 with three digits gives -007.
    const uint64_t size = value < 0 ? 0 - static_cast<uint64_t>(value) : static_cast<uint64_t>(value);
    std::string digits = std::to_string(size);
    if (static_cast<int>(digits.size()) < minimumDigits) digits.insert(0, minimumDigits - digits.size(), '0');
    return value < 0 ? "-" + digits : digits;
}

std::string FloatText(float value) {
    // Seven significant digits hide what widening to double reveals: 0.1f prints as 0.1, not
    // 0.10000000149.
    return GeneralText(value, 7);
}
std::string DoubleText(double value) {
    return GeneralText(value, 15);
}

std::string FixedText(double value, int decimals) {
    if (!std::isfinite(value)) return GeneralText(value, 15);
    // Room for a sign, the 309 digits of the largest double, a point and 89 decimals.
    char buffer[400];
    const auto result =
        std::to_chars(buffer, buffer + sizeof buffer, value, std::chars_format::fixed, decimals);
    std::string text(buffer, result.ptr);
    // A value rounded to nothing loses its sign: -0.001 with two decimals gives 0.00.
    if (text.starts_with('-') && text.find_first_not_of("-0.") == std::string::npos) text.erase(0, 1);
    return text;
}

std::string ShortText(double value, int decimals) {
    std::string text = FixedText(value, decimals);
    // Without a point, the zeros at the end belong to the number: 100 must not become 1. With one,
    // 2.50 shrinks to 2.5 and 3.00 to 3.
    if (text.find('.') == std::string::npos) return text;
    text.erase(text.find_last_not_of('0') + 1);
    if (text.ends_with('.')) text.pop_back();
    return text;
}

std::optional<int32_t> ParseInt32(std::string_view text) {
    return ParseWhole<int32_t>(text);
}
std::optional<int64_t> ParseInt64(std::string_view text) {
    return ParseWhole<int64_t>(text);
}
std::optional<float> ParseFloat(std::string_view text) {
    return ParseWhole<float>(text, std::chars_format::general);
}
std::optional<double> ParseDouble(std::string_view text) {
    return ParseWhole<double>(text, std::chars_format::general);
}

std::optional<bool> ParseBool(std::string_view text) {
    text = Trim(text);
    if (EqualsIgnoreCase(text, "true")) return true;
    if (EqualsIgnoreCase(text, "false")) return false;
    return {};
}

std::optional<uint32_t> ParseHex(std::string_view digits) {
    uint32_t value = 0;
    const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), value, 16);
    // Empty text, a 0x prefix and values over 32 bits all end up absent.
    if (error != std::errc() || end != digits.data() + digits.size()) return {};
    return value;
}
