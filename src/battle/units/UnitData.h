#pragma once

#include <string>
#include <string_view>
#include <unordered_set>
#include <vector>

#include "base/Object.h"
#include "base/OrderedMap.h"

namespace Brindlemark {

class UnitGroupData;
namespace Data {
class AbilityDataObject;
class EffectDataObject;
class UnitDataObject;
}  // namespace Data

/// A unit's stats at one level, as it begins a battle with them.
struct UnitLevelInfo {
    int level = 0;
    int attackPower = 0;
    float maxHealth = 0;
    float originalMaxHealth = 0;  ///< before anything multiplies it
    float health = 0;
    int sanityDamage = 0;
    float maxSanity = 0;
};

/// A kind of unit, made of the server's record. It never changes, so all its units share it.
class UnitData : public Object {
  public:
    TYPE_NAME(UnitData)
    UnitData() = default;
    /// What can't be read has its usual value, and the log says so.
    explicit UnitData(const Data::UnitDataObject& data);

    // Whole numbers.
    float GetMaxHealthForLevel(int level) const;
    float GetAttackPowerForLevel(int level) const;
    UnitLevelInfo GetLevelInfo(int level) const;

    struct Stat {
        float amount = 0;
        bool isPercentage = false;
        bool isSeconds = false;
    };
    /// As upgrade screens show it, by a name of `iconStatPairs`; 0 for an unknown one.
    Stat GetStatAmount(std::string_view statName, const UnitGroupData& groupData, int upgradeLevel) const;
    /// Of the first ability that does damage.
    float CalculateDPSByLevel(int level) const;
    float CalculateAbilityRange() const;
    /// Of the first effect that chooses targets.
    float CalculateEffectRange(int level) const;
    /// Seconds from one attack to the next.
    float CalculateSwingTime() const;
    /// 0 static, 1 march, 2 forward, 3 sway; 1 for an unknown name.
    int GetMovementTypeInt() const;

    /// Groups that the unit's abilities may put on the field. The id is empty unless they are drawn by
    /// chance.
    struct Spawned {
        std::vector<std::string> groups;
        std::string spawnId;
    };
    Spawned GetSpawnableUnitGroups(int rank, int encounter) const;

    std::string name;
    std::string movementType;
    std::string colliderShape;  ///< "circle", "rect" or "segment"
    float colliderSizeHeight = 0, colliderSizeWidth = 0;
    float unitMass = 0;
    float movementSpeed = 0;
    float targetingRange = 0;
    std::string targetingType;
    float hitpointsBarVerticalOffset = 0;
    std::string hitpointsBarType;
    std::unordered_set<std::string> unitTags;
    std::vector<std::string> upgradeIconTags;
    /// The stats that upgrade screens show, with the keys of their names.
    OrderedMap<std::string, std::string> iconStatPairs;

    // Tags of the same names.
    bool structure = false, trap = false, noCollisionsNoTargeting = false, useEffectScale = false,
         showAbilityRange = false, showEffectRange = false, showProjectileRange = false,
         useDieAnimation = false, preventFlip = false, activateOnMatchStartTomesManually = false,
         immortal = false, immuneToTaunt = false, doNotCountTowardsWinCondition = false, boss = false,
         grb_boss = false, dividePercentageDamageByTen = false, doNotShowHealthBar = false,
         unDamageable = false, immuneToPreventAbilitiesFlag = false, buffer = false, smallRandomScale = false,
         randomFlip = false, ignoreCollisions = false, useLighterShadow = false;

    float animationSpeed = 0;
    float graphicalScale = -1;  ///< when above 0
    std::string deathGfx, deathEffect;
    float deathScale = 0;
    float customRotation = 0;  ///< degrees
    int sortingOrder = 0;
    float abilityPowerUIMultiplier = 1;
    std::string auraGfxPrefab, auraAbilityName, effectRangeAbilityName;
    int friendlyFactionTargetingFilter = 0;  ///< bits of factions
    std::vector<std::string> filterTargetingIgnoreBuffTags, filterSpecialEnemyWithBuffTags, ignoreUnitTags;
    std::vector<int> filterTargetingIgnoreBuffTagIds, filterSpecialEnemyWithBuffTagIds;
    std::vector<std::string> ignoreSpeedAbilities;
    std::string defaultSkinId;
    std::vector<std::string> skinIds;
    std::vector<std::string> abilities;
    int baseHealth = 0, baseAttackPower = 0;
    float healthGainPerLevel = 0, attackPowerGainPerLevel = 0;

  private:
    void ParseIconStatTags();
    void ParseTags();
    void ParseData(const OrderedMap<std::string, std::string>& values);
    /// Calls it for each effect of each ability, until it answers true.
    template <class Visit>
    void WalkEffects(Visit visit) const;
};

}  // namespace Brindlemark
