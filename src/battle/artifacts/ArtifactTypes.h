#pragma once

#include <span>

#include "base/Maths.h"
#include "battle/abilities/Values.h"
#include "battle/artifacts/ArtifactEffect.h"
#include "battle/units/BrindlemarkUnitSystem.h"
#include "framework/Main.h"

namespace Brindlemark {
class Ability;
}

namespace Brindlemark::Artifacts {

using ArtifactMakers = std::span<const Maker<ArtifactEffect>>;

// What data can name. Each family has its table at the end of its source file.
ArtifactMakers AreaArtifacts();
ArtifactMakers ConditionArtifacts();
ArtifactMakers FactionArtifacts();
ArtifactMakers GiantArtifacts();
ArtifactMakers MeteorArtifacts();
ArtifactMakers SideArtifacts();
ArtifactMakers SummoningArtifacts();
ArtifactMakers TalentEffects();
ArtifactMakers TendrilArtifacts();
ArtifactMakers UnitArtifacts();

template <class Effect>
constexpr Maker<ArtifactEffect> Row(std::string_view name = Effect::kTypeName) {
    return MakerOf<ArtifactEffect, Effect>(name);
}

/// Leads an artifact's lesser effects to its main one, which is always made before them.
template <class Main, class Tell>
void ForEachOfArmy(const ArtifactEffects& effects, bool enemy, Tell tell) {
    for (size_t i = effects.size(); i-- > 0;)
        if (auto* main = dynamic_cast<Main*>(effects[i].Get()); main && main->m_enemyArtifactEffect == enemy)
            tell(*main);
}
/// The same among the effects that act in each tick.
template <class Main, class Tell>
void ForEachMain(const ArtifactEffect& lesser, Tell tell) {
    ForEachOfArmy<Main>(BrindlemarkUnitSystem::Get().m_cooldownArtifactEffects, lesser.m_enemyArtifactEffect,
                        tell);
}

/// A span of battle time that passes again and again, once per tick at most.
class Interval {
  public:
    bool Passes(float seconds) {
        m_time += Main::m_gameDeltaTime;
        if (seconds > m_time) return false;
        m_time -= seconds;
        return true;
    }

  private:
    float m_time = 0;
};

/// Rolls whether a hit has an additional effect. Slow attacks on single units have it more often.
bool RollsForHit(const Ability& ability, float chance);

/// The share of its health that a unit really loses: of bosses, only a tenth of it.
float SufferedShare(const Unit& unit, float share);

Vector2 RandomPlaceOnField();

// --- Effects that others are made of

class AddBuffToUnit : public ArtifactEffect {
  public:
    TYPE_NAME(AddBuffToUnit)
    void ReadValues(Values& values) override {
        values.Read("buffName", m_buffName);
        values.Read("markArtifactActive", m_markArtifactActive);
    }
    void TakeEffectOnUnits(Unit* unit, BattleFight* /*battle*/) override {
        if (unit) Give(unit, m_buffName);
    }

  private:
    void Prepare(BattleFight* battle) override {
        if (battle && m_markArtifactActive) ShowActiveFromStart();
    }
    std::string m_buffName;
    bool m_markArtifactActive = false;
};

/// Heals a share of the unit's health, also whenever the army's giants wake.
class GiantArtifactHealEffect final : public ArtifactEffect {
  public:
    TYPE_NAME(GiantArtifactHealEffect)
    void TakeEffectOnUnits(Unit* unit, BattleFight* battle) override;

  private:
    void Prepare(BattleFight* battle) override;
};

/// Abilities of the army reach further, on areas. That is seen on the units' auras, also before a battle.
class AreaRange : public ArtifactEffect {
  public:
    void ApplyEffectsInEditor(SideDependantUnitValues& side) override;
    void RemoveEffectsInEditor(SideDependantUnitValues& side) override;

  protected:
    virtual void ChangeSide(SideDependantUnitValues& side) const;

  private:
    void Prepare(BattleFight* battle) override;
    void ShowAuras() const;
};

}  // namespace Brindlemark::Artifacts
