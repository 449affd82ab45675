#pragma once

#include <cstdint>

#include "physics/ChipmunkProS.h"
#include "physics/CollisionTypes.h"

namespace Brindlemark {

class Unit;

/// What a unit bumps into others with, and is found by: the shapes of its body, whom they touch, and how fast
/// it comes to rest. The body itself, m_cmb, is in UnitState.
class UnitBody {
  public:
    static constexpr float GROUND_VELOCITY_DAMP = 0.001f, DEAD_VELOCITY_DAMP = 0.315f,
                           DEAD_UNROLLABLE_DAMP = 0.1f;

    explicit UnitBody(Unit& unit) : m_unit(unit) {}

    /// Kinds of contacts, by what the unit is and its side.
    void SetCollisionTypes();
    /// A kinematic one stands where it is, whoever pushes. A body that the unit has already goes.
    void CreateBody(bool kinematic);
    void CreateCorpse();
    void RemoveBody();
    void RecreatePhysicsForEarthWardenStoneMode(bool kinematic) { CreateBody(kinematic); }
    void SetDamping(float damp);

    /// After each change of what the layers depend on.
    void UpdateCollisionShapeFilter(bool forceZero);
    /// Of the first shape; the others touch nothing.
    void SetMainShapeFilter(uint32_t mask, uint32_t categories);
    /// Of the first shape, which alone tells of contacts.
    void SetCollisionType(int type);
    void ForceCollisionLayerToUnTargetableCollisionWall();
    void ForceCollisionShapeFilterToLevelBoundsLayer();
    void ForceUnitToAirLayer();

    uint32_t m_collisionGroup = 0;       ///< its own shapes never touch, nor do its queries find them
    int m_ownType = 0, m_enemyType = 0;  ///< CollisionType

  private:
    ucpShape GetCollisionShape(float width, float height, bool sensor) const;
    ucpShape GetDeadBodyShape(float width, bool sensor) const;

    Unit& m_unit;
};

}  // namespace Brindlemark
