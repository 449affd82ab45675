#pragma once

#include <cstdint>

#include "base/DateTime.h"

namespace Corbeline {

/// The server's clock, which everything with a date follows. It is the device's until the first Sync(), and
/// stands still within a frame.
class ServerTime {
  public:
    /// `serverTime` is what the server told, in milliseconds since 1970; `taskedOutTime` the milliseconds for
    /// which the game was in the background meanwhile.
    static void Sync(int64_t serverTime, int64_t taskedOutTime = 0);

    /// Milliseconds since 1970.
    static int64_t Epoch();
    static int64_t EpochSeconds();
    static double EpochSecondsAsDouble();
    static DateTime UtcNow() { return DateTime::FromUnixMilliseconds(Epoch()); }

    /// By how many milliseconds the server is ahead of the device.
    static int64_t DeviceOffset() { return s_deviceOffset; }

  private:
    static inline int64_t s_deviceOffset = 0;
};

}  // namespace Corbeline
