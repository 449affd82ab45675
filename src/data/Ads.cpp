#include "data/Ads.h"

#include <algorithm>

#include "data/Gacha.h"
#include "data/GameConfig.h"
#include "data/Members.h"
#include "data/Player.h"
#include "framework/ServerTime.h"

using Corbeline::ServerTime;

namespace Brindlemark::Data {

RECORD_MEMBERS(AdConfigDataObject, DataObject, adCampAdCartResetTimer, adCampAdCartMaxViews,
               adSpeedUpWagonTimer, adAutoSpinTokenAmount)
RECORD_MEMBERS(AdRewardDataObject, DataObject, category, name, amount, gachaId)
RECORD_MEMBERS(AdSequenceDataObject, DataObject, name, lastActivity, firstActivity, index, intervalSeconds,
               rewards)
RECORD_MEMBERS(AdWatchedResult, DataObject, ok, message, activeAdSequence, givenReward, resources)

static constexpr int TIMER_SAFETY_MARGIN_IN_SECONDS = 3;

static void Convert(const std::vector<Ref<AdRewardDataObject>>& rewards,
                    std::vector<Ref<BasicResource>>& result) {
    if (!result.empty()) return;
    for (const Ref<AdRewardDataObject>& reward : rewards)
        result.emplace_back(
            New<BasicResource>(reward->category, reward->name, reward->amount, reward->gachaId));
}

const std::vector<Ref<BasicResource>>& AdSequenceDataObject::GetRewards() {
    Convert(rewards, m_lazyRewards);
    return m_lazyRewards;
}

BasicResource* AdSequenceDataObject::GetActiveReward() {
    const size_t position = static_cast<size_t>(index);
    return position < GetRewards().size() ? GetRewards()[position].Get() : nullptr;
}

int AdSequenceDataObject::TimeLeft() const {
    return ServerTime::SecondsLeft(lastActivity + TimeSpan::FromSeconds(intervalSeconds)) +
           TIMER_SAFETY_MARGIN_IN_SECONDS;
}

int AdSequenceDataObject::TimeLeftReset() const {
    const TimeSpan duration = TimeSpan::FromSeconds(GameConfig::m_adConfig->adCampAdCartResetTimer);
    return ServerTime::SecondsLeft(firstActivity + duration) + TIMER_SAFETY_MARGIN_IN_SECONDS;
}

const std::vector<Ref<BasicResource>>& AdWatchedResult::GetReward() {
    Convert(givenReward, m_lazyRewards);
    return m_lazyRewards;
}

}  // namespace Brindlemark::Data

RECORD_MEMBERS(AdPlacementDataObject, Corbeline::DataObject, goldCoinsMultiplier, goldCoinsDailyAvailability,
               goldCoinsCoolDownTimer, wagonHurryUpAdTimeReduction, wagonHurryUpMinimumTimeReduction,
               wagonHurryUpMaximumTimeReduction, wagonHurryUpDailyAvailability, wagonHurryUpCoolDownTimer,
               victoryRewardsMultiplier, victoryRewardsDailyAvailability, victoryRewardsCoolDownTimer)
RECORD_MEMBERS(PlayerAdPlacementConfig, Corbeline::DataObject, playerId, lastCoinsClaimed,
               lastWagonHurryClaimed, lastVictoryClaimed, coinsIndex, wagonHurryIndex, victoryIndex)

static int64_t DaysSinceYear1(const DateTime& time) {
    return static_cast<int64_t>((time - DateTime()).TotalDays());
}

static int SecondsToAd(int& countOfDay, const DateTime& lastClaim, int dailyAvailability,
                       int coolDownMinutes) {
    constexpr int64_t kDay = 86400;
    const int64_t daysAgo = DaysSinceYear1(ServerTime::UtcNow()) - DaysSinceYear1(lastClaim);
    if (daysAgo > 0) countOfDay = 0;
    if (countOfDay >= dailyAvailability - 1)
        return static_cast<int>(kDay - ServerTime::EpochSeconds() % kDay);
    if (daysAgo > 0) return 0;
    return std::max(ServerTime::SecondsLeft(lastClaim + TimeSpan::FromSeconds(60 * coolDownMinutes)), 0);
}

int PlayerAdPlacementConfig::SecondsToCoinsAd(const AdPlacementDataObject& rules) {
    return SecondsToAd(coinsIndex, lastCoinsClaimed, rules.goldCoinsDailyAvailability,
                       rules.goldCoinsCoolDownTimer);
}

int PlayerAdPlacementConfig::SecondsToWagonHurryAd(const AdPlacementDataObject& rules) {
    return SecondsToAd(wagonHurryIndex, lastWagonHurryClaimed, rules.wagonHurryUpDailyAvailability,
                       rules.wagonHurryUpCoolDownTimer);
}

int PlayerAdPlacementConfig::SecondsToVictoryAd(const AdPlacementDataObject& rules) {
    return SecondsToAd(victoryIndex, lastVictoryClaimed, rules.victoryRewardsDailyAvailability,
                       rules.victoryRewardsCoolDownTimer);
}

namespace Brindlemark::Data {

RECORD_MEMBERS(AdGachaReduceTimeData, DataObject, claimedGachas, resources, gachaSlot, playerAdPlacement)
RECORD_MEMBERS(AdResultResponseData, DataObject, goldGain, playerAdPlacement)

}  // namespace Brindlemark::Data
