/*
 * Sets up small battles in which fire, lightning, healing and wind do their work, and reads the
 * results from the units tick by tick: their buffs, health, places and size. Groups are added
 * before Start(), while health and buffs are changed after it. Several tests forbid units to move
 * or act, so that fewer other causes can change what is measured. Loops that wait for an effect
 * have a limit in ticks, sixty to the second, and the expectations after them tell whether it
 * came.
 */
#include <algorithm>
#include <set>

#include "Battlefield.h"
#include "battle/abilities/BuffManager.h"
#include "common/BattleEffects.h"
#include "engine/Particles.h"
#include "engine/Scene.h"
#include "engine/Time.h"

namespace Brindlemark {
namespace {

/// Dragons, and those who command what grows and what blows.
class NatureTest : public Battlefield {
  protected:
    // Looks through all working renderers of the scene, not those of one unit. A system that is
    // active but has no living particle doesn't count.
    static bool FlyingParticles() {
        return std::ranges::any_of(Engine::Renderer::Working(), [](const Engine::Renderer* renderer) {
            const auto* particles = dynamic_cast<const Engine::ParticleSystem*>(renderer);
            return particles && particles->Owner()->IsActive() && !particles->Particles().empty();
        });
    }
    // The engine's clock moves on by the same sixtieth of a second as the battle, and does so
    // before the scene updates, so that the update sees the new time.
    void TickWithParticles() {
        Tick();
        Engine::Time::Advance(1 / 60.0f);
        Engine::Scene::Update();
    }
    // Returns copies in the order of the units, so that lists from before and after a tick can be
    // compared index by index.
    static std::vector<float> HealthOf(const std::vector<Unit*>& units) {
        std::vector<float> health;
        for (const Unit* unit : units)
            health.push_back(unit->m_uli.health);
        return health;
    }
};

TEST_F(NatureTest, ADragonsFireIsSeenAsLongAsItBurnsWholeRanks) {
    AddBattleEffects();
    const Unit* dragon = UnitsOf(AddGroup("DragonGroup", 5, {-6, 0}, Side::Left))[0];
    const std::vector<Unit*> foes = UnitsOf(AddGroup("ShieldbearerGroup", 9, {-6, 0}, Side::Right));
    Start();
    std::set<const Unit*> burnt;
    int breathing = 0, seen = 0;
    for (int tick = 0; tick < 15 * 60 && !m_battle->m_ended; ++tick) {
        TickWithParticles();
        // Only ticks with breath enter both counts, so particles seen at other times can't improve
        // the ratio.
        if (!dragon->m_buffManager->HasBuff("Breathing")) continue;
        ++breathing;
        seen += FlyingParticles();
        // The set takes each foe once, however long it burns, and keeps those who die later.
        for (const Unit* foe : foes)
            if (foe->m_buffManager->HasBuff("Burning")) burnt.insert(foe);
    }
    EXPECT_GT(breathing, 60);
    // At least nine tenths of the breath must be visible: with 100 ticks of breathing, 91 have to
    // show particles.
    EXPECT_GT(seen, breathing * 9 / 10);
    EXPECT_GT(burnt.size(), foes.size() / 2);
}

TEST_F(NatureTest, ADragonsFireBurnsWhoStandsBeforeItOnEachHalf) {
    // Both sides count x with lower values farther back. At -6 the dragon gets -8 and the foes 4,
    // at 6 it is the other way round, so the same gap is tried on either half of the field.
    for (const float ahead : {-6.0f, 6.0f}) {
        NewBattle();
        const Unit* dragon = UnitsOf(AddGroup("DragonGroup", 9, {ahead - 2, 0}, Side::Left))[0];
        const std::vector<Unit*> foes =
            UnitsOf(AddGroup("ShieldbearerGroup", 9, {-ahead - 2, 0}, Side::Right));
        Start();
        int burning = 0;
        for (int tick = 0; tick < 8 * 60; ++tick) {
            Tick();
            // Adds at most one per tick, however many foes burn. The sum is thus a time, and has
            // to exceed one second.
            if (dragon->m_buffManager->HasBuff("Breathing"))
                burning += std::ranges::any_of(
                    foes, [](const Unit* foe) { return foe->m_buffManager->HasBuff("Burning"); });
        }
        EXPECT_GT(burning, 60) << ahead;
    }
}

TEST_F(NatureTest, ADrakesLightningStrikesSeveralAtOnce) {
    const Unit* drake = UnitsOf(AddGroup("StormDrakeGroup", 5, {-6, 0}, Side::Left))[0];
    const std::vector<Unit*> foes = UnitsOf(AddGroup("SwordsmanGroup", 5, {-6, 0}, Side::Right));
    Start();
    size_t most = 0;
    for (int tick = 0; tick < 15 * 60 && !m_battle->m_ended; ++tick) {
        // Health is taken right around a single tick, so that only losses at the same moment are
        // added together. Blows spread over several ticks would not show that one discharge hits
        // many.
        const std::vector<float> before = HealthOf(foes);
        Tick();
        // Losses without the breath come from something else and are left out.
        if (!drake->m_buffManager->HasBuff("StormBreathing")) continue;
        const std::vector<float> after = HealthOf(foes);
        size_t struck = 0;
        for (size_t i = 0; i < foes.size(); ++i)
            struck += after[i] < before[i];
        most = std::max(most, struck);
    }
    EXPECT_GE(most, 4u);
}

TEST_F(NatureTest, DruidsCureWhoBurnsBeforeAllOthersAndMakeThemGrow) {
    AddGroup("DruidGroup", 1, {-6, 0}, Side::Left);
    const std::vector<Unit*> friends = UnitsOf(AddGroup("SwordsmanGroup", 1, {-5, 0}, Side::Left));
    Unit* giant = UnitsOf(AddGroup("GiantGroup", 1, {-9, 0}, Side::Right))[0];
    Start();
    // All friends are equally wounded, which leaves the fire as the mark that sets one of them
    // apart.
    for (Unit* unit : friends)
        unit->m_uli.health = unit->m_uli.maxHealth * 0.5f;
    Unit* burning = friends[3];
    burning->AddBuff("Burning", giant);
    const auto haveGrown = [&] {
        return std::ranges::count_if(
            friends, [](const Unit* unit) { return unit->m_buffManager->HasBuff("DruidAttackBuff"); });
    };
    // Stops at the first tick in which anybody has grown. The count of one below then means that
    // nobody else was helped at that same moment.
    for (int tick = 0; tick < 3 * 60 && haveGrown() == 0; ++tick)
        Tick();
    EXPECT_EQ(haveGrown(), 1);
    EXPECT_TRUE(burning->m_buffManager->HasBuff("DruidAttackBuff"));
    EXPECT_FALSE(burning->m_buffManager->HasBuff("Burning"));
    // It began at half its health, so it must have gained more than a tenth of the maximum in
    // spite of the fire.
    EXPECT_GT(burning->m_uli.health, burning->m_uli.maxHealth * 0.6f);
    // The looks get half a second to follow the buff.
    Tick(30);
    EXPECT_GT(burning->m_looks.m_graphicalScale, 1.1f);
}

TEST_F(NatureTest, DruidsGoToTheWoundedWhomTheyCanHeal) {
    AddGroup("DruidGroup", 1, {-13, 0}, Side::Left);
    for (Unit* unit : UnitsOf(AddGroup("ArcherGroup", 1, {-12, 0}, Side::Left)))
        unit->m_preventMovement = 1;
    // The golem is 7 away from the druids and the man 10. Druids who simply went to the nearest
    // wounded would choose the golem, and the man would stay at 100.
    Unit* const golem = UnitsOf(AddGroup("GolemGroup", 1, {-13, 7}, Side::Left))[0];
    Unit* const man = UnitsOf(AddGroup("SwordsmanGroup", 1, {-3, 0}, Side::Left))[0];
    Unit* const giant = UnitsOf(AddGroup("GiantGroup", 1, {-18, 0}, Side::Right))[0];
    Start();
    for (Unit* unit : {golem, man, giant}) {
        unit->m_preventMovement = unit->m_preventAbilities = 1;
        // An exact 100 lets the loop and the last check notice the slightest change.
        unit->m_uli.health = 100;
    }
    for (int tick = 0; tick < 10 * 60 && man->m_uli.health == 100; ++tick)
        Tick();
    EXPECT_GT(man->m_uli.health, 100);
    EXPECT_EQ(golem->m_uli.health, 100);
}

TEST_F(NatureTest, DruidsFindTheWoundedInACrowd) {
    std::vector<Unit*> all = UnitsOf(AddGroup("DruidGroup", 1, {-6, 0}, Side::Left));
    // Nine groups stand in a grid around the druids, the middle one on the very same spot, and the
    // wounded giant is outside of it.
    for (const float y : {-2.0f, 0.0f, 2.0f})
        for (const float x : {-8.0f, -6.0f, -4.0f})
            std::ranges::copy(UnitsOf(AddGroup("SwordsmanGroup", 1, {x, y}, Side::Left)),
                              std::back_inserter(all));
    Unit* const wounded = UnitsOf(AddGroup("GiantGroup", 1, {-1.5f, 0}, Side::Left))[0];
    all.push_back(wounded);
    AddGroup("GolemGroup", 1, {-20, 0}, Side::Right);
    Start();
    // The druids are in this list too, so they have to help from where they stand and can't walk
    // out of the crowd.
    for (Unit* unit : all)
        unit->m_preventMovement = 1;
    wounded->m_uli.health = 100;
    for (int tick = 0; tick < 5 * 60 && wounded->m_uli.health == 100; ++tick)
        Tick();
    EXPECT_GT(wounded->m_uli.health, 100);
}

TEST_F(NatureTest, DruidsFreeTheTurnedButDontWaitForThoseWhomTheyCant) {
    for (const char* control : {"MindControlled", "TendrilMC"}) {
        SCOPED_TRACE(control);
        const bool canBeFreed = std::string_view(control) == "MindControlled";
        NewBattle();
        AddGroup("DruidGroup", 1, {-6, 0}, Side::Left);
        const std::vector<Unit*> friends = UnitsOf(AddGroup("SwordsmanGroup", 1, {-5, 0}, Side::Left));
        Unit* const giant = UnitsOf(AddGroup("GiantGroup", 1, {-9, 0}, Side::Right))[0];
        Start();
        Tick();
        // Everybody is wounded, so the druids have others to help when the turned one is beyond
        // them.
        for (Unit* unit : friends) {
            unit->m_preventAbilities = 1;  // they would kill it
            unit->m_uli.health = unit->m_uli.maxHealth * 0.5f;
        }
        Unit* const turned = friends[3];
        turned->AddBuff(control, giant);
        // If the buff didn't change the side, the checks below would say nothing about freeing.
        ASSERT_TRUE(turned->m_enemy);
        const auto isHelped = [](const Unit* unit) {
            return unit->m_buffManager->HasBuff("DruidAttackBuff");
        };
        // Waits for help to anyone, not just to the turned one, because under "TendrilMC" it has
        // to go to another.
        for (int tick = 0; tick < 3 * 60 && std::ranges::none_of(friends, isHelped); ++tick)
            Tick();
        EXPECT_EQ(isHelped(turned), canBeFreed);
        // Being freed also means coming back: the buff is not enough if the unit still counts as
        // an enemy.
        EXPECT_EQ(turned->m_enemy, !canBeFreed);
        EXPECT_TRUE(std::ranges::any_of(friends, isHelped));
    }
}

TEST_F(NatureTest, WhirlsTearRanksApartButHardlyMoveGiants) {
    // Fights a battle of its own for each group and returns the greatest distance that a living
    // foe was ever away from its starting place.
    const auto farthest = [this](const char* group) {
        NewBattle();
        AddGroup("WindWeaverGroup", 5, {-6, 0}, Side::Left);
        const std::vector<Unit*> foes = UnitsOf(AddGroup(group, 5, {-4, 0}, Side::Right));
        Start();
        // They can't walk, so their own steps don't add to the distance.
        for (Unit* foe : foes)
            foe->m_preventMovement = 1;
        std::vector<Vector3> places;
        for (const Unit* foe : foes)
            places.push_back(foe->m_TC->transform->Position());
        float moved = 0;
        for (int tick = 0; tick < 6 * 60 && !m_battle->m_ended; ++tick) {
            Tick();
            for (size_t i = 0; i < foes.size(); ++i)
                if (!foes[i]->m_dead)
                    moved = std::max(moved, glm::distance(places[i], foes[i]->m_TC->transform->Position()));
        }
        return moved;
    };
    const float men = farthest("SwordsmanGroup");
    EXPECT_GT(men, 3);
    // The limit depends on the first battle: if men were moved by 4, giants must stay below 2.
    EXPECT_LT(farthest("GiantGroup"), men / 2);
}

}  // namespace
}  // namespace Brindlemark
