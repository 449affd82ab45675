#pragma once

#include "battle/abilities/Effect.h"
#include "battle/units/DamageType.h"

namespace Brindlemark {

/// The base of effects that do damage with the applier's attack power.
class Damage : public Effect {
  public:
    void ReadValues(Values& values) override;
    /// Settles the type of damage when the data doesn't.
    void Initialize(Unit* applier, Unit* target, Buff* applyingBuff, Ability* applyingAbility) override;
    void Apply(Vector3 from, Vector3 to, TargetList& targets) override {}
    /// What a projectile does when it carries this; the index is that of the link in a chain.
    virtual float GetDamage(int index);

    float m_attackPower = 0;  ///< as it was last used
    DamageType m_damageType = DamageType::Undefined;

  protected:
    /// Rolls for a critical hit. Attacks on an area gain with the number of targets.
    float GetCritAndAoEDamageBonusMultiplier(int targetAmount);
    void ApplyApplierBeforeDamageEffects(Unit* target);
    float ModifyDamageByDamageMultipliers(Unit* target);
    /// For targets of the faction and of the way to move that the data names.
    float FactionBonus(const Unit* target) const;
    float MovementTypeBonus(const Unit* target) const;
    bool IsIgnoreUnit(const Unit* target) const;
    /// False when it matters that the applier is still of its own faction, and it isn't.
    bool CheckOriginalFaction() const;
    void CheckForAndActivateMultikillAoEArtifactEffect(int killAmount);
    bool IsAttachedToAoEAbility() const;
    /// The hit of one unit by the applier, who counts as the last attacker. Answers whether it killed.
    bool Hit(Unit* target, float amount);

  private:
    int m_bonusDamageFaction = -1;
    float m_factionDamageBonus = 1;
    int m_bonusDamageMovementType = -1;
    float m_movementTypeDamageBonus = 1;
    std::vector<std::string> m_ignoreUnits;
    bool m_checkOriginalFaction = false;
};

/// The base of attacks: every target takes the attack power times what is special about it.
class AttackEffect : public Damage {
  public:
    void Apply(Vector3 from, Vector3 to, TargetList& targets) override;

  protected:
    /// For the target in that position.
    virtual float Factor(const UnitApply& target, int index) { return 1; }
    virtual bool EarnsFactionBonus(const Unit* target) const { return true; }
    virtual float Adjust(float damage, const TargetList& targets) { return damage; }
    virtual void AfterKill() {}
    virtual void AfterHits(TargetList& targets) {}

    bool m_warnsTargets = true;         ///< callbacks run before each hit
    bool m_countsForHunts = true;       ///< kills of several at once
    bool m_countsForArtifacts = false;  ///< the same, when it is an attack on an area
};

}  // namespace Brindlemark
