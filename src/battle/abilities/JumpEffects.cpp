/*
 * Moves units by leaps, by a repeating flight cycle and by rolling dashes, which advance through
 * repeated Apply calls and the state kept in the effect between them. A leap gives the body one
 * velocity, and a later Apply on the ground uses the landing ability. Flight goes through climb,
 * cruise, dive, fight and wait; one countdown times its phases, a separate ability does the
 * fighting, and DescendEffect can step in from outside. A dash fixes its direction on the first
 * tick and registers collision handlers, a speed modifier and sounds, which RemoveTasks must undo
 * however the dash ends. JumpEffects hands out the makers for these effects.
 */
#include "battle/abilities/JumpEffects.h"

#include <algorithm>
#include <utility>

#include "base/Random.h"
#include "battle/UnitVector.h"
#include "battle/abilities/AbilityLookup.h"
#include "battle/abilities/BuffManager.h"
#include "battle/abilities/EffectTypes.h"
#include "battle/abilities/TargetingModule.h"
#include "battle/units/AnimationManager.h"
#include "battle/units/MovementModule.h"
#include "battle/units/Unit.h"
#include "content/SoundManager.h"
#include "framework/Easing.h"
#include "framework/Main.h"

namespace Brindlemark {

using namespace ChipmunkProWrapper;

// --- Jumps

void JumpingEffect::StartJump(Unit* unit, Vector2 endPoint, float landingPositionRandomness,
                              float jumpingSpeed, float jumpBaseLenght) {
    // The 0.1 keeps some scatter even at a randomness of 0. Subtracting 0.5 centres the roll: with
    // randomness 0.1 and a roll between 0 and 1, each axis shifts by at most 0.1 either way.
    const float scatter = landingPositionRandomness + 0.1f;
    endPoint.x += scatter * (SharedRandom().Value() - 0.5f);
    endPoint.y += scatter * (SharedRandom().Value() - 0.5f);
    unit->m_animation->PlayOverrideAnimation("Special3", true);
    unit->m_animation->TickAnimation(0);
    // The state and the air flag change before the collision filter is refreshed, so a filter that
    // depends on them already sees the jump.
    unit->m_locomotionState = UnitLocomotionState::Jumping;
    unit->m_inAir = true;
    unit->m_body.UpdateCollisionShapeFilter(false);
    ucpBodySetLinearDamp(unit->m_cmb->body, Vector2(1));
    const Vector2 way = endPoint - Vector2(unit->m_TC->transform->Position());
    // The base time comes on top of distance over speed, so a jump on the spot still takes time.
    // Distance 10, speed 50 and base 0.5 give 0.2 + 0.5 = 0.7, and so a starting velocity of about
    // 14.3.
    const float flightTime = glm::length(way) / jumpingSpeed + jumpBaseLenght;
    // The floor of 0.01 prevents a division by zero when distance and base time are both 0.
    ucpBodySetVel(unit->m_cmb->body, way / std::max(flightTime, 0.01f));
    // Holds the flight time in both components here, not a velocity like the one just given to the
    // body.
    unit->m_knockVelocity = Vector2(flightTime);
}

// Returns the landing point, or nothing when no jump is due. The null test on the target must come
// first, as the last condition reads through it. Both range limits are inclusive.
std::optional<Vector2> JumpAtMovementTarget::CheckIfJumpShouldHappen(const Unit* applier, const Unit* target,
                                                                     float minRange, float maxRange,
                                                                     float maxLenght) {
    if (!target || applier->IsStopped() || target->m_locomotionState == UnitLocomotionState::Jumping)
        return std::nullopt;
    const Vector2 own = applier->m_TC->transform->Position(), place = target->m_TC->transform->Position();
    const float distance = glm::distance(own, place);
    if (distance < minRange || distance > maxRange) return std::nullopt;
    // A far target is approached, not reached: at distance 8 with a maximum of 5, the point lies 5
    // along the line to it. At distance 0 a maximum of 0 or more picks the target's own place, so
    // no zero vector is normalised.
    return maxLenght < distance ? own + UnitVector(place - own) * maxLenght : place;
}

void JumpAtMovementTarget::ReadValues(Values& values) {
    values.Read("minRange", m_jumpMinRange);
    values.Read("maxRange", m_jumpMaxRange);
    values.Read("maxLenght", m_jumpMaxLenght);
    values.Read("landingAbility", m_landingAbility);
}

// Handles landing first and the next leap second, so one call can finish a jump and start another.
// The ground state is read once at the top and used for both decisions.
void JumpAtMovementTarget::Apply(Vector3, Vector3, TargetList&) {
    if (!Present(m_applier)) return;
    const bool isOnGround = m_applier->m_locomotionState == UnitLocomotionState::Normal;
    if (m_jumpActive && isOnGround) {
        // Cleared before the ability runs, so one jump gives one landing even if the ability leads
        // back here or no ability has that name.
        m_jumpActive = false;
        if (const Ref<Ability> ability = LastNamed(m_applier->m_abilities, m_landingAbility))
            ability->UseAbility();
        // Checked again because the landing ability may have cost the unit its existence.
        if (!Present(m_applier)) return;
    }
    const auto place = CheckIfJumpShouldHappen(m_applier, Present(m_applier->m_target), m_jumpMinRange,
                                               m_jumpMaxRange, m_jumpMaxLenght);
    // Each leap is one arc: a new one from the air would stop it there and lift it again and again.
    if (!place || m_applier->m_dead || !isOnGround) return;
    JumpingEffect::StartJump(m_applier, *place, 0.1f, 50, 0.5f);
    // Lets the first Apply that finds the unit back in the Normal state use the landing ability.
    m_jumpActive = true;
}

namespace {

// --- Flight

/// Flies above the battle, dives at its target, fights on the ground and takes off again. One step for each
/// tick.
class FlightEffect final : public Effect {
  public:
    EFFECT(FlightEffect)
    void ReadValues(Values& values) override {
        values.Read("ascendCooldown", ASCEND_COOLDOWN);
        values.Read("ascendLenght", ASCEND_LENGHT);
        values.Read("afterAttackWaitPeriod", m_afterAttackWaitPeriod);
    }
    void Apply(Vector3, Vector3, TargetList&) override {
        if (!Present(m_applier) || m_applier->m_dead) return;
        if (m_applier->m_locomotionState == UnitLocomotionState::Knocked) {
            // Counted once on entering the wait, not on each knocked tick, so m_waitTicks stays at
            // 0 or 1. Wait takes it back before it leaves this state.
            if (m_flightState != FlightState::WaitingAfterAttacking) ++m_waitTicks;
            m_flightState = FlightState::WaitingAfterAttacking;
            return;
        }
        // Freezes the whole cycle: no countdown runs and no phase changes while abilities are
        // prevented.
        if (m_applier->m_preventAbilities > 0) return;
        const bool isAloft = m_flightState == FlightState::InAir || m_flightState == FlightState::Ascending ||
                             m_flightState == FlightState::Descending;
        if (isAloft && !m_applier->m_flying) Land();  // it fell dead and rose again
        switch (m_flightState) {
            case FlightState::InAir:
                return Cruise();
            case FlightState::Ascending:
                if (!Glide(true)) return;
                m_flightState = FlightState::InAir;
                m_applier->m_animation->StopOverrideAnimation();
                return m_applier->PlayRunAnim();
            case FlightState::Descending:
                if (Glide(false)) Land();
                return;
            case FlightState::OnGround:
                return Fight();
            case FlightState::WaitingAfterAttacking:
                return Wait();
        }
    }
    // Called by Cruise and, from outside the tick, by DescendEffect. A dive begins only from the
    // air or from a climb; a unit that is waiting stays in its phase.
    void StartDescending(float descendLenght) {
        m_targetHeight = -FLIGHT_HEIGHT;
        PickAttackAbility();
        // Nothing counts this down on the ground. It matters if a knock comes next, since Wait
        // then starts from the value left here.
        if (m_flightState == FlightState::OnGround) m_stateLifetime = ASCEND_COOLDOWN;
        if (m_flightState == FlightState::Ascending) {
            const float left = LeftShare();
            m_targetHeight *= Easing::easeOutQuad(left, 0, 1, 1);
            Begin(FlightState::Descending, left * descendLenght);
        } else if (m_flightState == FlightState::InAir) {
            Begin(FlightState::Descending, descendLenght);
        }
    }

  private:
    // Heights above the ground are negative: cruising is -5 and standing is 0.
    static constexpr float FLIGHT_HEIGHT = 5;
    enum class FlightState { InAir, Ascending, Descending, OnGround, WaitingAfterAttacking };

    // Sets the remaining and the full time together, as LeftShare divides one by the other.
    void Begin(FlightState state, float lenght) {
        m_flightState = state;
        m_stateLifetime = m_currentStateLenght = lenght;
    }
    float LeftShare() const {
        // Runs from 1 at the start of a phase to 0 at its end; with 0.1 left of 0.5 it is 0.2. A
        // phase of zero length counts as finished instead of dividing by zero.
        return m_currentStateLenght > 0 ? std::clamp(m_stateLifetime / m_currentStateLenght, 0.0f, 1.0f) : 0;
    }
    void ShowFlying() const {
        m_applier->m_animation->PlayOverrideAnimation("Special", true);
        m_applier->m_animation->TickAnimation(0);
    }
    /// True at the end.
    bool Glide(bool rises) {
        m_stateLifetime -= Main::m_gameDeltaTime;
        // The share is how much of the height applies: it grows from 0 to 1 in a climb and shrinks
        // from 1 to 0 in a dive, so both meet the ground at height 0.
        const float share = rises ? 1 - LeftShare() : LeftShare();
        m_applier->SetHeight((rises ? -FLIGHT_HEIGHT : m_targetHeight) * Easing::easeOutQuad(share, 0, 1, 1));
        return m_stateLifetime <= 0;
    }
    // Sets the flying pose anew in each tick, then looks for a reason to dive: a target in range,
    // or too long without one.
    void Cruise() {
        Unit& unit = *m_applier;
        unit.m_locomotionState = UnitLocomotionState::Normal;
        unit.m_animatingAbility = false;
        unit.SetMoving(true);
        unit.m_inAir = false;
        m_applier->SetHeight(-FLIGHT_HEIGHT);
        const Unit* target = Present(unit.m_target);
        // Flyers don't see each other in the air.
        constexpr float kPatience = 2;
        // Counts an unbroken stretch; a single tick with a target starts it again from 0.
        m_timeAlone = target ? 0 : m_timeAlone + Main::m_gameDeltaTime;
        if (m_timeAlone >= kPatience) return StartDescending(ASCEND_LENGHT);
        if (!target || !m_applyingAbility) return;
        const float distance = glm::distance(Vector2(unit.m_TC->transform->Position()),
                                             Vector2(target->m_TC->transform->Position()));
        // Range is measured to the target's edge, not its centre: with range 3 and a collider 2
        // wide, the dive starts at distance 4. Height plays no part, as only two coordinates are
        // compared.
        if (distance > m_applyingAbility->m_abilityRange + target->m_data->colliderSizeWidth / 2) return;
        StartDescending(ASCEND_LENGHT);
        ShowFlying();
    }
    void TakeOff() {
        m_applier->m_locomotionState = UnitLocomotionState::Normal;
        // Apply takes an aloft phase without this flag as a fall and lands the unit, so it must be
        // set along with the climb.
        m_applier->m_flying = true;
        m_applier->m_body.UpdateCollisionShapeFilter(false);
        m_targetHeight = -FLIGHT_HEIGHT;
        Begin(FlightState::Ascending, ASCEND_LENGHT);
        ShowFlying();
    }
    void Land() {
        Begin(FlightState::OnGround, ASCEND_COOLDOWN);
        m_applier->m_locomotionState = UnitLocomotionState::Normal;
        m_applier->m_flying = false;
        m_applier->m_body.UpdateCollisionShapeFilter(false);
        m_applier->m_animation->StopOverrideAnimation();
        // Gives the attack its first update at once. The local copy keeps its value even if Unlink
        // clears the member meanwhile.
        if (const Ref<Ability> attack = m_attackAbility) attack->Update();
    }
    void Fight() {
        const Ref<Ability> attack = m_attackAbility;
        // A fresh effect starts here with no attack picked, so its first tick normally takes off
        // and picks one for the next landing. If the unit is stopped it only picks, and the next
        // tick fights from the ground.
        if (!attack) {
            if (!m_applier->IsStopped()) TakeOff();
            return PickAttackAbility();
        }
        // An attack under way is carried to its end before its cooldown is considered, so the unit
        // doesn't leave in the middle of it.
        if (attack->m_inUse) return attack->Update();
        attack->JustUpdateCooldown();
        // The cooldown counts up: with m_cooldown at 3, a current value of 2.9 still keeps the
        // unit on the ground.
        if (attack->m_currentCooldown < attack->m_cooldown || m_waitTicks > 0) return;
        ++m_waitTicks;
        m_flightState = FlightState::WaitingAfterAttacking;
        m_stateLifetime = m_afterAttackWaitPeriod;
        ShowFlying();
    }
    /// Then it looks for another target.
    void Wait() {
        m_stateLifetime -= Main::m_gameDeltaTime;
        if (m_stateLifetime > 0 || m_waitTicks > 1) return;
        PickAttackAbility();
        --m_waitTicks;
        // Dropped before the update, so the test below sees only what the new search has found.
        m_applier->m_target = nullptr;
        if (const Ref<TargetingModule> targeting = m_applier->m_targeting) targeting->UpdateTarget();
        if (m_attackAbility) {
            // Releases what the last attack may still hold, so it doesn't pin the unit during the
            // next phase.
            m_attackAbility->m_blockMovement = false;
            m_attackAbility->m_animationLeftTimer = 0;
        }
        // Without a target, or while stopped, the unit goes back to the fight phase, and Land
        // updates the attack once more.
        if (m_applier->IsStopped() || !m_applier->m_target) {
            Land();
        } else {
            TakeOff();
        }
    }
    /// The first one that isn't the flight itself.
    void PickAttackAbility() {
        if (m_attackAbility) return;
        for (const Ref<Ability>& ability : m_applier->m_noTriggerAbilities) {
            // Compared by name: picking the ability that carries this effect would make the flight
            // drive itself.
            if (m_applyingAbility && ability->m_name == m_applyingAbility->m_name) continue;
            m_attackAbility = ability;
            return;
        }
    }
    void Unlink() override {
        Effect::Unlink();
        m_attackAbility = nullptr;
    }

    float ASCEND_COOLDOWN = 2, ASCEND_LENGHT = 0.5f, m_afterAttackWaitPeriod = 0;
    FlightState m_flightState = FlightState::OnGround;
    float m_stateLifetime = 0, m_currentStateLenght = 0, m_targetHeight = 0, m_timeAlone = 0;
    // 1 while waiting after an attack or a knock, otherwise 0.
    int m_waitTicks = 0;
    Ref<Ability> m_attackAbility;
};

/// Calls a flyer down.
class DescendEffect final : public OnApplier<> {
  public:
    EFFECT(DescendEffect)
    void ReadValues(Values& values) override { values.Read("descendLenght", m_descendLenght); }
    // Searches every effect of the unit's m_abilities, since the flight state lives inside the
    // effect and not on the unit. A unit without a flight effect is left alone.
    void ApplyTo(Unit* unit) override {
        for (const Ref<Ability>& ability : unit->m_abilities)
            for (const Ref<Effect>& effect : ability->m_effects)
                if (auto* flight = dynamic_cast<FlightEffect*>(effect.Get()))
                    flight->StartDescending(m_descendLenght);
    }

  private:
    float m_descendLenght = 0.5f;
};

// --- Dashes

/// In each tick of a buff the unit rolls on towards where its target was, and hits whom it meets.
class DashRollingUpdate final : public Effect {
  public:
    EFFECT(DashRollingUpdate)
    void ReadValues(Values& values) override {
        values.Read("rollingTickAbilityName", m_rollingTickAbilityName);
        values.Read("particleTickAbilityName", m_particleTickAbilityName);
        values.Read("additionalMovementSpeed", m_additionalMovementSpeed);
        values.Read("rollingDistance", m_rollingDistance);
        values.Read("rollingBuffName", m_rollingBuffName);
        values.Read("loopingAudio", m_loopingAudio);
        values.Read("rollAgainstForcedEnemy", m_rollAgainstForcedEnemy);
    }
    void Initialize(Unit* applier, Unit* target, Buff* applyingBuff, Ability* applyingAbility) override {
        Effect::Initialize(applier, target, applyingBuff, applyingAbility);
        m_rollingAttackList.clear();
        // Death must clean up as well, because the collision handlers point to this object.
        if (applier) applier->m_callbacks.m_onDeathCleanUpAction = {this, &DashRollingUpdate::RemoveTasks};
    }
    void Apply(Vector3, Vector3, TargetList& targets) override {
        if (!Present(m_applier)) return;
        if (m_applier->m_preventAbilities > 0) {
            if (m_applyingBuff)
                m_applier->m_buffManager->RemoveBuff(std::string(m_applyingBuff->m_name), false);
            return;
        }
        const Vector3 place = m_applier->m_TC->transform->Position();
        const Unit* target = Present(m_applier->m_target);
        const Vector3 aim = target ? target->m_TC->transform->Position() : place;
        if (target) m_rollingAttackList.emplace_back(m_applier->m_target.Get(), place, aim);
        // Only the first tick sets the direction, so a target that moves away later isn't
        // followed. With no target the direction is zero and the unit gets no push.
        if (!m_directionSet) StartRolling(place, aim - place);
        Roll(targets);
    }
    void Remove(TargetList&) override { RemoveTasks(); }

  private:
    void StartRolling(Vector2 place, Vector2 direction) {
        m_directionSet = true;
        m_currentInitialPosition = place;
        // Kept at full length, not normalised, so a farther target means a stronger push in Roll.
        m_direction = direction;
        m_applier->AddOrReplaceMovementSpeedMultiplier(m_additionalMovementSpeed, m_effectUniqueID);
        using namespace CollisionType;
        const auto hear = [this](auto method, std::initializer_list<int> types) {
            for (const int type : types)
                ChipmunkProS::AddCollisionHandler(m_applier->m_cmb, {this, method},
                                                  m_applier->m_body.m_ownType, type,
                                                  {ucpCollisionPhase::Begin});
        };
        hear(&DashRollingUpdate::ActivateCollisionRollingAbility, {EnemyUnit, PlayerUnit});
        hear(&DashRollingUpdate::StopRolling, {EnemyStructure, PlayerStructure});
        SoundManager::AddToAlive(m_loopingAudio);
        SoundManager::AddToLoop(m_loopingAudio);
    }
    void Roll(TargetList& targets) {
        const ucpBodyId body = m_applier->m_cmb->body;
        const Vector2 place = ucpBodyGetPos(body);
        // Measured straight from the start, not along the path. Beyond it the pushing ends, but
        // handlers, sounds and speed modifier stay until RemoveTasks.
        if (glm::distance(place, m_currentInitialPosition) >= m_rollingDistance) return;
        const auto [most, multiplier] = m_applier->GetMovementSpeed();
        if (m_applier->m_movement) m_applier->m_movement->m_moveDir = m_direction;
        // The mass cancels out: for a direction of (3, 4) and a multiplier of 1, each tick adds a
        // speed of 5, until the cap below cuts it to the unit's top speed.
        ucpBodyApplyImpulseAtWorldPoint(body, m_direction * (multiplier * ucpBodyGetMass(body)), place);
        const Vector2 velocity = ucpBodyGetVel(body);
        if (glm::length(velocity) > most) ucpBodySetVel(body, UnitVector(velocity) * most);
        if (const Ref<Ability> trail = LastNamed(m_applier->m_noTriggerAbilities, m_particleTickAbilityName))
            trail->UseAbility(&targets);
    }
    void ActivateCollisionRollingAbility(const ucpCollisionPair& pair, ucpCollisionPhase phase) {
        if (!Present(m_applier)) return;
        const ChipmunkBodyC* other = ChipmunkProS::GetBodyByIndex(pair.ucpComponentIndexA);
        // The pair may name the two bodies in either order, so the one that isn't the applier's is
        // taken. The type test below looks at both sides for the same reason.
        if (other == m_applier->m_cmb) other = ChipmunkProS::GetBodyByIndex(pair.ucpComponentIndexB);
        const Unit* met = other ? Unit::From(other->customObject) : nullptr;
        // A unit that can't be pushed ends the roll like a structure does, unless the data allows
        // rolling on.
        if (met && met->m_immunities.m_forceImmunityRate >= 1 && !m_rollAgainstForcedEnemy) {
            StopRolling(pair, phase);
        } else if (pair.typeA == m_applier->m_body.m_enemyType ||
                   pair.typeB == m_applier->m_body.m_enemyType) {
            // Emptied before the ability runs, so the entries are spent once. The list has one
            // entry for each tick with a target: contact after four such ticks passes on four.
            TargetList victims = std::exchange(m_rollingAttackList, {});
            if (const Ref<Ability> hit = LastNamed(m_applier->m_noTriggerAbilities, m_rollingTickAbilityName))
                hit->UseAbility(&victims);
        }
        // Contact with a unit of neither kind above empties the list too, so the gathering starts
        // over.
        m_rollingAttackList.clear();
    }
    void StopRolling(const ucpCollisionPair&, ucpCollisionPhase) {
        if (Present(m_applier)) m_applier->RemoveBuff(std::string(m_rollingBuffName));
        // Does nothing if removing the buff has already led here through Remove.
        RemoveTasks();
    }
    void RemoveTasks() {
        // m_directionSet also tells whether there is something to undo. Swapping it to false makes
        // repeated calls harmless and lets a later Apply start a new roll.
        if (!m_applier || !std::exchange(m_directionSet, false)) return;
        if (m_applier->m_cmb) {
            ChipmunkProS::RemoveCollisionHandler(m_applier->m_cmb,
                                                 {this, &DashRollingUpdate::ActivateCollisionRollingAbility});
            ChipmunkProS::RemoveCollisionHandler(m_applier->m_cmb, {this, &DashRollingUpdate::StopRolling});
        }
        m_applier->m_sounds.m_inAliveLoop = false;
        // Must use the same ID as StartRolling, or the speed bonus would outlast the roll.
        m_applier->m_movementSpeedModifiers.RemoveIfExists(m_effectUniqueID);
        m_rollingAttackList.clear();
        SoundManager::RemoveFromAlive(m_loopingAudio);
        SoundManager::RemoveFromLoop(m_loopingAudio);
    }
    void Unlink() override {
        Effect::Unlink();
        m_rollingAttackList.clear();
    }

    std::string m_rollingTickAbilityName, m_particleTickAbilityName, m_rollingBuffName,
        m_loopingAudio = "FrostDragon";
    float m_additionalMovementSpeed = 0, m_rollingDistance = 0;
    bool m_rollAgainstForcedEnemy = false;
    TargetList m_rollingAttackList;  // in each tick once more, until it hits
    bool m_directionSet = false;
    Vector2 m_direction{0}, m_currentInitialPosition{0};
};

}  // namespace

EffectMakers JumpEffects() {
    // Static, so the table outlives the call. The classes in the unnamed namespace can be reached
    // from other files only through it, so a new effect needs an entry here.
    static constexpr Maker<Effect> kEffects[] = {
        MakerOf<Effect, DashRollingUpdate>(), MakerOf<Effect, DescendEffect>(),
        MakerOf<Effect, FlightEffect>(),      MakerOf<Effect, JumpAtMovementTarget>(),
        MakerOf<Effect, JumpingEffect>(),
    };
    return kEffects;
}

}  // namespace Brindlemark
