#include "Battlefield.h"
#include "Long.h"
#include "battle/modes/TutorialHandicap.h"

namespace Brindlemark {
namespace {

using TutorialFightsTest = Battlefield;

/// The army of a player who has followed each hint so far.
struct Learner {
    std::vector<std::string> groups;
    std::map<std::string, int> levels;
    int power = 0;

    void Learn(const Backend::TutorialBattle& battle) {
        if (!battle.recruit.empty()) groups.push_back(battle.recruit);
        if (!battle.train.empty()) levels[battle.train] = battle.trainTo;
        // The last lesson takes archers back for somebody who is worth more.
        if (battle.recruit == "ShieldbearerGroup") groups.erase(std::ranges::find(groups, "ArcherGroup"));
    }
};

TEST_F(TutorialFightsTest, WhoFollowsTheHintsLosesTheThirdBattleAndWinsTheOthers) {
    const int fights = WholeOrShort(20, 6);
    Learner player;
    for (const auto& row : m_game->tutorial->newArmy)
        player.groups.insert(player.groups.end(), row.begin(), row.end());
    int number = 0;
    for (const Ref<Backend::TutorialBattle>& battle : m_game->tutorial->battles) {
        ++number;
        int won = 0, ticks = 0;
        for (int i = 0; i < fights; ++i) {
            NewBattle();
            int place = 0;
            for (const std::string& group : player.groups) {
                const bool shoots = group == "ArcherGroup";
                const float y = 3.0f * static_cast<float>(place % 3 - 1) + 0.3f * static_cast<float>(i % 5);
                AddGroup(group, std::max(player.levels[group], 1), {shoots ? -9.0f : -5.0f, y}, Side::Left);
                ++place;
            }
            AddArmy(battle->army, battle->unitLevel, Side::Right);
            Start();
            if (number <= 4) GiveHandicap(m_battle->m_opponentLevel->GetAllUnitGroups(), number - 1);
            won += FightToTheEnd() == BattleFight::EndResult::Victory;
            ticks += m_battle->m_ticks;
        }
        if (number == 3)
            EXPECT_LE(won, fights / 4);
        else
            EXPECT_GE(won, fights * 4 / 5) << number;
        EXPECT_LE(ticks / fights, 50 * 50);
        player.Learn(*battle);
    }
}

}  // namespace
}  // namespace Brindlemark
