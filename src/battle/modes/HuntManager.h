#pragma once

#include <string>

#include "base/Object.h"

namespace Brindlemark {

class Unit;

namespace Data {
/// What hunt contracts count.
enum class HuntLogicTypes {
    Kill = 0,
    KillMultiple = 1,
    InstaKill = 2,
    KillWithReflect = 3,
    KillFrozen = 4,
    KillPoison = 5,
    Knockback = 7,
    Pushback = 8,
    Freeze = 9,
    FreezeMultiple = 10,
    Poison = 11,
    PoisonMultiple = 12,
    Burn = 13,
    BurnMultiple = 14,
    MindControl = 15,
    Survive = 16,
    SlowDown = 17,
    WalkOnMindshrooms = 20,
    Resurrect = 21,
    GetStackedBuffs = 22,
    Heal = 23,
    ShootProjectile = 24,
    Bless = 25,
    Devour = 26,
    KillWhileSlowed = 27,
};
}  // namespace Data

/// Counts what happens in a battle for the player's hunt contracts. Battles without contracts have none that
/// count.
class HuntManager : public Object {
  public:
    TYPE_NAME(HuntManager)
    /// Whether a contract needs triggers of that category: 0 for kills, 1 for buffs, 2 for special cases.
    bool CategorySetContains(int category) const { return false; }
    /// In the battle that they are in, if any. Either can be none.
    static void HuntTrigger(const Unit* source, const Unit* target, Data::HuntLogicTypes logic,
                            int amount = 1);
    /// Source and target are names of unit groups; empty for none.
    void ProgressTowardsHuntTrigger(const std::string& source, const std::string& target,
                                    Data::HuntLogicTypes logic, int amount) {}
};

}  // namespace Brindlemark
