#pragma once

#include "battle/abilities/Effect.h"

namespace Brindlemark {

/// Raises the dead as undead.
class ChangeUnitToSkeleton final : public Effect {
  public:
    EFFECT(ChangeUnitToSkeleton)
    std::vector<std::string> GetSpawnableUnits() const {
        return {m_skeletonUnitGroup, "SkeletonGroupWithCorpse"};
    }

    static inline std::string m_skeletonUnitGroup;
};

/// Puts unit groups onto the field.
class SpawnUnits final : public Effect {
  public:
    EFFECT(SpawnUnits)
    /// Those that it may choose from. The id is set when chance chooses.
    std::vector<std::string> GetSpawnableUnitGroups(int /*rank*/, int /*encounter*/,
                                                    std::string& /*spawnId*/) const {
        return {};
    }
};

}  // namespace Brindlemark
