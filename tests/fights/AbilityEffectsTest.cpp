/*
 * Runs effects that act on a unit's abilities: they activate, interrupt, block, give, take away or
 * alter them. The fixture defines an ability Faint that brings its unit from 50 health to 1, so a
 * change of health tells whether an ability was activated, and it holds on to the unit's first
 * ability for the tests to inspect. A test makes an effect from a type and JSON members, uses it,
 * sometimes undoes it, and then reads the fields that it should have touched.
 */
#include "EffectsTest.h"
#include "battle/abilities/Ability.h"
#include "battle/abilities/BuffManager.h"
#include "framework/Main.h"

namespace Brindlemark {
namespace {

class AbilityEffectsTest : public EffectsTest {
  protected:
    void SetUp() override {
        // The base goes first, since m_own comes from it and the next lines need its first unit.
        EffectsTest::SetUp();
        m_unit = m_own[0];
        Define(R"("effects": [{"effectID": "one", "effectType": "SetUnitHPToANumber", "values": {}}],
                  "abilities": [{"name": "Faint", "triggers": "noTrigger", "effectIds": ["one"]}])");
        m_thrust = m_unit->m_abilities[0];
    }
    void TearDown() override {
        // The reference is dropped before the base tears down, so that the fixture does not keep
        // the ability alive beyond its battle.
        m_thrust = nullptr;
        EffectsTest::TearDown();
    }
    // Adds the ability straight to the unit's list, which is where the activating effects have to
    // find it by its name.
    Ref<Ability> AddFaint() {
        const Ref<Ability> faint = New<Ability>(m_unit, UnitDatabase::GetAbilityData("Faint"));
        m_unit->m_abilities.push_back(faint);
        return faint;
    }
    // Effects that change the cooldown or animation of the ability they belong to find it in
    // m_applyingAbility, so it is set by hand here. Without it they would have no thrust to act
    // on.
    Effect* OfThrust(const char* type, const char* values) {
        Effect* effect = Make(type, values, m_unit);
        effect->m_applyingAbility = m_thrust;
        return effect;
    }

    Unit* m_unit = nullptr;
    Ref<Ability> m_thrust;
};

TEST_F(AbilityEffectsTest, UseOtherAbilities) {
    AddFaint();
    // A procChance of -1 never succeeds, so the health stays at 50. Without the member the
    // activation goes ahead and leaves 1.
    Use(Make("ActivateAbilityWithTargets", R"("abilityName": "Faint", "procChance": "-1")", m_unit));
    EXPECT_EQ(m_unit->m_uli.health, 50);
    Use(Make("ActivateAbilityWithTargets", R"("abilityName": "Faint")", m_unit));
    EXPECT_EQ(m_unit->m_uli.health, 1);

    m_unit->m_uli.health = 50;
    Define(R"("effects": [{"effectID": "flag", "effectType": "ActivateAbilityIfFlagIsChecked",
                           "values": {"activatedAbilityName": "Faint"}}],
              "abilities": [{"name": "Listen", "triggers": "noTrigger", "effectIds": ["flag"]}])");
    const Ref<Ability> listen = New<Ability>(m_unit, UnitDatabase::GetAbilityData("Listen"));
    m_unit->m_abilities.push_back(listen);
    // The flag has not been raised yet, so this first use does nothing. Raising it goes by the
    // name of the listening ability, Listen, while the effect itself names Faint as the one to
    // activate.
    Use(listen->m_effects[0]);
    EXPECT_EQ(m_unit->m_uli.health, 50);
    Use(Make("RaiseAbilityActivationFlag", R"("activatedAbilityName": "Listen")", m_unit));
    Use(listen->m_effects[0]);
    EXPECT_EQ(m_unit->m_uli.health, 1);
}

TEST_F(AbilityEffectsTest, InterruptAndBlock) {
    // Puts the thrust back in the middle of being used and clears both block marks, so that no
    // case sees what the one before it left.
    const auto begin = [this] {
        m_thrust->m_inUse = true;
        m_thrust->m_currentTime = 0.1f;
        m_thrust->m_blockedByEffect = m_thrust->m_preventAbilityFromBeingUsed = false;
    };
    const struct {
        const char *type, *values;
        // What m_blockedByEffect has to be after the use and again after the undoing. Only the
        // case with markBlocked keeps its block through the undoing.
        bool blocked, blockedAfter;
    } cases[] = {
        {"InterruptAbilities", "", false, false},
        {"InterruptAbilities", R"("targetSelf": "true", "markBlocked": "true")", true, true},
        {"InterruptSpecificOwnAbility", R"("abilityToInterrupt": "SpearThrust")", true, false},
        {"InterruptAbilityAndSetCooldownToZero", R"("abilityToInterrupt": "Other,SpearThrust")", true, false},
    };
    for (const auto& [type, values, blocked, blockedAfter] : cases) {
        begin();
        const Ref<Effect> effect = Make(type, values, m_unit);
        Use(effect, {m_unit});
        EXPECT_FALSE(m_thrust->m_inUse) << type;
        EXPECT_EQ(m_thrust->m_blockedByEffect, blocked) << type;
        Undo(effect, {m_unit});
        EXPECT_EQ(m_thrust->m_blockedByEffect, blockedAfter) << type;
        EXPECT_FALSE(m_thrust->m_preventAbilityFromBeingUsed) << type;
    }
    Use(Make("UnInterruptSpecificAbility", R"("abilityToInterrupt": "SpearThrust")", m_unit));
    EXPECT_FALSE(m_thrust->m_blockedByEffect);

    const Ref<Effect> limit = OfThrust("LimitAbilityUsage", R"("buffName": "Chilled")");
    Use(limit);
    EXPECT_TRUE(m_thrust->m_blockedByEffect);
    // The use blocks the ability at once, but the effect itself reports blocking only while the
    // unit has the buff that it names, here from the moment Chilled is added.
    EXPECT_FALSE(limit->GetAbilityBlocking());
    m_unit->AddBuff("Chilled", m_enemies[0]);
    EXPECT_TRUE(limit->GetAbilityBlocking());
}

TEST_F(AbilityEffectsTest, HoldUnitsOnceForEachBuff) {
    const auto counts = [this] {
        return std::vector{m_unit->m_preventMovement, m_unit->m_preventAbilities, m_unit->m_stopAnimations};
    };
    const Ref<Effect> hold = Make("PreventUnitUpdates", R"("movement": "true", "abilities": "true")", m_unit);
    // One effect holds a unit once, however often it is used: three uses give a count of 1 for
    // movement and abilities, and 0 for animations, which it does not name.
    for (int i = 0; i < 3; ++i)
        Use(hold, {m_unit});
    EXPECT_EQ(counts(), (std::vector{1, 1, 0}));
    // The second undoing has nothing left to release. The counts have to stop at 0, since a count
    // of -1 would swallow the next hold.
    for (int i = 0; i < 2; ++i)
        Undo(hold, {m_unit});
    EXPECT_EQ(counts(), (std::vector{0, 0, 0}));
    Use(Make("PreventUnitUpdates", R"("animations": "true", "ignoreUnit": "SpearmanUnit")", m_unit),
        {m_unit});
    EXPECT_EQ(counts(), (std::vector{0, 0, 0}));
}

TEST_F(AbilityEffectsTest, ChangeCooldowns) {
    m_thrust->m_currentCooldown = 0.5f;
    m_thrust->m_cooldown = 2;
    Use(OfThrust("ReduceAttackCooldownByRandomAmount", R"("amount": "0")"));
    EXPECT_EQ(m_thrust->m_currentCooldown, 0.5f);
    // The amount is added in spite of the type's name: from 0.5 a random part of 1 leads to
    // something above 0.5 and up to 1.5.
    Use(OfThrust("ReduceAttackCooldownByRandomAmount", R"("amount": "1")"));
    EXPECT_GT(m_thrust->m_currentCooldown, 0.5f);
    EXPECT_LE(m_thrust->m_currentCooldown, 1.5f);
    Use(OfThrust("ResetAbilityCooldowns", ""));
    EXPECT_EQ(m_thrust->m_currentCooldown, 0);
    Use(OfThrust("ResetAttackCooldown", R"("limit": "-1")"));
    EXPECT_EQ(m_thrust->m_currentCooldown, 0);
    Main::m_gameplayTimeSinceAppStart = 1;
    const Ref<Effect> reset = OfThrust("ResetAttackCooldown", R"("limit": "1", "cooldown": "0.2")");
    // The same effect object serves both rounds, so what it remembers of the first counts in the
    // second. Round one brings the cooldown from 0 to the full 2, and round two leaves the 0 as it
    // is. The list takes the 2 before the loop starts.
    for (const float expected : {m_thrust->m_cooldown, 0.0f}) {
        m_thrust->m_currentCooldown = 0;
        Use(reset);
        EXPECT_EQ(m_thrust->m_currentCooldown, expected);
    }
    Use(OfThrust("SetOwnAbilityCooldownTo", R"("abilityName": "SpearThrust", "cooldown": "7")"), {m_unit});
    Tick();
    EXPECT_EQ(m_thrust->m_cooldown, 7);
    // With a single name to pick from, the random choice has only one outcome.
    Use(OfThrust("RandomiseAbilityAnimation", R"("animations": "Haka")"));
    EXPECT_EQ(m_thrust->m_animationName, "Haka");
}

TEST_F(AbilityEffectsTest, GiveAndTakeAbilities) {
    const size_t before = m_unit->m_abilities.size();
    // The name without an ability behind it is passed over and does not stop the known one, so the
    // list grows by one and not by two.
    const Ref<Effect> talent = Make("AddAbilityToTalent", R"("abilities": "Taunt,Unknown")", m_unit);
    Use(talent, {m_unit});
    EXPECT_TRUE(m_unit->HasAbility("Taunt"));
    EXPECT_EQ(m_unit->m_abilities.size(), before + 1);
    Undo(talent, {m_unit});
    EXPECT_FALSE(m_unit->HasAbility("Taunt"));
    AddFaint();
    // Both the ability added by hand and the unit's own go, and the list of abilities without a
    // trigger has to be empty too. The ticks that follow run the battle with a unit that has no
    // abilities left.
    Use(Make("RemoveAbility", R"("abilities": "Faint,SpearThrust")", m_unit), {m_unit});
    EXPECT_TRUE(m_unit->m_abilities.empty());
    EXPECT_TRUE(m_unit->m_noTriggerAbilities.empty());
    Tick(10);
}

TEST_F(AbilityEffectsTest, AddEffectsInTheirOrder) {
    const auto types = [this] {
        std::string all;
        for (const Ref<Effect>& effect : m_thrust->m_effects)
            all += effect->m_type + " ";
        return all;
    };
    ASSERT_EQ(types(), "TargetCircleEffect CauseDamage ");
    // Each new effect goes ahead of CauseDamage. Heal is added first and ClearTargets then lands
    // before it, so the later one runs earlier, but still after the effect that finds the targets.
    for (const char* added : {"Heal", "ClearTargets"})
        Use(Make(
                "AddNewEffectToAbility",
                R"("affectedEffectAbilities": "CauseDamage", "addEffectType": ")" + std::string(added) + "\"",
                m_unit),
            {m_unit});
    EXPECT_EQ(types(), "TargetCircleEffect ClearTargets Heal CauseDamage ");
    Use(Make(
            "EnhanceMeleeEffect",
            R"("affectedEffectAbilities": "CauseDamage", "addEffectType": "DamageSelf", "damageMultiplier": "1")",
            m_unit),
        {m_unit});
    EXPECT_EQ(m_thrust->m_effects.size(), 5u);
    Use(Make("AddConditionProcChanceToAbilities",
             R"("affectedAbilities": "CauseDamage", "buff": "Chilled", "procChance": "1")", m_unit),
        {m_unit});
    // The condition arrives as one ApplyBuff effect in the thrust, so it is counted by type,
    // wherever it stands in the list.
    EXPECT_EQ(std::ranges::count(m_thrust->m_effects, "ApplyBuff", &Effect::m_type), 1);
}

TEST_F(AbilityEffectsTest, WaitForADeath) {
    const Ref<Effect> last = Make("AddOnDeathEffect", R"("effectName": "SetOnFire")", m_own[0]);
    Use(last, {m_enemies[0], m_enemies[1]});
    // Undoing for one target takes back only that target's callback; the other enemy keeps its
    // own.
    Undo(last, {m_enemies[1]});
    EXPECT_EQ(m_enemies[0]->m_callbacks.m_afterDeathCallback.size(), 1u);
    EXPECT_TRUE(m_enemies[1]->m_callbacks.m_afterDeathCallback.empty());

    Define(R"("effects": [{"effectID": "feast", "effectType": "HealApplierPercentage",
                           "values": {"percentage": "0.1"}}])");
    const std::vector<Unit*> guests = {m_own[1], m_own[2]};
    // Two units wait for the same death with an effect each, and both have to be served: each goes
    // from 50 to 60 health, so neither replaces the other's callback and none is run twice.
    for (Unit* guest : guests)
        Use(Make("AddOnDeathEffect", R"("effectName": "feast")", guest), {m_enemies[0]});
    m_enemies[0]->Die(nullptr, DamageType::Melee, false, false, true);
    Tick(90);  // until it lies on the ground
    for (const Unit* guest : guests)
        EXPECT_EQ(guest->m_uli.health, 60);
}

}  // namespace
}  // namespace Brindlemark
