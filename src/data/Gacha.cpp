#include "data/Gacha.h"

#include "data/Members.h"
#include "data/Player.h"

namespace Corbeline {

RECORD_MEMBERS(GachaDataObject, DataObject, name, rank)

}  // namespace Corbeline

namespace Brindlemark {

RECORD_MEMBERS(GenericItemData, Corbeline::DataObject, name, category, rarity, amount, upgradeLevel,
               rankScaling)
RECORD_MEMBERS(ItemConversionInfo, Corbeline::DataObject, item, itemType, convertedAmount, currency)

}  // namespace Brindlemark

namespace Brindlemark::Data {

RECORD_MEMBERS(BasicResource, DataObject, category, name, amount, gachaId)
RECORD_MEMBERS(ResourceReward, DataObject, eternite, bonusRP, autoRolls, gems, coins)
RECORD_MEMBERS(GachaEntryDataObject, DataObject, category, name, amount, chanceToAppear, rareChance,
               mythicChance, cosmeticPool)
RECORD_MEMBERS(GachaConfigDataObject, DataObject, name, spriteAssetName, spineSkinName, spinePrefabOverride,
               fragmentMultiplier, timerDuration, multiplier, customPool, doNotScaleShards,
               shopGachaMinimumMultiplierRank, gachaEntries, cosmeticLootPool)
RECORD_MEMBERS(GlobalGachaConfigDataObject, DataObject, genericRarityProbabilities,
               shopGachaMinimumMultiplierRank)
RECORD_MEMBERS(GachaSlotDataObject, DataObject, id, playerId, state, keys, gacha, rank, endTime, lastOpened,
               maxProgression, slotNumber, customTimer)
RECORD_MEMBERS(GachaSlotList, DataObject, data)
RECORD_MEMBERS(GachaSlotUpdateData, DataObject, slots, resources)
RECORD_MEMBERS(ClaimedGachaData, DataObject, gachaId, gachaRank, gachaRankIcon, addedResources,
               conversionInfos)
RECORD_MEMBERS(ClaimedPlayerGachaData, DataObject, player, resources, claimedGachas, dailyGacha,
               nextSequenceOffer)
RECORD_MEMBERS(ClaimedGachaSlotData, ClaimedPlayerGachaData, gachaSlot)

}  // namespace Brindlemark::Data
