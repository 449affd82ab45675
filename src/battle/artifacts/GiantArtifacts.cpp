/*
 * Compares the number of living units with a limit in each update and switches the army between
 * awake and asleep when the answer changes. Waking strengthens the side and its units and enters
 * an effect for units that spawn later; sleeping takes these back. The stun and the heal attach
 * themselves to the main effect in Prepare: the stun is only switched on and off, while the heal
 * runs on units as they wake or join. The last unit's effect stands alone and works once.
 */
#include "base/Walk.h"
#include "battle/abilities/Amounts.h"
#include "battle/abilities/TargetQueries.h"
#include "battle/artifacts/ArtifactTypes.h"
#include "battle/modes/BattleFight.h"
#include "battle/units/SideDependantUnitValues.h"

// The giants wake while only few units are left, and sleep again when there are more.

namespace Brindlemark::Artifacts {

namespace {

/// For units that join while the giants are awake.
class GiantArtifactMainSpawnEffect final : public ArtifactEffect {
  public:
    TYPE_NAME(GiantArtifactMainSpawnEffect)
    void TakeEffectOnUnits(Unit* unit, BattleFight* battle) override {
        if (!unit || unit->m_dead) return;
        unit->AddMaxHealthMultiplierAndRetainHealthPercentage(m_secondaryValue, m_effectID);
        TakeEffects(m_onTriggerArtifactEffects, unit, battle);
    }

    // Lives here but is also used by the main effect through OnTrigger, so units present at the
    // waking and units that join later get the same effects.
    ArtifactEffects m_onTriggerArtifactEffects;

  private:
    void Unlink() override { m_onTriggerArtifactEffects.clear(); }
};

class GiantArtifactAddStunEffect final : public ArtifactEffect {
  public:
    TYPE_NAME(GiantArtifactAddStunEffect)
    void ReadValues(Values& values) override { values.Read("buffName", m_buffName); }
    // The callback stays on the unit for good and checks m_enabled at each hit, so waking and
    // sleeping needn't add or remove it.
    void TakeEffectOnUnits(Unit* unit, BattleFight* /*battle*/) override {
        if (unit)
            unit->m_callbacks.AddOnDamageDealtCallback(
                {this, &GiantArtifactAddStunEffect::StunOnHitCallback});
    }

    bool m_enabled = false;

  private:
    // Defined further down, because it needs the full GiantArtifactMainEffect.
    void Prepare(BattleFight* battle) override;
    void StunOnHitCallback(Unit* attacker, Ability* ability, Unit* target) {
        // The roll comes last, so hits made while the giants sleep use none up.
        if (attacker && ability && m_enabled && RollsForHit(*ability, m_primaryValue))
            target->AddBuff(m_buffName, attacker);
    }
    std::string m_buffName;
};

class GiantArtifactMainEffect final : public ArtifactEffect {
  public:
    TYPE_NAME(GiantArtifactMainEffect)
    void ReadValues(Values& values) override {
        values.ReadLeniently("secondaryEffectActivationCooldown", m_secondaryEffectActivationCooldown);
    }
    void TakeEffectOnUnits(Unit* /*unit*/, BattleFight* battle) override {
        if (!battle) return;
        if (m_secondaryEffectActivationTimer > 0) m_secondaryEffectActivationTimer -= Main::m_gameDeltaTime;
        // The limit itself is not few: with a m_primaryValue of 10, 9 living units wake the giants
        // and 10 don't. The next line leaves unless the answer has changed, so Wake and Sleep
        // alternate and never run twice in a row.
        const bool areFew = static_cast<float>(LivingUnits(*battle)) < m_primaryValue;
        if (areFew == m_activated) return;
        m_activated = areFew;
        if (m_stunEffect) m_stunEffect->m_enabled = areFew;
        areFew ? Wake(battle) : Sleep(battle);
        ShowActive(battle, areFew);
    }

    // Hands out the spawn effect's list, so that there is only one to fill and to clear.
    ArtifactEffects& OnTrigger() { return m_spawnEffect->m_onTriggerArtifactEffects; }
    Ref<GiantArtifactAddStunEffect> m_stunEffect;

  private:
    // The spawn effect is created by this class and not read from data, so it gets its values
    // here. Sharing m_effectID matters most: through it Sleep also removes the health of units
    // that joined while the giants were awake.
    void Prepare(BattleFight* /*battle*/) override {
        m_spawnEffect->m_primaryValue = m_primaryValue;
        m_spawnEffect->m_secondaryValue = m_secondaryValue;
        m_spawnEffect->m_enemyArtifactEffect = m_enemyArtifactEffect;
        m_spawnEffect->m_effectID = m_effectID;
    }
    ArtifactEffects& SpawnEffects() const {
        return TeamArtifactEffectListing::Of(m_enemyArtifactEffect).m_onUnitSpawnEffects;
    }
    // The side's attack power and the units' health come with every waking, but the on-trigger
    // effects only once the cooldown is over. The timer starts at 0, so the first waking has them.
    void Wake(BattleFight* battle) {
        OwnSide(*battle).m_attackPowerMultipliers.AddOrReplace(m_secondaryValue, m_effectID);
        // Decided once before the loop, since the next line raises the timer. Asking inside the
        // loop would shut out the units.
        const bool actsOnUnits = m_secondaryEffectActivationTimer <= 0;
        if (actsOnUnits) m_secondaryEffectActivationTimer += m_secondaryEffectActivationCooldown;
        ForEachUnit([&](Unit* unit) {
            if (unit->m_removed || unit->m_dead || !IsOwn(unit)) return;
            unit->AddMaxHealthMultiplierAndRetainHealthPercentage(m_secondaryValue, m_effectID);
            if (actsOnUnits) TakeEffects(OnTrigger(), unit, battle);
        });
        // Entered only while awake, and Sleep erases it again, so repeated wakings don't pile up
        // copies.
        SpawnEffects().emplace_back(m_spawnEffect);
        Pulse(battle);
    }
    void Sleep(BattleFight* battle) {
        OwnSide(*battle).m_attackPowerMultipliers.RemoveIfExists(m_effectID);
        // Unlike Wake, this doesn't skip dead units, so one that died while the giants were awake
        // loses the extra health too.
        ForEachUnit([this](Unit* unit) {
            if (!unit->m_removed && IsOwn(unit))
                unit->RemoveMaxHealthAdjustementAndRetainHealthPercentage(m_effectID);
        });
        std::erase(SpawnEffects(), m_spawnEffect);
    }
    void Unlink() override {
        m_spawnEffect->m_onTriggerArtifactEffects.clear();
        m_stunEffect = nullptr;
    }

    Ref<GiantArtifactMainSpawnEffect> m_spawnEffect = New<GiantArtifactMainSpawnEffect>();
    float m_secondaryEffectActivationTimer = 0, m_secondaryEffectActivationCooldown = 0;
    bool m_activated = false;
};

void GiantArtifactAddStunEffect::Prepare(BattleFight* /*battle*/) {
    ForEachMain<GiantArtifactMainEffect>(*this, [this](auto& main) { main.m_stunEffect = this; });
}

/// The very last unit of the army becomes a champion.
class GiantArtifactLastUnitEffect final : public ArtifactEffect {
  public:
    TYPE_NAME(GiantArtifactLastUnitEffect)
    void TakeEffectOnUnits(Unit* /*unit*/, BattleFight* battle) override {
        // The flag makes this happen once. A count of 0 passes as well, and then FindLast may find
        // nobody.
        if (!battle || m_activated || LivingUnits(*battle) > 1) return;
        m_activated = true;
        if (Unit* last = FindLast()) Strengthen(last);
        Pulse(battle);
    }

  private:
    Unit* FindLast() const {
        const auto& units = BrindlemarkUnitSystem::Get().m_singleUnits;
        // Searches from the end of the list, so among several candidates the latest entry wins.
        // Units that don't count for winning are passed over.
        for (Unit* unit : Backwards(units)) {
            if (IsOwn(unit) && !unit->m_dead && !unit->m_data->doNotCountTowardsWinCondition) return unit;
        }
        return nullptr;
    }
    void Strengthen(Unit* unit) const {
        unit->AddMaxHealthMultiplierAndRetainHealthPercentage(m_primaryValue, m_effectID);
        // Must follow the line above: the heal is as large as the raised maximum, so the unit gets
        // the added health in full.
        unit->Heal(unit->m_uli.maxHealth, nullptr);
        unit->AddOrReplaceMovementSpeedMultiplier(m_primaryValue, m_effectID);
        unit->m_attackPowerMultipliers.AddOrReplace(m_primaryValue, m_effectID);
    }
    bool m_activated = false;
};

}  // namespace

void GiantArtifactHealEffect::TakeEffectOnUnits(Unit* unit, BattleFight* /*battle*/) {
    if (unit) unit->Heal(Rounded(unit->m_uli.maxHealth * m_primaryValue), nullptr);
}

void GiantArtifactHealEffect::Prepare(BattleFight* /*battle*/) {
    // Enters the shared list, so the heal works at a waking and again for each unit that joins.
    ForEachMain<GiantArtifactMainEffect>(*this, [this](auto& main) { main.OnTrigger().emplace_back(this); });
}

ArtifactMakers GiantArtifacts() {
    static constexpr Maker<ArtifactEffect> kRows[] = {
        Row<GiantArtifactMainEffect>(),     Row<GiantArtifactMainSpawnEffect>(),
        Row<GiantArtifactAddStunEffect>(),  Row<GiantArtifactHealEffect>(),
        Row<GiantArtifactLastUnitEffect>(),
    };
    return kRows;
}

}  // namespace Brindlemark::Artifacts
