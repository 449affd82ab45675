#include "framework/Extensions.h"

#include <stdexcept>

#include "base/Numbers.h"
#include "framework/ServerTime.h"

double Extensions::SecondsFromNow(const DateTime& dateTime) {
    return (dateTime - Corbeline::ServerTime::UtcNow()).TotalSeconds();
}

double Extensions::SecondsFromMidnight(const DateTime& dateTime) {
    return dateTime.Millisecond() * 0.001 + dateTime.Second() + dateTime.Minute() * 60 +
           dateTime.Hour() * 3600;
}

DateTime Extensions::AddTime(const DateTime& dt, double days, double hours, double minutes, double seconds,
                             double millis) {
    return dt + TimeSpan::FromSeconds(((days * 24 + hours) * 60 + minutes) * 60 + seconds + millis / 1000);
}

Random& Extensions::Rng() {
    static Random rng(ClockSeed());
    return rng;
}

std::string RomanNumerals::ToRoman(int number) {
    if (number < 0 || number > 3999) throw std::out_of_range("insert value betwheen 1 and 3999");
    constexpr std::pair<int, const char*> kLetters[] = {
        {1000, "M"}, {900, "CM"}, {500, "D"}, {400, "CD"}, {100, "C"}, {90, "XC"}, {50, "L"},
        {40, "XL"},  {10, "X"},   {9, "IX"},  {5, "V"},    {4, "IV"},  {1, "I"}};
    std::string roman;
    for (const auto& [value, letters] : kLetters) {
        for (; number >= value; number -= value)
            roman += letters;
    }
    return roman;
}
