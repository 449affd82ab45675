#pragma once

#include <vector>

#include "battle/units/DamageType.h"
#include "editor/Assemblage.h"
#include "framework/ParticleEffectManager.h"

class ChipmunkBodyC;
class GraphElement;
class TransformC;

namespace Brindlemark {

class BattleFight;
class BMUnitC;
class Unit;
class UnitGroup;

/// What takes part in a battle: a unit, a group of units or a projectile. It is in the unit system's lists
/// for as long as its entity lives.
class UnitBase : public Corbeline::Assemblage, public Flippable {
  public:
    /// Pooled projectiles are made so, and join the battle with Initialize().
    void Construct() {}
    /// Takes the side from the element, unless overrideSide.
    void Construct(GraphElement* graphElement, bool overrideSide, bool forceAsEnemy);
    void Initialize(GraphElement* graphElement) override;
    void Destroy() override;

    virtual void SwitchTeam() {}
    /// Its other children become its siblings.
    virtual void AddChild(UnitBase* unit);
    virtual void RemoveChild(UnitBase* unit);
    virtual void AddSibling(const std::vector<Ref<UnitBase>>& units);
    virtual void RemoveSibling(UnitBase* unit);
    /// Answers whether the hit killed it.
    virtual bool Damage(float amount, Unit* applier, DamageType damageType, bool isReflectDamage = false,
                        bool isCharmTransferDamage = false) {
        return false;
    }
    virtual void CreatePhysics();
    virtual void StartBattle() {}
    /// The armies' dance before the battle.
    virtual void StartHaka() {}
    virtual void StartCelebration() {}
    virtual void EndBattle() { m_battleEnded = true; }
    virtual void EmergencyKill() {}
    virtual ChipmunkBodyC* GetBody() { return nullptr; }
    virtual float GetVelocity() { return 1; }

    Handle<BMUnitC> m_unitC;
    std::vector<Ref<UnitBase>> m_children;  ///< a group's members, in the order in which they joined
    std::vector<Ref<UnitBase>> m_siblings;  ///< the other members of the group
    Ref<UnitGroup> m_parent;
    Handle<TransformC> m_TC;
    bool m_enemy = false;            ///< on the right side
    Ref<BattleFight> m_battleState;  ///< none outside battles
    bool m_editing = false;          ///< part of the army that the player is arranging
    bool m_battleEnded = false;

  protected:
    void Unlink() override;
};

}  // namespace Brindlemark
