#include <unordered_set>

#include "battle/abilities/Amounts.h"
#include "battle/abilities/BuffManager.h"
#include "battle/abilities/HealEffects.h"
#include "battle/artifacts/ArtifactTypes.h"
#include "battle/modes/BattleFight.h"
#include "battle/units/SideDependantUnitValues.h"
#include "battle/units/Unit.h"
#include "content/SoundManager.h"

// Artifacts against conditions and forces, and those that make more of a condition when it comes or goes.

namespace Brindlemark::Artifacts {

namespace {

// --- Avoiding

/// Whoever has avoided a condition can't have it again for a while, but doesn't avoid others meanwhile.
class AntiConditionArtifactMainEffect final : public ArtifactEffect {
  public:
    TYPE_NAME(AntiConditionArtifactMainEffect)
    void TakeEffectOnUnits(Unit* /*unit*/, BattleFight* battle) override {
        if (!battle) return;
        OwnSide(*battle).m_conditionAvoidanceChance = m_secondaryValue;
        OwnSide(*battle).m_conditionAvoidedCallbacks.emplace_back(this,
                                                                  &AntiConditionArtifactMainEffect::Protect);
        ShowActive(battle);
    }

  private:
    void Protect(Unit* /*applier*/, Unit* target, const BuffData* avoided) {
        constexpr std::pair<int, const char*> kImmunities[] = {
            {BuffTag::FROZEN_CONDITION_TAG_ID, "FreezeImmunityAntiConditionArtifact"},
            {BuffTag::MIND_CONTROLLED_TAG_ID, "MCImmunityAntiConditionArtifact"},
            {BuffTag::BURN_TAG_ID, "BurnImmunityAntiConditionArtifact"},
            {BuffTag::PLAGUE_TAG_ID, "PlagueImmunityAntiConditionArtifact"},
            {BuffTag::FEAR_TAG_ID, "FearImmunityAntiConditionArtifact"},
        };
        for (const auto& [tag, immunity] : kImmunities) {
            if (!avoided->HasTag(tag)) continue;
            Give(target, immunity);
            break;
        }
        target->m_buffManager->AddBuff("AntiConditionArtifactCooldown", static_cast<Unit*>(nullptr));
    }
};

/// Does something to units that have avoided a condition.
class OnConditionAvoided : public ArtifactEffect {
  public:
    void TakeEffectOnUnits(Unit* /*unit*/, BattleFight* battle) override {
        if (battle)
            OwnSide(*battle).m_conditionAvoidedCallbacks.emplace_back(this, &OnConditionAvoided::Avoided);
    }

  private:
    virtual void React(Unit* unit) = 0;
    void Avoided(Unit* /*applier*/, Unit* target, const BuffData* /*avoided*/) { React(target); }
};

class AntiConditionArtifactHealEffect final : public OnConditionAvoided {
  public:
    TYPE_NAME(AntiConditionArtifactHealEffect)

  private:
    void React(Unit* unit) override {
        unit->Heal(Truncated(unit->m_uli.maxHealth * m_primaryValue), nullptr);
    }
};

class AntiConditionArtifactBuffEffect final : public OnConditionAvoided {
  public:
    TYPE_NAME(AntiConditionArtifactBuffEffect)
    void ReadValues(Values& values) override { values.Read("buffName", m_buffName); }

  private:
    void React(Unit* unit) override { Give(unit, m_buffName); }
    std::string m_buffName;
};

class CCResistanceArtifactMainEffect final : public ArtifactEffect {
  public:
    TYPE_NAME(CCResistanceArtifactMainEffect)
    void TakeEffectOnUnits(Unit* /*unit*/, BattleFight* battle) override {
        if (!battle) return;
        OwnSide(*battle).m_stunAndForceAvoidanceChance = m_primaryValue;
        OwnSide(*battle).m_movementAndAbilitySpeedSlowdownMultiplier = 1 - m_secondaryValue;
        ShowActive(battle);
    }
};

/// Gives units a buff when they withstand a force or are slowed. Of several such effects on a side, only the
/// last one acts.
class CCResistanceArtifactAddBuffBeforeForceApply final : public ArtifactEffect {
  public:
    TYPE_NAME(CCResistanceArtifactAddBuffBeforeForceApply)
    void ReadValues(Values& values) override { values.Read("buffName", m_buffName); }
    void TakeEffectOnUnits(Unit* /*unit*/, BattleFight* battle) override {
        if (battle)
            OwnSide(*battle).m_forceAvoidedAndSpeedPenaltyReceivedCallback = {
                this, &CCResistanceArtifactAddBuffBeforeForceApply::Avoided};
    }

  private:
    void Avoided(Unit* unit, float /*force*/) { Give(unit, m_buffName, m_primaryValue); }
    std::string m_buffName;
};

// --- When a condition comes or goes

/// Has another effect act on the unit each time that a condition comes or goes.
template <BuffManager::ArtifactEffects BuffManager::* Moment, class Inner>
class OnCondition final : public ArtifactEffect {
  public:
    TYPE_NAME(OnCondition)
    void ReadValues(Values& values) override { m_inner->ReadValues(values); }
    void TakeEffectOnUnits(Unit* unit, BattleFight* /*battle*/) override {
        if (unit) (unit->m_buffManager->*Moment).emplace_back(m_inner);
    }

  private:
    void Prepare(BattleFight* battle) override {
        m_inner->InitializeUniqueInstance(m_primaryValue, m_primaryValue, m_enemyArtifactEffect, battle,
                                          m_artifactID);
    }
    Ref<Inner> m_inner = New<Inner>();
};

/// Who is frozen once more may go to pieces. Bosses don't.
class InstaKillFrozenUnits final : public ArtifactEffect {
  public:
    TYPE_NAME(InstaKillFrozenUnits)
    void ReadValues(Values& values) override { values.Read("shatterSoundEvent", m_soundEventName); }
    void TakeEffectOnUnits(Unit* unit, BattleFight* /*battle*/) override {
        if (!unit || unit->m_data->boss || !TryKillUnitWithFreeze(unit, m_primaryValue)) return;
        if (!m_soundEventName.empty()) SoundManager::PlaySingleShot(m_soundEventName, Vector3(0));
    }

  private:
    std::string m_soundEventName;
};

class DamageUnitPercentageArtifactPrim final : public ArtifactEffect {
  public:
    TYPE_NAME(DamageUnitPercentageArtifactPrim)
    void TakeEffectOnUnits(Unit* unit, BattleFight* /*battle*/) override {
        if (!unit) return;
        if (unit->m_data->boss) {
            // Flames touch it many times a second, and each would take its share.
            constexpr double kSecondsBetween = 1;
            const double now = Main::m_gameTimeSinceAppStarted;  // slows down with the battle
            if (now - m_lastAtBoss < kSecondsBetween) return;
            m_lastAtBoss = now;
        }
        HitWithoutAttacker(unit, Rounded(unit->m_uli.maxHealth * SufferedShare(*unit, m_primaryValue)),
                           nullptr, DamageType::Undefined);
    }

  private:
    double m_lastAtBoss = -1;
};

// --- Resisting

template <void (UnitImmunities::*Add)(float)>
class Resistance final : public ArtifactEffect {
  public:
    TYPE_NAME(Resistance)
    void TakeEffectOnUnits(Unit* unit, BattleFight* /*battle*/) override {
        if (unit) (unit->m_immunities.*Add)(m_primaryValue);
    }
};

/// Counts once for each unit, however often it acts.
class BurnResistanceArtifactMainEffect final : public ArtifactEffect {
  public:
    TYPE_NAME(BurnResistanceArtifactMainEffect)
    void TakeEffectOnUnits(Unit* unit, BattleFight* /*battle*/) override {
        if (unit && m_units.insert(unit).second) unit->m_immunities.AddBurnImmunityRate(m_primaryValue);
    }

  private:
    void Unlink() override { m_units.clear(); }
    std::unordered_set<Ref<Unit>> m_units;
};

}  // namespace

float SufferedShare(const Unit& unit, float share) {
    return unit.m_data->dividePercentageDamageByTen ? share * 0.1f : share;
}

ArtifactMakers ConditionArtifacts() {
    using Buffs = BuffManager;
    static constexpr Maker<ArtifactEffect> kRows[] = {
        Row<AntiConditionArtifactMainEffect>(),
        Row<AntiConditionArtifactHealEffect>(),
        Row<AntiConditionArtifactBuffEffect>(),
        Row<CCResistanceArtifactMainEffect>(),
        Row<CCResistanceArtifactAddBuffBeforeForceApply>(),

        Row<OnCondition<&Buffs::m_onBurnTryApplyEffects, DamageUnitPercentageArtifactPrim>>(
            "BurnMasteryInstantDamageEffect"),
        Row<OnCondition<&Buffs::m_onBurnTryApplyEffects, GiantArtifactHealEffect>>(
            "BurnResistanceHealEffect"),
        Row<OnCondition<&Buffs::m_onBurnRemoveEffects, AddBuffToUnit>>(
            "AddBurnResistanceTomeOnBurnRemoveBuff"),
        Row<OnCondition<&Buffs::m_onFreezeTryApplyEffects, InstaKillFrozenUnits>>(
            "FreezeMasteryFreezeReapplyDeath"),
        Row<OnCondition<&Buffs::m_onFreezeTryApplyEffects, GiantArtifactHealEffect>>(
            "FreezeResistanceHealEffect"),
        Row<OnCondition<&Buffs::m_onFreezeRemoveEffects, AddBuffToUnit>>(
            "AddFreezeResistanceSpeedBuffEffect"),
        Row<OnCondition<&Buffs::m_onMindControlRemoveEffects, GiantArtifactHealEffect>>(
            "MindControlResistanceHealEffect"),
        Row<OnCondition<&Buffs::m_onMindControlRemoveEffects, AddBuffToUnit>>(
            "MindControlResistanceOnMCRemoveBuff"),
        Row<OnCondition<&Buffs::m_onPlagueTryApplyEffects, GiantArtifactHealEffect>>("PlagueHealEffect"),
        Row<InstaKillFrozenUnits>(),
        Row<DamageUnitPercentageArtifactPrim>(),

        Row<BurnResistanceArtifactMainEffect>(),
        Row<Resistance<&UnitImmunities::AddFreezeImmunityRate>>("FreezeResistanceArtifactEffect"),
        Row<Resistance<&UnitImmunities::AddMindControlImmunityRate>>(
            "MindControlResistanceArtifactMainEffect"),
        Row<Resistance<&UnitImmunities::AddPlagueImmunityRate>>("PlagueResistanceArtifactMainEffect"),
    };
    return kRows;
}

}  // namespace Brindlemark::Artifacts
