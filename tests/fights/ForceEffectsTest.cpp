/*
 * Applies single force effects to single units and reads the velocity of their physics bodies.
 * Rest brings a unit to a standstill, Strike applies an effect and returns the velocity at once,
 * before any tick can slow it. Velocity times mass gives back the force, which is why the
 * expectations are written as forces. Rest must come before each Strike whose speed is compared,
 * or the motion of the last one would be mixed in.
 */
#include "EffectsTest.h"
#include "battle/abilities/Ability.h"
#include "battle/abilities/BuffManager.h"
#include "battle/modes/ScreenShake.h"

namespace Brindlemark {
namespace {

using namespace ChipmunkProWrapper;

class ForceEffectsTest : public EffectsTest {
  protected:
    // Motion is kept in several places: the unit's knock and push velocities, its flags and state,
    // and the physics body. One left out would carry over into the next case.
    static void Rest(Unit* unit) {
        unit->m_knockVelocity = unit->m_pushVelocity = Vector2(0);
        unit->m_knockVel = unit->m_pushVel = 0;
        unit->m_inAir = unit->m_pushed = false;
        unit->m_locomotionState = UnitLocomotionState::Normal;
        ucpBodySetVel(unit->m_cmb->body, Vector2(0));
    }
    /// The velocity that it gets, when the force comes from the left over two units.
    static Vector2 Strike(Effect* effect, Unit* unit) {
        // The force starts at the origin and the unit is entered as 2 to the right, so a push
        // gives a positive x and a pull a negative one.
        TargetList targets{{unit, Vector3(0), Vector3(2, 0, 0)}};
        effect->Apply(Vector3(0), Vector3(0), targets);
        return ucpBodyGetVel(unit->m_cmb->body);
    }
};

TEST_F(ForceEffectsTest, MoveUnitsByTheirWeight) {
    Unit* const unit = m_enemies[0];
    const float mass = unit->m_cmb->m_mass;
    // The limits in the table, such as 10 not lifting the unit while 100 does, hold for this
    // weight.
    ASSERT_EQ(unit->m_data->unitMass, 10);
    // Immunity takes away its share: 100 at 0.25 leaves 75. A knock is capped at a velocity of 15,
    // so 10000 yields 15 times the mass. A push without a given force gets 11 times the mass, and
    // one of 5 doesn't move the unit at all.
    const struct {
        const char *type, *values;
        float immunity;
        float speed;  ///< times the mass, or the most
        bool flies, slides;
    } cases[] = {
        {"Knockback", R"("force": "100")", 0, 100, true, false},
        {"Knockback", R"("force": "100")", 0.25f, 75, true, false},
        {"Knockback", R"("force": "100")", 1, 0, false, false},
        {"Knockback", R"("force": "10000")", 0, 15 * mass, true, false},
        {"Knockback", R"("force": "10")", 0, 10, false, false},
        {"ShockWaveBurstKnockback", R"("force": "90")", 0, 90, true, false},
        {"ApplyBuffAndKnockback", R"("procChance": "1", "buffName": "Chilled", "knockbackForce": "100")", 0,
         100, true, false},
        {"Pushback", R"("force": "100")", 0, 100, false, true},
        {"Pushback", "", 0, 11 * mass, false, true},
        {"Pushback", R"("force": "5")", 0, 0, false, false},
        {"Pushback", R"("force": "100")", 1, 0, false, false},
    };
    for (const auto& [type, values, immunity, speed, flies, slides] : cases) {
        SCOPED_TRACE(std::string(type) + " " + values);
        Rest(unit);
        unit->m_immunities.m_forceImmunityRate = immunity;
        // A fully immune unit must come out with speed 0 even though this older knock is still
        // stored in it.
        if (immunity >= 1) unit->m_knockVelocity = {9, 0};  // from an earlier blow
        const Ref<Effect> effect = Make(type, values, m_own[0]);
        EXPECT_EQ(effect->TypeName(), type);
        const Vector2 velocity = Strike(effect, unit);
        EXPECT_NEAR(velocity.x * mass, speed, 0.05f);
        EXPECT_NEAR(velocity.y, 0, 1e-3f);
        EXPECT_EQ(unit->m_inAir, flies);
        EXPECT_EQ(unit->m_pushed, slides);
    }
    // Left from the case with a chance of 1. Rest doesn't touch buffs, so it is still there after
    // the later cases.
    EXPECT_TRUE(unit->m_buffManager->HasBuff("Chilled"));
}

TEST_F(ForceEffectsTest, GetWeakerAndPull) {
    Unit* const unit = m_enemies[0];
    const float mass = unit->m_cmb->m_mass;
    // Made once and used three times, because the effect itself remembers its uses: 90, then 90 /
    // 2 = 45, then 90 / 3 = 30. A new one per round would give 90 each time.
    const Ref<Effect> burst = Make("ShockWaveBurstKnockback", R"("force": "90")", m_own[0]);
    for (const float force : {90.0f, 45.0f, 30.0f}) {
        Rest(unit);
        EXPECT_NEAR(Strike(burst, unit).x * mass, force, 0.05f);
    }
    for (const char* type : {"WindWeaverNormalizedKnockback", "WormholePull"}) {
        Rest(unit);
        EXPECT_NEAR(Strike(Make(type, R"("force": "2")", m_own[0]), unit).x * mass, -20, 0.05f) << type;
    }
    // The effect gets no values here. Its strength of 80 comes from the artifact, which it reaches
    // through the buff.
    auto* artifact = New<Artifacts::ArtifactEffect>();
    artifact->m_primaryValue = 80;
    const Ref<Buff> buff = Buff::Create(UnitDatabase::GetBuff("Burning"), artifact, unit, 5);
    Rest(unit);
    // The unit is both source and target. It belongs to the right side, so its own side lies
    // towards positive x.
    Use(Make("PushTowardsOwnSideArtifactPrim", "", unit, unit, buff));
    EXPECT_NEAR(ucpBodyGetVel(unit->m_cmb->body).x * mass, 80, 0.05f);
    buff->Destroy();
}

TEST_F(ForceEffectsTest, SpareThingsThatStandFast) {
    // Copies, so that the flags set below affect these two units and not others with the same
    // data.
    auto* tower = New<UnitData>(*m_enemies[0]->m_data);
    auto* snare = New<UnitData>(*m_enemies[1]->m_data);
    tower->structure = snare->trap = true;
    m_enemies[0]->m_data = tower;
    m_enemies[1]->m_data = snare;
    // The third unit keeps its data, but its body is kinematic, which physics forces don't move.
    ChipmunkProS::SetBodyType(m_enemies[2]->m_cmb, ucpBodyType::KINEMATIC);
    for (const char* type : {"Knockback", "Pushback", "WormholePull"}) {
        for (const size_t i : {0, 1, 2}) {
            Strike(Make(type, R"("force": "100")", m_own[0]), m_enemies[i]);
            EXPECT_FALSE(m_enemies[i]->m_inAir || m_enemies[i]->m_pushed) << type << i;
        }
    }
}

TEST_F(ForceEffectsTest, ShakeTheGround) {
    Unit* const unit = m_enemies[0];
    Use(Make("EarthquakeEffect",
             R"("buffChance": "1", "buffName": "Chilled", "knockBackChance": "1",
                "knockBackForce": "100", "screenShake": "2")",
             m_own[0]),
        {unit});
    EXPECT_TRUE(unit->m_buffManager->HasBuff("Chilled"));
    EXPECT_GT(ucpBodyGetVel(unit->m_cmb->body).y, 1);
    Use(Make("AddScreenShakeEffect", R"("intensity": "0.5")", m_own[0]));
    // The quake's 2 and the further 0.5 add up. The sum is exact because no tick passes in between
    // to let the shaking fade.
    EXPECT_EQ(GameplayCameraScreenShakeState::Intensity(), 2.5f);
}

TEST_F(ForceEffectsTest, ThrownUnitsLandAndGoOn) {
    Unit* const unit = m_enemies[0];
    Rest(unit);
    Strike(Make("Knockback", R"("force": "120")", m_own[0]), unit);
    float highest = 0;
    int ticks = 0;
    // Follows the flight until the unit leaves the knocked state. The limit of 300 ends the loop
    // if it never lands, and the check for 120 then fails.
    for (; unit->m_locomotionState == UnitLocomotionState::Knocked && ticks < 300; ++ticks) {
        Tick();
        // Up is negative z, so the highest point is the smallest value.
        highest = std::min(highest, unit->m_graphicsTransformC->transform->LocalPosition().z);
    }
    EXPECT_LT(highest, -1);
    EXPECT_LT(ticks, 120);
    EXPECT_FALSE(unit->m_inAir);
}

}  // namespace
}  // namespace Brindlemark
