#pragma once

#include <cstdint>

#include "base/DateTime.h"

namespace Corbeline {

/// The server's clock, which everything with a date follows. It is the device's until the first Sync(), and
/// stands still within a frame.
class ServerTime {
  public:
    /// `serverTime` is what the server told, in milliseconds since 1970; `taskedOutTime` the milliseconds
    /// since then, such as those that the game was in the background.
    static void Sync(int64_t serverTime, int64_t taskedOutTime = 0);

    /// Milliseconds since 1970.
    static int64_t Epoch();
    static int64_t EpochSeconds();
    static double EpochSecondsAsDouble();
    static DateTime UtcNow() { return DateTime::FromUnixMilliseconds(Epoch()); }

    // What countdowns show: the seconds until the next full second after a time. That is a whole second more
    // for a time that is a full second itself. Negative once it is over.
    static int SecondsLeft(const DateTime& time);
    static int SecondsLeft(int64_t milliseconds);

    /// Whether the time has come. Countdowns still show a second then, in which the server refuses what has
    /// ended.
    static bool HasPassed(const DateTime& time) { return time <= UtcNow(); }

    /// By how many milliseconds the server is ahead of the device.
    static int64_t DeviceOffset() { return s_deviceOffset; }

  private:
    static inline int64_t s_deviceOffset = 0;
};

}  // namespace Corbeline
