/*
 * Checks artifacts that act on the whole battle by timers, deaths or the number of units left,
 * along with the smaller effects that build on them. A test takes an artifact with its values and
 * numbers, ties it to units with Use where it needs them, and lets it run for some ticks with
 * UseOnBattle. Most timed checks look shortly before and shortly after the moment something is
 * due. The buff Marked often serves as a neutral sign of whom an effect has reached. Main
 * artifacts are taken before the lesser ones that join in with them.
 */
#include "ArtifactsTest.h"
#include "battle/abilities/Ability.h"
#include "battle/modes/ScreenShake.h"
#include "battle/units/UnitGroup.h"
#include "common/UnitAssets.h"
#include "engine/Renderer.h"
#include "framework/SpriteAnimator.h"

namespace Brindlemark {
namespace {

/// Artifacts that act by themselves, together with the lesser effects that belong to them.
class MainArtifactsTest : public ArtifactsTest {
  protected:
    static constexpr const char* kMarks = R"("buffName": "Marked")";
    static float Health(const Unit* unit) { return unit->m_uli.health; }
    // The flag tells whether the enemy's side is meant, so false is the player's.
    static const std::vector<Ref<ArtifactEffect>>& OnSpawn() {
        return TeamArtifactEffectListing::Of(false).m_onUnitSpawnEffects;
    }
    static int Groups(const std::string& name, bool enemy) {
        const auto& groups = BrindlemarkUnitSystem::Get().m_unitGroups;
        int count = 0;
        for (const UnitGroup* group : groups)
            count += group->m_data->name == name && group->m_enemy == enemy;
        return count;
    }
    // Finds a group that has just been added, as new ones come at the end. There must be at least
    // one.
    static UnitGroup* LastGroup() {
        auto& groups = BrindlemarkUnitSystem::Get().m_unitGroups;
        return groups.At(groups.Count() - 1);
    }
    static void Kill(Unit* unit, Unit* killer = nullptr) {
        unit->Die(killer, DamageType::Undefined, false, false, true);
    }
};

TEST_F(MainArtifactsTest, GiantsWakeWhileFewAreLeft) {
    ArtifactEffect* giants =
        TakeMain("GiantArtifactMainEffect", R"("secondaryEffectActivationCooldown": "9")", 8, 0.5f);
    ArtifactEffect* stun = Take("GiantArtifactAddStunEffect", kMarks, 99);
    Take("GiantArtifactHealEffect", "", 0.25f);
    // Tied to the second unit alone, which is the one that strikes below.
    Use(stun, {m_own[1]});
    // The victim gets 1000 health first, so that it survives each blow and its mark can be read.
    const auto strike = [this] {
        m_enemies[0]->m_uli.health = 1000;
        // ArtifactsTest has a Use of its own that hides the one for plain effects, so that one is
        // called by its class.
        EffectsTest::Use(Make("CauseDamage", "", m_own[1], nullptr, nullptr, m_own[1]->m_abilities[0]),
                         {m_enemies[0]});
        return IsMarked(m_enemies[0]);
    };
    const float power = m_own[1]->GetAttackPower(DamageType::Undefined);
    UseOnBattle(giants);
    EXPECT_FALSE(strike());
    EXPECT_EQ(Health(m_own[1]), 50);

    Kill(m_own[0]);
    UseOnBattle(giants);
    EXPECT_EQ(m_own[1]->m_uli.maxHealth, 150);
    // The maximum grows by half from 100 to 150 and takes the health along from 50 to 75. The heal
    // is then a quarter of the new maximum, 37.5, rounded to 38.
    EXPECT_EQ(Health(m_own[1]), 75 + 38) << "it grows, then it is healed";
    EXPECT_FLOAT_EQ(m_own[1]->GetAttackPower(DamageType::Undefined), 1.5f * power);
    EXPECT_TRUE(strike());
    EXPECT_EQ(OnSpawn().size(), 1u);

    // A unit that joins while the giants are awake gets the growth through the spawn effect
    // counted above.
    const std::vector<Unit*> joined = UnitsOf(AddGroup("GiantGroup", 1, {-12, 0}, Side::Left));
    EXPECT_EQ(joined[0]->m_maxHealthMultipliers.m_linear, 0.5f);
    // The newcomer makes up for the death, so there are enough units again and everything is taken
    // back, the spawn effect included.
    UseOnBattle(giants);
    EXPECT_EQ(m_own[1]->m_uli.maxHealth, 100);
    EXPECT_FLOAT_EQ(m_own[1]->GetAttackPower(DamageType::Undefined), power);
    EXPECT_EQ(OnSpawn().size(), 0u);

    const float before = Health(m_own[2]);
    Kill(m_own[3]);
    UseOnBattle(giants);
    // The second waking only scales the health along with the maximum. A heal on top would make it
    // more than half as much again, but its cooldown of 9 still runs.
    EXPECT_EQ(Health(m_own[2]), before * 1.5f) << "it doesn't heal again so soon";
}

TEST_F(MainArtifactsTest, TheLastOneIsAChampion) {
    ArtifactEffect* last = Take("GiantArtifactLastUnitEffect", "", 0.5f);
    UseOnBattle(last);
    // Nothing happens while the others live.
    EXPECT_EQ(Health(m_own[0]), 50);
    for (size_t i = 1; i < m_own.size(); ++i)
        Kill(m_own[i]);
    UseOnBattle(last, 2);
    // Scaling alone would turn 50 into 75, so the last unit is also filled up to its new maximum
    // of 150.
    EXPECT_EQ(Health(m_own[0]), 150);
    EXPECT_EQ(m_own[0]->m_attackPowerMultipliers.m_linear, 0.5f);
    EXPECT_EQ(m_own[0]->m_movementSpeedModifiers.m_linear, 0.5f);
}

TEST_F(MainArtifactsTest, WinterComesOnce) {
    ArtifactEffect* winter = TakeMain("DelayWinConditionArtifactMainEffect",
                                      R"("activationTime": "1", "buffToAdd": "Marked")", 0, 0);
    Take("DelayWinConditionArtifactHealthEffect", "", 0.5f);
    Take("DelayWinConditionArtifactAddBuffToEnemiess", R"("buffName": "Chilled")");
    // Stops two ticks short of the activation time; the three ticks that follow step over it.
    UseOnBattle(winter, TicksOf(1) - 2);
    EXPECT_EQ(Marked(m_enemies), 0);
    UseOnBattle(winter, 3);
    EXPECT_EQ(Marked(m_enemies), std::ssize(m_enemies));
    EXPECT_EQ(Marked(m_own), 0);
    EXPECT_TRUE(m_enemies[0]->m_buffManager->HasBuff("Chilled"));
    EXPECT_EQ(m_own[0]->m_uli.maxHealth, 150);
    // With one mark taken off, a second winter within the next two time units would show by
    // putting it back.
    m_enemies[0]->RemoveBuff("Marked");
    UseOnBattle(winter, TicksOf(2));
    EXPECT_FALSE(IsMarked(m_enemies[0]));
}

TEST_F(MainArtifactsTest, TheRingGoesRound) {
    ArtifactEffect* ring = TakeMain("RingOfUnityMainEffect", "", 2, 0.5f);
    Take("RingOfUnityImmunity", "", 1);
    Unit *const order = m_own[0], *const nature = m_own[1];
    // Assigned, not added, so this unit belongs to nature alone and the ring has two factions to
    // go round.
    nature->unitFactionBitmap = 1 << static_cast<int>(UnitTypes::NATURE);
    const auto power = [](const Unit* unit) { return unit->m_attackPowerMultipliers.m_linear; };
    // A factor on damage taken: 0 lets nothing through and 1 is the normal state.
    const auto suffers = [](const Unit* unit) { return unit->m_reduceAllTypeDamageMultipliers.m_rexpo; };
    // The turns begin at 5 and 10. Nature is boosted for 2 from 5 on and immune for 1, so at about
    // 6.5 only the boost is left, at 7.5 nothing is, and at 10.1 it is the order's turn.
    UseOnBattle(ring, TicksOf(5) + 2);
    EXPECT_EQ(power(nature), 0.5f);
    EXPECT_EQ(nature->m_abilitySpeedMultipliers.m_linear, 0.5f);
    EXPECT_EQ(suffers(nature), 0);
    EXPECT_EQ(power(order), 0);
    UseOnBattle(ring, TicksOf(1.5f));
    EXPECT_EQ(suffers(nature), 1) << "immunity is shorter";
    EXPECT_EQ(power(nature), 0.5f);
    UseOnBattle(ring, TicksOf(1));
    EXPECT_EQ(power(nature), 0);
    UseOnBattle(ring, TicksOf(2.6f));
    EXPECT_EQ(power(order), 0.5f);

    ArtifactEffect* health = Take("RingOfUnityMaxHealthBoost", "", 0.1f);
    BeginBattle();
    Use(health, {order});
    EXPECT_FLOAT_EQ(order->m_maxHealthMultipliers.m_linear, 0.2f) << "for each of two factions";
}

TEST_F(MainArtifactsTest, LightHealsTheOrder) {
    ArtifactEffect* light = TakeMain("OrderFactionArtifactMainEffect", "", 1, 0.155f);
    Take("OrderFactionArtifactWoundedHealEffect", R"("healingThreshold": "0.7")", 0.1f, 0.1f);
    Take("OrderFactionArtifactStunEffect", kMarks);
    m_own[1]->m_uli.health = 60;
    m_own[0]->AddBuff("FrozenSolid", m_enemies[0]);
    UseOnBattle(light, TicksOf(1) + 1);
    // The surge heals 15.5 percent of 100, of which 15 count. That brings this unit to 65, still
    // under the threshold of 70, so it gets 10 more. The other one reaches 75 and gets nothing
    // extra, although it began at 60: the threshold is compared after the first heal.
    EXPECT_EQ(Health(m_own[0]), 50 + 15 + 10);
    EXPECT_EQ(Health(m_own[1]), 60 + 15);
    // The surge also takes the freeze away.
    EXPECT_FALSE(m_own[0]->m_buffManager->HasBuff("FrozenSolid"));
    EXPECT_EQ(Marked(m_enemies), 0);
    UseOnBattle(light, TicksOf(1));
    EXPECT_EQ(Marked(m_enemies), std::ssize(m_enemies)) << "with every second surge";
}

TEST_F(MainArtifactsTest, WardsHelpArmiesOfOrder) {
    Define(R"("abilities": [{"name": "Oath", "triggers": "noTrigger"}])");
    // The share of order units is judged when a battle begins, so every new percentage needs its
    // own beginning.
    const auto take = [this](const char* percentage) {
        Take("WardOfTheRighteousMainEffect",
             R"("abilityName": "Oath", "requiredOrderUnitPercentage": ")" + std::string(percentage) + "\"");
        BeginBattle();
        return m_own[0]->HasAbility("Oath");
    };
    EXPECT_FALSE(take("51"));
    // Meeting the percentage is enough, and the army's share lies between these two values.
    EXPECT_TRUE(take("50"));
    EXPECT_FALSE(m_enemies[0]->HasAbility("Oath"));
    // Tied to one unit, yet its fear marks the whole army. Being chilled is no fear and marks
    // nobody.
    Use(Take("WardOfTheRighteousSpeedBoostOnFear", kMarks), {m_own[0]});
    BeginBattle();
    m_own[0]->AddBuff("Chilled", m_enemies[0]);
    EXPECT_EQ(Marked(m_own), 0);
    m_own[0]->AddBuff("DreadFear", m_enemies[0]);
    EXPECT_EQ(Marked(m_own), std::ssize(m_own));
}

TEST_F(MainArtifactsTest, TheGroundShakes) {
    // Reads the intensity and sets it back to zero, so that the next call sees only shaking that
    // came after this one.
    const auto shake = [] { return std::exchange(GameplayCameraScreenShakeState::Intensity(), 0.0f); };
    ArtifactEffect* quake = Take("AoEArtifactEarthQuakeEffect",
                                 R"("buffName": "Marked", "tresholdForBuff": "2", "screenShake": "3")");
    BeginBattle();
    EXPECT_EQ(m_battle->m_playerSideValues->m_aoeSingleKillProcTreshold, 2);
    UseOnBattle(quake);
    EXPECT_EQ(Marked(m_enemies), 0);
    // Called by hand in place of a real multiple kill. It only readies the quake, which comes with
    // the next update.
    m_battle->m_playerSideValues->m_aoeSingleMultikillCallback();
    UseOnBattle(quake);
    EXPECT_EQ(Marked(m_enemies), std::ssize(m_enemies));
    EXPECT_EQ(Marked(m_own), 0);
    EXPECT_EQ(shake(), 3);
    m_battle->m_playerSideValues->m_aoeSingleMultikillCallback();
    UseOnBattle(quake);
    EXPECT_EQ(shake(), 0) << "not so soon";

    UseOnBattle(Take("AoEArtifactTargetAmountBuff", kMarks));
    EXPECT_EQ(m_battle->m_playerSideValues->m_aoeTargetAmountToProcArtifactEffect, 5);
    // This callback names the unit that hit enough targets, and the mark goes to that unit.
    m_battle->m_playerSideValues->m_aoeTargetTresholdAchievedCallback(m_own[0]);
    EXPECT_TRUE(IsMarked(m_own[0]));

    ArtifactEffect* again =
        Take("EarthquakeEffect", R"("buffName": "Chilled", "knockBackForce": "300", "quakeInterval": "1")",
             0.1f, 1);
    const float before = Health(m_enemies[0]);
    UseOnBattle(again, TicksOf(1) + 1);
    // The damage is a tenth of the maximum health with the fraction cut off: 105 would lose 10,
    // not 10.5.
    EXPECT_EQ(Health(m_enemies[0]), before - std::trunc(m_enemies[0]->m_uli.maxHealth * 0.1f));
    EXPECT_TRUE(m_enemies[0]->m_buffManager->HasBuff("Chilled"));
    // The quake throws its victims upwards.
    EXPECT_GT(ChipmunkProWrapper::ucpBodyGetVel(m_enemies[0]->m_cmb->body).y, 0);
    EXPECT_EQ(shake(), 2.5f);
}

TEST_F(MainArtifactsTest, ChaosRaisesSkeletons) {
    ArtifactEffect* chaos = Take("ChaosFactionArtifactMainEffect", "", 1, 0.4f);
    std::set<std::string> units;
    chaos->GetUnitsAddedInByArtifact(units);
    EXPECT_EQ(units, std::set<std::string>{"SkeletonUnit"});
    // The buff is looked for on a unit that has just been killed, so it has to stay on through the
    // death.
    Define(
        R"("buffs": [{"name": "PreventSkeleton", "duration": 5, "values": {"doNotRemoveOnUnitDeath": "true"}}])");
    BeginBattle();
    EXPECT_EQ(m_battle->m_playerSideValues->m_skeletonAtkAndHPBuff, 0.4f);
    // The third unit gets the effect as well but not the faction, which shows that the faction
    // decides.
    for (Unit* unit : {m_own[0], m_own[1]})
        unit->unitFactionBitmap = 1 << static_cast<int>(UnitTypes::CHAOS);
    Use(chaos, {m_own[0], m_own[1], m_own[2]});
    Kill(m_enemies[0], m_own[0]);
    // A skeleton for a slain enemy is there right away, without a tick.
    EXPECT_EQ(Groups("SkeletonGroup", false), 1);
    Kill(m_enemies[1], m_own[2]);
    EXPECT_EQ(Groups("SkeletonGroup", false), 1) << "only chaos raises them";
    m_enemies[2]->AddBuff("PreventSkeleton", nullptr);
    Kill(m_enemies[2], m_own[0]);
    EXPECT_EQ(Groups("SkeletonGroup", false), 1);
    Kill(m_own[1]);
    // For one of their own dead the test allows some time before it counts.
    Tick(60);
    EXPECT_EQ(Groups("SkeletonGroup", false), 2) << "from their own dead, too";

    ArtifactEffect* immunity = Take("ChaosArtifactSkeletonSpawnImmunity");
    UseOnBattle(immunity);
    EXPECT_EQ(m_battle->m_playerSideValues->m_spawnSkeletonsWithImmunityPeriodArtifact, immunity);
}

TEST_F(MainArtifactsTest, ConstructsRebuildThemselves) {
    // Rebuilt has to survive the death of its bearer, since it is what tells a later death that
    // the rebuilding has been used.
    Define(R"("buffs": [
        {"name": "StunArtifactPrimValLenght", "duration": 5, "maxStacks": 1},
        {"name": "Rebuilt", "duration": 60, "maxStacks": 1, "values": {"doNotRemoveOnUnitDeath": "true"}}])");
    ArtifactEffect* rebuild =
        Take("ConstructFactionArtifactMainEffect", R"("reconstructCooldownBuffName": "Rebuilt")", 1, 0.3f);
    UseOnBattle(Take("ConstructArtifactStunEffect", R"("stunRange": "90")"));
    UseOnBattle(Take("ConstructArtifactMirrorEffect", "", 2));
    // Both units get the effect, but only this one is a construct, so the other must stay dead.
    m_own[0]->unitFactionBitmap = 1 << static_cast<int>(UnitTypes::CONSTRUCT);
    Use(rebuild, {m_own[0], m_own[1]});
    // Kept from before the death, to compare with the place of the mirrored unit: one that fell at
    // x = -5 is expected near 5, give or take 3.
    const float x = Place(m_own[0]).x;
    Kill(m_own[0]);
    Kill(m_own[1]);
    Tick(60);
    EXPECT_FALSE(m_own[0]->m_dead);
    EXPECT_TRUE(m_own[1]->m_dead);
    EXPECT_TRUE(m_enemies[0]->m_buffManager->HasBuff("StunArtifactPrimValLenght"));
    EXPECT_FALSE(m_own[2]->m_buffManager->HasBuff("StunArtifactPrimValLenght"));
    const std::vector<Unit*> mirrored = UnitsOf(LastGroup());
    ASSERT_EQ(mirrored.size(), 1u);
    EXPECT_NEAR(mirrored[0]->m_TC->transform->Position().x, -x, 3);
    // The second death falls within the 60 that Rebuilt lasts.
    Kill(m_own[0]);
    Tick(60);
    EXPECT_TRUE(m_own[0]->m_dead) << "not again so soon";
}

TEST_F(MainArtifactsTest, ADevourerComesForTheFallen) {
    Define(R"("buffs": [{"name": "Plague", "duration": 30, "maxStacks": 1, "tags": "Plague"}])");
    ArtifactEffect* sacrifice = Take("SacrificeArtifactMainEffect", "", 2.7f, 3);
    TeamArtifactEffectListing::Of(false).m_onUnitSpawnEffects.emplace_back(sacrifice);
    ArtifactEffect* anger = Take("SacrificeArtifactKillEffect", "", 0.1f);
    Take("SacrificeArtifactOnSpawnExplosionEffect", "", 90);
    ArtifactEffect* hunger = Take("SacrificeArtifactPlagueDeathHeal", "", 0.1f);
    BeginBattle();
    for (ArtifactEffect* effect : {sacrifice, anger, hunger})
        Use(effect, m_own);
    // Two deaths are one short of the three that the artifact asks for.
    for (int i = 0; i < 2; ++i)
        Kill(m_own[static_cast<size_t>(i)]);
    Tick(60);
    EXPECT_EQ(Groups("DevourerGroup", false), 0);
    Kill(m_own[2]);
    Tick(60);
    ASSERT_EQ(Groups("DevourerGroup", false), 1);
    UnitGroup* group = LastGroup();
    // The 2.7 counts as 2 whole levels above the first.
    EXPECT_EQ(group->m_upgradeLevel, 1 + 2);
    Unit* devourer = UnitsOf(group)[0];
    // At 0.1 for a death, the tolerance accepts anything from one to three deaths having been
    // counted.
    EXPECT_NEAR(devourer->m_attackPowerMultipliers.m_linear, 0.2f, 0.11f);
    EXPECT_TRUE(m_enemies[0]->m_buffManager->HasBuff("Plague"));
    // Close to death, so that the healing from the next fallen unit can't be lost at a full health
    // bar. It is checked before any tick.
    devourer->m_uli.health = 1;
    Kill(m_own[3]);
    EXPECT_GT(Health(devourer), 1);
    Tick(60);
    EXPECT_EQ(Groups("DevourerGroup", false), 1) << "only one";
}

TEST_F(MainArtifactsTest, StonesFallFromTheSky) {
    Define(R"("buffs": [{"name": "LuckyArtifactBurn", "duration": 5, "maxStacks": 1}])");
    Kill(m_own[0]);
    // The stones are to raise this unit later, so its corpse has to be ready before they fall.
    while (!m_own[0]->m_corpseIsActive)
        Tick();
    // The radius covers the whole field, and without knockback the units stay where they are.
    ArtifactEffect* storm =
        TakeMain("LuckyWinConditionArtifactMainEffect",
                 R"("meteoriteImpactRadius": "99", "bigMeteoriteKnockback": "0")", 1, 0.1f);
    Take("LuckyWinConditionArtifactFriendlyBuffEffect", kMarks);
    Take("LuckyWinConditionResurrectEffect", "", 0.5f);
    const float before = Health(m_enemies[0]), most = m_enemies[0]->m_uli.maxHealth;
    // The stone is due after 1 and then needs time to fall: at 1.2 it hasn't landed yet, at 1.4 it
    // has.
    UseOnBattle(storm, TicksOf(1.2f));
    EXPECT_EQ(Health(m_enemies[0]), before) << "it still falls";
    UseOnBattle(storm, TicksOf(0.2f));
    // Rounded to the nearest whole number here, with halves going to the even one: 10.5 would be
    // 10, and 11.5 would be 12.
    EXPECT_EQ(Health(m_enemies[0]), before - std::nearbyint(most * 0.1f));
    EXPECT_TRUE(m_enemies[0]->m_buffManager->HasBuff("LuckyArtifactBurn"));
    EXPECT_TRUE(IsMarked(m_own[1]));
    EXPECT_FALSE(m_own[0]->m_dead);

    Take("LuckyWinConditionArtifactSmallMeteorEffect", "", 2);
    const float now = Health(m_enemies[0]);
    // Long enough for the next big stone to fall. That one takes a tenth again, so any further
    // loss comes from the small ones.
    UseOnBattle(storm, TicksOf(1.4f));
    EXPECT_LT(Health(m_enemies[0]), now - std::nearbyint(most * 0.1f)) << "small ones follow";
}

TEST_F(MainArtifactsTest, EyesComeOutOfTheGroundAndGoBack) {
    // Lets the animator find the pictures by name, which the test relies on to tell the stages of
    // an eye apart.
    SpriteAnimator::s_findAnimations = &UnitAssets::FindAnimations;
    ArtifactEffect* eyes =
        TakeMain("ControlWinConditionArtifactMainEffect", R"("tendrilSpawnTime": "0.7")", 1, 2);
    BeginBattle();
    // Searches the renderers at work for the first picture of an eye and returns its name, or
    // "none" without one. The part before the underscore tells the animation, the number after it
    // the frame.
    const auto seen = [] {
        for (const Engine::Renderer* renderer : Engine::Renderer::Working())
            if (const auto* picture = dynamic_cast<const Engine::SpriteRenderer*>(renderer))
                if (picture->m_sprite && picture->m_sprite->Name().starts_with("voideye"))
                    return picture->m_sprite->Name();
        return std::string("none");
    };
    EXPECT_EQ(seen(), "voideye-special1_0");
    // The eye takes 0.7 to come out. So at 0.4 it is on its way, at 1.4 it idles, and at 2.9 it is
    // going back.
    UseOnBattle(eyes, TicksOf(0.4f));
    EXPECT_TRUE(seen().starts_with("voideye-special1_")) << seen();
    EXPECT_NE(seen(), "voideye-special1_0");
    UseOnBattle(eyes, TicksOf(1));
    EXPECT_TRUE(seen().starts_with("voideye-idle_")) << seen();
    UseOnBattle(eyes, TicksOf(1.5f));
    EXPECT_TRUE(seen().starts_with("voideye-special2_")) << seen();
}

TEST_F(MainArtifactsTest, EyesTurnMinds) {
    Define(
        R"("buffs": [{"name": "TendrilMC", "duration": 60, "maxStacks": 1, "tags": "MindControlled", "onApplyEffectIds": ["ChangeSides"]}])");
    ArtifactEffect* eyes = TakeMain(
        "ControlWinConditionArtifactMainEffect",
        R"("tendrilQueryRange": "99", "mindControlTimeLenght": "1", "maxActiveTendrilCount": "2")", 1.9f, 3);
    ArtifactEffect* more = Take("ControlWinConditionArtifactDeathSpawnEffect", "", 2);
    BeginBattle();
    // Looks through the original list of enemies, so those who have changed sides are still
    // counted.
    const auto controlled = [this] {
        return std::ranges::count_if(
            m_enemies, [](const Unit* unit) { return unit->m_buffManager->HasBuff("TendrilMC"); });
    };
    // Looked at after 1.5, 2 and 5 in all: the eye first has to come out and then needs 1 to turn
    // a mind.
    UseOnBattle(eyes, TicksOf(1.5f));
    EXPECT_EQ(controlled(), 0);
    UseOnBattle(eyes, TicksOf(0.5f));
    EXPECT_EQ(controlled(), 1);
    UseOnBattle(eyes, TicksOf(3));
    EXPECT_EQ(controlled(), 2) << "until the eye closes";

    const auto turned = std::ranges::find_if(
        m_enemies, [](const Unit* unit) { return unit->m_buffManager->HasBuff("TendrilMC"); });
    // The effect has to be on the unit before it dies. The search above relies on two units being
    // controlled at this point.
    Use(more, {*turned});
    Kill(*turned);
    UseOnBattle(eyes, TicksOf(2.1f));
    EXPECT_EQ(controlled(), 2) << "a new eye has opened where one of them died";

    ArtifactEffect* random = Take("ControlWinConditionArtifactRandomMCEffect",
                                  R"("buffName": "Marked", "effectInterval": "1")", 1);
    UseOnBattle(random, TicksOf(1) + 1);
    EXPECT_EQ(Marked(m_enemies), 1);
}

TEST_F(MainArtifactsTest, TheEtherealRiseAndCling) {
    ArtifactEffect* rise = Take("EtherealArtifactDeathResurrectEffect", "", 2);
    ArtifactEffect* cling = Take("EtherealFactionClingToLifeEffect", kMarks);
    Use(rise, {m_own[0]});
    Use(cling, {m_own[1]});
    // The first death is undone and the second is final, for both units.
    for (const bool again : {false, true}) {
        Kill(m_own[0]);
        Kill(m_own[1]);
        // Clinging to life prevents the death itself, so it is checked at once. Rising undoes a
        // death, so the other unit is checked after some ticks.
        EXPECT_EQ(m_own[1]->m_dead, again);
        Tick(60);
        EXPECT_EQ(m_own[0]->m_dead, again);
    }
    EXPECT_EQ(m_own[1]->m_uli.health, 0);
    SideValues* side = m_battle->m_playerSideValues;
    ArtifactEffect* veil = Take("EtherealFactionArtifactMainEffect", kMarks);
    // What is switched on in the editor must be switched off again when the artifact is taken
    // away.
    veil->ApplyEffectsInEditor(*side);
    EXPECT_TRUE(side->m_applyEtherealVisualEffectsAtCreation);
    veil->RemoveEffectsInEditor(*side);
    EXPECT_FALSE(side->m_applyEtherealVisualEffectsAtCreation);
}

TEST_F(MainArtifactsTest, CountUnitsAndTime) {
    ArtifactEffect* many = Take("AddAttackPowerPerUnitCountOver", "", 0.1f, 5.9f);
    const auto bonus = [this] {
        return m_battle->m_playerSideValues->m_meleeAttackPowerMultipliers.m_linear;
    };
    UseOnBattle(many);
    // The limit of 5.9 counts as 5, so eight units are three over it and give 3 times 0.1.
    // Measured against 5.9 itself it would be 0.21.
    EXPECT_FLOAT_EQ(bonus(), 0.3f);
    for (size_t i = 0; i < 4; ++i)
        Kill(m_own[i]);
    UseOnBattle(many);
    // Four units are left, which is under the limit, and the bonus is gone, not negative.
    EXPECT_EQ(bonus(), 0);

    // The name of the timer value differs by type, and only some of them go off again.
    const struct {
        const char *type, *timer;
        bool repeats;
    } cases[] = {{"PulseAbilitySpeedBoostInIntervals", "intervalDuration", true},
                 {"BloodPulseEffect", "ticktimer", true},
                 {"AegisRenewalEffect", "ticktimer", false},
                 {"ShockWaveBurstEffect", "ticktimer", false}};
    for (const auto& [type, timer, repeats] : cases) {
        ArtifactEffect* pulse = Take(type, R"("buffName": "Marked", ")" + std::string(timer) + R"(": "0.5")");
        for (const bool again : {false, true}) {
            // The first pass ends one tick after the pulse. Starting from there, two ticks less
            // than the interval still stop one short of the next pulse, and three more step over
            // it.
            UseOnBattle(pulse, TicksOf(0.5f) - 2);
            EXPECT_EQ(Marked(m_own), 0) << type;
            UseOnBattle(pulse, 3);
            // Four of the eight units died above, so 4 means all the living.
            EXPECT_EQ(Marked(m_own), again && !repeats ? 0 : 4) << type;
            EXPECT_EQ(Marked(m_enemies), 0);
            // Cleared so that the next check sees only marks from a new pulse.
            for (Unit* unit : m_own)
                unit->RemoveBuff("Marked");
        }
    }
}

TEST_F(MainArtifactsTest, TalentsShield) {
    Define(R"("buffs": [{"name": "BloodShieldBuff", "duration": 60, "maxStacks": 1}])");
    const char* const fighters = R"("appliesTo": "damageMelee", )";
    Use(Take("BloodShieldEffect", fighters + std::string(R"("buffName": "BloodShieldBuff")")),
        {m_own[0], m_own[1]});
    // The shield turns the mind control back on the one who cast it and is used up by that, while
    // the second unit keeps its own.
    m_own[0]->AddBuff("MindControlled", m_enemies[0]);
    EXPECT_FALSE(m_own[0]->m_enemy);
    EXPECT_FALSE(m_enemies[0]->m_enemy) << "it has turned on its master";
    EXPECT_FALSE(m_own[0]->m_buffManager->HasBuff("BloodShieldBuff"));
    EXPECT_TRUE(m_own[1]->m_buffManager->HasBuff("BloodShieldBuff"));
    m_own[0]->AddBuff("MindControlled", m_enemies[1]);
    EXPECT_TRUE(m_own[0]->m_enemy) << "only once";

    Use(Take("ChaosShieldEffect", fighters + std::string(kMarks)), {m_own[2]});
    // The same blow is struck twice, and only the one against a frozen unit marks the attacker.
    m_own[2]->Damage(1, m_enemies[2], DamageType::Melee);
    EXPECT_FALSE(IsMarked(m_enemies[2]));
    m_own[2]->AddBuff("FrozenSolid", m_enemies[2]);
    m_own[2]->Damage(1, m_enemies[2], DamageType::Melee);
    EXPECT_TRUE(IsMarked(m_enemies[2]));

    ArtifactEffect* heal =
        Take("WildShieldEffect", fighters + std::string(R"("shieldPercentge": "0.25")"), 0.5f);
    m_own[3]->m_uli.health = 50;
    UseOnBattle(heal, TicksOf(0.5f) + 1);
    // A quarter of 50 is 12.5, and the half is dropped.
    EXPECT_EQ(Health(m_own[3]), 62);

    // Sets the victim to 1000 each time, so the blow can't kill it and two results can be
    // compared.
    const auto damage = [this](Unit* unit) {
        m_enemies[3]->m_uli.maxHealth = m_enemies[3]->m_uli.health = 1000;
        EffectsTest::Use(Make("CauseDamage", "", unit), {m_enemies[3]});
        return 1000 - Health(m_enemies[3]);
    };
    Use(Take("DarkEchoEffect", "", 0.5f), {m_own[4]});
    const float whole = damage(m_own[4]);
    // Carries the tag of mind control without changing sides, so the halved damage comes from the
    // tag alone.
    Define(R"("buffs": [{"name": "Dazed", "duration": 9, "maxStacks": 1, "tags": "MindControlled"}])");
    m_own[4]->AddBuff("Dazed", m_enemies[0]);
    EXPECT_EQ(damage(m_own[4]), whole / 2);
}

TEST_F(MainArtifactsTest, TheVoidPullsToTheMiddle) {
    ArtifactEffect* collapse =
        Take("VoidCollapseEffect", R"("buffName": "Marked", "ticktimer": "0.5", "effectAliveTimer": "0.2",
                                      "force": "20", "targetMasks": "EnemyGround", "pullRadius": "99")");
    // Again two ticks short of the timer, and then three to step over it.
    UseOnBattle(collapse, TicksOf(0.5f) - 2);
    EXPECT_EQ(Marked(m_enemies), 0);
    UseOnBattle(collapse, 3);
    EXPECT_EQ(Marked(m_enemies), std::ssize(m_enemies));
    EXPECT_EQ(Marked(m_own), 0);
    // The enemies stand on the right, so a pull to the middle gives them a negative speed along x.
    EXPECT_LT(ChipmunkProWrapper::ucpBodyGetVel(m_enemies[0]->m_cmb->body).x, 0);
    // The pull lasts 0.2, so it is over before the mark is taken off. The 2 that follow would be
    // enough for four more rounds of the timer.
    UseOnBattle(collapse, TicksOf(0.3f));
    m_enemies[0]->RemoveBuff("Marked");
    UseOnBattle(collapse, TicksOf(2));
    EXPECT_FALSE(IsMarked(m_enemies[0])) << "only once";
}

}  // namespace
}  // namespace Brindlemark
