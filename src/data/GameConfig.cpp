/*
 * Copies the rules of one metadata record into GameConfig's static fields and resets them the same
 * way. SetConfig is the single path for both: Shutdown passes it a newly made record. Daily and
 * weekly quests go through a method of their own, which keeps their list and their dictionary in
 * step.
 */
#include "data/GameConfig.h"

#include "data/Metagame.h"
#include "data/Quests.h"
#include "data/Season.h"

namespace Brindlemark {

// A new field of GameConfig has to be assigned here too, or it keeps its old value after a new
// record and after Shutdown.
void GameConfig::SetConfig(const Data::MetaDataObject& meta) {
    m_rankConfigs = meta.rankConfigs;
    m_rankThresholds = meta.progressionThresholds;
    using Multipliers = Data::RankMultiplierConfigDataObject;
    const Multipliers* multipliers = meta.rankMultiplierConfig;
    // A record without multipliers gets the defaults of a new one, so those of the record before
    // don't linger and the reads below have an object.
    if (!multipliers) multipliers = New<Multipliers>();
    shardMultiplierCommon = multipliers->shardMultiplierCommon;
    shardMultiplierRare = multipliers->shardMultiplierRare;
    shardMultiplierMythic = multipliers->shardMultiplierMythic;
    goldMultiplier = multipliers->goldMultiplier;
    m_topFiveRankedRewardConfig = meta.topFiveRankedRewardConfig;

    m_seasonConfig = meta.seasonData;
    // The leagues are nested in the season's data, so without a season there are none.
    m_leagueConfigs = meta.seasonData ? meta.seasonData->leagueConfig : nullptr;
    m_eraConfig = meta.eraConfig;
    m_seasonPassPopupConfig = meta.seasonPassPopupConfig;

    m_inventoryConfigData = meta.inventoryConfig;
    m_unitUpgradeConfigData = meta.unitUpgradeCostConfig;
    m_unitBoostingConfig = meta.unitBoostingConfig;
    m_unitSetConfigs = meta.unitSetConfig;
    m_tomeConfig = meta.tomeConfig;
    m_globalGachaConfig = meta.gachaConfig;
    m_wagonSkipPrices = meta.wagonSkipPricePerHour;
    m_shopConfig = meta.shopConfig;
    m_shopRotationGemsDeductionConfig = meta.shopRotationGemsDeductionConfig;
    m_wheelOfFortuneConfig = meta.wheelOfFortuneConfig;
    m_adConfig = meta.adConfig;
    m_artifactMetagameConfig = meta.artifactConfig;
    m_artifactSlotConfig = meta.artifactSlotConfig;
    m_artifactRewardConfig = meta.artifactDistributionConfig;
    m_commanderLevelUpCostConfig = meta.commanderLevelUpCostConfig;
    m_commanderTalentConfig = meta.commanderTalentConfig;
    m_resetTokenConfig = meta.resetTokenConfig;

    m_battleConfig = meta.battleConfig;
    // m_sagaConfig is an object, not a reference, so it is updated in place in two steps instead
    // of being replaced.
    m_sagaConfig.SetSagaEncounterConfigs(meta.sagaEncounters);
    m_sagaConfig.m_sagaEndConfig = meta.sagaConfig;
    m_energyRationsConfig = meta.energyRationsConfig;
    m_journeyAdsAndGemsConfig = meta.journeyAdsAndGemsConfig;
    m_huntConfig = meta.huntConfig;
    m_huntTownRewardConfig = meta.huntRewardConfig;
    m_donationConfig = meta.donationConfig;
    m_raidConfig = meta.raidConfig;
    m_raidRotationConfig = meta.raidRotationConfig;
    m_raidRationsConfig = meta.raidRationsConfig;
    m_globalRaidConfig = meta.globalRaidConfig;
    m_globalRaidRotationConfig = meta.globalRaidRotationConfig;
    m_globalRaidRationsConfig = meta.globalRaidRationsConfig;
    m_etherealRationsConfig = meta.etherealRationsConfig;

    m_questConfigurations = meta.achievements;
    m_questChestConfig = meta.questConfig;
    // Assigning the list directly would leave the dictionary with the old quests.
    UpdateDailyWeeklyQuestMetaDatas(meta.dailyWeeklyQuests);
    m_translationConfigs = meta.translationConfigs;
}

void GameConfig::Shutdown() {
    SetConfig(*New<Data::MetaDataObject>());
}

void GameConfig::UpdateDailyWeeklyQuestMetaDatas(const std::vector<Ref<Data::QuestDataObject>>& quests) {
    m_dailyAndWeeklyQuests = quests;
    // Without this, quests that are gone from the new list could still be found. The loop then
    // runs from the back: for identifiers a, b, a it sets indexes 2, 1, 0, and the a of index 0
    // replaces that of index 2.
    m_dailyAndWeeklyQuestsDictionary.Clear();
    // Of two with one identifier, the first counts.
    for (size_t i = quests.size(); i-- > 0;)
        m_dailyAndWeeklyQuestsDictionary.Set(quests[i]->identifier, quests[i]);
}

}  // namespace Brindlemark
