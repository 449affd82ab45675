/*
 * Goes through the artifact effects one type at a time and checks what each one changes: numbers
 * of a side, numbers of a unit, health, buffs or death. Most tests are tables, with a type, its
 * JSON members and the expected result in a row, so a new effect usually needs only a new row.
 * Take makes the effect with a first and a second value, and then it is used on units or on the
 * whole battle. Table tests spread their rows over different units, since effects stay on a unit
 * and would mix with the next row.
 */
#include "ArtifactsTest.h"

namespace Brindlemark {
namespace {

TEST_F(ArtifactsTest, ChangeNumbersOfASide) {
    // With 0.2 and 0.3 as the two values, the expected number tells which one a field takes and
    // how: 0.2 as it is, 1.2 as a factor, -0.2 as a loss, and 0.7 as what is left after 0.3. Types
    // that change two fields have a row for each.
    const struct {
        const char* type;
        float SideValues::* value;
        // Whether the number belongs to the side that has the artifact or to its opponent. Effects
        // that worsen a burn, for example, are kept with those who suffer it.
        bool isOwn;
        float expected;
    } cases[] = {
        {"AntiConditionArtifactMainEffect", &SideValues::m_conditionAvoidanceChance, true, 0.3f},
        {"AntiConditionArtifactReflectEffect", &SideValues::m_conditionAvoidedReflectionChance, true, 0.2f},
        {"CCResistanceArtifactMainEffect", &SideValues::m_stunAndForceAvoidanceChance, true, 0.2f},
        {"CCResistanceArtifactMainEffect", &SideValues::m_movementAndAbilitySpeedSlowdownMultiplier, true,
         0.7f},
        {"AoEArtifactDamagePerTargetEffect", &SideValues::m_aoeDamageBonusPerTargetOnAttack, true, 0.2f},
        {"AoEArtifactMainEffect", &SideValues::m_aoeFlatDamageBonus, true, 0.3f},
        {"AoEArtifactMainEffect", &SideValues::m_aoeRangeMultiplier, true, 1.2f},
        {"BurnMasteryArtifactMainEffect", &SideValues::m_burnTickDamageMultiplier, false, 0.2f},
        {"BurnMasteryArtifactMainEffect", &SideValues::m_burnTickLengthMultiplier, false, 0.3f},
        {"BurnMasteryArtifactMaxImmunityEffect", &SideValues::m_burnResistanceMaxValue, false, 0.2f},
        {"BurnMasterySpreadEffect", &SideValues::m_burnSpreadChance, false, 0.2f},
        {"ChaosFactionAlternativeSkeletonSpawnSecondaryEffect",
         &SideValues::m_alternativeSkeletonGroupSummonChance, true, 0.2f},
        {"ConstructArtifactMirrorEffect", &SideValues::m_reconstructArtifactMirrorCopyChance, true, 0.2f},
        {"ControlWinConditionArtifactTendrilBuffEffect", &SideValues::m_controlWinConditionArtifactMCBuff,
         false, 0.2f},
        {"EtherealArtifactDamageAvoidanceEffect", &SideValues::m_damageAvoidanceChancePerEtherealStack, true,
         0.2f},
        {"WardOfTheRighteousAttackPowerDebuff", &SideValues::m_wardOfTheRighteousAttackPowerModifier, true,
         -0.2f},
        {"FreezeMasteryArtifactMainEffect", &SideValues::m_freezeConditionTickLenghtMultiplier, false, 0.2f},
        {"FreezeMasteryArtifactMainEffect", &SideValues::m_freezeConditionDamageBonusMultiplier, false, 0.3f},
        {"FreezeMasteryArtifactMaxImmunityEffect", &SideValues::m_freezeResistanceMaxValue, false, 0.2f},
        {"MindControlMasteryArtifact", &SideValues::m_sanityDamageMultiplier, false, 0.2f},
        {"MindControlMasteryArtifact", &SideValues::m_mindControlLenghtMultiplier, false, 0.3f},
        {"MindControlMasteryUnitSpeedEffect", &SideValues::m_mindControlSpeedBoost, false, 0.2f},
        {"MindControlMaxResistanceEffect", &SideValues::m_mindControlResistanceMaxValue, false, 0.2f},
        {"MindControlResistanceAttackPowerDebuff", &SideValues::m_mindControlledAttackPowerModifier, true,
         -0.2f},
        {"PlagueMasteryMainEffect", &SideValues::m_plagueEffectivenessMultiplier, false, 0.2f},
        {"PlagueMasteryMainEffect", &SideValues::m_plagueTickRateMultiplier, false, 0.3f},
        {"PlagueMasteryMaxImmunityEffect", &SideValues::m_plagueResistanceMaxValue, false, 0.2f},
        {"PlagueSpreadRangeEffect", &SideValues::m_plagueSpreadRangeMultiplier, false, 0.2f},
        {"PlagueReversalEffect", &SideValues::m_plagueSpeedEffectReversalTime, true, 0.2f},
        {"PlagueRemovalEffect", &SideValues::m_plagueLenghtOnUnits, true, 0.2f},
        {"PlagueStopSpreadEffect", &SideValues::m_plagueSpreadBeginningOffSet, true, 0.2f},
        {"ChaosWhisperEffect", &SideValues::m_aoeRangeMultiplier, true, 1.2f},
        {"SolarPulseEffect", &SideValues::m_solarPulseSummonedDamageMultiplier, true, 1.2f},
    };
    for (const bool enemy : {false, true}) {
        for (const auto& [type, value, isOwn, expected] : cases) {
            SCOPED_TRACE(type);
            // Fresh values in each round, so that nothing adds up from one row to the next.
            auto* left = New<SideValues>();
            auto* right = New<SideValues>();
            m_battle->m_playerSideValues = left;
            m_battle->m_opponentSideValues = right;
            ArtifactEffect* effect = Take(type, "", 0.2f, 0.3f, enemy);
            // A call with neither unit nor battle has to be harmless, and the number expected
            // below is that of the one real use after it.
            effect->TakeEffectOnUnits(nullptr, nullptr);
            UseOnBattle(effect);
            // The artifact's side is right if enemy is set, and isOwn says whether the change
            // stays there. For enemy false and isOwn false, the comparison is true and picks
            // right, the opponent of the left side.
            EXPECT_FLOAT_EQ((enemy == isOwn ? right : left)->*value, expected);
            // The other side has to be as it was made, which catches an effect that changes both.
            EXPECT_EQ((enemy == isOwn ? left : right)->*value, SideValues().*value);
            left->Destroy();
            right->Destroy();
        }
    }
}

TEST_F(ArtifactsTest, ChangeUnits) {
    // Each measure turns what a row looks at into one float, so that multipliers, immunities,
    // health and tags can share a table.
    const Measure power = [](const Unit& u) { return u.m_attackPowerMultipliers.m_linear; };
    const Measure haste = [](const Unit& u) { return u.m_abilitySpeedMultipliers.m_linear; };
    const Measure speed = [](const Unit& u) { return u.m_movementSpeedModifiers.m_linear; };
    const Measure health = [](const Unit& u) { return u.m_maxHealthMultipliers.m_linear; };
    const Measure melee = [](const Unit& u) { return u.m_reduceMeleeDamageMultipliers.m_linear; };
    const Measure ranged = [](const Unit& u) { return u.m_reduceRangedDamageMultipliers.m_linear; };
    const Measure burn = [](const Unit& u) { return u.m_immunities.m_burnImmunityRate; };
    const Measure freeze = [](const Unit& u) { return u.m_immunities.m_freezeImmunityRate; };
    const Measure plague = [](const Unit& u) { return u.m_immunities.m_plagueImmunityRate; };
    const Measure control = [](const Unit& u) { return u.m_immunities.m_mindControlImmunityRate; };
    const Measure force = [](const Unit& u) { return u.m_immunities.m_forceImmunityRate; };
    // A tag is either there or not, so it is counted as 1 or 0 and does not grow with a second
    // use.
    const Measure stuns = [](const Unit& u) {
        return u.m_buffManager->HasIgnoreTag(BuffTag::STUN_TAG_ID) ? 1.0f : 0;
    };
    const char* const fighters = R"("appliesTo": "damageMelee")";
    const struct {
        const char *type, *values;
        // How to read the changes: 0.2 means that the second use replaced the first, 0.4 that both
        // were added, and 2 is a full immunity given twice. The -40 is two losses of 20, each 0.2
        // of a maximum of 100. A 0 means that the effect passes this unit by, for its faction, its
        // role or its way of fighting.
        Measure measure;
        float change;  // used twice: what has an id counts once
    } cases[] = {
        {"AddUnitMaxHealthAllFactions", "", health, 0.2f},
        {"IncreaseUnitMaxHealth", "", health, 0.2f},
        {"IncreaseUnitMaxHealth", R"("faction": "3")", health, 0},
        {"RingOfUnityMaxHealthBoost", "", health, 0.2f},
        {"DelayWinConditionArtifactHealthEffect", "", health, 0.2f},
        {"EnhanceMeleeEffect", "", power, 0.3f},
        {"EnhanceRangedEffect", "", power, 0},
        {"AttackBuffOnFirstStrikeEffect", "", power, 0.2f},
        {"AddMeleeDamageResistance", "", melee, 0.2f},
        {"ConsumableAddMeleeResistanceMultiplier", "", melee, 0.2f},
        {"AddRangedDamageResistance", "", ranged, 0.2f},
        {"ConsumableAddRangeResistanceMultiplier", "", ranged, 0.2f},
        {"RingOfUnityReduceOwnFactionDamage", "",
         [](const Unit& u) { return u.m_ownFactionReduceDamageMultiplier.m_linear; }, 0.2f},
        {"RingOfUnityImmunity", "", [](const Unit& u) { return u.m_reduceAllTypeDamageMultipliers.m_linear; },
         1},
        {"ConsumableAddStunAndForceImmunity", "", force, 2},
        {"ConsumableAddStunAndForceImmunity", "", stuns, 1},
        {"ConsumableAddBuffIgnoreTags", R"("tags": "Frozen,Stun")", stuns, 1},
        {"WardOfTheRighteousMainEffect", R"("buffIgnoreTag": "Stun")", stuns, 1},
        {"WardOfTheRighteousMainEffect", R"("buffIgnoreTag": "Stun", "faction": "1")", stuns, 0},
        {"AddForceStunConditionImmunity", "", force, 0.2f},
        {"AddForceStunConditionImmunity", "", plague, 0.4f},
        {"BurnResistanceArtifactMainEffect", "", burn, 0.2f},
        {"FreezeResistanceArtifactEffect", "", freeze, 0.4f},
        {"MindControlResistanceArtifactMainEffect", "", control, 0.4f},
        {"PlagueResistanceArtifactMainEffect", "", plague, 0.4f},
        {"CauseTypelessPercentageDamage", "", [](const Unit& u) { return u.m_uli.health; }, -40},
        {"DamageUnitPercentageArtifactPrim", "", [](const Unit& u) { return u.m_uli.health; }, -40},

        // Talents are for those of a role, and for tanks unless they say so.
        {"PhantomPulseEffect", fighters, haste, 0.2f},
        {"VoidWillEffect", fighters, haste, 0.2f},
        {"VoidWillEffect", "", haste, 0},
        {"VoidWillEffect", R"("appliesTo": "none")", haste, 0},
        {"WildRushEffect", fighters, speed, 0.2f},
        {"VoidChargeEffect", "", health, 0.2f},
        {"PhantomStrikeEffect", R"("appliesTo": "none", "hpBoost": "0.5")", health, 0.5f},
        {"IronStrikeEffect", fighters, [](const Unit& u) { return u.m_outgoingBuffDurationMultiplier; },
         0.2f},
        {"StormChargeEffect", fighters, [](const Unit& u) { return u.m_stormChargeDamagePower; }, 1.2f},
        {"SolarSurgeEffect", R"("appliesTo": "none")",
         [](const Unit& u) { return u.m_plaguehealthRegenerateBoost; }, 0.2f},
        {"PhantomEchoEffect", "", [](const Unit& u) { return u.m_plagueSpeedBoost; }, 0.2f},
        {"AddFreezeImmunityRate", fighters, freeze, 2},
        {"StormSurgeEffect", fighters, freeze, 0.4f},
        {"StormWhisperEffect", fighters, plague, 2},
        {"SolarWhisperEffect", fighters, burn, 0.4f},
        {"WildWhisperEffect", fighters, [](const Unit& u) { return u.m_immunities.m_charmImmunityRate; },
         0.4f},
        {"WildWhisperEffect", fighters, force, 0.2f},
        {"VoidStrikeEffect", R"("appliesTo": "none", "shieldPercentge": "0.3")", control, 0.6f},
    };
    size_t next = 0;
    for (const auto& [type, values, measure, change] : cases) {
        SCOPED_TRACE(std::string(type) + " " + values);
        // The rows outnumber the units, so units come round again. That is why the measures are
        // compared with the value before and not with 0.
        Unit* unit = m_own[next++ % m_own.size()];
        // Health gets a clean start because it is what percentages are taken of: without it, a
        // bonus from an earlier row would change the 100 and with it the expected damage.
        unit->m_maxHealthMultipliers = FloatArrayWithIDs(3);
        unit->m_uli.originalMaxHealth = unit->m_uli.maxHealth = unit->m_uli.health = 100;
        const float before = measure(*unit);
        ArtifactEffect* effect = Take(type, values);
        // The same unit twice in one list is how the double use comes about.
        Use(effect, {unit, unit});
        EXPECT_NEAR(measure(*unit) - before, change, 1e-5f);
        // A tag left over from this row would already be there for a later one on the same unit,
        // and its change would be 0 in place of 1.
        unit->RemoveBuffIgnoreTag(BuffTag::STUN_TAG_ID, effect->m_effectID);
    }
    m_own[0]->m_a = m_enemies[0];
    Use(Take("DamageUnitPercentageArtifactPrim"), {m_own[0]});
    EXPECT_FALSE(m_own[0]->m_a) << "nobody is hitting it";
}

TEST_F(ArtifactsTest, ActWhenConditionsComeOrGo) {
    // The effects that listen for the end of a condition are not called by the removal itself. A
    // buff has to name one of these three among its onRemoveEffectIds; Pox names none, as its row
    // expects nothing at the end.
    Define(R"(
        "effects": [
            {"effectID": "burnt", "effectType": "ActivateBurnRemoveEffects"},
            {"effectID": "thawed", "effectType": "ActivateFreezeRemoveEffects"},
            {"effectID": "free", "effectType": "ActivateMCRemoveEffects"}],
        "buffs": [
            {"name": "Fire", "duration": 9, "maxStacks": 1, "tags": "Burn", "onRemoveEffectIds": ["burnt"]},
            {"name": "Ice", "duration": 9, "maxStacks": 1, "tags": "Frozen", "onRemoveEffectIds": ["thawed"]},
            {"name": "Spell", "duration": 9, "maxStacks": 1, "tags": "MindControlled", "onRemoveEffectIds": ["free"]},
            {"name": "Pox", "duration": 9, "maxStacks": 1, "tags": "Plague"}])");
    const struct {
        const char *type, *buff;
        // Health is given as a change from 50. The first one is due as soon as the buff is there,
        // and healthAtEnd comes on top of it when the buff goes; so the mind control row reads 50,
        // then 70.
        float healthAtStart;
        bool marksAtEnd;
        float healthAtEnd = 0;
    } cases[] = {
        {"BurnMasteryInstantDamageEffect", "Fire", -20, false},
        {"BurnResistanceHealEffect", "Fire", 20, false},
        {"AddBurnResistanceTomeOnBurnRemoveBuff", "Fire", 0, true},
        {"FreezeResistanceHealEffect", "Ice", 20, false},
        {"AddFreezeResistanceSpeedBuffEffect", "Ice", 0, true},
        {"MindControlResistanceHealEffect", "Spell", 0, false, 20},
        {"MindControlResistanceOnMCRemoveBuff", "Spell", 0, true},
        {"PlagueHealEffect", "Pox", 20, false},
    };
    size_t next = 0;
    for (const auto& [type, buff, healthAtStart, marksAtEnd, healthAtEnd] : cases) {
        SCOPED_TRACE(type);
        Unit* unit = m_own[next++];
        // The effect has to be on the unit before the condition comes, since it reacts to the
        // coming or going.
        Use(Take(type, R"("buffName": "Marked")"), {unit});
        unit->AddBuff(buff, m_enemies[0]);
        EXPECT_EQ(unit->m_uli.health, 50 + healthAtStart);
        // Also holds for the rows that mark: their buff is a reward for getting rid of the
        // condition, not for having it.
        EXPECT_FALSE(IsMarked(unit));
        unit->RemoveBuff(buff);
        EXPECT_EQ(unit->m_uli.health, 50 + healthAtStart + healthAtEnd);
        EXPECT_EQ(IsMarked(unit), marksAtEnd);
    }
    // Chances of 1 and 0 take the luck out of it. The first unit has to die and the second to
    // live.
    for (const auto& [chance, dies] : {std::pair(1.0f, true), {0.0f, false}}) {
        Unit* unit = m_own[dies ? 0 : 1];
        Use(Take("FreezeMasteryFreezeReapplyDeath", "", chance), {unit});
        unit->AddBuff("Ice", m_enemies[0]);
        EXPECT_FALSE(unit->m_dead);
        // The buff has one stack at most, so this adds it again to a unit that is already frozen.
        // Only that second time may kill, whatever the chance.
        unit->AddBuff("Ice", m_enemies[0]);
        EXPECT_EQ(unit->m_dead, dies);
    }
}

TEST_F(ArtifactsTest, AvoidConditionsAndForces) {
    // The effect gives these two buffs by name: the first protects from the condition just
    // avoided, and the second keeps the next avoidance waiting. Both have to be defined for it to
    // find them.
    Define(R"("buffs": [
        {"name": "FreezeImmunityAntiConditionArtifact", "duration": 5, "maxStacks": 1},
        {"name": "AntiConditionArtifactCooldown", "duration": 5, "maxStacks": 1}])");
    // The chance of avoiding is the second value here, so 1 makes it certain.
    UseOnBattle(Take("AntiConditionArtifactMainEffect", "", 0, 1));
    UseOnBattle(Take("AntiConditionArtifactHealEffect"));
    UseOnBattle(Take("AntiConditionArtifactBuffEffect", R"("buffName": "Marked")"));
    Unit* const unit = m_own[0];
    unit->AddBuff("FrozenSolid", m_enemies[0]);
    // The condition is refused, and the three effects answer together: immunity, the mark, and 20
    // health on top of 50.
    EXPECT_FALSE(unit->m_buffManager->HasBuff("FrozenSolid"));
    EXPECT_TRUE(unit->m_buffManager->HasBuff("FreezeImmunityAntiConditionArtifact"));
    EXPECT_TRUE(IsMarked(unit));
    EXPECT_EQ(unit->m_uli.health, 70);
    unit->AddBuff("FrozenSolid", m_enemies[0]);
    EXPECT_TRUE(unit->m_buffManager->HasBuff("FrozenSolid")) << "not again so soon";

    // Here it is the first value that holds the chance, and 1 again leaves nothing to luck. A
    // second value of 0 means no change to slowdowns.
    UseOnBattle(Take("CCResistanceArtifactMainEffect", "", 1, 0));
    UseOnBattle(Take("CCResistanceArtifactAddBuffBeforeForceApply", R"("buffName": "Marked")"));
    const auto speed = [this] { return ChipmunkProWrapper::ucpBodyGetVel(m_own[1]->m_cmb->body); };
    const Vector2 before = speed();
    // The base's Use is named because this fixture has one of its own for artifact effects, which
    // hides it. The knockback is an ordinary effect of the enemy.
    EffectsTest::Use(Make("Knockback", R"("force": "500")", m_enemies[0]), {m_own[1]});
    EXPECT_TRUE(IsMarked(m_own[1]));
    // The force is dropped as a whole: even a small push would make the velocity differ from the
    // one taken before.
    EXPECT_EQ(speed(), before);
}

TEST_F(ArtifactsTest, GiveBuffsToSome) {
    const char* const marks = R"("buffName": "Marked")";
    const struct {
        const char* type;
        // Further members start with a comma, for they are appended to the buff's name. Without a
        // faction the effect is for anyone, and with faction 1 it passes these units by.
        std::string values;
        bool reaches;
    } cases[] = {{"AddBuffToUnit", "", true},
                 {"AddBuffToFaction", "", true},
                 {"AddBuffToFaction", R"(, "faction": "1")", false},
                 {"EtherealFactionArtifactMainEffect", "", true},
                 {"DashBoostMeleeMovementSpeedEffect", "", true},
                 {"LuckyWinConditionArtifactFriendlyBuffEffect", "", true},
                 {"DelayWinConditionArtifactAddBuffToEnemiess", "", true}};
    size_t next = 0;
    for (const auto& [type, values, reaches] : cases) {
        Unit* unit = m_own[next++];
        Use(Take(type, marks + values), {unit});
        EXPECT_EQ(IsMarked(unit), reaches) << type << values;
    }
    auto* archers = UnitsOf(AddGroup("ArcherGroup", 1, {-9, 0}, Side::Left))[0];
    // The same type reached a unit in the loop above. Archers do not fight in melee, so they stay
    // without the mark.
    Use(Take("DashBoostMeleeMovementSpeedEffect", marks), {archers});
    EXPECT_FALSE(IsMarked(archers));
}

TEST_F(ArtifactsTest, ActWithEachHitOrKill) {
    // A target gets 1000 health before each hit, so the hit does not kill it and the effects that
    // follow from a hit can be seen.
    const auto hit = [](Unit* unit, Unit* target) {
        target->m_uli.maxHealth = target->m_uli.health = 1000;
        EffectsTest::Use(
            Make("CauseDamage", R"("damageType": "melee")", unit, nullptr, nullptr, unit->m_abilities[0]),
            {target});
    };
    const struct {
        const char* type;
        float chance;
        // Two targets are hit once each. A count of 2 means that each hit marks, 1 that only the
        // first does, and 0 that the chance of -1 never comes true.
        int marks;  // with two hits
    } cases[] = {{"AddNewEffectToAbility", 0, 2},
                 {"SlowDebuffOnHitEffect", 0, 1},
                 {"EnhanceMeleeEffect", 99, 2},
                 {"EnhanceMeleeEffect", -1, 0}};
    size_t next = 0;
    for (const auto& [type, chance, marks] : cases) {
        // Each row has its own pair of enemies and its own attacker, 0 and 1 for the first, 2 and
        // 3 for the next, so marks are not counted twice.
        const std::vector<Unit*> targets = {m_enemies[2 * next], m_enemies[2 * next + 1]};
        Unit* unit = m_own[next++];
        Use(Take(type, R"("buffName": "Marked")", chance), {unit});
        for (Unit* target : targets)
            hit(unit, target);
        EXPECT_EQ(Marked(targets), marks) << type;
    }
    Unit *const hunter = m_own[5], *const prey = m_enemies[0];
    // The hunter is not of nature yet, so this use must not take hold. The same effect is used
    // again below, after its faction has been changed.
    Use(Take("AddExecuteEffectToNatureUnits", "", 0.5f), {hunter});
    Use(Take("BloodLustAddBuffToSelfOnEnemiesKilled", R"("buffName": "Marked")"), {hunter});
    hit(hunter, prey);
    hunter->unitFactionBitmap = 1 << static_cast<int>(UnitTypes::NATURE);
    Use(Take("AddExecuteEffectToNatureUnits", "", 0.5f), {hunter});
    hit(hunter, prey);
    EXPECT_FALSE(prey->m_dead);
    // The prey has lost a little of its 1000, which was nearly all its health a moment ago and is
    // now less than half of 2000. That is below the 0.5 of the effect, so the next hit kills. It
    // is made directly because the helper would fill the health up again.
    prey->m_uli.maxHealth = 2000;
    EffectsTest::Use(Make("CauseDamage", R"("damageType": "melee")", hunter), {prey});
    EXPECT_TRUE(prey->m_dead);
    EXPECT_FALSE(IsMarked(hunter));
    // The execution left the hunter without a mark. This death, with the hunter given as the
    // killer, brings it.
    m_enemies[1]->Die(hunter, DamageType::Melee, false, false, true);
    EXPECT_TRUE(IsMarked(hunter));

    Unit* const first = m_own[6];
    Use(Take("AttackBuffOnFirstStrikeEffect"), {first});
    // Reports that an attack is over. The bonus for the first strike, 0.2 in the table of unit
    // changes, has to be gone after it.
    first->m_tomes.ActivateAfterAttackTomeAbilities(1);
    EXPECT_EQ(first->m_attackPowerMultipliers.m_linear, 0);

    Unit* const hurt = m_own[7];
    Use(Take("ResolveDamageResistEffect", R"("healthThreshold": "0.3")"), {hurt});
    // From 50 of 100, a damage of 15 leaves 35, which is above the threshold of 0.3. Another 5
    // leaves exactly 30, and that is low enough, so the threshold itself counts.
    for (const auto& [damage, resists] : {std::pair(15, false), {5, true}}) {
        hurt->Damage(static_cast<float>(damage), nullptr, DamageType::Undefined);
        EXPECT_EQ(hurt->m_reduceAllTypeDamageMultipliers.m_linear, resists ? 0.2f : 0) << damage;
    }
}

}  // namespace
}  // namespace Brindlemark
