#include "data/Ads.h"

#include "data/Gacha.h"
#include "data/Members.h"
#include "data/Player.h"

namespace Brindlemark::Data {

RECORD_MEMBERS(AdConfigDataObject, DataObject, adCampAdCartResetTimer, adCampAdCartMaxViews,
               adSpeedUpWagonTimer, adAutoSpinTokenAmount)
RECORD_MEMBERS(AdRewardDataObject, DataObject, category, name, amount, gachaId)
RECORD_MEMBERS(AdSequenceDataObject, DataObject, name, lastActivity, firstActivity, index, intervalSeconds,
               rewards)
RECORD_MEMBERS(AdWatchedResult, DataObject, ok, message, activeAdSequence, givenReward, resources)

}  // namespace Brindlemark::Data

RECORD_MEMBERS(AdPlacementDataObject, Corbeline::DataObject, goldCoinsMultiplier, goldCoinsDailyAvailability,
               goldCoinsCoolDownTimer, wagonHurryUpAdTimeReduction, wagonHurryUpMinimumTimeReduction,
               wagonHurryUpMaximumTimeReduction, wagonHurryUpDailyAvailability, wagonHurryUpCoolDownTimer,
               victoryRewardsMultiplier, victoryRewardsDailyAvailability, victoryRewardsCoolDownTimer)
RECORD_MEMBERS(PlayerAdPlacementConfig, Corbeline::DataObject, playerId, lastCoinsClaimed,
               lastWagonHurryClaimed, lastVictoryClaimed, coinsIndex, wagonHurryIndex, victoryIndex)

namespace Brindlemark::Data {

RECORD_MEMBERS(AdGachaReduceTimeData, DataObject, claimedGachas, gachaSlot, playerAdPlacement)
RECORD_MEMBERS(AdResultResponseData, DataObject, goldGain, playerAdPlacement)

}  // namespace Brindlemark::Data
