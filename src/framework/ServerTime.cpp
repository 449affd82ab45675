#include "framework/ServerTime.h"

#include <cmath>

#include "base/Numbers.h"
#include "framework/Main.h"

namespace Corbeline {

static int64_t DeviceMilliseconds() {
    return TruncToInt64(Main::m_EPOCHSeconds * 1000);
}

void ServerTime::Sync(int64_t serverTime, int64_t taskedOutTime) {
    s_deviceOffset = serverTime - (DeviceMilliseconds() - taskedOutTime);
}

int64_t ServerTime::Epoch() {
    return DeviceMilliseconds() + s_deviceOffset;
}

int64_t ServerTime::EpochSeconds() {
    return TruncToInt64(EpochSecondsAsDouble());
}

double ServerTime::EpochSecondsAsDouble() {
    return Main::m_EPOCHSeconds + static_cast<double>(s_deviceOffset) / 1000;
}

// Seconds are rounded up as single-precision numbers.

int ServerTime::SecondsLeft(const DateTime& time) {
    const DateTime nextSecond = time + TimeSpan::FromMilliseconds(1000 - time.Millisecond());
    return TruncToInt32(std::ceil(static_cast<float>((nextSecond - UtcNow()).TotalSeconds())));
}

int ServerTime::SecondsLeft(int64_t milliseconds) {
    const int64_t nextSecond = milliseconds - milliseconds % 1000 + 1000;
    return TruncToInt32(std::ceil(static_cast<float>(nextSecond - Epoch()) / 1000));
}

}  // namespace Corbeline
