#pragma once

#include "data/DataObject.h"

namespace Brindlemark::Data {

using Corbeline::DataObject;
using Corbeline::VersionedDataObject;

/// What changes with the level of a unit or unit group.
class UnitParameterDataObject : public DataObject {
  public:
    RECORD(UnitParameterDataObject)
    using Parameters = OrderedMap<std::string, std::string>;

    int level = 0;
    Parameters parameters;

    /// Those of just that level, or none.
    static const Parameters* OfLevel(const std::vector<Ref<UnitParameterDataObject>>& levels, int level);
};

/// A kind of unit.
class UnitDataObject : public VersionedDataObject {
  public:
    RECORD(UnitDataObject)
    static constexpr int UNIT_DEFAULT_SORT_ORDER = 50;

    std::string name;
    std::string category;
    std::string movementType;
    std::string colliderShape;
    double colliderSizeHeight = 0;
    double colliderSizeWidth = 0;
    double unitMass = 0;
    double movementSpeed = 0;
    double targetingRange = 0;
    std::string targetingType;
    double hitpointsBarVerticalOffset = 0;
    std::string hitpointsBarType;
    int unitType = 0;
    std::vector<std::string> unitTags;
    std::string defaultSkin;
    std::vector<std::string> skins;
    std::vector<std::string> upgradeIconTags;  ///< the stats that upgrades show, in order
    double animationSpeed = 0;
    std::string deathGfx;
    std::string deathEffect;
    double deathScale = 0;
    int sortingOrder = UNIT_DEFAULT_SORT_ORDER;
    double customRotation = -45;  ///< degrees
    OrderedMap<std::string, std::string> values;
    std::vector<std::string> abilityIds;
    std::vector<Ref<UnitParameterDataObject>> parameters;
    int baseHealth = 0;
    int baseAttackPower = 0;
    float healthGainPerLevel = 0;
    float attackPowerGainPerLevel = 0;

    const UnitParameterDataObject::Parameters* GetLevelParameters(int level) const {
        return UnitParameterDataObject::OfLevel(parameters, level);
    }
    /// Whether battles go on for as long as it lives: no structures, traps and the like.
    bool CountsTowardsWinCondition() const;
};

/// A group of units that players collect and put into their armies.
class UnitGroupDataObject : public VersionedDataObject {
  public:
    RECORD(UnitGroupDataObject)
    std::string name;
    std::string unitName;
    std::string displayName;
    std::string rarity;  ///< "bronze", "silver" or "gold"
    int unlockRank = 0;
    std::string formation;
    bool isLive = false;
    std::vector<std::string> tags;
    int displayOrder = 0;
    // The classes of tomes that fit into each skill slot.
    std::vector<std::string> slot1Tomes;
    std::vector<std::string> slot2Tomes;
    std::vector<std::string> slot3Tomes;
    std::vector<std::string> slot4Tomes;
    std::vector<Ref<UnitParameterDataObject>> parameters;
    int unitFaction = 0;  ///< counts only without `unitMultiFactions`
    Nullable<std::vector<std::string>> unitMultiFactions;
    std::vector<std::string> customPool;  ///< the pools of chests and shop that it is in
    std::string unitSet;
    bool isRequestable = false;  ///< players may ask their clan for it
    std::vector<std::string> roles;

    /// How much of an army's power it takes.
    int Cost() const;
    /// The classes that a slot takes, from 0; none for one that isn't there.
    const std::vector<std::string>& TomesOfSlot(int slot) const;
    /// How many slots take something.
    int NumberOfValidSkillSlots() const;
    const UnitParameterDataObject::Parameters* GetLevelParameters(int level) const {
        return UnitParameterDataObject::OfLevel(parameters, level);
    }
};

/// How a set of unit groups looks in the collection.
class UnitSetConfigDataObject : public DataObject {
  public:
    RECORD(UnitSetConfigDataObject)
    std::string unitSetId;
    std::string unitHeaderColor;
    std::string tooltipHeaderColor;
};

/// What upgrades of units cost, and how far they go.
class UnitUpgradeConfigDataObject : public DataObject {
  public:
    RECORD(UnitUpgradeConfigDataObject)
    // By which factor the costs grow with each level.
    double commonFragmentGrowth = 0;
    double rareFragmentGrowth = 0;
    double mythicFragmentGrowth = 0;
    double commonGoldGrowth = 0;
    double rareGoldGrowth = 0;
    double mythicGoldGrowth = 0;
    int commonGoldBaseValue = 0;
    int rareGoldBaseValue = 0;
    int mythicGoldBaseValue = 0;
    int maxLevel = 0;
    int maxCostScaleLevel = 0;                    ///< where the costs stop growing
    std::vector<int> unitGroupSizeScalingLevels;  ///< where groups get more units
    std::vector<int> skillSlotUnlockLevel;        ///< the group's level, by skill slot

    // To reach a level; -1 for an unknown rarity.
    int GetUpgradeFragmentCost(std::string_view rarity, int level) const;
    int GetUpgradeCoinCost(std::string_view rarity, int level) const;

  private:
    double Grow(double growth, int level) const;
};

/// Whether units are boosted, and from which rank of the player.
class UnitBoostingConfig : public DataObject {
  public:
    RECORD(UnitBoostingConfig)
    bool enabled = false;
    int minRank = 0;
};

/// The unit groups that a player may use.
class PlayerUnlocks : public DataObject {
  public:
    RECORD(PlayerUnlocks)
    std::vector<std::string> unitGroups;

    /// Without those that the server doesn't define any more.
    std::vector<UnitGroupDataObject*> GetUnitGroupList() const;
};

}  // namespace Brindlemark::Data
