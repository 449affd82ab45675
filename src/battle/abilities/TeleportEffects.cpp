/*
 * Holds the effects that put units in other places or change how their bodies move, and offers
 * them in one table of makers. Effects with settings take them in ReadValues; the work is then
 * done in Apply for a whole target list, or in ApplyTo for one unit. Places are measured from the
 * middle of the battlefield, so negating x gives the same place in the other half. Two effects
 * finish on a timer, and what they need by then is kept in the callback or in their members.
 */
#include <algorithm>

#include "base/Random.h"
#include "battle/UnitVector.h"
#include "battle/abilities/Ability.h"
#include "battle/abilities/AreaEffects.h"
#include "battle/abilities/BuffManager.h"
#include "battle/abilities/EffectTypes.h"
#include "battle/abilities/SpawnEffects.h"
#include "battle/abilities/TargetEffect.h"
#include "battle/modes/BattleFight.h"
#include "battle/units/BrindlemarkUnitSystem.h"
#include "battle/units/HealthBar.h"
#include "battle/units/MovementModule.h"
#include "battle/units/Unit.h"
#include "content/ResourceManager.h"
#include "content/SoundManager.h"
#include "framework/Entity.h"
#include "framework/ParticleEffectManager.h"
#include "framework/PrefabS.h"
#include "framework/TimerS.h"
#include "framework/VisualHelpers.h"
#include "level/LevelManager.h"

namespace Brindlemark {

using namespace ChipmunkProWrapper;

namespace {

// The largest absolute x and y inside the field: an area of 20 by 10 gives (10, 5).
Vector2 HalfField() {
    return Vector2(BattleFight::m_areaWidth, BattleFight::m_areaHeight) / 2.0f;
}

void Show(const std::string& particleEffect, Vector3 place) {
    if (!particleEffect.empty()) ParticleEffectManager::PlayEffectAtPosition(particleEffect, place);
}

// --- To other places

/// Moves the applier to where the attack goes, or behind the farthest target.
class MoveToTargetPos final : public Effect {
  public:
    EFFECT(MoveToTargetPos)
    void ReadValues(Values& values) override {
        values.Read("useAbilityRange", m_useAbilityRange);
        values.Read("useTargetEffectRange", m_useTargetEffectRange);
        values.Read("moveBehindFarthest", m_moveBehindFarthest);
        values.Read("particleEffect", m_particleEffect);
        values.Read("lineTrail", m_lineTrail);
    }
    void Initialize(Unit* applier, Unit* target, Buff* applyingBuff, Ability* applyingAbility) override {
        Effect::Initialize(applier, target, applyingBuff, applyingAbility);
        // A second Initialize finds m_trail set and doesn't add another trail.
        if (applier && !m_lineTrail.empty() && !m_trail)
            m_trail = PrefabS::AddComponent(applier->m_TC, Vector3(0),
                                            ResourceManager::GetObjectTemplate(m_lineTrail), "lineEffect");
    }
    void Apply(Vector3 from, Vector3 to, TargetList& targets) override {
        if (!Present(m_applier)) return;
        Vector3 place = Destination(from, to, targets);
        Show(m_particleEffect, from);
        Show(m_particleEffect, place);
        const float half = m_applier->m_data->colliderSizeWidth / 2;
        // The y axis goes first. Each correction also shifts the other axis a little, so a shift
        // in x made here is still checked by the next line.
        KeepInside(place, 1, half);
        KeepInside(place, 0, half);
        ucpBodySetPos(m_applier->m_cmb->body, place);
        // Drawn after the place was corrected, so the line ends where the unit really lands.
        LineTrail* line = m_trail ? m_trail->p_object->Find<LineTrail>() : nullptr;
        if (line) line->SetPoints(from, place);
    }
    void Destroy() override {
        if (m_trail) PrefabS::RemoveComponent(m_trail);
        Effect::Destroy();
    }

  private:
    // Tries the choices in order: behind the farthest target, the ability's range, the range of
    // the ability's targeting effect, and at last `to` itself. If moveBehindFarthest is set but no
    // target is present, the later choices still apply.
    Vector3 Destination(Vector3 from, Vector3 to, const TargetList& targets) const {
        if (m_moveBehindFarthest) {
            const Unit* farthest = nullptr;
            // Missing units get -1 too, so `<=` passes over them from the start, while a unit
            // right at `from`, with distance 0, still counts. Of two equally far, the first stays.
            float distance = -1;
            for (const UnitApply& target : targets) {
                const Unit* unit = Present(target.unit);
                const float its = unit ? glm::distance(unit->m_TC->transform->Position(), from) : -1;
                if (its <= distance) continue;
                farthest = unit;
                distance = its;
            }
            if (farthest) {
                const Vector3 place = farthest->m_TC->transform->Position();
                // The applier's whole width plus half of the target's: widths of 1 and 2 put it 1
                // + 1 = 2 beyond the target's middle, seen from `from`.
                return place + UnitVector(place - from) * (m_applier->m_data->colliderSizeWidth +
                                                           farthest->m_data->colliderSizeWidth / 2);
            }
        }
        const TargetEffect* chooser = m_useTargetEffectRange ? ChoosingEffect() : nullptr;
        // The range replaces the true distance and only the direction is kept: from (0, 0) towards
        // (3, 4), a range of 10 ends at (6, 8), beyond the target.
        if (m_useAbilityRange && m_applyingAbility)
            return from + UnitVector(to - from) * m_applyingAbility->m_abilityRange;
        return chooser ? from + UnitVector(to - from) * chooser->m_range : to;
    }
    const TargetEffect* ChoosingEffect() const {
        if (!m_applyingAbility) return nullptr;
        for (const Ref<Effect>& effect : m_applyingAbility->m_effects)
            if (const auto* chooser = dynamic_cast<const TargetEffect*>(effect.Get())) return chooser;
        return nullptr;
    }
    /// Units that come to one place at the border mustn't stand on one spot.
    static void KeepInside(Vector3& place, int axis, float margin) {
        const float most = HalfField()[axis];
        // With most = 10 and margin = 0.5, x = 12 becomes 9.5 and -12 becomes -9.5, but 9.8 stays,
        // as only a middle beyond the border is pulled back.
        if (std::abs(place[axis]) <= most) return;
        place[axis] = place[axis] > 0 ? most - margin : margin - most;
        place[1 - axis] += SharedRandom().Range(-0.01f, 0.01f);
        place.z = 0;
    }

    bool m_useAbilityRange = false, m_useTargetEffectRange = false, m_moveBehindFarthest = false;
    std::string m_particleEffect, m_lineTrail;
    Handle<PrefabC> m_trail;
};

/// Moves the unit to the same place in the other half.
class MirrorPosition final : public OnCarrier<> {
  public:
    EFFECT(MirrorPosition)
    void ReadValues(Values& values) override {
        values.Read("delay", m_delay);
        values.Read("particleEffect", m_particleEffect);
    }
    void ApplyTo(Unit* unit) override {
        if (unit->m_dead) return;
        const Vector2 place = ucpBodyGetPos(unit->m_cmb->body), other(-place.x, place.y);
        Show(m_particleEffect, Vector3(place, 0));
        ucpBodySetPos(unit->m_cmb->body, other);
        // The place is captured by value, so the second particle effect shows where the unit
        // landed even if it has moved on during the delay.
        TimerS::CallLater(unit->m_entity, "appearTimer", m_delay,
                          {this, [this, other] { Show(m_particleEffect, Vector3(other, 0)); }});
    }

  private:
    float m_delay = 0;
    std::string m_particleEffect;
};

/// What throws units back to where their army came from.
struct RearTeleport {
    void ReadValues(Values& values) {
        values.Read("procChance", m_procChance);
        values.Read("particleEffect", m_particleEffect);
    }
    void Try(Unit* unit) const {
        // A chance of 0.25 lets about a quarter through. From 1 up no random number is drawn, so
        // the default lets every unit pass.
        if (m_procChance < 1 && m_procChance < SharedRandom().NextDouble()) return;
        if (unit->m_buffManager->HasIgnoreTag(BuffTag::TELEPORT_TAG_ID)) return;
        Show(m_particleEffect, unit->m_TC->transform->Position());
        // A strip near the edge of the unit's side: with a width of 20 the half is 10, less 1 to
        // 4, so enemies land at x from 6 to 9 and others at -9 to -6. Their y doesn't change.
        const float edge = HalfField().x - SharedRandom().Range(1.0f, BattleFight::m_areaWidth / 5);
        ucpBodySetPos(unit->m_cmb->body, {unit->m_enemy ? edge : -edge, ucpBodyGetPos(unit->m_cmb->body).y});
    }

  private:
    float m_procChance = 10000;
    std::string m_particleEffect;
};

class TeleportInAreaOfEffect final : public AreaOfEffect {
  public:
    EFFECT(TeleportInAreaOfEffect)
    void ReadValues(Values& values) override {
        AreaOfEffect::ReadValues(values);
        m_teleport.ReadValues(values);
    }
    void ApplyAround(Unit*, TargetList& unitsInAOE) override {
        // Each unit gets its own roll of the chance, so some may be thrown back while others stay.
        for (const UnitApply& found : unitsInAOE)
            if (Unit* unit = Present(found.unit)) m_teleport.Try(unit);
    }

  private:
    RearTeleport m_teleport;
};

class MoveUnitInTheBattleField final : public Effect {
  public:
    EFFECT(MoveUnitInTheBattleField)
    void ReadValues(Values& values) override {
        m_teleport.ReadValues(values);
        values.Read("targetSingleUnit", m_targetSingleUnit);
    }
    void Apply(Vector3, Vector3, TargetList& targets) override {
        // For a single unit only the first entry is looked at; if that is a projectile, nothing
        // moves. The min keeps an empty list from being indexed.
        const size_t count = m_targetSingleUnit ? std::min<size_t>(targets.size(), 1) : targets.size();
        for (size_t i = 0; i < count; ++i)
            if (Unit* unit = Present(targets[i].unit)) m_teleport.Try(unit);
    }

  private:
    RearTeleport m_teleport;
    bool m_targetSingleUnit = false;
};

/// Moves a unit that never walks to a free place in the other half, after a while. All others only move a
/// step.
class TeleportUnitOnOtherSide final : public Effect {
  public:
    EFFECT(TeleportUnitOnOtherSide)
    void ReadValues(Values& values) override {
        values.Read("particleEffect", m_particleEffect);
        values.Read("delay", m_delay);
        values.Read("singleAudio", m_singleAudio);
    }
    void Apply(Vector3, Vector3, TargetList&) override {
        // While one teleport is pending, further calls don't start another.
        if (m_timerRunning || !Present(m_applier)) return;
        m_timerRunning = true;
        TimerS::CallLater(m_applier->m_entity, "teleportTimer", m_delay,
                          {this, &TeleportUnitOnOtherSide::SpawnUnitOnOppositeSide});
    }
    bool WorksOn() const override { return m_timerRunning; }

  private:
    void SpawnUnitOnOppositeSide() {
        // Cleared before the early returns, so that a failed attempt leaves the effect ready for
        // the next Apply.
        m_timerRunning = false;
        if (!Present(m_applier) || m_applier->m_dead) return;
        Unit& unit = *m_applier;
        const std::optional<Vector2> place = Destination(unit);
        if (!place) return;
        unit.m_colors.SetVisuals(3, 0, 0.1f, {}, true, this);
        ucpBodySetPos(unit.m_cmb->body, *place);
        // The body knows only x and y; the transform is set as well and keeps its z.
        TransformS::SetGlobalPosition(unit.m_TC, Vector3(*place, unit.m_TC->transform->Position().z));
        Vector3 scale = unit.m_TC->transform->LocalScale();
        scale.x = -scale.x;
        TransformS::SetScale(unit.m_TC, scale);
        if (unit.m_healthBar) unit.m_healthBar->FlipTheHealthBar();
        if (!m_singleAudio.empty()) SoundManager::PlaySingleShot("/" + m_singleAudio, Vector3(*place, 0));
        Show(m_particleEffect, Vector3(*place, 0));
    }
    static std::optional<Vector2> Destination(const Unit& unit) {
        const Vector2 own = ucpBodyGetPos(unit.m_cmb->body);
        if (unit.m_data->movementType != "static") {
            return own + UnitVector(SharedRandom().InsideUnitCircle()) * 0.05f;
        }
        constexpr int kTries = 100;
        constexpr float kFromTheMiddle = 2;
        const float half = unit.m_data->colliderSizeWidth / 2;
        // Half the collider is taken off so that the whole body fits in. A field of 20 by 10 and a
        // width of 1 give (9.5, 4.5): a unit at x = -4 then lands at x from 2 to 9.5 and y from
        // -4.5 to 4.5.
        const Vector2 most = HalfField() - half;
        // The tries are bounded, since a crowded half may have no free place and an open loop
        // would never end. The caller then leaves the unit as it is.
        for (int i = 0; i < kTries; ++i) {
            const float x = SharedRandom().Range(kFromTheMiddle, most.x);
            const Vector2 place(own.x < 0 ? x : -x, SharedRandom().Range(-most.y, most.y));
            if (!IsOnTopOfOtherStaticUnit(unit, place, half)) return place;
        }
        return std::nullopt;
    }
    static bool IsOnTopOfOtherStaticUnit(const Unit& unit, Vector2 place, float half) {
        const auto& units = BrindlemarkUnitSystem::Get().m_singleUnits;
        for (const Unit* other : units)
            if (other != &unit && IsInTheWay(other, place, half)) return true;
        return false;
    }

    std::string m_particleEffect, m_singleAudio;
    float m_delay = 0;
    bool m_timerRunning = false;
};

// --- How bodies move

/// Lets units run about.
class AddRandomMovement final : public Effect {
  public:
    EFFECT(AddRandomMovement)
    void Apply(Vector3 from, Vector3 to, TargetList& targets) override {
        if (!Present(m_applier)) return;
        const Vector2 most = LevelManager::FieldSize(), place = m_applier->m_TC->transform->Position();
        Vector2 aim;
        aim.x = SharedRandom().Range(-most.x, most.x);
        aim.y = SharedRandom().Range(-most.y, most.y);
        // If the aim lies on the unit's side of the middle, x is turned round: at (4, 1) an aim of
        // (5, 2) has a dot product of 22 and becomes (-5, 2), so the direction is (-9, 1). As y is
        // kept, the aim may still be on that side if the unit stands far up or down.
        if (glm::dot(aim, place) > 0) aim.x = -aim.x;
        m_direction = aim - place;
        // The direction has to be set by now, because ApplyTo gives it to the new module. Targets
        // of one call share it.
        Effect::Apply(from, to, targets);
    }
    void ApplyTo(Unit* unit) override { unit->m_movement = New<MovementRandom>(unit, m_direction); }
    void RemoveFrom(Unit* unit) override { unit->m_movement = unit->GetMovementModule(); }

  private:
    Vector2 m_direction{0};
};

class SetVelocityToZero final : public FromLast<> {
  public:
    EFFECT(SetVelocityToZero)
    void ApplyTo(Unit* unit) override { ucpBodySetVel(unit->m_cmb->body, Vector2(0)); }
};

class ChangeUnitMass final : public Effect {
  public:
    EFFECT(ChangeUnitMass)
    void ReadValues(Values& values) override { values.Read("targetMass", m_targetMass); }
    void ApplyTo(Unit* unit) override { SetMass(unit, m_targetMass); }
    // Goes back to the mass in the unit's data, not to the one it had before the effect.
    void RemoveFrom(Unit* unit) override { SetMass(unit, unit->m_data->unitMass); }

  private:
    static void SetMass(const Unit* unit, float mass) {
        // Chipmunk takes a mass only for dynamic bodies; static and kinematic ones are left alone.
        if (ucpBodyGetType(unit->m_cmb->body) == ucpBodyType::DYNAMIC)
            ucpBodySetMass(unit->m_cmb->body, mass);
    }
    float m_targetMass = 9999;
};

class MakeUnitImmovable final : public OnApplier<> {
  public:
    EFFECT(MakeUnitImmovable)
    void ApplyTo(Unit* unit) override { unit->m_body.RecreatePhysicsForEarthWardenStoneMode(true); }
    void RemoveFrom(Unit* unit) override { unit->m_body.RecreatePhysicsForEarthWardenStoneMode(false); }
};

/// Forces do less to the targets, the stronger the applier's abilities are.
class GroundMovement final : public Effect {
  public:
    EFFECT(GroundMovement)
    void ApplyTo(Unit* unit) override {
        // Stored under this effect's ID, by which RemoveFrom finds it again. Without an applier
        // there is no potency to take the rate from.
        if (m_applier)
            unit->m_immunities.AddForceImmunityRate(m_applier->GetAbilityPotencyLinearPercentage(),
                                                    m_effectUniqueID);
    }
    void RemoveFrom(Unit* unit) override { unit->m_immunities.RemoveForceImmunityRate(m_effectUniqueID); }
};

class SetMovingEffect final : public Effect {
  public:
    EFFECT(SetMovingEffect)
    void ApplyTo(Unit* unit) override { unit->SetMoving(false); }
};

}  // namespace

// The classes above sit in an unnamed namespace, so other files can't name them and get them
// through this table. A new effect needs an entry here.
EffectMakers TeleportEffects() {
    static constexpr Maker<Effect> kEffects[] = {
        MakerOf<Effect, AddRandomMovement>(),        MakerOf<Effect, ChangeUnitMass>(),
        MakerOf<Effect, GroundMovement>(),           MakerOf<Effect, MakeUnitImmovable>(),
        MakerOf<Effect, MirrorPosition>(),           MakerOf<Effect, MoveToTargetPos>(),
        MakerOf<Effect, MoveUnitInTheBattleField>(), MakerOf<Effect, SetMovingEffect>(),
        MakerOf<Effect, SetVelocityToZero>(),        MakerOf<Effect, TeleportInAreaOfEffect>(),
        MakerOf<Effect, TeleportUnitOnOtherSide>(),
    };
    return kEffects;
}

}  // namespace Brindlemark
