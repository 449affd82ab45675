#include "base/DateTime.h"

#include <algorithm>
#include <chrono>
#include <ctime>
#include <stdexcept>

#include "base/Numbers.h"

namespace {

using namespace std::chrono;

constexpr int64_t kTicksPerDay = 864000000000;
constexpr int64_t kTicksPerSecond = 10000000;
constexpr int64_t kDaysToUnixEpoch = 719162;
constexpr int64_t kUnixEpoch = kDaysToUnixEpoch * kTicksPerDay;
constexpr int64_t kLastTick = 3652059 * kTicksPerDay - 1;  // the end of the year 9999

year_month_day DateOf(int64_t ticks) {
    return year_month_day(sys_days(days(ticks / kTicksPerDay - kDaysToUnixEpoch)));
}

int64_t FloorDivide(int64_t a, int64_t b) {
    return a / b - (a % b < 0);
}

}  // namespace

TimeSpan TimeSpan::FromSeconds(double seconds) {
    return {TruncToInt64(RoundHalfEven(seconds * 1e7))};
}

DateTime::DateTime(int year, int month, int day, int hour, int minute, int second, int millisecond) {
    const year_month_day date(std::chrono::year(year), std::chrono::month(static_cast<unsigned>(month)),
                              std::chrono::day(static_cast<unsigned>(day)));
    if (!date.ok() || year < 1 || year > 9999 || hour < 0 || hour > 23 || minute < 0 || minute > 59 ||
        second < 0 || second > 59 || millisecond < 0 || millisecond > 999) {
        throw std::out_of_range("no such date");
    }
    m_ticks = (sys_days(date).time_since_epoch().count() + kDaysToUnixEpoch) * kTicksPerDay +
              ((hour * 60 + minute) * 60 + second) * kTicksPerSecond + millisecond * 10000;
}

DateTime DateTime::UtcNow() {
    const auto now = duration_cast<nanoseconds>(system_clock::now().time_since_epoch()).count() / 100;
    return FromTicks(kUnixEpoch + now);
}

DateTime DateTime::Now() {
    return UtcNow().ToLocal();
}

DateTime DateTime::FromUnixMilliseconds(int64_t milliseconds) {
    const int64_t limited =
        std::clamp<int64_t>(milliseconds, -kUnixEpoch / 10000, (kLastTick - kUnixEpoch) / 10000);
    return FromTicks(kUnixEpoch + limited * 10000);
}

DateTime DateTime::FromTicks(int64_t ticks, Kind kind) {
    DateTime result;
    result.m_ticks = std::clamp<int64_t>(ticks, 0, kLastTick);
    result.m_kind = kind;
    return result;
}

int64_t DateTime::ToUnixMilliseconds() const {
    return FloorDivide(m_ticks - kUnixEpoch, 10000);
}

TimeSpan DateTime::AheadOfUtc() const {
    if (m_kind == Kind::Utc) return {};
    const time_t moment = FloorDivide(m_ticks - kUnixEpoch, kTicksPerSecond);
    tm local{};
    return {localtime_r(&moment, &local) ? local.tm_gmtoff * kTicksPerSecond : 0};
}

int64_t DateTime::Clock() const {
    return std::clamp<int64_t>(m_ticks + AheadOfUtc().ticks, 0, kLastTick);
}

int DateTime::Year() const {
    return static_cast<int>(DateOf(Clock()).year());
}
int DateTime::Month() const {
    return static_cast<int>(static_cast<unsigned>(DateOf(Clock()).month()));
}
int DateTime::Day() const {
    return static_cast<int>(static_cast<unsigned>(DateOf(Clock()).day()));
}

std::string DateTime::Format(std::string_view pattern) const {
    const std::string fraction = IntText(Clock() % kTicksPerSecond, 7);
    std::string result;
    for (size_t i = 0; i < pattern.size();) {
        const char letter = pattern[i];
        size_t length = 1;
        while (i + length < pattern.size() && pattern[i + length] == letter)
            ++length;
        i += length;
        const int digits = static_cast<int>(length);
        switch (letter) {
            case 'y':
                result += IntText(digits == 2 ? Year() % 100 : Year(), digits);
                break;
            case 'M':
                result += IntText(Month(), digits);
                break;
            case 'd':
                result += IntText(Day(), digits);
                break;
            case 'H':
                result += IntText(Hour(), digits);
                break;
            case 'm':
                result += IntText(Minute(), digits);
                break;
            case 's':
                result += IntText(Second(), digits);
                break;
            case 'f':
                result += fraction.substr(0, length);
                break;
            default:
                result.append(length, letter);
        }
    }
    return result;
}

std::optional<DateTime> DateTime::ParseIso(std::string_view text) {
    const auto number = [&](size_t start, size_t length) -> int {
        if (text.size() < start + length) return -1;
        const std::string_view digits = text.substr(start, length);
        if (digits.find_first_not_of("0123456789") != std::string_view::npos) return -1;
        return ParseInt32(digits).value_or(-1);
    };
    if (text.size() < 19 || text[4] != '-' || text[7] != '-' || text[10] != 'T' || text[13] != ':' ||
        text[16] != ':') {
        return {};
    }
    DateTime result;
    try {
        result =
            DateTime(number(0, 4), number(5, 2), number(8, 2), number(11, 2), number(14, 2), number(17, 2));
    } catch (const std::out_of_range&) {
        return {};
    }
    size_t position = 19;
    if (position < text.size() && text[position] == '.') {
        int64_t unit = kTicksPerSecond / 10;
        for (++position; position < text.size() && text[position] >= '0' && text[position] <= '9';
             ++position) {
            result.m_ticks += (text[position] - '0') * unit;
            unit /= 10;
        }
    }
    if (position == text.size() || text.substr(position) == "Z") return result;
    const char sign = text[position];
    const int hours = number(position + 1, 2), minutes = number(position + 4, 2);
    if ((sign != '+' && sign != '-') || text.size() != position + 6 || text[position + 3] != ':' ||
        hours < 0 || minutes < 0) {
        return {};
    }
    const int64_t offset = (hours * 60 + minutes) * 60 * kTicksPerSecond;
    return FromTicks(result.m_ticks - (sign == '+' ? offset : -offset));
}

DateTime operator+(const DateTime& a, TimeSpan b) {
    int64_t ticks = 0;
    if (__builtin_add_overflow(a.m_ticks, b.ticks, &ticks)) ticks = b.ticks > 0 ? kLastTick : 0;
    return DateTime::FromTicks(ticks, a.m_kind);
}
