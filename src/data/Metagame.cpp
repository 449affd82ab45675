#include "data/Metagame.h"

#include "data/Abilities.h"
#include "data/Ads.h"
#include "data/Artifacts.h"
#include "data/Commanders.h"
#include "data/Cosmetics.h"
#include "data/Donations.h"
#include "data/Events.h"
#include "data/Gacha.h"
#include "data/HashGenerator.h"
#include "data/Inventory.h"
#include "data/Members.h"
#include "data/Quests.h"
#include "data/Raid.h"
#include "data/Rations.h"
#include "data/Saga.h"
#include "data/Season.h"
#include "data/Shop.h"
#include "data/Tomes.h"
#include "data/Units.h"

namespace Brindlemark::Data {

RECORD_MEMBERS(TranslationConfig, DataObject, localeId, name, icon, isLive, rootLanguage)
RECORD_MEMBERS(MetaDataObject, DataObject, units, unitSetConfig, groups, rankConfigs, rankMultiplierConfig,
               progressionThresholds, buffs, abilities, effects, projectiles, battleConfig, inventoryConfig,
               unitUpgradeCostConfig, skins, portraits, banners, titles, tomes, battlefields, tomeConfig,
               seasonData, eraConfig, gachaConfig, shopData, shopConfig, translationConfigs, gachas,
               wagonSkipPricePerHour, donationConfig, raidRationsConfig, etherealRationsConfig,
               energyRationsConfig, journeyAdsAndGemsConfig, raidConfig, raidRotationConfig,
               globalRaidRationsConfig, globalRaidConfig, globalRaidRotationConfig, modifiers, adConfig,
               huntConfig, shopRotationGemsDeductionConfig, huntRewardConfig, topFiveRankedRewardConfig,
               artifacts, artifactConfig, artifactSlotConfig, artifactDistributionConfig, elixirs,
               sagaEncounters, sagaConfig, dailyWeeklyQuests, questConfig, achievements, unitBoostingConfig,
               seasonPassPopupConfig, commander, commanderLevelUpCostConfig, commanderTalentConfig,
               resetTokenConfig, wheelOfFortuneConfig, runes, talents, NotWritten(checkSum))

void MetaDataObject::Save(ByteView bytes) {
    SaveToDisk(bytes, FILE_NAME, false);
}

MetaDataObject* MetaDataObject::Load(const std::string& key) {
    const std::optional<Bytes> bytes = LoadBytesFromDisk(FILE_NAME);
    if (!bytes || Corbeline::HashGenerator::GenerateHash(*bytes) != key) return nullptr;
    auto* meta = FromBytes<MetaDataObject>(*bytes);
    if (meta) meta->checkSum = key;
    return meta;
}

void MetaDataObject::SortLists() {
    for (EffectDataObject* effect : effects)
        effect->GetSortOrder();
    for (AbilityDataObject* ability : abilities)
        ability->Sort();
    for (ProjectileDataObject* projectile : projectiles)
        projectile->Sort();
    for (BuffDataObject* buff : buffs)
        buff->Sort();
}

}  // namespace Brindlemark::Data
