#pragma once

#include <map>

#include "data/Account.h"
#include "framework/SortingAlgorithms.h"

namespace Brindlemark::Data {

class TeamConfigDataObject;
class UnitDataObject;
class UnitGroupDataObject;

/// A skill that a unit has learnt.
class InventorySkill : public DataObject {
  public:
    RECORD(InventorySkill)
    explicit InventorySkill(std::string tome = {}) : tomeId(std::move(tome)) {}

    std::string tomeId;
    int skillLevel = 0;
};

/// A skill and the slot that it is in.
struct SkillAttachedToSlot {
    std::string tomeId;
    int skillLevel = 0;
    int slotID = 0;
};

/// A unit group that a player has.
class InventoryUnit : public DataObject {
  public:
    RECORD(InventoryUnit)
    std::string groupName;
    std::string inventoryId;  ///< a NewGuid(), since players can have several of a kind
    int unitLevel = 0;
    OrderedMap<int, Ref<InventorySkill>> attachedSkills;  ///< by slot
    /// As battles have them.
    std::map<int, Ref<InventorySkill>> Skills() const;

    // None when the server defines no such group or unit.
    UnitGroupDataObject* GroupData() const;
    UnitDataObject* UnitData() const;

    // Only slots that the group has count.
    /// By slot, with none for the empty ones.
    std::vector<InventorySkill*> GetSkillsAsList() const;
    std::vector<SkillAttachedToSlot> GetSkillsAsListWithTomeSlotNumbers() const;
    bool HasParticularPowerstoneEquiped(std::string_view tomeId) const;

    /// Negative when this one is stronger: by level, then by the levels of all skills together.
    int CompareTo(const InventoryUnit& other) const;
};

/// A skill slot and what is in it.
struct SkillSlot {
    std::string tomeId;
    int tomeLevel = 0;
};

/// How many a player has of a tome.
class InventoryTome : public DataObject {
  public:
    RECORD(InventoryTome)
    std::string tomeId;
    int amount = 0;

    /// In the order of the skill screens; negative when this one comes first.
    int CompareTo(const InventoryTome& other) const;
    /// The opposite order, for QuickSort. What is missing or unknown comes last.
    static ComparisonResult CompareTwoInventoryTomes(const InventoryTome* a, const InventoryTome* b);
};

/// How many a player has of a rune.
class InventoryRune : public DataObject {
  public:
    RECORD(InventoryRune)
    std::string runeId;
    int amount = 0;
};

/// A title that a player has.
class InventoryTitle : public DataObject {
  public:
    RECORD(InventoryTitle)
    std::string name;
    int upgradeLevel = 0;
};

/// Anything else that a player has, or a unit with its skills.
class PlayerInventoryItem : public Corbeline::PlayerInventoryItem {
  public:
    RECORD(PlayerInventoryItem)
    Ref<PlayerInventoryItem> skillTome1;
    Ref<PlayerInventoryItem> skillTome2;
    Ref<PlayerInventoryItem> skillTome3;
    Ref<PlayerInventoryItem> skillTome4;

    /// In slot order, with none for empty slots.
    std::vector<Ref<PlayerInventoryItem>> Skills() const {
        return {skillTome1, skillTome2, skillTome3, skillTome4};
    }
    /// Between tomes, in the order of the skill screens; negative when this one comes first.
    int CompareTo(const PlayerInventoryItem& other) const;
};

/// A kind of item.
class ItemDataObject : public Corbeline::VersionedDataObject {
  public:
    RECORD(ItemDataObject)
    std::string name;
    std::string category;
    std::string rarity;
    std::string maxAmount;
    std::string rank;
    int displayOrder = 0;
    Ref<ItemDataObject> skillTome1;
    Ref<ItemDataObject> skillTome2;
    Ref<ItemDataObject> skillTome3;
    bool isLive = false;
};

/// How much players can have, how it comes in, and what some things cost.
class InventoryConfigDataObject : public DataObject {
  public:
    RECORD(InventoryConfigDataObject)
    Ref<TeamConfigDataObject> teamPrices;
    int bronzeBaseCost = 0;
    int silverBaseCost = 0;
    int goldBaseCost = 0;
    int nameChangeGemPrice = 0;
    OrderedMap<std::string, int> fragmentSellPrices;  ///< by rarity
    OrderedMap<std::string, std::vector<int>> upgradeCosts;
    int maxGoldPile = 0;
    int maxBonusRP = 0;
    int maxMana = 0;
    // How long it takes until there is more of a thing.
    int brpTickRate = 0;  ///< bonus rating points
    int gpTickRate = 0;   ///< gold
    int maxAutoRollPool = 0;
    int maxAutoRollResourceAmount = 0;
    int autoRollTickRate = 0;  ///< seconds
    int initialAutoRollPool = 0;
    int maxPremiumRationAmount = 0;
    std::string reviewRewardCurrency;
    int reviewRewardAmount = 0;
    int goldPoolSize = 0;
};

}  // namespace Brindlemark::Data
