#include "battle/units/UnitData.h"

#include <algorithm>
#include <cmath>

#include "base/Numbers.h"
#include "battle/abilities/Buff.h"
#include "battle/abilities/SpawnEffects.h"
#include "battle/abilities/TargetEffect.h"
#include "battle/abilities/Values.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroupData.h"
#include "data/Abilities.h"
#include "data/Units.h"
#include "framework/Debug.h"

namespace Brindlemark {

namespace {

struct StatName {
    std::string_view stat, nameKey;
};
constexpr StatName kStats[] = {
    {"abilityRange", "upgrade_stat_reach"},
    {"aoe", "upgrade_stat_area_damage"},
    {"effectRange", "upgrade_stat_range"},
    {"attack", "upgrade_stat_damage_per_hit"},
    {"buff", "upgrade_stat_buff"},
    {"health", "upgrade_stat_health"},
    {"unitCount", "upgrade_stat_group_size"},
    {"dps", "upgrade_stat_damage"},
    {"swingTime", "upgrade_stat_swing_timer"},
};

struct Flag {
    std::string_view tag;
    bool UnitData::* flag;
};
constexpr Flag kFlags[] = {
    {"structure", &UnitData::structure},
    {"structure", &UnitData::doNotCountTowardsWinCondition},
    {"trap", &UnitData::trap},
    {"trap", &UnitData::doNotCountTowardsWinCondition},
    {"doNotCountTowardsWinCondition", &UnitData::doNotCountTowardsWinCondition},
    {"boss", &UnitData::boss},
    {"boss", &UnitData::dividePercentageDamageByTen},
    {"dividePercentageDamageByTen", &UnitData::dividePercentageDamageByTen},
    {"grb", &UnitData::grb_boss},
    {"noCollisionsNoTargeting", &UnitData::noCollisionsNoTargeting},
    {"useEffectScale", &UnitData::useEffectScale},
    {"showAbilityRange", &UnitData::showAbilityRange},
    {"showEffectRange", &UnitData::showEffectRange},
    {"showProjectileRange", &UnitData::showProjectileRange},
    {"useDieAnimation", &UnitData::useDieAnimation},
    {"preventFlip", &UnitData::preventFlip},
    {"activateOnMatchStartTomesManually", &UnitData::activateOnMatchStartTomesManually},
    {"immortal", &UnitData::immortal},
    {"immuneToTaunt", &UnitData::immuneToTaunt},
    {"doNotShowHealthBar", &UnitData::doNotShowHealthBar},
    {"unDamageable", &UnitData::unDamageable},
    {"immuneToPreventAbilities", &UnitData::immuneToPreventAbilitiesFlag},
    {"buffer", &UnitData::buffer},
    {"smallRandomScale", &UnitData::smallRandomScale},
    {"randomFlip", &UnitData::randomFlip},
    {"ignoreCollisions", &UnitData::ignoreCollisions},
    {"useLighterShadow", &UnitData::useLighterShadow},
};

std::vector<int> TagIds(const std::vector<std::string>& tags) {
    std::vector<int> ids;
    for (const std::string& tag : tags)
        ids.push_back(BuffData::GetBuffTagIntID(tag));
    return ids;
}

std::string KnownColliderShape(const Data::UnitDataObject& data) {
    for (const char* shape : {"circle", "rect", "segment"}) {
        if (data.colliderShape == shape) return shape;
    }
    Debug::LogWarning("Unit " + data.name + " is a circle: unknown collider shape " + data.colliderShape);
    return "circle";
}

bool HasType(const Data::EffectDataObject& effect, std::string_view part) {
    return effect.effectType.find(part) != std::string::npos;
}

bool IsAttack(const Data::EffectDataObject& effect) {
    return HasType(effect, "Damage") || HasType(effect, "Projectile");
}

float SwingTime(const Data::AbilityDataObject& ability) {
    return ability.cooldown + ability.abilitySpeed;
}

}  // namespace

UnitData::UnitData(const Data::UnitDataObject& data)
    : name(data.name),
      movementType(data.movementType),
      colliderShape(KnownColliderShape(data)),
      colliderSizeHeight(static_cast<float>(data.colliderSizeHeight)),
      colliderSizeWidth(static_cast<float>(data.colliderSizeWidth)),
      unitMass(static_cast<float>(data.unitMass)),
      movementSpeed(static_cast<float>(data.movementSpeed)),
      targetingRange(static_cast<float>(data.targetingRange)),
      targetingType(data.targetingType),
      hitpointsBarVerticalOffset(static_cast<float>(data.hitpointsBarVerticalOffset)),
      hitpointsBarType(data.hitpointsBarType),
      unitTags(data.unitTags.begin(), data.unitTags.end()),
      upgradeIconTags(data.upgradeIconTags),
      animationSpeed(static_cast<float>(data.animationSpeed)),
      deathGfx(data.deathGfx),
      deathEffect(data.deathEffect),
      deathScale(static_cast<float>(data.deathScale)),
      customRotation(static_cast<float>(data.customRotation)),
      sortingOrder(data.sortingOrder),
      defaultSkinId(data.defaultSkin),
      skinIds(data.skins),
      abilities(data.abilityIds),
      baseHealth(data.baseHealth),
      baseAttackPower(data.baseAttackPower),
      healthGainPerLevel(data.healthGainPerLevel),
      attackPowerGainPerLevel(data.attackPowerGainPerLevel) {
    ParseIconStatTags();
    ParseTags();
    ParseData(data.values);
}

void UnitData::ParseIconStatTags() {
    const std::vector<std::string> kUsual{"attack", "swingTime", "health", "unitCount"};
    for (const std::string& tag : upgradeIconTags.empty() ? kUsual : upgradeIconTags) {
        const auto* stat = std::ranges::find(kStats, tag, &StatName::stat);
        if (stat != std::end(kStats)) iconStatPairs.Set(tag, std::string(stat->nameKey));
    }
}

void UnitData::ParseTags() {
    for (const Flag& flag : kFlags) {
        if (unitTags.contains(std::string(flag.tag))) this->*flag.flag = true;
    }
}

void UnitData::ParseData(const OrderedMap<std::string, std::string>& recordValues) {
    Values values(recordValues);
    values.Read("auraGfxPrefab", auraGfxPrefab);
    values.Read("graphicalScale", graphicalScale);
    values.Read("auraAbilityName", auraAbilityName);
    values.Read("effectRangeAbilityName", effectRangeAbilityName);
    values.Read("ignoreSpeedAbilities", ignoreSpeedAbilities);
    values.Read("filterTargetingIgnoreBuffTags", filterTargetingIgnoreBuffTags);
    values.Read("filterSpecialEnemyWithBuffTags", filterSpecialEnemyWithBuffTags);
    values.Read("ignoreUnitTags", ignoreUnitTags);
    values.Read("abilityPowerUIMultiplier", abilityPowerUIMultiplier);
    values.ReadBits("friendlyFactionTargetingFilter", friendlyFactionTargetingFilter);
    filterTargetingIgnoreBuffTagIds = TagIds(filterTargetingIgnoreBuffTags);
    filterSpecialEnemyWithBuffTagIds = TagIds(filterSpecialEnemyWithBuffTags);
    if (!values.Fault().empty()) Debug::LogWarning("Unit " + name + ": " + values.Fault());
}

/// In this order of single-precision steps, since the server and all players count the same way.
static float Grow(int base, float gainPerLevel, int level) {
    const float start = static_cast<float>(base);
    return static_cast<float>(RoundHalfEven(gainPerLevel * start * static_cast<float>(level) + start));
}

float UnitData::GetMaxHealthForLevel(int level) const {
    return Grow(baseHealth, healthGainPerLevel, level);
}

float UnitData::GetAttackPowerForLevel(int level) const {
    return Grow(baseAttackPower, attackPowerGainPerLevel, level);
}

UnitLevelInfo UnitData::GetLevelInfo(int level) const {
    const float health = static_cast<float>(TruncToInt32(GetMaxHealthForLevel(level)));
    return {level, TruncToInt32(GetAttackPowerForLevel(level)), health, health, health, 0, health};
}

UnitData::Stat UnitData::GetStatAmount(std::string_view statName, const UnitGroupData& groupData,
                                       int upgradeLevel) const {
    if (statName == "health") return {GetMaxHealthForLevel(upgradeLevel)};
    // Some use only a part of their power for it.
    const float power = GetAttackPowerForLevel(upgradeLevel) * abilityPowerUIMultiplier;
    if (statName == "attack" || statName == "aoe") return {power};
    if (statName == "buff") {
        // Of these groups the number stands for points of health, and not for a share.
        constexpr std::string_view kInHealth[] = {"PriestGroup", "DruidGroup", "WardenGroup",
                                                  "ShieldmageGroup", "SpiritShieldGroup"};
        return {power, std::ranges::find(kInHealth, groupData.name) == std::end(kInHealth)};
    }
    if (statName == "unitCount") return {static_cast<float>(groupData.GetLevelInfo(upgradeLevel).unitCount)};
    // These two are shown as of the next level.
    if (statName == "dps") return {CalculateDPSByLevel(upgradeLevel + 1)};
    if (statName == "effectRange") return {CalculateEffectRange(upgradeLevel + 1)};
    if (statName == "abilityRange") return {CalculateAbilityRange()};
    if (statName == "swingTime") return {CalculateSwingTime(), false, true};
    return {};
}

template <class Visit>
void UnitData::WalkEffects(Visit visit) const {
    for (const std::string& abilityName : abilities) {
        const Data::AbilityDataObject* ability = UnitDatabase::GetAbilityData(abilityName);
        if (!ability) continue;
        for (const std::string& id : ability->effectIds) {
            const Data::EffectDataObject* effect = UnitDatabase::GetEffectData(id);
            if (effect && visit(*ability, *effect)) return;
        }
    }
}

float UnitData::CalculateDPSByLevel(int level) const {
    const float power = GetAttackPowerForLevel(level);
    float dps = power * 60;
    WalkEffects([&](const Data::AbilityDataObject& ability, const Data::EffectDataObject& effect) {
        const float time = SwingTime(ability);
        if (time <= 0 || !IsAttack(effect)) return false;
        const double exact = power / time;
        dps = static_cast<float>(RoundHalfEven(exact * 10) / 10);
        return true;
    });
    return dps;
}

float UnitData::CalculateAbilityRange() const {
    float range = 0;
    WalkEffects([&](const Data::AbilityDataObject& ability, const Data::EffectDataObject& effect) {
        if (ability.triggers == "noTrigger")
            return false;  // the unit stops where the one that uses it reaches
        const float own = static_cast<float>(ability.abilityRange);
        const bool isAttack = IsAttack(effect);
        range = isAttack ? own : std::max(range, own);
        return isAttack;
    });
    return range;
}

float UnitData::CalculateEffectRange(int level) const {
    float range = 0;
    WalkEffects([&](const Data::AbilityDataObject&, const Data::EffectDataObject& effect) {
        if (!HasType(effect, "Target")) return false;
        const Ref<Effect> made = Effect::GetEffect(&effect, nullptr);
        const auto* target = dynamic_cast<const TargetEffect*>(made.Get());
        if (target)
            range = target->m_useAttackPower
                        ? target->GetRangeByAttackPower(TruncToInt32(GetAttackPowerForLevel(level)))
                        : target->m_range;
        made->Destroy();  // some have a body on the field
        return target != nullptr;
    });
    return range;
}

float UnitData::CalculateSwingTime() const {
    float longest = 0;
    for (const std::string& abilityName : abilities) {
        const Data::AbilityDataObject* ability = UnitDatabase::GetAbilityData(abilityName);
        if (!ability) continue;
        if (ability->animationName == "Attack") return SwingTime(*ability);
        longest = std::max(longest, SwingTime(*ability));
    }
    return longest;
}

int UnitData::GetMovementTypeInt() const {
    if (movementType == "static") return 0;
    if (movementType == "forward") return 2;
    if (movementType == "sway") return 3;
    return 1;
}

UnitData::Spawned UnitData::GetSpawnableUnitGroups(int rank, int encounter) const {
    Spawned spawned;
    WalkEffects([&](const Data::AbilityDataObject&, const Data::EffectDataObject& effect) {
        if (effect.effectType == "SpawnUnits") {
            if (auto* spawner = dynamic_cast<SpawnUnits*>(Effect::GetEffect(&effect, nullptr)))
                spawned.groups = spawner->GetSpawnableUnitGroups(rank, encounter, spawned.spawnId);
            return true;
        }
        if (effect.effectType != "ChangeUnitToSkeleton") return false;
        const auto* conversion = dynamic_cast<ChangeUnitToSkeleton*>(Effect::GetEffect(&effect, nullptr));
        if (!conversion) return false;
        spawned.groups = conversion->GetSpawnableUnits();
        return true;
    });
    return spawned;
}

}  // namespace Brindlemark
