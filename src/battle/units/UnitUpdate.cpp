/*
 * Moves, animates and finishes a unit tick by tick, with one update for the fight, one for the
 * celebration and one for the editor. m_locomotionState decides who is in charge: jumps and knocks
 * take over the whole movement step, Normal lets the unit walk and turn, and Stopped holds it in
 * place while it can still aim. The physics body holds the place on the ground, and the graphics
 * transform holds the height. Buffs and abilities can remove the unit in the middle of a tick, so
 * m_removed is asked again after them.
 */
#include <cmath>

#include "base/VisualRandom.h"
#include "battle/abilities/Ability.h"
#include "battle/abilities/BuffManager.h"
#include "battle/abilities/TargetingModule.h"
#include "battle/modes/BattleFight.h"
#include "battle/units/AnimationManager.h"
#include "battle/units/HealthBar.h"
#include "battle/units/MovementModule.h"
#include "battle/units/StaggeredRanks.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitGroup.h"
#include "content/SoundManager.h"
#include "engine/Renderer.h"
#include "framework/Entity.h"
#include "framework/Main.h"
#include "framework/TimerS.h"

namespace Brindlemark {

using namespace ChipmunkProWrapper;

void Unit::GamePlayUpdate() {
    if (m_removed) return;
    if (m_healthBar && m_cmb && m_cmb->m_hasTurned) m_healthBar->StayUpright();
    if (m_buffManager) m_buffManager->Update();
    // The buffs may just have removed the unit, and nothing below should run for it then.
    if (m_removed) return;

    ShowColorChanges();
    UseStartAbilities();
    Locomote();
    if (!m_dead) Act();
    RollCorpse();
    // Set after Locomote, which skips targeting as long as this is false. A unit thus gets through
    // one tick before it starts to aim.
    m_started = true;
    if (m_stopAnimations < 1) m_animation->TickAnimation(Main::m_gameDeltaTime * AnimationSpeed());
    m_updated = true;
    PlaceSkull();
}

void Unit::ShowColorChanges() {
    if (!m_dead && m_colors.UpdateVisualColors(Main::m_gameDeltaTime)) m_animation->SetColor(m_fillColor);
}

void Unit::UseStartAbilities() {
    // They aren't lost when the unit is in the air or held back: they stay in the list and are
    // tried again at the next tick.
    if (m_onStartAbilities.empty() || m_preventAbilities > 0 || UnitIsInAir(m_locomotionState)) return;
    // Taken out of the member first, so each is used once and the loop doesn't walk a list that an
    // ability may add to.
    const std::vector<Ref<Ability>> abilities = std::move(m_onStartAbilities);
    m_onStartAbilities.clear();
    for (const Ref<Ability>& ability : abilities)
        ability->UseAbility();
}

/// While it walks its steps follow its speed.
float Unit::AnimationSpeed() const {
    if (!m_moving || !m_cmb || !m_cmb->m_isDynamic) return m_baseAnimationSpeed;
    // Capped twice: a body at 5 with a movement speed of 3 and an animation speed of 2 gives 2,
    // while one slowed to 0.5 gives 0.5. A shove beyond its own speed therefore doesn't make the
    // legs race.
    const float speed = std::min(glm::length(ucpBodyGetVel(m_cmb->body)), m_data->movementSpeed);
    return std::min(std::max(speed, 0.0f), m_data->animationSpeed);
}

void Unit::Locomote() {
    switch (m_locomotionState) {
        // Jumps and knocks return early, so neither targeting nor the forced target's time goes on
        // while they last.
        case UnitLocomotionState::Jumping:
            UpdateJumping();
            if (m_cmb) Face(ucpBodyGetVel(m_cmb->body).x);
            return;
        case UnitLocomotionState::Knocked:
            KnockedUpdate();
            return;
        case UnitLocomotionState::Stopped:
            m_moving = false;
            break;
        case UnitLocomotionState::Normal:
            break;
    }
    // Read once, so a change of state further down takes hold from the next tick, while this one
    // ends as it began.
    const bool mayMove = m_locomotionState == UnitLocomotionState::Normal;
    // Only reached when the unit is neither jumping nor knocked. What is left of a knock is
    // dropped, though not yet in the tick in which the knock began.
    if (m_battleState && m_battleState->m_ticks > m_knockStartTick) {
        m_knockVel = 0;
        m_knockVelocity = Vector2(0);
    }
    if (m_pushed) PushedUpdate();
    if (m_dead) {
        if (mayMove) m_locomotionState = UnitLocomotionState::Stopped;
    } else {
        UpdateForcedTarget();
        // Runs after UpdateForcedTarget, so the module finds a forced target that still holds or
        // none at all.
        if (m_preventAbilities < 1 && m_started && m_targeting) m_targeting->Update();
        if (mayMove) Walk();
    }
    if (mayMove) UpdateFlippedState();
}

void Unit::Walk() {
    if (IsStopped()) {
        // m_idling keeps "Idle" from starting over at each tick. A push, a held animation or an
        // ability's animation puts it off until they are over.
        if (m_pushed || m_stopAnimations > 0 || m_idling || m_animatingAbility) return;
        SetMoving(false);
        m_idling = true;
        m_animation->Play("Idle", true, true);
    } else if (!m_pushed) {
        if (m_movement) {
            m_movement->Update();
        } else {
            // Without a movement module the unit is set to Stopped, so later ticks skip both
            // walking and turning.
            m_locomotionState = UnitLocomotionState::Stopped;
        }
    }
}

void Unit::Act() {
    m_tomes.UpdateCooldownTomes();
    // Goes by index and asks for the size each time, because an ability may change the list while
    // it runs.
    for (size_t i = 0; i < m_alwaysTickAbilities.size() && !m_removed; ++i)
        m_alwaysTickAbilities[i]->Update();
    if (m_removed) return;
    TriggerAbilities();
    UseLateCollisionTriggers();
    const auto isLost = [](const Unit* target) {
        return target && (target->m_dead || target->m_invisible > 0 || target->m_disableCollisions > 0);
    };
    // Done last, so that a target lost through this tick's abilities isn't carried into the next
    // one. One who is invisible or doesn't collide counts as lost too.
    if (isLost(m_target)) m_target = nullptr;
    if (isLost(m_charmedTarget)) m_charmedTarget = nullptr;
}

void Unit::UseLateCollisionTriggers() {
    if (m_lateCollisionTriggers.empty()) return;
    // The list is emptied before the abilities run, so triggers that they add wait for the next
    // call.
    for (const int type : std::exchange(m_lateCollisionTriggers, {})) {
        const auto found = m_onCollisionAbilities.find(type);
        if (found == m_onCollisionAbilities.end()) continue;
        // A copy, since an ability may change the table it came from.
        const std::vector<Ref<Ability>> abilities = found->second;
        for (const Ref<Ability>& ability : abilities) {
            if (!IsIgnoredOnCollision(*ability, m_target)) ability->UseAbility();
            if (m_removed) return;
        }
    }
}

void Unit::RollCorpse() {
    if (!m_dead || !m_cmb || !(m_rollableCorpse || m_inAir)) return;
    const float speed = ucpBodyGetVel(m_cmb->body).x;
    // A corpse that barely slides doesn't turn.
    if (std::abs(speed) <= 0.325f) return;
    Vector3 turn = m_skullTC->transform->LocalEuler();
    // The turn is per call and not scaled by time: a speed of 0.5 turns the skull by 1 each time,
    // against the direction of travel.
    turn.z -= 2 * speed;
    m_skullTC->transform->SetLocalEuler(turn);
    if (!m_rollableCorpse && m_looks.m_shadow) m_looks.m_shadow->Owner()->SetLocalEuler(turn);
}

/// Keeps the skull with a dead unit; nobody sees the skull of a living one.
void Unit::PlaceSkull() {
    if (!m_dead) return;
    TransformS::SetPosition(m_skullTC, m_graphicsTransformC->transform->LocalPosition() + m_skullOffset);
}

void Unit::UpdateAnimationTimeScaleAndSkullPosition(float animationSpeed) {
    // A held animation is ticked with 0 here, where GamePlayUpdate leaves the tick out.
    m_animation->TickAnimation(m_stopAnimations > 0 ? 0 : Main::m_gameDeltaTime * animationSpeed);
    if (!m_removed) RollCorpse();
    PlaceSkull();
}

float Unit::Damp(float source, float smoothing, float dt) {
    // The power makes the loss independent of the tick length: with a smoothing of 0.5, one step
    // of 0.1 leaves a half, and so do two steps of 0.05.
    return source * std::pow(smoothing, 10 * dt);
}

void Unit::PushedUpdate() {
    m_pushVelocity *= Damp(1, PUSH_VELOCITY_DAMP_POW, Main::m_gameDeltaTime);
    // The push ends only when both directions have faded to 0.05 or less. Until then m_pushed
    // keeps Walk from moving the unit.
    if (std::abs(m_pushVelocity.x) > 0.05f || std::abs(m_pushVelocity.y) > 0.05f) return;
    m_pushed = false;
    m_pushVel = 0;
    m_pushVelocity = Vector2(0);
}

// Lifts only the picture, with its shadow, health bar and indicators; the physics body isn't
// touched.
void Unit::SetHeight(float z) {
    m_looks.UpdateShadowTransparencyWhenInAir(z);
    Vector3 place = m_graphicsTransformC->transform->LocalPosition();
    place.z = z;
    TransformS::SetPosition(m_graphicsTransformC, place);
    if (m_healthBar) m_healthBar->SetYPosition(place);
    if (m_indicators) m_indicators->SetYPosition(place);
}

// Heights are negative upwards.
void Unit::KnockedUpdate() {
    if (m_removed) return;
    const float dt = Main::m_gameDeltaTime;
    m_knockVelocity *= Damp(1, AIR_VELOCITY_DAMP_POW, dt);
    // Moves with the speed from before gravity acts: from the ground with 5 and a tick of 0.1 the
    // unit rises to -0.5.
    float z = m_graphicsTransformC->transform->LocalPosition().z - dt * m_knockVel;
    m_knockVel -= GRAVITY * dt;

    // The unit counts as flying only once it rises past a height of 1. A weaker knock lifts it
    // without breaking off its abilities here. m_inAir is set before the filter is updated, so the
    // update finds the new state.
    if (m_knockVel >= 0 && z <= -1 && !m_inAir) {
        SetMoving(false);
        InterruptAbilities(nullptr, false);
        m_inAir = true;
        if (!m_dead) m_animation->Play("Fly", true);
        m_body.UpdateCollisionShapeFilter(false);
        if (m_dead) m_body.SetDamping(UnitBody::DEAD_VELOCITY_DAMP);
    } else if (m_knockVel < 0 && z > -1 && m_inAir) {
        m_inAir = false;
        m_body.UpdateCollisionShapeFilter(false);
        if (!m_dead) PlayRunAnim();
    }
    if (z >= 0) {
        z = 0;
        if (m_dead) {
            if (!m_rollableCorpse) m_body.SetDamping(UnitBody::DEAD_UNROLLABLE_DAMP);
            // A corpse bounces with 0.285 to 0.4 of its falling speed. A fall at 10 throws it up
            // again with 2.85 to 4, while one at 2 gives 0.8 at most and ends below.
            m_knockVel = std::abs(m_knockVel * SharedRandom().Range(-0.4f, -0.285f));
        } else {
            m_body.SetDamping(UnitBody::GROUND_VELOCITY_DAMP);
            m_knockVel = 0;
        }
        // Too slow for another bounce. The living always end here, as their speed was just set to
        // 0.
        if (m_knockVel < 1) {
            m_knockVel = 0;
            m_knockVelocity = Vector2(0);
            m_locomotionState = m_dead ? UnitLocomotionState::Stopped : UnitLocomotionState::Normal;
        }
    }
    SetHeight(z);
}

void Unit::UpdateJumping() {
    // During a jump m_knockVelocity isn't a velocity: x is the time left and y the whole duration.
    m_knockVelocity.x -= Main::m_gameDeltaTime;
    // A duration of 0 would divide by zero; a share of 0 puts the unit on the ground instead.
    const float share =
        m_knockVelocity.y > 0 ? std::clamp(m_knockVelocity.x / m_knockVelocity.y, 0.0f, 1.0f) : 0;
    // Rises from 0 to 1 at half time and falls back. The fourth power makes the arc flat on top:
    // with three quarters of the time left, rise is 0.5 and the unit is already at 0.9375 of
    // JUMP_HEIGHT.
    const float rise = 1 - 2 * std::abs(share - 0.5f);
    SetHeight(-JUMP_HEIGHT * (1 - std::pow(rise - 1, 4.0f)));
    // When the time is up the share is 0, so the height above has already been set to the ground.
    if (m_knockVelocity.x > 0) return;
    m_locomotionState = UnitLocomotionState::Normal;
    m_inAir = false;
    m_knockVelocity = Vector2(0);
    m_animation->StopOverrideAnimation();
    if (m_moving) PlayRunAnim();
    m_body.UpdateCollisionShapeFilter(false);
    m_body.SetDamping(UnitBody::GROUND_VELOCITY_DAMP);
    if (m_cmb) ucpBodySetVel(m_cmb->body, Vector2(0));
}

void Unit::Face(float direction) {
    if (m_data->preventFlip) return;
    // Between -0.1 and 0.1 the figure stays as it is. Without this gap a direction that wavers
    // around 0 would flip it back and forth.
    if (m_flipped ? direction < 0.1f : direction > -0.1f) return;
    m_flipped = !m_flipped;
    m_animation->FlipX(m_flipped);
}

/// Turns the figure to where it goes or fights. It also notes when one of the player's units
/// stands in the other half: an achievement is for victories without that.
void Unit::UpdateFlippedState() {
    if (!m_cmb) return;
    const Vector2 position = ucpBodyGetPos(m_cmb->body);
    // Who only jumps doesn't look back at its group's place between two targets.
    const bool looks = m_target || m_data->movementSpeed > 0;
    // A unit on the move looks along its way, otherwise towards its target place. A stopped one
    // keeps its side.
    if (looks && !IsStopped())
        Face(m_moving && m_movement ? m_movement->m_moveDir.x : m_targetPos.x - position.x);
    if (!m_dead && !m_enemy && position.x > 0 && m_battleState) m_battleState->m_lineCrossed = true;
}

void Unit::SetMoving(bool value) {
    if (m_dead) return;
    // Only a real change reaches the sounds and the ranks, so repeated calls with the same value
    // don't enter the unit twice.
    if (value && !m_moving) {
        SoundManager::AddToMoving(this, m_sounds.m_movementLoop, m_sounds.m_audioSingleMove);
        StepIntoLine(this);
    }
    if (!value && m_moving)
        SoundManager::RemoveFromMoving(this, m_sounds.m_movementLoop, m_sounds.m_audioSingleMove);
    m_moving = value;
    // Lets "Idle" play again at the next halt.
    if (value) m_idling = false;
}

bool Unit::IsStopped() const {
    // Asks for the multiplier before slow reduction, so a slow to 0 stops the unit whatever
    // protects it.
    return m_preventMovement > 0 || m_movementSpeedModifiers.m_expo <= 0;
}

void Unit::PlayRunAnim() {
    m_animation->Play(IsStopped() ? "Idle" : "Run", true);
}

void Unit::PlayAnimation(std::string_view animationName) {
    m_animation->Play(animationName, false);
}

float Unit::GetVelocity() {
    return m_cmb ? glm::length(ucpBodyGetVel(m_cmb->body)) : 1;
}

bool Unit::CanMove() const {
    for (const Ref<Ability>& ability : m_abilities)
        if (ability->m_affectMoving && ability->m_blockMovement) return false;
    return CanRandomMove();
}

bool Unit::CanRandomMove() const {
    const Vector2 way = m_targetPos - ucpBodyGetPos(m_cmb->body);
    // Compares squares to save the root: with a range of 3 and a target place 2 away along both
    // axes, 8 is less than 9 and the unit is close enough. It needs a body, which isn't checked
    // here.
    return glm::dot(way, way) >= m_baseAbilityRange * m_baseAbilityRange;
}

bool Unit::CanTarget() const {
    // Only a timed forced target blocks the choice of another one. An ability in use that affects
    // moving blocks it too.
    if (m_forcedTarget && !m_forcedTarget->m_dead && !m_untimedForcedTarget) return false;
    return std::ranges::none_of(m_abilities,
                                [](const Ref<Ability>& a) { return a->m_affectMoving && a->m_inUse; });
}

void Unit::StartBattle() {
    m_baseAnimationSpeed = 1;
    if (IsStopped()) {
        SetMoving(false);
        m_idling = true;
        m_animation->Play("Idle", true, true);
    } else {
        if (m_animation->HasAnimation("Runstart")) {
            // "Runstart" plays once, and its end leads on to the run. Units without it begin the
            // run at a random point, so that they don't march in step.
            m_animation->SetAnimationEndEvent("Runstart", {this, &Unit::PlayRunAnim});
            m_animation->Play("Runstart", false);
        } else {
            m_animation->Play("Run", true, false, VisualRandom().Value());
        }
        SetMoving(true);
    }
    m_sounds.AddToBattle();
}

void Unit::StartHaka() {
    // Fills the tome lists before the fight begins.
    m_tomes.InitializeTomesForBattle(m_parent);
    // Holds for the dance only, as StartBattle sets it back to 1.
    m_baseAnimationSpeed = 3.5f;
    PoseHaka(0);
    for (int beat = 0; beat < 3; ++beat)
        TimerS::CallLater(m_entity, "hakaTimer", 0.25 * (beat + 1), {this, [this, beat] { HakaBeat(beat); }});
}

void Unit::PoseHaka(float startPos) {
    m_animation->Play("Haka", true, false, startPos);
    // A tick of 0 with the animation still running, before Stop holds it at the given start.
    m_animation->TickAnimation(0);
    m_animation->Stop();
}

/// The armies dance before a battle: at each beat the unit freezes, and goes on shortly after, but for the
/// last one.
void Unit::HakaBeat(int beat) {
    if (beat == 0) m_animation->Play("Haka", true);
    m_animation->Stop();
    if (beat == 2) return;
    // The beats come at 0.25, 0.5 and 0.75. The first goes on at 0.4 from the start of the dance
    // and the second at 0.65 from its half; the last holds the pose.
    TimerS::CallLater(
        m_entity, "hakaStopTimer", 0.15,
        {this, [this, beat] { m_animation->Play("Haka", true, false, 0.5f * static_cast<float>(beat)); }});
}

namespace {

/// Brings a flyer down: it celebrates on the ground like all others.
void ComeDown(Unit& flyer) {
    constexpr float kSpeed = 8;
    const float z = flyer.m_graphicsTransformC->transform->LocalPosition().z + kSpeed * Main::m_gameDeltaTime;
    // Heights are negative, so 0 is the ground: from -4 with a tick of 0.1 the flyer comes to
    // -3.2. The minimum keeps it from sinking below the ground on the last step.
    flyer.SetHeight(std::min(z, 0.0f));
    if (z < 0) return;
    flyer.m_flying = false;
    flyer.m_animation->StopOverrideAnimation();
    flyer.m_animation->Play("Haka", true, false, VisualRandom().Value());
}

}  // namespace

void Unit::EndBattle() {
    // Beaten bosses stay dazed; all others would stand like statues, in flames or unseen among those who
    // celebrate.
    if (!m_battleEnded && !m_dead && !m_removed && !m_data->boss)
        for (const int tag : {BuffTag::STUN_TAG_ID, BuffTag::FROZEN_CONDITION_TAG_ID, BuffTag::BURN_TAG_ID,
                              BuffTag::INVISIBLE_TAG_ID})
            m_buffManager->RemoveBuffsWithTag(tag);
    // Units in a jump or a knock are passed over, as BattleEndCelebrationUpdate first brings them
    // down.
    if (!m_battleEnded && m_locomotionState == UnitLocomotionState::Normal && !m_dead && !m_removed) {
        if (m_callbacks.m_onDeathCleanUpAction) m_callbacks.m_onDeathCleanUpAction();
        SetMoving(false);
        InterruptAbilities(nullptr, false);
        // A strike that doesn't loop may finish, and Celebrate then starts the dance. Flyers start
        // it when they have come down.
        if (m_animation->m_loop && !m_flying) m_animation->Play("Haka", true, false, VisualRandom().Value());
        if (m_healthBar) m_healthBar->TweenOut(0, false);
    }
    UnitBase::EndBattle();
}

void Unit::BattleEndCelebrationUpdate() {
    if (m_removed) return;
    ShowColorChanges();
    // May end the jump, and the checks below then already treat the unit as standing in the same
    // tick.
    if (m_locomotionState == UnitLocomotionState::Jumping) UpdateJumping();
    if (m_locomotionState == UnitLocomotionState::Knocked) {
        KnockedUpdate();
    } else if (!m_dead && m_cmb) {
        ucpBodySetVel(m_cmb->body, Vector2(0));
        m_flying ? ComeDown(*this) : Celebrate();
    }
    UpdateAnimationTimeScaleAndSkullPosition(1);
}

void Unit::Celebrate() {
    if (UnitIsInAir(m_locomotionState)) return;
    const std::string_view dance = m_animation->GetAnimationName("Haka"),
                           current = m_animation->m_currentAnimation;
    // Called at each tick, so a unit that already dances must not start over. Those without a
    // dance and those that play "Death" are left alone.
    if (dance.empty() || current == dance || current == "Death") return;
    if (!m_animation->m_loop && !m_animation->AnimationFinished()) return;  // who strikes isn't cut short
    m_animation->StopOverrideAnimation();
    m_animation->Play("Haka", true, false, VisualRandom().Value());
    m_animation->TickAnimation(0);
}

void Unit::EditorUpdate() {
    if (m_removed) return;
    ShowColorChanges();
    if (!m_dead) m_looks.ShrinkToSize(Main::m_gameDeltaTime);
    if (m_locomotionState == UnitLocomotionState::Jumping) UpdateJumping();
    if (m_locomotionState == UnitLocomotionState::Knocked) {
        KnockedUpdate();
    } else if (m_cmb) {
        // Holds the unit in place, unless a knock is still carrying it.
        ucpBodySetVel(m_cmb->body, Vector2(0));
    }
    if (m_animation) UpdateAnimationTimeScaleAndSkullPosition(m_baseAnimationSpeed);
}

}  // namespace Brindlemark
