#include "battle/abilities/BuffManager.h"
#include "battle/units/SideDependantUnitValues.h"
#include "battle/units/Unit.h"

namespace Brindlemark {

namespace {

// A rate that reaches 1 makes the unit ignore such buffs altogether, but only on sides that may be immune.

void AddRate(Unit* unit, float& rate, float amount, float sideMaximum, int tag, int id) {
    if (rate < 1 && rate + amount >= 1 && sideMaximum >= 1) unit->AddBuffIgnoreTag(tag, id);
    rate += amount;
}

void RemoveRate(Unit* unit, float& rate, float amount, float sideMaximum, int tag, int id) {
    if (rate >= 1 && rate - amount < 1 && sideMaximum >= 1) unit->RemoveBuffIgnoreTag(tag, id);
    rate -= amount;
}

}  // namespace

#define CONDITION_RATES(Condition, AddName, RemoveName, GetName, rate, sideMaximum, tag)      \
    void Unit::AddName(float amount, int id) {                                                \
        AddRate(this, rate, amount, m_sideDependantValues->sideMaximum, BuffTag::tag, id);    \
    }                                                                                         \
    void Unit::RemoveName(float amount, int id) {                                             \
        RemoveRate(this, rate, amount, m_sideDependantValues->sideMaximum, BuffTag::tag, id); \
    }                                                                                         \
    float Unit::GetName() const {                                                             \
        return std::min(m_sideDependantValues->sideMaximum, rate);                            \
    }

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

void Unit::AddForceImmunityRate(float amount, int applierTomeId) {
    const auto [entry, isNew] = m_groundedEffects.try_emplace(applierTomeId, 0.0f);
    const float change = amount - entry->second;
    entry->second = amount;
    const float before = m_stunImmunityRate;
    m_stunImmunityRate += change;
    m_forceImmunityRate += change;
    if (before < 1 && m_stunImmunityRate >= 1) AddBuffIgnoreTag(BuffTag::STUN_TAG_ID, applierTomeId);
    if (before >= 1 && m_stunImmunityRate < 1) RemoveBuffIgnoreTag(BuffTag::STUN_TAG_ID, applierTomeId);
}

void Unit::RemoveForceImmunityRate(int applierTomeId) {
    const auto entry = m_groundedEffects.find(applierTomeId);
    if (entry == m_groundedEffects.end()) return;
    const float before = m_stunImmunityRate;
    m_stunImmunityRate -= entry->second;
    m_forceImmunityRate -= entry->second;
    m_groundedEffects.erase(entry);
    if (before >= 1 && m_stunImmunityRate < 1) RemoveBuffIgnoreTag(BuffTag::STUN_TAG_ID, applierTomeId);
}

void Unit::AddSlowReductionRate(float amount, int applierTomeId) {
    float& entry = m_slowReductionEffects[applierTomeId];
    m_slowReductionRate += amount - entry;
    entry = amount;
}

void Unit::RemoveSlowReductionRate(int applierTomeId) {
    const auto entry = m_slowReductionEffects.find(applierTomeId);
    if (entry == m_slowReductionEffects.end()) return;
    m_slowReductionRate -= entry->second;
    m_slowReductionEffects.erase(entry);
}

void Unit::AddBuffIgnoreTag(int tag, int effectId) {
    if (!m_dead && m_buffManager) m_buffManager->AddIgnoreTag(tag, effectId);
}

void Unit::RemoveBuffIgnoreTag(int tag, int effectId) {
    if (!m_dead && m_buffManager) m_buffManager->RemoveIgnoreTag(tag, effectId);
}

}  // namespace Brindlemark
