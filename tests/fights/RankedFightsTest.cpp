/*
 * Lets the army of a new player fight composed armies many times over and checks that the number
 * of victories stays within bounds; the last test looks at the skins that rivals wear. Each fight
 * takes a new battle, both armies, Start and FightToTheEnd in this order, while one seeded Random
 * runs on through all fights of a test.
 */
#include "Battlefield.h"
#include "Long.h"
#include "backend/bots/Opponents.h"
#include "data/Cosmetics.h"
#include "data/Level.h"

namespace Brindlemark {
namespace {

using RankedFightsTest = Battlefield;

TEST_F(RankedFightsTest, ANewPlayersArmyIsAMatchForThoseOfHigherRanks) {
    constexpr int kLongFight = 50 * 60;  // in ticks
    Random chance(1);
    const int fights = WholeOrShort(120, 18), luck = WholeOrShort(0, 2);
    int won = 0, tooLong = 0;
    for (int i = 0; i < fights; ++i) {
        NewBattle();
        AddArmy(m_game->newArmy, 1, Side::Left);
        // The ranks go from 2 to 7 in turn.
        AddArmy(Backend::ComposeArmy(*m_game->definitions, {}, 2 + i % 6, 12, chance), 2, Side::Right);
        Start();
        won += FightToTheEnd() == BattleFight::EndResult::Victory;
        tooLong += m_battle->m_ticks > kLongFight;
    }
    // Between 30 and 90 of 120 fights must be won. For 18 fights the quarter is 4, and a luck of 2
    // widens the bounds to 2 and 16.
    EXPECT_GE(won, fights / 4 - luck);
    EXPECT_LE(won, fights - fights / 4 + luck);
    EXPECT_LE(tooLong, fights / 10);
}

TEST_F(RankedFightsTest, ANewPlayerMostlyWinsTheFirstBattle) {
    Random chance(2);
    const int fights = WholeOrShort(60, 12);
    int won = 0;
    for (int i = 0; i < fights; ++i) {
        NewBattle();
        AddArmy(m_game->newArmy, 1, Side::Left);
        const int power = static_cast<int>(12 * Backend::ShareForWins(0));
        AddArmy(Backend::ComposeArmy(*m_game->definitions, {}, 2, power, chance), 1, Side::Right);
        Start();
        won += FightToTheEnd() == BattleFight::EndResult::Victory;
    }
    // That is 45 of 60 fights, or 9 of 12.
    EXPECT_GE(won, fights * 3 / 4);
}

TEST_F(RankedFightsTest, OpponentsCallSkeletonsInTheirOwnColours) {
    const Ref<Data::LevelMeta> army = New<Data::LevelMeta>();
    army->skins.Edit().Set("SkeletonUnit", "emberSkeleton");  // left over from another necromancer
    Backend::DressAsRivals(*m_game->definitions, *army);
    army->GetUnitSkinAssetNames({"NecromancerUnit"});
    EXPECT_EQ(army->GetSelectedSkinForUnit("SkeletonUnit")->skinID, "rival_skeleton");
}

}  // namespace
}  // namespace Brindlemark
