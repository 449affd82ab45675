#pragma once

#include <cstdint>
#include <string>

namespace Brindlemark {

class Unit;

/// Turns the words by which data names targets into layers.
class CollisionMaskTable {
  public:
    /// Words between commas, such as "EnemyGround,EnemyStructure", seen from the applier's side; without an
    /// applier, from the right side when isEnemy.
    static uint32_t GetCollisionMask(const std::string& targetMask, const Unit* applier, bool isEnemy);
};

}  // namespace Brindlemark
