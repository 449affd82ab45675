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
