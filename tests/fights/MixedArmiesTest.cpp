/*
 * Sends pairs of randomly dealt armies against each other and finds out which kinds of unit stand
 * about idle. Deal() fills both sides from one deck that lasts from battle to battle. The tick
 * loop notes when a unit last struck or used an ability, and each battle's verdicts are added up
 * by unit name in counts. These sums decide both whether more battles are fought and whether the
 * test passes.
 */
#include <algorithm>
#include <cmath>
#include <map>
#include <ranges>

#include "Battlefield.h"
#include "Long.h"
#include "backend/bots/Opponents.h"
#include "backend/core/Call.h"
#include "battle/abilities/Ability.h"
#include "data/Units.h"

namespace Brindlemark {
namespace {

/// All groups that players can have, dealt out to armies like cards.
class MixedArmies : public Battlefield {
  protected:
    MixedArmies() { m_rank = 5; }

    // Draws without putting back, so a group returns only after a refill. A refill can come in the
    // middle of an army, which may then hold the same group twice.
    void Deal() {
        constexpr int kGroupsOfArmy = 5;
        for (const Side side : {Side::Left, Side::Right}) {
            std::vector<std::string> groups;
            for (int i = 0; i < kGroupsOfArmy; ++i) {
                if (m_deck.empty()) {
                    for (const Ref<Data::UnitGroupDataObject>& group : m_game->definitions->groups)
                        if (group->isLive) m_deck.push_back(group->name);
                }
                const auto card = m_deck.begin() + m_chance.Range(0, static_cast<int32_t>(m_deck.size()));
                groups.push_back(*card);
                // The name has been copied by now, which matters because erasing makes card
                // invalid.
                m_deck.erase(card);
            }
            AddArmy(Backend::LineUp(*m_game->definitions, groups), 5, side);
        }
    }

    Random m_chance{1};

  private:
    std::vector<std::string> m_deck;
};

/// Whether each strikes, shoots, heals or does whatever else it is there for.
TEST_F(MixedArmies, LeaveNobodyWithoutUse) {
    constexpr int kLongestPause = 7 * 60;  // of those who load or digest
    struct Watched {
        // A lastUse of -420 is overdue from the start: at tick 1, -420 < 1 - 420 holds. Free ticks
        // before a unit's first use therefore count against it.
        int free = 0, withoutUse = 0, lastUse = -kLongestPause;
        std::vector<float> cooldowns;
    };
    struct Count {
        int all = 0, withoutUse = 0;
        // The margin shrinks as cases add up: 3 of 3 are beyond chance (limit 2.6), but 2 of 2 are
        // not (limit 2.01). Of 100, it takes 41.
        bool IsBeyondChance() const { return withoutUse >= all * (0.3 + 1 / std::sqrt(all)); }
    };
    std::map<std::string, Count> counts;
    // Now and then a whole group stands behind the others. More battles tell whether it always does.
    const auto isUndecided = [&counts] {
        return std::ranges::any_of(std::views::values(counts), &Count::IsBeyondChance);
    };
    const int battles = WholeOrShort(60, 16), most = 6 * battles;
    // Extra battles end as soon as no kind is over its limit. A kind that stays over it uses up
    // all of them and then fails below.
    for (int battle = 0; battle < battles || (battle < most && isUndecided()); ++battle) {
        NewBattle();
        Deal();
        std::map<const Unit*, Watched> army;
        const auto& units = BrindlemarkUnitSystem::Get().m_singleUnits;
        // Slots are made before the first tick. An entry that first arises from a blow has none
        // and is judged by its blows alone.
        for (const Unit* unit : units)
            army[unit].cooldowns.resize(unit->m_abilities.size());
        Start();
        WatchBlows();
        int met = 0;
        for (int tick = 1; tick < 60 * 60 && !m_battle->m_ended; ++tick) {
            Tick();
            // Until the first blow the armies are still approaching, and nobody's idleness counts.
            if (met == 0 && !m_blows.empty()) met = tick;
            for (const Blow& blow : m_blows)
                army[blow.by].lastUse = tick;
            m_blows.clear();
            for (auto& [unit, watched] : army) {
                if (unit->m_dead || unit->m_removed) continue;
                for (size_t i = 0; i < watched.cooldowns.size(); ++i) {
                    const Ability& ability = *unit->m_abilities[i];
                    // A cooldown lower than one tick ago is taken as a use of the ability.
                    if (ability.m_animatedAbility && ability.m_currentCooldown < watched.cooldowns[i])
                        watched.lastUse = tick;
                    watched.cooldowns[i] = ability.m_currentCooldown;
                }
                // Ticks in which a unit is held back count neither for nor against it.
                const bool isFree = unit->m_preventAbilities == 0 && unit->m_preventMovement == 0 &&
                                    unit->m_locomotionState == UnitLocomotionState::Normal;
                if (met == 0 || !isFree) continue;
                ++watched.free;
                // With a last use at tick 100, tick 520 is still in time and 521 is not.
                watched.withoutUse += watched.lastUse < tick - kLongestPause;
            }
        }
        for (const auto& [unit, watched] : army) {
            const bool isKeg = unit->m_data->name == "PowderKegUnit";  // whose only use is its end
            if (isKeg || watched.free < 5 * 60) continue;              // it fell early
            Count& count = counts[unit->m_data->name];
            ++count.all;
            count.withoutUse += watched.withoutUse > watched.free / 2;
        }
    }
    // Without enough kinds in counts, the loop below would pass while proving little.
    EXPECT_GT(counts.size(), 30u);
    for (const auto& [name, count] : counts)
        EXPECT_FALSE(count.IsBeyondChance()) << name << ": " << count.withoutUse << " of " << count.all;
}

}  // namespace
}  // namespace Brindlemark
