#pragma once

#include <unordered_set>

#include "base/Random.h"
#include "battle/abilities/Effect.h"
#include "battle/units/UnitGroup.h"

namespace Brindlemark {

/// Units that all appear on one spot, and fight for the same side.
UnitGroup::Options OnSideOf(const Unit* unit, int level, Vector2 place);

/// Whether a static unit takes the place of another one of that width.
bool IsInTheWay(const Unit* unit, Vector2 place, float halfWidth);

/// Raises the dead as undead. It rolls for each corpse once.
class ChangeUnitToSkeleton final : public Effect {
  public:
    EFFECT(ChangeUnitToSkeleton)
    void ReadValues(Values& values) override;
    void Initialize(Unit* applier, Unit* target, Buff* applyingBuff, Ability* applyingAbility) override;
    void Apply(Vector3 from, Vector3 to, TargetList& targets) override;
    std::vector<std::string> GetSpawnableUnits() const { return {m_undead.group, "SkeletonGroupWithCorpse"}; }

    /// Who rises, and what there is to see and hear then.
    struct Undead {
        std::string group, particles, sound;
        void ShowRising(Vector3 place) const;
    };
    /// For those who claim corpses without an effect of their own.
    static inline Undead s_lastRead;

  protected:
    void Unlink() override;

  private:
    /// False when there is no such group.
    bool Raise(Unit* corpse);

    Undead m_undead;
    int m_minSpawnedSkeletonCount = 1, m_maxSpawnedSkeletonCount = 1;
    float m_skeletonConversionChance = 0;
    int m_level = 1;
    std::unordered_set<Ref<Unit>> m_corpsesInTheField;
};

/// Puts unit groups onto the field: beside the applier, or without one in a circle around a place.
class SpawnUnits final : public Effect {
  public:
    EFFECT(SpawnUnits)
    void ReadValues(Values& values) override;
    void Initialize(Unit* applier, Unit* target, Buff* applyingBuff, Ability* applyingAbility) override;
    /// Without an applier, `to` is the place, and `from` has the circle's radius and the level.
    void Apply(Vector3 from, Vector3 to, TargetList& targets) override;
    /// While as many groups live as may.
    bool GetAbilityBlocking() override;
    /// Those that a battle's spawner will put onto the field. The id is set when chance chooses them.
    std::vector<std::string> GetSpawnableUnitGroups(int rank, int encounter, std::string& spawnId) const;

  protected:
    void Unlink() override;

  private:
    struct Range {
        float min = 0, max = 0;
        bool isFixed = false;  ///< else any direction
    };
    static void ReadDirection(Values& values, const std::string& key, Range& direction);
    std::vector<std::string> FixedGroups() const;
    void SpawnBesideApplier();
    void SpawnAround(Vector3 place, float radius, float level);
    void Throw(const UnitGroup* group);
    void Throw(Unit* unit);
    float Direction(const Range& range, float drawn, bool mirrored) const;

    int m_maxGroupAliveCount = -1, m_unitCount = 1;
    std::vector<std::string> m_unitGroupNames, m_spawnableUnitGroups;
    std::string m_spawnType;
    std::vector<Ref<UnitGroup>> m_spawnedGroups;
    int m_level = 0;
    bool m_spawnFlying = false, m_cloneUnit = false;
    float m_offsetX = 0, m_offsetY = 0, m_offsetZ = 0, m_startHeight = 0;
    Range m_directionX, m_directionY;
    float m_flyingForceMin = 22, m_flyingForceMax = 22;
    Random m_random;
};

/// Makes one strong unit of a group.
class MergeUnitEffect final : public Effect {
  public:
    EFFECT(MergeUnitEffect)
    static void ApplyEffectToUnitGroup(UnitGroup* group);
    static void RemoveEffectsFromUnitGroup(UnitGroup* group);
};

}  // namespace Brindlemark
