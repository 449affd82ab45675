#include "data/Events.h"

#include <algorithm>
#include <cmath>

#include "data/Definitions.h"
#include "data/GameConfig.h"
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

int EventDataObject::SecondsLeftTeaserStart() const {
    return Corbeline::ServerTime::SecondsLeft(teaseTime);
}
int EventDataObject::SecondsLeftEventStart() const {
    return Corbeline::ServerTime::SecondsLeft(startTime);
}
int EventDataObject::SecondsLeftEvent() const {
    return Corbeline::ServerTime::SecondsLeft(endTime);
}

bool EventDataObject::HasEnded() const {
    return Corbeline::ServerTime::HasPassed(endTime);
}

static DateTime StartOfDay(const SkirmishEventDataObject& skirmish, int day) {
    return skirmish.startTime + TimeSpan::FromSeconds(60.0 * day * skirmish.dayLengthInMinutes);
}

int SkirmishEventDataObject::SecondsLeftChallengeToUnlock(int challengeIndex) const {
    if (challengeIndex > std::ssize(rewards)) return 0;
    return Corbeline::ServerTime::SecondsLeft(StartOfDay(*this, challengeIndex));
}

bool SkirmishEventDataObject::HasDayBegun(int challengeIndex) const {
    return challengeIndex > std::ssize(rewards) ||
           Corbeline::ServerTime::HasPassed(StartOfDay(*this, challengeIndex));
}

int SkirmishEventDataObject::CurrentDay() const {
    const int days = static_cast<int>(rewards.size());
    if (days == 0) return -1;
    int day = 0;
    while (day <= days && HasDayBegun(day))
        ++day;
    return day - 1;
}

// --- The hunt

int HuntContractDataObject::SecondsCooldownLeft() const {
    return Corbeline::ServerTime::SecondsLeft(cooldownEnd);
}

bool HuntContractDataObject::MaySkipCooldown() const {
    constexpr int kTooLate = 3;
    return SecondsCooldownLeft() > kTooLate;
}

int HuntContractDataObject::GemPrice() const {
    const int whole = GameConfig::m_huntConfig ? GameConfig::m_huntConfig->contractCooldownSkipPriceGems : 0;
    const int left = SecondsCooldownLeft();
    const int all = left - Corbeline::ServerTime::SecondsLeft(cooldownStart);
    if (all <= 0) return 1;
    const float share = static_cast<float>(left) / static_cast<float>(all);
    return TruncToInt32(std::floor(share * static_cast<float>(whole))) + 1;
}

int HuntEventDataObject::RequiredProgress(int town) const {
    return town >= 0 && town < std::ssize(towns) ? towns[static_cast<size_t>(town)]->requiredProgress : 0;
}

int HuntEventDataObject::ProgressGained(const PlayerHuntDataObject& from,
                                        const PlayerHuntDataObject& to) const {
    const int gained = to.townProgress - from.townProgress;
    return from.town == to.town ? gained : gained + RequiredProgress(from.town);
}

bool PlayerHuntDataObject::HasOngoingContract() const {
    return std::ranges::any_of(contracts, [](const auto& contract) { return contract->IsOngoing(); });
}

bool HuntEventDataObject::HuntCompleted(const PlayerHuntDataObject& progress) const {
    return progress.town >= std::ssize(towns) - 1 && progress.townProgress >= RequiredProgress(progress.town);
}

int HuntScalableResourceReward::GetRewardByRank(int rank) const {
    const int* amount = rewardsByRank.Find(std::to_string(rank));
    return amount ? *amount : 0;
}

GachaConfigDataObject* HuntTownRewardConfig::GetTownRewardAsGachaConfig(int town, int rank) const {
    if (town < 0 || town >= std::ssize(townRewards)) return nullptr;
    const HuntTownReward& reward = *townRewards[static_cast<size_t>(town)];
    // What there is only one of has no amounts.
    const int amount = reward.resourceReward ? reward.resourceReward->GetRewardByRank(rank) : 1;
    return Definitions::GetGeneratedGachaConfig(reward.category, reward.identifier, amount);
}

}  // namespace Brindlemark::Data
