/*
 * Drives single units through phases that advance in Apply by a timer and the unit's locomotion
 * state. The tongue attack goes from waiting to either a jump or a shot, then reels its prey in
 * and waits again; the champion runs, winds up, flies and lands in a circle. Both start flights
 * through JumpingEffect and notice the landing when the unit is no longer in the Jumping state.
 * The altar has no phases: damage callbacks lower a rate, and each tick restores some of it, shows
 * it and updates the boss's buff.
 */
#include <algorithm>
#include <utility>

#include "base/Walk.h"
#include "battle/UnitVector.h"
#include "battle/abilities/AbilityLookup.h"
#include "battle/abilities/EffectTypes.h"
#include "battle/abilities/ForceEffects.h"
#include "battle/abilities/JumpEffects.h"
#include "battle/abilities/TargetQueries.h"
#include "battle/abilities/TargetingModule.h"
#include "battle/modes/BattleFight.h"
#include "battle/units/AnimationManager.h"
#include "content/ResourceManager.h"
#include "content/SoundManager.h"
#include "engine/Line.h"
#include "engine/Skeleton.h"
#include "engine/Template.h"
#include "framework/Main.h"

// What single units do over many ticks.

namespace Brindlemark {

using namespace ChipmunkProWrapper;

namespace {

/// Grabs a unit with its tongue, pulls it in and eats it. When nobody is in reach, it jumps.
class TongueConsumeAttack final : public Effect {
  public:
    EFFECT(TongueConsumeAttack)
    void ReadValues(Values& values) override {
        values.Read("jumpMaxLenght", m_jumpMaxLenght);
        values.Read("tongueImpactAbilityName", m_tongueImpactAbilityName);
        values.Read("landingAbilityName", m_landingAbility);
        values.Read("eatAbilityName", m_eatAbilityName);
        values.Read("jumpingSpeed", m_jumpingSpeed);
        values.Read("minJumpLenght", m_minJumpLenght);
        values.Read("landingPositionRandomness", m_landingPositionRandomness);
        values.Read("pullForce", PULL_FORCE_PER_SECOND);
        values.Read("consumeDistance", VORE_DISTANCE);
        values.Read("tonguePullingLenght", TONGUE_PULL_MAX_LENGHT);
        values.Read("tongueCooldown", TONGUE_COOLDOWN);
        values.Read("tongueMaxLenght", TONGUE_MAX_LENGHT);
        values.Read("afterLandingRecoveryLenght", m_afterLandingRecoveryLenght);
        values.Read("eatingMassLimit", m_eatingMassLimit);
        values.Read("jumpAbilitySoundEffect", m_jumpAbilitySoundEffect);
        values.Read("attackSoundEffect", m_attackSoundEffect);
        values.Read("consumeSoundEffect", m_consumeSoundEffect);
        // Defaults to the pull time just read, so this has to come after tonguePullingLenght. With
        // that at 4 and no value of its own, prey that can't be eaten is held for 4 seconds, not
        // 3.
        m_unEdibleUnitPullTimeLenght = TONGUE_PULL_MAX_LENGHT;
        values.Read("unEdibleUnitPullTimeLenght", m_unEdibleUnitPullTimeLenght);
        m_tongueCooldownIfAteTarget = TONGUE_COOLDOWN;
        values.Read("tongueCooldownIfAteTarget", m_tongueCooldownIfAteTarget);
        values.Read("tongueFlightSpeed", TONGUE_FLIGHT_SPEED);
    }
    void Initialize(Unit* applier, Unit* target, Buff* applyingBuff, Ability* applyingAbility) override {
        Effect::Initialize(applier, target, applyingBuff, applyingAbility);
        // The first choice has to wait as long as after a landing.
        m_stateLifeTime = m_afterLandingRecoveryLenght;
        // Apply does nothing for a dead unit, so the tongue has to be hidden from here.
        if (applier) applier->m_callbacks.m_onDeathCleanUpAction = {this, &TongueConsumeAttack::LetGo};
    }
    void Apply(Vector3, Vector3, TargetList& targets) override {
        if (!Present(m_applier) || m_applier->m_dead) return;
        // The phase timer runs faster with the ability speed: at a multiplier of 2, the 0.5
        // seconds before a jump take 0.25.
        m_stateLifeTime -= Main::m_gameDeltaTime * m_applier->GetAbilitySpeedMultiplier(true);
        m_applier->SetMoving(false);
        switch (m_tongueState) {
            case TongueState::OnCooldown:
                return Choose();
            case TongueState::PreparingToJump:
                // When abilities are barred the wind-up is cut short and the jump comes at once.
                if (m_stateLifeTime <= 0 || IsBarred()) Jump();
                return;
            case TongueState::Jumping:
                if (m_applier->m_locomotionState != UnitLocomotionState::Jumping) Land();
                return;
            case TongueState::GrabAnimation:
                return ShootTongue(targets);
            case TongueState::ReelingIn:
                return ReelIn(targets);
        }
    }
    void Destroy() override {
        // HideTongue merely switches the object off, so it is destroyed here.
        if (m_tongue) m_tongue->Destroy();
        Effect::Destroy();
    }

  private:
    enum class TongueState { ReelingIn, OnCooldown, Jumping, GrabAnimation, PreparingToJump };

    bool IsBarred() const { return m_applier->m_preventAbilities > 0; }
    bool CheckIfTargetIsValid(const Unit* unit) const {
        return unit && !unit->m_dead && !unit->m_removed && unit->m_enemy != m_applier->m_enemy &&
               unit->m_cmb;
    }
    /// Those that can't be eaten are only held for a while.
    bool IsEdible(const Unit* unit) const {
        return !unit->m_cmb->m_isKinematic && unit->m_immunities.m_forceImmunityRate < 1 &&
               ucpBodyGetMass(unit->m_cmb->body) <= m_eatingMassLimit;
    }
    static Vector2 BodyPlace(const Unit* unit) { return ucpBodyGetPos(unit->m_cmb->body); }
    void Begin(TongueState state, float lifeTime, const char* animation, bool loops = false) {
        m_tongueState = state;
        m_stateLifeTime = lifeTime;
        m_applier->m_animation->Play(animation, loops);
    }
    void PlaySound(const std::string& sound) const {
        if (!sound.empty()) SoundManager::PlaySingleShot("/" + sound, m_applier->m_TC->transform->Position());
    }
    ToadTargetSingleClosest* Toad() const {
        return dynamic_cast<ToadTargetSingleClosest*>(m_applier->m_targeting.Get());
    }
    void LockTarget(bool locked) const {
        if (ToadTargetSingleClosest* toad = Toad()) toad->m_lockTarget = locked;
    }

    // Waits out the cooldown, then takes one of three ways: idle at the end of the field without a
    // target, jump when the target is invalid or out of reach, or shoot the tongue.
    void Choose() {
        if (IsBarred() || m_stateLifeTime > 0) return;
        Unit* target = m_applier->m_target;
        const float reach = m_applyingAbility ? m_applyingAbility->m_abilityRange : 0;
        if (!CheckIfTargetIsValid(target) && IsAtFieldEnd()) return WaitForSomebody();
        // The validity test has to come first, because the distance needs the target's body.
        if (!CheckIfTargetIsValid(target) || glm::distance(BodyPlace(target), BodyPlace(m_applier)) > reach) {
            constexpr float kJumpAnticipation = 0.5f;
            return Begin(TongueState::PreparingToJump, kJumpAnticipation, "Special4");
        }
        m_currentTarget = target;
        m_currentTargetHeight = target->m_looks.GetSpriteHalfHeight();
        // Zero tells ShootTongue that this is its first tick, in which it plays the sound.
        m_currentFlightTime = 0;
        Begin(TongueState::GrabAnimation, TONGUE_PULL_MAX_LENGHT, "Attack");
        LockTarget(true);
    }

    bool IsAtFieldEnd() const {
        // Mirrored for the enemy side, so one test serves both directions. On a field 60 wide, an
        // enemy at x = -29 with a collider of 2 gives 29 + 2 = 31, past the edge at 30.
        const float ahead = BodyPlace(m_applier).x * (m_applier->m_enemy ? -1.0f : 1.0f);
        return ahead + m_applier->m_data->colliderSizeWidth > BattleFight::m_areaWidth / 2;
    }
    /// Flyers only come down to those who stay on the ground.
    void WaitForSomebody() const {
        // Started once, or the loop would begin anew on every tick.
        if (m_applier->m_animation->m_currentAnimation != "Idle") m_applier->m_animation->Play("Idle", true);
    }

    void Jump() {
        constexpr float kAnyDistance = 99999;
        const float reach = m_applyingAbility ? m_applyingAbility->m_abilityRange : 0;
        const Vector2 ahead(m_applier->m_enemy ? -m_jumpMaxLenght : m_jumpMaxLenght, 0);
        // The ability's reach is the minimum: a nearer target is for the tongue. When no place
        // comes back, the jump goes straight ahead, with the default length from x = 10 to 15, or
        // to 5 on the enemy side.
        const Vector2 place =
            JumpAtMovementTarget::CheckIfJumpShouldHappen(m_applier, Present(m_applier->m_target), reach,
                                                          kAnyDistance, m_jumpMaxLenght)
                .value_or(BodyPlace(m_applier) + ahead);
        JumpingEffect::StartJump(m_applier, place, m_landingPositionRandomness, m_jumpingSpeed,
                                 m_minJumpLenght);
        PlaySound(m_jumpAbilitySoundEffect);
        // Begin isn't used, as a flight has no time limit here: Apply waits for the locomotion
        // state to change.
        m_tongueState = TongueState::Jumping;
    }
    void Land() {
        Begin(TongueState::OnCooldown, m_afterLandingRecoveryLenght, "Special2");
        if (const Ref<Ability> ability = LastNamed(m_applier->m_abilities, m_landingAbility))
            ability->UseAbility();
    }

    void ShootTongue(TargetList& targets) {
        // Checked on each tick, since the prey can die or vanish while the tongue is out.
        if (IsBarred() || !CheckIfTargetIsValid(m_currentTarget)) return ReleaseTongueAndResetState();
        if (m_currentFlightTime <= 0) PlaySound(m_attackSoundEffect);
        m_currentFlightTime += Main::m_gameDeltaTime;
        const Vector2 own = BodyPlace(m_applier), prey = BodyPlace(m_currentTarget);
        // Both ends are read anew each tick, so the tongue follows moving prey. At a speed of 40,
        // after 0.1 seconds it has gone 4; with the prey 8 away its tip is halfway.
        const float distance = glm::distance(own, prey), way = m_currentFlightTime * TONGUE_FLIGHT_SPEED;
        const float share = distance > 0 ? std::min(way / distance, 1.0f) : 1;
        const Vector2 mouth = Mouth(), end = prey + Vector2(0, m_currentTargetHeight);
        SetTonguePositions(mouth, mouth + (end - mouth) * share);
        if (way < distance) return;

        const Ref<Unit> unit = m_currentTarget;
        const bool isHeld =
            Knockback::CheckForForceResistanceArtifactEffects(unit, PULL_FORCE_PER_SECOND) && IsEdible(unit);
        // The outcome sets just how long the prey is held; ReelIn asks IsEdible again before
        // eating.
        Begin(TongueState::ReelingIn, isHeld ? TONGUE_PULL_MAX_LENGHT : m_unEdibleUnitPullTimeLenght,
              "Attack2", true);
        targets.assign(1, {unit.Get(), Vector3(own, 0), Vector3(prey, 0)});
        UseAll(m_tongueImpactAbilityName, [&targets](Ability* ability) { ability->UseAbility(&targets); });
    }
    void ReelIn(TargetList& targets) {
        const Ref<Unit> unit = m_currentTarget;
        if (IsBarred() || m_stateLifeTime <= 0 || !CheckIfTargetIsValid(unit))
            return ReleaseTongueAndResetState();
        const Vector2 own = m_applier->m_graphicsTransformC->transform->Position();
        const Vector2 end = BodyPlace(unit) + Vector2(0, m_currentTargetHeight);
        SetTonguePositions(Mouth(), end);
        ucpPointQueryInfo info;
        const float distance = ucpShapePointQuery(unit->m_cmb->shapes.front().shapePtr, own, info);
        // With the default of 3 and a collider 2 wide, the limit is 4 from the prey's edge. Prey
        // that can't be eaten is no longer pulled once it is this near, but the tongue holds it
        // until the phase ends.
        if (distance <= VORE_DISTANCE + m_applier->m_data->colliderSizeWidth / 2) {
            if (IsEdible(unit)) Eat(unit, own, end, targets);
            return;
        }
        if (distance > TONGUE_MAX_LENGHT) return ReleaseTongueAndResetState();
        // Growing with the mass, the force moves heavy and light prey alike; the frame time makes
        // it independent of the tick rate. A mass of 100 at 2000 and 0.02 seconds gives 4000.
        const float force = ucpBodyGetMass(unit->m_cmb->body) * PULL_FORCE_PER_SECOND * Main::m_gameDeltaTime;
        Pushback::ApplyPushBackForceToUnitWithoutCheckingForForceArtifactPrevention(
            unit, UnitVector(own - end), force, m_applier);
    }
    void Eat(Unit* unit, Vector2 own, Vector2 end, TargetList& targets) {
        // Comes before the eat abilities, because each of those overwrites m_stateLifeTime below.
        // Without one, m_tongueCooldownIfAteTarget stays in force.
        Begin(TongueState::OnCooldown, m_tongueCooldownIfAteTarget, "Special");
        PlaySound(m_consumeSoundEffect);
        targets.assign(1, {unit, Vector3(own, 0), Vector3(end, 0)});
        UseAll(m_eatAbilityName, [&](Ability* ability) {
            ability->m_currentTime = 999;  // without winding up
            ability->UseAbility(&targets);
            // What is left of the ability's own cooldown becomes the wait: 5 with 1 gone leaves 4
            // seconds.
            m_stateLifeTime = ability->m_cooldown - ability->m_currentCooldown;
        });
        // Both are cleared and the lock is lifted before UpdateTarget, so the search doesn't hold
        // on to the eaten unit.
        m_currentTarget = m_applier->m_target = nullptr;
        HideTongue();
        m_applier->SetMoving(true);
        LockTarget(false);
        if (const Ref<ToadTargetSingleClosest> toad = Toad()) toad->UpdateTarget();
    }
    template <class Use>
    void UseAll(const std::string& name, Use use) const {
        // A copy, because using an ability may change the unit's own list. The applier is checked
        // again before each use, since the one before may have removed it.
        const std::vector<Ref<Ability>> abilities = m_applier->m_noTriggerAbilities;
        for (const Ref<Ability>& ability : Backwards(abilities))
            if (ability->m_name == name && Present(m_applier)) use(ability.Get());
    }
    // For a living unit. LetGo is the part that also runs at death, when neither animation nor
    // moving should start again.
    void ReleaseTongueAndResetState() {
        LetGo();
        m_applier->m_animation->Play("Idle", true);
        m_applier->SetMoving(true);
        LockTarget(false);
    }
    void LetGo() {
        m_currentTarget = nullptr;
        HideTongue();
        m_tongueState = TongueState::OnCooldown;
        m_stateLifeTime = TONGUE_COOLDOWN;
    }

    // --- The tongue as it is seen

    Vector2 Mouth() const {
        constexpr int kMouthBone = 12;
        const Engine::SkeletonAnimation* rig = m_applier->m_animation->m_rig;
        if (!rig) return m_applier->m_graphicsTransformC->transform->Position();
        const Vector3 place = rig->Owner()->PointToWorld(Vector3(rig->BonePosition(kMouthBone), 0));
        return {place.x, place.y - place.z};  // where it is seen on the ground
    }
    void SetTonguePositions(Vector2 start, Vector2 end) {
        const Engine::ObjectTemplate* tongue =
            ResourceManager::GetObjectTemplate(BM_RESOURCE::tongue_Template);
        // Made on first use and then reused. Without the template or a line in it nothing is
        // drawn, but the attack goes on.
        if (!m_tongue && tongue) m_tongue = tongue->Instantiate();
        auto* line = m_tongue ? m_tongue->Find<Engine::LineRenderer>() : nullptr;
        if (!line) return;
        m_tongue->SetActive(true);
        line->m_points = {Vector3(start, 0), Vector3(end, 0)};
    }
    void HideTongue() const {
        if (m_tongue) m_tongue->SetActive(false);
    }
    void Unlink() override {
        Effect::Unlink();
        m_currentTarget = nullptr;
    }

    float m_jumpMaxLenght = 5, m_jumpingSpeed = 50, m_minJumpLenght = 0.8f, m_landingPositionRandomness = 0,
          m_afterLandingRecoveryLenght = 0.33f;
    // Defaults, not constants, in spite of the capitals: ReadValues overwrites them.
    float PULL_FORCE_PER_SECOND = 2000, VORE_DISTANCE = 3, TONGUE_PULL_MAX_LENGHT = 3, TONGUE_COOLDOWN = 1,
          TONGUE_MAX_LENGHT = 15, TONGUE_FLIGHT_SPEED = 40;
    float m_eatingMassLimit = 150, m_unEdibleUnitPullTimeLenght = 3, m_tongueCooldownIfAteTarget = 1;
    std::string m_tongueImpactAbilityName, m_landingAbility, m_eatAbilityName, m_jumpAbilitySoundEffect,
        m_attackSoundEffect, m_consumeSoundEffect;
    TongueState m_tongueState = TongueState::OnCooldown;
    float m_stateLifeTime = 0, m_currentFlightTime = 0, m_currentTargetHeight = 0;
    Ref<Unit> m_currentTarget;
    Handle<Engine::SceneObject> m_tongue;
};

/// Jumps at the unit's target again and again, and strikes when it lands.
class EternalChampionsAI final : public Effect {
  public:
    EFFECT(EternalChampionsAI)
    void ReadValues(Values& values) override {
        values.Read("landingAbility", m_landingAbilityName);
        values.Read("jumpRange", JUMP_MAX_DISTANCE);
        values.Read("jumpMinRange", JUMP_MIN_DISTANCE);
        values.Read("jumpingSpeed", JUMP_SPEED);
        values.Read("jumpBaseAirTime", JUMP_BASE_LENGTH);
        values.Read("jumpCooldown", JUMP_COOLDOWN);
        values.Read("anticipationLength", ANTICIPATION_LENGHT);
        values.Read("afterLandingRecoveryLength", LAND_ANIMATION_LENGHT);
    }
    void Apply(Vector3, Vector3, TargetList&) override {
        if (!Present(m_applier) || m_applier->m_dead) return;
        // Comes before the test for barring, so a landing is noticed even when the unit can't use
        // abilities.
        if (m_state == State::InAir) {
            if (m_applier->m_locomotionState != UnitLocomotionState::Jumping) Land();
            return;
        }
        // The counter includes this effect's own hold. With that at 1, a total of 2 means that
        // something else bars the unit too, and the timer stands still.
        const bool isBarredByOthers = m_applier->m_preventAbilities > (m_holdsAbilities ? 1 : 0);
        if (isBarredByOthers) return;
        m_timer -= Main::m_gameDeltaTime;
        if (m_timer > 0) return;
        if (m_state == State::Running) {
            if (!m_applier->m_target) return;
            if (m_applier->m_animatingAbility || !JumpPlace()) {
                // Added, not set, so the overshoot counts: from -0.01 the next try comes in 0.49
                // seconds.
                m_timer += JUMP_COOLDOWN;
                return;
            }
            m_applier->SetMoving(false);
            Begin(State::Anticipation, ANTICIPATION_LENGHT, "Special1");
        } else if (m_state == State::Anticipation) {
            // Movement is freed for the flight, while abilities stay held until the landing is
            // over.
            Hold(false, true);
            // Asked again, since the target may have moved during the wind-up. If it no longer
            // fits, Begin returns to Running and gives the remaining hold back.
            const std::optional<Vector2> place = JumpPlace();
            if (!place) return Begin(State::Running, JUMP_COOLDOWN, "Run");
            constexpr float LANDING_POSITION_RANDOMNESS = 0.5f;
            JumpingEffect::StartJump(m_applier, *place, LANDING_POSITION_RANDOMNESS, JUMP_SPEED,
                                     JUMP_BASE_LENGTH);
            m_state = State::InAir;
        } else {
            Begin(State::Running, JUMP_COOLDOWN, "Run");
            m_applier->SetMoving(true);
        }
    }
    void Remove(TargetList&) override {
        if (!m_applier) return;
        // Takes back just what this effect added to the unit's counters, which others use as well.
        Hold(false, false);
        m_state = State::Running;
    }

  private:
    enum class State { InAir, Anticipation, Running, Landing };

    std::optional<Vector2> JumpPlace() const {
        // Range and length have the same maximum, so a target in range is one that a single jump
        // can reach.
        return JumpAtMovementTarget::CheckIfJumpShouldHappen(
            m_applier, Present(m_applier->m_target), JUMP_MIN_DISTANCE, JUMP_MAX_DISTANCE, JUMP_MAX_DISTANCE);
    }
    void Begin(State state, float time, const char* animation) {
        m_state = state;
        m_timer = time;
        m_applier->m_animation->Play(animation, false);
        Hold(state != State::Running, state != State::Running);
    }
    void Land() {
        m_applier->SetMoving(false);
        Begin(State::Landing, LAND_ANIMATION_LENGHT, "Special4");
        if (const Ref<Ability> ability = LastNamed(m_applier->m_abilities, m_landingAbilityName))
            ability->UseAbility();
    }
    /// What the unit doesn't do by itself meanwhile.
    void Hold(bool movement, bool abilities) {
        // Adds the difference to the last hold: +1 on taking it, -1 on giving it back, 0 when
        // nothing changes. Repeated calls therefore can't run the counters up.
        m_applier->m_preventMovement += movement - std::exchange(m_holdsMovement, movement);
        m_applier->m_preventAbilities += abilities - std::exchange(m_holdsAbilities, abilities);
    }

    std::string m_landingAbilityName;
    float JUMP_MAX_DISTANCE = 12, JUMP_MIN_DISTANCE = 4, JUMP_SPEED = 25, JUMP_BASE_LENGTH = 0.33f,
          JUMP_COOLDOWN = 0.5f, ANTICIPATION_LENGHT = 0.5f, LAND_ANIMATION_LENGHT = 0.5f;
    State m_state = State::Running;
    float m_timer = 0;
    bool m_holdsMovement = false, m_holdsAbilities = false;
};

/// An altar whose fire the enemy beats down. The boss has its buff for as long as the fire isn't whole.
class FireAltarTick final : public OnApplier<> {
  public:
    EFFECT(FireAltarTick)
    void ReadValues(Values& values) override {
        values.Read("rateLossPerHit", m_rateLossPerHit);
        values.Read("rateRegainPerSecond", m_rateRegainPerSecond);
        values.Read("animationName", m_animationName);
        values.Read("startRate", m_startRate);
        values.Read("bossBuffName", m_bossBuffName);
    }
    void Initialize(Unit* applier, Unit* target, Buff* applyingBuff, Ability* applyingAbility) override {
        Effect::Initialize(applier, target, applyingBuff, applyingAbility);
        m_rate = m_startRate;
        if (applier) applier->m_callbacks.AddOnDamageCallback({this, &FireAltarTick::DamageTaken});
    }
    void ApplyTo(Unit* unit) override {
        // DamageTaken subtracts without a limit, so this also sets the floor: four hits at a rate
        // of 0.25 leave -0.75, which becomes 0. With the defaults, two hits on a whole fire take 2
        // seconds to grow back.
        m_rate = std::clamp(m_rate + m_rateRegainPerSecond * Main::m_gameDeltaTime, 0.0f, 1.0f);
        ShowFire(unit);
        if (!m_boss) m_boss = FindBoss();
        if (!Present(m_boss)) return;
        // Reached exactly, thanks to the clamp. Either call is repeated on every tick, not just on
        // a change.
        if (m_rate >= 1) {
            m_boss->RemoveBuff(m_bossBuffName);
        } else {
            m_boss->AddBuff(m_bossBuffName, unit);
        }
    }
    void RemoveFrom(Unit*) override {}

  private:
    void DamageTaken(float, DamageType) { m_rate -= m_rateLossPerHit; }
    /// Its animation stands still at the height of the fire.
    void ShowFire(Unit* unit) const {
        // Keeps a whole fire short of the animation's end.
        constexpr float kMost = 0.98f;
        unit->m_stopAnimations = 1;
        if (unit->m_animation->m_currentAnimation == m_animationName) {
            unit->m_animation->SetRigAnimationTimeToTimeRelativeToAnimationLength(m_rate * kMost);
        } else {
            unit->m_animation->PlayUnloopingAnimationWithoutEndEventsCallbackAddition(m_animationName,
                                                                                      m_rate * kMost);
        }
        // A tick of no length shows the new pose without moving on in time.
        unit->m_animation->TickAnimation(0);
    }
    void Unlink() override {
        Effect::Unlink();
        m_boss = nullptr;
    }

    float m_rateLossPerHit = 0.25f, m_rateRegainPerSecond = 0.25f, m_startRate = 1, m_rate = 1;
    std::string m_animationName = "Special6", m_bossBuffName;
    Ref<Unit> m_boss;
};

}  // namespace

EffectMakers SignatureEffects() {
    static constexpr Maker<Effect> kEffects[] = {
        MakerOf<Effect, EternalChampionsAI>(),
        MakerOf<Effect, FireAltarTick>(),
        MakerOf<Effect, TongueConsumeAttack>(),
    };
    return kEffects;
}

}  // namespace Brindlemark
