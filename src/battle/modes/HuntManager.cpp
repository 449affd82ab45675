/*
 * Turns the player's ongoing hunt contracts into goals and counts the deeds that match them.
 * Report finds the battle's manager through one of the units, drops deeds that no goal asks for
 * and passes the rest to Count. Some deeds count at once; others are gathered over the battle and
 * judged in Settle, so Results is complete only after that.
 */
#include "battle/modes/HuntManager.h"

#include <algorithm>

#include "battle/modes/BattleFight.h"
#include "battle/units/BrindlemarkUnitSystem.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroup.h"

namespace Brindlemark {

namespace {

using enum Data::HuntLogicTypes;

// Each judges every report by itself, Summed adds up the amounts of the battle, ByUnit counts
// different targets, and AtVictory waits for the outcome.
enum class Counting { Each, Summed, ByUnit, AtVictory };

// Deeds that are not listed here are counted one by one.
constexpr struct {
    Data::HuntLogicTypes deed;
    Counting counting;
} kNotCountedEach[] = {{RegenerateBarrier, Counting::Summed},
                       {GetStackedBuffs, Counting::Summed},
                       {ShootProjectile, Counting::Summed},
                       {Heal, Counting::ByUnit},
                       {WinBattleAgainst, Counting::AtVictory}};

Counting CountingOf(Data::HuntLogicTypes deed) {
    for (const auto& other : kNotCountedEach) {
        if (other.deed == deed) return other.counting;
    }
    return Counting::Each;
}

/// By name: definitions are made anew when the game comes back from the background, and armies keep theirs.
bool IsOf(const Unit* unit, const UnitGroupData& group) {
    return unit && unit->m_parent && unit->m_parent->m_data->name == group.name;
}

size_t BitOf(Data::HuntLogicTypes deed) {
    // The value has to stay below the 32 bits of m_deeds; beyond them, set and test throw.
    return static_cast<size_t>(deed);
}

/// Also those that came during the battle.
bool HasFought(const UnitGroupData& group, bool isEnemy) {
    const auto& groups = BrindlemarkUnitSystem::Get().m_unitGroups;
    for (const UnitGroup* fought : groups) {
        if (fought->m_data->name == group.name && fought->m_enemy == isEnemy) return true;
    }
    return false;
}

}  // namespace

bool HuntManager::Goal::operator==(const Goal& other) const {
    // Compares what is asked for, not what has been counted, so that AddGoals can find duplicates.
    return source == other.source && target == other.target && deed == other.deed && least == other.least;
}

HuntManager::HuntManager(const Data::PlayerHuntDataObject& hunt) {
    for (const Ref<Data::HuntContractDataObject>& contract : hunt.contracts) {
        if (contract->IsOngoing() && contract->logic) AddGoals(*contract->logic);
    }
}

void HuntManager::AddGoals(const Data::HuntLogicDataObject& logic) {
    const std::optional<Deed> deed = ParseEnum<Deed>(logic.logicType.Value());
    // A logic type that doesn't parse adds no goals.
    if (!deed) return;
    const bool isForAny = logic.targetUnit.Value().empty();
    // For any target, the single entry lets the inner loop run once and make a goal whose target
    // is null.
    const std::vector<std::string> targets =
        isForAny ? std::vector<std::string>{""} : logic.targetUnitInterests;
    // Each source is paired with each target: 2 sources and 3 targets make up to 6 goals.
    for (const std::string& source : logic.sourceUnitInterests) {
        for (const std::string& target : targets) {
            const Goal goal{.source = UnitDatabase::GetUnitGroup(source),
                            .target = isForAny ? nullptr : UnitDatabase::GetUnitGroup(target),
                            .deed = *deed,
                            .least = logic.subAmount};
            const bool isKnown = goal.source && (isForAny || goal.target);
            // Contracts that ask for the same thing share one goal, or each deed would count
            // twice.
            if (!isKnown || std::ranges::count(m_goals, goal) > 0) continue;
            m_goals.push_back(goal);
            m_deeds.set(BitOf(*deed));
        }
    }
}

void HuntManager::Report(const Unit* source, const Unit* target, Deed deed, int amount) {
    // Either unit leads to the battle, so a report may lack one of them.
    const Unit* unit = source ? source : target;
    HuntManager* hunt = unit && unit->m_battleState ? unit->m_battleState->m_huntManager.Get() : nullptr;
    if (!hunt || !hunt->m_deeds.test(BitOf(deed))) return;
    for (Goal& goal : hunt->m_goals) {
        // A goal needs its source, so a report without one matches nothing. A report without a
        // target, such as FreezeMultiple, matches only goals that take any target.
        if (goal.deed == deed && IsOf(source, *goal.source) && (!goal.target || IsOf(target, *goal.target)))
            Count(goal, source, target, amount);
    }
}

void HuntManager::Count(Goal& goal, const Unit* source, const Unit* target, int amount) {
    switch (CountingOf(goal.deed)) {
        case Counting::Each:
            // Adds 1 or 0, not the amount: with least = 2, a report of 3 adds 1 and a report of 1
            // adds nothing.
            goal.count += amount >= goal.least;
            break;
        case Counting::Summed: {
            // The barriers with which they come don't count.
            const bool hasBarriers = goal.deed == RegenerateBarrier;
            // Set at the first report only. With 5 living units of the group the sum starts at -5,
            // so five reports of 1 bring it to 0 and the sixth is the first to count.
            if (!goal.sum)
                goal.sum =
                    hasBarriers ? -source->m_battleState->CurrentUnitCountForPlayer(goal.source->name) : 0;
            *goal.sum += amount;
            break;
        }
        case Counting::ByUnit:
            // A set, so healing the same unit twice counts once. The target must be given, even if
            // the goal takes any.
            goal.units.insert(target->m_unitId);
            goal.sum = static_cast<int>(goal.units.size());
            break;
        case Counting::AtVictory:
            break;
    }
}

void HuntManager::Settle(bool isWon) {
    // With no bits left, Report drops whatever comes afterwards.
    m_deeds.reset();
    for (Goal& goal : m_goals) {
        // Goals counted one by one never get a sum, so they come out false here and keep their
        // count.
        const bool isReached =
            goal.deed == WinBattleAgainst
                ? isWon && goal.target && HasFought(*goal.source, false) && HasFought(*goal.target, true)
                : goal.sum && *goal.sum >= goal.least;
        // At most one for the whole battle: a sum of 30 with least = 10 adds 1, not 3. A second
        // call would add it again, so settle once.
        goal.count += isReached;
    }
}

Data::HuntBattleTriggerDataObject* HuntManager::Results() const {
    auto* results = New<Data::HuntBattleTriggerDataObject>();
    for (const Goal& goal : m_goals) {
        // Goals that were not reached are left out of the results.
        if (goal.count < 1) continue;
        auto* result = New<Data::HuntLogicDataObject>();
        result->sourceUnit = goal.source->name;
        if (goal.target) result->targetUnit = goal.target->name;
        result->logicType = EnumText(goal.deed);
        result->subAmount = goal.least;
        result->amount = goal.count;
        results->results.emplace_back(result);
    }
    return results;
}

}  // namespace Brindlemark
