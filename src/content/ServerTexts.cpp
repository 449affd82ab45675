#include "content/ServerTexts.h"

#include <ranges>

#include "base/Numbers.h"
#include "base/Text.h"
#include "content/I18n.h"
#include "framework/ServerTime.h"

namespace Brindlemark {

namespace {

constexpr int kHour = 60, kDay = 24 * kHour;

struct Unit {
    const char* key;
    const char* shortKey;
    int minutes;
    int minutesInShort;  ///< a year is 360 days there
};
constexpr Unit kUnits[] = {
    {"year", "time_year_short", 365 * kDay, 360 * kDay}, {"month", "time_month_short", 30 * kDay, 30 * kDay},
    {"week", "time_week_short", 7 * kDay, 7 * kDay},     {"day", "time_day_short", kDay, kDay},
    {"hour", "time_hour_short", kHour, kHour},           {"minute", "time_minute_short", 1, 1},
};

int MinutesOf(TimeSpan age) {
    return std::max(1, TruncToInt32(age.TotalSeconds() / 60));
}

}  // namespace

std::string FillIn(const std::string& text) {
    std::vector<std::pair<size_t, size_t>> keys;  // with their braces
    for (size_t open = text.find('{'); open != text.npos; open = text.find('{', keys.back().second)) {
        const size_t close = text.find('}', open);
        if (close == text.npos) break;
        keys.emplace_back(open, close + 1);
    }
    std::string filled = text;
    // The last one first, since it may be an argument of another.
    for (const auto& [open, after] : keys | std::views::reverse) {
        std::vector<Any> arguments;
        size_t end = after;
        const size_t last = filled.compare(after, 1, "[") == 0 ? filled.find(']', after) : filled.npos;
        if (last != filled.npos) {
            for (const std::string& argument : Split(filled.substr(after + 1, last - after - 1), ','))
                arguments.emplace_back(argument);
            end = last + 1;
        }
        filled.replace(open, end - open,
                       I18n::Translate(filled.substr(open + 1, after - open - 2), arguments));
    }
    return filled;
}

std::string AgeInWords(TimeSpan age, int mostUnits) {
    int left = MinutesOf(age);
    std::string words;
    for (const Unit& unit : kUnits) {
        const int count = left / unit.minutes;
        if (count == 0 && words.empty()) continue;
        if (count == 0 || mostUnits-- == 0) break;
        if (!words.empty()) words += " ";
        words += IntText(count) + I18n::Translate(count < 2 ? unit.key : std::string(unit.key) + "_plural");
        left %= unit.minutes;
    }
    return words;
}

ShortAge AgeInShort(TimeSpan age) {
    const int minutes = MinutesOf(age);
    const Unit& unit =
        *std::ranges::find_if(kUnits, [minutes](const Unit& u) { return minutes >= u.minutesInShort; });
    const int count = minutes / unit.minutesInShort;
    return {count, I18n::Translate(unit.shortKey, {count})};
}

TimeSpan AgeOf(const DateTime& time) {
    return Corbeline::ServerTime::UtcNow() - time;
}

}  // namespace Brindlemark
