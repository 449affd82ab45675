#include "data/Inventory.h"

#include "data/Clan.h"
#include "data/Members.h"
#include "data/Tomes.h"

namespace Brindlemark::Data {

RECORD_MEMBERS(InventorySkill, DataObject, tomeId, skillLevel)
RECORD_MEMBERS(InventoryUnit, DataObject, groupName, inventoryId, unitLevel, attachedSkills)
RECORD_MEMBERS(InventoryTome, DataObject, tomeId, amount)
RECORD_MEMBERS(InventoryRune, DataObject, runeId, amount)
RECORD_MEMBERS(InventoryTitle, DataObject, name, upgradeLevel)
RECORD_MEMBERS(PlayerInventoryItem, Corbeline::PlayerInventoryItem, skillTome1, skillTome2, skillTome3,
               skillTome4)
RECORD_MEMBERS(ItemDataObject, Corbeline::VersionedDataObject, name, category, rarity, maxAmount, rank,
               displayOrder, skillTome1, skillTome2, skillTome3, isLive)
RECORD_MEMBERS(InventoryConfigDataObject, DataObject, teamPrices, bronzeBaseCost, silverBaseCost,
               goldBaseCost, nameChangeGemPrice, fragmentSellPrices, NotWritten(upgradeCosts), maxGoldPile,
               maxBonusRP, maxMana, brpTickRate, gpTickRate, maxAutoRollPool, maxAutoRollResourceAmount,
               autoRollTickRate, initialAutoRollPool, maxPremiumRationAmount, reviewRewardCurrency,
               reviewRewardAmount, goldPoolSize)

int PlayerInventoryItem::CompareTo(const PlayerInventoryItem& other) const {
    return TomeDataObject::Compare(name, amount, other.name, other.amount);
}

}  // namespace Brindlemark::Data
