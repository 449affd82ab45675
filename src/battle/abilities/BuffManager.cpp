#include "battle/abilities/BuffManager.h"

#include "base/Walk.h"
#include "battle/BattleRandom.h"
#include "battle/abilities/Chain.h"
#include "battle/artifacts/ArtifactEffect.h"
#include "battle/modes/BattleFight.h"
#include "battle/modes/HuntDeeds.h"
#include "battle/units/SideDependantUnitValues.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitDatabase.h"
#include "framework/Main.h"

namespace Brindlemark {

void BuffManager::Unlink() {
    for (Buff* buff : m_buffs)
        buff->Destroy();
    m_buffs.Clear();
    for (const Ref<Buff>& buff : m_endedBuffs)
        buff->Destroy();
    m_endedBuffs.clear();
    for (auto* effects : {&m_onFreezeTryApplyEffects, &m_onFreezeRemoveEffects, &m_onBurnTryApplyEffects,
                          &m_onBurnRemoveEffects, &m_onMindControlRemoveEffects, &m_onPlagueTryApplyEffects})
        effects->clear();
    buffAppliedSuccesfullyCallbacks.clear();
    m_unit = nullptr;
}

bool BuffManager::AddBuff(const std::string& buffName, Unit* applier, const Options& options) {
    return AddBuff(buffName, applier, nullptr, options);
}

bool BuffManager::AddBuff(const std::string& buffName, Artifacts::ArtifactEffect* applier,
                          const Options& options) {
    return AddBuff(buffName, nullptr, applier, options);
}

bool BuffManager::AddBuff(const std::string& buffName, Unit* applier, Artifacts::ArtifactEffect* artifact,
                          const Options& options) {
    static Chain s_chain;
    const ChainLink link(s_chain);
    if (link.IsTooLong()) {
        LogOnce(LogLevel::Error, "buff " + buffName + " gives others without end");
        return false;
    }

    const BuffData* data = UnitDatabase::GetBuff(buffName);
    // Fireballs may still land when the battle is over, but must not set those on fire who celebrate.
    if (!data || !m_unit || m_unit->m_battleEnded ||
        !CheckForConditionAvoidanceArtifact(data, applier, options.isReflected))
        return false;
    if (data->tags & m_ignoreTagsField) return false;
    if (!artifact) RegisterBuffSingleTriggers(m_unit, applier, data->tagsList);
    float duration = options.duration.value_or(data->duration);
    const bool canResist = GetResistedDuration(duration, data, applier);
    if (m_unit->m_dead && !data->allowDeadApply) return false;
    if (duration <= 0 && canResist) return true;
    if (applier || artifact) {
        const bool applierIsEnemy = applier ? applier->m_enemy : artifact->m_enemyArtifactEffect;
        if (DuplicateSpecialHandling(data, applierIsEnemy)) return false;
    }

    Buff* current = GetCurrentBuff(data);
    if (!current || (current->m_condition && current->m_tags != data->tags)) {
        if (data->enemyOnly && applier && applier->m_enemy == m_unit->m_enemy) return false;
        if (data->condition) RemoveBuffsWithTag(BuffTag::CONDITION_TAG_ID);
        const Ref<Buff> buff = artifact ? Buff::Create(data, artifact, m_unit, duration)
                                        : Buff::Create(data, applier, m_unit, duration);
        buff->m_customValueSetPerBuffInstance = options.customValue;
        m_buffs.Add(buffName, buff);
        for (const auto tagId : Backwards(data->tagsList))
            m_taggedBuffs[static_cast<size_t>(tagId)].push_back(buffName);
        buff->Apply();
    } else {
        const Ref<Buff> buff = current;
        buff->m_duration = std::max(buff->m_duration, duration);
        const float tickTimer = buff->m_currentTime;
        buff->m_customValueSetPerBuffInstance = options.customValue;
        if (applier && buff->m_applier &&
            (applier->m_uli.level >= buff->m_rank || buff->m_applier->m_enemy != applier->m_enemy))
            buff->SetApplier(applier);
        buff->Apply();
        if (data->keepTickTimerWhenStackingBuffs) buff->m_currentTime = tickTimer;
    }
    CallEach<Walk::FromLast>(buffAppliedSuccesfullyCallbacks, data);
    return true;
}

bool BuffManager::CheckForConditionAvoidanceArtifact(const BuffData* data, Unit* applier, bool reflected) {
    const SideDependantUnitValues& side = *m_unit->m_sideDependantValues;
    const auto avoid = [&](bool reflect) {
        CallEach<Walk::FromLast>(side.m_conditionAvoidedCallbacks, applier, m_unit, data);
        if (reflect && applier && !reflected && applier->m_enemy != m_unit->m_enemy)
            applier->m_buffManager->AddBuff(data->name, m_unit, {.isReflected = true});
        return false;
    };
    if (data->condition && !HasBuff("AntiConditionArtifactCooldown")) {
        if (data->HasTag(BuffTag::MIND_CONTROLLED_TAG_ID) && !reflected && HasBuff("BloodShieldBuff"))
            return avoid(true);
        const float chance = (1 - side.m_conditionAvoidanceChance) * (1 - m_unit->m_conditionAvoidanceChance);
        if (RollNext(Main::m_gameTicks) <= chance) return true;
        return avoid(RollNext(int64_t{2425} * Main::m_gameTicks) < side.m_conditionAvoidedReflectionChance);
    }
    return !(data->HasTag(BuffTag::STUN_TAG_ID) &&
             RollNext(int64_t{13} * Main::m_gameTicks) < side.m_stunAndForceAvoidanceChance);
}

bool BuffManager::GetResistedDuration(float& duration, const BuffData* data, Unit* applier) {
    const SideDependantUnitValues& side = *m_unit->m_sideDependantValues;
    const Unit& unit = *m_unit;
    float resistance = 0, longer = 0;
    const ArtifactEffects* artifacts = nullptr;
    if (data->HasTag(BuffTag::FROZEN_CONDITION_TAG_ID)) {
        resistance = unit.m_immunities.GetEffectiveFreezeImmunityRate();
        longer = side.m_freezeConditionTickLenghtMultiplier;
        artifacts = &m_onFreezeTryApplyEffects;
    } else if (data->HasTag(BuffTag::STUN_TAG_ID)) {
        resistance = unit.m_immunities.m_stunImmunityRate;
    } else if (data->HasTag(BuffTag::MIND_CONTROLLED_TAG_ID)) {
        resistance = unit.m_immunities.GetEffectiveMCImmunityRate();
        longer = side.m_mindControlLenghtMultiplier;
    } else if (data->HasTag(BuffTag::FEAR_TAG_ID)) {
        resistance = unit.m_immunities.GetEffectiveFearImmunityRate();
        longer = side.m_fearLengthMultiplier;
    } else if (data->HasTag(BuffTag::DEMORALIZED_TAG_ID)) {
        resistance = unit.m_immunities.GetEffectiveDemoralizedImmunityRate();
        longer = side.m_demoralizedLengthMultiplier;
    } else if (data->HasTag(BuffTag::CHARM_TAG_ID)) {
        resistance = unit.m_immunities.GetEffectiveCharmImmunityRate();
        longer = side.m_charmLengthMultiplier;
    } else if (data->HasTag(BuffTag::BURN_TAG_ID)) {
        resistance = unit.m_immunities.GetEffectiveBurnImmunityRate();
        longer = side.m_burnTickLengthMultiplier;
        artifacts = &m_onBurnTryApplyEffects;
    } else if (data->HasTag(BuffTag::PLAGUE_TAG_ID)) {
        artifacts = &m_onPlagueTryApplyEffects;
    } else {
        return false;
    }
    duration *=
        (1 - resistance) * (longer + 1) * ((applier ? applier->m_outgoingBuffDurationMultiplier : 0) + 1);
    if (artifacts == &m_onFreezeTryApplyEffects) SeedNext(Main::m_gameTicks);
    if (artifacts) Artifacts::TakeEffects(*artifacts, m_unit, unit.m_battleState);
    return true;
}

bool BuffManager::DuplicateSpecialHandling(const BuffData* data, bool applierEnemyStatus) {
    if (!data->HasTag(BuffTag::MIND_CONTROLLED_TAG_ID) || !HasBuffWithTag(BuffTag::MIND_CONTROLLED_TAG_ID))
        return false;
    if (applierEnemyStatus != m_unit->m_enemy) RemoveBuffsWithTag(BuffTag::MIND_CONTROLLED_TAG_ID);
    return true;
}

Buff* BuffManager::GetCurrentBuff(const BuffData* data) {
    if (data->condition) return GetBuffWithTag(BuffTag::CONDITION_TAG_ID);
    const Ref<Buff>* buff = m_buffs.Find(data->name);
    return buff ? buff->Get() : nullptr;
}

void BuffManager::Update() {
    for (int i = m_buffs.Count() - 1; i >= 0 && !m_breakUpdate; --i) {
        if (i >= m_buffs.Count()) continue;
        const Ref<Buff> buff = m_buffs.At(i);
        if (buff->m_removed || !buff->Update() || m_breakUpdate) continue;
        RemoveBuff(buff->m_name);
    }
    m_breakUpdate = false;
}

void BuffManager::ForgetTags(const Buff& buff) {
    for (const auto tag : Backwards(buff.m_tagsList)) {
        auto& names = m_taggedBuffs[static_cast<size_t>(tag)];
        const auto name = std::ranges::find(names, buff.m_name);
        if (name != names.end()) names.erase(name);
    }
}

void BuffManager::RemoveBuff(const std::string& buffName, bool applyOnRemoveEffects) {
    const Ref<Buff>* found = m_buffs.Find(buffName);
    if (!found) return;
    const Ref<Buff> buff = *found;
    ForgetTags(*buff);
    if (!buff->m_removed) buff->Remove(applyOnRemoveEffects);
    if (const Ref<Buff>* present = m_buffs.Find(buff->m_name); present && *present == buff)
        m_buffs.RemoveByKey(buff->m_name);
    LetGo(buff);
    if (m_unit) m_unit->m_abilityQueue.AbilityComplete(buff->m_name);
}

void BuffManager::RemoveBuffsWithTag(int tag) {
    const std::vector<std::string> names = m_taggedBuffs[static_cast<size_t>(tag)];
    for (const std::string& name : Backwards(names))
        RemoveBuff(name);
}

void BuffManager::RemoveAllBuffs() {
    for (int i = m_buffs.Count() - 1; i >= 0; --i) {
        if (i >= m_buffs.Count()) continue;
        const Ref<Buff> buff = m_buffs.At(i);
        if (buff->m_removed || buff->doNotRemoveOnUnitDeath ||
            (buff->m_doNotRemoveIfImmortal && m_unit->m_data->immortal))
            continue;
        ForgetTags(*buff);
        buff->Remove(buff->applyOnRemoveEffectsUponDeathRemoval);
        m_buffs.RemoveIfExists(buff->m_name);
        LetGo(buff);
    }
    m_breakUpdate = true;
}

void BuffManager::LetGo(Buff* buff) {
    if (buff->WorksOn()) {
        m_endedBuffs.push_back(buff);
    } else {
        buff->Destroy();
    }
}

Buff* BuffManager::GetBuffWithTag(int tag) {
    for (const std::string& name : m_taggedBuffs[static_cast<size_t>(tag)])
        if (const Ref<Buff>* buff = m_buffs.Find(name)) return *buff;
    return nullptr;
}

Unit* BuffManager::GetApplierOfBuff(int tag) {
    const Buff* buff = GetBuffWithTag(tag);
    return buff ? buff->m_applier.Get() : nullptr;
}

void BuffManager::AddIgnoreTag(int ignoreTag, int effectId) {
    RemoveBuffsWithTag(ignoreTag);
    m_ignoredTags[static_cast<size_t>(ignoreTag)].insert(effectId);
    m_ignoreTagsField |= 1 << ignoreTag;
}

void BuffManager::RemoveIgnoreTag(int ignoreTag, int effectId) {
    auto& ids = m_ignoredTags[static_cast<size_t>(ignoreTag)];
    ids.erase(effectId);
    if (ids.empty()) m_ignoreTagsField &= ~(1 << ignoreTag);
}

}  // namespace Brindlemark
