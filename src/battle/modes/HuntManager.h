#pragma once

#include <bitset>
#include <optional>
#include <set>
#include <vector>

#include "data/Events.h"

namespace Brindlemark {

class Unit;
class UnitGroupData;

/// Counts what units do for the player's hunt contracts. Only hunting battles have one.
class HuntManager final : public Object {
  public:
    TYPE_NAME(HuntManager)
    using Deed = Data::HuntLogicTypes;

    explicit HuntManager(const Data::PlayerHuntDataObject& hunt);

    /// In the battle that the units are in, if it counts. Either can be none.
    static void Report(const Unit* source, const Unit* target, Deed deed, int amount = 1);
    /// The battle is over: what it takes all of it for counts now, and nothing that comes later.
    void Settle(bool isWon);
    /// What has counted, by goal.
    Data::HuntBattleTriggerDataObject* Results() const;

  private:
    /// What one unit group does to another. Contracts name several groups for both, and may share goals.
    struct Goal {
        bool operator==(const Goal& other) const;

        Ref<const UnitGroupData> source, target;  ///< any target when none
        Deed deed = Deed::Kill;
        int least = 0;  ///< that one deed, or the whole battle, has to reach
        int count = 0;
        std::optional<int> sum;  ///< of the whole battle; absent before the first deed
        std::set<int> units;     ///< that were healed
    };

    void AddGoals(const Data::HuntLogicDataObject& logic);
    static void Count(Goal& goal, const Unit* source, const Unit* target, int amount);

    std::vector<Goal> m_goals;
    std::bitset<32> m_deeds;  ///< that any goal asks for
};

}  // namespace Brindlemark
