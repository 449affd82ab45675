#pragma once

#include <vector>

#include "base/Object.h"

namespace Brindlemark {

class BattleFight;
class Unit;

namespace Artifacts {

/// What one of the artifacts that an army carries does in a battle.
class ArtifactEffect : public Object {
  public:
    TYPE_NAME(ArtifactEffect)
    /// On one unit, or on the battle when there is none.
    virtual void TakeEffectOnUnits(Unit* unit, BattleFight* state) {}

    /// It belongs to the army on the right.
    bool m_enemyArtifactEffect = false;
    float m_primaryValue = 0, m_secondaryValue = 0;  ///< of the artifact, at its level
};

/// What the artifacts of one side do, by when they do it.
class TeamArtifactEffectListing : public Object {
  public:
    TYPE_NAME(TeamArtifactEffectListing)
    /// Once, for the whole battle.
    std::vector<Ref<ArtifactEffect>> m_onceOnStartArtifactEffects;
    /// At the start, on each unit of the side.
    std::vector<Ref<ArtifactEffect>> m_playerOnStartArtifactEffects;
    /// On each unit that joins the side later.
    std::vector<Ref<ArtifactEffect>> m_onSpawnArtifactEffects;
};

}  // namespace Artifacts
}  // namespace Brindlemark
