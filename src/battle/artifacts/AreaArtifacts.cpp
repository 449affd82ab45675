#include "base/Random.h"
#include "battle/BattleRandom.h"
#include "battle/abilities/Amounts.h"
#include "battle/abilities/ForceEffects.h"
#include "battle/abilities/TargetQueries.h"
#include "battle/artifacts/ArtifactTypes.h"
#include "battle/modes/BattleFight.h"
#include "battle/modes/ScreenShake.h"
#include "battle/units/SideDependantUnitValues.h"
#include "battle/units/UnitGroup.h"
#include "content/SoundManager.h"
#include "framework/CameraS.h"

// Artifacts that make more of attacks on an area, and those that strike all over the field.

namespace Brindlemark::Artifacts {

void AreaRange::ChangeSide(SideDependantUnitValues& side) const {
    side.m_aoeRangeMultiplier = 1 + m_primaryValue;
}

void AreaRange::Prepare(BattleFight* battle) {
    ChangeSide(battle ? OwnSide(*battle) : *SideDependantUnitValues::InEditor());
    if (battle) ShowAuras();  // some may have been put onto the field since the opponent came
}

void AreaRange::ApplyEffectsInEditor(SideDependantUnitValues& side) {
    ChangeSide(side);
    ShowAuras();
}

void AreaRange::RemoveEffectsInEditor(SideDependantUnitValues& side) {
    side.m_aoeRangeMultiplier = 1;
    ShowAuras();
}

void AreaRange::ShowAuras() const {
    ForEachUnit([this](Unit* unit) {
        if (IsOwn(unit)) unit->RecalculateAuraSize();
    });
}

namespace {

class AoEArtifactMainEffect final : public AreaRange {
  public:
    TYPE_NAME(AoEArtifactMainEffect)
    void RemoveEffectsInEditor(SideDependantUnitValues& side) override {
        side.m_aoeFlatDamageBonus = 0;
        AreaRange::RemoveEffectsInEditor(side);
    }
    void TakeEffectOnUnits(Unit* /*unit*/, BattleFight* battle) override { ShowActive(battle); }

  private:
    void ChangeSide(SideDependantUnitValues& side) const override {
        side.m_aoeFlatDamageBonus = m_secondaryValue;
        AreaRange::ChangeSide(side);
    }
};

/// Gives a buff to units that hit many at once.
class AoEArtifactTargetAmountBuff final : public ArtifactEffect {
  public:
    TYPE_NAME(AoEArtifactTargetAmountBuff)
    void ReadValues(Values& values) override {
        values.Read("buffName", m_buffName);
        values.ReadLeniently("tresholdForBuff", m_tresholdForBuff);
    }
    void TakeEffectOnUnits(Unit* /*unit*/, BattleFight* battle) override {
        if (!battle) return;
        SideDependantUnitValues& side = OwnSide(*battle);
        side.m_aoeTargetTresholdAchievedCallback = {this, [this](Unit* attacker) {
                                                        if (attacker) Give(attacker, m_buffName);
                                                    }};
        side.m_aoeTargetAmountToProcArtifactEffect = m_tresholdForBuff;
    }

  private:
    std::string m_buffName;
    int m_tresholdForBuff = 5;
};

/// The ground shakes under the others when one blow kills many of them.
class AoEArtifactEarthQuakeEffect final : public ArtifactEffect {
  public:
    TYPE_NAME(AoEArtifactEarthQuakeEffect)
    void ReadValues(Values& values) override {
        values.Read("buffName", m_buffName);
        values.ReadLeniently("tresholdForBuff", m_tresholdForBuff);
        values.ReadLeniently("screenShake", m_screenShake);
    }
    void TakeEffectOnUnits(Unit* /*unit*/, BattleFight* battle) override {
        constexpr float kCooldown = 0.33f;
        m_cooldownTimer -= Main::m_gameDeltaTime;
        if (!std::exchange(m_quakes, false) || m_cooldownTimer > 0) return;
        m_cooldownTimer = kCooldown;
        ForEachUnit([this](Unit* unit) {
            if (!IsOwn(unit) && !unit->m_dead) Give(unit, m_buffName);
        });
        GameplayCameraScreenShakeState::Intensity() += m_screenShake;
        Pulse(battle);
    }

  private:
    void Prepare(BattleFight* battle) override {
        if (battle) AtBattleStart({this, &AoEArtifactEarthQuakeEffect::Listen});
    }
    void Listen(BattleFight* battle) {
        SideDependantUnitValues& side = OwnSide(*battle);
        side.m_aoeSingleMultikillCallback = {this, [this] { m_quakes = true; }};
        side.m_aoeSingleKillProcTreshold = m_tresholdForBuff;
    }
    std::string m_buffName;
    int m_tresholdForBuff = 5;
    float m_screenShake = 0, m_cooldownTimer = 0;
    bool m_quakes = false;
};

/// The ground shakes again and again, and hurts all of the other side.
class EarthquakeEffect final : public ArtifactEffect {
  public:
    TYPE_NAME(EarthquakeEffect)
    void ReadValues(Values& values) override {
        values.Read("buffName", m_buffName);
        values.Read("knockBackForce", m_knockBackForce);
        values.Read("screenShake", m_screenShake);
        values.Read("quakeInterval", m_quakeInterval);
    }
    void TakeEffectOnUnits(Unit* /*unit*/, BattleFight* /*battle*/) override {
        if (!m_interval.Passes(m_quakeInterval)) return;
        Random chance(NextSeed(Main::m_gameTicks));
        ForEachUnit([&](Unit* unit) {
            if (IsOwn(unit) || unit->m_dead || unit->m_data->trap || !unit->m_parent ||
                unit->m_parent->m_data->ignoreLevelSaving)
                return;
            HitByAttacker(unit, Truncated(unit->m_uli.maxHealth * m_primaryValue), nullptr,
                          DamageType::Undefined);
            if (m_secondaryValue >= chance.Value()) Give(unit, m_buffName);
            if (m_secondaryValue >= chance.Value())
                Knockback::ApplyKnockBackForceToUnit(unit, m_knockBackForce, Vector2(0, 1));
        });
        GameplayCameraScreenShakeState::Intensity() += m_screenShake;
        if (CameraS::m_mainCamera) SoundManager::PlayUISound("/ModifierEarthquake");
    }

  private:
    std::string m_buffName;
    float m_knockBackForce = 0, m_screenShake = 2.5f, m_quakeInterval = 5;
    Interval m_interval;
};

class PulseAbilitySpeedBoostInIntervals final : public ArtifactEffect {
  public:
    TYPE_NAME(PulseAbilitySpeedBoostInIntervals)
    void ReadValues(Values& values) override {
        values.Read("buffName", m_buffName);
        values.ReadLeniently("intervalDuration", m_intervalDuration);
    }
    void TakeEffectOnUnits(Unit* /*unit*/, BattleFight* /*battle*/) override {
        if (!m_interval.Passes(m_intervalDuration)) return;
        ForEachUnit([this](Unit* unit) {
            if (IsOwn(unit)) Give(unit, m_buffName);
        });
    }

  private:
    std::string m_buffName;
    float m_intervalDuration = 0;
    Interval m_interval;
};

// --- Winter comes once, after some time

class DelayWinConditionArtifactMainEffect final : public ArtifactEffect {
  public:
    TYPE_NAME(DelayWinConditionArtifactMainEffect)
    void ReadValues(Values& values) override {
        values.Read("activationTime", m_activationTime);
        values.Read("buffToAdd", m_buffToAdd);
    }
    void TakeEffectOnUnits(Unit* /*unit*/, BattleFight* battle) override {
        if (m_activated || !m_interval.Passes(m_activationTime)) return;
        m_activated = true;
        if (battle) battle->ShowBlizzard(m_enemyArtifactEffect, m_enemiesArtifactEffects.size() >= 2);
        ForEachUnit([&](Unit* unit) {
            if (unit->m_dead) return;
            const bool isSpared = CameWithArmy(unit) || unit->m_data->trap;
            if (!isSpared) Give(unit, m_buffToAdd);
            TakeEffects(isSpared ? m_alliesArtifactEffects : m_enemiesArtifactEffects, unit, battle);
        });
        Pulse(battle);
        ShowActive(battle);
    }

    ArtifactEffects m_alliesArtifactEffects, m_enemiesArtifactEffects;

  private:
    void Unlink() override {
        m_alliesArtifactEffects.clear();
        m_enemiesArtifactEffects.clear();
    }
    float m_activationTime = 30;
    std::string m_buffToAdd;
    Interval m_interval;
    bool m_activated = false;
};

/// When winter comes, the own units get more health.
class DelayWinConditionArtifactHealthEffect final : public ArtifactEffect {
  public:
    TYPE_NAME(DelayWinConditionArtifactHealthEffect)
    void TakeEffectOnUnits(Unit* unit, BattleFight* /*battle*/) override {
        if (unit) unit->AddMaxHealthMultiplierAndRetainHealthPercentage(m_primaryValue, m_effectID);
    }

  private:
    void Prepare(BattleFight* /*battle*/) override {
        ForEachMain<DelayWinConditionArtifactMainEffect>(
            *this, [this](auto& winter) { winter.m_alliesArtifactEffects.emplace_back(this); });
    }
};

class DelayWinConditionArtifactAddBuffToEnemiess final : public AddBuffToUnit {
  public:
    TYPE_NAME(DelayWinConditionArtifactAddBuffToEnemiess)

  private:
    void Prepare(BattleFight* /*battle*/) override {
        ForEachMain<DelayWinConditionArtifactMainEffect>(
            *this, [this](auto& winter) { winter.m_enemiesArtifactEffects.emplace_back(this); });
    }
};

}  // namespace

ArtifactMakers AreaArtifacts() {
    static constexpr Maker<ArtifactEffect> kRows[] = {
        Row<AoEArtifactMainEffect>(),
        Row<AoEArtifactTargetAmountBuff>(),
        Row<AoEArtifactEarthQuakeEffect>(),
        Row<EarthquakeEffect>(),
        Row<PulseAbilitySpeedBoostInIntervals>(),
        Row<DelayWinConditionArtifactMainEffect>(),
        Row<DelayWinConditionArtifactHealthEffect>(),
        Row<DelayWinConditionArtifactAddBuffToEnemiess>(),
    };
    return kRows;
}

}  // namespace Brindlemark::Artifacts
