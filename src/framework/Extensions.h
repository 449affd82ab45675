#pragma once

#include <string>
#include <utility>

#include "base/DateTime.h"
#include "base/Random.h"

/// Dates as seen from now on the server's clock, and a few more helpers for values and lists.
class Extensions {
  public:
    /// Monday is 1 and Sunday, which is 0 elsewhere, 7.
    static int Convert1To7(int dayOfWeek) { return dayOfWeek == 0 ? 7 : dayOfWeek; }

    /// Negative for what is past.
    static double SecondsFromNow(const DateTime& dateTime);
    static double SecondsFromNowAccordingToServerTime(const DateTime& dateTime) {
        return SecondsFromNow(dateTime);
    }
    static double MinutesFromNow(const DateTime& dateTime) { return SecondsFromNow(dateTime) / 60; }
    static double MinutesFromNowAccordingToServerTime(const DateTime& dateTime) {
        return MinutesFromNow(dateTime);
    }

    static double SecondsFromUtcMidNight(const DateTime& dateTime) {
        return SecondsFromMidnight(dateTime.ToUtc());
    }
    /// On the time's own clock.
    static double SecondsFromMidnight(const DateTime& dateTime);

    /// A day has 24 hours, also where summer time begins or ends.
    static DateTime AddTime(const DateTime& dt, double days, double hours, double minutes, double seconds,
                            double millis);

    /// For what players see; the generator is not the one that battles seed.
    template <class List>
    static void Shuffle(List& list) {
        for (int n = static_cast<int>(list.size()); n > 1; --n)
            std::swap(list[static_cast<size_t>(Rng().Range(0, n))], list[static_cast<size_t>(n - 1)]);
    }

  private:
    static Random& Rng();
};

class RomanNumerals {
  public:
    /// For 1 to 3999; "" for 0. Throws for others.
    static std::string ToRoman(int number);
};
