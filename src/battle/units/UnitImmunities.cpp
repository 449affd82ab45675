/*
 * Keeps a running sum of resistance for each condition and puts an ignore tag on the unit while a
 * sum is high enough. Adding and removing both go through ChangeRate, which acts only when a sum
 * crosses 1, so the tag follows the total and not the single calls. The sums themselves aren't
 * capped; the getters cap them by the side's maximum. Resistance to force is booked by who gave it
 * and carries the stun rate along with it. The calls for conditions read the unit's side values,
 * so those must be set beforehand.
 */
#include "battle/units/UnitImmunities.h"

#include "battle/abilities/BuffManager.h"
#include "battle/units/SideDependantUnitValues.h"
#include "battle/units/Unit.h"

namespace Brindlemark {

namespace {

/// Under which rates keep buffs away. They are shared by all who give and take them.
constexpr int kRates = -1;

/// From 1 on the unit ignores such buffs altogether, but only on sides that may be immune.
void ChangeRate(Unit* unit, float& rate, float change, float sideMaximum, int tag) {
    // The old rate is still needed by both tests below, so the sum is changed last. From 0.7,
    // adding 0.5 gives 1.2 and sets the tag; adding 0.2 more finds the rate already past 1 and
    // sets nothing. Taking 0.5 away then leaves 0.9 and lifts the tag.
    const bool willBeImmune = rate + change >= 1;
    if (rate < 1 && willBeImmune && sideMaximum >= 1) unit->AddBuffIgnoreTag(tag, kRates);
    if (rate >= 1 && !willBeImmune) unit->RemoveBuffIgnoreTag(tag, kRates);
    rate += change;
}

}  // namespace

// Removing is adding the negative amount, so both directions share the test for crossing 1. With a
// rate of 1.2 and a side maximum of 0.8, the getter gives 0.8.
#define CONDITION_RATES(Condition, AddName, RemoveName, GetName, rate, sideMaximum, tag)             \
    void UnitImmunities::AddName(float amount) {                                                     \
        ChangeRate(&m_unit, rate, amount, m_unit.m_sideDependantValues->sideMaximum, BuffTag::tag);  \
    }                                                                                                \
    void UnitImmunities::RemoveName(float amount) {                                                  \
        ChangeRate(&m_unit, rate, -amount, m_unit.m_sideDependantValues->sideMaximum, BuffTag::tag); \
    }                                                                                                \
    float UnitImmunities::GetName() const {                                                          \
        return std::min(m_unit.m_sideDependantValues->sideMaximum, rate);                            \
    }

// The first argument is just a label. The macro's body doesn't use it, which is why it may contain
// a space.
CONDITION_RATES(mind control, AddMindControlImmunityRate, RemoveMindControlImmunityRate,
                GetEffectiveMCImmunityRate, m_mindControlImmunityRate, m_mindControlResistanceMaxValue,
                MIND_CONTROLLED_TAG_ID)
CONDITION_RATES(burn, AddBurnImmunityRate, RemoveBurnImmunityRate, GetEffectiveBurnImmunityRate,
                m_burnImmunityRate, m_burnResistanceMaxValue, BURN_TAG_ID)
CONDITION_RATES(freeze, AddFreezeImmunityRate, RemoveFreezeImmunityRate, GetEffectiveFreezeImmunityRate,
                m_freezeImmunityRate, m_freezeResistanceMaxValue, FROZEN_CONDITION_TAG_ID)
CONDITION_RATES(plague, AddPlagueImmunityRate, RemovePlagueImmunityRate, GetEffectivePlagueImmunityRate,
                m_plagueImmunityRate, m_plagueResistanceMaxValue, PLAGUE_TAG_ID)
CONDITION_RATES(fear, AddFearImmunityRate, RemoveFearImmunityRate, GetEffectiveFearImmunityRate,
                m_fearImmunityRate, m_fearResistanceMaxValue, FEAR_TAG_ID)
CONDITION_RATES(demoralisation, AddDemoralziedImmunityRate, RemoveDemoralizedImmunityRate,
                GetEffectiveDemoralizedImmunityRate, m_demoralizedImmunityRate,
                m_demoralizedResistanceMaxValue, DEMORALIZED_TAG_ID)
CONDITION_RATES(charm, AddCharmImmunityRate, RemoveCharmImmunityRate, GetEffectiveCharmImmunityRate,
                m_charmImmunityRate, m_charmResistanceMaxValue, CHARM_TAG_ID)
#undef CONDITION_RATES

void UnitImmunities::AddStunImmunityRate(float amount) {
    // A maximum of 1 always passes the side test, so no side can hold back immunity to stun.
    ChangeRate(&m_unit, m_stunImmunityRate, amount, 1, BuffTag::STUN_TAG_ID);
}

// A new id starts from the 0 that the map creates. If the id already holds 0.3 and now gives 0.5,
// only the difference of 0.2 goes into the force and stun sums.
void UnitImmunities::AddForceImmunityRate(float amount, int applierTomeId) {
    float& entry = m_groundedEffects[applierTomeId];
    const float change = amount - entry;
    entry = amount;
    m_forceImmunityRate += change;
    AddStunImmunityRate(change);
}

// Takes back what is stored under the id, so the caller needn't know the amount. An unknown id, or
// a second removal, changes nothing.
void UnitImmunities::RemoveForceImmunityRate(int applierTomeId) {
    const auto entry = m_groundedEffects.find(applierTomeId);
    if (entry == m_groundedEffects.end()) return;
    const float amount = entry->second;
    m_groundedEffects.erase(entry);
    m_forceImmunityRate -= amount;
    AddStunImmunityRate(-amount);
}

}  // namespace Brindlemark
