/*
 * Tries out the powers of rats, banshees, vampires, beguilers and necromancers in small battles.
 * Some tests let the fight run and collect who gets a buff or changes sides, others cause the
 * decisive moment themselves through Damage(), DamageSanity() or Die() and look at the result. The
 * helpers WhoGets() and TicksUntilOneTurns() tick the battle themselves, so calls to them move
 * time on. A unit's side is read from m_enemy, which is true for those on the right until they are
 * won over.
 */
#include <map>
#include <set>

#include "Battlefield.h"
#include "battle/abilities/BuffManager.h"
#include "battle/units/AnimationManager.h"

namespace Brindlemark {
namespace {

/// What is special about those who come by night.
class NightTest : public Battlefield {
  protected:
    // Ends them through Die() without dealing damage first. Those already dead are passed over, so
    // it can be called in the middle of a fight.
    static void Kill(const std::vector<Unit*>& units) {
        for (Unit* unit : units)
            if (!unit->m_dead) unit->Die(nullptr, DamageType::Undefined, false, false, false);
    }
    /// All of them who have had the buff until then.
    std::set<const Unit*> WhoGets(const char* buff, const std::vector<Unit*>& units, int ticks) {
        // Starts empty on each call and keeps a unit even if it dies or loses the buff afterwards.
        std::set<const Unit*> had;
        for (int tick = 0; tick < ticks; ++tick) {
            Tick();
            for (const Unit* unit : units)
                if (!unit->m_dead && unit->m_buffManager->HasBuff(buff)) had.insert(unit);
        }
        return had;
    }
    /// Of the first one who changes sides; as many as there were when nobody does.
    int TicksUntilOneTurns(const char* foe, int ticks) {
        // Replaces the battle that was there, so pointers to earlier units must not be used after
        // the call.
        NewBattle();
        AddGroup("BeguilerGroup", 1, {-4, 0}, Side::Left);
        const std::vector<Unit*> foes = UnitsOf(AddGroup(foe, 1, {-4, 0}, Side::Right));
        Start();
        int tick = 0;
        // The side is checked before each tick: a foe who turns during the first one gives 1, and
        // a result equal to ticks means that nobody turned.
        while (tick < ticks && std::ranges::all_of(foes, &Unit::m_enemy)) {
            Tick();
            ++tick;
        }
        return tick;
    }
};

TEST_F(NightTest, PlagueLeapsOnWhenTheRatsAreGone) {
    const std::vector<Unit*> rats = UnitsOf(AddGroup("PlagueRatGroup", 5, {-4, 0}, Side::Left));
    const std::vector<Unit*> friends = UnitsOf(AddGroup("ShieldbearerGroup", 5, {-5, 0}, Side::Left));
    const std::vector<Unit*> foes = UnitsOf(AddGroup("SwordsmanGroup", 9, {-4, 0}, Side::Right));
    Start();
    std::set<const Unit*> ill;
    // Asks for one tick at a time, so that the rats die as soon as the first foe is ill, before
    // they can infect many.
    for (int tick = 0; tick < 20 * 60 && ill.empty(); ++tick)
        ill = WhoGets("RatPlague", foes, 1);
    ASSERT_FALSE(ill.empty());
    Kill(rats);
    // The set is gathered anew, with the rats dead. If one foe was ill, at least four must be ill
    // at some time in the next five seconds.
    EXPECT_GE(WhoGets("RatPlague", foes, 5 * 60).size(), ill.size() + 3);
    EXPECT_EQ(WhoGets("RatPlague", friends, 60).size(), 0u) << "they stand among the sick";
}

TEST_F(NightTest, AWailFrightensAllRanks) {
    AddGroup("BansheeGroup", 5, {-4, 0}, Side::Left);
    const std::vector<Unit*> front = UnitsOf(AddGroup("ShieldbearerGroup", 5, {-4, 0}, Side::Right));
    const std::vector<Unit*> back = UnitsOf(AddGroup("SpearmanGroup", 5, {-5.5f, 0}, Side::Right));
    Start();
    std::map<const Unit*, float> strength;
    std::set<const Unit*> afraid;
    for (int tick = 0; tick < 6 * 60; ++tick) {
        Tick();
        for (const auto* rank : {&front, &back}) {
            for (const Unit* unit : *rank) {
                const float power = unit->GetAttackPower(DamageType::Melee);
                // Keeps the value of the first tick, as try_emplace leaves an existing entry
                // alone. Later ticks are compared with this strength, which has to be taken before
                // the fear sets in.
                strength.try_emplace(unit, power);
                if (unit->m_dead || !unit->m_buffManager->HasBuff("DreadFear")) continue;
                afraid.insert(unit);
                // Checked in each tick of fear, so the weakness must last as long as the buff.
                EXPECT_LT(power, strength[unit]);
            }
        }
    }
    const auto isAfraid = [&](const Unit* unit) { return afraid.contains(unit); };
    // Each rank is counted by itself, so a wail that reaches only the front would fail in the next
    // line.
    EXPECT_GE(std::ranges::count_if(front, isAfraid), 3);
    EXPECT_GE(std::ranges::count_if(back, isAfraid), 3);
}

TEST_F(NightTest, VampiresTurnToMistOnce) {
    Unit* const vampire = UnitsOf(AddGroup("VampireGroup", 1, {-9, 0}, Side::Left))[0];
    Unit* const foe = UnitsOf(AddGroup("SpearmanGroup", 1, {-9, 0}, Side::Right))[0];
    Start();
    Tick();
    // A blow far beyond any health it has, so that surviving can't be a matter of luck or armour.
    const auto strike = [&] { vampire->Damage(1e6f, foe, DamageType::Melee); };
    strike();
    ASSERT_FALSE(vampire->m_dead);
    EXPECT_TRUE(vampire->m_buffManager->HasBuff("Mist"));
    Tick();
    strike();
    EXPECT_FALSE(vampire->m_dead) << "nothing hurts mist";
    // More than two and a half seconds, after which the mist must have passed by itself.
    Tick(160);
    EXPECT_FALSE(vampire->m_buffManager->HasBuff("Mist"));
    EXPECT_GT(vampire->m_uli.health, 1);
    // The same blow as the first, but the escape is used up and it kills.
    strike();
    EXPECT_TRUE(vampire->m_dead);
}

TEST_F(NightTest, MistTakesShapeToCelebrate) {
    Unit* const vampire = UnitsOf(AddGroup("VampireGroup", 1, {-9, 0}, Side::Left))[0];
    const std::vector<Unit*> foes = UnitsOf(AddGroup("SpearmanGroup", 1, {-9, 0}, Side::Right));
    Start();
    Tick();
    vampire->Damage(1e6f, foes[0], DamageType::Melee);
    // The last foes fall while the vampire is still mist, which ends the battle in that state.
    Kill(foes);
    // Two ticks are far fewer than the 160 which the test above allows for the mist, so here it is
    // the end of the battle that has to lift it.
    Tick(2);
    ASSERT_TRUE(m_battle->m_ended);
    EXPECT_FALSE(vampire->m_buffManager->HasBuff("Mist"));
}

TEST_F(NightTest, VampiresDrinkTheBloodOfThoseTheyWound) {
    Unit* const vampire = UnitsOf(AddGroup("VampireGroup", 1, {-3, 0}, Side::Left))[0];
    Unit* const foe = UnitsOf(AddGroup("GolemGroup", 1, {-9, 0}, Side::Right))[0];
    Start();
    Tick();
    // Lowered first, because a vampire in full health would have no room to gain any.
    vampire->m_uli.health = 100;
    foe->Damage(50, vampire, DamageType::Melee);
    // No tick lies between the blow and this check, so the healing has to happen within Damage()
    // itself.
    EXPECT_GT(vampire->m_uli.health, 100);
}

TEST_F(NightTest, BeguilersWinFoesOverButNoGoldenOnes) {
    constexpr int kTicks = 20 * 60;
    const int small = TicksUntilOneTurns("SpearmanGroup", kTicks);
    const int big = TicksUntilOneTurns("KnightGroup", kTicks);
    EXPECT_LT(small, big);
    // Without this, knights who never turn would also pass as slower than spearmen, with the full
    // 1200 ticks.
    EXPECT_LT(big, kTicks);
    for (const char* golden : {"GolemGroup", "GiantGroup", "NecromancerGroup", "ToadGroup", "TreantGroup",
                               "StormDrakeGroup", "DragonGroup", "FrostStoneGroup"}) {
        NewBattle();
        Unit* const beguiler = UnitsOf(AddGroup("BeguilerGroup", 1, {-4, 0}, Side::Left))[0];
        Unit* const foe = UnitsOf(AddGroup(golden, 1, {-4, 0}, Side::Right))[0];
        Start();
        Tick();
        // Strikes the will directly and with a huge amount, so that staying loyal can't be
        // explained by a beam that was too weak or too late.
        foe->DamageSanity(1'000'000, beguiler);
        EXPECT_TRUE(foe->m_enemy) << golden;
    }
}

TEST_F(NightTest, BeguilersSpareWhomTheyHaveJustWonOver) {
    AddGroup("BeguilerGroup", 1, {-4, 0}, Side::Left);
    const std::vector<Unit*> foes = UnitsOf(AddGroup("SpearmanGroup", 1, {-4, 0}, Side::Right));
    Start();
    Tick();
    for (Unit* foe : foes) {
        foe->m_preventAbilities = 1;
        // With a single point of health, nearly any further harm would kill, which shows whether a
        // beam goes on after it has won someone over.
        foe->m_uli.health = 1;
        foe->m_uli.sanityDamage = foe->m_uli.maxHealth;  // the next beam breaks its will
    }
    Tick(3 * 60);
    // At least one must have turned, or the count of the dead would prove nothing.
    EXPECT_LT(std::ranges::count_if(foes, &Unit::m_enemy), std::ssize(foes));
    EXPECT_EQ(std::ranges::count_if(foes, &Unit::m_dead), 0);
}

TEST_F(NightTest, BeamsHurtWhomTheyCantTurn) {
    AddGroup("BeguilerGroup", 1, {-4, 0}, Side::Left);
    const std::vector<Unit*> golems = UnitsOf(AddGroup("GolemGroup", 1, {-4, 0}, Side::Right));
    Start();
    Tick(3 * 60);
    const auto isHurt = [](const Unit* unit) { return unit->m_uli.health < unit->m_uli.maxHealth; };
    // One wounded golem is enough. Golems are among those who keep their side in the test of the
    // golden ones, so the beam must do harm instead.
    EXPECT_TRUE(std::ranges::any_of(golems, isHurt));
}

TEST_F(NightTest, NecromancersThrowsAreSeenWhole) {
    const Unit* necromancer = UnitsOf(AddGroup("NecromancerGroup", 1, {-4, 0}, Side::Left))[0];
    // Foes who neither come closer nor strike leave the necromancer undisturbed for the whole
    // eight seconds.
    for (Unit* foe : UnitsOf(AddGroup("GolemGroup", 9, {-3, 0}, Side::Right)))
        foe->m_preventMovement = foe->m_preventAbilities = 1;
    Start();
    const AnimationManager& body = *necromancer->m_animation;
    int throws = 0;
    for (int tick = 0; tick < 8 * 60; ++tick) {
        const bool throwsNow = body.m_currentAnimation == "Attack";
        // Read before the tick, because afterwards the animation may have changed and the time
        // left would be that of the next one.
        const float left = body.Timeleft();
        Tick();
        // Goes on only in the tick in which "Attack" gives way to another animation.
        if (!throwsNow || body.m_currentAnimation == "Attack") continue;
        ++throws;
        EXPECT_LT(left, 0.1f) << "seconds are cut off";
    }
    // Makes sure that the check in the loop was reached at least twice.
    EXPECT_GE(throws, 2);
}

}  // namespace
}  // namespace Brindlemark
