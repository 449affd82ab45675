#pragma once

#include "battle/abilities/Effect.h"

namespace Brindlemark {

class UnitGroup;

/// Raises the dead as undead.
class ChangeUnitToSkeleton final : public Effect {
  public:
    EFFECT(ChangeUnitToSkeleton)
    void ReadValues(Values& values) override;
    std::vector<std::string> GetSpawnableUnits() const {
        return {m_skeletonUnitGroup, "SkeletonGroupWithCorpse"};
    }

    /// Of the last one that was read: for claims on corpses.
    static inline std::string m_skeletonUnitGroup, m_spawnParticleEffect, m_spawnSuccesfulSoundEffect;
};

/// Puts unit groups onto the field.
class SpawnUnits final : public Effect {
  public:
    EFFECT(SpawnUnits)
    /// Those that it may choose from. The id is set when chance chooses.
    std::vector<std::string> GetSpawnableUnitGroups(int rank, int encounter, std::string& spawnId) const {
        return {};
    }
    static inline int RandomSeedIncrementer = 0;
};

/// Makes one strong unit of a group.
class MergeUnitEffect final : public Effect {
  public:
    EFFECT(MergeUnitEffect)
    static void ApplyEffectToUnitGroup(UnitGroup* group);
    static void RemoveEffectsFromUnitGroup(UnitGroup* group);
};

}  // namespace Brindlemark
