/*
 * Hands buff requests for a unit on to its buff manager, which keeps the buffs and ignored tags.
 * AddBuff alone also runs the special-case registration, and passes it the outcome, so a buff that
 * was not applied reaches that step too.
 */
#include "battle/abilities/BuffManager.h"
#include "battle/modes/HuntDeeds.h"
#include "battle/units/Unit.h"

namespace Brindlemark {

bool Unit::AddBuff(const std::string& buffName, Unit* applier, float customDuration, bool useCustom) {
    BuffManager::Options options;
    // Without useCustom the options keep their own duration and customDuration is ignored.
    if (useCustom) options.duration = customDuration;
    const bool applied = m_buffManager->AddBuff(buffName, applier, options);
    RegisterTriggersForBuffSpecialCases(buffName, this, applier, applied);
    return applied;
}

void Unit::AddBuffIgnoringTheFactTHatUnitMayBeDead(const std::string& buffName, Unit* applier) {
    m_buffManager->AddBuff(buffName, applier);
}

void Unit::RemoveBuff(const std::string& buffName) {
    m_buffManager->RemoveBuff(buffName);
}

void Unit::RemoveBuffWithTag(int tag) {
    m_buffManager->RemoveBuffsWithTag(tag);
}

void Unit::AddBuffIgnoreTag(int tag, int effectId) {
    if (!m_dead && m_buffManager) m_buffManager->AddIgnoreTag(tag, effectId);
}

void Unit::RemoveBuffIgnoreTag(int tag, int effectId) {
    if (m_buffManager) m_buffManager->RemoveIgnoreTag(tag, effectId);  // the dead may come back
}

}  // namespace Brindlemark
