/*
 * Checks effects that move a unit in unusual ways: jumping to a target, flying and diving, and
 * dashing through enemies. SetUp holds everyone but one unit still, so what happens can be put
 * down to that unit. The tests place it and a foe, start an effect directly or through an ability
 * or buff, then tick the battle and watch height, health, speed and recorders. Recorders take the
 * place of the abilities that the effects call by name, so they must be added before the effect
 * runs.
 */
#include "EffectsTest.h"
#include "battle/abilities/BuffManager.h"
#include "battle/abilities/JumpEffects.h"

namespace Brindlemark {
namespace {

using namespace ChipmunkProWrapper;

class JumpEffectsTest : public EffectsTest {
  protected:
    // The base comes first, because its unit lists are read right after. All units are stopped and
    // then the first is released.
    void SetUp() override {
        EffectsTest::SetUp();
        for (const std::vector<Unit*>* units : {&m_own, &m_enemies})
            for (Unit* unit : *units)
                unit->m_preventAbilities = unit->m_preventMovement = 1;
        m_unit = m_own[0];
        m_unit->m_preventAbilities = m_unit->m_preventMovement = 0;
        Put(m_unit, {-2, 6});
    }
    // Up is negative z here, so the sign is turned and a unit in the air has a positive height.
    // Its place on the ground is asked for separately, with Place.
    static float Height(const Unit* unit) {
        return -unit->m_graphicsTransformC->transform->LocalPosition().z;
    }
    Unit* m_unit = nullptr;  ///< the only one that does anything
};

TEST_F(JumpEffectsTest, JumpWhenTheTargetIsInReach) {
    Unit* const foe = m_enemies[0];
    // Both ends of the reach from 5 to 25 are included: 5 and 25 jump, 4.9 and 25.1 don't. A
    // target farther off than the maximum length is not refused, the jump just falls short: at 20
    // with a maximum of 8 it lands 8 away.
    const struct {
        float distance, maxLenght;
        std::optional<float> lands;
    } cases[] = {{5, 99, 5.0f}, {4.9f, 99, {}}, {25, 99, 25.0f}, {25.1f, 99, {}}, {20, 8, 8.0f}};
    for (const auto& [distance, maxLenght, lands] : cases) {
        Put(foe, Place(m_unit) + Vector2(distance, 0));
        const auto place = JumpAtMovementTarget::CheckIfJumpShouldHappen(m_unit, foe, 5, 25, maxLenght);
        ASSERT_EQ(place.has_value(), lands.has_value()) << distance;
        if (lands) {
            EXPECT_NEAR(glm::distance(*place, Place(m_unit)), *lands, 1e-4f);
        }
    }
    // A distance of 8 is well within reach, so the refusal can only come from the ban on moving.
    // The ban is lifted again for the real jump below.
    m_unit->m_preventMovement = 1;
    Put(foe, Place(m_unit) + Vector2(8, 0));
    EXPECT_FALSE(JumpAtMovementTarget::CheckIfJumpShouldHappen(m_unit, foe, 5, 25, 99));
    m_unit->m_preventMovement = 0;

    const Ref<Recorder> landing = AddRecorder(m_unit, "Landing");
    const Ref<Effect> jump = Make("JumpAtMovementTarget", R"("landingAbility": "Landing")", m_unit);
    m_unit->m_target = foe;
    Use(jump);
    float highest = 0;
    // The limit of 60 ticks ends the loop even if the unit never lands; the height check after it
    // would then fail. Until the landing, the landing ability must not have been used.
    for (int tick = 0; tick < 60 && m_unit->m_locomotionState == UnitLocomotionState::Jumping; ++tick) {
        EXPECT_TRUE(landing->m_uses.empty());
        Tick();
        highest = std::max(highest, Height(m_unit));
    }
    EXPECT_GT(highest, 5);
    EXPECT_EQ(Height(m_unit), 0);
    EXPECT_LT(glm::distance(Place(m_unit), Place(foe)), 1.5f);
    // Used again from right beside the foe, the effect must not add another landing.
    Use(jump);
    EXPECT_EQ(landing->m_uses.size(), 1u);
}

TEST_F(JumpEffectsTest, FlyersDiveFightAndTakeOffAgain) {
    Define(R"("effects": [{"effectID": "fly", "effectType": "FlightEffect", "values": {}}],
              "abilities": [{"name": "Fly", "triggers": "alwaysTick", "abilityRange": 3, "effectIds": ["fly"]},
                            {"name": "Claw", "triggers": "noTrigger", "cooldown": 1,
                             "effectIds": ["ReachAround", "MeleeDamage"]}])");
    // Without its spear, and with everyone else held still, a loss of the foe's health can only
    // come from the claw.
    m_unit->RemoveAbility("SpearThrust");
    for (const char* name : {"Fly", "Claw"})
        m_unit->m_abilities.push_back(New<Ability>(m_unit, UnitDatabase::GetAbilityData(name)));
    Unit* const foe = m_enemies[0];
    Put(foe, {6, 6});
    // Enough health to last through all 1200 ticks.
    foe->m_uli.health = foe->m_uli.maxHealth = 10000;
    std::string life;  // "^" in the air, "_" on the ground, "!" when it strikes
    float health = foe->m_uli.health;
    for (int tick = 0; tick < 20 * 60; ++tick) {
        Tick();
        // A strike outranks the height, and heights between ground and full flight give 0, which
        // isn't written down.
        const char now = foe->m_uli.health < health ? '!'
                         : Height(m_unit) > 4.9f    ? '^'
                         : Height(m_unit) == 0      ? '_'
                                                    : 0;
        health = foe->m_uli.health;
        // Repeats are dropped, so ten ticks aloft and then a strike give "^!". The pattern looked
        // for below thus means three full rounds with a single strike in each.
        if (now && (life.empty() || life.back() != now)) life += now;
        EXPECT_FALSE(now == '!' && m_unit->m_flying);
    }
    EXPECT_NE(life.find("^!_^!_^!"), life.npos) << life;

    const Ref<Effect> call = Make("DescendEffect", "", m_unit);
    // The descent has to start from full height, so this waits for the next climb, for at most 600
    // ticks.
    for (int tick = 0; tick < 600 && Height(m_unit) < 4.9f; ++tick)
        Tick();
    // Coming down must work without a target as well.
    m_unit->m_target = nullptr;
    Use(call);
    Tick(40);
    EXPECT_FALSE(m_unit->m_flying);
}

TEST_F(JumpEffectsTest, DashesHitWhomTheyMeet) {
    // The buff drives the dash: applying it stops normal steps, and its ticks run the roll, which
    // calls the abilities Hit and Dust by name.
    Define(R"("effects": [{"effectID": "roll", "effectType": "DashRollingUpdate",
                           "values": {"rollingTickAbilityName": "Hit", "particleTickAbilityName": "Dust",
                                      "additionalMovementSpeed": "1", "rollingDistance": "9",
                                      "rollingBuffName": "Rolling"}},
                          {"effectID": "noSteps", "effectType": "PreventUnitUpdates", "values": {"movement": "true"}}],
              "buffs": [{"name": "Rolling", "duration": 4, "maxStacks": 1,
                         "onApplyEffectIds": ["noSteps"], "onTickEffectIds": ["roll"]}])");
    m_unit->RemoveAbility("SpearThrust");
    Unit* const foe = m_enemies[0];
    // A foe that can be hit stops the wait while the buff is still on. An immune one is passed
    // without a hit, and the wait lasts until the buff is gone.
    for (const bool isImmune : {false, true}) {
        SCOPED_TRACE(isImmune);
        const Ref<Recorder> hit = AddRecorder(m_unit, "Hit"), dust = AddRecorder(m_unit, "Dust");
        Put(m_unit, {-2, 6});
        Put(foe, {2, 6});
        foe->m_immunities.m_forceImmunityRate = isImmune;
        m_unit->m_target = foe;
        m_unit->AddBuff("Rolling", m_unit);
        // Read after the buff is given but before a tick, since the extra speed of 1 is expected
        // from the ticks.
        const float speed = m_unit->m_movementSpeedModifiers.m_linear;
        Tick(5);
        EXPECT_EQ(m_unit->m_movementSpeedModifiers.m_linear, speed + 1);
        for (int tick = 0; tick < 200 && hit->m_uses.empty() && m_unit->m_buffManager->HasBuff("Rolling");
             ++tick)
            Tick();
        EXPECT_GT(dust->m_uses.size(), 10u);
        EXPECT_EQ(hit->m_uses.size(), isImmune ? 0 : 1);
        EXPECT_EQ(m_unit->m_buffManager->HasBuff("Rolling"), !isImmune);
        m_unit->RemoveBuff("Rolling");
        EXPECT_EQ(m_unit->m_movementSpeedModifiers.m_linear, speed);
        const size_t hits = hit->m_uses.size();
        // Back within the foe's neighbourhood with the buff gone: a dash that still ran on would
        // hit here.
        Put(m_unit, {0, 6});
        Tick(30);
        EXPECT_EQ(hit->m_uses.size(), hits) << "not after its end";
        // The next round adds recorders under the same names, so these have to go first.
        for (const char* name : {"Hit", "Dust"})
            m_unit->RemoveAbility(name);
    }
}

}  // namespace
}  // namespace Brindlemark
