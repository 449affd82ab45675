/*
 * Checks that server time is what the last `Sync` set, moved on by the program's own clock rather
 * than the device's. The first test pins `Main::m_EPOCHSeconds` and reads back milliseconds,
 * seconds and date. The second shifts the wall clock through the `clock_gettime` defined here,
 * which stands in front of the library's.
 */
#include "framework/ServerTime.h"

#include <gtest/gtest.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <ctime>

#include "base/Guard.h"
#include "framework/Main.h"

static time_t s_clockIsAhead = 0;

/// The device's clock as the whole program reads it.
extern "C" int clock_gettime(clockid_t clock, timespec* time) noexcept {
    // Goes straight to the kernel, since calling clock_gettime here would call this function
    // again.
    const auto result = static_cast<int>(syscall(SYS_clock_gettime, clock, time));
    if (clock == CLOCK_REALTIME) time->tv_sec += s_clockIsAhead;
    return result;
}

namespace Corbeline {
namespace {

TEST(ServerTime, IsAheadOfTheDeviceOrBehind) {
    const ScopedValue<double> now(Main::m_EPOCHSeconds, 1000.5);
    const struct {
        int64_t serverTime, away, epoch, seconds;
    } cases[] = {
        {1000500, 0, 1000500, 1000},
        {1090500, 0, 1090500, 1090},
        {1000500, 2000, 1002500, 1002},
        {-500, 0, -500, 0},  // cut towards zero
    };
    for (const auto& [serverTime, away, epoch, seconds] : cases) {
        ServerTime::Sync(serverTime, away);
        EXPECT_EQ(ServerTime::Epoch(), epoch);
        EXPECT_EQ(ServerTime::EpochSeconds(), seconds);
        EXPECT_EQ(ServerTime::UtcNow(), DateTime::FromUnixMilliseconds(epoch));
    }
    // The pinned 1000.5 s are 1000500 ms, so this leaves server and device in step for later
    // tests.
    ServerTime::Sync(1000500);
}

TEST(ServerTime, GoesOnWhenSomebodySetsTheClock) {
    const ScopedValue<double> kept(Main::m_EPOCHSeconds, 0);
    Main::SetEPOCHTime();
    const int64_t before = ServerTime::Epoch(), clockBefore = DateTime::UtcNow().ToUnixMilliseconds();
    constexpr int kHour = 3600, kAMinute = 60'000;
    const ScopedValue<time_t> ahead(s_clockIsAhead, 5 * kHour);
    Main::SetEPOCHTime();
    EXPECT_GT(DateTime::UtcNow().ToUnixMilliseconds(), clockBefore + kAMinute);
    EXPECT_GE(ServerTime::Epoch(), before);
    EXPECT_LT(ServerTime::Epoch(), before + kAMinute);
}

}  // namespace
}  // namespace Corbeline
