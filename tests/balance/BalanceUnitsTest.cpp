#include <cmath>
#include <iostream>
#include <regex>

#include "Long.h"
#include "backend/bots/Opponents.h"
#include "backend/core/Call.h"
#include "data/Units.h"
#include "fights/Battlefield.h"

namespace Brindlemark {
namespace {

constexpr int kPower = 14, kRank = 15;
/// What there is to compare is dealt out to so many tests for each level, which run side by side.
const int kHands = WholeOrShort(16, 1);

/// Armies of the same power and level.
class BalanceUnits : public Battlefield, public testing::WithParamInterface<std::tuple<int, int>> {
  protected:
    using Kinds = std::vector<std::string>;

    /// Victories of an army; draws count half.
    struct Score {
        double won = 0;
        int fights = 0;
        double Share() const { return won / fights; }
        /// How far the share may easily be from the truth.
        double Luck() const { return 1 / std::sqrt(fights); }
    };

    void SetUp() override {
        m_rank = 5;
        Battlefield::SetUp();
        for (const Ref<Data::UnitGroupDataObject>& group : m_game->definitions->groups) {
            if (group->isLive && std::ranges::count(group->tags, "beginners") == 0)
                m_groups.push_back(group->name);
        }
    }

    /// Those of them that this test is to look at.
    std::vector<Kinds> Dealt(std::vector<Kinds> all) const {
        const char* wanted = std::getenv("VARNHOLD_GROUPS");
        const std::regex pattern(wanted ? wanted : "");
        std::erase_if(all, [&](const Kinds& kinds) {
            return !std::regex_search(kinds.front() + "," + kinds.back(), pattern);
        });
        std::vector<Kinds> dealt;
        for (size_t i = static_cast<size_t>(m_hand); i < all.size(); i += static_cast<size_t>(kHands))
            dealt.push_back(all[i]);
        return dealt;
    }

    /// Starts a comparison, which comes out the same whatever was compared before.
    Random StartOf(const Kinds& kinds) const {
        BrindlemarkUnitSystem::StartFrom({});
        return Random(Backend::SeedOf(kinds.front() + kinds.back() + std::to_string(m_level)));
    }

    /// A mixed one that has so many of the group.
    Backend::ArmyRows MixedArmy(const std::string& group, int count, Random& chance) const {
        for (;;) {
            Backend::ArmyRows rows = Backend::ComposeArmy(*m_game->definitions, {}, kRank, kPower, chance);
            int64_t found = 0;
            for (const std::vector<std::string>& row : rows)
                found += std::ranges::count(row, group);
            if (found == count) return rows;
        }
    }

    /// These kinds alone, each for about its share of the power.
    Backend::ArmyRows ArmyOf(const Kinds& kinds, const std::vector<double>& shares) const {
        std::vector<std::string> groups;
        std::vector<double> filled(kinds.size());
        for (int left = kPower;;) {
            size_t next = kinds.size();
            for (size_t i = 0; i < kinds.size(); ++i) {
                if (CostOf(kinds[i]) <= left && (next == kinds.size() || filled[i] < filled[next])) next = i;
            }
            if (next == kinds.size()) return Backend::LineUp(*m_game->definitions, groups);
            groups.push_back(kinds[next]);
            filled[next] += CostOf(kinds[next]) / shares[next];
            left -= CostOf(kinds[next]);
        }
    }

    /// Adds a fight to the first army's score, and answers what it won.
    double Fight(const Backend::ArmyRows& army, const Backend::ArmyRows& other, Score& score) {
        NewBattle();
        const Side side = score.fights++ % 2 == 0 ? Side::Left : Side::Right;
        AddArmy(army, m_level, side);
        AddArmy(other, m_level, side == Side::Left ? Side::Right : Side::Left);
        Start();
        const BattleFight::EndResult end = FightToTheEnd();
        const auto victory =
            side == Side::Left ? BattleFight::EndResult::Victory : BattleFight::EndResult::Defeat;
        const double won = end == victory ? 1 : end == BattleFight::EndResult::Draw ? 0.5 : 0;
        score.won += won;
        return won;
    }

    int CostOf(const std::string& group) const {
        return Backend::UnitGroup(*m_game->definitions, group).Cost();
    }

    void Print(const Kinds& kinds, const Score& score) const {
        std::cout << m_level << '\t' << kinds.front() << '\t' << (kinds.size() > 1 ? kinds.back() : "")
                  << '\t' << std::lround(100 * score.Share()) << " % of " << score.fights << std::endl;
    }

    const int m_level = std::get<0>(GetParam()), m_hand = std::get<1>(GetParam());
    std::vector<std::string> m_groups;
};

INSTANTIATE_TEST_SUITE_P(Levels, BalanceUnits,
                         testing::Combine(testing::ValuesIn(WholeOrShort(std::vector{1, 5, 10, 15},
                                                                         std::vector{10})),
                                          testing::Range(0, kHands)));

TEST_P(BalanceUnits, EachGroupIsWorthWhatItTakes) {
    // Most are within the limits so soon that more would tell nothing.
    const int least = WholeOrShort(40, 8), most = WholeOrShort(100, 8);
    std::vector<Kinds> all;
    for (const std::string& group : m_groups)
        all.push_back({group});
    for (const Kinds& kinds : Dealt(WholeOrShort(all, {{"GiantGroup"}}))) {
        const std::string& group = kinds.front();
        Random chance = StartOf(kinds);
        Score score;
        const auto isWithin = [&](double slack) { return std::abs(score.Share() - 0.5) <= 0.1 + slack; };
        while (score.fights < least || (score.fights < most && !isWithin(0)))
            Fight(MixedArmy(group, 1, chance), MixedArmy(group, 0, chance), score);
        Print(kinds, score);
        EXPECT_TRUE(isWithin(score.Luck())) << group << " wins " << score.Share();
    }
}

/// Whoever trains only these would need no others.
TEST_P(BalanceUnits, OneOrTwoKindsAloneDontBeatMixedArmies) {
    std::vector<Kinds> all;
    for (size_t i = 0; i < m_groups.size(); ++i) {
        all.push_back({m_groups[i]});
        for (size_t j = 0; j < i; ++j)
            all.push_back({m_groups[i], m_groups[j]});
    }
    // Wald's test: results add up until winning 45 % is clearly likelier than winning 75 %.
    const double victory = std::log(0.75 / 0.45), defeat = std::log(0.25 / 0.55), clear = -2;
    // Of so many pairs some are lucky for so long, which more fights tell.
    const int usual = WholeOrShort(60, 24), most = 4 * usual;
    const auto isTooMuch = [](const Score& score) { return score.Share() > 0.6 + score.Luck(); };
    for (const Kinds& kinds : Dealt(WholeOrShort(all, {{"BerserkerGroup", "WolfGroup"}}))) {
        Random chance = StartOf(kinds);
        std::vector<std::vector<double>> mixes = {{0.57, 0.43}, {0.43, 0.57}, {0.7, 0.3}, {0.3, 0.7}};
        if (kinds.size() == 1) mixes = {{1}};
        std::vector<Score> scores(mixes.size());
        const auto best = [&scores] { return std::ranges::max_element(scores, {}, &Score::fights); };
        double strength = 0;
        for (int fight = 0; strength > clear && (fight < usual || (fight < most && isTooMuch(*best())));
             ++fight) {
            // Whichever mix promises most, as a player would find it.
            const auto next = std::ranges::max_element(
                scores, {}, [](const Score& score) { return (score.won + 1) / (score.fights + 1); });
            const double won =
                Fight(ArmyOf(kinds, mixes[static_cast<size_t>(next - scores.begin())]),
                      Backend::ComposeArmy(*m_game->definitions, {}, kRank, kPower, chance), *next);
            strength += won * victory + (1 - won) * defeat;
        }
        if (strength <= clear) continue;
        Print(kinds, *best());
        EXPECT_FALSE(isTooMuch(*best()))
            << kinds.front() << " and " << kinds.back() << " win " << best()->Share();
    }
}

}  // namespace
}  // namespace Brindlemark
