#pragma once

#include <set>
#include <string>
#include <vector>

#include "base/Delegate.h"
#include "base/Factory.h"
#include "base/OrderedMap.h"

namespace Brindlemark {

class BattleFight;
class SideDependantUnitValues;
class Unit;
class Values;

namespace Artifacts {

/// What an artifact, a commander's rune or talent, or an elixir does in a battle. One of this class does
/// nothing.
class ArtifactEffect : public Object {
  public:
    TYPE_NAME(ArtifactEffect)
    /// Data names the class. For an unknown one, an effect that does nothing.
    static ArtifactEffect* GetArtifactEffect(const std::string& type,
                                             const OrderedMap<std::string, std::string>& values);
    /// All that data may name, from the tables in ArtifactTypes.h.
    static std::vector<Maker<ArtifactEffect>>& Classes();

    virtual void ReadValues(Values& /*values*/) {}
    /// Once, before anything else happens to the effect. The values are those of what it comes from, at its
    /// level. Outside of battles there is none.
    void InitializeUniqueInstance(float primaryValue, float secondaryValue, bool enemy, BattleFight* battle,
                                  const std::string& artifactID);
    /// Adds the names of units that it may call, so that they are ready.
    virtual void GetUnitsAddedInByArtifact(std::set<std::string>& /*unitNames*/) {}
    /// What shows on the army already before a battle.
    virtual void ApplyEffectsInEditor(SideDependantUnitValues& /*side*/) {}
    virtual void RemoveEffectsInEditor(SideDependantUnitValues& /*side*/) {}
    /// On one unit, or on the battle when there is none. When a unit joins, there is no battle.
    virtual void TakeEffectOnUnits(Unit* /*unit*/, BattleFight* /*battle*/) {}

    /// The artifact, rune, talent or elixir that it comes from.
    std::string m_artifactID;
    float m_primaryValue = 0, m_secondaryValue = 0;
    /// It belongs to the army on the right.
    bool m_enemyArtifactEffect = false;
    /// Under which units have what it gives them: a second time replaces the first.
    int m_effectID = 0;

  protected:
    /// What has to be ready before the battle begins.
    virtual void Prepare(BattleFight* /*battle*/) {}

    // --- For the classes.

    SideDependantUnitValues& OwnSide(const BattleFight& battle) const;
    SideDependantUnitValues& OtherSide(const BattleFight& battle) const;
    /// Whether the unit fights for the effect's army now.
    bool IsOwn(const Unit* unit) const;
    /// Whether the unit came with the effect's army, whoever controls it now.
    bool CameWithArmy(const Unit* unit) const;
    int LivingUnits(const BattleFight& battle) const;
    /// The buff takes its strength from the effect's values. Answers whether it took hold.
    bool Give(Unit* unit, const std::string& buffName, float customValue = 0);
    void AtBattleStart(Delegate<void(BattleFight*)> action) const;
    // Lights the artifact up on its army's banner.
    void ShowActive(BattleFight* battle, bool active = true) const;
    void ShowActiveFromStart();
    void Pulse(BattleFight* battle) const;
};

using ArtifactEffects = std::vector<Ref<ArtifactEffect>>;

/// From the last one to the first. They may change the list.
void TakeEffects(const ArtifactEffects& effects, Unit* unit, BattleFight* battle);

/// What the artifacts of one side do, by when they do it.
class TeamArtifactEffectListing : public Object {
  public:
    TYPE_NAME(TeamArtifactEffectListing)
    static TeamArtifactEffectListing& Of(bool enemy);

    /// Once, for the whole battle.
    ArtifactEffects m_onceOnStartArtifactEffects;
    /// At the start, on each unit of the side.
    ArtifactEffects m_playerOnStartArtifactEffects;
    /// On each unit that joins the side later.
    ArtifactEffects m_onUnitSpawnEffects;
};

}  // namespace Artifacts
}  // namespace Brindlemark
