/*
 * Gives a unit its physical body and decides by layers whom it touches. SetCollisionTypes() has to
 * come first, since the shapes copy m_ownType when they are made. CreateBody() builds a main shape
 * and a slightly wider sensor; CreateCorpse() replaces them with a single circle.
 * UpdateCollisionShapeFilter() works out mask and categories from the unit's state and writes them
 * to the first shape, while the Force methods write fixed layers over them. A unit can be without
 * a body, so the setters check m_cmb.
 */
#include "battle/units/UnitBody.h"

#include "battle/field/UnitGroupNode.h"
#include "battle/units/BrindlemarkUnitSystem.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitQuestions.h"
#include "framework/PrefabS.h"

namespace Brindlemark {

using namespace CollisionLayers;

namespace {

// What units of a kind bump into.
constexpr uint32_t kStructureMask = PlayerGroundLayer | EnemyGroundLayer | TargetingSensorLayer |
                                    LevelBoundsLayer | PlayerGroundStealthLayer | EnemyGroundStealthLayer |
                                    PlayerGroundBuffLayer | EnemyGroundBuffLayer | ProjectileCollisionLayer;
// Structure layers are added only here: a structure's own mask lacks them, so structures do not
// look for each other.
constexpr uint32_t kGroundMask = kStructureMask | PlayerStructureLayer | EnemyStructureLayer;
// Holds no ground or structure layer, so flyers pass over both.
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

// An element that is not a group node counts as not rotated.
bool IsRotated(const Unit& unit) {
    const auto* node = dynamic_cast<UnitGroupNode*>(unit.m_graphElement.Get());
    return node && node->m_rotated;
}

}  // namespace

ucpShape UnitBody::GetCollisionShape(float width, float height, bool sensor) const {
    ucpShapeSettings settings{
        .mass = m_unit.m_data->unitMass, .elasticity = 0.5f, .collisionType = m_ownType};
    settings.group = m_collisionGroup;
    settings.sensor = sensor;
    if (m_unit.m_data->structure) {
        settings.categories = BySide(m_unit.m_enemy, PlayerStructureLayer, EnemyStructureLayer);
        settings.mask = kStructureMask;
    } else {
        settings.categories = m_unit.m_buffer
                                  ? BySide(m_unit.m_enemy, PlayerGroundBuffLayer, EnemyGroundBuffLayer)
                                  : BySide(m_unit.m_enemy, PlayerGroundLayer, EnemyGroundLayer);
        settings.mask = kGroundMask;
    }
    // Replaces the side's layer instead of adding to it, so the shape can be found but is no unit
    // to bump into. Without mass, the wider sensor does not make the body heavier.
    if (sensor || m_unit.m_data->noCollisionsNoTargeting) {
        settings.categories = TargetingSensorLayer;
        settings.mass = 0;
    }
    // Here the category is added and the mask replaced. An ethereal trap is left out and keeps the
    // ordinary ground mask, unless it also has ignoreCollisions.
    if (m_unit.m_data->ignoreCollisions || (IsEthereal(&m_unit) && !m_unit.m_data->trap)) {
        settings.categories |= HiddenUnitGroundLayer;
        settings.mask = kHiddenGroundMask;
    }

    const std::string& form = m_unit.m_data->colliderShape;
    if (form == "rect") {
        // A collider of 2 by 1 becomes 1 by 2 when its group node is turned.
        if (IsRotated(m_unit)) std::swap(width, height);
        return ucpPolyShape(width, height, settings);
    }
    // The rounded ends count towards the width. Width 3 and height 1 put the end points at -1 and
    // 1 with radius 0.5, which spans 3 in all.
    if (form == "segment")
        return ucpSegmentShape({height / 2 - width / 2, 0}, {width / 2 - height / 2, 0}, height / 2,
                               settings);
    // An unknown name is only logged; the unit then gets the circle, which ignores the height.
    if (form != "circle")
        LogOnce(LogLevel::Warning, "unit " + m_unit.m_data->name + " has an unknown collider: " + form);
    return ucpCircleShape(width / 2, settings);
}

// A corpse is a circle as wide as the collider, whatever shape the living unit had.
ucpShape UnitBody::GetDeadBodyShape(float width, bool sensor) const {
    ucpShapeSettings settings{.categories = DeadUnitsGroundLayer,
                              .mask = CollisionMasks::DeadUnitCollisionMask,
                              .mass = m_unit.m_data->unitMass,
                              .elasticity = 0.5f,
                              .collisionType = m_ownType};
    settings.sensor = sensor;
    return ucpCircleShape(width / 2, settings);
}

/// Whoever hears of its last contacts may give the unit another one meanwhile. That one goes, too.
void UnitBody::RemoveBody() {
    const Handle<ChipmunkBodyC> body = m_unit.m_cmb;
    if (!body) return;
    ChipmunkProS::RemoveBody(body);
    // If m_cmb was merely cleared, the inner call returns at its null check; if it holds a new
    // body, that one is removed in the same way.
    if (m_unit.m_cmb != body) RemoveBody();
}

void UnitBody::CreateBody(bool kinematic) {
    const float width = m_unit.m_data->colliderSizeWidth, height = m_unit.m_data->colliderSizeHeight;
    // The order matters: the filter and type setters treat the first shape as the main one. The
    // second is 0.2 larger in both sizes, so a circle of width 1 gets a sensor of radius 0.6
    // around its own 0.5.
    std::vector<ucpShape> shapes{GetCollisionShape(width, height, m_unit.m_data->trap),
                                 GetCollisionShape(width + 0.2f, height + 0.2f, true)};
    shapes.back().collisionType = CollisionType::Sensor;  // else two who meet would touch four times
    // The old body goes before m_cmb is overwritten, as RemoveBody() finds it through that field.
    RemoveBody();
    m_unit.m_cmb = kinematic ? ChipmunkProS::AddKinematicBody(m_unit.m_TC, shapes, m_unit.m_unitC)
                             : ChipmunkProS::AddDynamicBody(m_unit.m_TC, shapes, m_unit.m_unitC);
    // Unit::CollisionHandler() finds the other unit of a contact through this pointer.
    m_unit.m_cmb->customObject = &m_unit;
    ChipmunkProWrapper::ucpBodySetLinearDamp(m_unit.m_cmb->body, Vector2(GROUND_VELOCITY_DAMP));
}

void UnitBody::SetMainShapeFilter(uint32_t mask, uint32_t categories) {
    if (!m_unit.m_cmb) return;
    for (size_t i = 0; i < m_unit.m_cmb->shapes.size(); ++i)
        ChipmunkProS::SetShapeFilter(m_unit.m_cmb->shapes[i], i == 0 ? mask : 0, i == 0 ? categories : 0);
}

void UnitBody::UpdateCollisionShapeFilter(bool forceZero) {
    if (m_unit.m_removed) return;
    const bool inAir = m_unit.m_inAir || m_unit.m_flying;
    // Without a category no mask can match the shape. This covers the dead as well, unless they
    // left a corpse that is active.
    if (forceZero || m_unit.m_data->noCollisionsNoTargeting ||
        (m_unit.m_dead && !(m_unit.m_corpse && m_unit.m_corpseIsActive)))
        return SetMainShapeFilter(LevelBoundsLayer, 0);
    if (m_unit.m_dead)
        return inAir ? SetMainShapeFilter(kAirCorpseMask, DeadUnitsAirLayer)
                     : SetMainShapeFilter(kGroundCorpseMask, DeadUnitsGroundLayer);
    if (m_unit.m_data->structure || m_unit.m_data->trap) return;  // keep what they were made with

    uint32_t categories, mask;
    if (inAir) {
        mask = kAirMask;
        // Being invisible outranks being a buffer, so an invisible buffer is on the stealth layer.
        // In the air, m_flying leads there, too, while m_inAir alone does not.
        categories = m_unit.m_invisible > 0 || m_unit.m_flying
                         ? BySide(m_unit.m_enemy, PlayerAirStealthLayer, EnemyAirStealthLayer)
                     : m_unit.m_buffer ? BySide(m_unit.m_enemy, PlayerAirBuffLayer, EnemyAirBuffLayer)
                                       : BySide(m_unit.m_enemy, PlayerAirLayer, EnemyAirLayer);
    } else {
        mask = kGroundMask;
        categories = m_unit.m_invisible > 0
                         ? BySide(m_unit.m_enemy, PlayerGroundStealthLayer, EnemyGroundStealthLayer)
                     : m_unit.m_buffer ? BySide(m_unit.m_enemy, PlayerGroundBuffLayer, EnemyGroundBuffLayer)
                                       : BySide(m_unit.m_enemy, PlayerGroundLayer, EnemyGroundLayer);
    }
    // Must follow the choice above: it adds the hidden layer to the categories but replaces the
    // whole mask, so that a hidden unit no longer looks for ordinary ones.
    if (m_unit.m_data->ignoreCollisions || IsEthereal(&m_unit)) {
        categories |= inAir ? HiddenUnitAirLayer : HiddenUnitGroundLayer;
        mask = inAir ? kHiddenAirMask : kHiddenGroundMask;
    }
    // While collisions are disabled the categories are empty, whatever was worked out before.
    SetMainShapeFilter(mask, m_unit.m_disableCollisions > 0 ? 0 : categories);
}

// Changes the shape alone. m_ownType stays as it is, and with it the type that new handlers and
// shapes use.
void UnitBody::SetCollisionType(int type) {
    if (m_unit.m_cmb)
        ChipmunkProWrapper::ucpShapeSetCollisionType(m_unit.m_cmb->shapes.front().shapePtr, type);
}

void UnitBody::ForceCollisionLayerToUnTargetableCollisionWall() {
    // These layers last only until the next filter change; UpdateCollisionShapeFilter() can
    // overwrite them for a unit that is neither structure nor trap.
    SetMainShapeFilter(kStructureMask,
                       BySide(m_unit.m_enemy, PlayerUntargettableLayer, EnemyUntargettableLayer));
    m_unit.m_petrified = true;
    SetCollisionType(m_unit.m_enemy ? CollisionType::EnemyUnTargettable : CollisionType::PlayerUnTargettable);
}

void UnitBody::ForceCollisionShapeFilterToLevelBoundsLayer() {
    SetMainShapeFilter(LevelBoundsLayer, LevelBoundsLayer);
}

void UnitBody::ForceUnitToAirLayer() {
    // Goes straight to the plain air layer, even for a unit that is invisible or a buffer.
    SetMainShapeFilter(kAirMask, BySide(m_unit.m_enemy, PlayerAirLayer, EnemyAirLayer));
}

// Later checks outrank earlier ones: a trap is a trap even if it is also a structure or hidden,
// and a hidden structure counts as a hidden unit. m_enemyType is the opposing side's plain unit
// type in each case.
void UnitBody::SetCollisionTypes() {
    m_ownType = m_unit.m_enemy ? CollisionType::EnemyUnit : CollisionType::PlayerUnit;
    m_enemyType = m_unit.m_enemy ? CollisionType::PlayerUnit : CollisionType::EnemyUnit;
    if (m_unit.m_data->structure)
        m_ownType = m_unit.m_enemy ? CollisionType::EnemyStructure : CollisionType::PlayerStructure;
    if (m_unit.m_data->trap) {
        m_ownType = m_unit.m_enemy ? CollisionType::EnemyTrap : CollisionType::PlayerTrap;
    } else if (m_unit.m_data->ignoreCollisions || IsEthereal(&m_unit)) {
        m_ownType = m_unit.m_enemy ? CollisionType::EnemyHiddenUnit : CollisionType::PlayerHiddenUnit;
    }
}

void UnitBody::SetDamping(float damp) {
    if (m_unit.m_cmb) ChipmunkProWrapper::ucpBodySetLinearDamp(m_unit.m_cmb->body, Vector2(damp));
}

void UnitBody::CreateCorpse() {
    // The shape is made while the old body still stands. Its group is set separately, because
    // GetDeadBodyShape() leaves it out.
    ucpShape shape = GetDeadBodyShape(m_unit.m_data->colliderSizeWidth, m_unit.m_data->trap);
    shape.group = m_collisionGroup;
    RemoveBody();
    if (m_unit.m_removed) return;  // by whoever noticed that the body went
    m_unit.m_cmb = ChipmunkProS::AddDynamicBody(m_unit.m_TC, {shape}, m_unit.m_unitC.Get());
    m_unit.m_cmb->customObject = &m_unit;
    // Replaces the damping of a living unit, 0.001, with 0.315.
    SetDamping(DEAD_VELOCITY_DAMP);
}

}  // namespace Brindlemark
