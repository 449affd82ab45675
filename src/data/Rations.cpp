#include "data/Rations.h"

#include <algorithm>

#include "data/GameConfig.h"
#include "data/Members.h"
#include "framework/ServerTime.h"

using Corbeline::ServerTime;

namespace Brindlemark::Data {

RECORD_MEMBERS(RationsConfig, DataObject, rationsPerCycle, rechargeFrequencyPerDay, maxAmount, hourOffset)
RECORD_MEMBERS(RationCounter, DataObject, amount, dt)
RECORD_MEMBERS(RaidRationsConfig, RationsConfig)
RECORD_MEMBERS(PlayerRations, RationCounter)
RECORD_MEMBERS(EtherealRationsConfig, RationsConfig)
RECORD_MEMBERS(EtherealRations, RationCounter)
RECORD_MEMBERS(EnergyRationsConfig, RationsConfig)
RECORD_MEMBERS(SagaEnergyRations, RationCounter)

// The moments are counted from the year 1, in milliseconds.

static constexpr int64_t kHour = 3'600'000, kTicks = 10'000;

int64_t RationsConfig::Interval() const {
    if (rechargeFrequencyPerDay <= 0) return 0;
    return static_cast<int64_t>(24.0f / static_cast<float>(rechargeFrequencyPerDay) * kHour);
}

int64_t RationsConfig::CycleAt(const DateTime& time) const {
    return (time.Ticks() / kTicks - hourOffset * kHour) / Interval();
}

int RationsConfig::ElapsedCycles(const DateTime& from, const DateTime& to) const {
    return Interval() > 0 ? Wrap32(CycleAt(to) - CycleAt(from)) : 0;
}

DateTime RationsConfig::NextCycle(const DateTime& from) const {
    if (Interval() <= 0) return {9999, 12, 31};
    const int64_t next = (CycleAt(from) + 1) * Interval() + hourOffset * kHour;
    return DateTime::FromTicks(next * kTicks);
}

int RationsConfig::GetNewRationsInSeconds() const {
    const DateTime now = ServerTime::UtcNow();
    return TruncToInt32((NextCycle(now) - now).TotalSeconds());
}

int RationCounter::CurrentAmount() {
    HasNewRations();
    return amount;
}

bool RationCounter::HasNewRations() {
    const DateTime now = ServerTime::UtcNow();
    const RationsConfig* rules = Rules();
    if (!rules || m_nextCycle > now) return false;
    Refill(*rules, now);
    return true;
}

void RationCounter::Increment(int change) {
    HasNewRations();
    amount += change;
}

void RationCounter::Refill(const RationsConfig& rules, const DateTime& now) {
    const int64_t cycles = rules.ElapsedCycles(dt, now);
    if (amount < rules.maxAmount)
        amount =
            static_cast<int>(std::min<int64_t>(amount + cycles * rules.rationsPerCycle, rules.maxAmount));
    dt = now;
    m_nextCycle = rules.NextCycle(now);
}

void PlayerRations::Increment(int change) {
    RationCounter::Increment(change);
    if (const RationsConfig* rules = Rules()) amount = std::min(amount, rules->maxAmount);
    amount = std::max(amount, 0);
}

void PlayerRations::Refill(const RationsConfig& rules, const DateTime& now) {
    RationCounter::Refill(rules, now);
    amount = std::min(amount, rules.maxAmount);
}

const RationsConfig* PlayerRations::Rules() const {
    return GameConfig::m_raidRationsConfig;
}

const RationsConfig* EtherealRations::Rules() const {
    return GameConfig::m_etherealRationsConfig;
}

const RationsConfig* SagaEnergyRations::Rules() const {
    return GameConfig::m_energyRationsConfig;
}

}  // namespace Brindlemark::Data
