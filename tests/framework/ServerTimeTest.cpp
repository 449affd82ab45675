#include "framework/ServerTime.h"

#include <gtest/gtest.h>

#include "base/Guard.h"
#include "framework/Main.h"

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
    ServerTime::Sync(1000500);
}

}  // namespace
}  // namespace Corbeline
