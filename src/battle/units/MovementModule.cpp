/*
 * Moves units by pushing their physics bodies. In each Update a module works out a direction and
 * hands a Gait to Move, or to Rest when the unit can't move; these two also switch between the
 * running and the idle animation. Forward, march and random movement go on for as long as they are
 * installed, while the two modules that head for a position or target give the unit its original
 * module back once they are done. Directions needn't have length 1, since Move caps the speed.
 */
#include "battle/units/MovementModule.h"

#include "base/Random.h"
#include "battle/UnitVector.h"
#include "battle/abilities/Ability.h"
#include "battle/abilities/BuffManager.h"
#include "battle/units/AnimationManager.h"
#include "battle/units/Unit.h"
#include "level/LevelManager.h"

namespace Brindlemark {

using namespace ChipmunkProWrapper;

namespace {

Vector2 BodyPosition(const Unit* unit) {
    return ucpBodyGetPos(unit->m_cmb->body);
}

/// Straight ahead, where the field ends.
Vector2 FarEnd(const Unit* unit) {
    const float width = LevelManager::FieldSize().x;
    return {unit->m_enemy ? -width : width, BodyPosition(unit).y};
}

/// Has begun a blow that hasn't landed yet.
bool IsStriking(const Unit& unit) {
    // Abilities without an animation don't count, even while in use.
    return std::ranges::any_of(unit.m_abilities,
                               [](const Ref<Ability>& a) { return a->m_animatedAbility && a->m_inUse; });
}

}  // namespace

MovementModule::MovementModule(Unit* unit) : m_movementSpeed(unit->m_data->movementSpeed), m_unit(unit) {}

void MovementModule::Unlink() {
    m_unit = nullptr;
    m_closestUnit = nullptr;
}

bool MovementModule::Move(const Gait& gait) {
    Unit& unit = *m_unit;
    const ucpBodyId body = unit.m_cmb->body;
    // Measured before the push, on the speed that the last physics step left. Afterwards even a
    // blocked unit would seem to get on.
    const bool isHeldUp = IsHeldUp(ucpBodyGetVel(body));
    // The factor of mass cancels out in the impulse, so heavy and light bodies gain the same speed
    // from the same direction.
    ucpBodyApplyImpulseAtWorldPoint(body, m_moveDir * (gait.factor * ucpBodyGetMass(body)),
                                    ucpBodyGetPos(body));

    const Vector2 velocity = ucpBodyGetVel(body);
    const float squared = glm::dot(velocity, velocity);
    const float maxSpeed = unit.GetMovementSpeed().speed;
    // Also stops a unit whose top speed is 0, as its velocity is scaled to nothing.
    if (squared > maxSpeed * maxSpeed) ucpBodySetVel(body, UnitVector(velocity) * maxSpeed);

    // Those who can't walk at all only jump.
    if (maxSpeed <= 0) return false;
    // The unit keeps pushing while held up, but stands on guard instead of running on the spot.
    if (isHeldUp) {
        if (unit.m_moving || unit.m_animation->HoldsLastPose()) StandOnGuard();
        return false;
    }
    // Running starts from a speed of 0.5, as 0.25 is its square. The result is true just in the
    // tick in which the animation starts.
    if (unit.m_moving || squared < 0.25f || !gait.mayRun) return false;
    unit.SetMoving(true);
    unit.m_animation->Play("Run", true, true);
    unit.m_baseAnimationSpeed = 1;
    return true;
}

// The body stops at once, the animation later: with a threshold of 3, a running unit changes to
// idle in the third tick of rest, so short stops don't make it flicker.
void MovementModule::Rest(const Gait& gait) {
    Unit& unit = *m_unit;
    ++*gait.idleTicks;
    ucpBodySetVel(unit.m_cmb->body, Vector2(0));
    if (!unit.m_moving || *gait.idleTicks < gait.idleThreshold) return;
    StandOnGuard();
    *gait.idleTicks = 0;
}

void MovementModule::StandOnGuard() {
    m_unit->SetMoving(false);
    m_unit->m_animation->Play("ActiveIdle", true, true);
    m_unit->m_baseAnimationSpeed = 1;
}

/// Counts how long the unit has been pushing without getting on, and answers whether that is too long.
bool MovementModule::IsHeldUp(Vector2 velocity) {
    constexpr float kSlow = 0.3f;
    constexpr int kPatience = 30, kStep = 3;
    // Slow ticks add 1 and others take off 3. The state sets in at 30 and ends at 0, so after 30
    // slow ticks it takes 10 faster ones to clear it. The gap between both limits keeps the unit
    // from switching back and forth.
    if (glm::dot(velocity, velocity) < kSlow * kSlow) {
        m_heldTicks = std::min(m_heldTicks + 1, kPatience);
    } else {
        m_heldTicks = std::max(m_heldTicks - kStep, 0);
    }
    m_isHeldUp = m_isHeldUp ? m_heldTicks > 0 : m_heldTicks == kPatience;
    return m_isHeldUp;
}

void MovementForward::Update() {
    Unit& unit = *m_unit;
    // Set before the check below, so the target position is up to date even while the unit rests.
    unit.m_targetPos = FarEnd(&unit);
    const Gait gait{unit.GetMovementSpeed().multiplier, !unit.m_animatingAbility, &m_animWaitTicks};
    if (!unit.CanMove()) return Rest(gait);
    m_moveDir = {unit.m_enemy ? -1 : 1, 0};
    Move(gait);
}

void MovementMarch::Update() {
    Unit& unit = *m_unit;
    if (!unit.CanMove()) {
        // Each halt starts the wait for the running animation anew.
        m_moveWaitTicks = 0;
        return Rest({.idleTicks = &m_idleWaitTicks, .idleThreshold = 3});
    }
    const Vector2 position = BodyPosition(&unit);
    m_moveDir = UnitVector(unit.m_targetPos - position);
    // Steer may bend m_moveDir, so it has to come between setting the direction and Move.
    Steer(position);
    m_idleWaitTicks = 0;
    ++m_moveWaitTicks;
    // A unit whose last blow still swings out runs only after a while: before that it would break off the
    // blow for a short step. Later it would glide to its next enemy without moving its legs.
    const bool mayRun =
        unit.m_animatingAbility ? m_moveWaitTicks >= 12 && !IsStriking(unit) : m_moveWaitTicks >= 3;
    if (Move({.mayRun = mayRun})) m_moveWaitTicks = 0;
}

MovementSway::MovementSway(Unit* unit) : MovementMarch(unit) {
    m_curSway = static_cast<SwayDir>(SharedRandom().Range(0, 3));
    m_dirTicks = SharedRandom().Range(3, 8);
}

void MovementSway::Steer(Vector2 position) {
    const Vector2 way = m_unit->m_targetPos - position;
    // Closer than 2 to the target, the unit walks straight and its sway ticks stand still.
    if (glm::dot(way, way) < 4) return;
    --m_dirTicks;
    // Adds a vector of equal length at a right angle, which turns the way by 45 degrees: (1, 0)
    // becomes (1, 1) for Up and (1, -1) for the other side.
    if (m_curSway != SwayDir::Straight)
        m_moveDir += Vector2(-m_moveDir.y, m_moveDir.x) * (m_curSway == SwayDir::Up ? 1.0f : -1.0f);
    if (m_dirTicks >= 1) return;
    // Seeding from a counter makes the next two draws depend on that number alone, whatever else
    // used the shared generator. After 69419 it starts again at 0.
    m_movementRandomSeed = (m_movementRandomSeed + 1) % 69420;
    SharedRandom().Seed(m_movementRandomSeed);
    m_curSway = static_cast<SwayDir>(SharedRandom().Range(0, 3));
    m_dirTicks = SharedRandom().Range(6, 20);
}

// Keeps just the signs, with 0 counting as negative, so the unit heads for one of four diagonal
// corners.
MovementRandom::MovementRandom(Unit* unit, Vector2 direction)
    : MovementModule(unit), m_direction(direction.x > 0 ? 1 : -1, direction.y > 0 ? 1 : -1) {}

void MovementRandom::Update() {
    Unit& unit = *m_unit;
    unit.m_targetPos = m_direction * LevelManager::FieldSize();
    const Gait gait{.factor = unit.GetMovementSpeed().multiplier, .idleTicks = &m_animWaitTicks};
    if (!unit.CanRandomMove()) return Rest(gait);
    m_moveDir = UnitVector(unit.m_targetPos - BodyPosition(&unit));
    Move(gait);
}

// Whether there were targets is read from the member, since the parameter is empty after the move.
// The closest unit is chosen once, here, and isn't looked for again in Update.
MovementTowardsPosition::MovementTowardsPosition(Unit* unit, Vector3 targetPos,
                                                 std::vector<Ref<Unit>> targetUnits)
    : MovementModule(unit),
      m_targetPosition(targetPos),
      m_targetUnits(std::move(targetUnits)),
      m_targetsAllocated(!m_targetUnits.empty()) {
    bool allNullsOrDead;
    m_closestUnit = GetClosestUnit(unit, m_targetUnits, allNullsOrDead);
    m_moveDir = {unit->m_enemy ? -1 : 1, 0};
}

void MovementTowardsPosition::Unlink() {
    MovementModule::Unlink();
    m_targetUnits.clear();
}

void MovementTowardsPosition::GoBackToOriginalModules() {
    // A reference of its own, because m_unit is cleared if the first call unlinks this module, and
    // the second call still needs the unit.
    const Ref<Unit> unit = m_unit;
    unit->BringBackOriginalMovementModule();
    unit->BringBackOriginalTargetingModule();
}

void MovementTowardsPosition::Update() {
    Unit& unit = *m_unit;
    if (!m_targetsAllocated) unit.m_targetPos = FarEnd(&unit);
    const Gait gait{unit.GetMovementSpeed().multiplier, !unit.m_animatingAbility, &m_animWaitTicks};
    if (!unit.CanMove()) return Rest(gait);
    // Follows the chosen unit while it is on the field, otherwise heads for the fixed position.
    const Vector2 goal =
        m_closestUnit && !m_closestUnit->m_removed ? BodyPosition(m_closestUnit) : Vector2(m_targetPosition);
    // Not brought to length 1, because the distance is compared with the threshold after Move.
    m_moveDir = goal + unit.m_formationPos - BodyPosition(&unit);
    Move(gait);
    // Has to stay the last step, as the module may have been replaced afterwards.
    if (glm::length(m_moveDir) < MOVEMENT_END_THRESHOLD_DISTANCE) GoBackToOriginalModules();
}

MovementTowardsTarget::MovementTowardsTarget(Unit* unit, Unit* target)
    : MovementModule(unit), m_targetUnit(target) {
    m_moveDir = {unit->m_enemy ? -1 : 1, 0};
}

void MovementTowardsTarget::Unlink() {
    MovementModule::Unlink();
    m_targetUnit = nullptr;
}

void MovementTowardsTarget::Update() {
    constexpr float kWellInReach = 0.95f;
    // Held locally, so that the unit outlasts a change of module in this call.
    const Ref<Unit> unit = m_unit;
    if (m_targetUnit->m_dead || m_targetUnit->m_removed) return unit->BringBackOriginalMovementModule();
    const Gait gait{unit->GetMovementSpeed().multiplier, !unit->m_animatingAbility, &m_animWaitTicks};
    if (!unit->CanMove()) return Rest(gait);
    m_moveDir = BodyPosition(m_targetUnit) - BodyPosition(unit);
    Move(gait);
    // Ends a little inside the reach: with a range of 10, the chase stops below 9.5.
    if (glm::length(m_moveDir) < unit->m_baseAbilityRange * kWellInReach)
        unit->BringBackOriginalMovementModule();
}

Unit* MovementTowardsPosition::GetClosestUnit(Unit* unit, const std::vector<Ref<Unit>>& unitList,
                                              bool& allNullsOrDead) {
    // Starts as true for a list with entries and turns false at the first living one. An empty
    // list gives false. A living unit that is passed over for its tags also clears it, so a null
    // result doesn't mean that all are dead.
    allNullsOrDead = !unitList.empty();
    Unit* closest = nullptr;
    float best = 999;
    for (const Ref<Unit>& other : unitList) {
        if (!other || other->m_dead || other->m_removed) continue;
        allNullsOrDead = false;
        if (other->m_buffManager->HasAnyIgnoreTag(unit->m_data->filterTargetingIgnoreBuffTagIds)) continue;
        const float distance =
            glm::distance(unit->m_TC->transform->Position(), other->m_TC->transform->Position());
        // At equal distance the earlier entry wins; units at 999 or farther are not found.
        if (distance >= best) continue;
        best = distance;
        closest = other;
    }
    return closest;
}

}  // namespace Brindlemark
