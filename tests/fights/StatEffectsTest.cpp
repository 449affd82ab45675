/*
 * Checks effects that change figures on a unit or on the whole battle: attack power, speeds,
 * damage taken, health, range and immunities. Most go through ExpectChanges as rows of effect
 * type, JSON values, a Measure that reads one float from the unit, and the expected change. Where
 * the result depends on a buff, a place, a health value or a number of stacks, the test sets that
 * state first, and some then call Make, Use and Undo themselves. Using one effect again after the
 * state has changed shows that its old contribution is replaced, not added to.
 */
#include "EffectsTest.h"
#include "battle/abilities/Ability.h"
#include "battle/abilities/BuffManager.h"
#include "battle/units/SideDependantUnitValues.h"

namespace Brindlemark {
namespace {

// Adds nothing to the fixture; it only gives these tests a suite name of their own.
class StatEffectsTest : public EffectsTest {};

TEST_F(StatEffectsTest, ChangeWhatTheySayAndTakeItBack) {
    Unit* const unit = m_own[0];
    // The source of the 0.7 expected from the ward's row, which has no values of its own.
    unit->m_sideDependantValues->m_wardOfTheRighteousAttackPowerModifier = 0.7f;
    // Halves the rows that name "Plague" as their resistance: 0.4 becomes 0.2 and -0.4 becomes
    // -0.2. Rows without a resistance are not touched by it.
    unit->m_immunities.m_plagueImmunityRate = 0.5f;
    // These three multipliers rest at 1 and fall as protection grows, so they are subtracted from
    // 1 to give a figure with the same sign as the value in the data: 0.3 stands for a multiplier
    // of 0.7, and -0.3 for 1.3.
    const Measure melee = [](const Unit& u) { return 1 - u.m_reduceMeleeDamageMultipliers.m_rexpo; };
    const Measure ranged = [](const Unit& u) { return 1 - u.m_reduceRangedDamageMultipliers.m_rexpo; };
    const Measure all = [](const Unit& u) { return 1 - u.m_reduceAllTypeDamageMultipliers.m_rexpo; };
    const Measure speed = [](const Unit& u) { return u.m_movementSpeedModifiers.m_linear; };
    const Measure haste = [](const Unit& u) { return u.m_abilitySpeedMultipliers.m_linear; };
    const Measure power = [](const Unit& u) { return u.m_attackPowerMultipliers.m_linear; };
    const Measure health = [](const Unit& u) { return u.m_maxHealthMultipliers.m_linear; };
    // The row that uses these expects 0.4, the middle of 0.2 and 0.6. A linear scale gives that at
    // a health share of 0.5, the middle of 0.25 and 0.75: 0.2 + 0.5 * (0.6 - 0.2) = 0.4.
    const char* const byHealth =
        R"("healthRangeMin": "0.25", "healthRangeMax": "0.75", "abilitySpeedMin": "0.2", "abilitySpeedMax": "0.6")";
    // A type is listed twice when it changes two figures: IncreaseAttackSpeedAndDamage gives -0.3
    // to power and -0.2 to haste. Rows that expect 0 matter as much as the others, for they show
    // an effect holding back: no EmpowerElements buff, a unit named in "ignoreUnits", a missing
    // health threshold, or a ranged bonus on a unit that doesn't shoot. Several of these effects
    // are given their condition in the tests below, so a changed 0 here should be compared with
    // its counterpart there.
    ExpectChanges(
        unit,
        {
            // Attack power
            {"AddAttackPowerMultiplier", R"("multiplier": "0.25")", power, 0.25f},
            {"AddAttackPowerArtifactPrimaryVal", "", power, 0.2f},
            {"AddAttackPowerCustomVal", "", power, 0.5f},
            {"AddAttackPowerBoostBasedOnApplierAP", R"("multiplier": "0.5")", power, 0.2f},
            {"ApplyWardOfTheRighteousArtifactAttackPowerModifier", "", power, 0.7f},
            {"IncreaseAttackPower", R"("multiplier": "0.06")", power, 0.06f},
            {"IncreaseFriendlyAttackPower", "", power, 1},
            {"IncreaseAttackSpeedAndDamage", R"("speedMultiplier": "-0.2", "damageMultiplier": "-0.3")",
             power, -0.3f},
            {"IfEmpowerElementsAddDamageMultiplier", "", power, 0},
            {"EnhanceMeleeEffect", R"("damageMultiplier": "0.5")", power, 0.5f, true},
            {"EnhanceRangedEffect", R"("damageMultiplier": "0.5", "addedRange": "2")", power, 0},
            // Speeds
            {"AddAbilitySpeedBuffArtifactPrim", "", haste, 0.2f},
            {"AddAbilitySpeedMultiplier", R"("multiplier": "-0.3")", haste, -0.3f},
            {"AddAbilitySpeedMultiplier", R"("multiplier": "0.3", "ignoreUnits": "X,SpearmanUnit")", haste,
             0},
            {"AddAbilitySpeedMultiplier", R"("multiplier": "0.4", "resistance": "Plague")", haste, 0.2f},
            {"AdjustAbilitySpeedAccordingToHealth", byHealth, haste, 0.4f, true},
            {"IncreaseAbilitySpeed", "", haste, 0.4f},
            {"IncreaseAttackSpeedAndDamage", R"("speedMultiplier": "-0.2", "damageMultiplier": "-0.3")",
             haste, -0.2f},
            {"AddMovementSpeedArtifactPrimarys", "", speed, 0.2f},
            {"AddMovementSpeedMultiplier", R"("multiplier": "-0.45")", speed, -0.45f},
            {"AddMovementSpeedMultiplier", R"("multiplier": "-0.4", "resistance": "Plague")", speed, -0.2f},
            {"DecreaseMovementSpeed", "", speed, -0.4f},
            {"BloodLustGainSpeedOnDeathEffect", "", speed, 0.2f},
            {"DashIncreaseMovementSpeedAbility", "", speed, 0.2f},
            {"DisruptSlowOnHitEffect", "", speed, 0.2f},
            {"PulseAbilitySpeedIncreaseEffect", "", haste, 0.2f},
            {"WarcryIncreaseAttackSpeedAbility", "", haste, 0.2f},
            {"MovementAttackSpeedBuffArtifactPrim", "", speed, 0.2f},
            {"MovementAttackSpeedBuffArtifactPrim", "", haste, 0.2f},
            {"MoveSlowerOnEnemyTerritoryArtifactPrim", "", speed, 0},
            {"BuffAttackIfBelowHealthArtifactValues", R"("thresholdHealth": "0.6")", haste, 0.3f, true},
            {"BuffAttackIfBelowHealthArtifactValues",
             R"("thresholdHealth": "0.6", "usePrimaryValue": "true")", speed, 0.2f, true},
            {"BuffAttackIfBelowHealthArtifactValues",
             R"("thresholdHealth": "0.6", "onlyMovementSpeed": "true")", haste, 0, true},
            {"BuffAttackIfBelowHealthArtifactValues", "", speed, 0, true},
            {"SlowReduction", "", [](const Unit& u) { return u.m_slowReductionRate; }, 0.4f},
            // Damage taken
            {"SufferDamageMultiplier", R"("multiplier": "-0.3")", melee, -0.3f},
            {"SufferDamageMultiplier", R"("multiplier": "0.3")", ranged, 0.3f},
            {"AddAdditionalFreezeDamageMultiplier", R"("multiplier": "0.3")", melee, 0, true},
            {"AddDamageMultiplierIfNotFrozen", R"("multiplier": "0.3")", all, 0.3f, true},
            {"DamageResistanceIfMovingArtifactPrimVal", "", all, 0.2f},
            {"AddPiercingAbility", R"("potency": "0.4")", [](const Unit& u) { return u.m_piercingChance; },
             0.4f, true},
            // Health
            {"IncreaseUnitMaxHealth", R"("multiplier": "0.5")", health, 0.5f},
        });
}

TEST_F(StatEffectsTest, CountWhereTheirConditionHolds) {
    // The two buffs supply the conditions whose absence made the same effects give 0 in the first
    // test. The freeze effect looks for the "Frozen" tag, so the buff's own name can be anything.
    Define(R"("buffs": [{"name": "EmpowerElements", "duration": 9},
                        {"name": "Ice", "duration": 9, "tags": "Frozen"}])");
    Unit* const unit = m_own[0];
    unit->AddBuff("EmpowerElements", unit);
    unit->AddBuff("Ice", unit);
    Put(unit, {3, 0});  // on the enemy's half
    // Expects 0.4 now that the unit has the EmpowerElements buff.
    ExpectChanges(unit, {{"IfEmpowerElementsAddDamageMultiplier", R"("multiplier": "0.4")",
                          [](const Unit& u) { return u.m_attackPowerMultipliers.m_linear; }, 0.4f}});
    ExpectChanges(unit,
                  {{"AddAdditionalFreezeDamageMultiplier", R"("multiplier": "0.3")",
                    [](const Unit& u) { return 1 - u.m_reduceMeleeDamageMultipliers.m_rexpo; }, 0.3f, true}});
    // Built by hand because this case needs a negative primary value, a slowdown of 0.2.
    const Ref<Artifacts::ArtifactEffect> artifact = New<Artifacts::ArtifactEffect>();
    artifact->m_primaryValue = -0.2f;
    // "Stunned" only serves as a carrier for the artifact: the buff is handed to the effect and
    // never added to the unit, so the unit isn't stunned.
    Buff* buff = Buff::Create(UnitDatabase::GetBuff("Stunned"), artifact, unit, 5);
    const Ref<Effect> slow = Make("MoveSlowerOnEnemyTerritoryArtifactPrim", "", unit, unit, buff);
    Use(slow, {unit});
    EXPECT_NEAR(unit->m_movementSpeedModifiers.m_linear, -0.2f, 1e-5f);
    Put(unit, {-3, 0});
    // The same effect is used again without an undo. It has to notice the new place and withdraw
    // its earlier -0.2 by itself.
    Use(slow, {unit});
    EXPECT_NEAR(unit->m_movementSpeedModifiers.m_linear, 0, 1e-5f) << "back at home";
    // The effect goes before the buff it was made with.
    slow->Destroy();
    buff->Destroy();
}

TEST_F(StatEffectsTest, GiveImmunities) {
    // A Measure returns a float, so the yes or no of the tag is turned into 1 or 0.
    const Measure burn = [](const Unit& u) {
        return u.m_buffManager->HasIgnoreTag(BuffTag::BURN_TAG_ID) ? 1.0f : 0.0f;
    };
    // Rates given as "amount" arrive unchanged, while the plague and mind control rows without one
    // expect 1, which is full immunity. Yes-or-no immunities are measured as 1 or 0 so that they
    // fit the same table.
    ExpectChanges(
        m_own[0],
        {
            {"AddCharmImmunityRate", R"("amount": "0.5")",
             [](const Unit& u) { return u.m_immunities.m_charmImmunityRate; }, 0.5f},
            {"AddDemoralizedImmunityRate", R"("amount": "0.5")",
             [](const Unit& u) { return u.m_immunities.m_demoralizedImmunityRate; }, 0.5f},
            {"AddFearImmunityRate", R"("amount": "0.5")",
             [](const Unit& u) { return u.m_immunities.m_fearImmunityRate; }, 0.5f},
            {"AddFreezeImmunityRate", R"("amount": "0.5")",
             [](const Unit& u) { return u.m_immunities.m_freezeImmunityRate; }, 0.5f},
            {"AddPlagueImmunityRate", "", [](const Unit& u) { return u.m_immunities.m_plagueImmunityRate; },
             1},
            {"AddMCImmunityRate", "", [](const Unit& u) { return u.m_immunities.m_mindControlImmunityRate; },
             1},
            {"AddMCImmunityRate", R"("targetOthers": "true")",
             [](const Unit& u) { return u.m_immunities.m_mindControlImmunityRate; }, 1},
            {"AddForceStunConditionImmunity", "",
             [](const Unit& u) { return u.m_immunities.m_forceImmunityRate; }, 1, true},
            {"AddMovementAndAbilitySpeedMultiplierResistance", R"("multiplier": "0.3")",
             [](const Unit& u) { return u.m_abilityAndMovementSpeedDebuffResistance; }, 0.3f},
            {"DodgeAvoidDamageIfMovingBuff", "",
             [](const Unit& u) { return u.m_meleeAndRangedAndUndefinedDamageAvoidanceChance; }, 0.5f},
            {"MakeUnitImmuneToEnemyProjectiles", "",
             [](const Unit& u) { return u.m_immuneToEnemyProjectiles ? 1.0f : 0.0f; }, 1, true},
        });
    // Three effect types lead to the same ignored tag, but they read it from different keys:
    // "ignoreTag" for these two and "tag" for the one after the loop.
    for (const char* type : {"AddBuffIgnoreTag", "AddBuffIgnoreTagToSelf"})
        ExpectChanges(m_own[1], {{type, R"("ignoreTag": "Burn")", burn, 1}});
    ExpectChanges(m_own[1], {{"IgnoreBuffTag", R"("tag": "Burn")", burn, 1}});
}

TEST_F(StatEffectsTest, KeepTheShareOfHealth) {
    Unit* const unit = m_own[0];
    // The original maximum is set along with the current one, since the bonus must count from 400
    // and not from the unit's own data.
    unit->m_uli.originalMaxHealth = unit->m_uli.maxHealth = 400;
    unit->m_uli.health = 300;
    const Ref<Effect> grow = Make("IncreaseUnitMaxHealth", R"("multiplier": "0.5")", unit);
    Use(grow, {unit});
    // Half of 400 is added to the maximum, and health keeps its share: 300 of 400 is three
    // quarters, and so is 450 of 600. Raising only the maximum would leave the unit looking
    // wounded.
    EXPECT_EQ(unit->m_uli.maxHealth, 600);
    EXPECT_EQ(unit->m_uli.health, 450);
    Undo(grow, {unit});
    EXPECT_EQ(unit->m_uli.maxHealth, 400);
    // Undoing scales by the share again, so the unit ends with the health it had and doesn't keep
    // the extra 150.
    EXPECT_EQ(unit->m_uli.health, 300);
}

TEST_F(StatEffectsTest, CountOnceForEachCopy) {
    Unit* const unit = m_own[0];
    const Ref<Effect> fifth = Make("AddAttackPowerMultiplier", R"("multiplier": "0.2")", unit),
                      half = Make("AddAttackPowerMultiplier", R"("multiplier": "0.5")", unit);
    // One effect is used twice with another between, so the repeat has to be recognised by the
    // effect itself and not by its being the latest one.
    for (Effect* effect : {fifth.Get(), half.Get(), fifth.Get()})
        Use(effect, {unit});
    EXPECT_NEAR(unit->GetAttackPower(DamageType::Undefined), 72, 1e-3f);
    Undo(fifth, {unit});
    // The drop from 72 to 60 is a factor of 1.2, so undoing takes away exactly one factor of 1 +
    // 0.2 and leaves the other effect's share alone. Bonuses of different effects therefore
    // multiply: if they were summed, the drop would be 1.7 to 1.5, a factor of about 1.13.
    EXPECT_NEAR(unit->GetAttackPower(DamageType::Undefined), 60, 1e-3f);
}

TEST_F(StatEffectsTest, MakeTheWholeBattleFaster) {
    // Each type is paired with a pointer to the battle's member it must change, so one loop can
    // check both.
    const struct {
        const char* type;
        float BattleFight::* multiplier;
    } cases[] = {{"IncreaseBerserkingAbilitySpeed", &BattleFight::m_berserkSpeedMultiplier},
                 {"IncreaseBerserkingAttackPower", &BattleFight::m_berserkPowerMultiplier}};
    for (const auto& [type, multiplier] : cases) {
        const Ref<Effect> effect = Make(type, R"("multiplier1": "1.1", "multiplier2": "1.25")", nullptr);
        // Made without a unit, the effect has none to lead it to a battle, so it is given one here
        // before the first use.
        effect->m_battleState = m_battle;
        // The number of stacks picks the value: 1 takes "multiplier1" and 2 takes "multiplier2".
        // For 3 there is none, so the battle returns to 1. Going back to 2 gives 1.25 again, which
        // shows that each use overwrites the last result. The first pair is spelled out because
        // the braced ones after it take their type from it.
        for (const auto& [stacks, expected] : {std::pair(1, 1.1f), {2, 1.25f}, {3, 1.0f}, {2, 1.25f}}) {
            // Must come before Use, which reads the stacks to choose the multiplier.
            effect->SetStacks(stacks);
            Use(effect);
            EXPECT_EQ((*m_battle).*multiplier, expected) << type << stacks;
        }
        Undo(effect);
        EXPECT_EQ((*m_battle).*multiplier, 1);
    }
}

TEST_F(StatEffectsTest, HelpThoseWhoShoot) {
    NewBattle();
    Unit* archer = UnitsOf(AddGroup("ArcherGroup", 1, {-6, 0}, Side::Left))[0];
    AddGroup("SpearmanGroup", 1, {-9, 0}, Side::Right);
    Start();
    // Read before any effect, as the base for all the sums below.
    const float range = archer->m_abilities[0]->m_abilityRange;
    // The counterpart of the row that expects 0 in the first test: an archer does get the bonus,
    // both to its power and to its range.
    Use(Make("EnhanceRangedEffect", R"("damageMultiplier": "0.5", "addedRange": "2")", archer), {archer});
    EXPECT_EQ(archer->m_abilities[0]->m_abilityRange, range + 2);
    EXPECT_EQ(archer->m_attackPowerMultipliers.m_linear, 0.5f);

    auto* artifact = New<Artifacts::ArtifactEffect>();
    artifact->m_primaryValue = 3;
    const Ref<Buff> buff = Buff::Create(UnitDatabase::GetBuff("Stunned"), artifact, archer, 5);
    const Ref<Effect> turtle = Make("TurtleArtifactRangeBuff", "", archer, archer, buff);
    // The bonus of 3 holds at the negative places, on the archer's own half, and is gone at 2 and
    // 3. The neighbouring pairs -2, -1 and 2, 3 show that a repeated use neither adds a second 3
    // nor takes one away twice; the last entry shows that the bonus comes back.
    for (const auto& [x, added] : {std::pair(-2, 3), {-1, 3}, {2, 0}, {3, 0}, {-1, 3}}) {
        ChipmunkProWrapper::ucpBodySetPos(archer->m_cmb->body, {x, 0});
        Use(turtle, {archer});
        // The 2 from EnhanceRangedEffect stays in every sum, so the turtle effect must change only
        // its own part of the range.
        EXPECT_EQ(archer->m_abilities[0]->m_abilityRange, range + 2 + static_cast<float>(added)) << x;
    }
    // The loop ends at -1 with the bonus in force, so there is something to take back here; the
    // other effect's 2 must remain.
    Undo(turtle, {archer});
    EXPECT_EQ(archer->m_abilities[0]->m_abilityRange, range + 2);
    buff->Destroy();
}

}  // namespace
}  // namespace Brindlemark
