/*
 * Runs whole fights in which one kind of ability should show: effects written as JSON that turn a
 * lost fight into a won one, ghouls that get up again, wolves that leap, assassins that step past
 * a line. A test places groups with AddGroup, calls Start, and then either ticks while it reads
 * the units' state or lets the fight run out. A test that fights more than once calls NewBattle
 * before it places the next groups. Places are given from a side's own point of view, so x = -6 on
 * the right side lies at +6 in the world.
 */
#include "Battlefield.h"
#include "battle/units/AnimationManager.h"

namespace Brindlemark {
namespace {

using EndResult = BattleFight::EndResult;

/// Whole fights in which one family of effects decides.
class FamiliesTest : public Battlefield {
  protected:
    /// Spearmen who can do something more.
    static void DefineGroup(const std::string& name, const std::string& abilities) {
        // The abilities are pasted in front of "SpearThrust", so the string must be empty or end
        // with a comma. The name "Chain" yields the unit "ChainUnit" and the group "ChainGroup",
        // and Fight() builds the same group name again.
        Define(R"("units": [{"name": ")" + name + R"(Unit", "defaultSkin": "spearman", "abilityIds": [)" +
               abilities + R"("SpearThrust"],
                    "baseHealth": 450, "healthGainPerLevel": 0.08, "baseAttackPower": 120,
                    "attackPowerGainPerLevel": 0.08, "movementType": "march", "movementSpeed": 1.9,
                    "targetingType": "targetClosest", "targetingRange": 40, "colliderShape": "circle",
                    "colliderSizeWidth": 0.7, "colliderSizeHeight": 0.7, "unitMass": 10,
                    "animationSpeed": 1, "deathGfx": "Spearman", "deathScale": 1}],
                  "groups": [{"name": ")" +
               name + R"(Group", "unitName": ")" + name + R"(Unit", "rarity": "bronze", "formation": "line",
                    "parameters": [{"level": 1, "parameters": {"unitCount": "8"}}]}])");
    }
    /// Against a stronger group.
    EndResult Fight(const std::string& name) {
        // Level 3 meets level 4, so the group is meant to lose unless its extra ability makes up
        // for the difference. DefineGroup must have run for this name before.
        NewBattle();
        AddGroup(name + "Group", 3, {-6, 0}, Side::Left);
        AddGroup("SwordsmanGroup", 4, {-6, 0}, Side::Right);
        Start();
        return FightToTheEnd();
    }
};

TEST_F(FamiliesTest, DecideFights) {
    // The parts refer to each other by name, so renaming one breaks a chain. The longest runs from
    // the ability "Breathe" through the effect "inhale" to the buff "Breathing", whose tick effect
    // "exhale" names the ability "Flames". As "Flames" has the trigger "noTrigger", it depends on
    // that chain to be used.
    Define(R"(
        "effects": [
            {"effectID": "leap", "effectType": "TargetConeChainEffect",
             "values": {"range": "6", "subRange": "3", "arc": "140", "maxResults": "4", "targetMask": "Enemy"}},
            {"effectID": "shock", "effectType": "CauseChainDamage", "values": {"multiplier": "-0.1"}},
            {"effectID": "inhale", "effectType": "ApplyBuff",
             "values": {"buffName": "Breathing", "targetSelf": "true"}},
            {"effectID": "exhale", "effectType": "DragonBreathUpdate",
             "values": {"breathTickAbilityName": "Flames", "arcTurningSpeedPerSecond": "90"}},
            {"effectID": "cone", "effectType": "TargetConeEffect",
             "values": {"range": "3.5", "arc": "50", "maxResults": "9", "targetMask": "Enemy"}},
            {"effectID": "infect", "effectType": "ApplyBuff", "values": {"buffName": "Pox"}},
            {"effectID": "pox", "effectType": "PlagueTickEffect",
             "values": {"percentageDamage": "0.2", "tickInterval": "1", "spreadRange": "1"}},
            {"effectID": "return", "effectType": "ResurrectUnitOnceOnDeath", "values": {}},
            {"effectID": "rage", "effectType": "CorruptedCriticalStrikeEffect",
             "values": {"potency": "0.5", "critMultiplier": "4"}}],
        "buffs": [
            {"name": "Breathing", "maxStacks": 1, "values": {"unending": "true"}, "onTickEffectIds": ["exhale"]},
            {"name": "Pox", "maxStacks": 1, "duration": 20, "tickInterval": 0.5, "tags": "Plague",
             "onTickEffectIds": ["pox"]}],
        "abilities": [
            {"name": "Lightning", "cooldown": 2, "abilityRange": 5, "requireTarget": true,
             "effectIds": ["leap", "shock"]},
            {"name": "Breathe", "triggers": "onStart", "effectIds": ["inhale"]},
            {"name": "Flames", "triggers": "noTrigger", "cooldown": 1, "effectIds": ["cone", "MeleeDamage"]},
            {"name": "PoxSpear", "cooldown": 2, "abilityRange": 1.5, "requireTarget": true,
             "effectIds": ["ReachLong", "infect"]},
            {"name": "Return", "triggers": "onStart", "effectIds": ["return"]},
            {"name": "Fury", "triggers": "onStart", "effectIds": ["rage"]}])");
    // The yardstick for the rest: without an extra ability the same spearmen must lose, or the
    // victories below would prove nothing.
    DefineGroup("Plain", "");
    EXPECT_EQ(Fight("Plain"), EndResult::Defeat);
    // Each second string ends with a comma because "SpearThrust" follows it. "Channel" needs both
    // abilities, the one that starts the breath and the one that the breath uses.
    const std::pair<const char*, const char*> families[] = {{"Chain", R"("Lightning", )"},
                                                            {"Channel", R"("Breathe", "Flames", )"},
                                                            {"Plague", R"("PoxSpear", )"},
                                                            {"Return", R"("Return", )"},
                                                            {"Talent", R"("Fury", )"}};
    for (const auto& [name, abilities] : families) {
        DefineGroup(name, abilities);
        EXPECT_EQ(Fight(name), EndResult::Victory) << name;
    }
}

TEST_F(FamiliesTest, GhoulsRiseAgain) {
    // So many that chance doesn't decide.
    std::vector<Unit*> ghouls;
    // Three rows, with ghouls and golems facing each other in each. The ghouls of all rows are
    // gathered in one list.
    for (const float y : {-4.0f, 0.0f, 4.0f}) {
        std::ranges::copy(UnitsOf(AddGroup("GhoulGroup", 5, {-6, y}, Side::Left)),
                          std::back_inserter(ghouls));
        AddGroup("GolemGroup", 5, {-6, y}, Side::Right);
    }
    Start();
    std::set<const Unit*> fallen, risen;
    // Stops with the battle, or after 3600 ticks if no side has won by then.
    for (int tick = 0; tick < 60 * 60 && !m_battle->m_ended; ++tick) {
        Tick();
        for (const Unit* ghoul : ghouls) {
            // A ghoul counts as risen when it is seen alive after it was seen dead, which works
            // because it stays the same Unit object. The sets hold it once, however often it falls
            // or rises.
            if (ghoul->m_dead) {
                fallen.insert(ghoul);
            } else if (fallen.contains(ghoul)) {
                risen.insert(ghoul);
            }
        }
    }
    EXPECT_GT(risen.size(), 0u);
    // Strictly fewer, so at least one ghoul that fell was never seen alive again. Rising has to
    // stay a matter of chance.
    EXPECT_LT(risen.size(), fallen.size());
}

TEST_F(FamiliesTest, WolvesLeapOverTheLine) {
    // In the world the wolves start at x = -4, the swordsmen at +4 and the archers at +7, so the
    // wolves have something to leap for behind the line.
    const std::vector<Unit*> wolves = UnitsOf(AddGroup("WolfGroup", 5, {-4, 0}, Side::Left));
    const std::vector<Unit*> line = UnitsOf(AddGroup("SwordsmanGroup", 1, {-4, 0}, Side::Right));
    AddGroup("ArcherGroup", 1, {-7, 0}, Side::Right);
    Start();
    // The first set holds those in the air as of the last tick, the second those who have ever
    // leapt, the third those who have come down beyond the line.
    std::set<const Unit*> flies, leapt, behind;
    for (int tick = 0; tick < 4 * 60; ++tick) {
        Tick();
        for (const Unit* wolf : wolves) {
            // The wolf is erased only once it is on the ground, and erase returns 1 only if it was
            // flying a tick ago. So this is true for just one tick per leap.
            const bool hasLanded = !wolf->m_inAir && flies.erase(wolf) > 0;
            // Only a wolf that is really walking must have left the idle animation. One that is
            // dead, stopped or standing may keep it.
            if (hasLanded && wolf->m_moving && !wolf->m_dead && !wolf->IsStopped()) {
                EXPECT_NE(wolf->m_animation->m_currentAnimation, "Idle") << "it slides on";
            }
            if (wolf->m_inAir) {
                leapt.insert(wolf);
                flies.insert(wolf);
            }
            // Wolves run towards larger x, so a swordsman at 4 is passed by a wolf at 4.5. A dead
            // swordsman counts as passed wherever he lies.
            const auto isPast = [wolf](const Unit* unit) {
                return unit->m_dead ||
                       unit->m_TC->transform->Position().x < wolf->m_TC->transform->Position().x;
            };
            // Having leapt once is required, so a wolf that merely walked round the line doesn't
            // count.
            if (leapt.contains(wolf) && !wolf->m_inAir && std::ranges::all_of(line, isPast))
                behind.insert(wolf);
        }
    }
    EXPECT_GE(leapt.size(), 5u);
    EXPECT_GE(behind.size(), 2u);
}

TEST_F(FamiliesTest, WolvesBiteThoseBehindTheLine) {
    std::vector<Unit*> wolves;
    // Four rows side by side, each with shieldbearers in front at x = 4 and archers at 7 behind
    // them.
    for (const float y : {-5.0f, -1.7f, 1.7f, 5.0f}) {
        std::ranges::copy(UnitsOf(AddGroup("WolfGroup", 5, {-6, y}, Side::Left)), std::back_inserter(wolves));
        AddGroup("ShieldbearerGroup", 5, {-4, y}, Side::Right);
        AddGroup("ArcherGroup", 5, {-7, y}, Side::Right);
    }
    Start();
    WatchBlows();
    Tick(6 * 60);
    // A set, so a wolf that bites several archers counts once. Units of the left side have m_enemy
    // unset, which here means the wolves.
    std::set<const Unit*> biteArchers;
    for (const Blow& blow : m_blows)
        if (!blow.by->m_enemy && blow.on->m_isRangedUnit) biteArchers.insert(blow.by);
    // The division rounds down: of 40 wolves, at least 7 would have to bite an archer.
    EXPECT_GT(biteArchers.size(), wolves.size() / 6);
}

// Chance and place decide which side wins, but one does, long before both are called off the field.
TEST_F(FamiliesTest, EquallyStrongSidesDontHoldEachOtherUpForEver) {
    for (const auto& [own, other] :
         {std::pair("BowlerGroup", "BowlerGroup"), std::pair("EagleGroup", "ToadGroup")}) {
        NewBattle();
        AddGroup(own, 5, {-6, 0}, Side::Left);
        AddGroup(other, 5, {-7, 1}, Side::Right);
        Start();
        // Ticks on for the full 4800 even if the battle has ended earlier, and looks at the result
        // once afterwards.
        Tick(80 * 60);
        EXPECT_TRUE(m_battle->m_ended) << own << " against " << other;
    }
}

TEST_F(FamiliesTest, AssassinsStepBehindTheEnemy) {
    // Moves all groups further back on their own side. With 0 the assassins stand 14 away from the
    // archers (-6 and 8), with 7 it is 28 (-13 and 15), so the step must also work from afar.
    for (const float back : {0.0f, 7.0f}) {
        NewBattle();
        const std::vector<Unit*> assassins =
            UnitsOf(AddGroup("AssassinGroup", 5, {-6 - back, 0}, Side::Left));
        AddGroup("ShieldbearerGroup", 5, {-4 - back, 0}, Side::Right);
        const std::vector<Unit*> archers = UnitsOf(AddGroup("ArcherGroup", 5, {-8 - back, 0}, Side::Right));
        Start();
        WatchBlows();
        size_t steps = 0;
        for (int tick = 0; tick < 300; ++tick) {
            // Places are compared across a single tick. An advance of 2 or more in that time is
            // taken for a step, less than that for walking.
            std::vector<float> before;
            for (const Unit* assassin : assassins)
                before.push_back(assassin->m_TC->transform->Position().x);
            Tick();
            for (size_t i = 0; i < assassins.size(); ++i) {
                const float now = assassins[i]->m_TC->transform->Position().x;
                if (now < before[i] + 2) continue;
                ++steps;
                // The step must end near the archers: if the first one stands at 8, the assassin
                // has to arrive beyond 6, which is past the shieldbearers' starting place at 4.
                EXPECT_GT(now, archers[0]->m_TC->transform->Position().x - 2) << "from afar: " << back;
            }
        }
        // A total over the whole time, so further steps by one assassin would break it just as
        // missing ones would.
        EXPECT_EQ(steps, assassins.size());
        // emplace leaves an existing entry alone, so going through the blows in order keeps the
        // first victim of each striker.
        std::map<const Unit*, const Unit*> firstStruck;
        for (const Blow& blow : m_blows)
            firstStruck.emplace(blow.by, blow.on);
        // For an assassin who never struck, the lookup adds a null victim, which equals no archer
        // and so counts as a miss.
        const auto strikesArcher = [&](const Unit* assassin) {
            return std::ranges::count(archers, firstStruck[assassin]) > 0;
        };
        EXPECT_GE(std::ranges::count_if(assassins, strikesArcher), std::ssize(assassins) / 2) << back;
    }
}

}  // namespace
}  // namespace Brindlemark
