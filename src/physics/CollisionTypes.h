#pragma once

#include <cstdint>

// What a shape is to those that it touches, and the framework's layers. The game's types go on where the
// framework's end, and share some of their names: qualify them.

namespace CollisionType {
enum : int { None = 0, Any = 1, AutoGeometry = 2, Unit = 3, Player = 4, Ground = 5, Sensor = 6 };
}

namespace Brindlemark::CollisionType {
/// Players' units are those on the left, whoever commands them.
enum : int {
    PlayerUnit = 20,
    EnemyUnit = 21,
    Sensor = 22,
    PlayerStructure = 23,
    EnemyStructure = 24,
    DeadUnit = 25,
    PlayerLevelEnd = 26,
    EnemyLevelEnd = 27,
    PlayerTrap = 28,
    EnemyTrap = 29,
    PlayerHiddenUnit = 30,
    EnemyHiddenUnit = 31,
    PlayerUnTargettable = 32,
    EnemyUnTargettable = 33,
};
}  // namespace Brindlemark::CollisionType

namespace CollisionHandlers {
inline constexpr uint32_t CP_LAYER_UNIT = 0x11, CP_LAYER_GROUND = 0x110, CP_QUERY_UNITS_ONLY = 0x1,
                          CP_LAYER_ALL = 0x11111111, CP_LAYER_AG = 0x101, CP_LAYER_AUTODECOS = 0x10000000;
}

/// What a unit's shapes are, and what queries look for. "Player" means those on the left, as above.
namespace Brindlemark::CollisionLayers {
enum : uint32_t {
    PlayerGroundLayer = 1 << 0,
    EnemyGroundLayer = 1 << 1,
    TargetingSensorLayer = 1 << 2,
    PlayerAirLayer = 1 << 3,
    EnemyAirLayer = 1 << 4,
    LevelBoundsLayer = 1 << 5,
    DeadUnitsGroundLayer = 1 << 6,
    DeadUnitsAirLayer = 1 << 7,
    PlayerStructureLayer = 1 << 8,
    EnemyStructureLayer = 1 << 9,
    AttackingSensorLayer = 1 << 10,
    PlayerGroundStealthLayer = 1 << 11,
    EnemyGroundStealthLayer = 1 << 12,
    PlayerAirStealthLayer = 1 << 13,
    EnemyAirStealthLayer = 1 << 14,
    PlayerGroundBuffLayer = 1 << 15,
    PlayerAirBuffLayer = 1 << 16,
    EnemyGroundBuffLayer = 1 << 17,
    EnemyAirBuffLayer = 1 << 18,
    PlayerProjectileShieldLayer = 1 << 19,
    EnemyProjectileShieldLayer = 1 << 20,
    HiddenUnitGroundLayer = 1 << 21,
    ProjectileCollisionLayer = 1 << 22,
    HiddenUnitAirLayer = 1 << 23,
    PlayerUntargettableLayer = 1 << 24,
    EnemyUntargettableLayer = 1 << 25,
};
}  // namespace Brindlemark::CollisionLayers

/// Layers that effects and projectiles look for together.
namespace Brindlemark::CollisionMasks {
using namespace CollisionLayers;
enum : uint32_t {
    Zero = 0,
    PlayerGroundMask = PlayerGroundLayer,
    PlayerAirMask = PlayerAirLayer,
    PlayerBufferGroundMask = PlayerGroundBuffLayer,
    PlayerBufferAirMask = PlayerAirBuffLayer,
    PlayerStealthGroundMask = PlayerGroundStealthLayer,
    PlayerStealthAirMask = PlayerAirStealthLayer,
    PlayerAllGroundMask = PlayerGroundMask | PlayerStealthGroundMask | PlayerBufferGroundMask,
    PlayerAllAirMask = PlayerAirMask | PlayerStealthAirMask | PlayerBufferAirMask,
    PlayerAllBufferMask = PlayerBufferGroundMask | PlayerBufferAirMask,
    PlayerMask = PlayerAllGroundMask | PlayerAllAirMask,
    EnemyGroundMask = EnemyGroundLayer,
    EnemyAirMask = EnemyAirLayer,
    EnemyBufferGroundMask = EnemyGroundBuffLayer,
    EnemyBufferAirMask = EnemyAirBuffLayer,
    EnemyStealthGroundMask = EnemyGroundStealthLayer,
    EnemyStealthAirMask = EnemyAirStealthLayer,
    EnemyAllGroundMask = EnemyGroundMask | EnemyStealthGroundMask | EnemyBufferGroundMask,
    EnemyAllAirMask = EnemyAirMask | EnemyStealthAirMask | EnemyBufferAirMask,
    EnemyAllBufferMask = EnemyBufferGroundMask | EnemyBufferAirMask,
    EnemyMask = EnemyAllGroundMask | EnemyAllAirMask,
    PlayerStructureMask = PlayerStructureLayer,
    EnemyStructureMask = EnemyStructureLayer,
    StructureMask = PlayerStructureMask | EnemyStructureMask,
    DeadUnitGroundMask = DeadUnitsGroundLayer,
    DeadUnitAirMask = DeadUnitsAirLayer,
    DeadUnitMask = DeadUnitGroundMask | DeadUnitAirMask,
    LevelBoundsMask = LevelBoundsLayer,
    TargetingSensorMask = TargetingSensorLayer,
    AttackingSensorMask = AttackingSensorLayer,
    PlayerProjectileShieldMask = PlayerProjectileShieldLayer,
    EnemyProjectileShieldMask = EnemyProjectileShieldLayer,
    HiddenUnitGroundCollisionMask = HiddenUnitGroundLayer,
    HiddenUnitAirCollisionMask = HiddenUnitAirLayer,
    /// What corpses bump into.
    DeadUnitCollisionMask = LevelBoundsLayer | DeadUnitsGroundLayer,
    ProjectileCollisionMask = ProjectileCollisionLayer,
};
}  // namespace Brindlemark::CollisionMasks
