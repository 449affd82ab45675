/*
 * Decides whom a unit may aim at, where it walks and which modules steer it. CreateTargetingFilter
 * turns the targeting type into collision masks, and the two methods that set m_targetPos search
 * the physics space with the base one. They search only now and then, and share m_backupTarget for
 * the place last found and m_backupTargeting as the counter between searches. A forced target
 * fills m_target until its time is up or it can't be fought any more. Movement and targeting
 * modules can each be swapped for a while, with the original waiting in a memory field.
 */
#include "battle/abilities/Ability.h"
#include "battle/abilities/BuffManager.h"
#include "battle/abilities/TargetingModule.h"
#include "battle/modes/BattleFight.h"
#include "battle/units/MovementModule.h"
#include "battle/units/SideDependantUnitValues.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitGroup.h"
#include "framework/Main.h"

namespace Brindlemark {

using namespace ChipmunkProWrapper;

namespace {

constexpr float kLineRadius = 5, kSearchRange = 100;

// Enemies head for the negative edge of the area and the others for the positive one, each at its
// own height. It serves as the end of the search line and as the goal when nobody is found.
Vector2 FarEnd(const Unit& unit, Vector2 position) {
    return {unit.m_enemy ? -BattleFight::m_areaWidth : BattleFight::m_areaWidth, position.y};
}

// A unit is spared only if it is on the same side and shares a bit with the faction filter, so a
// filter of 0 spares nobody.
bool IsFriendToSpare(const Unit& unit, const Unit& other) {
    return other.m_enemy == unit.m_enemy &&
           (other.unitFactionBitmap & unit.m_friendlyUnitFactionTargettingFilter) > 0;
}

bool IsCandidate(const Unit& unit, const Unit& other) {
    if (other.m_dead || IsFriendToSpare(unit, other)) return false;
    for (const std::string& tag : unit.m_data->ignoreUnitTags)
        if (!other.m_data->unitTags.contains(tag)) return false;
    return !other.m_buffManager->HasAnyIgnoreTag(unit.m_data->filterTargetingIgnoreBuffTagIds);
}

/// Whom to walk to: the first one straight ahead, else the nearest.
Unit* SearchSomebody(const Unit& unit, Vector2 position) {
    const auto& charmed = unit.m_charmerTargets;
    ucpSegmentQueryInfo ahead;
    if (ucpSpaceSegmentQueryFirst(position, FarEnd(unit, position), kLineRadius, unit.m_baseTargetingFilter,
                                  ahead)) {
        Unit* other = Unit::FromShape(ahead.shape);
        if (other &&
            (charmed.empty() || (IsCandidate(unit, *other) &&
                                 std::ranges::find(charmed, other->m_charmedTarget) == charmed.end())))
            return other;
    }
    // Also reached when the unit ahead was turned down. Only the single nearest shape is looked
    // at, so the result can be null although a suitable unit stands a little farther off.
    ucpPointQueryInfo near;
    if (!ucpSpacePointQueryNearest(position, kSearchRange, unit.m_baseTargetingFilter, near)) return nullptr;
    Unit* other = Unit::FromShape(near.shape);
    if (!other || !IsCandidate(unit, *other)) return nullptr;
    return std::ranges::find(charmed, Ref<Unit>(other)) == charmed.end() ? other : nullptr;
}

}  // namespace

// Reads m_enemy once, so the masks fit the side the unit is on at the time of the call.
void Unit::CreateTargetingFilter() {
    using namespace CollisionMasks;
    using CollisionLayers::TargetingSensorLayer;
    constexpr uint32_t kEnemies = EnemyGroundMask | EnemyBufferGroundMask,
                       kPlayers = PlayerGroundMask | PlayerBufferGroundMask,
                       kAllEnemies = kEnemies | EnemyAirMask | EnemyBufferAirMask,
                       kAllPlayers = kPlayers | PlayerAirMask | PlayerBufferAirMask,
                       kFriends =
                           PlayerGroundMask | PlayerAirMask | PlayerStealthGroundMask | PlayerStealthAirMask,
                       kFriendsOfEnemy =
                           EnemyGroundMask | EnemyAirMask | EnemyStealthGroundMask | EnemyStealthAirMask;
    struct Row {
        std::string_view type;
        uint32_t target, targetOfEnemy, base, baseOfEnemy;
    };
    // The target masks say whom to aim at, the base masks whom to walk to. With "targetClosest" a
    // player's unit aims at ground enemies but also walks towards flying ones;
    // "targetRandomSticky" keeps to the ground for both. "targetFriendlyAndSpecialEnemy" has no
    // base mask, so its searches find nobody and it walks to the far end.
    static constexpr Row kRows[] = {
        {"targetClosest", kEnemies, kPlayers, kAllEnemies, kAllPlayers},
        {"targetClosestSticky", kEnemies, kPlayers, kAllEnemies, kAllPlayers},
        {"targetClosestEnemyWithTag", kEnemies, kPlayers, kAllEnemies, kAllPlayers},
        {"targetClosestPool", kEnemies, kPlayers, kAllEnemies, kAllPlayers},
        {"targetEnemyWithBiggestHP", kEnemies, kPlayers, kAllEnemies, kAllPlayers},
        {"targetClosestBroadQuery", kEnemies, kPlayers, kAllEnemies, kAllPlayers},
        {"targetClosestToadReservation", kEnemies, kPlayers, kAllEnemies, kAllPlayers},
        {"targetRandom", kEnemies, kPlayers, kAllEnemies, kAllPlayers},
        {"targetRandomSticky", kEnemies, kPlayers, kEnemies, kPlayers},
        {"targetClosestFriendly", kFriends, kFriendsOfEnemy, kFriends, kFriendsOfEnemy},
        {"targetClosestFriendlySticky", kFriends, kFriendsOfEnemy, kFriends, kFriendsOfEnemy},
        {"targetFriendlyWithBiggestHP", kFriends, kFriendsOfEnemy, kFriends, kFriendsOfEnemy},
        {"targetClosestFriendlyStickyBroadQuery", PlayerGroundMask | PlayerAirMask,
         EnemyGroundMask | EnemyAirMask, PlayerGroundMask | PlayerAirMask, EnemyGroundMask | EnemyAirMask},
        {"targetClosestCorpse", DeadUnitGroundMask, DeadUnitGroundMask, DeadUnitGroundMask,
         DeadUnitGroundMask},
        {"targetFriendlyAndSpecialEnemy", kEnemies | kPlayers, kEnemies | kPlayers, 0, 0},
        {"targetAnyClosest", kEnemies | kPlayers, kEnemies | kPlayers, kAllEnemies | kAllPlayers,
         kAllEnemies | kAllPlayers},
    };
    // Chipmunk skips shapes of the same non-zero group, and an empty mask lets no shape through. A
    // type that isn't in the table therefore leaves the unit without anybody to find.
    m_targetingFilter = m_baseTargetingFilter = {m_body.m_collisionGroup, TargetingSensorLayer, 0};
    const auto* row = std::ranges::find(kRows, m_data->targetingType, &Row::type);
    if (row == std::end(kRows)) return;
    m_targetingFilter.mask = m_enemy ? row->targetOfEnemy : row->target;
    m_baseTargetingFilter.mask = m_enemy ? row->baseOfEnemy : row->base;
}

void Unit::GetTargetPos() {
    const Vector2 position = ucpBodyGetPos(m_cmb->body);
    // Counts calls: if BACKUP_TICKS were 10, ten calls would reuse the old place and the eleventh
    // would search. The goal below is still worked out at each call, because the unit itself has
    // moved.
    if (m_backupTargeting < BACKUP_TICKS) {
        ++m_backupTargeting;
    } else {
        const Unit* somebody = SearchSomebody(*this, position);
        // Keeps the place and not the unit, so a found unit may die or leave before the next
        // search without harm to this one.
        m_backupTarget = somebody ? ucpBodyGetPos(somebody->m_cmb->body) : FarEnd(*this, position);
        m_backupTargeting = 0;
    }
    // An enemy who is still well ahead comes closer by itself, so the unit just walks on.
    const float ahead = (m_enemy ? 1.0f : -1.0f) * (position.x - m_backupTarget.x);
    // The distance counts forwards: a player's unit at -3 with somebody at 2 gets 5 and walks
    // straight on. Somebody it has already passed gives a negative distance, so it turns back to
    // him.
    if (ahead > 0.55f * m_data->colliderSizeWidth) {
        m_targetPos = FarEnd(*this, position);
    } else {
        // The offset spreads a group around the place, where a loose formation would have all head
        // for the same point.
        m_targetPos = m_backupTarget + (m_looseFormation ? Vector2(0) : m_formationPos);
    }
}

void Unit::GetTargetPosForUnitsWithTargetFilter() {
    if (m_backupTargeting < BACKUP_TICKS) {
        ++m_backupTargeting;
        // Unlike GetTargetPos this leaves m_targetPos as it was between two searches.
        return;
    }
    const Vector2 position = ucpBodyGetPos(m_cmb->body);
    // Room for 25 hits. The loop doesn't count on their order and picks the closest itself.
    std::array<ucpSegmentQueryInfo, 25> hits;
    const int count =
        ucpSpaceSegmentQuery(position, FarEnd(*this, position), kLineRadius, m_baseTargetingFilter, hits);
    const Unit* closest = nullptr;
    float best = std::numeric_limits<float>::max();
    for (int i = 0; i < count; ++i) {
        const Unit* other = FromShape(hits[static_cast<size_t>(i)].shape);
        if (!other || other->m_dead || IsFriendToSpare(*this, *other)) continue;
        // Only the way along x counts, so a unit 3 ahead in another row beats one 4 ahead in the
        // same row. Of two at the same distance the first hit stays.
        const float distance = std::abs(ucpBodyGetPos(other->m_cmb->body).x - position.x);
        if (distance >= best) continue;
        best = distance;
        closest = other;
    }
    // Nobody suitable stood in the line, so look all around before falling back on the far end.
    if (!closest)
        closest = TargetClosestFromCircleQuery::QueryForClosestUnit(
                      kSearchRange, m_baseTargetingFilter, position, m_enemy,
                      m_friendlyUnitFactionTargettingFilter, m_data->filterTargetingIgnoreBuffTagIds, this)
                      .unit;
    m_targetPos = m_backupTarget = closest ? ucpBodyGetPos(closest->m_cmb->body) : FarEnd(*this, position);
    m_backupTargeting = 0;
}

float Unit::GetTargetingRange() const {
    // Holds only while the unit really aims at its untimed forced target. The first ability that
    // affects moving then sets the range, and m_flatRangeModifiers isn't added, because
    // AddUnitRange has already raised the range of the abilities it applies to.
    if (m_untimedForcedTarget && m_forcedTarget && !m_forcedTarget->m_dead && m_forcedTarget == m_target) {
        for (const Ref<Ability>& ability : m_abilities)
            if (ability->m_affectMoving) return ability->m_abilityRange;
    }
    return m_data->targetingRange + m_flatRangeModifiers;
}

void Unit::SetForcedTarget(Unit* forcedTarget, float duration, bool untimedTarget) {
    // Immunity drops the whole call, also one with null that would clear a forced target. For all
    // others null clears the forced target but leaves m_target alone.
    if (m_data->immuneToTaunt) return;
    m_forcedTarget = forcedTarget;
    m_forcedTargetDuration = duration;
    m_untimedForcedTarget = untimedTarget;
    if (forcedTarget) m_target = forcedTarget;
}

void Unit::UpdateForcedTarget() {
    // Counted down before the check, so a taunt with 0.1 left ends within a tick of 0.1. Untimed
    // ones ignore the duration and last as long as the target can be fought.
    m_forcedTargetDuration = std::max(m_forcedTargetDuration - Main::m_gameDeltaTime, 0.0f);
    const bool canFight = m_forcedTarget && !m_forcedTarget->m_dead && !m_forcedTarget->m_removed &&
                          m_forcedTarget->m_enemy != m_enemy;  // else its mind was turned
    if (canFight && (m_untimedForcedTarget || m_forcedTargetDuration > 0)) {
        if (!m_target) m_target = m_forcedTarget;  // it may have been thrown into the air meanwhile
        return;
    }
    // m_target stays as it is, so the unit goes on with the same target until something else
    // changes it.
    m_forcedTarget = nullptr;
    m_forcedTargetDuration = 0;
    m_untimedForcedTarget = false;
}

MovementModule* Unit::GetMovementModule() {
    const std::string& type = m_data->movementType;
    if (type == "march" || type == "search") return New<MovementMarch>(this);
    if (type == "forward") return New<MovementForward>(this);
    if (type == "sway") return New<MovementSway>(this);
    // Null means no movement at all: Unit::Walk then sets the unit to Stopped. Types without a
    // branch here get the plain module.
    if (type == "static") return nullptr;
    return New<MovementModule>(this);
}

TargetingModule* Unit::GetTargetingModule() {
    // Comes first, so that the unit handed to Create already has its masks.
    CreateTargetingFilter();
    return TargetingModule::Create(this);
}

void Unit::ReplaceMovementModule(MovementModule* newModule) {
    // While an original waits in memory a second replacement is refused; it would overwrite the
    // original with the first replacement, and that could no longer be brought back.
    if (!newModule || m_movementMemory) return;
    m_movementMemory = m_movement;
    m_movement = newModule;
}

void Unit::ReplaceTargetingModule(TargetingModule* newModule) {
    if (!newModule || m_targetingMemory) return;
    m_targetingMemory = m_targeting;
    m_targeting = newModule;
}

void Unit::BringBackOriginalMovementModule() {
    if (!m_movementMemory) return;
    // Destroyed while m_movement still points to the replacement; after the next line it couldn't
    // be reached from here. Without a stored original the method leaves the current module in
    // place.
    m_movement->Destroy();
    m_movement = std::move(m_movementMemory);
}

void Unit::BringBackOriginalTargetingModule() {
    if (!m_targetingMemory) return;
    m_targeting->Destroy();
    m_targeting = std::move(m_targetingMemory);
}

}  // namespace Brindlemark
