/*
 * Gives units the effects of learned tomes and checks what these change, from single numbers up to
 * whole battles. The first tests write tomes as JSON, turn their ids into skills by slot and let
 * the unit's tome collection make effects of them, which the test then triggers by hand. Effects
 * with a cooldown are run by the ticks of the battle instead. Later tests attach tomes to a group
 * before the battle starts, many of them from the game's own data, and compare the units with
 * others that learned nothing. Tomes have to be defined before a unit initializes them.
 */
#include "EffectsTest.h"
#include "battle/abilities/Ability.h"
#include "battle/abilities/BuffManager.h"
#include "battle/projectiles/Projectile.h"
#include "battle/projectiles/ShootProjectileBase.h"
#include "battle/units/HealthBar.h"
#include "battle/units/TomeEffects.h"
#include "battle/units/UnitDatabase.h"
#include "data/Inventory.h"
#include "support/LogReader.h"

namespace Brindlemark {
namespace {

using Skills = std::map<int, Ref<Data::InventorySkill>>;

class TomesTest : public EffectsTest {
  protected:
    /// A tome of the members given; its effects are a JSON array.
    static void DefineTome(const std::string& id, const std::string& effects,
                           const std::string& members = R"("family": "f")") {
        // The members are pasted in as they are, so they have to be complete pairs separated by
        // commas, without one at the end.
        Define(R"("tomes": [{"tomeId": ")" + id + R"(", "isLive": true, )" + members + R"(, "effects": )" +
               effects + "}]");
    }
    static std::string EffectJson(const std::string& id, const std::string& type,
                                  const std::string& activation, const std::string& values) {
        return R"({"effectID": ")" + id + R"(", "effectType": ")" + type + R"(", "effectActivationType": ")" +
               activation + R"(", "values": {)" + values + "}}";
    }
    // The position in the list is the slot, and an empty id leaves its slot out: {"beyond", "",
    // "unknown", "low"} fills the slots 0, 2 and 3.
    static Skills Learned(const std::vector<std::string>& tomes) {
        Skills skills;
        for (size_t slot = 0; slot < tomes.size(); ++slot)
            if (!tomes[slot].empty()) skills[static_cast<int>(slot)] = New<Data::InventorySkill>(tomes[slot]);
        return skills;
    }
    /// One effect of a tome of its own, as the unit gets it.
    static Ref<ITomeEffect> Take(Unit* unit, const std::string& type, const std::string& values,
                                 const std::string& activation = "none") {
        // The counter goes on through all tests of the run, so each call defines a tome with an id
        // of its own and can't meet the definition of an earlier call.
        static int s_count = 0;
        const std::string id = "tome" + std::to_string(++s_count);
        DefineTome(id, "[" + EffectJson(id, type, activation, values) + "]");
        const std::vector<EffectEntry> entries = unit->m_tomes.InitializeGRBTomes(Learned({id}));
        // Null tells that the tome gave no effect, which is how wrong values show. The effect is
        // only made here; the caller has to trigger it.
        return entries.empty() ? nullptr : entries[0].effect;
    }
};

TEST_F(TomesTest, OfOneFamilyAddUp) {
    // The level picks from the list of values, counted from 0: level 0 gives 0.1 and level 2 gives
    // 0.3. Level 5 lies past the end and gets the last value, 0.3.
    const auto tome = [](const char* id, const char* family, int level) {
        DefineTome(id,
                   "[" +
                       EffectJson("E", "ChangeBaseStat", "onInit",
                                  R"("stat": "attackPower", "value": "0.1,0.2,0.3")") +
                       "]",
                   R"("family": ")" + std::string(family) + R"(", "tomeLevel": )" + std::to_string(level));
    };
    tome("low", "power", 0);
    tome("high", "power", 2);
    tome("beyond", "power", 5);
    tome("other", "strike", 2);
    // Within a family the amounts are added, so "low" and "high" make one effect of 0.1 + 0.3 =
    // 0.4. Another family stays an effect of its own. Empty slots and unknown tomes add nothing.
    const struct {
        std::vector<std::string> tomes;
        std::vector<float> amounts;  // the last slot's first
    } cases[] = {{{"low", "high"}, {0.4f}},
                 {{"low", "other"}, {0.3f, 0.1f}},
                 {{"beyond", "", "unknown", "low"}, {0.4f}},
                 {{}, {}}};
    Unit* unit = m_own[0];
    for (const auto& [tomes, amounts] : cases) {
        // Initializing appends to this list, so what the case before left there would spoil the
        // count.
        unit->m_tomes.m_onMatchStartEffects.clear();
        EXPECT_EQ(unit->m_tomes.InitializeGRBTomes(Learned(tomes)).size(), amounts.size());
        ASSERT_EQ(unit->m_tomes.m_onMatchStartEffects.size(), amounts.size());
        // Modifiers are kept by id, and two effects that shared one would replace each other
        // instead of both counting.
        std::set<int> ids;
        for (size_t i = 0; i < amounts.size(); ++i) {
            const auto* effect = static_cast<const TomeEffect*>(unit->m_tomes.m_onMatchStartEffects[i].Get());
            EXPECT_NEAR(effect->m_amount, amounts[i], 1e-6f);
            ids.insert(effect->m_tomeId);
        }
        EXPECT_EQ(ids.size(), amounts.size());
    }
}

TEST_F(TomesTest, ChangeStats) {
    using Measure = float (*)(const Unit&);
    // Modifiers with an id come to 0.2 after two uses, while plain numbers grow to 0.4. The limit
    // for a single hit is set rather than raised, from 100 to 0.2. Relative reach multiplies: 1.5
    // * 1.2 * 1.2 = 2.16, which is 0.66 more. Relative health gives 20 of 100 points each time.
    // Movement raises a counter by one per use, and "courage" leaves the measured number alone.
    const struct {
        const char* stat;
        Measure measure;
        float change;  // by 0.2, taken twice: what has an id counts once
    } cases[] = {
        {"attackPower", [](const Unit& u) { return u.m_attackPowerMultipliers.m_linear; }, 0.2f},
        {"abilityPower", [](const Unit& u) { return u.m_abilityPotencyMultipliers.m_linear; }, 0.2f},
        {"meleeDefense", [](const Unit& u) { return u.m_reduceMeleeDamageMultipliers.m_linear; }, 0.2f},
        {"rangedDefense", [](const Unit& u) { return u.m_reduceRangedDamageMultipliers.m_linear; }, 0.2f},
        {"defense", [](const Unit& u) { return u.m_reduceMeleeDamageMultipliers.m_linear; }, 0.2f},
        {"defense", [](const Unit& u) { return u.m_reduceRangedDamageMultipliers.m_linear; }, 0.2f},
        {"speed", [](const Unit& u) { return u.m_movementSpeedModifiers.m_linear; }, 0.2f},
        {"abilitySpeed", [](const Unit& u) { return u.m_abilitySpeedMultipliers.m_linear; }, 0.2f},
        {"maxHealth", [](const Unit& u) { return u.m_maxHealthMultipliers.m_linear; }, 0.2f},
        {"force_resistance", [](const Unit& u) { return u.m_immunities.m_stunImmunityRate; }, 0.2f},
        {"mindControlResistance", [](const Unit& u) { return u.m_immunities.m_mindControlImmunityRate; },
         0.4f},
        {"plague_resistance", [](const Unit& u) { return u.m_immunities.m_plagueImmunityRate; }, 0.4f},
        {"burn_resistance", [](const Unit& u) { return u.m_immunities.m_burnImmunityRate; }, 0.4f},
        {"frozenResistance", [](const Unit& u) { return u.m_immunities.m_freezeImmunityRate; }, 0.4f},
        {"fear_resistance", [](const Unit& u) { return u.m_immunities.m_fearImmunityRate; }, 0.4f},
        {"demoralize_resistance", [](const Unit& u) { return u.m_immunities.m_demoralizedImmunityRate; },
         0.4f},
        {"critChance", [](const Unit& u) { return u.m_critChance; }, 0.4f},
        {"conditionAvoidance", [](const Unit& u) { return u.m_conditionAvoidanceChance; }, 0.4f},
        {"projectileSpeed", [](const Unit& u) { return u.m_projectileSpeedMultiplier; }, 0.4f},
        {"maxDamagePerSingleHit", [](const Unit& u) { return u.m_maxDamageFromSingleHitRelativeToMaxHP; },
         0.2f - 100},
        {"reach", [](const Unit& u) { return u.m_baseAbilityRange; }, 0.4f},
        {"reach", [](const Unit& u) { return u.m_abilities[0]->m_abilityRange; }, 0.4f},
        {"reachRelative", [](const Unit& u) { return u.m_baseAbilityRange; }, 0.44f * 1.5f},
        {"healthRelative", [](const Unit& u) { return u.m_uli.health; }, 40},
        {"movement", [](const Unit& u) { return static_cast<float>(u.m_preventMovement); }, 2},
        {"courage", [](const Unit& u) { return u.m_critChance; }, 0},
    };
    size_t place = 0;
    for (const auto& [stat, measure, change] : cases) {
        // The cases take turns with the few units there are, so a unit may still carry changes
        // from an earlier case. That is why the number is measured before and after, and why the
        // reach is set to 1.5 anew.
        Unit* unit = m_own[place++ % m_own.size()];
        unit->m_baseAbilityRange = 1.5f;
        // Empties the lists so that the change is measured without older modifiers. The first key
        // is taken again and again because the list shrinks as it goes.
        for (FloatArrayWithIDs* modifiers :
             {&unit->m_attackPowerMultipliers, &unit->m_reduceMeleeDamageMultipliers,
              &unit->m_reduceRangedDamageMultipliers})
            while (modifiers->Count() > 0)
                modifiers->RemoveIfExists(modifiers->KeyAt(0));
        const float before = measure(*unit);
        const Ref<ITomeEffect> effect =
            Take(unit, "ChangeBaseStat", R"("value": "0.2", "stat": ")" + std::string(stat) + "\"");
        ASSERT_TRUE(effect);
        EXPECT_TRUE(effect->TakeEffect(unit, std::nullopt));
        EXPECT_TRUE(effect->TakeEffect(unit, std::nullopt));
        EXPECT_NEAR(measure(*unit) - before, change, 1e-4f) << stat;
    }
}

TEST_F(TomesTest, TurnDamageIntoHealth) {
    Unit* unit = m_own[0];
    // Half of 11.9 is 5.95, but only whole points count, so health rises from 50 to 55. With
    // removeAfterApplying set to false the effect answers false, for it isn't used up and will be
    // needed again.
    const Ref<ITomeEffect> leech = Take(
        unit, "ChangeBaseStat", R"("stat": "health", "constant": "0.5", "removeAfterApplying": "false")");
    EXPECT_FALSE(leech->TakeEffect(unit, 11.9f));
    EXPECT_EQ(unit->m_uli.health, 55);
    // Without an amount of damage there is nothing to turn into health.
    leech->TakeEffect(unit, std::nullopt);
    EXPECT_EQ(unit->m_uli.health, 55);
    const Ref<ITomeEffect> backlash = Take(unit, "ApplySelfDamage", R"("constant": "0.5")");
    // The same 5 points are taken away again, from 55 to 50. This effect is done after one use and
    // answers true.
    EXPECT_TRUE(backlash->TakeEffect(unit, 11.9f));
    EXPECT_EQ(unit->m_uli.health, 50);
}

TEST_F(TomesTest, HelpThoseWithLittleHealth) {
    Unit* unit = m_own[0];
    const Ref<ITomeEffect> rage =
        Take(unit, "BuffAttackOnDamage", R"("value": "0.4", "hpThreshold": "half", "hasSpeedBuff": "true")");
    // Half of 100 is 50, and exactly 50 already counts as little. At 51 both the strength and the
    // speed have to be taken back, so the effect must keep watching and answers false even while
    // it helps.
    for (const auto& [health, strength] : {std::pair(60.0f, 0.0f), {50.0f, 0.4f}, {51.0f, 0.0f}}) {
        unit->m_uli.health = health;
        EXPECT_FALSE(rage->TakeEffect(unit, std::nullopt));
        EXPECT_EQ(unit->m_attackPowerMultipliers.m_linear, strength) << health;
        EXPECT_EQ(unit->m_movementSpeedModifiers.m_linear, strength) << health;
    }
    // The health is still 51 here, so nothing happens at first. At 50 the speed is exactly 0.3,
    // which also shows that nothing of the 0.4 given above remained.
    const Ref<ITomeEffect> flight = Take(unit, "BuffSpeedOnDamage", R"("value": "0.3")");
    EXPECT_FALSE(flight->TakeEffect(unit, std::nullopt));
    unit->m_uli.health = 50;
    EXPECT_TRUE(flight->TakeEffect(unit, std::nullopt));
    EXPECT_EQ(unit->m_movementSpeedModifiers.m_linear, 0.3f);
}

TEST_F(TomesTest, TakeBackWhatTheirOtherEffectsGave) {
    Unit* unit = m_own[0];
    // Two effects act at the beginning and two take them back on their own cooldowns: the strength
    // goes after one second and the immunity after two.
    DefineTome("shield", "[" + EffectJson("on", "AddImmunity", "onInit", "") + "," +
                             EffectJson("off", "RemoveImmunity", "coolDown", R"("coolDown": "2")") + "," +
                             EffectJson("strong", "ChangeBaseStat", "onInit",
                                        R"("stat": "attackPower", "value": "0.5")") +
                             "," +
                             EffectJson("weak", "RemoveTomeStatChange", "coolDown",
                                        R"("stat": "attackPower", "coolDown": "1")") +
                             "]");
    // Initializing only hands out the effects, so those for the beginning are triggered by hand.
    // The other two are left to the ticks below.
    for (const EffectEntry& entry : unit->m_tomes.InitializeGRBTomes(Learned({"shield"})))
        if (entry.activationType == "onInit") entry.effect->TakeEffect(unit, std::nullopt);
    // Asks in two ways that have to agree: a stun must not stick and a blow of 5 must not hurt.
    // Asking has consequences, as a unit that is no longer immune stays stunned and loses health.
    const auto isImmune = [&] {
        unit->AddBuff("Stunned", m_enemies[0]);
        const float health = unit->m_uli.health;
        unit->Damage(5, m_enemies[0], DamageType::Melee);
        const bool isStunned = unit->m_buffManager->HasBuff("Stunned");
        EXPECT_EQ(unit->m_uli.health == health, !isStunned);
        return !isStunned;
    };
    EXPECT_TRUE(isImmune());
    EXPECT_EQ(unit->m_immunities.m_forceImmunityRate, 1) << "nothing throws it either";
    EXPECT_EQ(unit->m_attackPowerMultipliers.Count(), 1);
    // One tick more than a second lets the first cooldown run out, while the second one has almost
    // another second to go. The 60 ticks further down bring it to 121, just past two seconds.
    Tick(61);
    EXPECT_EQ(unit->m_attackPowerMultipliers.Count(), 0);
    EXPECT_TRUE(isImmune());
    Tick(60);
    EXPECT_FALSE(isImmune());
    EXPECT_EQ(unit->m_immunities.m_forceImmunityRate, 0);
    // A tag left behind would go on keeping buffs off although the rates are back at 0.
    EXPECT_EQ(unit->m_buffManager->GetIgnoreTagField(), 0);

    // A rate past 1 is full immunity, for which the buff manager also ignores the tag. Clearing
    // has to undo both, the number and the tag.
    unit->m_immunities.AddBurnImmunityRate(1.5f);
    EXPECT_TRUE(unit->m_buffManager->HasIgnoreTag(BuffTag::BURN_TAG_ID));
    Take(unit, "ClearAllImmunities", "")->TakeEffect(unit, std::nullopt);
    EXPECT_EQ(unit->m_immunities.m_burnImmunityRate, 0);
    EXPECT_FALSE(unit->m_buffManager->HasIgnoreTag(BuffTag::BURN_TAG_ID));
}

TEST_F(TomesTest, ComeAgainAfterTheirCooldown) {
    // Two levels of one tome are learned. A list gives each level its own entry and these are
    // added, 8 + 6 = 14, but a single number counts once, so "8" stays 8. A decreasing cooldown
    // begins with half its number, 4.5 of 9. Without a cooldown the effect is made but gets no
    // timer.
    const struct {
        const char *activation, *cooldown;
        float period;
    } cases[] = {{"coolDown", "8", 8},
                 {"coolDown", "8,6,4", 14},
                 {"decreasingCooldown", "9", 4.5f},
                 {"coolDown", "", 0}};
    Unit* unit = m_own[0];
    for (const auto& [activation, cooldown, period] : cases) {
        const std::string id = activation + std::string(cooldown);
        const std::string values =
            *cooldown ? R"("coolDown": ")" + std::string(cooldown) + "\"" : std::string();
        // Both levels carry the same effect id and the same family, and so come out as one effect.
        // Only the ids of the tomes differ, by the digit at the end.
        for (const char* level : {"0", "1"})
            DefineTome(id + level, "[" + EffectJson(id, "AddBuffToUnit", activation, values) + "]",
                       R"("family": "f", "tomeLevel": )" + std::string(level));
        // The unit is the same for all cases, and the timers of the case before would be counted
        // too.
        unit->m_onCoolDownTomeEffects.clear();
        EXPECT_EQ(unit->m_tomes.InitializeGRBTomes(Learned({id + "0", id + "1"})).size(), 1u);
        ASSERT_EQ(unit->m_onCoolDownTomeEffects.size(), period > 0 ? 1u : 0u) << id;
        for (const CooldownTomeEffect& effect : unit->m_onCoolDownTomeEffects)
            EXPECT_EQ(effect.m_coolDown, period) << id;
    }
}

TEST_F(TomesTest, GiveAbilities) {
    Unit *const unit = m_own[0], *const enemy = m_enemies[0];
    const auto give = [&](const std::string& values) {
        Take(unit, "AddAbilityToUnit", values)->TakeEffect(unit, std::nullopt);
    };
    const size_t before = unit->m_abilities.size();
    // A dot parts the key from its value, so this sets healthNumber to 77.
    give(R"("effect": "SetUnitHPToANumber", "activationType": "4", "setKeyValues": "healthNumber.77")");
    EXPECT_EQ(unit->m_uli.health, 77) << "used at once";
    give(R"("effect": "AddSelfHeal", "activationType": "4", "value": "0.05")");
    // The 77 points lose 10 to the blow and gain 0.05 of 100 from the heal, which leaves 72.
    unit->Damage(10, enemy, DamageType::Melee);
    EXPECT_EQ(unit->m_uli.health, 72) << "as strong as the tome";
    // With this activation type the ability waits for its trigger. The melee blow must not set it
    // off, but the shot does. The bound of 25 leaves room for 5 points of the heal given above.
    give(R"("effect": "SetUnitHPToANumber", "activationType": "1", "triggerTypes": "onRanged",
            "setKeyValues": "healthNumber.20")");
    unit->Damage(1, enemy, DamageType::Melee);
    EXPECT_GT(unit->m_uli.health, 20);
    unit->Damage(1, enemy, DamageType::Ranged);
    EXPECT_LE(unit->m_uli.health, 25) << "when it is shot";
    give(R"("abilityId": "Taunt")");
    EXPECT_TRUE(unit->HasAbility("Taunt"));
    // An unknown ability is passed over. The four that were added are the two that set health, the
    // heal and the taunt.
    give(R"("abilityId": "unheard of")");
    EXPECT_EQ(unit->m_abilities.size(), before + 4);

    Take(unit, "TomeRemoveAbilities", R"("removeAbilities": "Taunt,SpearThrust")")
        ->TakeEffect(unit, std::nullopt);
    EXPECT_FALSE(unit->HasAbility("Taunt"));
    EXPECT_FALSE(unit->HasAbility("SpearThrust"));

    // Both abilities have to be defined, because taking away the plain one puts the other in its
    // place rather than leaving the unit with none.
    Define(R"("abilities": [{"name": "AssassinVanish"}, {"name": "AssassinVanishWithStealthTome"}])");
    give(R"("abilityId": "AssassinVanish")");
    Take(unit, "TomeRemoveAbilities", R"("removeAbilities": "AssassinVanish")")
        ->TakeEffect(unit, std::nullopt);
    EXPECT_FALSE(unit->HasAbility("AssassinVanish"));
    EXPECT_TRUE(unit->HasAbility("AssassinVanishWithStealthTome")) << "the tome changes how they vanish";
}

TEST_F(TomesTest, AddEffectsToWhatUnitsDo) {
    Unit* unit = m_own[0];
    // The new effect joins abilities that have an effect of the type named here. In the pairs,
    // "value" stands for the tome's own value, so the chance becomes 1 and the check for the buff
    // doesn't depend on luck.
    Take(unit, "AddEffectForAbility",
         R"("affectedEffectAbilities": "CauseDamage", "addEffectId": "Hot", "addEffectType": "ApplyBuff",
            "value": "1", "setKeyValues": "buffName.Burning,procChance.value")")
        ->TakeEffect(unit, std::nullopt);
    const Ability& thrust = *unit->m_abilities[0];
    // The name is the id given above with a number behind it.
    const auto added = std::ranges::find(thrust.m_effects, "Hot1", &Effect::m_name);
    ASSERT_NE(added, thrust.m_effects.end());
    Use(*added, {m_enemies[0]});
    EXPECT_TRUE(m_enemies[0]->m_buffManager->HasBuff("Burning"));
}

TEST_F(TomesTest, LeaveOutWhatIsWrong) {
    LogReader log;
    for (const char* values : {R"("constant": "much")", R"("removeAfterApplying": "perhaps")"})
        EXPECT_FALSE(Take(m_own[0], "ChangeBaseStat", values)) << values;
    // The first has no value, the second gives the same key twice and the last has a word where a
    // number belongs. One bad pair is enough to drop the whole effect.
    for (const char* pairs : {"key", "a.1,a.2", "potency.3", "applyProbability.often"})
        EXPECT_FALSE(Take(m_own[0], "AddAbilityToUnit", R"("setKeyValues": ")" + std::string(pairs) + "\""))
            << pairs;
    EXPECT_FALSE(Take(m_own[0], "RemoveTomeStatChange", ""));
    EXPECT_FALSE(Take(m_own[0], "Sing", ""));
    // Eight effects are refused above but seven lines are expected, so not each refusal writes a
    // line of its own.
    EXPECT_EQ(log.Lines().size(), 7u) << log.Text();
    // An empty entry in the list is skipped and must not cost the tome its other effect.
    DefineTome("torn", "[null, " + EffectJson("torn", "ChangeBaseStat", "none", R"("stat": "health")") + "]");
    EXPECT_EQ(m_own[0]->m_tomes.InitializeGRBTomes(Learned({"torn"})).size(), 1u);
}

/// Whatever they do: shoot, heal or ward off.
TEST_F(TomesTest, OfLoreAreOfUseToAllWhoCanLearnThem) {
    const auto healing = [](const Unit& unit) { return unit.GetAbilityPotencyLinear(); };
    for (const char* name : {"ShieldbearerGroup", "FireMageGroup", "BallistaGroup", "PriestGroup"}) {
        NewBattle();
        UnitGroup* plain = AddGroup(name, 1, {-6, 0}, Side::Left);
        UnitGroup* learned = AddGroup(name, 1, {-6, 0}, Side::Right, {"oldLore"});
        Start();
        Tick();
        const Unit &before = *UnitsOf(plain)[0], &after = *UnitsOf(learned)[0];
        // Both numbers have to grow by a tenth for each figure, whichever of them its own ability
        // draws on. The same figure without the tome serves as the measure, so the check holds
        // when the figures are rebalanced.
        EXPECT_NEAR(after.GetAttackPower(DamageType::Melee), before.GetAttackPower(DamageType::Melee) * 1.1f,
                    0.01f)
            << name;
        EXPECT_NEAR(healing(after), healing(before) * 1.1f, 0.01f) << name;
    }
}

/// Also rays and lightning, which don't fly.
TEST_F(TomesTest, OfArrowsAreOfUseToAllWhoShoot) {
    for (const char* name : {"ArcherGroup", "SunSeerGroup", "StormCallerGroup"}) {
        NewBattle();
        UnitGroup* group = AddGroup(name, 1, {-6, 0}, Side::Left, {"swiftArrows"});
        AddGroup("SpearmanGroup", 1, {-20, 0}, Side::Right);
        Start();
        Tick();
        // The tome acts on the factor m_expo, not on m_linear, which the plain "abilitySpeed" stat
        // changes.
        EXPECT_GT(UnitsOf(group)[0]->m_abilitySpeedMultipliers.m_expo, 1) << name;
    }
}

/// What rolls on for a time has to get to those for whom the units stop.
TEST_F(TomesTest, OfLongBowsLetNobodyStopOutOfReach) {
    // Adds up the health that eight foes lose in 40 seconds. They neither move nor strike, and
    // with a million points each they outlast the fight, so the sum depends on the attackers
    // alone.
    const auto hurt = [this](const char* name, const std::vector<std::string>& tomes) {
        NewBattle();
        AddGroup(name, 8, {-12, 0}, Side::Left, tomes);
        const std::vector<Unit*> foes = UnitsOf(AddGroup("SwordsmanGroup", 8, {-2, 0}, Side::Right));
        for (Unit* foe : foes) {
            foe->m_uli.health = foe->m_uli.maxHealth = 1e6f;
            foe->m_preventMovement = foe->m_preventAbilities = 1;
        }
        Start();
        Tick(40 * 60);
        float lost = 0;
        for (const Unit* foe : foes)
            lost += 1e6f - foe->m_uli.health;
        return lost;
    };
    for (const char* name : {"BansheeGroup", "WindWeaverGroup"}) {
        const float usual = hurt(name, {});
        EXPECT_GT(usual, 0);
        // Longer bows make units stop farther away. If their projectiles didn't last that far, the
        // damage would drop sharply, while a loss of up to a tenth is accepted.
        EXPECT_GT(hurt(name, {"longBows_3"}), 0.9f * usual) << name;
    }
}

TEST_F(TomesTest, OfReachLengthenTheAttackOnTheCard) {
    for (const char* name : {"ArcherGroup", "BeguilerGroup"}) {
        // Each call fights a battle of its own and reads the range right after the start, without
        // a tick, so the tome has to be in effect by then.
        const auto reach = [&](const std::vector<std::string>& tomes) {
            NewBattle();
            const UnitGroup* group = AddGroup(name, 1, {-4, 0}, Side::Left, tomes);
            AddGroup("SwordsmanGroup", 1, {-20, 0}, Side::Right);
            Start();
            return UnitsOf(group).front()->m_abilities.front()->m_abilityRange;
        };
        const float usual = reach({});
        EXPECT_NEAR(reach({"longBows_3"}), 1.2f * usual, 0.01f) << name;
    }
}

/// Stones burn where they burst, but not those whom they roll over.
TEST_F(TomesTest, OfFireHelpBowlers) {
    // Counts burning in units times ticks: two units that burn for 10 ticks make 20. The targets
    // stand in a row in front of the bowler, can't leave it and have too much health to fall.
    const auto burnt = [this](const std::vector<std::string>& tomes) {
        NewBattle();
        UnitGroup* bowlers = AddGroup("BowlerGroup", 1, {-4, 0}, Side::Left, tomes);
        for (const float x : {-1.0f, -2.0f, -3.0f})
            for (Unit* unit : UnitsOf(AddGroup("SwarmerGroup", 1, {x, 0}, Side::Right))) {
                unit->m_uli.health = unit->m_uli.maxHealth = 1e6f;
                ++unit->m_preventAbilities;
                ++unit->m_preventMovement;
            }
        Start();
        // Takes the fire away from the stones themselves, so that what burns afterwards was lit by
        // the burst and not by being rolled over. The cast throws if the first effect of the
        // bowler's first ability doesn't shoot.
        for (const Unit* unit : UnitsOf(bowlers))
            for (const Ref<Projectile>& stone :
                 dynamic_cast<ShootProjectileBase&>(*unit->m_abilities[0]->m_effects[0]).m_projectilePool)
                std::erase_if(stone->m_effects,
                              [](const Ref<Effect>& effect) { return effect->m_name == "SetOnFire"; });
        int ticks = 0;
        for (int i = 0; i < 30 * 60; ++i) {
            Tick();
            // The units are asked for anew after each tick, since the fight may change the list.
            const auto& units = BrindlemarkUnitSystem::Get().m_singleUnits;
            for (const Unit* unit : units)
                ticks += unit->m_buffManager->HasBuff("Burning");
        }
        return ticks;
    };
    EXPECT_EQ(burnt({}), 0);
    EXPECT_GT(burnt({"burningBlades"}), 0);
}

TEST_F(TomesTest, TeachUnitsWhatToDo) {
    constexpr int kSecond = 60;
    Unit* foe = nullptr;
    // Starts a new battle with one unit that knows the tome, and sets foe as well. What an earlier
    // call returned belongs to the battle before and must not be used afterwards. Critical hits
    // are switched off because they would blur the sizes of the blows.
    const auto learn = [&](const char* tome) {
        NewBattle();
        UnitGroup* group = AddGroup("SpearmanGroup", 1, {-9, 0}, Side::Left, {tome});
        const std::vector<Unit*> foes = UnitsOf(AddGroup("SpearmanGroup", 1, {-20, 0}, Side::Right));
        for (Unit* each : foes)
            ++each->m_preventMovement;
        foe = foes.front();
        Start();
        Tick(2);
        Unit* unit = UnitsOf(group).front();
        unit->m_critChance = 0;
        return unit;
    };

    Unit* unit = learn("highStakes");
    std::map<float, int> blows;
    // The foe is healed before each blow, so the difference from 10000 is one blow alone. The map
    // sorts blows by size, and a third size would fail the check below.
    for (int i = 0; i < 400; ++i) {
        foe->m_uli.maxHealth = foe->m_uli.health = 10000;
        Use(Make("CauseDamage", R"("damageType": "melee")", unit), {foe});
        ++blows[10000 - foe->m_uli.health];
    }
    ASSERT_EQ(blows.size(), 2u);
    // The heavy blow is six times the light one, give or take 6, as rounding the light one by a
    // point counts sixfold. About 120 of 400 are heavy, three in ten; chance spreads that by about
    // 9, so 30 is a wide margin.
    EXPECT_NEAR(blows.rbegin()->first, blows.begin()->first * 6, 6);
    EXPECT_NEAR(blows.rbegin()->second, 120, 30);

    unit = learn("raisedGuard");
    unit->m_abilitySpeedMultipliers.AddOrReplace(3, -1);  // which doesn't hurry the guard
    std::vector<float> wounds;
    // The guard halves one blow, 61 to 30 in whole points, and then has to recover. Two seconds
    // later it is still down, but after 65 more ticks, 185 in all, it is up again, and the blow
    // right after that one hits in full.
    for (const int pause : {0, 2 * kSecond, kSecond + 5, 0}) {
        Tick(pause);
        const float before = unit->m_uli.health;
        unit->Damage(61, foe, DamageType::Melee);
        wounds.push_back(before - unit->m_uli.health);
    }
    EXPECT_EQ(wounds, (std::vector<float>{30, 61, 30, 61}));

    unit = learn("surge");
    std::vector<int> strength;  // in percent
    // The surge begins with half as much again, loses 25 percent every two seconds and starts over
    // after six. Rounding to whole percents keeps small float errors out of the comparison.
    for (int i = 0; i < 4; ++i) {
        strength.push_back(RoundToInt32(100 * unit->GetAttackPower(DamageType::Melee) /
                                        static_cast<float>(unit->m_uli.attackPower)));
        Tick(2 * kSecond);
    }
    EXPECT_EQ(strength, (std::vector{150, 125, 100, 150}));

    unit = learn("wayBack");
    const Vector2 start = Place(unit);
    // The health bar holds a number of its own, which is set along with the health.
    unit->m_uli.health = unit->m_healthBar->m_currentHealth = unit->m_uli.maxHealth / 2;
    // Ten ticks before the eighth second the unit has walked well away, and 20 ticks later it is
    // back where it began. The way back also heals a tenth of the full health, from 0.5 to 0.6.
    Tick(8 * kSecond - 10);
    EXPECT_GT(glm::distance(Place(unit), start), 5);
    Tick(20);
    EXPECT_LT(glm::distance(Place(unit), start), 1);
    EXPECT_NEAR(unit->m_uli.health, unit->m_uli.maxHealth * 0.6f, 1);
}

TEST_F(TomesTest, WorkInBattles) {
    NewBattle();
    UnitGroup* group = AddGroup("SpearmanGroup", 1, {-2, 0}, Side::Left);
    UnitGroup* plain = AddGroup("SpearmanGroup", 1, {-8, 0}, Side::Left);
    AddGroup("SpearmanGroup", 1, {-2, 0}, Side::Right);
    DefineTome("blood", "[" +
                            EffectJson("blood", "ChangeBaseStat", "afterAttack",
                                       R"("stat": "health", "removeAfterApplying": "false")") +
                            "]");
    // The tomes are attached directly to the group here, which has to happen before the start. The
    // plain group has the same figure and level and shows what the health would be without them.
    group->m_tomesAttachedToGroup = Learned({"thickHides", "blood"});
    Start();
    const Unit *strong = UnitsOf(group)[0], *normal = UnitsOf(plain)[0];
    EXPECT_NEAR(strong->m_uli.maxHealth, normal->m_uli.maxHealth * 1.1f, 1);
    // The highest value is kept because the unit may be wounded again before the end. It has to
    // pass the maximum, so health gained from attacks isn't cut off there.
    float most = 0;
    for (int tick = 0; tick < 300; ++tick) {
        Tick();
        for (const Unit* unit : UnitsOf(group))
            most = std::max(most, unit->m_uli.health);
    }
    EXPECT_GT(most, strong->m_uli.maxHealth) << "what they dealt";
}

}  // namespace
}  // namespace Brindlemark
