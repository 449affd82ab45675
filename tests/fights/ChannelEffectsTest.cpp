/*
 * Checks effects that are used again on every game tick while a unit channels, by looking at what
 * they pass on to other abilities. The fixture places a unit and its target and registers two
 * recorders, which stand in for the abilities the effects name in their values. A test first
 * creates an effect with Begin, then moves time forward with Channel, and finally reads the
 * recorded target lists for unit, origin and aim. The last test instead lets a buff drive the
 * effect through its own ticks.
 */
#include "EffectsTest.h"
#include "battle/abilities/BuffManager.h"
#include "framework/Main.h"

namespace Brindlemark {
namespace {

/// The unit stands in the middle and its target to the right, two abilities of the unit await their use.
class ChannelEffectsTest : public EffectsTest {
  protected:
    void SetUp() override {
        EffectsTest::SetUp();
        m_unit = m_own[0];
        Put(m_unit, {0, 0});
        m_unit->m_target = m_enemies[0];
        Put(m_enemies[0], {5, 0});
        m_tick = AddRecorder(m_unit, "Tick");
        m_particles = AddRecorder(m_unit, "Particles");
    }
    // The references are dropped before the base class tears down what they were made from.
    void TearDown() override {
        m_tick = m_particles = nullptr;
        m_channel = nullptr;
        EffectsTest::TearDown();
    }
    // The values are appended inside a list of JSON members, so a non-empty string has to start
    // with a comma. Both recorders are emptied, so index 0 is the first use after this call.
    void Begin(const char* type, const std::string& values = {}) {
        m_channel = Make(type, R"("particleTickAbilityName": "Particles")" + values, m_unit, m_unit);
        m_tick->m_uses.clear();
        m_particles->m_uses.clear();
    }
    // Converts seconds to a rounded number of ticks but uses the effect at least once, so the
    // default of 0 means exactly one tick.
    void Channel(float seconds = 0) {
        for (int i = std::max(static_cast<int>(std::round(seconds / Main::m_gameDeltaTime)), 1); i > 0; --i)
            Use(m_channel);
    }
    /// In degrees.
    static float Angle(const UnitApply& aim) {
        return glm::degrees(std::atan2(aim.to.y - aim.from.y, aim.to.x - aim.from.x));
    }

    Unit* m_unit = nullptr;
    // Each entry in m_uses is the target list of one use, oldest first.
    Ref<Recorder> m_tick, m_particles;
    Ref<Effect> m_channel;
};

TEST_F(ChannelEffectsTest, UseAbilitiesOnTheTargetAndTurnThere) {
    for (const char* type : {"UseDragonBreathAbility", "BattleMonkBarrageUpdate", "DragonBreathUpdate",
                             "PlagueVerminsGasUpdate", "WormholePullUpdate"}) {
        for (const float x : {5.0f, -5.0f}) {
            SCOPED_TRACE(std::string(type) + (x > 0 ? " right" : " left"));
            Put(m_enemies[0], {x, 0});
            // Every type gets all four keys, so one string serves the whole loop whichever key a
            // type reads.
            Begin(type, R"(, "breathAbilityName": "Tick", "barrageTickAbilityName": "Tick",
                             "breathTickAbilityName": "Tick", "gasTickAbilityName": "Tick")");
            Channel();
            ASSERT_EQ(m_tick->m_uses.size(), 1u);
            const UnitApply& aim = m_tick->m_uses[0].at(0);
            EXPECT_EQ(aim.unit, m_enemies[0]);
            EXPECT_EQ(aim.to, Vector3(x, 0, 0));
            // Facing is checked for UseDragonBreathAbility, which lacks "Update", and for the
            // types starting with B or D. The gas and wormhole types are left out.
            const bool turns = m_channel->m_type.find("Update") == std::string::npos ||
                               m_channel->m_type.starts_with("B") || m_channel->m_type.starts_with("D");
            if (turns) {
                EXPECT_EQ(m_unit->m_flipped, x < 0);
            }
        }
    }
    // Still channels the last type of the loop, WormholePullUpdate. The newest use must hold as
    // many targets as there have been uses, so the list grows by one per tick.
    Channel(0.5f);
    EXPECT_EQ(m_tick->m_uses.back().size(), m_tick->m_uses.size()) << "whirls add up";
}

TEST_F(ChannelEffectsTest, AimWhereTheTargetWasLast) {
    Begin("UseDragonBreathAbility", R"(, "breathAbilityName": "Tick")");
    Channel();
    // With the target gone, the next use names no unit but keeps the position 5, 0.
    m_unit->m_target = nullptr;
    Channel();
    EXPECT_EQ(m_tick->m_uses.at(1).at(0).unit, nullptr);
    EXPECT_EQ(m_tick->m_uses[1][0].to, Vector3(5, 0, 0));
}

TEST_F(ChannelEffectsTest, BreathsSweepAfterTheirTarget) {
    Begin("DragonBreathUpdate", R"(, "breathTickAbilityName": "Tick", "arcTurningSpeedPerSecond": "30")");
    Channel();
    // The target jumps from 0 to -90 degrees. At 30 degrees per second the breath reaches -60
    // after two seconds, and two more seconds must stop it at -90 rather than carry it on to -120.
    Put(m_enemies[0], {0, -5});
    Channel(2);
    EXPECT_NEAR(Angle(m_tick->m_uses.back()[0]), -60, 1);
    Channel(2);
    EXPECT_NEAR(Angle(m_tick->m_uses.back()[0]), -90, 0.1f);
}

TEST_F(ChannelEffectsTest, ScreamsShowTheUnitNowAndThen) {
    Begin("BansheeScreamUpdate");
    Channel(1);
    int own = 0;
    for (const TargetList& targets : m_particles->m_uses)
        own += targets.at(0).unit == m_unit;
    EXPECT_EQ(m_particles->m_uses.at(0)[0].unit, m_unit);
    // Between four and six uses in one second may target the unit itself, the first one among
    // them.
    EXPECT_NEAR(own, 5, 1);
    EXPECT_EQ(m_particles->m_uses[0][0].from, Vector3(1, 1, 0));
}

TEST_F(ChannelEffectsTest, BarragesSweepToAndFro) {
    Begin("ProjectileBarrageUpdate",
          R"(, "barrageTickAbilityName": "Tick", "pingPongFanningAngle": "30", "offsetZ": "-1")");
    Channel(2);
    // The fanning angle of 30 is the full width, centred on the target at 0 degrees, hence the
    // limits -15 and 15.
    float lowest = 0, highest = 0;
    for (const TargetList& targets : m_tick->m_uses) {
        lowest = std::min(lowest, Angle(targets.at(0)));
        highest = std::max(highest, Angle(targets.at(0)));
        EXPECT_EQ(targets[0].from.z, -1);
    }
    EXPECT_NEAR(lowest, -15, 1);
    EXPECT_NEAR(highest, 15, 1);
}

TEST_F(ChannelEffectsTest, EndWithTheUnitsStrength) {
    // The buff is unending, so its disappearance has to come from the effect it runs on each tick.
    Define(R"("effects": [{"effectID": "blows", "effectType": "BattleMonkBarrageUpdate",
                           "values": {"barrageTickAbilityName": "Tick", "barrageAttackBuffName": "Blows"}}],
              "buffs": [{"name": "Blows", "maxStacks": 1, "values": {"unending": "true"},
                         "onTickEffectIds": ["blows"]}])");
    for (const bool isStunned : {true, false}) {
        m_unit->m_target = m_enemies[0];
        m_unit->AddBuff("Blows", m_unit);
        m_unit->m_buffManager->Update();
        EXPECT_TRUE(m_unit->m_buffManager->HasBuff("Blows"));
        if (isStunned) {
            ++m_unit->m_preventAbilities;
        } else {
            m_unit->m_target = nullptr;
        }
        m_unit->m_buffManager->Update();
        EXPECT_FALSE(m_unit->m_buffManager->HasBuff("Blows"));
        // Lifts the stun so that the second pass loses the buff through the missing target alone.
        m_unit->m_preventAbilities = 0;
    }
}

}  // namespace
}  // namespace Brindlemark
