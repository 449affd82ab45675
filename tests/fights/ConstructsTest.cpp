/*
 * Fights battles with kegs, volley engines and clockwork soldiers, and judges them by what happens
 * to single units. The tests add groups, start the battle and tick it forward, comparing health
 * between ticks or gathering the units concerned in sets. Loops that wait for something also end
 * after a number of ticks or with the battle, and the expectations after them tell whether it came
 * about.
 */
#include <ranges>
#include <set>

#include "Battlefield.h"
#include "battle/abilities/BuffManager.h"

namespace Brindlemark {
namespace {

using EndResult = BattleFight::EndResult;

/// What craftsmen made, and how it fights.
class ConstructsTest : public Battlefield {};

TEST_F(ConstructsTest, KegsBurstAmongTheirFoesAndLeaveNobody) {
    const std::vector<Unit*> kegs = UnitsOf(AddGroup("PowderKegGroup", 5, {-6, 0}, Side::Left));
    AddGroup("GolemGroup", 5, {-9, 0}, Side::Right);
    const std::vector<Unit*> crowd = UnitsOf(AddGroup("SpearmanGroup", 5, {-6, 0}, Side::Right));
    Start();
    // A dead keg is met again on every later tick; the set counts it once.
    std::set<const Unit*> burst;
    size_t hurt = 0;
    for (int tick = 0; tick < 60 * 60 && !m_battle->m_ended; ++tick) {
        // Health is noted before each tick and compared only if a keg died in that tick, so wounds
        // from ticks without a burst are left out.
        std::vector<int> health;
        for (const Unit* foe : crowd)
            health.push_back(foe->m_uli.health);
        const size_t before = burst.size();
        Tick();
        for (const Unit* keg : kegs)
            if (keg->m_dead) burst.insert(keg);
        if (burst.size() == before) continue;
        // Adds 1 for each foe who lost health, however much it was. Two kegs that burst in one
        // tick and hit the same foe count once for him.
        for (size_t i = 0; i < crowd.size(); ++i)
            hurt += crowd[i]->m_uli.health < health[i];
    }
    EXPECT_EQ(burst.size(), kegs.size());
    EXPECT_GE(hurt, 2 * kegs.size()) << "each blast hurts several";
    // The kegs were the whole left side, so their own bursts lose the battle.
    EXPECT_EQ(m_battle->GetEndResult(), EndResult::Defeat);
}

TEST_F(ConstructsTest, VolleysSweepAcrossTheFront) {
    const std::vector<Unit*> engines = UnitsOf(AddGroup("VolleyEngineGroup", 1, {-4, 0}, Side::Left));
    std::vector<Unit*> front;
    for (const float y : {-3.0f, 0.0f, 3.0f})
        std::ranges::copy(UnitsOf(AddGroup("ShieldbearerGroup", 5, {-4, y}, Side::Right)),
                          std::back_inserter(front));
    Start();
    const auto isFiring = [](const Unit* engine) { return engine->m_buffManager->HasBuff("Volley"); };
    // Waits at most 300 ticks for the first engine to fire, so that the count below begins with
    // the volley.
    for (int tick = 0; tick < 5 * 60 && std::ranges::none_of(engines, isFiring); ++tick)
        Tick();
    std::set<const Unit*> hit;
    for (int tick = 0; tick < 3 * 60; ++tick) {
        Tick();
        for (const Unit* foe : front)
            if (foe->m_uli.health < foe->m_uli.maxHealth) hit.insert(foe);
    }
    // The spread is measured along y, the axis on which the three groups were set 3 apart.
    const auto [lowest, highest] = std::ranges::minmax(
        hit | std::views::transform([](const Unit* foe) { return foe->m_TC->transform->Position().y; }));
    EXPECT_GE(hit.size(), 6u) << "one volley hits many";
    EXPECT_GT(highest - lowest, 2) << "who stand far apart";
}

TEST_F(ConstructsTest, TheMarchSharesItsWoundsAndFallsTogether) {
    std::vector<Unit*> march;
    for (const float y : {-2.0f, 2.0f})
        std::ranges::copy(UnitsOf(AddGroup("ClockworkGroup", 1, {-6, y}, Side::Left)),
                          std::back_inserter(march));
    const std::vector<Unit*> others = UnitsOf(AddGroup("ClockworkGroup", 20, {-6, 0}, Side::Right));
    Start();
    Tick(2);
    // One soldier takes the whole blow. After the next tick the last one must be wounded too, and
    // all must have the same health.
    march.front()->Damage(400, others.front(), DamageType::Melee);
    Tick();
    const int health = march.back()->m_uli.health;
    EXPECT_LT(health, march.back()->m_uli.maxHealth);
    for (const Unit* soldier : march)
        EXPECT_EQ(soldier->m_uli.health, health);
    for (const Unit* other : others)
        EXPECT_EQ(other->m_uli.health, other->m_uli.maxHealth) << "each side has wounds of its own";
    const auto dead = [&] { return std::ranges::count_if(march, &Unit::m_dead); };
    while (dead() == 0 && !m_battle->m_ended)
        Tick();
    // The time of the first death is kept to measure how soon the others follow. At that moment
    // the survivors must already be below half their health.
    const int firstFell = m_battle->m_ticks;
    for (const Unit* soldier : march)
        EXPECT_LT(soldier->m_uli.health, soldier->m_uli.maxHealth / 2) << "none is left fresh";
    while (dead() < std::ssize(march) && !m_battle->m_ended)
        Tick();
    EXPECT_EQ(dead(), std::ssize(march));
    EXPECT_LT(m_battle->m_ticks - firstFell, 4 * 60) << "nobody stands alone for long";
}

TEST_F(ConstructsTest, NoPrayerMendsTheMarch) {
    const std::vector<Unit*> march = UnitsOf(AddGroup("ClockworkGroup", 1, {-12, -1}, Side::Left));
    AddGroup("PriestGroup", 1, {-12, 0}, Side::Left);
    // The spearman is the proof that the priest heals at all. He stands 6 away from her, while the
    // march is right beside her.
    Unit* spearman = UnitsOf(AddGroup("SpearmanGroup", 1, {-12, 6}, Side::Left)).front();
    Unit* enemy = UnitsOf(AddGroup("BallistaGroup", 1, {12, 0}, Side::Right)).front();
    Start();
    Tick(2);
    march.front()->Damage(400, enemy, DamageType::Melee);
    spearman->Damage(100, enemy, DamageType::Melee);
    Tick();
    const int health = march.back()->m_uli.health;
    for (int tick = 0; tick < 5 * 60 && spearman->m_uli.health < spearman->m_uli.maxHealth; ++tick)
        Tick();
    EXPECT_EQ(spearman->m_uli.health, spearman->m_uli.maxHealth) << "priests go on to others";
    // The march may have lost more in the meantime, but it must not have gained anything.
    EXPECT_LE(march.back()->m_uli.health, health);
}

}  // namespace
}  // namespace Brindlemark
