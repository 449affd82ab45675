#pragma once

#include <compare>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

/// A length of time in steps of 100 ns.
struct TimeSpan {
    int64_t ticks = 0;

    static TimeSpan FromSeconds(double seconds);
    static TimeSpan FromMilliseconds(double milliseconds) { return FromSeconds(milliseconds / 1000); }

    double TotalSeconds() const { return static_cast<double>(ticks) / 1e7; }
    double TotalMilliseconds() const { return static_cast<double>(ticks) / 1e4; }
    double TotalMinutes() const { return TotalSeconds() / 60; }
    double TotalHours() const { return TotalSeconds() / 3600; }
    double TotalDays() const { return TotalSeconds() / 86400; }

    // The parts of "d hh:mm:ss.mmm"; all carry the span's sign.
    int Days() const { return static_cast<int>(ticks / 864000000000); }
    int Hours() const { return static_cast<int>(ticks / 36000000000 % 24); }
    int Minutes() const { return static_cast<int>(ticks / 600000000 % 60); }
    int Seconds() const { return static_cast<int>(ticks / 10000000 % 60); }
    int Milliseconds() const { return static_cast<int>(ticks / 10000 % 1000); }

    auto operator<=>(const TimeSpan&) const = default;
    friend TimeSpan operator+(TimeSpan a, TimeSpan b) { return {a.ticks + b.ticks}; }
    friend TimeSpan operator-(TimeSpan a, TimeSpan b) { return {a.ticks - b.ticks}; }
};

/// A moment, and the clock that tells it: that of UTC or of the device's time zone. Comparisons and
/// differences look at the moment only. The default is the first one of the year 1, which stands for "never".
class DateTime {
  public:
    enum class Kind { Utc, Local };

    DateTime() = default;
    /// In UTC.
    DateTime(int year, int month, int day, int hour = 0, int minute = 0, int second = 0, int millisecond = 0);

    static DateTime UtcNow();
    static DateTime Now();
    static DateTime FromUnixMilliseconds(int64_t milliseconds);
    static DateTime FromTicks(int64_t ticks, Kind kind = Kind::Utc);

    DateTime ToUtc() const { return FromTicks(m_ticks, Kind::Utc); }
    DateTime ToLocal() const { return FromTicks(m_ticks, Kind::Local); }
    int64_t ToUnixMilliseconds() const;

    int Year() const;
    int Month() const;
    int Day() const;
    int Hour() const { return static_cast<int>(Clock() / 36000000000 % 24); }
    int Minute() const { return static_cast<int>(Clock() / 600000000 % 60); }
    int Second() const { return static_cast<int>(Clock() / 10000000 % 60); }
    int Millisecond() const { return static_cast<int>(Clock() / 10000 % 1000); }
    /// 0 is Sunday.
    int DayOfWeek() const { return static_cast<int>((Clock() / 864000000000 + 1) % 7); }

    /// Steps of 100 ns since the year 1 began in UTC.
    int64_t Ticks() const { return m_ticks; }
    Kind GetKind() const { return m_kind; }
    /// How far the clock that tells the moment is ahead of UTC.
    TimeSpan AheadOfUtc() const;

    /// Letters stand for parts: yyyy MM dd HH mm ss, f to fffffff for fractions; all else is copied.
    std::string Format(std::string_view pattern) const;

    /// "yyyy-MM-ddTHH:mm:ss", with or without fraction, "Z" or an offset; absent when the text is something
    /// else. Without an offset it is in UTC.
    static std::optional<DateTime> ParseIso(std::string_view text);

    friend bool operator==(const DateTime& a, const DateTime& b) { return a.m_ticks == b.m_ticks; }
    friend auto operator<=>(const DateTime& a, const DateTime& b) { return a.m_ticks <=> b.m_ticks; }
    /// Results before the year 1 or after 9999 stop at the end of the range.
    friend DateTime operator+(const DateTime& a, TimeSpan b);
    friend DateTime operator-(const DateTime& a, TimeSpan b) { return a + TimeSpan{-b.ticks}; }
    friend TimeSpan operator-(const DateTime& a, const DateTime& b) { return {a.m_ticks - b.m_ticks}; }

  private:
    /// What it shows, in steps since its year 1 began.
    int64_t Clock() const;

    int64_t m_ticks = 0;
    Kind m_kind = Kind::Utc;
};
