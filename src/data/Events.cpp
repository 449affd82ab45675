#include "data/Events.h"

#include "data/Level.h"
#include "data/Members.h"
#include "data/Player.h"
#include "framework/ServerTime.h"

namespace Brindlemark::Data {

RECORD_MEMBERS(EventDataObject, DataObject, eventType, identifier, teaseTime, startTime, endTime, minRank,
               slot, HasGRBEnded, HasRaidEnded)
RECORD_MEMBERS(EventListDataObject, DataObject, events)
RECORD_MEMBERS(SkirmishEventDataObject, EventDataObject, rewards, completionReward, completedChallenges,
               dayLengthInMinutes, unlockPrices, unlockedChallenges, freeUnlocks)
RECORD_MEMBERS(SkirmishUnlockDataObject, DataObject, skirmishEventData, playerResources)
RECORD_MEMBERS(SkirmishMatchDataObject, DataObject, levels, matchId)
RECORD_MEMBERS(HuntConfig, DataObject, contractCooldownMinutes, contractCooldownSkipPriceGems,
               contractRerollPriceGems)
RECORD_MEMBERS(HuntLogicDataObject, DataObject, sourceUnit, descriptionSourceUnit, sourceUnitInterests,
               logicType, amount, subAmount, targetUnit, targetUnitInterests, subTargetUnit)
RECORD_MEMBERS(HuntContractDataObject, DataObject, contractId, state, amount, progressReward,
               cooldownSkipCurrency, reward, cooldownStart, cooldownEnd, logic)
RECORD_MEMBERS(PlayerHuntDataObject, DataObject, playerId, huntId, town, townProgress, completed, contracts,
               rerollCurrency)
RECORD_MEMBERS(HuntTownDataObject, DataObject, townMapAsset, requiredProgress)
RECORD_MEMBERS(HuntEventDataObject, EventDataObject, towns, huntProgress)
RECORD_MEMBERS(HuntPartialTriggerProgress, DataObject, sourceUnit, targetUnit, logic, amount, uniqueId)
RECORD_MEMBERS(HuntBattleTriggerDataObject, DataObject, results)
RECORD_MEMBERS(HuntMatchResultData, ClaimedPlayerGachaData, huntProgress)
RECORD_MEMBERS(HuntScalableResourceReward, DataObject, rewardsByRank)
RECORD_MEMBERS(HuntTownReward, DataObject, category, identifier, resourceReward)
RECORD_MEMBERS(HuntTownRewardConfig, DataObject, townRewards)

EventDataObject* EventDataObject::ForDocument(const BsonReader& document) {
    BsonReader field = document;
    if (!field.Find("eventType")) return nullptr;
    const std::string_view type = field.AsText().value_or("");
    if (type == EnumText(EventTypeBl::hunt)) return New<HuntEventDataObject>();
    if (type == EnumText(EventTypeBl::skirmish)) return New<SkirmishEventDataObject>();
    return nullptr;
}

int SkirmishEventDataObject::SecondsLeftChallengeToUnlock(int challengeIndex) const {
    if (challengeIndex > static_cast<int>(rewards.size())) return 0;
    const TimeSpan untilDay = TimeSpan::FromSeconds(60.0 * challengeIndex * dayLengthInMinutes);
    return Corbeline::ServerTime::SecondsLeft(startTime.ToUtc() + untilDay);
}

int SkirmishEventDataObject::CurrentDay() const {
    const int days = static_cast<int>(rewards.size());
    if (days == 0) return -1;
    int day = 0;
    while (day <= days && SecondsLeftChallengeToUnlock(day) < 1)
        ++day;
    return day - 1;
}

}  // namespace Brindlemark::Data
