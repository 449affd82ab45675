/*
 * Checks what effects change in the look of units and on the field: animations, skins, shields,
 * particles and the categories of shapes. The helpers count playing particle systems and active
 * parts of a unit's graphics. Tests take such a count before an effect is used and compare with it
 * afterwards, so they don't depend on what was already there.
 */
#include "EffectsTest.h"
#include "battle/units/AnimationManager.h"
#include "common/BattleEffects.h"
#include "data/Cosmetics.h"
#include "engine/Particles.h"

namespace Brindlemark {
namespace {

/// What there is to see of effects, and nothing else.
class ShownEffectsTest : public EffectsTest {
  protected:
    static int PlayingParticles() {
        return static_cast<int>(std::ranges::count_if(Engine::Renderer::Working(), [](const auto* renderer) {
            const auto* particles = dynamic_cast<const Engine::ParticleSystem*>(renderer);
            return particles && particles->IsPlaying();
        }));
    }
    static int ShownParts(const Unit* unit) {
        return static_cast<int>(std::ranges::count(unit->m_graphicsTransformC->transform->Children(), true,
                                                   [](const auto& child) { return child->IsActive(); }));
    }
};

TEST_F(ShownEffectsTest, AnimateUnits) {
    Unit* unit = m_own[0];
    Use(Make("PlayUnitAnimation", R"("animationName": "Haka")", unit), {unit});
    EXPECT_EQ(unit->m_animation->m_currentAnimation, "Haka");

    Ability& attack = *unit->m_abilities[0];
    const Ref<Effect> rest = Make("PlayAnimationInCoolDownEffect", "", unit);
    // With the whole cooldown still ahead the animation must go on. At half of it the same effect
    // has to bring the idle one, so it must look at the cooldown in each use.
    attack.m_currentCooldown = attack.m_cooldown;
    Use(rest);
    EXPECT_EQ(unit->m_animation->m_currentAnimation, "Haka");
    attack.m_currentCooldown = attack.m_cooldown / 2;
    Use(rest);
    EXPECT_EQ(unit->m_animation->m_currentAnimation, "ActiveIdle");
}

TEST_F(ShownEffectsTest, DressUnitsAnew) {
    Unit* unit = m_own[0];
    // The second form is named in the values of the skin that the unit wears, so it has to be set
    // before the effect is used.
    unit->m_skin->values.Set("additionalPackedSkin", "rival_spearman");
    Use(Make("ChangeUnitSkinToSecondForm", "", unit), {unit});
    EXPECT_EQ(unit->m_skin->skinID, "rival_spearman");
}

TEST_F(ShownEffectsTest, ShowAShieldWhileNothingGetsThrough) {
    Unit* unit = m_own[0];
    const int parts = ShownParts(unit);
    const Ref<Effect> shield =
        Make("BossImmunityShield", R"("shieldAsset": "Barrier_Template", "scale": "2")", unit, unit);
    Use(shield, {unit});
    EXPECT_EQ(ShownParts(unit), parts);
    // The first use showed nothing, as the unit was still open to damage. A reduction of 0.8 is
    // enough for the shield to appear.
    unit->m_reduceAllTypeDamageMultipliers.AddItem(0.8f, 1);
    Use(shield, {unit});
    EXPECT_GT(ShownParts(unit), parts);
    shield->Destroy();
    // The parts are counted after a tick, which leaves the shield until then to vanish.
    Tick();
    EXPECT_EQ(ShownParts(unit), parts);
}

TEST_F(ShownEffectsTest, PlayParticlesOfTheirOwn) {
    AddBattleEffects();
    for (const char* type :
         {"PlayInstancedLaunchParticleSystem", "PlayInstancedParticleSystemToFromPositions"}) {
        const Ref<Effect> effect = Make(type, R"("particleEffect": "FireExplosion")", m_own[0], m_own[0]);
        // Counted anew for each type, because particles of the one before may still be playing.
        const int before = PlayingParticles();
        Use(effect);
        EXPECT_EQ(PlayingParticles(), before) << type << " without targets";
        Use(effect, {m_enemies[0]});
        EXPECT_GT(PlayingParticles(), before) << type;
        effect->Destroy();
    }
}

TEST_F(ShownEffectsTest, FollowTheUnitIntoTheAir) {
    Unit* unit = m_own[0];
    const auto layers = [unit] { return unit->m_cmb->shapes.front().categories; };
    const uint32_t ground = layers();
    // Being in the air changes nothing by itself. The effect has to carry it over to the shape,
    // whose categories the lambda reads afresh each time.
    unit->m_inAir = true;
    EXPECT_EQ(layers(), ground);
    Use(Make("UpdateEtherealUnitVisuals", "", unit, unit));
    EXPECT_NE(layers(), ground);
}

}  // namespace
}  // namespace Brindlemark
