/*
 * Fights many battles between armies of equal power and fails when one choice of units wins too
 * large or too small a share. The armies come from a seeded random source or from a fixed set of
 * kinds; Won sets them against each other in a new battle each time and returns the first one's
 * share. The bounds are widened by Luck, so that the fewer the battles, the more a result may
 * stray. The test parameter is the units' level and also the seed.
 */
#include <cmath>
#include <functional>
#include <iostream>

#include "Battlefield.h"
#include "Long.h"
#include "backend/bots/Opponents.h"
#include "backend/core/Call.h"
#include "data/Units.h"

namespace Brindlemark {
namespace {

/// Armies of the same power and level.
class BalanceUnits : public Battlefield, public testing::WithParamInterface<int> {
  protected:
    static constexpr int kPower = 14, kRank = 15;

    void SetUp() override {
        // Has to precede the base's SetUp, which already opens a battle with this rank.
        m_rank = 5;
        Battlefield::SetUp();
        for (const Ref<Data::UnitGroupDataObject>& group : m_game->definitions->groups) {
            if (group->isLive && std::ranges::count(group->tags, "beginners") == 0)
                m_groups.push_back(group->name);
        }
    }

    /// A mixed one that has so many of the group.
    Backend::ArmyRows MixedArmy(const std::string& group, int count, Random& chance) const {
        // Armies are drawn until one fits, so the composer must be able to produce this count or
        // the loop doesn't end. Rejected armies advance the random source too.
        for (;;) {
            Backend::ArmyRows rows = Backend::ComposeArmy(*m_game->definitions, {}, kRank, kPower, chance);
            int64_t found = 0;
            for (const std::vector<std::string>& row : rows)
                found += std::ranges::count(row, group);
            if (found == count) return rows;
        }
    }

    /// One of these kinds alone, each for the same share of the power.
    Backend::ArmyRows ArmyOf(const std::vector<std::string>& kinds) const {
        std::vector<std::string> groups;
        std::vector<int> power(kinds.size());
        // Buys one group at a time for the kind that has had the least power so far, among those
        // that still fit. With costs 3 and 4 and 14 to spend, the picks are 3, 4, 3, 4, which
        // leaves 6 and 8. Costs must be above zero, or nothing would use up what is left.
        for (int left = kPower;;) {
            size_t next = kinds.size();
            for (size_t i = 0; i < kinds.size(); ++i) {
                if (CostOf(kinds[i]) <= left && (next == kinds.size() || power[i] < power[next])) next = i;
            }
            if (next == kinds.size()) return Backend::LineUp(*m_game->definitions, groups);
            groups.push_back(kinds[next]);
            power[next] += CostOf(kinds[next]);
            left -= CostOf(kinds[next]);
        }
    }

    /// The share of the battles that the first army won; draws count half. It ends early, with less, once that
    /// can't be more than `sought` any longer.
    double Won(const std::function<Backend::ArmyRows()>& army,
               const std::function<Backend::ArmyRows()>& other, int level, int fights, double sought = 0) {
        double won = 0;
        for (int i = 0; i < fights; ++i) {
            NewBattle();
            // The first army changes sides after each battle, so an advantage of one side evens
            // out over an even number of fights.
            const Side side = i % 2 == 0 ? Side::Left : Side::Right;
            AddArmy(army(), level, side);
            AddArmy(other(), level, side == Side::Left ? Side::Right : Side::Left);
            Start();
            const BattleFight::EndResult end = FightToTheEnd();
            const auto victory =
                side == Side::Left ? BattleFight::EndResult::Victory : BattleFight::EndResult::Defeat;
            won += end == victory ? 1 : end == BattleFight::EndResult::Draw ? 0.5 : 0;
            // Stops when even winning all the remaining battles wouldn't exceed the sought share.
            // With 8 fights and 0.6 the mark is 4.8, so four losses at the start end it, as only 4
            // wins remain possible. The division below still uses all the fights, which keeps the
            // result at or below the sought share.
            if (won + fights - i - 1 <= sought * fights) break;
        }
        return won / fights;
    }

    /// How far a share of so many fights may easily be from the truth.
    static double Luck(int fights) { return 1 / std::sqrt(fights); }

    int CostOf(const std::string& group) const {
        return Backend::UnitGroup(*m_game->definitions, group).Cost();
    }

    std::vector<std::string> m_groups;
};

INSTANTIATE_TEST_SUITE_P(Levels, BalanceUnits,
                         testing::ValuesIn(WholeOrShort(std::vector{1, 5, 10, 15}, std::vector{10})));

TEST_P(BalanceUnits, EachGroupIsWorthWhatItTakes) {
    const int fights = WholeOrShort(100, 8);
    const std::vector<std::string> some = {"GiantGroup"};
    std::cout << "level\tgroup\twon %\n";
    for (const std::string& group : WholeOrShort(m_groups, some)) {
        // Seeded anew for each group, so its result doesn't depend on which groups ran before.
        // Both armies draw from this one source in turn.
        Random chance(GetParam());
        const double won = Won([&] { return MixedArmy(group, 1, chance); },
                               [&] { return MixedArmy(group, 0, chance); }, GetParam(), fights);
        std::cout << GetParam() << '\t' << group << '\t' << std::lround(100 * won) << std::endl;
        EXPECT_GE(won, 0.4 - Luck(fights)) << group;
        EXPECT_LE(won, 0.6 + Luck(fights)) << group;
    }
}

/// Whoever trains only these would need no others.
TEST_P(BalanceUnits, OneOrTwoKindsAloneDontBeatMixedArmies) {
    using Kinds = std::vector<std::string>;
    std::vector<Kinds> all;
    for (size_t i = 0; i < m_groups.size(); ++i) {
        // With j up to i, each pair comes up once and each kind also alone: three groups give six
        // entries.
        for (size_t j = 0; j <= i; ++j)
            all.push_back(i == j ? Kinds{m_groups[i]} : Kinds{m_groups[i], m_groups[j]});
    }
    const std::vector<Kinds> some = {{"BerserkerGroup", "WolfGroup"}};
    const int trial = 8, fights = WholeOrShort(60, trial);
    for (const Kinds& kinds : WholeOrShort(all, some)) {
        Random chance(GetParam());
        const auto fight = [&](int count, double sought) {
            return Won([&] { return ArmyOf(kinds); },
                       [&] { return Backend::ComposeArmy(*m_game->definitions, {}, kRank, kPower, chance); },
                       GetParam(), count, sought);
        };
        // Most lose so often that few fights tell.
        double won = fight(trial, 0.6);
        // Of 8 battles, 4.5 points (0.56) drop the kinds here, while 5 points (0.63) call for a
        // closer look.
        if (won <= 0.6) continue;
        // The longer run replaces the trial's result and continues with the same random source, so
        // it meets new armies. A sought share of 0 lets it run on as long as a win is possible.
        if (fights > trial) won = fight(fights, 0);
        std::cout << GetParam() << '\t' << kinds.front() << '\t' << kinds.back() << '\t'
                  << std::lround(100 * won) << std::endl;
        EXPECT_LE(won, 0.6 + Luck(fights)) << kinds.front() << " and " << kinds.back();
    }
}

}  // namespace
}  // namespace Brindlemark
