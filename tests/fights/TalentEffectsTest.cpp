/*
 * Checks effects that change a unit's own numbers: the damage it takes and deals, its ability
 * power, place, tomes and range. A test makes an effect from its type name and a string of values,
 * sets it off with Use, and then reads the unit's fields. The units and the helpers Make, Use and
 * Undo come from EffectsTest.
 */
#include "EffectsTest.h"
#include "battle/abilities/Ability.h"
#include "framework/Main.h"

namespace Brindlemark {
namespace {

class TalentEffectsTest : public EffectsTest {
  protected:
    /// The share of damage that it takes.
    static float Suffers(const Unit* unit) { return unit->m_reduceAllTypeDamageMultipliers.m_rexpo; }
};

TEST_F(TalentEffectsTest, ShieldsHoldUntilTheyBreak) {
    Unit* const unit = m_own[0];
    const Ref<Effect> block = Make("BlockTomeDefenceRegainEffect", R"("defenceMultiplier": "0.5")", unit);
    // A use covers a single hit: 10 damage at 0.5 costs 5 health, so 50 goes to 45 and then 40,
    // and the share is back at 1 after the hit.
    for (int i = 0; i < 2; ++i) {
        Use(block);
        unit->Damage(10, m_enemies[0], DamageType::Melee);
        EXPECT_EQ(unit->m_uli.health, 45 - 5 * i);
        EXPECT_EQ(Suffers(unit), 1);
    }
    Unit* const other = m_own[1];
    // A probability above 1 makes sure that this shield holds.
    Use(Make("CorruptedBlockTomeEffect", R"("applyProbability": "2", "defenceMultiplier": "0.5")", other));
    EXPECT_EQ(Suffers(other), 0.5f);
    const Ref<Effect> weak = Make("CorruptedBlockTomeEffect",
                                  R"("applyProbability": "0.7", "defenceMultiplier": "0.5")", m_own[2]);
    int uses = 0;
    // The loop ends at the first use that leaves no shield. The limit keeps it from running on:
    // 200 successes in a row at 0.7 practically don't happen.
    while (Use(weak), Suffers(m_own[2]) < 1)
        ASSERT_LT(++uses, 200);
    for (int i = 0; i < 20; ++i)
        Use(weak);
    EXPECT_EQ(Suffers(m_own[2]), 1) << "gone for good";
}

TEST_F(TalentEffectsTest, StrikeHardOrWeakly) {
    Unit *const unit = m_own[0], *const foe = m_enemies[0];
    Use(Make("CorruptedCriticalStrikeEffect", R"("potency": "0.25", "critMultiplier": "3")", unit));
    int hard = 0;
    for (int i = 0; i < 400; ++i) {
        // Refilling before each blow lets the damage be read as 1000 minus what is left, and keeps
        // the foe alive for the next one.
        foe->m_uli.maxHealth = foe->m_uli.health = 1000;
        Use(Make("CauseDamage", R"("damageType": "melee")", unit), {foe});
        const float damage = 1000 - foe->m_uli.health;
        EXPECT_TRUE(damage == 20 || damage == 120) << damage;
        hard += damage == 120;
    }
    // 400 blows at 0.25 give 100 hard ones on average with a deviation of about 9, so 30 leaves
    // room for chance.
    EXPECT_NEAR(hard, 100, 30);
}

TEST_F(TalentEffectsTest, ChargesWearOff) {
    Unit* const unit = m_own[0];
    const float tick = Main::m_gameDeltaTime;
    for (const auto& [type, last] :
         {std::pair("SuperChargeAbilityPowerBuff", 0.0f), {"CorruptedSuperChargeDecay", -8.0f}}) {
        const Ref<Buff> buff = Buff::Create(UnitDatabase::GetBuff("Stunned"), unit, unit, 5);
        buff->m_customValueSetPerBuffInstance = 12;
        // An interval of 2.4 ticks ends first at the third use, which takes 5 off the 12. Ten uses
        // hold four whole intervals, as the rest is carried over: 12 - 4 * 5 = -8. The first type
        // stops at 0 instead.
        const Ref<Effect> charge =
            Make(type, R"("decayTickInterval": ")" + std::to_string(2.4f * tick) + "\"", unit, unit, buff);
        std::vector<float> powers;
        for (int i = 0; i < 10; ++i) {
            Use(charge);
            powers.push_back(unit->m_abilityPotencyMultipliers.m_linear);
        }
        EXPECT_EQ(powers[1], 12);
        EXPECT_EQ(powers[2], 7);
        EXPECT_EQ(powers[9], last) << type;
        Undo(charge);
        EXPECT_EQ(unit->m_abilityPotencyMultipliers.m_linear, 0);
        buff->Destroy();
    }
}

TEST_F(TalentEffectsTest, GoBackInTime) {
    Unit* const unit = m_own[0];
    const auto place = [unit] { return ChipmunkProWrapper::ucpBodyGetPos(unit->m_cmb->body); };
    const Vector2 start = place();
    const Ref<Effect> warp = Make("TimeWarpEffect", "", unit);
    ChipmunkProWrapper::ucpBodySetPos(unit->m_cmb->body, {1, 2});
    Use(warp);
    EXPECT_EQ(place(), start);
    ChipmunkProWrapper::ucpBodySetPos(unit->m_cmb->body, {5, 5});
    // The first use also noted where the unit stood before it went back, so this one leads to (1,
    // 2) and not to the start.
    Use(warp);
    EXPECT_EQ(place(), Vector2(1, 2));

    // Units have their abilities before they have a body.
    const Handle<ChipmunkBodyC> body = std::exchange(unit->m_cmb, nullptr);
    const Ref<Effect> early = Make("TimeWarpEffect", "", unit);
    unit->m_cmb = body;
    Use(early);
    EXPECT_LT(glm::distance(place(), start), 0.1f);
}

TEST_F(TalentEffectsTest, LearnTomesInBattle) {
    Unit* const unit = m_own[0];
    Use(Make("AddTomeInRuntime", R"("tomeId": "nothing")", unit));
    Use(Make("AddTomeInRuntime", R"("tomeId": "sharpBlades")", unit));
    EXPECT_EQ(unit->m_attackPowerMultipliers.m_linear, 0.08f);
    // The unknown tome has added nothing, or there would be two.
    ASSERT_EQ(unit->m_tomes.m_onMatchStartEffects.size(), 1u);
    // Cleared so that the 0.08 below can only come from applying the start effects again.
    unit->m_attackPowerMultipliers = FloatArrayWithIDs(3);
    unit->m_cooldownTomeEffectTimeMultiplier = 0;
    Use(Make("ActivateOnStartTomeEffect", "", unit));
    EXPECT_EQ(unit->m_attackPowerMultipliers.m_linear, 0.08f);
    EXPECT_EQ(unit->m_cooldownTomeEffectTimeMultiplier, 1);
}

TEST_F(TalentEffectsTest, SharpshootersReachFarther) {
    auto* talent = New<Artifacts::ArtifactEffect>();
    talent->m_primaryValue = 2;
    for (Unit* unit : {m_own[0], m_own[1]}) {
        unit->m_isRangedUnit = unit == m_own[1];
        // The talent's value of 2 reaches the effect through this buff, since the effect itself is
        // made with a null unit. It adds 2 to the range and turns a projectile speed of 1 into 3.
        const Ref<Buff> buff = Buff::Create(UnitDatabase::GetBuff("Stunned"), talent, unit, 5);
        const float range = unit->m_abilities[0]->m_abilityRange;
        Use(Make("SharpShotRangeSpeedStatUpgrage", "", nullptr, unit, buff), {unit});
        EXPECT_EQ(unit->m_abilities[0]->m_abilityRange - range, unit->m_isRangedUnit ? 2 : 0);
        EXPECT_EQ(unit->m_projectileSpeedMultiplier, unit->m_isRangedUnit ? 3 : 1);
        buff->Destroy();
    }
}

}  // namespace
}  // namespace Brindlemark
