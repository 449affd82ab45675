#pragma once

#include "data/DataObject.h"

namespace Brindlemark::Data {

using Corbeline::DataObject;

/// What abilities, buffs and projectiles do when they take effect.
class EffectDataObject : public DataObject {
  public:
    RECORD(EffectDataObject)
    std::string effectID;
    std::string effectType;  ///< the effect's class
    OrderedMap<std::string, std::string> values;
    int sortOrder = 0;

    /// Finds out `sortOrder`: that among the values, else the type's own.
    void GetSortOrder();
};

/// An ability of units.
class AbilityDataObject : public DataObject {
  public:
    RECORD(AbilityDataObject)
    std::string name;
    float abilitySpeed = 0;
    float cooldown = 0;
    double abilityRange = 0;
    std::string audioAbilitySingle;
    std::string audioAbilityLoop;
    std::string audioAbilitySingleGroup;  ///< shared by a group of units
    int aliveTreshold = 0;                ///< of the loop's and the group's sounds
    std::string animationName;
    bool affectMoving = false;
    bool singleUse = false;
    bool requireTarget = false;
    std::string triggers;  ///< between commas
    std::vector<std::string> onCollisionTypes;
    std::vector<std::string> effectIds;
    OrderedMap<std::string, std::string> values;

    /// Puts the effects into the order in which they are applied.
    void Sort();
};

/// A state that units can be put in for a while.
class BuffDataObject : public DataObject {
  public:
    RECORD(BuffDataObject)
    std::string name;
    float duration = 0;
    double tickInterval = 0;
    int maxStacks = 0;
    std::string tags;  ///< between commas
    OrderedMap<std::string, std::string> values;
    std::vector<std::string> onApplyEffectIds;
    std::vector<std::string> onTickEffectIds;
    std::vector<std::string> onRemoveEffectIds;

    void Sort();
};

/// Something that units shoot or throw.
class ProjectileDataObject : public DataObject {
  public:
    RECORD(ProjectileDataObject)
    std::string name;
    std::string projectileType;  ///< the projectile's class
    std::string assetName;
    float speed = 0;
    float highPoint = 0;  ///< how high it flies
    OrderedMap<std::string, std::string> values;
    std::vector<std::string> effectIds;

    void Sort();
};

/// An ability that the player uses in a battle, behind a button of its own.
class BattleAbilityDataObject : public Object {
  public:
    TYPE_NAME(BattleAbilityDataObject)
    int unlockRank = 0;
    std::string iconName;
    int useType = 0;          ///< 0 is tapped, 1 and 2 are dragged onto the battlefield
    std::string abilityType;  ///< the ability's class
    std::string abilityAbilityId;
    float coolDown = 0;
    bool sharedCooldown = false;
    bool startsReady = false;
    bool hasUseCount = false;
    int useCount = 0;
    bool hasManaCost = false;
    int manaCost = 0;
    int manaCostInc = 0;  ///< with each use
    float targetingSize = 0;
    float targetingShowTime = 0;
    float effectDuration = 0;
};

/// How long battles go on, and who may have friendly ones.
class BattleConfigDataObject : public DataObject {
  public:
    RECORD(BattleConfigDataObject)
    // Units go berserk when a battle drags on; its last phase ends in a draw.
    double berserkingStart = 0;
    double berserkingTickInterval = 0;
    double berserkingIterations = 0;
    double berserkingFinalTick = 10;
    OrderedMap<std::string, double> berserkingTimeAdd;    ///< by the player's rank, "0", "1" ...
    Nullable<std::vector<double>> berserkingTimeAddList;  ///< the same as a list, made at first use
    bool friendlyTeammateBattles = false;
    bool friendlyGlobalBattles = false;

    /// How much later units go berserk in battles of that rank.
    double GetBerserkingTimeAddByRank(int rank);
};

}  // namespace Brindlemark::Data
