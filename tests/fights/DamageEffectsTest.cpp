/*
 * Applies damage and healing effects straight to chosen units and compares the lost points with
 * exact numbers. SetUp gives the enemies round values, Make builds an effect from its type and its
 * values, Use applies it, and TakeLosses reads the wounds and heals them, so the next hit starts
 * from full health. A plain hit by an own unit costs 40 points, and most of the expected numbers
 * are multiples of that. Modifiers and buffs stay on the units until the end of a test, so the
 * order of the steps within a test matters.
 */
#include "EffectsTest.h"
#include "battle/abilities/Ability.h"
#include "battle/abilities/BuffManager.h"
#include "battle/modes/BattleWideCooldownEffect.h"
#include "battle/units/SideDependantUnitValues.h"

namespace Brindlemark {
namespace {

class DamageEffectsTest : public EffectsTest {
  protected:
    void SetUp() override {
        EffectsTest::SetUp();
        for (Unit* enemy : m_enemies) {
            // All three are set to 1000, so a percentage of health can be read off directly:
            // 0.0357 of it is 35.7 points.
            enemy->m_uli.originalMaxHealth = enemy->m_uli.maxHealth = enemy->m_uli.health = 1000;
            enemy->m_uli.attackPower = 30;
        }
    }
    /// What each of them has lost; they are well again then.
    static std::vector<int> TakeLosses(const std::vector<Unit*>& units) {
        std::vector<int> losses;
        for (Unit* unit : units) {
            // The cast drops fractions, so a loss of 67.2 points counts as 67.
            losses.push_back(static_cast<int>(unit->m_uli.maxHealth - unit->m_uli.health));
            unit->m_uli.health = unit->m_uli.maxHealth;
        }
        return losses;
    }
    std::vector<Unit*> Enemies(size_t count) const {
        // There must be at least this many enemies, since the range is not checked.
        return {m_enemies.begin(), m_enemies.begin() + static_cast<ptrdiff_t>(count)};
    }
};

TEST_F(DamageEffectsTest, StrikeAWholeArmyAgainAndAgain) {
    // One update now counts as a whole second, until the end of this test. With the 2 and 1 given
    // below, the blow falls in the first update and in every second one after it.
    const ScopedValue<float> second(Main::m_gameDeltaTime, 1);
    BattleWideCooldownEffect blow{Make("CauseDamage", "", m_enemies[0]), 2, 1};
    // Called only to heal: wounds from before must not be counted with the first blow.
    TakeLosses(m_own);
    for (const int loss : {30, 0, 30, 0}) {
        blow.Update(m_enemies[0], *m_battle->m_currentLevel);
        EXPECT_EQ(TakeLosses(m_own), std::vector<int>(m_own.size(), loss));
    }
}

TEST_F(DamageEffectsTest, HurtByWholePoints) {
    Unit *const attacker = m_own[0], *const victim = m_enemies[0];
    // With 101 points a share of the attacker's health is not a whole number: 0.05 of it is 5.05,
    // and he is expected to lose 5.
    attacker->m_uli.maxHealth = attacker->m_uli.health = 101;
    attacker->m_targetsAndDamageValues[victim->m_unitId] = 1;
    victim->m_immunities.m_burnImmunityRate = 0.3f;
    victim->m_sideDependantValues->m_burnTickDamageMultiplier = 0.05f;
    // The first number is what the victim loses, the second what the attacker loses. Fractions are
    // dropped: 40 x 1.51 = 60.4 gives 60, 40 x 0.32 = 12.8 gives 12. Mirrored damage goes by the
    // victim's own attack power, so 30 x 0.55 = 16.5 gives 16. A bonus for another faction leaves
    // 40, and ignoreUnits cancels the bonus in CauseDamage but not in CauseExtraDamageToFaction.
    const struct {
        const char *type, *values;
        int loss, ownLoss = 0;
    } cases[] = {
        {"CauseDamage", R"("damageType": "melee")", 40},
        {"CauseDamage", R"("bonusDamageFaction": "0", "factionDamageBonus": "1.51")", 60},
        {"CauseDamage", R"("bonusDamageFaction": "1", "factionDamageBonus": "1.5")", 40},
        {"CauseDamage",
         R"("bonusDamageFaction": "0", "factionDamageBonus": "1.5", "ignoreUnits": "SpearmanUnit")", 40},
        {"CauseDamage", R"("bonusDamageMovementType": "1", "movementTypeDamageBonus": "2")", 80},
        {"CauseExtraDamageToFaction",
         R"("bonusDamageFaction": "0", "factionDamageBonus": "1.5", "ignoreUnits": "SpearmanUnit")", 60},
        {"CauseDamageByBuff", R"("buffTag": "Stun", "multiplier": "2.5")", 100},
        {"CauseDamageByBuff", R"("buffTag": "Burn", "multiplier": "2.5")", 40},
        {"CauseDamagePercentage", R"("multiplier": "0.32")", 12},
        {"CausePercentageDamage", R"("multiplier": "0.0357")", 35},
        {"CauseTypelessPercentageDamage", R"("multiplier": "0.0357")", 35},
        {"CausePercentageDamageToApplier", "", 0, 5},
        {"DamageAndHealSelfOnKill", R"("multiplier": "0.5")", 40},
        {"DamageSelf", "", 0, 40},
        {"DamageSelfPercentage", R"("percentage": "0.1")", 100},
        {"DamageSelfPercentage", R"("percentage": "0.1", "resistance": "Burn")", 105},
        {"DealPercentageDamagePerDebuffStack", "", 50},
        {"ChaosShieldSelfDamage", "", 200},
        {"SetApplierHealthToZero", "", 0, 101},
        {"MirrorDamage", R"("multiplier": "0.55")", 16},
        {"MirrorDamage", R"("procChance": "-1")", 0},
        {"MirrorDamagePowerStoneMultiplier", R"("potency": "0.5")", 15},
    };
    auto* artifact = New<Artifacts::ArtifactEffect>();
    // Source of the 200 points in the ChaosShieldSelfDamage case: 0.2 of 1000.
    artifact->m_primaryValue = 0.2f;
    // The victim stays stunned through all cases, which is why the multiplier for the tag Stun
    // gives 40 x 2.5 = 100 and the one for Burn leaves 40.
    victim->AddBuff("Stunned", attacker, 1000, true);
    for (const auto& [type, values, loss, ownLoss] : cases) {
        // Every case gets a buff of its own, destroyed at the end of the round. Its 0.05 with one
        // stack makes the 50 points of DealPercentageDamagePerDebuffStack.
        const Ref<Buff> buff = Buff::Create(UnitDatabase::GetBuff("Stunned"), artifact, victim, 5);
        buff->m_customValueSetPerBuffInstance = 0.05f;
        buff->m_stacks = 1;
        const Ref<Effect> effect = Make(type, values, attacker, victim, buff);
        // Makes sure that the name led to the effect of that name, and not to some other one that
        // happens to do the same damage.
        EXPECT_EQ(effect->TypeName(), type);
        Use(effect, {victim});
        // Taking the losses also restores the attacker, who would otherwise go on with no health
        // after SetApplierHealthToZero.
        EXPECT_EQ(TakeLosses({victim, attacker}), (std::vector{loss, ownLoss})) << type << " " << values;
        buff->Destroy();
    }
    // This damage goes to a count of its own and not to health, so TakeLosses would not see it.
    Use(Make("CauseSanityDamage", "", attacker), {victim});
    EXPECT_EQ(victim->m_uli.sanityDamage, 40);
}

TEST_F(DamageEffectsTest, TakeTheirTypeFromHowTheyAreApplied) {
    Unit *const attacker = m_own[0], *const victim = m_enemies[0];
    // The two reductions differ so that the loss tells the type: 20 is melee, 30 is ranged, and 40
    // is neither.
    victim->m_reduceMeleeDamageMultipliers.AddItem(0.5f, 1);
    victim->m_reduceRangedDamageMultipliers.AddItem(0.25f, 1);
    const Ref<Buff> buff = Buff::Create(UnitDatabase::GetBuff("Burning"), attacker, victim, 5);
    const struct {
        const char* values;
        Buff* buff;
        int loss;
    } cases[] = {{"", nullptr, 20},
                 {"", buff, 40},
                 {R"("damageType": "ranged")", buff, 30},
                 {R"("damageType": "Melee")", nullptr, 20},
                 {R"("damageType": "buff")", nullptr, 40}};
    for (const auto& [values, appliedBy, loss] : cases) {
        Use(Make("CauseDamage", values, attacker, nullptr, appliedBy), {victim});
        EXPECT_EQ(TakeLosses({victim}), std::vector{loss}) << values;
    }
    buff->Destroy();
}

TEST_F(DamageEffectsTest, BurnWithoutAnybodyWhoLitTheFire) {
    Unit* const victim = m_enemies[0];
    victim->m_uli.attackPower = 30;
    // There is no attacker, so the victim's own attack power is the base: 30 x 0.15 = 4.5, of
    // which 4 points are lost.
    Use(Make("CauseDamagePercentage", R"("multiplier": "0.15")", nullptr, victim), {victim});
    EXPECT_EQ(TakeLosses({victim}), std::vector{4});
}

TEST_F(DamageEffectsTest, GrowWithEachHitOnTheSameTarget) {
    Unit* const attacker = m_own[0];
    // The effect itself remembers its last target, so one object has to serve for all the hits.
    const Ref<Effect> effect = Make(
        "CauseDamage",
        R"("repeatDamageMultiplier": "0.25", "maxRepeatDamageMultiplier": "0.75", "causeIncrementDamage": "true")",
        attacker);
    std::vector<int> losses;
    // Each repeated hit adds 0.25 of 40 until the bonus reaches 0.75: 40, 50, 60, 70, 70. Another
    // target starts at 40 again, and so does the first one when the effect comes back to it.
    for (const size_t target : {0, 0, 0, 0, 0, 1, 1, 0}) {
        Use(effect, {m_enemies[target]});
        losses.push_back(TakeLosses({m_enemies[target]})[0]);
    }
    EXPECT_EQ(losses, (std::vector{40, 50, 60, 70, 70, 40, 50, 40}));
}

TEST_F(DamageEffectsTest, DependOnThePlaceInAChainAndOnTheWay) {
    const std::vector<Unit*> five = Enemies(5);
    // Each place in the chain takes off another 0.2: the factors are 1, 0.8, 0.6 and 0.4, and the
    // fifth would be 0.2 but is held at 0.4.
    Use(Make("CauseChainDamage", R"("multiplier": "-0.2", "minMultiplier": "0.4")", m_own[0]), five);
    EXPECT_EQ(TakeLosses(five), (std::vector{40, 32, 24, 16, 16}));

    const Ref<Effect> effect = Make("CauseDamageDistance", R"("range": "10", "lowCap": "0.3")", m_own[0]);
    TargetList targets;
    // The ways start at x = 1, so the length between the two points counts and not the distance
    // from the origin. Of a range of 10, a way of 2 leaves 0.8, thus 32 points; 9 and 15 would
    // leave 0.1 and less, and both are raised to 0.3, thus 12.
    for (const float way : {2.0f, 9.0f, 15.0f})
        targets.emplace_back(m_enemies[targets.size()], Vector3(1, 0, 0), Vector3(1 + way, 0, 0));
    effect->Apply(Vector3(0), Vector3(0), targets);
    EXPECT_EQ(TakeLosses(Enemies(3)), (std::vector{32, 12, 12}));
}

TEST_F(DamageEffectsTest, RollOnceForAllTargetsAndCountThem) {
    const std::vector<Unit*> four = Enemies(4);
    m_own[0]->m_critChance = 0.5f;
    const Ref<Effect> effect = Make("CauseDamage", "", m_own[0]);
    // The set keeps each different outcome once. Mixed losses within one use would show up as a
    // further entry, and 40 uses at even odds make it all but certain that both pure outcomes
    // occur.
    std::set<std::vector<int>> losses;
    for (int i = 0; i < 40; ++i) {
        Use(effect, four);
        losses.insert(TakeLosses(four));
    }
    EXPECT_EQ(losses, (std::set{std::vector(4, 40), std::vector(4, 80)}));

    // Critical hits are switched off so that the sum below has one result. Four targets at 0.1
    // each give the factor 1.4, and 40 x 1.4 x 1.2 = 67.2 is counted as 67.
    m_own[0]->m_critChance = 0;
    m_own[0]->m_sideDependantValues->m_aoeDamageBonusPerTargetOnAttack = 0.1f;
    m_own[0]->m_sideDependantValues->m_aoeFlatDamageBonus = 0.2f;
    // The effect needs to come from an ability marked as one that hits an area for these two
    // bonuses to be expected.
    effect->m_applyingAbility = m_own[0]->m_abilities[0];
    m_own[0]->m_abilities[0]->m_aoeAbility = true;
    Use(effect, four);
    EXPECT_EQ(TakeLosses(four), std::vector(4, 67)) << "40 x 1.4 x 1.2";
}

TEST_F(DamageEffectsTest, AreChangedByWhatTheAttackerHas) {
    Unit *const attacker = m_own[0], *const victim = m_enemies[0];
    const Ref<Effect> melee = Make("CauseDamage", R"("damageType": "melee")", attacker),
                      buff = Make("CauseDamage", R"("damageType": "buff")", attacker);
    const auto hit = [&](Effect* effect) {
        Use(effect, {victim});
        return TakeLosses({victim})[0];
    };
    const struct {
        const char *type, *values;
        int melee, other, meleeAgain;
    } cases[] = {
        {"AddCritChanceDamageModifierToUnit", R"("potency": "1.1")", 80, 40, 80},
        {"AddVariableCritChanceDamageModifierToUnit", R"("potency": "1.1", "critMultiplier": "3")", 120, 40,
         40},
        {"IncreaseDamageIfTargetCloserThanSomeRange", R"("potency": "0.5", "rangeThreshold": "100")", 60, 40,
         60},
        {"IncreaseDamageIfTargetCloserThanSomeRange", R"("potency": "0.5")", 40, 40, 40},
        {"DistributeDamageAmongEnemies", "", 20, 20, 20},
    };
    // The share of this one victim for DistributeDamageAmongEnemies: 40 x 0.5 = 20. The cases
    // before it are not touched by it.
    attacker->m_targetsAndDamageValues[victim->m_unitId] = 0.5f;
    for (const auto& [type, values, first, other, again] : cases) {
        // Modifiers are added to a list on the attacker, so the one from the case before would
        // still change the hits of this one.
        attacker->m_callbacks.m_modifyDealthDamageCallbacks.clear();
        Use(Make(type, values, attacker));
        // Braces evaluate from left to right, so the hits surely fall in this order. It matters
        // for the variable critical chance, whose tripled damage is used up by the first melee
        // hit: 120, 40, 40. A chance of 1.1 is above 1 and leaves nothing to luck.
        EXPECT_EQ((std::vector{hit(melee), hit(buff), hit(melee)}), (std::vector{first, other, again}))
            << type;
    }
}

TEST_F(DamageEffectsTest, ReachThoseAround) {
    Unit* const first = m_enemies[0];
    const std::vector<Unit*> others(m_enemies.begin() + 1, m_enemies.end());
    // Gives one neighbour a faction that the effect names, so he alone loses 40 x 2 = 80.
    m_enemies[1]->unitFactionBitmap = 8;
    Use(Make("DamageInAreaOfEffect",
             R"("aoeRange": "50", "bonusDamageFactions": "Chaos,Nature", "factionDamageBonus": "2")",
             m_own[0]),
        {first});
    std::vector<int> expected(others.size(), 40);
    expected[0] = 80;
    EXPECT_EQ(TakeLosses(others), expected);
    // The target in the middle is spared; the effect hurts those around it.
    EXPECT_EQ(TakeLosses({first}), std::vector{0});

    Use(Make("DamageShareInAreaOfEffect",
             R"("aoeRange": "50", "targetMask": "EnemyAllGround", "multiplier": "0.3")", m_own[0]),
        {first});
    // Of 100 points the target keeps 0.3, thus 30, and the other 70 are divided evenly among its
    // neighbours, with fractions dropped.
    first->Damage(100, m_own[0], DamageType::Melee);
    EXPECT_EQ(TakeLosses({first}), std::vector{30});
    EXPECT_EQ(TakeLosses(others), std::vector(others.size(), static_cast<int>(70 / others.size())));
    first->Damage(100, m_own[0], DamageType::Melee);
    EXPECT_EQ(TakeLosses({first}), std::vector{100}) << "one hit alone";
}

TEST_F(DamageEffectsTest, UseAnAbilityWhenTheUnitIsHit) {
    // The ability has no trigger of its own, so it is used only when the effect below asks for it.
    // Its sting is worth the victim's attack power, 30 points.
    Define(R"("effects": [{"effectID": "sting", "effectType": "MirrorDamagePowerStoneMultiplier",
                           "values": {"potency": "1"}}],
              "abilities": [{"name": "Sting", "triggers": "noTrigger", "effectIds": ["sting"]}])");
    Unit* const unit = m_own[0];
    const Ref<Ability> sting = New<Ability>(unit, UnitDatabase::GetAbilityData("Sting"));
    unit->m_abilities.push_back(sting);
    const Ref<Effect> zap =
        Make("AddOnDamageAdditionalDamageZap", R"("activatedAbilityName": "Sting")", unit, m_enemies[0]);
    Tick(30);
    Use(zap);
    // Damage from a condition does not set off the sting, so just the one point is lost.
    m_enemies[0]->Damage(1, unit, DamageType::Condition);
    EXPECT_EQ(TakeLosses({m_enemies[0]}), std::vector{1});
    // Both blows cost a point each, but the sting comes with only one of them.
    for (int i = 0; i < 2; ++i)
        m_enemies[0]->Damage(1, unit, DamageType::Melee);
    EXPECT_EQ(TakeLosses({m_enemies[0]}), std::vector{2 + 30}) << "once in a while";
    Undo(zap);
    // Waits as long as before the first sting, so its absence is owed to Undo and not to a use
    // shortly before.
    Tick(30);
    m_enemies[0]->Damage(1, unit, DamageType::Melee);
    EXPECT_EQ(TakeLosses({m_enemies[0]}), std::vector{1});
}

TEST_F(DamageEffectsTest, HealAlongAChain) {
    m_own[0]->m_uli.attackPower = 100;
    std::vector<float> healed;  // a chain may come back to a unit
    // The heals are recorded in the order in which they arrive, so the list shows the path of the
    // chain as well as the amounts.
    for (Unit* unit : m_own)
        unit->m_callbacks.AddHealCallback({unit, [&healed](float amount) { healed.push_back(amount); }});
    const auto heal = [this] {
        Use(Make(
                "VoidBoundHeal",
                R"("maxChainValue": "3", "aoeRange": "4", "multiplier": "1.119", "selfHealPercentage": "0.25")",
                m_own[0]),
            {m_own[0]});
    };
    heal();
    // The first heal is 100 x 1.119 = 111.9, and each further one is 0.9 of the last before
    // rounding: 100.71, then 90.6. Fractions are dropped in the end.
    EXPECT_EQ(healed, (std::vector<float>{111, 100, 90}));

    Put(m_enemies[0], Place(m_own[0]) + Vector2(1, 0));
    Tick();
    // Set after the tick, in which the units may already have fought, so that nothing but the
    // chain is counted below.
    m_enemies[0]->m_uli.health = m_enemies[0]->m_uli.maxHealth = 1000;
    healed.clear();
    heal();
    // Two strikes of 100 make the 200 points, and each gives 0.25 of its damage back to the first
    // unit, which explains the two entries of 25 below.
    EXPECT_EQ(TakeLosses({m_enemies[0]}), std::vector{200}) << "each ally who is healed has struck before";
    EXPECT_EQ(healed, (std::vector<float>{111, 25, 100, 25, 90})) << "the first one feeds on that";
}

TEST_F(DamageEffectsTest, KillAndProfit) {
    Unit *const attacker = m_own[0], *const weak = m_enemies[0];
    weak->m_uli.health = 10;
    Use(Make("DamageAndHealSelfOnKill", R"("multiplier": "0.125")", attacker), {weak, m_enemies[1]});
    EXPECT_TRUE(weak->m_dead);
    EXPECT_EQ(attacker->m_uli.health, 62);
    const Ref<Effect> end = Make("KillApplierIfHealthBelowMaxinum", "", m_own[1]);
    // At exactly 100 the unit lives and at 99 it dies, so the bound itself does not count as
    // below.
    m_own[1]->m_uli.health = 100;
    Use(end);
    EXPECT_FALSE(m_own[1]->m_dead);
    m_own[1]->m_uli.health = 99;
    Use(end);
    EXPECT_TRUE(m_own[1]->m_dead);
}

TEST_F(DamageEffectsTest, PassOnToTheBoss) {
    NewBattle();
    // The figure has to be defined before its group can be added, so this test starts a battle of
    // its own.
    DefineFigure("Boss", R"("unitTags": ["boss"], "baseHealth": 20000)");
    Unit* guard = UnitsOf(AddGroup("SpearmanGroup", 1, {-6, 0}, Side::Right))[0];
    Unit* boss = UnitsOf(AddGroup("BossGroup", 1, {-9, 0}, Side::Right))[0];
    Unit* attacker = UnitsOf(AddGroup("SpearmanGroup", 1, {-6, 0}, Side::Left))[0];
    Start();
    // Everything below relies on the tag having made this unit the boss, so the test stops here if
    // it has not.
    ASSERT_TRUE(boss->m_data->boss);
    const float before = boss->m_uli.health;
    Use(Make("TransferDamageTakenToBoss", "", guard));
    EXPECT_EQ(guard->m_uli.maxHealth, boss->m_uli.maxHealth);
    // The guard is wounded first, so that the expectation below shows him brought back to full
    // health and not merely spared. The boss pays the 300 points in his place.
    guard->m_uli.health = 500;
    guard->Damage(300, attacker, DamageType::Melee);
    EXPECT_EQ(guard->m_uli.health, guard->m_uli.maxHealth);
    EXPECT_EQ(boss->m_uli.health, before - 300);
}

}  // namespace
}  // namespace Brindlemark
