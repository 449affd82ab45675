#pragma once

#include <unordered_map>

namespace Brindlemark {

class Unit;

/// What a unit withstands: a rate for each condition, and one for blows that throw or stun it. From 1 on it
/// is immune, as far as its side lets it be (SideDependantUnitValues), and such buffs don't take hold at all.
class UnitImmunities {
  public:
    explicit UnitImmunities(Unit& unit) : m_unit(unit) {}

    void AddMindControlImmunityRate(float amount);
    void RemoveMindControlImmunityRate(float amount);
    void AddBurnImmunityRate(float amount);
    void RemoveBurnImmunityRate(float amount);
    void AddFreezeImmunityRate(float amount);
    void RemoveFreezeImmunityRate(float amount);
    void AddPlagueImmunityRate(float amount);
    void RemovePlagueImmunityRate(float amount);
    void AddFearImmunityRate(float amount);
    void RemoveFearImmunityRate(float amount);
    void AddDemoralziedImmunityRate(float amount);
    void RemoveDemoralizedImmunityRate(float amount);
    void AddCharmImmunityRate(float amount);
    void RemoveCharmImmunityRate(float amount);

    /// No more than the side's maximum.
    float GetEffectiveMCImmunityRate() const;
    float GetEffectiveBurnImmunityRate() const;
    float GetEffectiveFreezeImmunityRate() const;
    float GetEffectivePlagueImmunityRate() const;
    float GetEffectiveFearImmunityRate() const;
    float GetEffectiveDemoralizedImmunityRate() const;
    float GetEffectiveCharmImmunityRate() const;

    void AddStunImmunityRate(float amount);
    /// Against being pushed and stunned. A second one under the same id takes the place of the first.
    void AddForceImmunityRate(float amount, int applierTomeId);
    void RemoveForceImmunityRate(int applierTomeId);
    /// Against being pushed alone.
    void AddPureForceResistance(float amount) { m_forceImmunityRate += amount; }
    void RemovePureForceResistance(float amount) { m_forceImmunityRate -= amount; }

    float m_mindControlImmunityRate = 0, m_burnImmunityRate = 0, m_freezeImmunityRate = 0,
          m_plagueImmunityRate = 0, m_fearImmunityRate = 0, m_demoralizedImmunityRate = 0,
          m_charmImmunityRate = 0, m_stunImmunityRate = 0, m_forceImmunityRate = 0;

  private:
    Unit& m_unit;
    std::unordered_map<int, float> m_groundedEffects;  // against force, by who gave it
};

}  // namespace Brindlemark
