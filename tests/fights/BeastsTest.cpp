/*
 * Sets groups of eagles, toads, treants and wolves against other groups and checks how they rise,
 * choose their prey, hold foes and finish a battle. A test adds its groups, calls Start() and then
 * moves the battle on tick by tick, collecting in sets or counters what it sees on the units,
 * because much of it lasts for a few ticks. The pointers come from UnitsOf() and are kept through
 * the whole battle, so dead units are skipped where their state would mislead. Tests that fight
 * more than once call NewBattle() before they add groups again.
 */
#include <set>

#include "Battlefield.h"
#include "battle/abilities/BuffManager.h"
#include "battle/units/AnimationManager.h"

namespace Brindlemark {
namespace {

using EndResult = BattleFight::EndResult;

class BeastsTest : public Battlefield {
  protected:
    // Up is the negative z of the graphics' own transform, hence the minus. On the ground the
    // height is exactly 0, and the tests compare with that.
    static float Height(const Unit* unit) {
        return -unit->m_graphicsTransformC->transform->LocalPosition().z;
    }
};

TEST_F(BeastsTest, EaglesStrikeFromTheSky) {
    const std::vector<Unit*> eagles = UnitsOf(AddGroup("EagleGroup", 5, {-6, 0}, Side::Left));
    AddGroup("ArcherGroup", 5, {-6, 0}, Side::Right);
    Start();
    std::set<const Unit*> flew, fought;
    for (int tick = 0; tick < 60 * 60 && !m_battle->m_ended; ++tick) {
        Tick();
        for (const Unit* eagle : eagles) {
            if (eagle->m_dead) continue;
            if (Height(eagle) > 4.9f) flew.insert(eagle);
            // An eagle strikes at height 0 while an ability is being animated. The dead were
            // skipped above, as they lie at that height too.
            if (Height(eagle) == 0 && eagle->m_animatingAbility) fought.insert(eagle);
        }
    }
    EXPECT_EQ(m_battle->GetEndResult(), EndResult::Victory);
    EXPECT_EQ(flew.size(), eagles.size());
    // Half of them is enough, since the battle may be won before the others have come down. The
    // division rounds down: of 5 eagles, 2 will do.
    EXPECT_GE(fought.size(), eagles.size() / 2);
}

TEST_F(BeastsTest, ToadsEatSmallUnitsAndJumpAtTheOthers) {
    AddGroup("ToadGroup", 5, {-6, 0}, Side::Left);
    const std::vector<Unit*> small = UnitsOf(AddGroup("SpearmanGroup", 5, {-6, 0}, Side::Right));
    AddGroup("GiantGroup", 1, {-10, 0}, Side::Right);
    Start();
    EXPECT_NE(FightToTheEnd(), EndResult::InProgress);
    // Looks at m_removed and not at m_dead, so a spearman whose body still lies there doesn't
    // count as eaten.
    EXPECT_GE(std::ranges::count_if(small, &Unit::m_removed), 3);
}

TEST_F(BeastsTest, ToadsShareOutTheirPrey) {
    const std::vector<Unit*> toads = UnitsOf(AddGroup("ToadGroup", 5, {-6, 0}, Side::Left));
    for (const float y : {4.0f, 6.0f})  // beside them, so that the same one is the closest to all
        AddGroup("SpearmanGroup", 5, {-6, y}, Side::Right);
    BrindlemarkUnitSystem::ForgetBattle();  // as it begins for an army that stood in the lobby
    Start();
    std::set<const Unit*> prey;
    for (int tick = 0; tick < 10 * 60; ++tick) {
        Tick();
        std::vector<const Unit*> targets;
        for (const Unit* toad : toads)
            if (!toad->m_dead && toad->m_target) targets.push_back(toad->m_target);
        prey.insert(targets.begin(), targets.end());
        // Brings equal pointers next to each other, as adjacent_find() compares neighbours alone:
        // {a, b, a} becomes {a, a, b}, and the pair shows that two toads want the same spearman.
        std::ranges::sort(targets);
        EXPECT_EQ(std::ranges::adjacent_find(targets), targets.end()) << "in tick " << tick;
    }
    // Without this the test would also pass if the toads had no targets at all.
    EXPECT_GE(prey.size(), toads.size());
}

TEST_F(BeastsTest, ToadsAttackABossTogether) {
    const std::vector<Unit*> toads = UnitsOf(AddGroup("ToadGroup", 5, {-6, 0}, Side::Left));
    const Unit* boss = UnitsOf(AddGroup("PalecrownGroup", 1, {-6, 0}, Side::Right))[0];
    Start();
    int together = 0;
    for (int tick = 0; tick < 16 * 60; ++tick) {
        Tick();
        // Adds 1 for a tick in which the boss is the target of all toads at once. One such tick
        // out of 960 is enough.
        together += std::ranges::all_of(toads, [boss](const Unit* toad) { return toad->m_target == boss; });
    }
    EXPECT_GT(together, 0) << "between the dead whom the boss calls";
}

TEST_F(BeastsTest, ToadsAllTurnToTheLastOne) {
    std::vector<Unit*> toads;
    for (const float y : {-2.0f, 2.0f})
        std::ranges::copy(UnitsOf(AddGroup("ToadGroup", 5, {-6, y}, Side::Left)), std::back_inserter(toads));
    Unit* giant = UnitsOf(AddGroup("GiantGroup", 5, {-6, 0}, Side::Right))[0];
    // So much health that the giant outlasts the twenty seconds below. Both values change, so that
    // it still counts as unhurt.
    giant->m_uli.maxHealth = giant->m_uli.health = 1e6f;
    Start();
    Tick(10 * 60);
    // The first ten seconds pass unwatched, so that the toads have time to reach the giant. What
    // counts is who strikes it after that.
    WatchBlows();
    Tick(10 * 60);
    std::set<const Unit*> strike;
    for (const Blow& blow : m_blows)
        if (blow.on == giant) strike.insert(blow.by);
    EXPECT_EQ(strike.size(), toads.size());
}

TEST_F(BeastsTest, TreesHoldWhoComesNear) {
    AddGroup("TreantGroup", 5, {-6, 0}, Side::Left);
    const std::vector<Unit*> foes = UnitsOf(AddGroup("GhoulGroup", 5, {-6, 0}, Side::Right));
    Start();
    std::set<const Unit*> held;
    for (int tick = 0; tick < 90 * 60 && !m_battle->m_ended; ++tick) {
        Tick();
        // Collects whoever was held at some time. The ghouls needn't be held together, and one
        // that is held twice counts once.
        for (const Unit* foe : foes)
            if (!foe->m_dead && foe->m_preventMovement > 0) held.insert(foe);
    }
    EXPECT_NE(m_battle->GetEndResult(), EndResult::InProgress);
    EXPECT_GE(held.size(), 4u);
}

TEST_F(BeastsTest, ATreeHoldsWhomAnotherLetsGo) {
    Unit* const tree = UnitsOf(AddGroup("TreantGroup", 1, {-6, 1}, Side::Left))[0];
    AddGroup("TreantGroup", 1, {-6, -1}, Side::Left);
    const std::vector<Unit*> foes = UnitsOf(AddGroup("SwordsmanGroup", 20, {-6, 0}, Side::Right));
    Start();
    // Two callbacks for the time after its death are the sign that both trees have hold of a foe.
    // Answers the end of the list while there is none, so check that before using it.
    const auto heldByBoth = [&] {
        return std::ranges::find_if(
            foes, [](const Unit* foe) { return foe->m_callbacks.m_afterDeathCallback.size() == 2; });
    };
    for (int tick = 0; tick < 20 * 60 && heldByBoth() == foes.end(); ++tick)
        Tick();
    ASSERT_NE(heldByBoth(), foes.end());
    const Unit* foe = *heldByBoth();
    tree->Die(nullptr, DamageType::Undefined, false, false, false);
    // The roots go at once with the tree that dies, although the other one had hold of the foe
    // too. That one has to root it anew within the 65 ticks below.
    ASSERT_FALSE(foe->m_buffManager->HasBuff("Rooted"));
    // A branch may throw it out of the roots later on.
    for (int tick = 0; tick < 65 && !foe->m_buffManager->HasBuff("Rooted"); ++tick)
        Tick();
    EXPECT_TRUE(foe->m_buffManager->HasBuff("Rooted"));
}

TEST_F(BeastsTest, ATreeLetsGoOfWhoJumpsAwayButNotWhenItWalksOn) {
    for (const bool isJump : {true, false}) {
        NewBattle();
        Unit* const tree = UnitsOf(AddGroup("TreantGroup", 1, {-6, 0}, Side::Left))[0];
        const std::vector<Unit*> foes = UnitsOf(AddGroup("SwordsmanGroup", 20, {-6, 0}, Side::Right));
        Start();
        const auto held = [&] {
            return std::ranges::find_if(
                foes, [](const Unit* foe) { return foe->m_buffManager->HasBuff("Rooted"); });
        };
        for (int tick = 0; tick < 20 * 60 && held() == foes.end(); ++tick)
            Tick();
        ASSERT_NE(held(), foes.end());
        const Unit* const foe = *held();
        // Either the foe leaves in one leap of 8, or the tree goes 8 steps of 1 with a tick after
        // each. The whole way is equally long, so what makes the difference is how far one goes
        // within a tick.
        const Unit* const moved = isJump ? foe : tree;
        for (int step = 0; step < (isJump ? 1 : 8); ++step) {
            const Vector2 place = ChipmunkProWrapper::ucpBodyGetPos(moved->m_cmb->body);
            ChipmunkProWrapper::ucpBodySetPos(moved->m_cmb->body, place - Vector2(isJump ? 8 : 1, 0));
            Tick();
        }
        Tick();
        EXPECT_EQ(foe->m_buffManager->HasBuff("Rooted"), !isJump);
    }
}

TEST_F(BeastsTest, NoneOfThemFightsForEver) {
    for (const char* own : {"EagleGroup", "ToadGroup", "TreantGroup"}) {
        // All 15 pairs, also beasts against their own kind. Healers and flyers are where a fight
        // could go on without a winner.
        for (const char* other : {"EagleGroup", "ToadGroup", "TreantGroup", "GolemGroup", "PriestGroup"}) {
            SCOPED_TRACE(std::string(own) + " against " + other);
            NewBattle();
            AddGroup(own, 5, {-6, 0}, Side::Left);
            AddGroup(other, 5, {-6, 0}, Side::Right);
            Start();
            EXPECT_NE(FightToTheEnd(), EndResult::InProgress);
        }
    }
}

TEST_F(BeastsTest, TheDeadFallFromTheSky) {
    Unit* const eagle = UnitsOf(AddGroup("EagleGroup", 5, {-6, 2}, Side::Left))[0];
    Unit* const wolf = UnitsOf(AddGroup("WolfGroup", 5, {-6, -2}, Side::Left))[0];
    AddGroup("GiantGroup", 5, {-6, 0}, Side::Right);
    Start();
    for (Unit* unit : {eagle, wolf}) {
        // Waits until the unit is high up, for ten seconds at most. The eagle is already falling
        // while the wolf's leap is awaited.
        for (int tick = 0; tick < 600 && Height(unit) < 4; ++tick)
            Tick();
        ASSERT_GE(Height(unit), 4);
        unit->Die(nullptr, DamageType::Melee, false, false, true);
    }
    Tick(180);
    for (Unit* unit : {eagle, wolf}) {
        EXPECT_TRUE(unit->m_corpseIsActive);
        EXPECT_EQ(Height(unit), 0);
    }
    eagle->Resurrect(nullptr, 1);
    Tick(2);
    // Height left over from before its death would show here, two ticks after it has risen.
    EXPECT_LT(Height(eagle), 1) << "it takes off anew";
}

TEST_F(BeastsTest, ToadsOnlyTurnToThoseTheyWant) {
    const std::vector<Unit*> toads = UnitsOf(AddGroup("ToadGroup", 5, {-5, 0}, Side::Left));
    AddGroup("WolfGroup", 5, {-5, 2}, Side::Right);
    AddGroup("SwarmerGroup", 5, {-8, 0}, Side::Right);
    AddGroup("SwarmerGroup", 5, {-6, -2}, Side::Right);
    Start();
    int turns = 0;
    // All begin as not flipped, so a toad that is flipped after the first tick counts as having
    // turned.
    std::vector<bool> looked(toads.size());
    for (int tick = 0; tick < 900 && !m_battle->m_ended; ++tick) {
        Tick();
        for (size_t i = 0; i < toads.size(); ++i) {
            const bool hasTurned = looked[i] != toads[i]->m_flipped;
            // Has to come before the line that skips. Otherwise a turn made in the air would count
            // later, when the toad is on the ground again and may have no target.
            looked[i] = toads[i]->m_flipped;
            if (!hasTurned || toads[i]->m_dead || Height(toads[i]) > 0) continue;
            ++turns;
            EXPECT_TRUE(toads[i]->m_target) << "toad " << i << " in tick " << tick;
        }
    }
    // Makes sure that the check in the loop was reached at all.
    EXPECT_GT(turns, 0);
}

TEST_F(BeastsTest, WinnersComeDownToCelebrate) {
    for (const char* group : {"EagleGroup", "WolfGroup"}) {
        SCOPED_TRACE(group);
        NewBattle();
        Unit* const winner = UnitsOf(AddGroup(group, 5, {-6, 0}, Side::Left))[0];
        const std::vector<Unit*> enemies = UnitsOf(AddGroup("GiantGroup", 5, {-6, 0}, Side::Right));
        Start();
        for (int tick = 0; tick < 600 && Height(winner) < 4; ++tick)
            Tick();
        // The last enemies go while the winner is still in the air, so it has to come down without
        // anyone to strike.
        for (Unit* enemy : enemies)
            enemy->EmergencyKill();
        Tick(2);
        // It mustn't drop to the ground at once: two ticks later it is still up, and a second
        // after that it stands there and celebrates.
        EXPECT_GE(Height(winner), 4);
        Tick(60);
        EXPECT_EQ(Height(winner), 0);
        EXPECT_EQ(winner->m_animation->m_currentAnimation, "Haka");
    }
}

}  // namespace
}  // namespace Brindlemark
