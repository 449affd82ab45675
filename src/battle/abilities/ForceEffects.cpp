#include "battle/abilities/ForceEffects.h"

#include <algorithm>
#include <cmath>

#include "battle/BattleRandom.h"
#include "battle/UnitVector.h"
#include "battle/abilities/Ability.h"
#include "battle/abilities/Amounts.h"
#include "battle/abilities/Buff.h"
#include "battle/abilities/EffectTypes.h"
#include "battle/artifacts/ArtifactEffect.h"
#include "battle/modes/BattleFight.h"
#include "battle/modes/HuntManager.h"
#include "battle/modes/ScreenShake.h"
#include "battle/projectiles/Projectile.h"
#include "battle/units/AnimationManager.h"
#include "battle/units/SideDependantUnitValues.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitGroup.h"
#include "content/SoundManager.h"
#include "framework/CameraS.h"
#include "framework/Main.h"

namespace Brindlemark {

using namespace ChipmunkProWrapper;

namespace {

constexpr float kAirDamp = 0.2f, kPushDamp = 0.1f;
/// Blows that would move a unit by less than this leave it where it is.
constexpr float kLeastKnock = 3, kLeastPush = 1.5f;

Vector2 Capped(Vector2 v, float most) {
    return glm::dot(v, v) > most * most ? UnitVector(v) * most : v;
}

bool CanBeMoved(const Unit* unit) {
    return !unit->m_data->structure && !unit->m_data->trap && unit->m_cmb &&
           ucpBodyGetType(unit->m_cmb->body) == ucpBodyType::DYNAMIC;
}

/// What forces do to the unit, from 0 to 1.
float Intensity(const Unit* unit) {
    return std::max(1 - std::max(unit->m_immunities.m_forceImmunityRate, 0.0f), 0.0f);
}

/// Answers by how much the body's velocity changed.
Vector2 Strike(Unit* unit, Vector2 impulse, float damp, float mostVelocity) {
    const ucpBodyId body = unit->m_cmb->body;
    const Vector2 before = ucpBodyGetVel(body);
    ucpBodySetLinearDamp(unit->m_cmb->body, Vector2(unit->m_dead ? UnitBody::DEAD_VELOCITY_DAMP : damp));
    ucpBodyApplyImpulseAtWorldPoint(body, impulse, ucpBodyGetPos(body));
    const Vector2 after = ucpBodyGetVel(body);
    ucpBodySetVel(body, Capped(after, mostVelocity));
    return after - before;
}

/// Before either side has fallen.
bool BattleGoesOn(const TargetList& targets) {
    const Unit* first = targets.empty() ? nullptr : targets.front().unit.Get();
    const BattleFight* battle = first ? first->m_battleState.Get() : nullptr;
    return !battle || (battle->m_ownUnitCount >= 1 && battle->m_enemyUnitCount >= 1);
}

}  // namespace

float ForceForWeight(const Unit* unit, float halvingWeight) {
    const float mass = std::max(unit->m_data->unitMass, 1.0f);
    return mass * std::min(std::exp2(-mass / halvingWeight), 0.5f);
}

bool Knockback::CheckForForceResistanceArtifactEffects(Unit* unit, float force) {
    const SideDependantUnitValues& side = *unit->m_sideDependantValues;
    if (RollNext(int64_t{13} * Main::m_gameTicks) >= side.m_stunAndForceAvoidanceChance) return true;
    if (side.m_forceAvoidedAndSpeedPenaltyReceivedCallback)
        side.m_forceAvoidedAndSpeedPenaltyReceivedCallback(unit, force);
    return false;
}

void Knockback::ApplyKnockBackForceToUnit(Unit* unit, float force, Vector2 direction) {
    if (!CanBeMoved(unit) || !CheckForForceResistanceArtifactEffects(unit, force)) return;
    const float intensity = Intensity(unit);
    if (intensity <= 0) return;
    unit->m_knockVelocity +=
        Strike(unit, direction * (intensity * force), kAirDamp, Unit::MAX_KNOCK_VELOCITY);
    unit->m_knockVelocity = Capped(unit->m_knockVelocity, Unit::MAX_KNOCK_VELOCITY);
    unit->m_knockVel = 2 * glm::length(unit->m_knockVelocity);
    if (unit->m_battleState) unit->m_knockStartTick = unit->m_battleState->m_ticks;
    if (unit->m_knockVel < kLeastKnock) return;
    unit->m_locomotionState = UnitLocomotionState::Knocked;
    unit->InterruptAbilities(nullptr, false);
    if (!unit->m_dead) unit->m_animation->Play("Fly", true);
    unit->m_inAir = true;
    unit->m_body.UpdateCollisionShapeFilter(false);
}

void Knockback::ReadValues(Values& values) {
    values.Read("force", m_force);
    values.Read("randomDir", m_randomDir);
    values.Read("normalComponent", m_normalComponent);
    values.Read("useVelocity", m_useVelocity);
}

float Knockback::GetForceAmount() const {
    return m_useVelocity && m_projectile ? m_force * m_projectile->GetVelocity() : m_force;
}

Vector2 Knockback::Direction(const UnitApply& target) const {
    if (m_randomDir) return SharedRandom().InsideUnitCircle();
    const Vector2 direction = UnitVector(Vector2(target.to - target.from));
    if (m_normalComponent <= 0) return direction;
    const float side = SharedRandom().Value() < 0.5f ? -m_normalComponent : m_normalComponent;
    return UnitVector(direction + Vector2(-direction.y, direction.x) * side);
}

void Knockback::TellHunt(const Unit* unit) const {
    if (m_applier && !m_applier->m_enemy)
        HuntManager::Report(m_applier, unit, Data::HuntLogicTypes::Knockback);
}

void Knockback::Apply(Vector3 /*from*/, Vector3 /*to*/, TargetList& targets) {
    if (!BattleGoesOn(targets)) return;
    ++knockBackCounter;
    for (size_t i = 0; i < targets.size(); ++i) {
        const Ref<Unit> unit = targets[i].unit;
        if (!unit) continue;
        ApplyKnockBackForceToUnit(unit, GetForceAmount(), Direction(targets[i]));
        TellHunt(unit);
    }
}

void Pushback::ApplyPushBackForceToUnitWithoutCheckingForForceArtifactPrevention(Unit* unit,
                                                                                 Vector2 direction,
                                                                                 float force, Unit* applier) {
    const float intensity = Intensity(unit);
    if (!CanBeMoved(unit) || intensity <= 0) return;
    const Vector2 before = ucpBodyGetVel(unit->m_cmb->body);
    Strike(unit, direction * (intensity * force), kPushDamp, Unit::MAX_PUSH_VELOCITY);
    unit->m_pushVelocity += ucpBodyGetVel(unit->m_cmb->body) - before;
    unit->m_pushVel = 2 * glm::length(unit->m_pushVelocity);
    if (unit->m_pushVel < kLeastPush) {
        ucpBodySetVel(unit->m_cmb->body, before);
        return;
    }
    unit->m_pushed = true;
    if (unit->m_enemy) HuntManager::Report(applier, unit, Data::HuntLogicTypes::Pushback);
}

void Pushback::ApplyPushBackForceToUnit(Unit* unit, Vector2 direction, float force, Unit* applier) {
    if (Knockback::CheckForForceResistanceArtifactEffects(unit, force))
        ApplyPushBackForceToUnitWithoutCheckingForForceArtifactPrevention(unit, direction, force, applier);
}

void Pushback::Apply(Vector3 /*from*/, Vector3 /*to*/, TargetList& targets) {
    if (!BattleGoesOn(targets)) return;
    for (size_t i = 0; i < targets.size(); ++i)
        if (const Ref<Unit> unit = targets[i].unit)
            ApplyPushBackForceToUnit(unit, UnitVector(Vector2(targets[i].to - targets[i].from)), m_force,
                                     m_applier);
}

namespace {

/// Throws units, each time more weakly.
class ShockWaveBurstKnockback final : public Knockback {
  public:
    EFFECT(ShockWaveBurstKnockback)

  private:
    float GetForceAmount() const override {
        return Knockback::GetForceAmount() / static_cast<float>(std::max(knockBackCounter, 1));
    }
};

/// Draws units in, the farther the stronger, and all weights alike.
class WindWeaverNormalizedKnockback : public Knockback {
  public:
    EFFECT(WindWeaverNormalizedKnockback)
    void ReadValues(Values& values) override {
        values.Read("force", m_force);
        values.Read("normalComponent", m_normalComponent);
        values.Read("normalizedForceHalvingPerThisManyUnitsOfWeight", m_halvingWeight);
    }
    void Apply(Vector3, Vector3, TargetList& targets) override {
        if (!BattleGoesOn(targets)) return;
        for (size_t i = 0; i < targets.size(); ++i) {
            const Ref<Unit> unit = targets[i].unit;
            if (!unit) continue;
            const float distance = std::max(glm::distance(targets[i].from, targets[i].to), 0.1f);
            Draw(unit, m_force * distance * ForceForWeight(unit, m_halvingWeight), -Direction(targets[i]));
            TellHunt(unit);
        }
    }

  protected:
    virtual void Draw(Unit* unit, float force, Vector2 direction) {
        ApplyKnockBackForceToUnit(unit, force, direction);
    }

  private:
    float m_halvingWeight = 100;
};

/// Draws units in as well, but along the ground.
class WormholePull final : public WindWeaverNormalizedKnockback {
  public:
    EFFECT(WormholePull)
    WormholePull() { m_force = 200; }
    void ReadValues(Values& values) override {
        WindWeaverNormalizedKnockback::ReadValues(values);
        m_normalComponent = 0;  // straight to the middle
    }

  private:
    void Draw(Unit* unit, float force, Vector2 direction) override {
        Pushback::ApplyPushBackForceToUnit(unit, direction, force, nullptr);
    }
};

class ApplyBuffAndKnockback final : public Effect {
  public:
    EFFECT(ApplyBuffAndKnockback)
    void ReadValues(Values& values) override {
        values.Read("procChance", m_procChance);
        values.Read("knockbackForce", m_knockbackForce);
        values.Read("buffName", m_buffName);
        values.Read("normalizeWithAbilitySpeed", m_normalizeWithAbilitySpeed);
    }
    void Initialize(Unit* applier, Unit* target, Buff* applyingBuff, Ability* applyingAbility) override {
        Effect::Initialize(applier, target, applyingBuff, applyingAbility);
        if (m_normalizeWithAbilitySpeed && applyingAbility && applyingAbility->m_onCollisionTypes.empty())
            m_procChance *= applyingAbility->m_baseAbilitySpeed + applyingAbility->m_baseCooldown;
    }
    void Apply(Vector3, Vector3, TargetList& targets) override {
        SeedNext();
        std::vector<bool> hit(targets.size());
        for (size_t i = targets.size(); i-- > 0;)
            hit[i] = m_procChance >= SharedRandom().NextDouble();
        for (size_t i = hit.size(); i-- > 0;) {
            if (!hit[i] || i >= targets.size() || !targets[i].unit) continue;
            const Ref<Unit> unit = targets[i].unit;
            Knockback::ApplyKnockBackForceToUnit(unit, m_knockbackForce,
                                                 UnitVector(targets[i].to - targets[i].from));
            unit->AddBuff(m_buffName, m_applier);
        }
    }

  private:
    float m_procChance = 0, m_knockbackForce = 0;
    std::string m_buffName;
    bool m_normalizeWithAbilitySpeed = false;
};

class EarthquakeEffect final : public Effect {
  public:
    EFFECT(EarthquakeEffect)
    void ReadValues(Values& values) override {
        values.Read("knockBackForce", m_knockBackForce);
        values.Read("knockBackChance", m_knockBackChance);
        values.Read("buffChance", m_buffChance);
        values.Read("buffName", m_buffName);
        values.Read("screenShake", m_screenShake);
    }
    void Apply(Vector3 from, Vector3 to, TargetList& targets) override {
        Effect::Apply(from, to, targets);
        GameplayCameraScreenShakeState::Intensity() += m_screenShake;
        if (CameraS::m_mainCamera) SoundManager::PlayUISound("/ModifierEarthquake");
    }
    void ApplyTo(Unit* unit) override {
        if (!unit->m_parent || unit->m_parent->m_data->ignoreLevelSaving) return;
        SeedNext();
        const bool buff = m_buffChance >= SharedRandom().NextDouble();
        const bool knock = m_knockBackChance >= SharedRandom().NextDouble();
        HitWithoutAttacker(unit, 0, nullptr, DamageType::Undefined);
        if (buff) unit->AddBuff(m_buffName, m_applier);
        if (knock) Knockback::ApplyKnockBackForceToUnit(unit, m_knockBackForce, {0, 1});
    }

  private:
    float m_knockBackForce = 0, m_knockBackChance = 0, m_buffChance = 0, m_screenShake = 2.5f;
    std::string m_buffName;
};

/// Pushes the unit back towards its own side a little in each tick of an artifact's buff.
class PushTowardsOwnSideArtifactPrim final : public Effect {
  public:
    EFFECT(PushTowardsOwnSideArtifactPrim)
    void Apply(Vector3, Vector3, TargetList&) override {
        if (!m_target || m_target->m_dead || m_target->m_teamSwitched || !m_applyingBuff ||
            !m_applyingBuff->m_applyingArtifact)
            return;
        Pushback::ApplyPushBackForceToUnit(
            m_target, {m_target->m_enemy ? 1 : -1, 0},
            m_applyingBuff->m_applyingArtifact->m_primaryValue * m_applyingBuff->m_tickInterval, nullptr);
    }
};

}  // namespace

EffectMakers ForceEffects() {
    static constexpr Maker<Effect> kEffects[] = {
        MakerOf<Effect, ApplyBuffAndKnockback>(),
        MakerOf<Effect, EarthquakeEffect>(),
        MakerOf<Effect, Knockback>(),
        MakerOf<Effect, PushTowardsOwnSideArtifactPrim>(),
        MakerOf<Effect, Pushback>(),
        MakerOf<Effect, ShockWaveBurstKnockback>(),
        MakerOf<Effect, WindWeaverNormalizedKnockback>(),
        MakerOf<Effect, WormholePull>(),
    };
    return kEffects;
}

}  // namespace Brindlemark
