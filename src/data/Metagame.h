#pragma once

#include "data/Callbacks.h"
#include "data/DataObject.h"

namespace Brindlemark {

class ArtifactMetaGameConfig;
class ArtifactRewardConfig;
class ArtifactSlotConfig;
class RankThresholdDataObject;
class SagaEncounterConfig;
class SagaEndConfig;
class ShopRotationGemsDeductionConfig;

namespace Artifacts {
class ArtifactItemMetaData;
class CommanderMetaData;
class RaidConsumableMetaData;
}  // namespace Artifacts

namespace Data {

using Corbeline::DataObject;

class AbilityDataObject;
class AchievementData;
class AdConfigDataObject;
class BannerDataObject;
class BattleConfigDataObject;
class BattleFieldDataObject;
class BuffDataObject;
class CommanderLevelUpConfig;
class CommanderTalentConfig;
class DonationConfig;
class EffectDataObject;
class EnergyRationsConfig;
class EraConfigDataObject;
class EtherealRationsConfig;
class GachaConfigDataObject;
class GlobalGachaConfigDataObject;
class GlobalRaidConfig;
class HuntConfig;
class HuntTownRewardConfig;
class InventoryConfigDataObject;
class PortraitDataObject;
class ProjectileDataObject;
class QuestChestsConfigDataObject;
class QuestDataObject;
class RaidConfig;
class RaidModifierData;
class RaidRationsConfig;
class RaidRotationConfig;
class RankConfigDataObject;
class RankMultiplierConfigDataObject;
class ResetTokenConfig;
class RunesDataObject;
class SagaEnergyConfig;
class SeasonConfigDataObject;
class SeasonPassPopupConfig;
class ShopConfig;
class ShopData;
class SkinDataObject;
class TalentDataObject;
class TitleDataObject;
class TomeConfigDataObject;
class TomeDataObject;
class TopFiveRankedRewardConfig;
class UnitBoostingConfig;
class UnitDataObject;
class UnitGroupDataObject;
class UnitSetConfigDataObject;
class UnitUpgradeConfigDataObject;
class WheelOfFortuneConfig;

/// A language that the game offers.
class TranslationConfig : public DataObject {
  public:
    RECORD(TranslationConfig)
    std::string localeId;  ///< "en-US"
    std::string name;
    std::string icon;
    bool isLive = false;
    bool rootLanguage = false;  ///< also taken for the language's other countries
};

/// What the game is made of, and by which rules it is played: all that the server defines for everybody.
class MetaDataObject : public DataObject {
  public:
    RECORD(MetaDataObject)
    std::vector<Ref<UnitDataObject>> units;
    std::vector<Ref<UnitSetConfigDataObject>> unitSetConfig;
    std::vector<Ref<UnitGroupDataObject>> groups;
    std::vector<Ref<RankConfigDataObject>> rankConfigs;
    Ref<RankMultiplierConfigDataObject> rankMultiplierConfig;
    std::vector<Ref<RankThresholdDataObject>> progressionThresholds;
    std::vector<Ref<BuffDataObject>> buffs;
    std::vector<Ref<AbilityDataObject>> abilities;
    std::vector<Ref<EffectDataObject>> effects;
    std::vector<Ref<ProjectileDataObject>> projectiles;
    Ref<BattleConfigDataObject> battleConfig;
    Ref<InventoryConfigDataObject> inventoryConfig;
    Ref<UnitUpgradeConfigDataObject> unitUpgradeCostConfig;
    std::vector<Ref<SkinDataObject>> skins;
    std::vector<Ref<PortraitDataObject>> portraits;
    std::vector<Ref<BannerDataObject>> banners;
    std::vector<Ref<TitleDataObject>> titles;
    std::vector<Ref<TomeDataObject>> tomes;
    std::vector<Ref<BattleFieldDataObject>> battlefields;
    Ref<TomeConfigDataObject> tomeConfig;
    Ref<SeasonConfigDataObject> seasonData;
    Ref<EraConfigDataObject> eraConfig;
    Ref<GlobalGachaConfigDataObject> gachaConfig;
    Ref<ShopData> shopData;
    Ref<ShopConfig> shopConfig;
    std::vector<Ref<TranslationConfig>> translationConfigs;
    std::vector<Ref<GachaConfigDataObject>> gachas;
    double wagonSkipPricePerHour = 0;
    Ref<DonationConfig> donationConfig;
    Ref<RaidRationsConfig> raidRationsConfig;
    Ref<EtherealRationsConfig> etherealRationsConfig;
    Ref<EnergyRationsConfig> energyRationsConfig;
    Ref<SagaEnergyConfig> journeyAdsAndGemsConfig;
    Ref<RaidConfig> raidConfig;
    Ref<RaidRotationConfig> raidRotationConfig;
    Ref<RaidRationsConfig> globalRaidRationsConfig;
    Ref<GlobalRaidConfig> globalRaidConfig;
    Ref<RaidRotationConfig> globalRaidRotationConfig;
    std::vector<Ref<RaidModifierData>> modifiers;
    Ref<AdConfigDataObject> adConfig;
    Ref<HuntConfig> huntConfig;
    Ref<ShopRotationGemsDeductionConfig> shopRotationGemsDeductionConfig;
    Ref<HuntTownRewardConfig> huntRewardConfig;
    Ref<TopFiveRankedRewardConfig> topFiveRankedRewardConfig;
    std::vector<Ref<Artifacts::ArtifactItemMetaData>> artifacts;
    Ref<ArtifactMetaGameConfig> artifactConfig;
    Ref<ArtifactSlotConfig> artifactSlotConfig;
    Ref<ArtifactRewardConfig> artifactDistributionConfig;
    std::vector<Ref<Artifacts::RaidConsumableMetaData>> elixirs;
    std::vector<Ref<SagaEncounterConfig>> sagaEncounters;
    Ref<SagaEndConfig> sagaConfig;
    std::vector<Ref<QuestDataObject>> dailyWeeklyQuests;
    Ref<QuestChestsConfigDataObject> questConfig;
    std::vector<Ref<AchievementData>> achievements;
    Ref<UnitBoostingConfig> unitBoostingConfig;
    Ref<SeasonPassPopupConfig> seasonPassPopupConfig;
    std::vector<Ref<Artifacts::CommanderMetaData>> commander;
    Ref<CommanderLevelUpConfig> commanderLevelUpCostConfig;
    Ref<CommanderTalentConfig> commanderTalentConfig;
    Ref<ResetTokenConfig> resetTokenConfig;
    Ref<WheelOfFortuneConfig> wheelOfFortuneConfig;
    std::vector<Ref<RunesDataObject>> runes;
    std::vector<Ref<TalentDataObject>> talents;
    std::string checkSum;  ///< the `configHash` that it was loaded for; the game sets it

    /// Keeps the server's answer byte for byte, for the next start.
    static void Save(ByteView bytes);
    /// What was kept, if it is the very record that the server means with the key; else none.
    static MetaDataObject* Load(const std::string& key);
    /// Fetches the record and keeps it. It gets the given `checkSum`.
    static HttpC* GetFromServer(Corbeline::RecordCallback<MetaDataObject> okCallback,
                                const std::string& checkSum);

    /// Puts the effects of abilities, projectiles and buffs into their order. Needs the effects among the
    /// definitions.
    void SortLists();

  private:
    static constexpr const char* FILE_NAME = "localConfigurations";
};

}  // namespace Data
}  // namespace Brindlemark
