/*
 * Gives units their collision bodies and works out which layers those bodies belong to, which they
 * bump into and which the unit may target. CreatePhysics goes through CreateBody to
 * GetCollisionShape, which writes m_ownType and the layers into the shapes, so SetCollisionTypes
 * has to come first. Later changes of state become a new filter in UpdateCollisionShapeFilter,
 * while the Force methods write one directly that lasts until the filter is set again. SwitchTeam
 * flips the side and derives types and filters anew for the existing body.
 */
#include "battle/abilities/Ability.h"
#include "battle/abilities/Effect.h"
#include "battle/abilities/TargetingModule.h"
#include "battle/field/UnitGroupNode.h"
#include "battle/modes/BattleFight.h"
#include "battle/units/BrindlemarkUnitSystem.h"
#include "battle/units/HealthBar.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitGroup.h"
#include "battle/units/UnitQuestions.h"
#include "framework/PrefabS.h"

namespace Brindlemark {

using namespace CollisionLayers;

namespace {

// What units of a kind bump into.
constexpr uint32_t kStructureMask = PlayerGroundLayer | EnemyGroundLayer | TargetingSensorLayer |
                                    LevelBoundsLayer | PlayerGroundStealthLayer | EnemyGroundStealthLayer |
                                    PlayerGroundBuffLayer | EnemyGroundBuffLayer | ProjectileCollisionLayer;
// Structures are missing from kStructureMask, so they leave each other out, while ground units do
// have them in their mask.
constexpr uint32_t kGroundMask = kStructureMask | PlayerStructureLayer | EnemyStructureLayer;
constexpr uint32_t kAirMask = TargetingSensorLayer | PlayerAirLayer | EnemyAirLayer | LevelBoundsLayer |
                              DeadUnitsAirLayer | PlayerAirStealthLayer | EnemyAirStealthLayer |
                              PlayerAirBuffLayer | EnemyAirBuffLayer;
constexpr uint32_t kHiddenGroundMask = TargetingSensorLayer | LevelBoundsLayer | HiddenUnitGroundLayer;
constexpr uint32_t kHiddenAirMask = TargetingSensorLayer | LevelBoundsLayer | HiddenUnitAirLayer;
constexpr uint32_t kAirCorpseMask = TargetingSensorLayer | LevelBoundsLayer | DeadUnitsAirLayer;
constexpr uint32_t kGroundCorpseMask =
    TargetingSensorLayer | LevelBoundsLayer | DeadUnitsGroundLayer | ProjectileCollisionLayer;

uint32_t BySide(bool enemy, uint32_t player, uint32_t opponent) {
    return enemy ? opponent : player;
}

// An element that is absent or of another type makes the cast null, which counts as not rotated.
bool IsRotated(const Unit& unit) {
    const auto* node = dynamic_cast<UnitGroupNode*>(unit.m_graphElement.Get());
    return node && node->m_rotated;
}

}  // namespace

// The cases build on each other, so their order matters: side and kind choose the layers, a sensor
// then replaces the categories, and a hidden unit adds its own layer last.
ucpShape Unit::GetCollisionShape(float width, float height, bool sensor) const {
    ucpShapeSettings settings{.mass = m_data->unitMass, .elasticity = 0.5f, .collisionType = m_ownType};
    settings.group = m_collisionGroup;
    settings.sensor = sensor;
    if (m_data->structure) {
        settings.categories = BySide(m_enemy, PlayerStructureLayer, EnemyStructureLayer);
        settings.mask = kStructureMask;
    } else {
        settings.categories = m_buffer ? BySide(m_enemy, PlayerGroundBuffLayer, EnemyGroundBuffLayer)
                                       : BySide(m_enemy, PlayerGroundLayer, EnemyGroundLayer);
        settings.mask = kGroundMask;
    }
    // Plain assignment drops the side's layer. The mask chosen above stays.
    if (sensor || m_data->noCollisionsNoTargeting) {
        settings.categories = TargetingSensorLayer;
        settings.mass = 0;
    }
    // The layer is added rather than assigned, so a hidden unit's sensor stays on
    // TargetingSensorLayer as well. An ethereal trap is left out and keeps its mask, unless it
    // also ignores collisions.
    if (m_data->ignoreCollisions || (IsEthereal(this) && !m_data->trap)) {
        settings.categories |= HiddenUnitGroundLayer;
        settings.mask = kHiddenGroundMask;
    }

    const std::string& form = m_data->colliderShape;
    if (form == "rect") {
        if (IsRotated(*this)) std::swap(width, height);
        return ucpPolyShape(width, height, settings);
    }
    // The rounded ends add half the height on both sides, so the end points are drawn in by that
    // much: width 4 and height 1 give points at -1.5 and 1.5 with radius 0.5, again 4 long.
    if (form == "segment")
        return ucpSegmentShape({height / 2 - width / 2, 0}, {width / 2 - height / 2, 0}, height / 2,
                               settings);
    // An unknown form is only logged and then treated as a circle, whose diameter is the width.
    // The height has no effect there.
    if (form != "circle")
        LogOnce(LogLevel::Warning, "unit " + m_data->name + " has an unknown collider: " + form);
    return ucpCircleShape(width / 2, settings);
}

ucpShape Unit::GetDeadBodyShape(float width, bool sensor) const {
    ucpShapeSettings settings{.categories = DeadUnitsGroundLayer,
                              .mask = CollisionMasks::DeadUnitCollisionMask,
                              .mass = m_data->unitMass,
                              .elasticity = 0.5f,
                              .collisionType = m_ownType};
    settings.sensor = sensor;
    return ucpCircleShape(width / 2, settings);
}

/// Whoever hears of its last contacts may give the unit another one meanwhile. That one goes, too.
void Unit::RemoveBody() {
    // The copy remembers which body was to go. If m_cmb holds a different one afterwards, the
    // recursion removes that as well, and it ends once the field is empty or unchanged.
    const Handle<ChipmunkBodyC> body = m_cmb;
    if (!body) return;
    ChipmunkProS::RemoveBody(body);
    if (m_cmb != body) RemoveBody();
}

void Unit::CreateBody(bool kinematic) {
    const float width = m_data->colliderSizeWidth, height = m_data->colliderSizeHeight;
    // The order is relied upon: SetMainShapeFilter takes shape 0 for the main one. The second is a
    // sensor that reaches 0.1 further on each side, as both measures grow by 0.2. A trap's main
    // shape is a sensor, too, so it never pushes anyone.
    const std::vector<ucpShape> shapes{GetCollisionShape(width, height, m_data->trap),
                                       GetCollisionShape(width + 0.2f, height + 0.2f, true)};
    RemoveBody();
    m_cmb = kinematic ? ChipmunkProS::AddKinematicBody(m_TC, shapes, m_unitC)
                      : ChipmunkProS::AddDynamicBody(m_TC, shapes, m_unitC);
    // These belong to the body and not to the unit, so they have to be set again on each new one.
    m_cmb->customObject = this;
    ChipmunkProWrapper::ucpBodySetLinearDamp(m_cmb->body, Vector2(GROUND_VELOCITY_DAMP));
}

// Outside a battle no body is made, and the steps after that check may rely on m_battleState and
// m_cmb. Each call in a battle counts the unit for its side, so code that only wants to replace
// the body should use CreateBody, as the stone mode does.
void Unit::CreatePhysics() {
    DeleteRangeVisuals();
    UnitBase::CreatePhysics();
    if (!m_battleState) return;
    CreateBody(m_data->movementType == "static");
    // Physics made after the first tick must not move the start place to wherever the unit stands
    // by then.
    if (!m_started) m_startPlace = ChipmunkProWrapper::ucpBodyGetPos(m_cmb->body);
    if (!m_data->doNotCountTowardsWinCondition)
        ++(m_enemy ? m_battleState->m_enemyUnitCount : m_battleState->m_ownUnitCount);
    // The exchange empties the member before the loop, so a registration that is put off again
    // meanwhile lands in a fresh list and not in the one being walked.
    for (const int type : std::exchange(m_lateCreateCollisionHandlers, {}))
        RegisterCollisionHandler(type);
    m_sideDependantValues = m_enemy ? m_battleState->m_opponentSideValues : m_battleState->m_playerSideValues;
}

void Unit::RecreatePhysicsForEarthWardenStoneMode(bool kinematic) {
    CreateBody(kinematic);
}

// Mask comes before categories here, and both are plain numbers, so swapped arguments would
// compile unnoticed. The shapes after the first get 0 for both, which also replaces what
// GetCollisionShape gave the sensor.
void Unit::SetMainShapeFilter(uint32_t mask, uint32_t categories) {
    if (!m_cmb) return;
    for (size_t i = 0; i < m_cmb->shapes.size(); ++i)
        ChipmunkProS::SetShapeFilter(m_cmb->shapes[i], i == 0 ? mask : 0, i == 0 ? categories : 0);
}

// Checks the states from strongest to weakest: removed, switched off, dead, fixed in place, alive.
// For example, a player's ground unit with m_invisible at 1 gets PlayerGroundStealthLayer and
// kGroundMask; if it is ethereal too, HiddenUnitGroundLayer is added and the mask becomes
// kHiddenGroundMask.
void Unit::UpdateCollisionShapeFilter(bool forceZero) {
    if (m_removed) return;
    const bool inAir = m_inAir || m_flying;
    // A corpse keeps layers of its own only while it is active. Otherwise the unit has no category
    // left and just the level's bounds in its mask.
    if (forceZero || m_data->noCollisionsNoTargeting || (m_dead && !(m_corpse && m_corpseIsActive)))
        return SetMainShapeFilter(LevelBoundsLayer, 0);
    if (m_dead)
        return inAir ? SetMainShapeFilter(kAirCorpseMask, DeadUnitsAirLayer)
                     : SetMainShapeFilter(kGroundCorpseMask, DeadUnitsGroundLayer);
    if (m_data->structure || m_data->trap) return;  // keep what they were made with

    uint32_t categories, mask;
    if (inAir) {
        mask = kAirMask;
        // Invisibility goes before being a buffer. In the air, m_flying leads to the stealth layer
        // even for a visible unit.
        categories = m_invisible > 0 || m_flying
                         ? BySide(m_enemy, PlayerAirStealthLayer, EnemyAirStealthLayer)
                     : m_buffer ? BySide(m_enemy, PlayerAirBuffLayer, EnemyAirBuffLayer)
                                : BySide(m_enemy, PlayerAirLayer, EnemyAirLayer);
    } else {
        mask = kGroundMask;
        categories = m_invisible > 0 ? BySide(m_enemy, PlayerGroundStealthLayer, EnemyGroundStealthLayer)
                     : m_buffer      ? BySide(m_enemy, PlayerGroundBuffLayer, EnemyGroundBuffLayer)
                                     : BySide(m_enemy, PlayerGroundLayer, EnemyGroundLayer);
    }
    if (m_data->ignoreCollisions || IsEthereal(this)) {
        categories |= inAir ? HiddenUnitAirLayer : HiddenUnitGroundLayer;
        mask = inAir ? kHiddenAirMask : kHiddenGroundMask;
    }
    // While collisions are disabled only the categories go; the mask stays as chosen.
    SetMainShapeFilter(mask, m_disableCollisions > 0 ? 0 : categories);
}

// Changes the shapes but not m_ownType, so a body created later starts with m_ownType again.
void Unit::SetCollisionType(int type) {
    if (!m_cmb) return;
    for (const ChipmunkBodyShape& shape : m_cmb->shapes)
        ChipmunkProWrapper::ucpShapeSetCollisionType(shape.shapePtr, type);
}

// UpdateCollisionShapeFilter doesn't look at m_petrified, so calling it for a living, mobile unit
// replaces this filter. The collision type would stay.
void Unit::ForceCollisionLayerToUnTargetableCollisionWall() {
    SetMainShapeFilter(kStructureMask, BySide(m_enemy, PlayerUntargettableLayer, EnemyUntargettableLayer));
    m_petrified = true;
    SetCollisionType(m_enemy ? CollisionType::EnemyUnTargettable : CollisionType::PlayerUnTargettable);
}

// Unlike the forceZero case above, the unit keeps a category here, that of the bounds themselves.
void Unit::ForceCollisionShapeFilterToLevelBoundsLayer() {
    SetMainShapeFilter(LevelBoundsLayer, LevelBoundsLayer);
}

// Leaves m_inAir and m_flying alone, so the next UpdateCollisionShapeFilter decides by those
// again.
void Unit::ForceUnitToAirLayer() {
    SetMainShapeFilter(kAirMask, BySide(m_enemy, PlayerAirLayer, EnemyAirLayer));
}

// Looks the targeting type up in a table and fills two filters. For a player's unit with
// "targetClosest", m_targetingFilter covers enemies on the ground, and m_baseTargetingFilter those
// in the air as well.
void Unit::CreateTargetingFilter() {
    using namespace CollisionMasks;
    constexpr uint32_t kEnemies = EnemyGroundMask | EnemyBufferGroundMask,
                       kPlayers = PlayerGroundMask | PlayerBufferGroundMask,
                       kAllEnemies = kEnemies | EnemyAirMask | EnemyBufferAirMask,
                       kAllPlayers = kPlayers | PlayerAirMask | PlayerBufferAirMask,
                       kFriends =
                           PlayerGroundMask | PlayerAirMask | PlayerStealthGroundMask | PlayerStealthAirMask,
                       kFriendsOfEnemy =
                           EnemyGroundMask | EnemyAirMask | EnemyStealthGroundMask | EnemyStealthAirMask;
    // Both pairs hold the mask for a player's unit first and that for an opponent's second.
    struct Row {
        std::string_view type;
        uint32_t target, targetOfEnemy, base, baseOfEnemy;
    };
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
    // A type that isn't in the table keeps both filters as they are set here.
    m_targetingFilter = m_baseTargetingFilter = {m_collisionGroup, TargetingSensorLayer, 0};
    const auto* row = std::ranges::find(kRows, m_data->targetingType, &Row::type);
    if (row == std::end(kRows)) return;
    m_targetingFilter.mask = BySide(m_enemy, row->target, row->targetOfEnemy);
    m_baseTargetingFilter.mask = BySide(m_enemy, row->base, row->baseOfEnemy);
}

// Later checks override earlier ones: hidden goes before structure, and trap before both.
// m_enemyType is the other side's plain unit type in each case.
void Unit::SetCollisionTypes() {
    m_ownType = m_enemy ? CollisionType::EnemyUnit : CollisionType::PlayerUnit;
    m_enemyType = m_enemy ? CollisionType::PlayerUnit : CollisionType::EnemyUnit;
    if (m_data->structure)
        m_ownType = m_enemy ? CollisionType::EnemyStructure : CollisionType::PlayerStructure;
    if (m_data->trap) {
        m_ownType = m_enemy ? CollisionType::EnemyTrap : CollisionType::PlayerTrap;
    } else if (m_data->ignoreCollisions || IsEthereal(this)) {
        m_ownType = m_enemy ? CollisionType::EnemyHiddenUnit : CollisionType::PlayerHiddenUnit;
    }
}

// The side is flipped first, because everything below reads the new m_enemy.
void Unit::SwitchTeam() {
    m_enemy = !m_enemy;
    // m_enemy is already the new side, so the old side's count is the one that shrinks: own 5 and
    // enemy 3 become 4 and 4 when an own unit changes over. The dead are left out.
    if (!m_data->doNotCountTowardsWinCondition && !m_dead && m_battleState) {
        (m_enemy ? m_battleState->m_ownUnitCount : m_battleState->m_enemyUnitCount) -= 1;
        (m_enemy ? m_battleState->m_enemyUnitCount : m_battleState->m_ownUnitCount) += 1;
    }
    // m_teamSwitched isn't changed here. While it is false the unit leaves its group's count, and
    // when it is true it is added back.
    if (m_parent) {
        m_parent->m_childAliveCount += m_teamSwitched ? 1 : -1;
        if (m_parent->m_childAliveCount < 1) m_parent->m_groupDead = true;
    }
    m_uli.sanityDamage = 0;
    m_target = m_charmedTarget = m_forcedTarget = nullptr;
    m_charmerTargets.clear();
    m_damageSharedTargets.clear();

    // The types come before SetCollisionType, which hands the new m_ownType to the shapes, and the
    // side's filter before the timer and modules are reset.
    SetCollisionTypes();
    CreateTargetingFilter();
    if (m_data->targetingType == "targetAnyClosest") m_friendlyUnitFactionTargettingFilter = 2;
    UpdateCollisionShapeFilter(false);
    SetCollisionType(m_ownType);
    m_onCollisionAbilities.clear();
    for (const Ref<Ability>& ability : m_abilities)
        ability->ParseOnCollisionTypes();
    for (const Ref<Ability>& ability : m_abilities)
        for (const Ref<Effect>& effect : ability->m_effects)
            effect->SwitchTeam();
    if (m_targeting) m_targeting->ResetTimer();
    if (m_healthBar) m_healthBar->SwitchTeam(m_enemy);
    BringBackOriginalMovementModule();
    BringBackOriginalTargetingModule();
}

}  // namespace Brindlemark
