/*
 * Keeps the game's rules in static fields, one copy for the whole program, which code reads
 * directly without an instance. SetConfig fills them together from one record, so fields that
 * belong together, such as season and leagues, change in the same call. Fields held by Ref can be
 * null and lists can be empty, so readers have to check before use. The types are mostly just
 * declared, which keeps their headers out of this widely usable one.
 */
#pragma once

#include "data/DataObject.h"
#include "data/Saga.h"

namespace Brindlemark {

// A declaration is enough to hold a Ref. Code that looks inside a rule has to include the header
// that defines its type.
class ArtifactMetaGameConfig;
class ArtifactRewardConfig;
class ArtifactSlotConfig;
class LeagueConfigDataObject;
class RankThresholdDataObject;
class ShopRotationGemsDeductionConfig;

namespace Data {
class AchievementData;
class AdConfigDataObject;
class BattleConfigDataObject;
class CommanderLevelUpConfig;
class CommanderTalentConfig;
class DonationConfig;
class EnergyRationsConfig;
class EraConfigDataObject;
class EtherealRationsConfig;
class GlobalGachaConfigDataObject;
class GlobalRaidConfig;
class HuntConfig;
class HuntTownRewardConfig;
class InventoryConfigDataObject;
class MetaDataObject;
class QuestChestsConfigDataObject;
class QuestDataObject;
class RaidConfig;
class RaidRationsConfig;
class RaidRotationConfig;
class RankConfigDataObject;
class ResetTokenConfig;
class SeasonConfigDataObject;
class SeasonPassPopupConfig;
class ShopConfig;
class TomeConfigDataObject;
class TopFiveRankedRewardConfig;
class TranslationConfig;
class UnitBoostingConfig;
class UnitSetConfigDataObject;
class UnitUpgradeConfigDataObject;
class WheelOfFortuneConfig;
}  // namespace Data

/// The rules that the server sets for everybody; all else that it defines is in Definitions. GameManager
/// inherits them. They are none until the first start has fetched them.
class GameConfig {
  public:
    /// Takes a record's rules in place of those before.
    static void SetConfig(const Data::MetaDataObject& meta);
    // Puts the fields back to what a newly made record holds, so code that still runs afterwards
    // must cope with rules that are absent.
    static void Shutdown();

    // --- Ranks and leagues, from the lowest.
    static inline std::vector<Ref<Data::RankConfigDataObject>> m_rankConfigs;
    // Comes from a field of its own in the record. Nothing here makes it as long as m_rankConfigs,
    // so an index for one needs its own check in the other.
    static inline std::vector<Ref<RankThresholdDataObject>> m_rankThresholds;
    // Taken out of the season's data by SetConfig. Test this itself for null, since it is a
    // separate reference from m_seasonConfig.
    static inline Ref<LeagueConfigDataObject> m_leagueConfigs;
    // By rank, from rank 0.
    static inline std::vector<int> shardMultiplierCommon, shardMultiplierRare, shardMultiplierMythic;
    // Can hold fractions, unlike the shard multipliers: 1.5 times 15 gold is 22.5, so the reader
    // has to decide how to round.
    static inline std::vector<double> goldMultiplier;
    static inline Ref<Data::TopFiveRankedRewardConfig> m_topFiveRankedRewardConfig;

    // --- Seasons.
    static inline Ref<Data::SeasonConfigDataObject> m_seasonConfig;
    // Set independently of m_seasonConfig, so one being there says nothing about the other.
    static inline Ref<Data::EraConfigDataObject> m_eraConfig;
    static inline Ref<Data::SeasonPassPopupConfig> m_seasonPassPopupConfig;

    // --- What players have and pay.
    static inline Ref<Data::InventoryConfigDataObject> m_inventoryConfigData;
    static inline Ref<Data::UnitUpgradeConfigDataObject> m_unitUpgradeConfigData;
    static inline Ref<Data::UnitBoostingConfig> m_unitBoostingConfig;
    static inline std::vector<Ref<Data::UnitSetConfigDataObject>> m_unitSetConfigs;
    static inline Ref<Data::TomeConfigDataObject> m_tomeConfig;
    // Chances by rarity that chests share; what a single kind of chest holds is in its
    // GachaConfigDataObject.
    static inline Ref<Data::GlobalGachaConfigDataObject> m_globalGachaConfig;
    /// In gems, for an hour of a chest's time.
    static inline double m_wagonSkipPrices = 0;
    static inline Ref<Data::ShopConfig> m_shopConfig;
    static inline Ref<ShopRotationGemsDeductionConfig> m_shopRotationGemsDeductionConfig;
    static inline Ref<Data::WheelOfFortuneConfig> m_wheelOfFortuneConfig;
    static inline Ref<Data::AdConfigDataObject> m_adConfig;
    static inline Ref<ArtifactMetaGameConfig> m_artifactMetagameConfig;
    static inline Ref<ArtifactSlotConfig> m_artifactSlotConfig;
    // Filled from the record's artifactDistributionConfig, which is the name to search for when
    // tracing it back.
    static inline Ref<ArtifactRewardConfig> m_artifactRewardConfig;
    static inline Ref<Data::CommanderLevelUpConfig> m_commanderLevelUpCostConfig;
    static inline Ref<Data::CommanderTalentConfig> m_commanderTalentConfig;
    static inline Ref<Data::ResetTokenConfig> m_resetTokenConfig;

    // --- Battles and their modes.
    static inline Ref<Data::BattleConfigDataObject> m_battleConfig;
    // Held by value, so it is never null, and its type has to be complete here, which is why
    // data/Saga.h is included.
    static inline Data::SagaConfig m_sagaConfig;
    static inline Ref<Data::EnergyRationsConfig> m_energyRationsConfig;
    static inline Ref<Data::SagaEnergyConfig> m_journeyAdsAndGemsConfig;
    static inline Ref<Data::HuntConfig> m_huntConfig;
    // Filled from the record's huntRewardConfig.
    static inline Ref<Data::HuntTownRewardConfig> m_huntTownRewardConfig;
    static inline Ref<Data::DonationConfig> m_donationConfig;
    static inline Ref<Data::RaidConfig> m_raidConfig;
    static inline Ref<Data::RaidRotationConfig> m_raidRotationConfig;
    static inline Ref<Data::RaidRationsConfig> m_raidRationsConfig;
    static inline Ref<Data::GlobalRaidConfig> m_globalRaidConfig;
    // This and the rations below have the same types as their counterparts for ordinary raids, so
    // the compiler doesn't notice when the two are mixed up.
    static inline Ref<Data::RaidRotationConfig> m_globalRaidRotationConfig;
    static inline Ref<Data::RaidRationsConfig> m_globalRaidRationsConfig;
    static inline Ref<Data::EtherealRationsConfig> m_etherealRationsConfig;

    // --- Quests and languages.
    /// The achievements.
    static inline std::vector<Ref<Data::AchievementData>> m_questConfigurations;
    static inline Ref<Data::QuestChestsConfigDataObject> m_questChestConfig;
    // Keeps the given order and any duplicates. Change it through UpdateDailyWeeklyQuestMetaDatas,
    // or the dictionary no longer matches.
    static inline std::vector<Ref<Data::QuestDataObject>> m_dailyAndWeeklyQuests;
    /// The same by identifier.
    static inline OrderedMap<std::string, Ref<Data::QuestDataObject>> m_dailyAndWeeklyQuestsDictionary;
    // Takes the complete new list, not additions: quests that it lacks are dropped. It can be
    // called on its own, and the other rules stay as they are.
    static void UpdateDailyWeeklyQuestMetaDatas(const std::vector<Ref<Data::QuestDataObject>>& quests);
    static inline std::vector<Ref<Data::TranslationConfig>> m_translationConfigs;
};

}  // namespace Brindlemark
