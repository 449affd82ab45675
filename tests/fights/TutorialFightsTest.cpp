/*
 * Fights the battles of the tutorial in their order, many times each, and checks how often the
 * player wins and how long it takes. After each battle its lesson is learned, so the levels and
 * recruits carried by the fixture grow from one battle to the next. Each fight builds the army
 * anew from that state and varies only the places of the recruits and whatever chance decides.
 */
#include <numbers>

#include "Battlefield.h"
#include "Long.h"
#include "battle/modes/TutorialHandicap.h"

namespace Brindlemark {
namespace {

/// A player who follows each hint, and has an army of their own in the game's first places.
class TutorialFightsTest : public Battlefield {
  protected:
    static constexpr int kPlaces = 9;

    void SetUp() override {
        Battlefield::SetUp();
        for (const auto& row : m_game->tutorial->newArmy)
            m_first.insert(m_first.end(), row.begin(), row.end());
    }
    /// Somewhere in the ring that lessons show for archers at the back and for others in front.
    Vector2 PlaceOfRecruits(const std::string& group, int number) const {
        const BrindlemarkLevel& army = *m_battle->m_currentLevel;
        const Vector2 middle(-1 - army.m_editWidth * (group == "ArcherGroup" ? 0.75f : 0.25f), 0);
        // Number 0 of each nine is the middle of the ring and the other eight lie around it, 45
        // degrees apart: number 3 is at 135 degrees. Archers stand three quarters of the edit area
        // back, others one quarter.
        if (number % kPlaces == 0) return middle;
        const float angle = 2 * std::numbers::pi_v<float> * static_cast<float>(number) / (kPlaces - 1);
        return middle + 0.2f * army.m_editHeight * Vector2(std::cos(angle), std::sin(angle));
    }
    void AddOwnArmy(int number) {
        float row = -3;
        for (const std::string& group : m_first) {
            // A group that hasn't been trained has no level yet; looking it up adds a 0, which
            // counts as 1.
            AddGroup(group, std::max(m_levels[group], 1), {row, 0}, Side::Left);
            row -= 3;
        }
        // The number goes up with each recruit, so two of a kind don't share a place. Places
        // outside the edit area are pulled back in afterwards.
        for (const std::string& group : m_recruits)
            AddGroup(group, 1, PlaceOfRecruits(group, number++), Side::Left);
        m_battle->m_currentLevel->ClampPositionOfAllUnitGroupsToEditArea();
    }
    void Learn(const Backend::TutorialBattle& battle) {
        if (!battle.train.empty()) m_levels[battle.train] = battle.trainTo;
        if (battle.recruit.empty()) return;
        // The last lesson takes archers back for somebody who is worth more.
        if (battle.recruit == "ShieldbearerGroup") std::erase(m_recruits, "ArcherGroup");
        m_recruits.push_back(battle.recruit);
    }

    std::vector<std::string> m_first, m_recruits;
    std::map<std::string, int> m_levels;
};

TEST_F(TutorialFightsTest, WhoFollowsTheHintsLosesTheThirdBattleAndWinsTheOthers) {
    // A multiple of nine tries each place equally often, in 45 fights or 9.
    const int fights = WholeOrShort(5, 1) * kPlaces;
    int number = 0;
    for (const Ref<Backend::TutorialBattle>& battle : m_game->tutorial->battles) {
        SCOPED_TRACE(++number);
        // The first four battles are fought at rank 0, where the opponent gets a handicap after
        // the start, and the later ones at rank 1 without it.
        m_rank = number > 4;
        int won = 0, ticks = 0;
        for (int i = 0; i < fights; ++i) {
            NewBattle();
            AddOwnArmy(i);
            AddArmy(battle->army, battle->unitLevel, Side::Right);
            Start();
            if (m_rank == 0) GiveHandicap(m_battle->m_opponentLevel->GetAllUnitGroups(), number - 1);
            const bool hasWon = FightToTheEnd() == BattleFight::EndResult::Victory;
            won += hasWon;
            ticks += m_battle->m_ticks;
            // "Now let him come again!"
            if (number == 4) {
                EXPECT_GE(m_battle->m_ownUnitCount, 4) << "with the new archers at place " << i;
            }
        }
        // Of 45 fights at most 11 may be won in the third battle and at least 36 in the others.
        if (number == 3)
            EXPECT_LE(won, fights / 4);
        else
            EXPECT_GE(won, fights * 4 / 5);
        EXPECT_LE(ticks / fights, 50 * 50);
        Learn(*battle);
    }
}

}  // namespace
}  // namespace Brindlemark
