/*
 * Fights battles with the game's own groups and checks rules that hold for any of them: who wins,
 * what healing, charges, stuns and spells do, that the statistics add up, that a seed repeats a
 * battle and that nothing piles up between battles. Two helpers fill the field, one with mirrored
 * armies and one with each live group. Tests then call Start and tick, reading unit state,
 * recorded blows or a digest between ticks. Where blows matter, WatchBlows comes after Start, and
 * m_blows is cleared whenever earlier blows must not count.
 */
#include <cmath>
#include <map>
#include <set>

#include "Battlefield.h"
#include "Long.h"
#include "battle/projectiles/Projectile.h"
#include "battle/units/AnimationManager.h"
#include "battle/units/UnitData.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroupData.h"
#include "data/Match.h"
#include "engine/Scene.h"
#include "engine/Skeleton.h"

namespace Brindlemark {
namespace {

using EndResult = BattleFight::EndResult;

class FightsTest : public Battlefield {
  protected:
    /// Both sides have the same groups, opposite each other.
    void AddArmies(int groups) {
        // After fifteen groups the names begin again, so an army of 20 has its first five kinds
        // twice.
        constexpr const char* kNames[] = {
            "SpearmanGroup", "SwordsmanGroup",   "WolfGroup",      "ArcherGroup", "KnightGroup",
            "GhoulGroup",    "PriestGroup",      "BerserkerGroup", "GiantGroup",  "FireMageGroup",
            "AssassinGroup", "NecromancerGroup", "EagleGroup",     "ToadGroup",   "TreantGroup"};
        for (int i = 0; i < groups; ++i) {
            // Five groups per column, 3 apart, and columns 4 apart going backwards. Group 7 stands
            // in column 1 at place 2, which gives x = -8 and y = 0.
            const Vector2 place(-4.0f - static_cast<float>(i / 5) * 4, static_cast<float>(i % 5) * 3 - 6);
            for (const Side side : {Side::Left, Side::Right})
                AddGroup(kNames[static_cast<size_t>(i) % std::size(kNames)], 5, place, side);
        }
    }
    /// Every group that players can have, by turns on the given sides.
    std::vector<Unit*> AddAllGroups(const std::vector<Side>& sides) {
        std::vector<Unit*> units;
        size_t count = 0;
        for (const UnitGroupData* group : UnitDatabase::GetUnitGroups()) {
            if (!group->isLive) continue;
            // With two sides, two successive groups share a place and so face each other. The
            // group with count 13 gets place 6, hence x = -7 and y = -3, on the second side.
            const auto place = static_cast<float>(count / sides.size());
            const Vector2 at(-4 - std::floor(place / 5) * 3, std::fmod(place, 5.0f) * 3 - 6);
            std::ranges::copy(UnitsOf(AddGroup(group->name, 5, at, sides[count % sides.size()])),
                              std::back_inserter(units));
            ++count;
        }
        return units;
    }
};

TEST_F(FightsTest, GroupsFightUntilOneSideHasFallen) {
    UnitGroup* strong = AddGroup("SpearmanGroup", 10, {-6, 0}, Side::Left);
    UnitGroup* weak = AddGroup("SpearmanGroup", 1, {-6, 0}, Side::Right);
    // Makes sure that the strong group starts with several soldiers, so that survivors at the end
    // mean something.
    EXPECT_GT(Living(strong), 5);
    Start();
    EXPECT_EQ(FightToTheEnd(), EndResult::Victory);
    EXPECT_GT(Living(strong), 0);
    EXPECT_EQ(Living(weak), 0);
}

TEST_F(FightsTest, HealersKeepALineAliveThatFallsWithoutThem) {
    // The same fight twice, level 5 against level 7. The priests are the one difference, so the
    // opposite results must be due to them.
    for (const bool hasHealers : {false, true}) {
        NewBattle();
        UnitGroup* line = AddGroup("SwordsmanGroup", 5, {-6, 0}, Side::Left);
        if (hasHealers) AddGroup("PriestGroup", 5, {-7.5f, 0}, Side::Left);
        AddGroup("SwordsmanGroup", 7, {-6, 0}, Side::Right);
        Start();
        EXPECT_EQ(FightToTheEnd(), hasHealers ? EndResult::Victory : EndResult::Defeat);
        EXPECT_EQ(Living(line) > 0, hasHealers);
    }
}

TEST_F(FightsTest, AChargeThrowsUnitsBack) {
    AddGroup("KnightGroup", 5, {-6, 0}, Side::Left);
    const std::vector<Unit*> line = UnitsOf(AddGroup("SpearmanGroup", 5, {-6, 0}, Side::Right));
    Start();
    // Where each spearman was when first seen in the air.
    std::map<Unit*, float> tookOffAt;
    std::set<Unit*> thrownBack;
    for (int tick = 0; tick < 60 * 60 && !m_battle->m_ended; ++tick) {
        Tick();
        for (Unit* unit : line) {
            if (unit->m_dead || !unit->m_inAir) continue;
            const float place = unit->m_TC->transform->Position().x;
            // emplace returns the entry that is already there, so the first place stays the
            // reference. Back is towards larger x for the right side: one first seen aloft at 6.0
            // counts once he is beyond 6.5.
            if (place > tookOffAt.emplace(unit, place).first->second + 0.5f) thrownBack.insert(unit);
        }
    }
    EXPECT_GT(thrownBack.size(), line.size() / 2);
    EXPECT_EQ(m_battle->GetEndResult(), EndResult::Victory);
}

TEST_F(FightsTest, SpellsLeaveTheHeadOfTheStaff) {
    constexpr int kStaffHead = 17;  // of the bones in mage.rig
    // Flattens a place into the picture's plane, where height counts as up. Up is negative z, so
    // (0, 1, -2) becomes (0, 2.1). Comparing in the world instead would count differences in depth
    // that can't be seen.
    const auto seen = [](Vector3 place) { return Vector2(place.x, (place.y - place.z) * 0.7f); };
    for (const char* name :
         {"SunSeerGroup", "StormCallerGroup", "FireMageGroup", "FrostMageGroup", "NecromancerGroup"})
        for (const Side side : {Side::Left, Side::Right}) {
            SCOPED_TRACE(name);
            NewBattle();
            // The list of projectiles is shared by all battles. Clearing it here and at the end of
            // each round keeps an older shot from being taken for this caster's first one.
            ProjectileManager::Live().clear();
            AddGroup(name, 1, {-3, 0}, side);
            AddGroup("GolemGroup", 1, {-3, 0}, side == Side::Left ? Side::Right : Side::Left);
            Start();
            for (int tick = 0; tick < 600 && ProjectileManager::Live().empty(); ++tick)
                Tick();
            Tick();
            // The next line dereferences the first projectile, so the test has to stop here if
            // nothing was cast within the 600 ticks.
            ASSERT_FALSE(ProjectileManager::Live().empty());
            const Projectile* shot = *ProjectileManager::Live().begin();
            const Engine::SkeletonAnimation* rig = shot->m_unit->m_looks.m_prefab->p_skeletalAnimation;
            // The bone's place is relative to the skeleton, so it goes through the owner's
            // transform before it can be compared with the shot.
            const Vector3 staff = rig->Owner()->PointToWorld(Vector3(rig->BonePosition(kStaffHead), 0));
            EXPECT_LT(glm::distance(seen(shot->m_TC->transform->Position()), seen(staff)), 0.35f);
            ProjectileManager::Live().clear();
        }
}

// Those who could also do something else from afar must not wait for it.
TEST_F(FightsTest, NobodyStandsIdleBeforeTheLastFoe) {
    UnitGroup* line = AddGroup("ShieldbearerGroup", 5, {-6, 0}, Side::Left);
    AddGroup("SpearmanGroup", 3, {-6, 0}, Side::Right);
    Start();
    EXPECT_EQ(FightToTheEnd(), EndResult::Victory);
    EXPECT_GT(Living(line), 6);
}

TEST_F(FightsTest, WhoIsStunnedOrFrozenDoesNothing) {
    const std::vector<Unit*> units = AddAllGroups({Side::Left, Side::Right});
    Start();
    WatchBlows();
    Tick(5 * 60);
    // A reference to the unit system's own list, not the one returned above, so units summoned
    // later are held too.
    const auto& all = BrindlemarkUnitSystem::Get().m_singleUnits;
    for (const char* buff : {"Stunned", "FrozenSolid"}) {
        // Renews the buff before each tick, so that it can't run out between two of them and leave
        // somebody a free moment.
        const auto hold = [&](int ticks) {
            for (int tick = 0; tick < ticks; ++tick) {
                for (int i = 0; i < all.Count(); ++i) {
                    Unit* unit = all.At(i);
                    // The dead count as held and get no buff. For the living, what AddBuff returns
                    // tells whether the buff took.
                    const bool isHeld = unit->m_dead || unit->AddBuff(buff, nullptr);
                    if (!isHeld) unit->AddBuff("Stunned", nullptr);  // who can't be frozen
                }
                Tick();
            }
        };
        hold(4 * 60);  // what they had sent out lands, and fires go out
        // At full health a heal would change nothing and go unnoticed, so everybody is brought
        // down to half.
        for (Unit* unit : units)
            if (!unit->m_dead) unit->m_uli.health = unit->m_uli.maxHealth * 0.5f;
        hold(2);  // soldiers of the clockwork march take on their common health again
        m_blows.clear();
        // Taken after the blows are cleared, so whatever is struck or healed from here on happened
        // while everybody was held.
        std::map<Unit*, float> health;
        for (Unit* unit : units) {
            if (unit->m_dead) continue;
            health[unit] = unit->m_uli.health;
            EXPECT_GT(unit->m_preventAbilities, 0) << unit->m_data->name;
        }
        // Anyone summoned or raised would lengthen the list, even if no blow was struck and no
        // health rose.
        const int count = all.Count();
        hold(4 * 60);
        for (const Blow& blow : m_blows)
            ADD_FAILURE() << blow.by->m_data->name << " strikes, " << buff;
        for (const auto& [unit, before] : health)
            EXPECT_LE(unit->m_uli.health, before) << "somebody heals " << unit->m_data->name << ", " << buff;
        EXPECT_EQ(all.Count(), count) << "somebody raises the dead, " << buff;
    }
}

TEST_F(FightsTest, WhoIsStunnedInTheAirStrikesNobodyWhereItLands) {
    for (const char* group : {"BerserkerGroup", "ToadGroup"}) {
        SCOPED_TRACE(group);
        NewBattle();
        const std::vector<Unit*> leapers = UnitsOf(AddGroup(group, 5, {-8, 0}, Side::Left));
        // The foes can neither move nor act, so the leaps and blows come from the group under
        // test.
        for (Unit* foe : UnitsOf(AddGroup("ShieldbearerGroup", 5, {-4, 0}, Side::Right)))
            foe->m_preventMovement = foe->m_preventAbilities = 1;
        Start();
        WatchBlows();
        int leaps = 0;
        for (int tick = 0; tick < 6 * 60; ++tick) {
            for (Unit* leaper : leapers) {
                if (leaper->m_locomotionState != UnitLocomotionState::Jumping) continue;
                // Adds one only if the leaper isn't held yet, so a leap is counted when it is
                // interrupted and not again on each tick that it is still in the air.
                leaps += leaper->m_preventAbilities == 0;
                leaper->AddBuff("Stunned", nullptr);
            }
            // Cleared each tick, so a blow is judged by the state its striker has right after the
            // tick in which it fell.
            m_blows.clear();
            Tick();
            for (const Blow& blow : m_blows)
                EXPECT_EQ(blow.by->m_preventAbilities, 0);
        }
        // Without any interrupted leap the checks above would pass without having tested anything.
        EXPECT_GT(leaps, 0);
    }
}

TEST_F(FightsTest, AllDanceAfterAVictory) {
    const std::vector<Unit*> winners = AddAllGroups({Side::Left});
    const std::vector<Unit*> losers = UnitsOf(AddGroup("GiantGroup", 20, {-4, 0}, Side::Right));
    Start();
    Tick(3 * 60);
    // Nobody has to begin just then.
    for (Unit* unit : winners)
        for (const auto& [name, channel] :
             {std::pair("BattleMonkUnit", "Barrage"), std::pair("StormDrakeUnit", "StormBreathing"),
              std::pair("DragonUnit", "Breathing")})
            if (unit->m_data->name == name) unit->AddBuff(channel, unit);
    // Ends the battle at a chosen moment, just after some winners have begun to channel. The dance
    // has to take over from that as well.
    for (Unit* loser : losers)
        loser->EmergencyKill();
    Tick(5 * 60);
    ASSERT_TRUE(m_battle->m_ended);
    for (const Unit* unit : winners) {
        const AnimationManager& body = *unit->m_animation;
        if (!unit->m_dead) {
            // The body translates the name, so the expected value is looked up for each unit
            // instead of being compared with the literal.
            EXPECT_EQ(body.m_currentAnimation, body.GetAnimationName("Haka")) << unit->m_data->name;
        }
    }
}

TEST_F(FightsTest, DamageDealtIsDamageTaken) {
    AddArmies(20);
    Start();
    EXPECT_NE(FightToTheEnd(), EndResult::InProgress);
    // Takes a pointer to a member, so one function adds up any of the statistics over all groups
    // of a side.
    const auto sum = [](const BattleFight::StatEntries& entries, auto member) {
        double all = 0;
        for (const auto& [group, stats] : entries)
            all += stats->*member;
        return all;
    };
    using Stats = Data::BattleStatsData;
    const auto& ours = *BattleFight::StatsOf(false);
    const auto& theirs = *BattleFight::StatsOf(true);
    // Groups of the same kind are kept apart: twenty entries for fifteen names.
    EXPECT_EQ(ours.Count(), 20);
    EXPECT_GT(sum(ours, &Stats::damageDealt), 1000);
    // Compared without tolerance. Damage booked on one side only, or with different amounts on the
    // two, would break the balance.
    EXPECT_EQ(sum(ours, &Stats::damageDealt), sum(theirs, &Stats::damageReceived));
    EXPECT_EQ(sum(theirs, &Stats::damageDealt), sum(ours, &Stats::damageReceived));
}

/// Strong units kill at one blow, so the report would tell of many kills without any damage.
TEST_F(FightsTest, TheDeadlyBlowIsDamageToo) {
    UnitGroup* giants = AddGroup("GiantGroup", 9, {-6, 0}, Side::Left);
    const std::vector<Unit*> enemies = UnitsOf(AddGroup("SpearmanGroup", 1, {-6, 0}, Side::Right));
    Start();
    // Added up before the first blow. As the damage must equal it exactly, a blow of 500 on a
    // soldier with 100 health left may count only as 100.
    float health = 0;
    for (const Unit* enemy : enemies)
        health += enemy->m_uli.health;
    EXPECT_EQ(FightToTheEnd(), EndResult::Victory);
    const auto& stats = *BattleFight::StatsOf(false)->At(giants->m_uniqueIndentifier);
    EXPECT_EQ(stats.totalKills, std::ssize(enemies));
    EXPECT_EQ(stats.damageDealt, health);
}

TEST_F(FightsTest, TheSameSeedGivesTheSameBattle) {
    for (int battle = 0; battle < WholeOrShort(20, 1); ++battle) {
        SCOPED_TRACE(battle);
        NewBattle();
        // Taken after NewBattle and before the armies are added. The second round puts it back at
        // the same point, so whatever draws on chance in between draws the same again.
        const BrindlemarkUnitSystem::BattleSeed seed = BrindlemarkUnitSystem::TakeSeed();
        std::vector<uint64_t> digests;
        for (int round = 0; round < 2; ++round) {
            if (round == 1) {
                NewBattle();
                BrindlemarkUnitSystem::StartFrom(seed);
            }
            // Each further battle has one more group per side, so the comparison doesn't rest on a
            // single line-up.
            AddArmies(15 + battle);
            Start();
            for (size_t tick = 0; tick < 1800; ++tick) {
                Tick();
                if (round == 0) {
                    digests.push_back(Digest());
                } else {
                    // Compared tick by tick to name the first one that differs. It stops there,
                    // because what follows would most likely differ too.
                    ASSERT_EQ(Digest(), digests[tick]) << "tick " << tick;
                }
            }
        }
    }
}

TEST_F(FightsTest, NothingIsLeftOfABattle) {
    int bodies = 0, entities = 0;
    size_t objects = 0;
    for (int battle = 0; battle < WholeOrShort(10, 4); ++battle) {
        BrindlemarkUnitSystem::StartFrom({});  // one with more skeletons would keep more for the next
        AddArmies(15);
        Start();
        Tick(600);
        NewBattle();
        // Counted after the second battle, so what the first ones set up once and keep isn't taken
        // for a leak. At least a third battle is needed for the comparison below to mean anything,
        // and the short run has four.
        if (battle == 1) {
            bodies = ChipmunkProWrapper::ucpGetTotalBodyCount();
            entities = EntityManager::LiveCount();
            objects = Engine::Scene::Roots().size();
        }
    }
    EXPECT_EQ(ChipmunkProWrapper::ucpGetTotalBodyCount(), bodies);
    EXPECT_EQ(EntityManager::LiveCount(), entities);
    EXPECT_EQ(Engine::Scene::Roots().size(), objects);
}

}  // namespace
}  // namespace Brindlemark
