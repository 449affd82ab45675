/*
 * Makes single effects by the name of their type, uses them on units of two small armies and
 * compares the units' values before, during and after. Most tests call Make(), Use() and, where an
 * effect has to be taken back, Undo(), without letting time pass; those near the end add buffs and
 * call Tick() to see how they hurt, slow, spread and run out. The expected numbers rest on the
 * units that the fixture provides: they have 50 of 100 health. Effects that read their amount from
 * an artifact, a buff or the unit's side need that value set before they are used. Static counters
 * of BrindlemarkUnitSystem are set back by the test that changed them.
 */
#include "EffectsTest.h"
#include "base/VisualRandom.h"
#include "battle/abilities/AbilityLookup.h"
#include "battle/abilities/Buff.h"
#include "battle/abilities/BuffManager.h"
#include "battle/abilities/EffectTypes.h"
#include "battle/artifacts/ArtifactEffect.h"
#include "battle/units/HealthBar.h"
#include "battle/units/SideDependantUnitValues.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitFactions.h"
#include "common/BattleEffects.h"
#include "data/Abilities.h"
#include "engine/Particles.h"
#include "engine/Renderer.h"
#include "engine/Time.h"
#include "support/GameRules.h"
#include "support/LogReader.h"
#include "support/Picture.h"

namespace Brindlemark {
namespace {

class BuffEffectsTest : public EffectsTest {};

// --- One row for each: what it changes, and that it takes it back

TEST_F(BuffEffectsTest, ChangeWhatTheySayAndTakeItBack) {
    Unit* const unit = m_own[0];
    SideDependantUnitValues& side = *unit->m_sideDependantValues;
    // These four values are what some rows below read in place of an amount of their own. So 0.6
    // comes back as speed, 0.7 as attack power and 0.8 as ability speed. With three stones at 0.3
    // for each, the row expects 0.75 and not 0.9.
    side.m_controlWinConditionArtifactMCBuff = 0.6f;
    side.m_mindControlledAttackPowerModifier = 0.7f;
    unit->m_plagueSpeedBoost = 0.8f;
    BrindlemarkUnitSystem::DragonStoneAliveCount = 3;

    // m_rexpo is the share of the damage that still gets through, so 1 minus it is the resistance:
    // 0 for a unit without any, 1 for one that is immune, and negative for one that is hurt more
    // than usual.
    const Measure melee = [](const Unit& u) { return 1 - u.m_reduceMeleeDamageMultipliers.m_rexpo; };
    const Measure ranged = [](const Unit& u) { return 1 - u.m_reduceRangedDamageMultipliers.m_rexpo; };
    const Measure all = [](const Unit& u) { return 1 - u.m_reduceAllTypeDamageMultipliers.m_rexpo; };
    const Measure speed = [](const Unit& u) { return u.m_movementSpeedModifiers.m_linear; };
    const Measure haste = [](const Unit& u) { return u.m_abilitySpeedMultipliers.m_linear; };
    const Measure power = [](const Unit& u) { return u.m_attackPowerMultipliers.m_linear; };
    const Measure dodging = [](const Unit& u) { return u.m_meleeAndRangedAndUndefinedDamageAvoidanceChance; };
    const Measure force = [](const Unit& u) { return u.m_immunities.m_forceImmunityRate; };
    const Measure burn = [](const Unit& u) { return u.m_immunities.m_burnImmunityRate; };
    // A row holds the type, its values, what to measure and by how much that changes. A type comes
    // twice when it changes several things, or when it has to leave one at 0. Units at half their
    // health explain some numbers: 0.5 lies midway between 0.25 and 0.75, so the defense is midway
    // between 0.2 and 0.6, which is 0.4; and a dodge with a threshold of 0.4 isn't active yet.
    // Alpha falls to the 0.4 of UpdateVisuals, a change of 0.6.
    ExpectChanges(
        unit,
        {
            {"AddMeleeDamageResistance", R"("multiplier": "0.25")", melee, 0.25f},
            {"AddRangedDamageResistance", R"("multiplier": "-0.25")", ranged, -0.25f},
            {"AddDamageResistance", R"("multiplier": "0.25")", all, 0.25f},
            {"AllDamageResistanceArtifactPrim", "", all, 0.2f},
            {"BloodPulseRangeDamageResistance", "", ranged, 0.2f},
            {"TakeLessRangedDamageOnOwnTerritoryArtifactPrim", "", ranged, 0.3f},
            {"TakeMoreRangedDamageOnEnemyTerritoryArtifactPrim", "", ranged, 0},
            {"ReduceDamage", R"("melee": "true")", melee, 0.4f},
            {"ReduceDamage", R"("melee": "true")", ranged, 0},
            {"MakeTargetImmuneToEverything", "", all, 1},
            {"MakeTargetImmuneToEverything", "", burn, 1},
            {"MakeTargetImmuneToEverything", "", force, 1},
            {"AddDamageImmunityRateToSelf", R"("multiplier": "0.5")", melee, 0.5f, true},
            {"AddDamageResistancePerAliveDragonStone", R"("multiplier": "0.3")", all, 0.75f, true},
            {"AdjustDefenseModifiersAccordingToHealth",
             R"("healthRangeMin": "0.25", "healthRangeMax": "0.75", "defenseMin": "0.2", "defenseMax": "0.6")",
             melee, 0.4f, true},
            {"AdjustDefenseModifiersAccordingToHealth", R"("defenseMin": "0.2", "defenseMax": "0.6")", ranged,
             0.2f, true},
            {"AddBurnImmunityRate", R"("amount": "0.5")", burn, 0.5f},
            {"GrantTargetResistance", R"("amount": "0.5", "resistanceAgainstBuffs": "Plague,Burn")", burn,
             0.5f, true},
            {"RemoveAllImmunitiesFromUnit", "", burn, -9000},
            {"AddCompleteForceImmunity", "", force, 1},
            {"AddPureForceImmunity", R"("multiplier": "0.4")", force, 0.4f},
            {"AddConditionAvoidanceChance", R"("amount": "0.3")",
             [](const Unit& u) { return u.m_conditionAvoidanceChance; }, 0.3f},
            {"DodgeAttacks", R"("dodgeChance": "0.6", "thresholdHealthPercentage": "1")", dodging, 0.6f},
            {"DodgeAttacks", R"("dodgeChance": "0.6", "thresholdHealthPercentage": "0.4")", dodging, 0},
            {"ApplyMindControlResistanceArtifactPowerModifier", "", power, 0.7f},
            {"ApplyBuffCustomFloatVariableAsUnitSpeedBoost", "", speed, 0.5f},
            {"ApplyBuffCustomFloatVariableAsUnitInvertSpeedBoost", "", speed, 1},
            {"ApplyFantomEchoPlagueSpeedBoost", "", haste, 0.8f},
            {"MindControlControlArtifactBuff", "", speed, 0.6f},
            {"DemoralizedEffect", R"("damageMultiplier": "-0.3", "speedMultiplier": "-0.2")", power, -0.3f},
            {"DemoralizedEffect", R"("damageMultiplier": "-0.3", "speedMultiplier": "-0.2")", haste, -0.2f},
            {"AddHealingModifier", R"("multiplier": "0.3")",
             [](const Unit& u) { return 1 - u.m_healingModifiers.m_rexpo; }, 0.3f},
            {"AddHealingModifier", R"("multiplier": "0.3", "ignoreUnits": "X,SpearmanUnit")",
             [](const Unit& u) { return 1 - u.m_healingModifiers.m_rexpo; }, 0},
            {"MakeInvisible", "", [](const Unit& u) { return static_cast<float>(u.m_invisible); }, 1},
            {"DisableCollisions", "", [](const Unit& u) { return static_cast<float>(u.m_disableCollisions); },
             1},
            {"UpdateVisuals", R"("index": "3", "maxValue": "0.4")",
             [](const Unit& u) { return 1 - u.m_fillColor.a; }, 0.6f},
        });
    // The counter is static and would otherwise be there for the tests that follow.
    BrindlemarkUnitSystem::DragonStoneAliveCount = 0;
}

TEST_F(BuffEffectsTest, LetUnitsDodgeThatWereMadeStronger) {
    Unit* const unit = m_own[0];
    const Ref<Effect> dodge = Make("DodgeAttacks", R"("dodgeChance": "0.2")", unit);
    // The effect has been made by now, so it mustn't go by the maximum health that the unit had
    // then.
    unit->AddMaxHealthMultiplierAndRetainHealthPercentage(2, 1);
    Use(dodge);
    EXPECT_EQ(unit->m_meleeAndRangedAndUndefinedDamageAvoidanceChance, 0.2f);
}

TEST_F(BuffEffectsTest, HealByWholePoints) {
    Unit *const unit = m_own[0], *const other = m_own[1];
    // Sets the bit of one faction and no other. The rows with bonusHealFaction expect healing for
    // this unit and none for the one that applies the effect.
    other->unitFactionBitmap = 1 << static_cast<int>(UnitTypes::NATURE);
    unit->m_plaguehealthRegenerateBoost = 0.155f;
    const struct {
        const char *type, *values;
        float own, others;
    } cases[] = {
        {"Heal", "", 40, 20},
        {"Heal", R"("selfHeal": "false", "multiplier": "0.52")", 0, 10},
        {"Heal", R"("bonusHealFaction": "1")", 0, 20},
        {"Heal", R"("bonusHealFaction": "1", "ignoreUnits": "SpearmanUnit")", 0, 0},
        {"HealApplierPercentage", R"("percentage": "0.125")", 12, 0},
        {"ApplySolarSurgeHealEffect", "", 15, 0},
        {"SetUnitHealthToValue", R"("value": "60")", 10, 10},
        {"SetUnitHPToANumber", "", -49, 0},
        {"LoseHealthIfNotAttacking", R"("potency": "0.101")", -11, 0},
        {"RegenerateHealthIfNotAttacking", R"("potency": "0.101")", 11, 0},
    };
    for (const auto& [type, values, own, others] : cases) {
        // Set anew for each row, like the health, so that none builds on what the one before has
        // left. Half of what the unit gives to others is lost, which is why 40 for itself is 20
        // for the other.
        unit->m_healingToOtherReduction = 0.5f;
        unit->m_moving = true;
        unit->m_uli.health = other->m_uli.health = 50;
        Use(Make(type, values, unit, unit), {unit, other});
        EXPECT_EQ(unit->m_uli.health, 50 + own) << type << values;
        EXPECT_EQ(other->m_uli.health, 50 + others) << type << values;
    }
}

TEST_F(BuffEffectsTest, HealWhenSomethingHappens) {
    Unit *const unit = m_own[0], *const enemy = m_enemies[0];
    // Has to survive the blows below, because its death is awaited further down.
    enemy->m_uli.health = 1000;
    Use(Make("AddSelfHeal", R"("potency": "0.05")", unit));
    unit->Damage(20, enemy, DamageType::Melee);
    // 50 less 20 is 30, and 5 percent of 100 come back.
    EXPECT_EQ(unit->m_uli.health, 35);
    Effect* lucky = Make("AddAutoHealProbability", R"("potency": "1")", unit);
    Use(lucky);
    unit->Damage(20, enemy, DamageType::Melee);
    // From 35 the blow takes 20, the self heal gives 5, and the lucky one another 20.
    EXPECT_EQ(unit->m_uli.health, 40);
    Undo(lucky);
    Use(Make("AddLeechEffectToUnit", R"("potency": "0.25")", unit));
    enemy->Damage(30, unit, DamageType::Melee);
    // A quarter of 30 is 7.5, of which 7 whole points count.
    EXPECT_EQ(unit->m_uli.health, 47);

    Effect* feast = Make("SelfHealOnKillByOthers", R"("multiplier": "0.1")", unit);
    Use(feast, {enemy});
    // The second use for the same enemy mustn't make it heal twice.
    Use(feast, {enemy});
    Unit* const guest = m_own[2];
    Use(Make("SelfHealOnKillByOthers", R"("multiplier": "0.1")", guest), {enemy});
    Use(Make("HealSelfPercentageAfterKill", "", unit));
    m_enemies[1]->Die(unit, DamageType::Melee, false, false, true);
    // The 5 points are for the unit's own kill. The feast adds nothing, as it was put on the other
    // enemy.
    EXPECT_EQ(unit->m_uli.health, 52);
    enemy->Die(m_own[1], DamageType::Melee, false, false, true);
    Tick(90);  // until it lies on the ground
    // 10 points once, despite two uses. The healing after a kill stays out, because somebody else
    // struck this blow.
    EXPECT_EQ(unit->m_uli.health, 62);
    // Another unit waiting for the same death gets its share too.
    EXPECT_EQ(guest->m_uli.health, 60);
}

TEST_F(BuffEffectsTest, WorkOnThoseAround) {
    Unit *const healer = m_own[0], *const friendly = m_own[1], *const controlled = m_own[2];
    friendly->AddBuff("Burning", m_enemies[0]);
    Effect* area = Make(
        "HealInAreaOfEffect",
        R"("aoeRange": "50", "targetMask": "FriendlyAllGround", "debuffTagsToBeRemoved": "Burn")", healer);
    Use(area, {healer});
    EXPECT_EQ(healer->m_uli.health, 50) << "but not on the one in the middle";
    EXPECT_EQ(friendly->m_uli.health, 90);
    EXPECT_FALSE(friendly->m_buffManager->HasBuff("Burning"));

    friendly->m_uli.health = 50;
    friendly->AddBuff("Burning", m_enemies[0]);
    // Turns the unit over to the other side, so a search among friends no longer finds it.
    controlled->AddBuff("MindControlled", m_enemies[0]);
    EXPECT_TRUE(controlled->m_enemy);
    // Its health is set after it has changed sides, so that the 90 below is surely 50 and the 40
    // of the blessing.
    controlled->m_uli.health = 50;
    // The mask names enemies too, or the blessing couldn't reach the unit that was turned. It has
    // to free that one and still give real enemies nothing.
    Effect* blessing =
        Make("BlessedHealTargetEffect",
             R"("range": "50", "maxResults": "100", "targetMask": "FriendlyAllGround,EnemyGround")", healer);
    // Wounds the enemy first. With full health, a heal that reached it by mistake might not show.
    const float enemyHealth = m_enemies[0]->m_uli.health -= 30;
    TargetList targets = Targets({m_enemies[0]});
    // Called directly, as the test has to look at the list afterwards: the effect empties what it
    // was given.
    blessing->Apply(healer->m_TC->transform->Position(), Vector3(0), targets);
    EXPECT_TRUE(targets.empty());
    EXPECT_EQ(friendly->m_uli.health, 90);
    EXPECT_FALSE(friendly->m_buffManager->HasBuff("Burning"));
    EXPECT_FALSE(controlled->m_buffManager->HasBuff("MindControlled"));
    EXPECT_EQ(controlled->m_uli.health, 90);
    EXPECT_EQ(m_enemies[0]->m_uli.health, enemyHealth);

    // The area effect names the stun by the id of another effect, which has to be defined for
    // that.
    Define(
        R"("effects": [{"effectID": "stunAll", "effectType": "ApplyBuff", "values": {"buffName": "Stunned"}}])");
    Use(Make("StunEnemyInAreaOfEffect",
             R"("aoeRange": "50", "targetMask": "EnemyGround", "applyStunEffect": "stunAll")", healer),
        {healer});
    EXPECT_TRUE(m_enemies[0]->m_buffManager->HasBuff("Stunned"));
    EXPECT_FALSE(friendly->m_buffManager->HasBuff("Stunned"));
}

TEST_F(BuffEffectsTest, FinishOffTheWeakAndTheFrozen) {
    Unit *const weak = m_own[0], *const strong = m_own[1], *const immune = m_own[2], *const frozen = m_own[3];
    weak->m_uli.health = immune->m_uli.health = 20;
    strong->m_uli.health = 21;
    // Complete resistance to damage. Its 20 health is as low as that of the weak one, but it has
    // to survive.
    immune->m_reduceAllTypeDamageMultipliers.AddItem(1, 1);
    // The limit is a part of the maximum and counts itself: 0.2 of 100 kills at 20 and spares at
    // 21.
    Use(Make("KillUnitWithLessThanHealth", R"("limit": "0.2")", m_enemies[0]), {weak, strong, immune});
    EXPECT_TRUE(weak->m_dead);
    EXPECT_FALSE(strong->m_dead || immune->m_dead);

    frozen->AddBuff("FrozenSolid", m_enemies[0]);
    // Both are hit with certainty, so what saves the strong one is that it isn't frozen.
    Use(Make("TryInstakillFrozenUnit", R"("probability": "1")", m_enemies[0]), {strong, frozen});
    EXPECT_TRUE(frozen->m_dead);
    EXPECT_FALSE(strong->m_dead);
}

TEST_F(BuffEffectsTest, HurtTheFrozenMore) {
    // Freezes the unit, strikes it for 20 and answers what health is left. Each call needs a fresh
    // unit, since the wound and the ice stay.
    const auto healthAfterBlow = [&](Unit* unit, float artifactBonus) {
        unit->m_sideDependantValues->m_freezeConditionDamageBonusMultiplier = artifactBonus;
        unit->AddBuff("FrozenSolid", m_enemies[0]);
        unit->Damage(20, nullptr, DamageType::Melee);
        return unit->m_uli.health;
    };
    // 50 less 27 is 23, so ice adds 15 percent to a blow of 20. An artifact bonus of 1 doubles
    // that part to 30 percent: 26 damage, and 24 health are left.
    EXPECT_EQ(healthAfterBlow(m_own[0], 0), 27);
    EXPECT_EQ(healthAfterBlow(m_own[1], 1), 24);
}

TEST_F(BuffEffectsTest, ChillDoesNotThawTheFrozen) {
    Unit* const unit = m_own[0];
    // Tries to chill the unit anew and answers whether it is chilled then.
    const auto isChilled = [&] {
        unit->AddBuff("Chilled", m_enemies[0]);
        return unit->m_buffManager->HasBuff("Chilled");
    };
    EXPECT_TRUE(isChilled());
    unit->AddBuff("FrozenSolid", m_enemies[0]);
    // False tells two things: the ice has taken the place of the earlier chill, and a new one
    // doesn't get through.
    EXPECT_FALSE(isChilled());
    EXPECT_TRUE(unit->m_buffManager->HasBuff("FrozenSolid"));
    unit->RemoveBuff("FrozenSolid");
    EXPECT_TRUE(isChilled());
}

TEST_F(BuffEffectsTest, FireGoesOnHurtingWhileMoreFalls) {
    const float health = m_own[0]->m_uli.health;
    for (int i = 0; i < 3; ++i) {
        m_own[0]->AddBuff("Burning", m_enemies[0]);
        // Half a second is shorter than the time between two ticks of the fire. If a renewal began
        // that time anew, the unit would never be hurt while more fire falls.
        Tick(30);
    }
    EXPECT_LT(m_own[0]->m_uli.health, health);
}

TEST_F(BuffEffectsTest, TurnedUnitsStayTurnedWhateverElseMeetsThem) {
    Unit* const turned = m_enemies[0];
    turned->AddBuff("TendrilMC", m_own[0]);
    turned->AddBuff("Burning", m_enemies[1]);
    EXPECT_TRUE(turned->m_buffManager->HasBuff("Burning"));
    // m_enemy is false because the unit now fights for the player. Fire from its former friends
    // mustn't undo that.
    EXPECT_FALSE(turned->m_enemy);
    const Ref<Effect> prayer = Effect::GetEffect("WashAway", "test", m_own[0]);
    Use(prayer, {turned});
    EXPECT_FALSE(turned->m_buffManager->HasBuff("Burning"));
    // The prayer washes the fire away but leaves the turning as it is, for that came from the
    // prayer's own side.
    EXPECT_FALSE(turned->m_enemy);
}

// --- Immunity

TEST_F(BuffEffectsTest, ImmuneUnitsRefuseBurnsUntilTheEffectEnds) {
    Unit* const unit = m_own[0];
    // Tries to set fire to the unit and puts it out again, so that one question doesn't influence
    // the next.
    const auto burns = [&] {
        unit->AddBuff("Burning", m_enemies[0]);
        const bool is = unit->m_buffManager->HasBuff("Burning");
        unit->RemoveBuff("Burning");
        return is;
    };
    Effect* first = Make("AddBurnImmunityRate", R"("amount": "0.6")", unit);
    Effect* second = Make("AddBurnImmunityRate", R"("amount": "0.6")", unit);
    Use(first);
    // 0.6 isn't enough. The rates add up, and at 1.2 the unit is immune.
    EXPECT_TRUE(burns());
    unit->AddBuff("Burning", m_enemies[0]);
    Use(second);
    EXPECT_FALSE(unit->m_buffManager->HasBuff("Burning")) << "becoming immune puts the fire out";
    EXPECT_FALSE(burns());
    // Whoever leaves first: half of the immunity isn't enough.
    Undo(first);
    EXPECT_TRUE(burns());
    Undo(second);
    EXPECT_TRUE(burns());

    // Without an amount the immunity is complete.
    Effect* full = Make("AddBurnImmunityRate", "", unit);
    Use(full);
    Effect* curse = Make("RemoveAllImmunitiesFromUnit", "", m_enemies[0]);
    Use(curse, {unit});
    EXPECT_TRUE(burns());
    // The curse lowers the rate by 9000 rather than setting it to 0, so taking it back brings the
    // full immunity out again.
    Undo(curse, {unit});
    EXPECT_FALSE(burns());
    unit->Die(m_enemies[0], DamageType::Melee, false, false, false);
    // Taken back while the unit is dead, which must be remembered when it rises.
    Undo(full);
    unit->Resurrect(unit, 1);
    EXPECT_TRUE(burns()) << "what ends while the unit is dead doesn't come back with it";
}

TEST_F(BuffEffectsTest, BuffsTakeBackWhatTheirRenewalsAdded) {
    // Ward combines effects that count up something on the unit, and Curse one that counts far
    // down. Both can stack three times, so a renewal applies the effects again.
    Define(
        R"("effects": [{"effectID": "fireproof", "effectType": "AddBurnImmunityRate", "values": {"amount": "0.4"}},
                          {"effectID": "fade", "effectType": "MakeInvisible"},
                          {"effectID": "ghost", "effectType": "DisableCollisions"},
                          {"effectID": "free", "effectType": "AddMCImmunityRate"},
                          {"effectID": "weak", "effectType": "RemoveAllImmunitiesFromUnit"},
                          {"effectID": "safe", "effectType": "MakeTargetImmuneToEverything"}],
              "buffs": [{"name": "Ward", "duration": 5, "maxStacks": 3,
                         "onApplyEffectIds": ["fireproof", "fade", "ghost", "free", "safe"]},
                        {"name": "Curse", "duration": 5, "maxStacks": 3, "onApplyEffectIds": ["weak"]}])");
    Unit* const unit = m_own[0];
    for (int i = 0; i < 3; ++i)
        unit->AddBuff("Ward", unit);
    // Three times 0.4 of "fireproof" and three times 1 of "safe" make 4.2. Such sums of fractions
    // aren't exact, hence the tolerance.
    EXPECT_NEAR(unit->m_immunities.m_burnImmunityRate, 4.2f, 1e-5f);
    unit->RemoveBuff("Ward");
    // One removal has to take back what all three stacks have added, not just one share of it.
    EXPECT_NEAR(unit->m_immunities.m_burnImmunityRate, 0, 1e-5f);
    EXPECT_EQ(unit->m_immunities.m_forceImmunityRate, 0);
    EXPECT_EQ(unit->m_invisible, 0);
    EXPECT_EQ(unit->m_disableCollisions, 0);
    EXPECT_EQ(unit->m_immunities.m_mindControlImmunityRate, 0);
    for (int i = 0; i < 3; ++i)
        unit->AddBuff("Curse", m_enemies[0]);
    EXPECT_LT(unit->m_immunities.m_plagueImmunityRate, 0);
    unit->RemoveBuff("Curse");
    // After three times minus 9000 the rate must be back at 0, or the unit would stay open to
    // plague for the rest of the battle.
    EXPECT_EQ(unit->m_immunities.m_plagueImmunityRate, 0);
}

TEST_F(BuffEffectsTest, RefuseToDieOnce) {
    for (const char* type :
         {"AvoidDeathAndInsteadAddBuffEffect", "AddSurviveDeathAndAddBuffCallbackToUnit"}) {
        // Gives each type a unit of its own: the second letter is a v in "Avoid" and a d in "Add".
        // The first unit is dead by the time the second type has its turn.
        Unit* const unit = m_own[type[1] == 'v' ? 0 : 1];
        Use(Make(type, R"("buffName": "Enraged")", unit));
        unit->Damage(1000, m_enemies[0], DamageType::Melee);
        EXPECT_FALSE(unit->m_dead) << type;
        EXPECT_EQ(unit->m_uli.health, 1);
        // The bar keeps a number of its own, which has to follow when the unit is saved.
        EXPECT_EQ(unit->m_healthBar->m_currentHealth, 1);
        EXPECT_TRUE(unit->m_buffManager->HasBuff("Enraged"));
        // The rescue is used up, so the same blow now kills.
        unit->Damage(1000, m_enemies[0], DamageType::Melee);
        EXPECT_TRUE(unit->m_dead) << type;
    }
}

// --- Giving buffs

TEST_F(BuffEffectsTest, RollForAllTargetsOrForEach) {
    // Counts the stunned enemies and frees them, so that the next roll starts with none.
    const auto stunned = [&] {
        int count = 0;
        for (Unit* unit : m_enemies) {
            count += unit->m_buffManager->HasBuff("Stunned");
            unit->RemoveBuff("Stunned");
        }
        return count;
    };
    const int all = static_cast<int>(m_enemies.size());
    std::set<int> forAll, forEach;
    // With 60 rolls at one half it is next to impossible that the common roll comes out the same
    // way every time.
    for (int i = 0; i < 60; ++i) {
        Use(Make("ApplyBuff", R"("buffName": "Stunned", "procChance": "0.5")", m_own[0]), m_enemies);
        forAll.insert(stunned());
        Use(Make("ApplyBuff", R"("buffName": "Stunned", "procChance": "0.5", "procPerTarget": "true")",
                 m_own[0]),
            m_enemies);
        forEach.insert(stunned());
    }
    // One roll for all leaves nothing between nobody and everybody.
    EXPECT_EQ(forAll, (std::set{0, all}));
    // A roll for each target gives numbers in between, so more than three different counts have to
    // turn up.
    EXPECT_GT(forEach.size(), 3u);
    Use(Make("ApplyBuff", R"("buffName": "Enraged", "targetSelf": "true")", m_own[0]), m_enemies);
    EXPECT_TRUE(m_own[0]->m_buffManager->HasBuff("Enraged"));
    EXPECT_FALSE(m_enemies[0]->m_buffManager->HasBuff("Enraged"));
}

TEST_F(BuffEffectsTest, GiveBuffsInTurn) {
    // The effect is made once and used seven times, because it counts its own uses. One made anew
    // for each use would never reach the third.
    Effect* third = Make("CauseRandomBuffEveryXActivations",
                         R"("activationFrequency": "3", "availableBuffs": "Stunned")", m_own[0]);
    std::string uses;
    for (int i = 0; i < 7; ++i) {
        Use(third, {m_enemies[0]});
        uses += m_enemies[0]->m_buffManager->HasBuff("Stunned") ? 'x' : '-';
        m_enemies[0]->RemoveBuff("Stunned");
    }
    EXPECT_EQ(uses, "--x--x-");
    Effect* alternating = Make("CauseBuffsAlternatively", R"("availableBuffs": "Stunned,Chilled")", m_own[0]);
    // The index is counted from 0, so 1 means the second name, Chilled. The 2 below is past the
    // end of the two names and has to give nothing.
    m_own[0]->m_currentAlternatingIndex = 1;
    Use(alternating, {m_enemies[0]});
    EXPECT_TRUE(m_enemies[0]->m_buffManager->HasBuff("Chilled"));
    m_own[0]->m_currentAlternatingIndex = 2;
    Use(alternating, {m_enemies[1]});
    EXPECT_FALSE(m_enemies[1]->m_buffManager->HasBuffWithTag(BuffTag::CONDITION_TAG_ID));
}

TEST_F(BuffEffectsTest, GiveBuffsAndTakeThem) {
    // The effects that belong to these buffs know them by name without being told in their values,
    // so the buffs have to exist.
    Define(R"("buffs": [{"name": "ThunderStun", "duration": 1}, {"name": "HauntMindControl", "duration": 1},
                        {"name": "DreadFear", "duration": 1}, {"name": "WhiteDragonImmunity", "duration": 9}])");
    Unit *const unit = m_own[0], *const target = m_enemies[0];
    const struct {
        const char *type, *values, *own, *others;  ///< the buffs that they have then
    } cases[] = {
        {"ApplyBuffWithPowerStoneProvidedVariable", R"("buffName": "Enraged", "potency": "0.4")", "",
         "Enraged"},
        {"ApplyBuffWithPowerStoneProvidedVariable", R"("buffName": "Enraged", "targetSelf": "true")",
         "Enraged", ""},
        {"ApplyBuffToSelfIgnoringAnyConditions", R"("buffName": "Enraged")", "Enraged", ""},
        {"ApplyDreadFear", "", "", "DreadFear"},
        {"ApplyDreadFear", R"("potency": "-1")", "", ""},
        {"ApplyThunderShieldStun", "", "", "ThunderStun"},
        {"ApplyHauntEffect", R"("potency": "3")", "", "HauntMindControl"},
        {"SpreadPlague", R"("buffName": "Chilled")", "", "Chilled"},
        {"DragonImmunityLogic", "", "WhiteDragonImmunity", ""},
        {"RemoveBuff", R"("buffTag": "Frozen")", "Stunned", "Stunned"},
        {"RemoveBuff", R"("buffTag": "Stun")", "Stunned", ""},
        {"RemoveBuff", R"("buffName": "Stunned", "targetSelf": "true")", "", "Stunned"},
    };
    // A static value like the count of living stones, and therefore set back at the end.
    BrindlemarkUnitSystem::DragonStoneInitializedAmount = 1;
    // Lists the buffs of a unit and removes them, so that the next row starts without any. Taking
    // the first one until none is left avoids skipping, as the list shrinks.
    const auto names = [](Unit* of) {
        std::string all;
        while (of->m_buffManager->m_buffs.Count() > 0) {
            all += of->m_buffManager->m_buffs.At(0)->m_name;
            of->RemoveBuff(of->m_buffManager->m_buffs.At(0)->m_name);
        }
        return all;
    };
    for (const auto& [type, values, own, others] : cases) {
        // These rows need something to remove. Both units get the stun, and the two columns tell
        // who keeps it: the tag "Frozen" fits neither, "Stun" frees the target, and targetSelf
        // frees the applier instead.
        if (std::string(type) == "RemoveBuff") {
            unit->AddBuff("Stunned", target);
            target->AddBuff("Stunned", unit);
        }
        const Ref<Effect> effect = Make(type, values, unit);
        // The name that an effect tells must be the one it was made by.
        EXPECT_EQ(effect->TypeName(), type);
        Use(effect, {target});
        EXPECT_EQ(names(unit), own) << type << values;
        EXPECT_EQ(names(target), others) << type << values;
    }
    BrindlemarkUnitSystem::DragonStoneInitializedAmount = 0;
}

TEST_F(BuffEffectsTest, ChangeTheirOwnBuff) {
    auto* artifact = New<Artifacts::ArtifactEffect>();
    artifact->m_primaryValue = 2;
    artifact->m_secondaryValue = 3;
    const struct {
        // What is left of a buff that lasts 5 and has run for 1. The secondary value 3 becomes the
        // interval alone and the time starts at 0 again; the primary value 2 becomes both duration
        // and interval and the time stays; the buff's own 0.5 does the same.
        const char* type;
        float duration, interval, time;
    } cases[] = {{"ChangeBuffTickRateArtifactSecondaryValue", 5, 3, 0},
                 {"ChangeBuffTickRateToArtifactPrimaryValue", 2, 2, 1},
                 {"ChangeBuffDurationToBuffCustomFloat", 0.5f, 0.5f, 1}};
    for (const auto& [type, duration, interval, time] : cases) {
        const Ref<Buff> buff = Buff::Create(UnitDatabase::GetBuff("Burning"), artifact, m_own[0], 5);
        buff->m_customValueSetPerBuffInstance = 0.5f;
        buff->m_currentTime = 1;
        Use(Make(type, "", m_own[0], m_own[0], buff));
        EXPECT_EQ(buff->m_duration, duration) << type;
        EXPECT_EQ(buff->m_tickInterval, interval) << type;
        EXPECT_EQ(buff->m_currentTime, time) << type;
        // The variance moves the time back by 0.5 at most and never forward, so it has to lie
        // between time - 0.5 and time.
        Use(Make("AddRandomVarianceToApplyingBuffTickrate", R"("randomVariance": "0.5")", m_own[0], m_own[0],
                 buff));
        EXPECT_LE(buff->m_currentTime, time);
        EXPECT_GE(buff->m_currentTime, time - 0.5f);
        // No unit carries this buff, so nothing else would end it.
        buff->Destroy();
    }
}

TEST_F(BuffEffectsTest, DependOnArtifacts) {
    // Stands in for a real artifact and counts how often it is asked to take effect.
    struct Counter : Artifacts::ArtifactEffect {
        void TakeEffectOnUnits(Unit*, BattleFight*) override { ++count; }
        int count = 0;
    };
    Unit* const unit = m_own[0];
    const Ref<Counter> counter = New<Counter>();
    counter->m_primaryValue = 0.3f;
    BuffManager& buffs = *unit->m_buffManager;
    for (auto* effects :
         {&buffs.m_onBurnRemoveEffects, &buffs.m_onFreezeRemoveEffects, &buffs.m_onMindControlRemoveEffects})
        effects->emplace_back(counter);
    for (const char* type :
         {"ActivateBurnRemoveEffects", "ActivateFreezeRemoveEffects", "ActivateMCRemoveEffects"})
        Use(Make(type, "", unit), {unit});
    // Each of the three effects has to set off the list that belongs to it. If one set off the
    // others' lists too, there would be more than 3.
    EXPECT_EQ(counter->count, 3);

    const Ref<Buff> buff = Buff::Create(UnitDatabase::GetBuff("Stunned"), counter, unit, 5);
    Use(Make("HealTargetMaxHealthPercentageArtifactPrimary", "", unit, unit, buff), {unit});
    // The primary value of 0.3 gives 30 of 100 health on top of 50.
    EXPECT_EQ(unit->m_uli.health, 80);
    unit->SetMoving(false);
    const Ref<Effect> rest =
        Make("CCArtifactMovementStopImmunityBuff", R"("buffName": "Enraged")", unit, unit, buff);
    // Used twice while the unit stands still: the buff comes with the first use and not again with
    // the second.
    for (const bool expected : {true, false}) {
        Use(rest, {unit});
        EXPECT_EQ(buffs.HasBuff("Enraged"), expected);
        unit->RemoveBuff("Enraged");
    }
    unit->m_sideDependantValues->m_skeletonAtkAndHPBuff = 0.5f;
    unit->m_sideDependantValues->m_spawnSkeletonsWithImmunityPeriodArtifact = counter;
    Use(Make("BuffSkeletonsIfChaosArtifact", R"("buffName": "Enraged")", unit, unit));
    EXPECT_EQ(unit->m_maxHealthMultipliers.m_linear, 0.5f);
    // More than the 0.5 that the side gives, while the maximum health rises by exactly that.
    EXPECT_EQ(unit->m_attackPowerMultipliers.m_linear > 0.5f, true);
    EXPECT_TRUE(buffs.HasBuff("Enraged"));
    buff->Destroy();
}

TEST_F(BuffEffectsTest, StunThoseWhoCrossTheMiddle) {
    auto* artifact = New<Artifacts::ArtifactEffect>();
    artifact->m_primaryValue = 1;
    Unit* const unit = m_own[0];
    const Ref<Buff> buff = Buff::Create(UnitDatabase::GetBuff("Enraged"), artifact, unit, 5);
    const Ref<Effect> effect =
        Make("StunSelfWhenEnteringEnemyTerritory", R"("buffName": "Stunned")", unit, unit, buff);
    // The middle is at x = 0. The own half comes first, since a stun from beyond the middle would
    // still be there when the unit is asked on this side.
    for (const float x : {-1.0f, 1.0f}) {
        ChipmunkProWrapper::ucpBodySetPos(unit->m_cmb->body, {x, 0});
        Use(effect);
        EXPECT_EQ(unit->m_buffManager->HasBuff("Stunned"), x > 0);
    }
    buff->Destroy();
}

TEST_F(BuffEffectsTest, FreeFromSlownessAndShareImmunity) {
    Unit* const unit = m_own[0];
    unit->m_movementSpeedModifiers.AddOrReplace(-0.6f, 1);
    Use(Make("UnshackledEffect", "", unit));
    // The slowness of -0.6 is gone altogether, not just balanced for a moment by something faster.
    EXPECT_EQ(unit->GetMovementSpeed().multiplier, 1);
    EXPECT_EQ(unit->m_immunities.m_forceImmunityRate, 1);
    Use(Make("GrantResistanceInAreaOfEffect",
             R"("aoeRange": "50", "targetMask": "FriendlyAllGround", "amount": "0.5",
                "resistanceAgainstBuffs": "Burn,Plague", "affectedFactions": "Chaos,Order")",
             unit),
        {unit});
    // The unit in the middle gives the resistance but gets none, as with healing in an area. The
    // enemy stands within the range too and is kept out by the mask.
    EXPECT_EQ(unit->m_immunities.m_burnImmunityRate, 0);
    EXPECT_EQ(m_own[1]->m_immunities.m_burnImmunityRate, 0.5f);
    EXPECT_EQ(m_own[1]->m_immunities.m_plagueImmunityRate, 0.5f);
    EXPECT_EQ(m_enemies[0]->m_immunities.m_burnImmunityRate, 0);
    // Kills the unit that Make() was told about as the bearer. No targets are handed over.
    Use(Make("KillBuffTarget", "", unit, m_own[2]));
    EXPECT_TRUE(m_own[2]->m_dead);
}

TEST_F(BuffEffectsTest, ChangeHowUnitsLook) {
    Unit* const unit = m_own[0];
    // Remembers the categories of the body's first shape, to which Undo() has to return.
    const uint32_t before = unit->m_cmb->shapes[0].categories;
    const auto layers = [unit] { return unit->m_cmb->shapes[0].categories; };
    const struct {
        // The effect replaces all categories by this single bit instead of adding it, hence the
        // comparison for equality.
        const char* type;
        uint32_t applied;
    } cases[] = {{"ChangeCollisionLayerToLevelBoundsLayer", 1u << 5},
                 {"ForceCollisionLayerToAUntargettableWall", 1u << 24}};
    for (const auto& [type, applied] : cases) {
        const Ref<Effect> effect = Make(type, "", unit);
        Use(effect);
        EXPECT_EQ(layers(), applied) << type;
        Undo(effect);
        EXPECT_EQ(layers(), before) << type;
    }
    const Ref<Effect> hide = Make("DisableUnitRendering", "", unit);
    Use(hide, {unit});
    EXPECT_FALSE(unit->m_looks.m_shadow->IsEnabled());
    Undo(hide, {unit});
    EXPECT_TRUE(unit->m_looks.m_shadow->IsEnabled());

    const Ref<Effect> grow = Make(
        "DruidScaleTween", R"("scaling": "1.5", "tweenLength": "0.2", "removalTweenLength": "0.2")", unit);
    Use(grow, {unit});
    // The change takes 0.2 seconds, about 12 ticks, so after 30 it has come to its end, on the way
    // back as well.
    Tick(30);
    EXPECT_NEAR(unit->m_looks.m_graphicalScale, 1.5f, 1e-3f);
    Undo(grow, {unit});
    Tick(30);
    EXPECT_NEAR(unit->m_looks.m_graphicalScale, 1, 1e-3f);

    unit->m_target = m_enemies[0];
    Use(Make("UpdateCollisionFilter", "", unit), {unit});
    // With its collision filter renewed, the unit has to look for a target anew and mustn't hold
    // on to the old one.
    EXPECT_FALSE(unit->m_target);
    Use(Make("HideHPBarEffect", "", unit, unit));
    // Comes after the effect on purpose: the bar stays hidden even when something asks for it.
    unit->m_healthBar->SetVisible(true);
    EXPECT_FALSE(unit->m_healthBar->m_visible);
    unit->m_invisible = 1;
    const Ref<Effect> fade = Make("UpdateStealthVisuals", "", unit);
    Use(fade, {unit});
    EXPECT_EQ(unit->m_fillColor.a, 0.25f);
    // The look follows the count, so that has to be 0 before the effect is taken back. The quarter
    // of alpha then becomes 1 again.
    unit->m_invisible = 0;
    Undo(fade, {unit});
    EXPECT_EQ(unit->m_fillColor.a, 1);
}

TEST_F(BuffEffectsTest, HealTheEmpowered) {
    Define(R"("buffs": [{"name": "EmpowerElements", "duration": 9}])");
    // 0.101 of 100 health is 10.1 and counts as 11. Without the buff the same effect does nothing.
    const Ref<Effect> heal = Make("IfEmpowerElementsHealSelf", R"("multiplier": "0.101")", m_own[0]);
    Use(heal, {m_own[0]});
    EXPECT_EQ(m_own[0]->m_uli.health, 50);
    m_own[0]->AddBuff("EmpowerElements", m_own[0]);
    Use(heal, {m_own[0]});
    EXPECT_EQ(m_own[0]->m_uli.health, 61);

    // Waits on the unit for an attack. The damage in the next line sets it off, and the attacker,
    // not the victim, gets the buff.
    Use(Make("OnAttackApplyBuffToUnitWithPowerstoneVariableFloat", R"("buffName": "Enraged")", m_own[1]));
    Use(Make("CauseDamage", "", m_own[1]), {m_enemies[0]});
    EXPECT_TRUE(m_own[1]->m_buffManager->HasBuff("Enraged"));
}

TEST_F(BuffEffectsTest, GrowMoreEtherealTogether) {
    auto* artifact = New<Artifacts::ArtifactEffect>();
    artifact->m_primaryValue = 0.2f;
    artifact->m_secondaryValue = 0.1f;
    SideDependantUnitValues& side = *m_own[0]->m_sideDependantValues;
    // 0.3 for each stack would pass 1 at the fourth one. That is why the chance is compared with
    // at most 0.9.
    side.m_damageAvoidanceChancePerEtherealStack = 0.3f;
    std::vector<Ref<Buff>> buffs;
    std::vector<Ref<Effect>> effects;
    for (size_t i = 0; i < 2; ++i) {
        buffs.emplace_back(Buff::Create(UnitDatabase::GetBuff("Stunned"), artifact, m_own[i], 5));
        effects.emplace_back(Make("EtherealFactionStackingStatBuff", R"("stackIncreaseTime": "0.1")",
                                  m_own[i], m_own[i], buffs[i]));
    }
    for (int i = 0; i < 20; ++i)
        Use(effects[0]);
    // The number of stacks belongs to the side and not to a unit. The second effect is used just
    // once below and has to reach the same number straight away.
    const int stacks = side.m_currentMaxEtherealEffectStack;
    EXPECT_GE(stacks, 2);
    Use(effects[1]);
    for (size_t i = 0; i < 2; ++i) {
        const float count = static_cast<float>(stacks);
        // All values grow with the stacks. At three of them the speed is 0.6 higher and the
        // maximum health 0.3 lower.
        EXPECT_NEAR(m_own[i]->m_movementSpeedModifiers.m_linear, 0.2f * count, 1e-5f);
        EXPECT_NEAR(m_own[i]->m_abilitySpeedMultipliers.m_linear, 0.1f * count, 1e-5f);
        EXPECT_NEAR(m_own[i]->m_maxHealthMultipliers.m_linear, -0.1f * count, 1e-5f);
        EXPECT_NEAR(m_own[i]->m_allDamageAvoidedChance, std::min(0.3f * count, 0.9f), 1e-5f);
        Undo(effects[i]);
        // Undo() has to remove the entries themselves. Entries of 0 would give the same sums but
        // remain in the lists.
        EXPECT_EQ(m_own[i]->m_movementSpeedModifiers.Count() + m_own[i]->m_maxHealthMultipliers.Count(), 0);
        buffs[i]->Destroy();
    }
}

TEST_F(BuffEffectsTest, AreHeard) {
    LogReader log;
    // Plays the sound and looks for its event in the log. The log keeps what was written before,
    // so a name that has been heard once can't be used to prove silence later.
    const auto isHeard = [&](const char* type, const char* name, bool hasTarget) {
        Use(Make(type, R"("soundEventName": ")" + std::string(name) + "\"", m_own[0]),
            hasTarget ? std::vector{m_enemies[0]} : std::vector<Unit*>());
        return log.Text().find("event:/" + std::string(name)) != std::string::npos;
    };
    EXPECT_TRUE(isHeard("PlaySoundEvent", "TestBoom", false));
    // Has to come before the try with a target, which writes the same name into the log.
    EXPECT_FALSE(isHeard("PlaySoundEventIfSuppliedTargets", "TestBang", false));
    EXPECT_TRUE(isHeard("PlaySoundEventIfSuppliedTargets", "TestBang", true));
}

TEST_F(BuffEffectsTest, BuffTheNextAttack) {
    Unit *const attacker = m_own[0], *const victim = m_enemies[0];
    victim->m_uli.health = 1000;
    Effect* effect = Make("ApplyBuffToFriendlyAttack", R"("buffName": "Chilled")", m_own[1]);
    Effect* blow = Make("CauseDamage", R"("damageType": "melee")", attacker);
    for (int i = 0; i < 3; ++i) {
        Use(effect, {attacker});
        // Used twice before the blow, yet one attack uses it up: the second blow no longer chills.
        Use(effect, {attacker});
        Use(blow, {victim});
        EXPECT_TRUE(victim->m_buffManager->HasBuff("Chilled"));
        victim->RemoveBuff("Chilled");
        Use(blow, {victim});
        EXPECT_FALSE(victim->m_buffManager->HasBuff("Chilled")) << "one attack alone";
    }
    EXPECT_TRUE(attacker->m_callbacks.m_beforeDamageDealtCallbacks.empty());
    // Six uses leave one callback behind rather than six, so attacks don't get slower the longer a
    // battle lasts.
    EXPECT_EQ(attacker->m_callbacks.m_damageDealtCallbacks.size(), 1u);
}

TEST_F(BuffEffectsTest, TauntsEndWithTheirEffectUnlessAnotherTauntsMeanwhile) {
    Effect* taunt = Make("Taunt", R"("duration": "3")", m_own[0]);
    Use(taunt, {m_enemies[0], m_enemies[1]});
    EXPECT_EQ(m_enemies[0]->m_target, m_own[0]);
    // Another taunt takes the second enemy over while the first is still in effect.
    m_enemies[1]->SetForcedTarget(m_own[1], 3, false);
    Undo(taunt, {m_enemies[0], m_enemies[1]});
    // Ending the first taunt frees whoever was still bound to it and leaves the one that follows
    // another.
    EXPECT_FALSE(m_enemies[0]->m_forcedTarget);
    EXPECT_EQ(m_enemies[1]->m_forcedTarget, m_own[1]);
    m_enemies[1]->m_target = nullptr;  // as when it is thrown into the air
    Tick();
    // The forced target outlasts the loss of the current one and is taken up again with the next
    // tick.
    EXPECT_EQ(m_enemies[1]->m_target, m_own[1]);
    m_own[1]->SwitchTeam();
    Tick();
    EXPECT_FALSE(m_enemies[1]->m_forcedTarget) << "they fight side by side now";
}

TEST_F(BuffEffectsTest, FallenDefendersMakeTheOthersStronger) {
    Effect* grow = Make("ApplyRighteousDefenderGlobalBuff", R"("attackpowerBuffRate": "0.1")", m_own[0]);
    Effect* fall = Make("RighteousDefenderDeathBuff", R"("maxStack": "2")", m_own[1]);
    // The third fallen defender adds nothing, as the stacks end at 2. The other effect is used
    // again each time and has to replace its former amount: if it added, the second round would
    // give 0.3.
    for (const float expected : {0.1f, 0.2f, 0.2f}) {
        Use(fall);
        Use(grow);
        EXPECT_NEAR(m_own[0]->m_attackPowerMultipliers.m_linear, expected, 1e-6f);
    }
}

TEST_F(BuffEffectsTest, ColourChannelsBelongToTheLastEffect) {
    Effect* first = Make("UpdateVisuals", R"("index": "3", "maxValue": "0.5")", m_own[0]);
    Effect* second = Make("UpdateVisuals", R"("index": "3", "maxValue": "0.2")", m_own[0]);
    Use(first, {m_own[0]});
    Use(second, {m_own[0]});
    Undo(first, {m_own[0]});
    // The first effect ends while the second one holds the channel, so it mustn't set the colour
    // back. That is left to the last one.
    EXPECT_EQ(m_own[0]->m_fillColor.a, 0.2f);
    Undo(second, {m_own[0]});
    EXPECT_EQ(m_own[0]->m_fillColor.a, 1);
}

TEST_F(BuffEffectsTest, StopAtDataWithoutEnd) {
    // An effect that would create itself when it is made, and a buff that gives itself twice when
    // it is applied. Without a stop the first would never be finished, and the second would double
    // with each round.
    Define(R"("effects": [
            {"effectID": "again", "effectType": "AddOnDeathEffect", "values": {"effectName": "again"}},
            {"effectID": "ring", "effectType": "ApplyBuff", "values": {"buffName": "Ring"}},
            {"effectID": "ring2", "effectType": "ApplyBuff", "values": {"buffName": "Ring"}}],
        "buffs": [{"name": "Ring", "duration": 3, "maxStacks": 3, "onApplyEffectIds": ["ring", "ring2"]}])");
    LogReader log;
    // The effect is still made. Only the chain is cut, and the log tells where.
    EXPECT_TRUE(Effect::GetEffect(UnitDatabase::GetEffectData("again"), m_own[0]));
    m_own[0]->AddBuff("Ring", m_own[0]);
    EXPECT_TRUE(m_own[0]->m_buffManager->HasBuff("Ring"));
    EXPECT_NE(log.Text().find("effect again would make itself"), std::string::npos) << log.Text();
    EXPECT_NE(log.Text().find("buff Ring gives others without end"), std::string::npos) << log.Text();
}

TEST_F(BuffEffectsTest, DoNothingWithoutThoseTheyNeed) {
    Unit *const unit = m_own[0], *const leaves = m_own[1];
    // Its origin and its applier are the unit that is destroyed below, so the buff too must cope
    // with their loss.
    const Ref<Buff> buff = Buff::Create(UnitDatabase::GetBuff("Stunned"), leaves, leaves, 5);
    std::vector<Ref<Effect>> effects;
    for (const Maker<Effect>& maker : AllEffects())
        for (Unit* applier : {static_cast<Unit*>(nullptr), leaves})
            effects.push_back(Make(std::string(maker.name), R"("buffName": "Enraged", "potency": "1")",
                                   applier, applier, buff));
    const auto useAll = [&](const std::vector<Unit*>& targets) {
        for (const Ref<Effect>& effect : effects) {
            EXPECT_NO_THROW(Use(effect, targets)) << effect->TypeName();
            EXPECT_NO_THROW(Undo(effect, targets)) << effect->TypeName();
        }
    };
    useAll({});
    useAll({nullptr, unit});
    // Keeps the object itself there after Destroy(), so that its pointer can still be handed over
    // as a target.
    const Ref<Unit> gone = leaves;
    leaves->Destroy();
    // Lets a tick pass after the unit's end before the effects meet it again.
    Tick();
    useAll({gone, m_own[2]});
    // From here on the effects themselves are gone. Callbacks they have left on units mustn't
    // bring them back to work.
    for (const Ref<Effect>& effect : effects)
        effect->Destroy();
    Tick();
    useAll({m_own[3]});
    buff->Destroy();
}

// --- In a fight

TEST_F(BuffEffectsTest, BurnsHurtInTicksAndEnd) {
    Unit* const unit = m_own[0];
    unit->m_uli.health = 100;
    m_enemies[0]->m_uli.attackPower = 100;
    // Keeps the unit away from the enemies, so that the fire alone takes its health.
    unit->m_preventMovement = 1;
    unit->AddBuff("Burning", m_enemies[0]);
    std::vector<int> hurtAt;
    float health = 100;
    for (int tick = 1; tick <= 4 * 60; ++tick) {
        Tick();
        // Notes a tick in which health was lost. Comparing with the tick before finds each loss,
        // however large it is.
        if (unit->m_uli.health < health) hurtAt.push_back(tick / 60);
        health = unit->m_uli.health;
    }
    EXPECT_EQ(hurtAt.size(), 3u);
    // Three times 15 is gone, which is 15 percent of the attack power of the one who lit the fire.
    EXPECT_EQ(health, 55);
    EXPECT_FALSE(unit->m_buffManager->HasBuff("Burning"));
}

TEST_F(BuffEffectsTest, EndOnceWhenTheLastTickKills) {
    Define(
        R"("effects": [{"effectID": "fatal", "effectType": "CausePercentageDamage", "values": {"multiplier": "2"}},
                          {"effectID": "gain", "effectType": "AddDamageImmunityRateToSelf", "values": {}}],
              "buffs": [{"name": "Doom", "duration": 0.5, "tickInterval": 9, "maxStacks": 1,
                         "onTickEffectIds": ["fatal"], "onRemoveEffectIds": ["gain"]}])");
    m_enemies[0]->AddBuff("Doom", m_own[0]);
    Tick(40);
    EXPECT_TRUE(m_enemies[0]->m_dead);
    // The effect on removal adds one entry to the applier. Two of them would mean that the buff
    // has ended twice.
    EXPECT_EQ(m_own[0]->m_reduceMeleeDamageMultipliers.Count(), 1);
}

TEST_F(BuffEffectsTest, ArtifactsMakeBurnsHotterAndLetThemSpread) {
    Unit* const unit = m_own[0];
    unit->m_uli.health = 100;
    m_enemies[0]->m_uli.attackPower = 100;
    unit->m_preventMovement = m_own[1]->m_preventMovement = 1;
    // Close enough for the fire to leap over. Both are kept from walking, so the distance stays.
    Put(m_own[1], Place(unit) + Vector2(1, 0));
    unit->m_sideDependantValues->m_burnTickDamageMultiplier = 0.2f;
    unit->m_sideDependantValues->m_burnSpreadChance = 1;
    unit->AddBuff("Burning", m_enemies[0]);
    // Just over a second: long enough for the first tick of the fire and too short for the second.
    Tick(70);
    // The usual 15 and a fifth of it more make 18.
    EXPECT_EQ(unit->m_uli.health, 82);
    const auto burning =
        std::ranges::count_if(m_own, [](const Unit* own) { return own->m_buffManager->HasBuff("Burning"); });
    // With a chance of 1 the fire is certain to spread, and it takes one neighbour, not the whole
    // group.
    EXPECT_EQ(burning, 2);
}

TEST_F(BuffEffectsTest, FrostSlowsAndStunsStop) {
    // How far the unit gets along x within 50 ticks. Time passes with each call, so the order of
    // the calls matters.
    const auto walked = [this](Unit* unit) {
        const float from = unit->m_TC->transform->Position().x;
        Tick(50);
        return unit->m_TC->transform->Position().x - from;
    };
    // The enemies stay where they are, so that the way is free during all the measurements.
    for (Unit* unit : m_enemies)
        unit->m_preventMovement = 1;
    Tick(10);
    const float healthy = walked(m_own[0]);
    EXPECT_GT(healthy, 0.5f);
    for (Unit* unit : m_own)
        unit->AddBuff("Chilled", m_enemies[0]);
    EXPECT_LT(walked(m_own[0]), healthy * 0.7f);
    for (Unit* unit : m_own)
        unit->AddBuff("Stunned", m_enemies[0]);
    // Gives the unit a moment to come to rest, or what is left of its movement would count as
    // walking.
    Tick(5);
    EXPECT_LT(std::abs(walked(m_own[0])), 0.1f);
    // By now 115 ticks have passed since the stun, and it has run out by itself.
    Tick(60);
    EXPECT_GT(walked(m_own[0]), 0.3f) << "and goes on";
}

TEST_F(BuffEffectsTest, PriestsHealAndCleanse) {
    NewBattle();
    std::vector<Unit*> wounded = UnitsOf(AddGroup("SpearmanGroup", 1, {-6, 0}, Side::Left));
    AddGroup("PriestGroup", 1, {-8, 0}, Side::Left);
    // Mirrored, so it stands at x = 20, too far away to disturb the priests.
    Unit* enemy = UnitsOf(AddGroup("SpearmanGroup", 1, {-20, 0}, Side::Right))[0];
    Start();
    for (Unit* unit : wounded) {
        unit->m_uli.health = 20;
        unit->m_preventMovement = 1;
        // Lasts far longer than the four seconds of the test, so that a fire that is out has been
        // put out by a priest.
        unit->AddBuff("Burning", enemy, 1000, true);
    }
    Tick(240);
    int cleansed = 0, healed = 0;
    for (const Unit* unit : wounded) {
        cleansed += !unit->m_buffManager->HasBuff("Burning");
        // The fire goes on hurting them, so whoever has more than the 20 from the start has been
        // healed.
        healed += unit->m_uli.health > 20;
    }
    EXPECT_GE(cleansed, 3);
    EXPECT_GE(healed, 3);
}

TEST_F(BuffEffectsTest, TauntsKeepPriestsFromPrayingForAShorterTimeThanFightersFromOthers) {
    NewBattle();
    const Unit* giant = UnitsOf(AddGroup("GiantGroup", 1, {-1, 0}, Side::Left)).front();
    const std::vector<Unit*> priests = UnitsOf(AddGroup("PriestGroup", 1, {-1, 0}, Side::Left));
    const Unit* taunting = UnitsOf(AddGroup("ShieldbearerGroup", 1, {0, 0}, Side::Right)).front();
    Start();
    Tick();
    const Ref<Ability> taunt = FirstNamed(taunting->m_abilities, "Taunt");
    const Vector3 place = giant->m_TC->transform->Position();
    // Used by hand at the giant's place, so the test doesn't wait until the shieldbearer decides
    // to taunt.
    taunt->UseAbility(place, place, nullptr);
    EXPECT_EQ(giant->m_forcedTarget, taunting);
    EXPECT_EQ(giant->m_forcedTargetDuration, 3);
    EXPECT_EQ(std::ranges::count(priests, taunting, &Unit::m_forcedTarget), std::ssize(priests));
    // One taunt, two durations: the giant is bound for 3 and the priests, who stand in the same
    // place, for 2.
    EXPECT_EQ(std::ranges::count(priests, 2.0f, &Unit::m_forcedTargetDuration), std::ssize(priests));
}

class ConditionsTest : public Battlefield {
  protected:
    // Set in the constructor, because it runs before SetUp(), where the screen is made. The wide
    // and low format fits a single row of units.
    ConditionsTest() {
        m_screenWidth = 1050;
        m_screenHeight = 220;
    }
};

TEST_F(ConditionsTest, ShowOnUnits) {
    AddBattleEffects();
    // The particles and the looks depend on chance. With the seeds fixed before the first unit is
    // there, each run gives the same picture.
    SeedParticles();
    BrindlemarkUnitSystem::StartFrom({});
    VisualRandom().Seed(1);

    const std::vector<Unit*> units = UnitsOf(AddGroup("SpearmanGroup", 1, {-3, 0}, Side::Left));
    Unit* enemy = UnitsOf(AddGroup("SpearmanGroup", 1, {-20, 0}, Side::Right))[0];
    Start();
    Tick();
    constexpr const char* kBuffs[] = {"Burning", "Chilled", "FrozenSolid", "Stunned", "Enraged", "Unseen"};
    for (size_t i = 0; i < units.size(); ++i) {
        // One place every 1.5 units: the first at -4.5, the sixth at 3. They can't walk, so they
        // remain in the row.
        const Vector2 place(-4.5f + 1.5f * static_cast<float>(i), 0);
        ChipmunkProWrapper::ucpBodySetPos(units[i]->m_cmb->body, place);
        units[i]->m_preventMovement = 1;
        // Units beyond the six names stay without a buff. The time of 20 is long enough that none
        // ends before the picture is taken.
        if (i < std::size(kBuffs)) units[i]->AddBuff(kBuffs[i], enemy, 20, true);
    }
    for (int tick = 0; tick < 40; ++tick) {
        Tick();
        // Particles, clock and scene move on along with the battle, a sixtieth of a second per
        // tick, so that the effects are fully there in the picture.
        ParticleEffectManager::Update();
        Engine::Time::Advance(1 / 60.0f);
        Engine::Scene::Update();
    }
    Engine::Camera* camera = CameraS::m_mainCamera;
    camera->m_orthographic = true;
    camera->m_size = 1.1f;
    camera->m_background = {0.49f, 0.6f, 0.35f, 1};
    camera->Owner()->SetPosition({0, 0.7f, -100});
    camera->Owner()->SetLocalEuler({0, 0, 0});
    EXPECT_TRUE(PictureTest::LooksLike("conditions"));
}

}  // namespace
}  // namespace Brindlemark
