/*
 * Fights battles between armies with and without artifacts and checks what becomes of units, of
 * outcomes and of repeated battles; the last tests do the same for what a player casts. Many tests
 * describe two Armies, let Prepare build and start the battle, step it with Tick, 60 to the
 * second, and pick units with Living. Kind gives access to the shared definitions, and tests that
 * raise a chance there do so before Prepare. Effects that come with time are checked after a
 * counted number of ticks, so one more Tick in a test can shift its result.
 */
#include "Battlefield.h"
#include "Long.h"
#include "backend/bots/Opponents.h"
#include "battle/abilities/Ability.h"
#include "battle/abilities/BuffManager.h"
#include "battle/abilities/TargetEffect.h"
#include "battle/projectiles/Projectile.h"
#include "battle/projectiles/ShootProjectileBase.h"
#include "battle/units/Formation.h"
#include "battle/units/SideDependantUnitValues.h"
#include "common/Settings.h"
#include "common/UnitAssets.h"
#include "data/Abilities.h"
#include "data/Artifacts.h"
#include "data/Commanders.h"
#include "data/Definitions.h"
#include "data/Level.h"
#include "data/Metagame.h"
#include "data/Player.h"
#include "data/Tomes.h"
#include "engine/Renderer.h"
#include "framework/SpriteAnimator.h"

namespace Brindlemark {
namespace {

/// Whole battles of armies that carry the sample game's artifacts and are led by its commanders.
class CarriedArtifactsTest : public Battlefield {
  protected:
    // Tests fill this by position as well as by name, as in {rows, artifacts, {}, {}, 3, 3} for
    // level 3 and 3 copies, so a field put in between changes what those lists mean.
    struct Army {
        Backend::ArmyRows rows;
        std::vector<std::string> artifacts = {}, talents = {}, tomes = {};
        int level = 3;
        int copies = 1;  ///< of each group
    };
    // Both armies are complete before Start. Artifacts and talents are handed out ahead of the
    // groups, and copies of a group are added at the same position, which makes an army larger
    // without another layout.
    void Prepare(const Army& left, const Army& right) {
        NewBattle();
        for (const Side side : {Side::Left, Side::Right}) {
            const Army& army = side == Side::Left ? left : right;
            GiveArtifacts(side, army.artifacts);
            if (!army.talents.empty()) GiveTalents(side, army.talents);
            const Data::LevelMeta* level =
                Backend::BuildArmy(*m_game->definitions, army.rows, army.level, "");
            for (const Ref<UnitGroupLevelInfo>& group : level->unitGroupsOnSlide)
                for (int i = 0; i < army.copies; ++i)
                    AddGroup(group->unitType, group->unitLevel, {group->positionX, group->positionY}, side,
                             army.tomes);
            TakeUp(side);
        }
        Start();
    }
    /// How much the left army has left, from 1 down to 0, and the right one below that.
    float Fight(const Army& left, const Army& right) {
        // The seed is set once for the whole series and not for each fight. Calls with different
        // armies thus begin from the same chance, while the fights within a series may still go
        // differently.
        BrindlemarkUnitSystem::StartFrom({});
        float balance = 0;
        const int fights = WholeOrShort(8, 2);
        for (int i = 0; i < fights; ++i) {
            Prepare(left, right);
            const auto ours = static_cast<float>(m_battle->m_ownUnitCount),
                       theirs = static_cast<float>(m_battle->m_enemyUnitCount);
            EXPECT_NE(FightToTheEnd(), BattleFight::EndResult::InProgress);
            // Shares of the starting numbers, so armies of different size can be compared: 6 of 12
            // left against nobody adds 0.5, and nobody against 3 of 12 takes off 0.25.
            balance += static_cast<float>(m_battle->m_ownUnitCount) / ours -
                       static_cast<float>(m_battle->m_enemyUnitCount) / theirs;
        }
        return balance / static_cast<float>(fights);
    }
    // The id has to be among the definitions. What comes back is the definition itself and no
    // copy, so a value set through it counts for the battles that this test prepares afterwards.
    Artifacts::ArtifactItemMetaData& Kind(std::string_view id) const {
        const auto& kinds = m_game->definitions->artifacts;
        return **std::ranges::find(kinds, id, &Artifacts::ArtifactItemMetaData::artifactId);
    }
    // Goes by the side a unit fights for now, so one under mind control is listed with its
    // controllers. The list is a copy made at the time of the call: callers may kill units while
    // they walk through it, but have to ask again to see newcomers.
    static std::vector<Unit*> Living(Side side, std::string_view name = "") {
        std::vector<Unit*> living;
        const auto& units = BrindlemarkUnitSystem::Get().m_singleUnits;
        for (Unit* unit : units) {
            if (unit->m_enemy == (side == Side::Right) && !unit->m_dead &&
                (name.empty() || unit->m_data->name == name))
                living.push_back(unit);
        }
        return living;
    }
    // Reaches those who are alive now. Units that are summoned later still fight until this is
    // called again, and movement isn't held back.
    static void KeepPeace() {
        for (const Side side : {Side::Left, Side::Right})
            for (Unit* unit : Living(side))
                unit->m_preventAbilities = 1;
    }
    // Takes the same way as a death in battle, so effects that answer to a death take place. The
    // killer matters too, since the boneFlute test counts on a kill by its own ghoul.
    static void Fell(Unit* unit, Unit* killer = nullptr) {
        unit->Die(killer, DamageType::Undefined, false, false, false);
    }
    std::vector<std::string> AllArtifacts() const {
        std::vector<std::string> ids;
        for (const Ref<Artifacts::ArtifactItemMetaData>& artifact : m_game->definitions->artifacts)
            ids.push_back(artifact->artifactId);
        return ids;
    }
};

const Backend::ArmyRows kMixedArmy = {{"ShieldbearerGroup", "SwordsmanGroup", "SwordsmanGroup"},
                                      {"FrostMageGroup", "FireMageGroup", "ArcherGroup"}};

// Keyed by the faction of an artifact, with the empty key for those that have none. The lookup is
// by at(), which throws, so an artifact of a new faction needs an army here as well.
const std::map<std::string, Backend::ArmyRows> kArmiesByFaction = {
    {"", kMixedArmy},
    {"order", kMixedArmy},
    {"chaos", {{"GhoulGroup", "VampireGroup", "GhoulGroup"}, {"NecromancerGroup", "FireMageGroup"}}},
    {"construct", {{"GolemGroup", "ClockworkGroup"}, {"BallistaGroup", "CrossbowmanGroup"}}}};

TEST_F(CarriedArtifactsTest, HelpTheArmy) {
    std::map<std::string, float> without;
    for (const auto& [faction, army] : kArmiesByFaction)
        without[faction] = Fight({army}, {army});
    float help = 0;
    for (const std::string& artifact : AllArtifacts()) {
        const std::string& faction = Kind(artifact).faction;
        const Backend::ArmyRows& army = kArmiesByFaction.at(faction);
        // What counts is the gain over the same army without the artifact: a balance of 0.3 where
        // the even fight gave -0.1 is a help of 0.4. A single artifact may seem to harm a little
        // by chance, but on average they have to gain more than 0.15.
        const float more = Fight({army, {artifact}}, {army}) - without[faction];
        EXPECT_GT(more, -WholeOrShort(0.2f, 0.4f)) << artifact;  // few fights tell little
        help += more;
    }
    EXPECT_GT(help / static_cast<float>(AllArtifacts().size()), 0.15f);
}

const std::vector<std::string> kCasts = {"FireBall",     "SpawnSkeletons",  "CommandMelee", "CommandRanged",
                                         "RainOfArrows", "RighteousFerver", "HeroicCharge", "ShieldWall"};

TEST_F(CarriedArtifactsTest, TurnTheBattle) {
    const auto fight = [this](const std::vector<std::string>& carried) {
        // Both fights begin from the same seed, so the horn is the one thing that differs. The
        // enemy is a level higher, which makes defeat the expected end without it.
        BrindlemarkUnitSystem::StartFrom({});
        Prepare({kMixedArmy, carried}, {.rows = kMixedArmy, .level = 4});
        return FightToTheEnd();
    };
    EXPECT_EQ(fight({}), BattleFight::EndResult::Defeat);
    EXPECT_EQ(fight({"warHorn"}), BattleFight::EndResult::Victory);
}

/// Who raises a barrier and strikes with a staff is no shooter.
TEST_F(CarriedArtifactsTest, ForShootersKeepNobodyOutOfReach) {
    // Level 8 against archers of the usual 3, so that strength doesn't decide whether the victory
    // comes, but whether the staff gets within reach.
    Prepare({.rows = {{"WardenGroup"}}, .artifacts = {"eagleQuiver"}, .level = 8}, {{{"ArcherGroup"}}});
    EXPECT_EQ(FightToTheEnd(), BattleFight::EndResult::Victory);
}

/// Drakes have to come near enough to bite, and engines to fire.
TEST_F(CarriedArtifactsTest, ForShootersLetNobodyStopTooEarly) {
    for (const char* group : {"VolleyEngineGroup", "StormDrakeGroup"}) {
        const auto blows = [&](const std::vector<std::string>& carried) {
            Prepare({.rows = {{group}}, .artifacts = carried, .level = 8}, {{{"SwordsmanGroup"}}});
            for (Unit* foe : Living(Side::Right)) {
                // The foes are set far off and stay there, can't strike back and have too much
                // health to fall. The attacker has to come into reach by itself, and the count
                // doesn't end early for want of a target.
                ChipmunkProWrapper::ucpBodySetPos(foe->m_cmb->body, {13, 0});
                foe->m_preventMovement = foe->m_preventAbilities = 1;
                foe->m_uli.maxHealth = foe->m_uli.health = 1e6f;
            }
            WatchBlows();
            size_t found = 0;
            for (int tick = 0; tick < 30 * 60; ++tick) {
                // Emptied before each tick, so that the size afterwards is the number of blows
                // from this tick alone.
                m_blows.clear();
                Tick();
                // Ticks under StormBreathing don't count, as its blows would hide whether the
                // ordinary attack still reaches.
                if (!Living(Side::Left)[0]->m_buffManager->HasBuff("StormBreathing")) found += m_blows.size();
            }
            return found;
        };
        // Some loss is allowed: if 90 blows land without the quiver, more than 60 have to land
        // with it.
        EXPECT_GT(blows({"eagleQuiver"}), blows({}) * 2 / 3) << group;
    }
}

/// Not only what units do themselves, but also what they throw.
TEST_F(CarriedArtifactsTest, WidenTheBlastsOfBothSides) {
    const auto blasts = [this](const std::vector<std::string>& carried) {
        const Army mages = {{{"FireMageGroup"}}, carried};
        Prepare(mages, mages);
        std::set<float> ranges;
        const auto& units = BrindlemarkUnitSystem::Get().m_singleUnits;
        for (const Unit* unit : units) {
            const Effect* launched = unit->m_abilities[0]->m_effects[0];
            const auto* staff = dynamic_cast<const ShootProjectileBase*>(launched);
            // The radius belongs to the effect of the projectile, which already waits in the pool
            // of the staff, so it can be read before anything is thrown. This chain of casts holds
            // for fire mages, and the armies here consist of nothing else.
            ranges.insert(dynamic_cast<TargetEffect&>(*staff->m_projectilePool[0]->m_effects[0]).m_range);
        }
        return ranges;
    };
    const std::set<float> usual = blasts({}), wide = blasts({"thunderDrum"});
    // Both armies carry the drum, and a set keeps equal values once. A single value therefore
    // means that the two sides got the same radius; a second would show that one of them was left
    // out.
    ASSERT_EQ(wide.size(), 1u);
    EXPECT_GT(*wide.begin(), 1.1f * *usual.begin());
}

TEST_F(CarriedArtifactsTest, OpenEyesWhereTurnedEnemiesFall) {
    // Sprites are found through this hook, and the count below goes by their names.
    SpriteAnimator::s_findAnimations = &UnitAssets::FindAnimations;
    for (const auto& artifact : m_game->definitions->artifacts)
        if (artifact->artifactId == "voidEye") artifact->secondaryEffects[0]->baseVal = 1;  // always
    Prepare({kMixedArmy, {"voidEye"}}, {kMixedArmy});
    Tick(10);
    const auto eyes = [] {
        return std::ranges::count_if(Engine::Renderer::Working(), [](const Engine::Renderer* renderer) {
            const auto* picture = dynamic_cast<const Engine::SpriteRenderer*>(renderer);
            return picture && picture->m_sprite && picture->m_sprite->Name().starts_with("voideye");
        });
    };
    // The eyes are counted as a difference, so pictures that are there from the start don't
    // matter.
    const auto before = eyes();
    for (const bool isTurned : {false, true}) {
        const auto& units = BrindlemarkUnitSystem::Get().m_singleUnits;
        for (int i = 0; i < units.Count(); ++i) {
            const Ref<Unit> unit = units.At(i).Get();
            // The side is checked before the buff is added, since being turned changes it. One
            // death per round is enough, hence the break.
            if (!unit->m_enemy || unit->m_dead) continue;
            if (isTurned) unit->AddBuff("TendrilMC", nullptr);
            unit->Die(nullptr, DamageType::Undefined, false, false, false);
            break;
        }
        Tick(2);
        // isTurned adds as 0 or 1: the first death, of an enemy nobody had turned, must leave the
        // count as it was, and the second must add exactly one eye.
        EXPECT_EQ(eyes(), before + isTurned);
    }
}

/// The order hurries when one of them is afraid.
TEST_F(CarriedArtifactsTest, HelpAgainstGhouls) {
    Prepare({{{"SwordsmanGroup", "SwordsmanGroup"}}, {"dawnLantern"}}, {{{"GhoulGroup", "GhoulGroup"}}});
    bool isAfraid = false, hurries = false;
    // Looks after each tick, since a buff may be gone again soon, and keeps what it has seen once.
    // The loop ends as soon as somebody hurries, so fear has to show no later than that.
    for (int tick = 0; tick < 30 * 60 && !m_battle->m_ended && !hurries; ++tick) {
        Tick();
        const auto& units = BrindlemarkUnitSystem::Get().m_singleUnits;
        for (const Unit* unit : units) {
            isAfraid |= unit->m_buffManager->HasBuff("DreadFear");
            hurries |= unit->m_buffManager->HasBuff("HeartTaken");
        }
    }
    EXPECT_TRUE(isAfraid);
    EXPECT_TRUE(hurries);
}

/// Else an army would double again and again.
TEST_F(CarriedArtifactsTest, RaiseSkeletonsThatRaiseNoOthers) {
    Kind("boneFlute").primaryEffect->tierBaseVal = 1;  // always
    Prepare({{{"GhoulGroup"}}, {"boneFlute"}}, {{{"SwordsmanGroup"}}});
    Tick();
    KeepPeace();
    const auto skeletons = [] { return Living(Side::Left, "SkeletonUnit"); };
    Unit* const ghoul = Living(Side::Left).front();
    // The first of two ways to skeletons: a carrier kills somebody. The other, that a carrier
    // falls, comes at the end of the test.
    Fell(Living(Side::Right).front(), ghoul);
    Tick(2);
    EXPECT_GE(skeletons().size(), 5u);
    const float health = skeletons().front()->m_uli.health;
    // Those who have just risen can't be hurt yet, so the blow must leave their health as it was.
    skeletons().front()->Damage(10, nullptr, DamageType::Melee);
    EXPECT_EQ(skeletons().front()->m_uli.health, health);
    // The skeletons weren't there at the first call and would go on fighting, which could raise
    // more of them by kills.
    KeepPeace();
    for (Unit* skeleton : skeletons())
        Fell(skeleton);
    Tick(3 * 60);
    // Had the fallen skeletons raised others, those would stand here after three seconds. The
    // ghoul's death below shows that the flute still works and the zero isn't due to a spent
    // effect.
    EXPECT_EQ(skeletons().size(), 0u);
    Fell(ghoul);
    Tick(3 * 60);
    EXPECT_GE(skeletons().size(), 5u);
}

TEST_F(CarriedArtifactsTest, RaiseSkeletonsForTheArmyThatTheFallenCameWith) {
    Kind("boneFlute").primaryEffect->tierBaseVal = 1;
    Prepare({{{"GhoulGroup"}}, {"boneFlute"}}, {{{"SwordsmanGroup"}}});
    Tick();
    KeepPeace();
    Unit* const ghoul = Living(Side::Left).front();
    // The ghoul now fights for the right and dies there, yet the skeletons have to go to the left,
    // where it came from.
    ghoul->AddBuff("MindControlled", Living(Side::Right).front());
    ASSERT_TRUE(ghoul->m_enemy);
    Fell(ghoul);
    Tick(3 * 60);
    EXPECT_FALSE(Living(Side::Left, "SkeletonUnit").empty());
    EXPECT_TRUE(Living(Side::Right, "SkeletonUnit").empty());
}

TEST_F(CarriedArtifactsTest, WindConstructsUpAgainButNotAtOnce) {
    Kind("mainspring").primaryEffect->tierBaseVal = 1;
    Prepare({{{"BallistaGroup"}}, {"mainspring"}}, {{{"SwordsmanGroup"}}});
    Tick();
    KeepPeace();
    Unit* const ballista = Living(Side::Left).front();
    // The first death is undone within three seconds, with a part of the health instead of the
    // whole. The second has to last for the same three seconds, or a construct could return
    // without end.
    Fell(ballista);
    Tick(3 * 60);
    EXPECT_FALSE(ballista->m_dead);
    EXPECT_NEAR(ballista->m_uli.health / ballista->m_uli.maxHealth,
                Kind("mainspring").primaryEffect->GetArtifactLevelIncrementValue(9, 9), 0.02f);
    Fell(ballista);
    Tick(3 * 60);
    EXPECT_TRUE(ballista->m_dead);
}

TEST_F(CarriedArtifactsTest, BringThePlagueToEnemiesAlone) {
    Kind("plagueChalice").secondaryEffects[0]->baseVal = 0.2f;
    Prepare({kMixedArmy, {"plagueChalice"}}, {kMixedArmy});
    size_t sick = 0;
    // Samples twice a second for at most 20 seconds and adds them up, so one enemy who stays sick
    // for five seconds counts about ten times. On the carriers' side not one sample may show the
    // plague.
    for (int i = 0; i < 40 && !m_battle->m_ended; ++i) {
        Tick(30);
        const auto isSick = [](const Unit* unit) { return unit->m_buffManager->HasBuff("RatPlague"); };
        EXPECT_EQ(std::ranges::count_if(Living(Side::Left), isSick), 0);
        sick += static_cast<size_t>(std::ranges::count_if(Living(Side::Right), isSick));
    }
    EXPECT_GT(sick, 20u);
}

TEST_F(CarriedArtifactsTest, BringWinterToEnemiesAlone) {
    // The numbers at the end are level 3 and 3 copies; more swordsmen give the frost more chances
    // to freeze somebody.
    Prepare({{{"SwordsmanGroup"}}, {"longNight"}, {}, {}, 3, 3}, {{{"SwordsmanGroup"}}, {}, {}, {}, 3, 3});
    Tick();
    KeepPeace();
    const auto frozen = [](Side side) {
        return std::ranges::count_if(
            Living(side), [](const Unit* unit) { return unit->m_buffManager->HasBuff("FrozenSolid"); });
    };
    Tick(3 * 60);
    // The winter needs a while to set in. After three seconds nobody may feel it yet, while other
    // tests here find it after five.
    EXPECT_FALSE(Living(Side::Right).front()->m_buffManager->HasBuff("FrostCreeps"));
    int64_t ours = 0, theirs = 0;
    // Ten looks, a second apart, are added up, so three finds may be the same soldier three times.
    // The slowing below is the steadier sign, as it doesn't depend on who freezes.
    for (int i = 0; i < 10; ++i) {
        Tick(60);
        ours += frozen(Side::Left);
        theirs += frozen(Side::Right);
    }
    EXPECT_EQ(ours, 0);
    EXPECT_GE(theirs, 3);
    EXPECT_LT(Living(Side::Right).front()->m_abilitySpeedMultipliers.m_expo, 0.9f);
    EXPECT_EQ(Living(Side::Left).front()->m_abilitySpeedMultipliers.m_expo, 1);
}

TEST_F(CarriedArtifactsTest, TakeAnArmyOutOfThisWorldByAndBy) {
    Prepare({{{"SwordsmanGroup"}}, {"ghostShroud"}}, {{{"SwordsmanGroup"}}});
    Tick();
    KeepPeace();
    const Unit* const ghost = Living(Side::Left).front();
    const float health = ghost->m_uli.maxHealth;
    float speed = 1, avoided = 0;
    for (int i = 0; i < 3; ++i) {
        // The ghost changes in steps, and a new one has to fall into each of these waits. The ten
        // ticks beyond four seconds give it time to arrive.
        Tick(4 * 60 + 10);
        EXPECT_GT(ghost->m_abilitySpeedMultipliers.m_expo, speed);
        EXPECT_GT(ghost->m_allDamageAvoidedChance, avoided);
        speed = ghost->m_abilitySpeedMultipliers.m_expo;
        avoided = ghost->m_allDamageAvoidedChance;
    }
    // Three steps together cost about 6 percent of the greatest health: from 100 it must end
    // between 93.5 and 94.5.
    EXPECT_NEAR(ghost->m_uli.maxHealth / health, 0.94f, 0.005f);
    EXPECT_LT(ghost->m_fillColor.a, 0.7f);
    EXPECT_EQ(Living(Side::Right).front()->m_abilitySpeedMultipliers.m_expo, 1);
}

TEST_F(CarriedArtifactsTest, ShowGhostsThatHaveHiddenAsGhostsAgain) {
    Prepare({{{"AssassinGroup"}}, {"ghostShroud"}}, {{{"SwordsmanGroup"}}});
    Tick();
    KeepPeace();
    Unit* const assassin = Living(Side::Left).front();
    // Done twice, since a colour that is put back wrongly may look right the first time and drift
    // with the next. Leaving the hiding place has to lead back to the ghost's 0.55 and not to a
    // solid figure.
    for (int i = 0; i < 2; ++i) {
        assassin->AddBuff("Unseen", assassin);
        Tick();
        EXPECT_LT(assassin->m_fillColor.a, 0.3f);
        assassin->m_buffManager->RemoveBuff("Unseen");
        Tick();
        EXPECT_NEAR(assassin->m_fillColor.a, 0.55f, 0.01f);
    }
}

TEST_F(CarriedArtifactsTest, KeepWhoReturnsFromDeathAGhost) {
    Prepare({{{"SwordsmanGroup"}}, {"ghostShroud"}}, {{{"SwordsmanGroup"}}});
    Tick();
    KeepPeace();
    // Long enough for the first step, which the assertion on the speed confirms. Without it the
    // comparison after the return would say nothing.
    Tick(5 * 60);
    Unit* const ghost = Living(Side::Left).front();
    const float speed = ghost->m_abilitySpeedMultipliers.m_expo, health = ghost->m_uli.maxHealth;
    ASSERT_GT(speed, 1);
    Fell(ghost);
    Tick(60);
    ghost->Resurrect(nullptr, 1);
    Tick(60);
    // Compared exactly: a bonus that is lost at death or granted a second time on return would
    // show. It also needs the two seconds in between to be free of a further step.
    EXPECT_EQ(ghost->m_abilitySpeedMultipliers.m_expo, speed);
    // The 1 brings back full health, measured by the ghost's lowered maximum and not by the one it
    // had in life.
    EXPECT_EQ(ghost->m_uli.health, health);
    EXPECT_NEAR(ghost->m_fillColor.a, 0.55f, 0.01f);
}

TEST_F(CarriedArtifactsTest, BringBackWhoeverDiedUnderTheEnemysControl) {
    Prepare({{{"ShieldbearerGroup"}}}, {{{"SwordsmanGroup"}}});
    Tick();
    KeepPeace();
    Unit* const unit = Living(Side::Left).front();
    // Everything that changing sides, dying and returning could leave out of balance: the side,
    // both army counts, the living in the group and the shelter its shields give. The tuple is
    // taken by value, so the one from before stays as it was.
    const auto sides = [&] {
        return std::tuple(unit->m_enemy, m_battle->m_ownUnitCount, m_battle->m_enemyUnitCount,
                          unit->m_parent->m_childAliveCount, unit->m_reduceRangedDamageMultipliers.m_rexpo);
    };
    const auto before = sides();
    EXPECT_LT(std::get<4>(before), 1) << "shields are up";
    unit->AddBuff("MindControlled", Living(Side::Right).front());
    EXPECT_TRUE(unit->m_enemy);
    Fell(unit);
    // The formation has to keep one place for each living member. It is checked right after the
    // death and right after the return, with no tick between that could mend it.
    const auto isLaidOutForTheLiving = [&] {
        return std::ssize(unit->m_parent->m_formation->m_formationPositions) ==
               unit->m_parent->m_childAliveCount;
    };
    EXPECT_TRUE(isLaidOutForTheLiving());
    Tick(60);
    // Control and death together may take the unit from its group once, not twice.
    EXPECT_EQ(unit->m_parent->m_childAliveCount, std::get<3>(before) - 1);
    unit->Resurrect(nullptr, 1);
    EXPECT_TRUE(isLaidOutForTheLiving());
    // The unit is back on its own side, so the control ended with its death, and each count has
    // returned to where it began.
    EXPECT_EQ(sides(), before);
}

TEST_F(CarriedArtifactsTest, BringWinterToTheOtherArmyWhoeverControlsIt) {
    Prepare({{{"SwordsmanGroup"}}, {"longNight"}}, {{{"SwordsmanGroup"}}});
    Tick();
    KeepPeace();
    Tick(3 * 60);
    Unit *const own = Living(Side::Left).front(), *const enemy = Living(Side::Right).front();
    // The two are swapped after three seconds, before the frost sets in, so it has to choose by
    // the army they came with.
    own->AddBuff("TendrilMC", enemy);
    // The first swordsman already counts as an enemy here, so the last of the living on the left
    // is another one. The group therefore needs at least two.
    enemy->AddBuff("TendrilMC", Living(Side::Left).back());
    ASSERT_TRUE(own->m_enemy && !enemy->m_enemy);
    Tick(2 * 60);
    EXPECT_FALSE(own->m_buffManager->HasBuff("FrostCreeps"));
    EXPECT_TRUE(enemy->m_buffManager->HasBuff("FrostCreeps"));
}

TEST_F(CarriedArtifactsTest, LetNobodyEscapeTheWinterByDying) {
    Prepare({{{"SwordsmanGroup"}}, {"longNight"}}, {{{"SwordsmanGroup"}}});
    Tick();
    KeepPeace();
    Tick(5 * 60);
    Unit* const enemy = Living(Side::Right).front();
    const float power = enemy->m_attackPowerMultipliers.m_expo;
    ASSERT_LT(power, 1);
    Fell(enemy);
    Tick(60);
    enemy->Resurrect(nullptr, 1);
    // Read right after the return, without a tick, so the weakening must come back with the unit
    // itself and not with the next onset of frost. Equality also rules out that it is applied
    // twice.
    EXPECT_EQ(enemy->m_attackPowerMultipliers.m_expo, power);
    EXPECT_TRUE(enemy->m_buffManager->HasBuff("FrostCreeps"));
}

/// Some ask for a faction, which ghosts keep.
TEST_F(CarriedArtifactsTest, WorkForGhosts) {
    Kind("mainspring").primaryEffect->tierBaseVal = Kind("boneFlute").primaryEffect->tierBaseVal = 1;
    Kind("ghostShroud").secondaryEffects.clear();  // they return the fallen, too
    for (const char* artifact : {"ringOfUnity", "mainspring", "boneFlute"}) {
        SCOPED_TRACE(artifact);
        Prepare({{{"BallistaGroup", "GhoulGroup"}}, {"ghostShroud", artifact}}, {{{"SwordsmanGroup"}}});
        Tick();
        KeepPeace();
        Unit *const ballista = Living(Side::Left, "BallistaUnit").front(), *const ghoul =
                                                                               Living(Side::Left, "GhoulUnit")
                                                                                   .front();
        std::set<const Unit*> strong;
        // Runs for the ring alone, as the condition on the artifact is part of the loop. Its
        // strength may pass from one to another, so whoever had it at some time within the 21
        // seconds is remembered. The names are compared as string_view because two char pointers
        // would compare their addresses.
        for (int tick = 0; tick < 21 * 60 && artifact == std::string_view("ringOfUnity"); ++tick) {
            Tick();
            for (const Unit* unit : {ballista, ghoul})
                if (unit->m_attackPowerMultipliers.m_linear > 0) strong.insert(unit);
        }
        Fell(ballista);
        Fell(Living(Side::Right).front(), ghoul);
        Tick(3 * 60);
        EXPECT_EQ(strong.size(), artifact == std::string_view("ringOfUnity") ? 2u : 0u);
        // The three checks run for each artifact, so each is also the counterproof for the others:
        // the ballista returns with the mainspring and stays down with the ring or the flute.
        EXPECT_EQ(ballista->m_dead, artifact != std::string_view("mainspring"));
        EXPECT_EQ(Living(Side::Left, "SkeletonUnit").empty(), artifact != std::string_view("boneFlute"));
    }
}

TEST_F(CarriedArtifactsTest, CallADevourerWhenEnoughHaveFallen) {
    const Army swordsmen = {.rows = {{"SwordsmanGroup"}}, .artifacts = {"devourersMaw"}, .copies = 6};
    Prepare(swordsmen, {{{"SwordsmanGroup"}}});
    Tick();
    KeepPeace();
    // As its text has it, which cuts what is behind the point.
    const auto needed =
        static_cast<size_t>(Kind("devourersMaw").primaryEffect->GetArtifactLevelIncrementValue(9, 9));
    const std::vector<Unit*> own = Living(Side::Left);
    // Somebody of the army has to outlive the needed deaths, or the battle might be over before
    // the devourer comes.
    ASSERT_GT(own.size(), needed + 1);
    for (size_t i = 0; i < needed; ++i) {
        // Asked before each death, so a devourer that comes one too early is caught. The list of
        // victims was made beforehand, and its indices stay right while the army shrinks.
        EXPECT_EQ(Living(Side::Left, "DevourerUnit").size(), 0u) << i;
        Fell(own[i]);
        Tick(2 * 60);
    }
    EXPECT_EQ(Living(Side::Left, "DevourerUnit").size(), 1u);
}

/// It avenges the fallen, but doesn't make up for all of them.
TEST_F(CarriedArtifactsTest, CallADevourerThatDoesNotWinAlone) {
    // Set up by hand without Prepare, since the devourer itself is on trial and not the artifact
    // that calls it. It meets two groups of its own level, has to lose, and has to take at least
    // one of them along.
    AddGroup("DevourerGroup", 8, {-3, 0}, Side::Left);
    for (const float y : {-3.0f, -1.0f})
        AddGroup("SwordsmanGroup", 8, {-3, y}, Side::Right);
    Start();
    const int foes = m_battle->m_enemyUnitCount;
    EXPECT_EQ(FightToTheEnd(), BattleFight::EndResult::Defeat);
    EXPECT_LT(m_battle->m_enemyUnitCount, foes);
}

TEST_F(CarriedArtifactsTest, BringThePlagueWithTheDevourer) {
    int64_t sick = 0;
    for (int i = 0; i < 3; ++i) {
        Prepare({.rows = kMixedArmy, .artifacts = {"devourersMaw"}, .copies = 2},
                {.rows = kMixedArmy, .copies = 2});
        // Stops at the first tick that shows a devourer, or with the battle if none came. The sick
        // are counted at that moment, and the three battles together need six.
        while (!m_battle->m_ended && Living(Side::Left, "DevourerUnit").empty())
            Tick();
        sick += std::ranges::count_if(
            Living(Side::Right), [](const Unit* unit) { return unit->m_buffManager->HasBuff("Plague"); });
    }
    EXPECT_GE(sick, 6);
}

TEST_F(CarriedArtifactsTest, LetConditionsFailAsOftenAsTheTalismanPromises) {
    Prepare({kMixedArmy, {"talisman"}}, {kMixedArmy});
    Tick();
    Unit *const own = Living(Side::Left).front(), *const enemy = Living(Side::Right).front();
    constexpr int kFires = 2000;
    int failed = 0;
    // No tick passes between the tries, so nothing wears off by itself. The immunity and the
    // cooldown that a failure leaves have to be removed by hand, or they would decide the next
    // tries instead of chance.
    for (int i = 0; i < kFires; ++i) {
        own->AddBuff("Burning", enemy);
        failed += !own->m_buffManager->HasBuff("Burning");
        for (const char* buff :
             {"Burning", "BurnImmunityAntiConditionArtifact", "AntiConditionArtifactCooldown"})
            own->RemoveBuff(buff);
    }
    // With 2000 tries the share strays by about 0.011 at most in the usual case, so 0.04 leaves
    // room for more than three times that.
    EXPECT_NEAR(static_cast<float>(failed) / kFires,
                Kind("talisman").primaryEffect->GetArtifactLevelIncrementValue(9, 9), 0.04f);
}

TEST_F(CarriedArtifactsTest, KeepAConditionAwayForAWhileOnceItFailed) {
    for (const std::string condition :
         {"Burning", "FrozenSolid", "RatPlague", "DreadFear", "MindControlled"}) {
        SCOPED_TRACE(condition);
        Prepare({{{"SwordsmanGroup"}}, {"talisman"}}, {{{"SwordsmanGroup"}}});
        Tick();
        KeepPeace();
        Unit *const own = Living(Side::Left).front(), *const enemy = Living(Side::Right).front();
        const auto takesHold = [&] {
            own->AddBuff(condition, enemy);
            return own->m_buffManager->HasBuff(condition);
        };
        // The condition of the loop itself adds the buff, and the body takes it off again, until
        // one try fails. That failure starts the time measured below.
        for (int i = 0; i < 1000 && takesHold(); ++i)
            own->RemoveBuff(condition);
        EXPECT_FALSE(takesHold());
        Tick(3 * 60);
        // The try at three seconds must fail and yet not prolong the immunity, since at five
        // seconds the condition has to take hold again.
        EXPECT_FALSE(takesHold());
        Tick(2 * 60);
        EXPECT_TRUE(takesHold()) << "and no other fails so soon";
    }
}

TEST_F(CarriedArtifactsTest, ThrowNothingBackAtComrades) {
    Prepare({{{"SwordsmanGroup"}}, {"talisman"}}, {{{"SwordsmanGroup"}}});
    Tick();
    KeepPeace();
    Unit *const own = Living(Side::Left).front(), *const comrade = Living(Side::Left).back();
    // The swordsman must not resist the first control, or there would be nothing to win back.
    own->m_sideDependantValues->m_conditionAvoidanceChance = 0;
    own->m_sideDependantValues->m_conditionAvoidedReflectionChance = 2;  // always
    own->AddBuff("MindControlled", Living(Side::Right).front());
    ASSERT_TRUE(own->m_enemy);
    own->m_conditionAvoidanceChance = 1;
    // Now it would resist and reflect whatever comes from an enemy. This comes from a comrade of
    // old, so it has to work, and the control must not strike the comrade in return.
    own->AddBuff("MindControlled", comrade);
    EXPECT_FALSE(own->m_enemy) << "it was won back";
    EXPECT_FALSE(comrade->m_buffManager->HasBuff("MindControlled"));
}

TEST_F(CarriedArtifactsTest, AddWhatEachPromises) {
    const auto speedWith = [this](const std::vector<std::string>& artifacts) {
        Prepare({{{"GhoulGroup"}}, artifacts}, {{{"SwordsmanGroup"}}});
        Tick();
        return Living(Side::Left).front()->m_movementSpeedModifiers.m_expo;
    };
    const float horn = speedWith({"warHorn"}), flute = speedWith({"boneFlute"});
    EXPECT_GT(horn, 1);
    EXPECT_GT(flute, 1);
    // Speeds multiply: 1.1 from one and 1.2 from the other would have to give 1.32, so neither
    // replaces the other.
    EXPECT_NEAR(speedWith({"warHorn", "boneFlute"}), horn * flute, 0.01f);
}

TEST_F(CarriedArtifactsTest, LetStunsFailAsOftenAsTheBootsPromise) {
    const Artifacts::ArtifactItemMetaData* boots = Definitions::GetArtifactItemMetaData("ironBoots");
    for (const bool hasBoots : {false, true}) {
        Prepare({kMixedArmy, hasBoots ? std::vector<std::string>{"ironBoots"} : std::vector<std::string>{}},
                {kMixedArmy});
        Tick();
        const auto& units = BrindlemarkUnitSystem::Get().m_singleUnits;
        // The loop below keeps overwriting these, which leaves the last unit of each side. Which
        // one it is doesn't matter.
        Unit *own = nullptr, *enemy = nullptr;
        for (Unit* unit : units)
            (unit->m_enemy ? enemy : own) = unit;
        constexpr int kStuns = 2000;
        int failed = 0;
        for (int i = 0; i < kStuns; ++i) {
            own->AddBuff("Stunned", enemy);
            failed += !own->m_buffManager->HasBuff("Stunned");
            own->RemoveBuff("Stunned");
        }
        // Without the boots the expected share is 0, which shows that the failures in the second
        // round come from them.
        EXPECT_NEAR(static_cast<float>(failed) / kStuns, hasBoots ? boots->primaryEffect->GetTierValue(9) : 0,
                    0.04f);
    }
}

TEST_F(CarriedArtifactsTest, FightTheSameBattleTwice) {
    // The plans have their own source of chance, apart from the one the battles use, so drawing an
    // army doesn't move the battle on.
    Random chance(3);
    const std::vector<std::string> artifacts = AllArtifacts();
    // Used as an index, so it relies on the whole-number Range leaving out its upper end. The same
    // entry may be drawn more than once.
    const auto pick = [&chance](const auto& list) {
        return list[static_cast<size_t>(chance.Range(0, static_cast<int>(list.size())))];
    };
    const auto any = [&] {
        Army army{Backend::ComposeArmy(*m_game->definitions, {}, 15, 12, chance)};
        for (int i = 0; i < 3; ++i)
            army.artifacts.push_back(pick(artifacts));
        for (int i = 0; i < 3; ++i)
            army.talents.push_back(pick(m_game->definitions->talents)->talentId);
        for (int i = 0; i < 3; ++i)
            army.tomes.push_back(pick(m_game->definitions->tomes)->tomeId);
        army.level = chance.Range(1, 30);
        return army;
    };
    const int battles = WholeOrShort(200, 4);
    for (int i = 0; i < battles && !HasFailure(); ++i) {
        SCOPED_TRACE(i);
        // Drawn once per battle and used for both runs. With i at 49, 99, 149 and 199, four
        // battles get ten copies of each group, and the short run of four battles gets none.
        Army left = any(), right = any();
        // Among the whole 200 there are some of the largest size.
        if (i % 50 == 49) left.copies = right.copies = 10;
        struct Planned {
            size_t tick;
            std::string type;
            Vector3 place;
        };
        // Eight casts, from tick 60 to tick 1110, are fixed before the first run. Type and place
        // would differ between the runs if they were drawn while fighting.
        std::vector<Planned> casts;
        for (size_t tick = 60; tick < 1200; tick += 150)
            casts.push_back({tick, pick(kCasts), {chance.Range(-8.0f, 8.0f), chance.Range(-6.0f, 6.0f), 0}});
        // Taken once and put back before each of the two runs; the second would otherwise go on
        // from where the first has left chance.
        const BrindlemarkUnitSystem::BattleSeed seed = BrindlemarkUnitSystem::TakeSeed();
        std::vector<uint64_t> digests;
        for (const bool again : {false, true}) {
            BrindlemarkUnitSystem::StartFrom(seed);
            Prepare(left, right);
            size_t tick = 0;
            // The limit of 18000 ticks is five minutes. A battle that reaches it fails the check
            // for its end further down.
            for (; !m_battle->m_ended && tick < 5 * 60 * 60; ++tick) {
                // Cast before the tick, so the digest of the same tick already includes the
                // effect.
                for (const Planned& cast : casts)
                    if (cast.tick == tick) Cast(cast.type, cast.place);
                Tick();
                if (!again) {
                    digests.push_back(Digest());
                } else {
                    // Stops at the first tick that differs, as those after it would differ as a
                    // consequence. A second run that lasts longer than the first makes at() throw.
                    ASSERT_EQ(Digest(), digests.at(tick)) << "tick " << tick;
                }
            }
            // Catches a second run that ends sooner, which the comparison tick by tick can't see:
            // it would match as far as it goes.
            EXPECT_EQ(tick, digests.size());
            EXPECT_TRUE(m_battle->m_ended);
        }
    }
}

/// What the player casts, by itself.
class CastsTest : public CarriedArtifactsTest {};

TEST_F(CastsTest, BurnEverybodyInTheCircle) {
    constexpr float kCircle = 4;
    // Places of the right side are mirrored, so -5 stands at 5 and is about 1.4 from the centre of
    // the fire at (6, 0). The group at 12 is 6 away and stays outside the circle of 4.
    for (const Vector2 place :
         {Vector2(-5, -1), Vector2(-5, 1), Vector2(-7, -1), Vector2(-7, 1), Vector2(-12, 0)})
        AddGroup("SwarmerGroup", 5, place, Side::Right);
    // The left isn't mirrored, so this swordsman stands in the middle of the fire, where it must
    // not be hurt.
    Unit* const own = UnitsOf(AddGroup("SwordsmanGroup", 5, {6, 0}, Side::Left))[0];
    Start();
    Tick();
    const std::vector<Unit*> foes = Living(Side::Right);
    std::vector<Unit*> inside;
    std::ranges::copy_if(foes, std::back_inserter(inside), [](const Unit* unit) {
        return glm::distance(Vector2(unit->m_TC->transform->Position()), Vector2(6, 0)) < kCircle;
    });
    // So many that a blast which spares some in a dense crowd would be noticed. The next check
    // makes sure that others stand outside.
    ASSERT_GT(inside.size(), 40u);
    ASSERT_LT(inside.size(), foes.size());
    Cast("FireBall", {6, 0, 0});
    const auto isHurt = [](const Unit* unit) { return unit->m_uli.health < unit->m_uli.maxHealth; };
    // Looked at without another tick, so the damage has to be done by the cast itself and can't
    // come from the fighting.
    EXPECT_TRUE(std::ranges::all_of(inside, isHurt));
    EXPECT_FALSE(std::ranges::all_of(foes, isHurt));
    EXPECT_FALSE(isHurt(own));
}

TEST_F(CastsTest, SendFightersToChosenEnemiesForAWhile) {
    // The shieldbearers come to stand close before the swordsmen, at 3 after mirroring, and draw
    // their attention. The archers at (9, -3) are a target that nobody near would choose.
    const std::vector<Unit*> fighters = UnitsOf(AddGroup("SwordsmanGroup", 5, {-3, 2}, Side::Left));
    const std::vector<Unit*> archers = UnitsOf(AddGroup("ArcherGroup", 5, {-9, 2}, Side::Left));
    AddGroup("ShieldbearerGroup", 9, {-3, 2}, Side::Right);
    const std::vector<Unit*> far = UnitsOf(AddGroup("ArcherGroup", 9, {-9, -3}, Side::Right));
    Start();
    Tick(10);
    const auto aimingFar = [&far](const std::vector<Unit*>& units) {
        return std::ranges::count_if(units, [&far](const Unit* unit) {
            return std::ranges::find(far, unit->m_target.Get()) != far.end();
        });
    };
    EXPECT_EQ(aimingFar(fighters), 0);
    fighters[0]->m_preventMovement = 1;  // who arrives is free before the time is over
    Cast("CommandMelee", {9, -3, 0});
    Tick(30);
    // One may be missing, for instance because it has fallen or already found another target. The
    // own archers must not follow, as the command is meant for fighters.
    EXPECT_GE(aimingFar(fighters), static_cast<int>(fighters.size()) - 1);
    EXPECT_EQ(aimingFar(archers), 0);
    // The time is over now. Whoever arrived was free earlier, but the one that can't move is freed
    // by the clock alone, so it shows that the command runs out.
    Tick(5 * 60);
    for (const Unit* unit : fighters)
        EXPECT_TRUE(unit->m_dead || (!unit->m_movementMemory && !unit->m_targetingMemory));
}

TEST_F(CastsTest, SpurSomeOfTheArmyForAWhile) {
    Unit* const fighter = UnitsOf(AddGroup("SwordsmanGroup", 5, {-3, 0}, Side::Left))[0];
    Unit* const archer = UnitsOf(AddGroup("ArcherGroup", 5, {-9, 0}, Side::Left))[0];
    const std::vector<Unit*> peaceful = UnitsOf(AddGroup("ShieldbearerGroup", 5, {-9, 0}, Side::Right));
    Start();
    Tick();
    for (Unit* unit : peaceful) {
        unit->m_preventAbilities = 1;
        // They neither strike nor fall, so the battle lasts through all four cases and the fighter
        // survives with a health of 1.
        unit->m_uli.health = 1e6f;
    }
    const float range = archer->m_baseAbilityRange;
    // The speeds are factors, while range is added to what the archer had before. The seconds say
    // when the effect has to be gone.
    const struct {
        const char* type;
        float speedOfFighter, speedOfArcher, range;
        int seconds;
    } cases[] = {{"RighteousFerver", 2.5f, 1, 0, 3},
                 {"RainOfArrows", 1, 4, 5, 3},
                 {"HeroicCharge", 1.5f, 1.5f, 0, 4},
                 {"ShieldWall", 1, 1, 0, 3}};
    for (const auto& one : cases) {
        SCOPED_TRACE(one.type);
        // Set anew for each case, so that healing shows at once: with ShieldWall it has to rise
        // above 1, with the others it must not.
        fighter->m_uli.health = 1;
        Cast(one.type);
        Tick(30);
        EXPECT_EQ(fighter->m_abilitySpeedMultipliers.m_expo, one.speedOfFighter);
        EXPECT_EQ(archer->m_abilitySpeedMultipliers.m_expo, one.speedOfArcher);
        EXPECT_EQ(archer->m_baseAbilityRange, range + one.range);
        const bool isWall = one.type == std::string("ShieldWall");
        EXPECT_EQ(fighter->IsStopped(), isWall);
        EXPECT_EQ(fighter->m_uli.health > 1, isWall);
        // Together with the 30 ticks before, this ends five ticks after the effect: for 3 seconds
        // 30 + 155 = 185 instead of 180. The next case then begins with nothing left over from
        // this one.
        Tick(60 * one.seconds - 25);
        EXPECT_EQ(fighter->m_abilitySpeedMultipliers.m_expo, 1);
        EXPECT_EQ(archer->m_abilitySpeedMultipliers.m_expo, 1);
        EXPECT_EQ(archer->m_baseAbilityRange, range);
        EXPECT_FALSE(fighter->IsStopped());
    }
}

}  // namespace
}  // namespace Brindlemark
