#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// Conversions between numbers, and between numbers and text. None depends on the locale.

/// To the nearest whole number; halves go to the even neighbour.
double RoundHalfEven(double value);

/// Rounds as RoundHalfEven; values beyond the range saturate and NaN gives 0.
int32_t RoundToInt32(double value);

/// Cuts the fraction off; values beyond the range saturate and NaN gives 0.
int32_t TruncToInt32(double value);
int64_t TruncToInt64(double value);

/// The same number as an integer; absent when it has a fraction or doesn't fit.
std::optional<int64_t> ToWholeNumber(double value);

/// The low 32 bits, as integer arithmetic that overflows leaves them.
inline int32_t Wrap32(int64_t value) {
    return static_cast<int32_t>(static_cast<uint32_t>(value));
}

/// Equal but for the last digits of a float.
bool Approximately(float a, float b);

/// "7" with two digits is "07"; the sign is not counted.
std::string IntText(int64_t value, int minimumDigits = 1);

/// The shortest text with at most seven (float) or fifteen (double) digits, as numbers are written in data.
std::string FloatText(float value);
std::string DoubleText(double value);

/// Always `decimals` digits after the point.
std::string FixedText(double value, int decimals);

/// At most `decimals` digits after the point and none that are zeros at the end: 1.50 gives "1.5".
std::string ShortText(double value, int decimals);

/// The whole text as a number, else absent. Blanks around it and a leading sign are allowed.
std::optional<int32_t> ParseInt32(std::string_view text);
std::optional<int64_t> ParseInt64(std::string_view text);
std::optional<float> ParseFloat(std::string_view text);
std::optional<double> ParseDouble(std::string_view text);

/// "true" or "false" in any letter case, else absent.
std::optional<bool> ParseBool(std::string_view text);

/// Hexadecimal digits only, without a prefix.
std::optional<uint32_t> ParseHex(std::string_view digits);
