/*
 * Answers what the saga holds at a place and what a player who stands there has gained.
 * SetSagaEncounterConfigs has to run first: it keeps the list of encounters and derives from it
 * the index by unit group, which the lookup by name, IsUnitUnlocked and the sorted unlocks of a
 * region rely on. Places are compared through CreateProgressValue. CreateFromProgressValue reads
 * another numbering, so the two don't undo each other.
 */
#include "data/Saga.h"

#include <algorithm>

#include "base/AtClamped.h"
#include "data/Gacha.h"
#include "data/Level.h"
#include "data/Members.h"
#include "data/Units.h"

namespace Brindlemark {

RECORD_MEMBERS(SagaEncounterReward, Corbeline::DataObject, armyPower, maxEnergy, unitUnlocks, resources)
RECORD_MEMBERS(SagaEncounterConfig, Corbeline::DataObject, region, chapter, index, number, energyCost,
               seasonXp, boss, rewards, floatingReward, pathRewards)
RECORD_MEMBERS(SagaEndConfig, Corbeline::DataObject, sagaEndRegion, sagaEndChapter, sagaEndIndex,
               sagaDisabled)

}  // namespace Brindlemark

namespace Brindlemark::Data {

RECORD_MEMBERS(SagaProgress, DataObject, region, chapter, index, sagaComplete, sagaLevels)
RECORD_MEMBERS(SagaEnergyDataObject, DataObject, watchedAd, usedGemIndex)
RECORD_MEMBERS(SagaEnergyConfig, DataObject, dailyAdsLimit, gemConfig)

int SagaEnergyConfig::GemPrice(const SagaEnergyDataObject& used) const {
    // With the prices 10, 20 and 30, a usedGemIndex of 5 still costs 30. An empty list has no last
    // price to stay at, hence the 0.
    return gemConfig.empty() ? 0 : AtClamped(gemConfig, used.usedGemIndex);
}

void SagaConfig::SetSagaEncounterConfigs(std::vector<Ref<SagaEncounterConfig>> encounters) {
    m_sagaEncounters = std::move(encounters);
    // Rebuilt with each new list, so that no group still leads to an encounter of the old one.
    m_unitUnlockEncounter.Clear();
    for (const Ref<SagaEncounterConfig>& encounter : m_sagaEncounters) {
        if (!encounter->rewards) continue;
        for (const std::string& group : encounter->rewards->unitUnlocks) {
            // When several encounters name the same group, the first in the list keeps it, so the
            // order of the list matters.
            if (!m_unitUnlockEncounter.Contains(group)) m_unitUnlockEncounter.Set(group, encounter);
        }
    }
}

SagaEncounterConfig* SagaConfig::GetSagaEncounterConfig(std::string_view unitGroupName) const {
    const Ref<SagaEncounterConfig>* encounter = m_unitUnlockEncounter.Find(unitGroupName);
    return encounter ? encounter->Get() : nullptr;
}

SagaEncounterConfig* SagaConfig::GetSagaEncounterConfig(const SagaPosition& position) const {
    for (SagaEncounterConfig* encounter : m_sagaEncounters) {
        if (encounter->Position() == position) return encounter;
    }
    return nullptr;
}

// Steps back across borders, counting ten encounters to a chapter and three chapters to a region:
// {2, 0, 0} leads to {1, 2, 9}. Region 0 has just three encounters, so {1, 0, 0} leads to {0, 0,
// 2}.
SagaEncounterConfig* SagaConfig::GetPreviousEncounter(const SagaPosition& position) const {
    const auto [region, chapter, index] = position;
    if (index >= 1) return GetSagaEncounterConfig({region, chapter, index - 1});
    if (chapter >= 1) return GetSagaEncounterConfig({region, chapter - 1, 9});
    if (region == 1) return GetSagaEncounterConfig({0, 0, 2});
    return GetSagaEncounterConfig({region - 1, 2, 9});
}

bool SagaConfig::IsUnitUnlocked(std::string_view unitGroupName, const SagaProgress& progress) const {
    const SagaEncounterConfig* encounter = GetSagaEncounterConfig(unitGroupName);
    return encounter &&
           CreateProgressValue(encounter->Position()) <= CreateProgressValue(progress.Position());
}

int SagaConfig::GetMaxArmyPower(const SagaPosition& position) const {
    int most = 6;
    for (const SagaEncounterConfig* encounter : m_sagaEncounters) {
        if (!encounter->rewards || !encounter->rewards->armyPower) continue;
        if (CreateProgressValue(encounter->Position()) < CreateProgressValue(position))
            most = std::max(most, *encounter->rewards->armyPower);
    }
    return most;
}

int SagaConfig::GetMaxEnergy(const SagaPosition& position) const {
    int most = 0;
    for (const SagaEncounterConfig* encounter : m_sagaEncounters) {
        if (!encounter->rewards || !encounter->rewards->maxEnergy) continue;
        if (CreateProgressValue(encounter->Position()) <= CreateProgressValue(position))
            most = std::max(most, *encounter->rewards->maxEnergy);
    }
    return most;
}

// {1, 2, 9} gives 29 and {2, 0, 0} gives 30, so the order holds across regions. {0, 0, 2} and {1,
// 0, 2} both give 2 and can't be told apart by this value.
int SagaConfig::CreateProgressValue(const SagaPosition& position) {
    return 30 * std::max(position.region - 1, 0) + 10 * std::max(position.chapter, 0) + position.index;
}

// 3 gives {0, 0, 2} and 4 gives {1, 0, 0}. For 37, 33 remain after region 0, which makes {2, 0,
// 3}.
SagaPosition SagaConfig::CreateFromProgressValue(int progressValue) {
    if (progressValue <= 3) return {0, 0, progressValue - 1};
    const int inRegions = progressValue - 4;
    return {inRegions / 30 + 1, inRegions / 10 % 3, inRegions % 10};
}

std::vector<std::string> SagaConfig::GetAllUnitUnlocksInRegion(int region,
                                                               const PlayerUnlocks* unlocked) const {
    std::vector<std::string> groups;
    for (const SagaEncounterConfig* encounter : m_sagaEncounters) {
        if (encounter->region == region && encounter->rewards)
            groups.insert(groups.end(), encounter->rewards->unitUnlocks.begin(),
                          encounter->rewards->unitUnlocks.end());
    }
    if (!unlocked) return groups;
    // False sorts before true, which puts the unlocked groups first. The lookup finds an encounter
    // for each group, because the index was filled from the same rewards; changing these
    // afterwards would break that.
    const auto order = [&](const std::string& group) {
        const bool isLocked = !std::ranges::count(unlocked->unitGroups, group);
        return std::pair(isLocked, GetSagaEncounterConfig(group)->number);
    };
    // Groups of one encounter share its number, and a stable sort leaves them in the order of its
    // rewards.
    std::ranges::stable_sort(groups, {}, order);
    return groups;
}

}  // namespace Brindlemark::Data
