/*
 * Applies single effects about dying, corpses, revival and shared health to the units of a
 * skirmish, then checks the units, their groups and the battle's counts. Make builds each effect,
 * Use applies it and Kill supplies the deaths. What follows a death takes time, so Tick(60) stands
 * between a kill and the checks on corpses or revivals. Many expected numbers rest on the
 * fixture's SetUp, which gives own units 50 of 100 health and 40 attack power.
 */
#include "EffectsTest.h"
#include "battle/abilities/BuffManager.h"
#include "battle/units/SideDependantUnitValues.h"
#include "battle/units/UnitGroup.h"
#include "battle/units/UnitObjectPool.h"
#include "common/BattleEffects.h"
#include "engine/Particles.h"
#include "engine/Renderer.h"
#include "framework/ParticleEffectManager.h"

namespace Brindlemark {
namespace {

class DeathEffectsTest : public EffectsTest {
  protected:
    // Calls Die directly instead of dealing damage, so the death does not depend on health or
    // resistances. The tests rely on m_dead being set as soon as this returns.
    static void Kill(Unit* unit) { unit->Die(nullptr, DamageType::Melee, false, false, true); }
    // Counts the particles of all working renderers; the cast yields null for those that are not
    // particle systems. The sum covers the whole scene, so it only means something when compared
    // with an earlier one.
    static size_t Particles() {
        size_t count = 0;
        for (const Engine::Renderer* renderer : Engine::Renderer::Working())
            if (const auto* particles = dynamic_cast<const Engine::ParticleSystem*>(renderer))
                count += particles->Particles().size();
        return count;
    }
};

TEST_F(DeathEffectsTest, EndUnits) {
    Unit* const unit = m_own[0];
    const int foes = m_battle->m_enemyUnitCount;
    const Ref<UnitGroup> group = m_enemies[0]->m_parent;
    const int members = group->m_childAliveCount;
    AddBattleEffects();
    // Burning is put on first so that there is something to clean up when the unit is eaten.
    m_enemies[0]->AddBuff("Burning", unit);
    EXPECT_TRUE(m_enemies[0]->m_sounds.m_inAliveLoop) << "it can be heard";
    Use(Make("ConsumeUnit", "", unit), {m_enemies[0]});
    EXPECT_TRUE(m_enemies[0]->m_removed);
    EXPECT_EQ(group->m_childAliveCount, members - 1) << "nobody is called in its place";
    EXPECT_EQ(m_battle->m_enemyUnitCount, foes - 1);
    EXPECT_FALSE(m_enemies[0]->m_sounds.m_inAliveLoop);
    // Taken right after the unit was eaten. Flames still emitting at that place would change the
    // sum during the 60 ticks below.
    const size_t flames = Particles();
    for (int tick = 0; tick < 60; ++tick) {
        Tick();
        ParticleEffectManager::Update();
    }
    EXPECT_EQ(Particles(), flames) << "nothing burns on where it was eaten";

    Kill(m_enemies[1]);
    Tick(60);
    // A chance of 2 lies above every possible roll from 0 to 1, so the corpse must stay; with 0
    // the same effect must remove it. Neither outcome hangs on luck.
    unit->m_sideDependantValues->m_noCorpseConsumedChance = 2;
    Use(Make("DestroyTargetImmediately", "", unit), {m_enemies[1]});
    EXPECT_FALSE(m_enemies[1]->m_removed);
    unit->m_sideDependantValues->m_noCorpseConsumedChance = 0;
    Use(Make("DestroyTargetImmediately", "", unit), {m_enemies[1]});
    EXPECT_TRUE(m_enemies[1]->m_removed);
    // One was eaten and one killed, which makes two. Destroying the corpse of the second must not
    // count it again.
    EXPECT_EQ(m_battle->m_enemyUnitCount, foes - 2);

    Use(Make("MarkTargetAsDead", R"("dead": "true")", unit), {m_enemies[2]});
    EXPECT_TRUE(m_enemies[2]->m_dead);
    // Without the "dead" value the effect clears the flag that the previous use has set.
    Use(Make("MarkTargetAsDead", "", unit), {m_enemies[2]});
    EXPECT_FALSE(m_enemies[2]->m_dead);

    // The applier dies here, not the unit in the target list.
    Use(Make("DestroyUnit", R"("particleEffect": "Death")", unit), {m_own[1]});
    EXPECT_TRUE(unit->m_dead);
    EXPECT_FALSE(m_own[1]->m_dead);
}

TEST_F(DeathEffectsTest, ShowWhatUnitsDoAsTheyDieButNotWhatTheDeadCarry) {
    AddBattleEffects();
    Unit* const unit = m_own[0];
    unit->AddBuff("Burning", m_enemies[0]);
    Buff* const buff = unit->m_buffManager->m_buffs.At(0);
    // Each row holds whether the unit is dead, the buff that carries the effect, and whether
    // particles must appear. Only a dead unit with a carrying buff shows nothing; a dead one
    // without a buff still does.
    for (const auto& [isDead, carrier, isSeen] :
         {std::tuple(false, buff, true), {true, buff, false}, {true, nullptr, true}}) {
        const Ref<Effect> effect = Make("PlayParticleEffectOnStartPosition",
                                        R"("particleSystemName": "FireExplosion")", unit, unit, carrier);
        const size_t before = Particles();
        // Sets just the flag, without a real death, so that the same unit can serve for every row.
        unit->m_dead = isDead;
        Use(effect);
        EXPECT_EQ(Particles() > before, isSeen) << isDead << (carrier != nullptr);
    }
    unit->m_dead = false;
}

TEST_F(DeathEffectsTest, LeaveCorpsesByChance) {
    for (const auto& [chance, leaves] : {std::pair("1", true), {"0", false}}) {
        Unit* const unit = m_own[leaves ? 0 : 1];
        // The effect is made but not applied: making it must be enough to set the chance. For the
        // first row the values read "corpseSpawnChance": "1".
        Make("DisableCorpseSpawn", R"("corpseSpawnChance": ")" + std::string(chance) + "\"", unit);
        Kill(unit);
        Tick(60);
        EXPECT_EQ(unit->m_corpseIsActive, leaves);
    }
    // The shadow of an eaten corpse is gone; whoever gets it next throws a full one.
    Use(Make("DestroyTargetImmediately", "", m_own[2]), {m_own[0]});
    NewBattle();
    // A single sprite might be one that no corpse has used, so twenty are looked at.
    for (int i = 0; i < 20; ++i) {
        const Engine::SpriteRenderer* shadow = UnitObjectPool::Instance->GetShadowSprite();
        EXPECT_TRUE(shadow->IsEnabled());
        EXPECT_EQ(shadow->m_color, kWhite);
    }
}

TEST_F(DeathEffectsTest, BringUnitsBack) {
    Unit *const unit = m_own[0], *const phoenix = m_own[1], *const lucky = m_own[2], *const mortal = m_own[3];
    const int living = m_battle->m_ownUnitCount;
    Kill(m_own[4]);
    Tick(60);
    // One target is dead and one alive. The dead one returns with 40 health, the applier's attack
    // power; the living one keeps its 50 and is not counted a second time.
    Use(Make("ResurrectUnit", "", unit), {m_own[4], m_own[5]});
    EXPECT_FALSE(m_own[4]->m_dead);
    EXPECT_EQ(m_own[4]->m_uli.health, 40) << "as much as the applier can do";
    EXPECT_EQ(m_own[5]->m_uli.health, 50);
    EXPECT_EQ(m_battle->m_ownUnitCount, living);

    Use(Make("ResurrectUnitOnceOnDeath", "", phoenix));
    Use(Make("PlagueBearerResurrect", R"("resurrectedHealth": "0.3")", lucky));
    // Chance 0 makes this the unit that must stay dead, as a contrast to the two before it.
    Use(Make("PlagueBearerResurrect", R"("resurrectionChance": "0")", mortal));
    for (Unit* each : {phoenix, lucky, mortal})
        Kill(each);
    // All three are dead at first, since coming back needs the ticks that follow.
    EXPECT_TRUE(phoenix->m_dead && lucky->m_dead && mortal->m_dead);
    Tick(60);
    EXPECT_EQ(phoenix->m_uli.health, 100);
    // 0.3 of the maximum of 100. The phoenix, which was given no share, returns with all 100.
    EXPECT_EQ(lucky->m_uli.health, 30);
    EXPECT_TRUE(mortal->m_dead);
    // Two of the three came back, so only the mortal one is missing from the count.
    EXPECT_EQ(m_battle->m_ownUnitCount, living - 1);
    Kill(phoenix);
    Tick(60);
    EXPECT_TRUE(phoenix->m_dead) << "only once";
}

TEST_F(DeathEffectsTest, ArtifactsBringUnitsBackAndOneMore) {
    auto* artifact = New<Artifacts::ArtifactEffect>();
    artifact->m_primaryValue = 1.1f;
    // The share of health to return with: 0.5 of 100 gives the 50 expected below.
    artifact->m_secondaryValue = 0.5f;
    Unit* const unit = m_own[0];
    const Ref<Buff> buff = Buff::Create(UnitDatabase::GetBuff("Stunned"), artifact, unit, 5);
    // Above 1, so that the copy does not depend on luck.
    unit->m_sideDependantValues->m_reconstructArtifactMirrorCopyChance = 1.1f;
    Kill(unit);
    Tick(60);
    // Counted after the death, so that the one group added by the effect sits at index "groups".
    // The ASSERT below protects that access.
    const int groups = BrindlemarkUnitSystem::Get().m_unitGroups.Count();
    Use(Make("ResurrectUnitRandomlyArtifact", "", nullptr, unit, buff));
    EXPECT_EQ(unit->m_uli.health, 50);
    ASSERT_EQ(BrindlemarkUnitSystem::Get().m_unitGroups.Count(), groups + 1);
    const UnitGroup* copy = BrindlemarkUnitSystem::Get().m_unitGroups.At(groups);
    EXPECT_FALSE(copy->m_enemy);
    // The copy stands mirrored across the middle: a unit at x = -3 would have its copy near x = 3,
    // though on the same side of the fight.
    EXPECT_NEAR(UnitsOf(copy)[0]->m_TC->transform->Position().x, -unit->m_TC->transform->Position().x, 0.1f);
    buff->Destroy();
}

TEST_F(DeathEffectsTest, RiseFromTheirCorpses) {
    Unit* const unit = m_own[0];
    const Ref<Effect> rise =
        Make("SummonSkeletonUponBuffTargetsDeath", R"("skeletonGroupName": "SkeletonGroup")", unit);
    // Applied, taken back and applied again, to show that the effect still works after an Undo.
    Use(rise);
    Undo(rise);
    Use(rise);
    Kill(unit);
    Tick(60);
    EXPECT_TRUE(unit->m_removed);
}

TEST_F(DeathEffectsTest, TheCharmedSufferForTheirCharmer) {
    Unit *const charmer = m_own[0], *const charmed = m_enemies[0];
    charmer->m_uli.health = charmed->m_uli.health = 100;
    // SetUp gives only own units a maximum of 100, so the enemy needs it set here.
    charmed->m_uli.maxHealth = 100;
    Use(Make("AssignCharmedAndCharmer", R"("charmedUnitDamage": "0.25")", charmer, charmed));
    charmer->Damage(40, m_enemies[1], DamageType::Melee);
    // Of the 40 damage a quarter, 10, goes to the charmed unit, which falls from 100 to 90; the
    // charmer bears the other 30.
    EXPECT_EQ(charmer->m_uli.health, 70);
    EXPECT_EQ(charmed->m_uli.health, 90);
    ASSERT_EQ(charmed->m_charmerTargets.size(), 1u);
    Kill(charmer);
    // The charmer's death must end the tie, or the charmed unit would keep pointing to a dead one.
    EXPECT_TRUE(charmed->m_charmerTargets.empty());
}

TEST_F(DeathEffectsTest, TheEndlessMarchSharesItsHealth) {
    const SideDependantUnitValues& side = *m_own[0]->m_sideDependantValues;
    std::vector<Ref<Effect>> sync;
    for (Unit* unit : {m_own[0], m_own[1]}) {
        unit->m_uli.health = 100;
        Use(Make("AddEndlessMarchUnitToCommonHPPool", "", unit));
        const Ref<Effect> count = Make("AddUnitToEndlessMarchUnitCount", "", unit);
        // Used twice on purpose: one effect may count its unit only once, so two units give 2 and
        // not 4.
        Use(count);
        Use(count);
        sync.emplace_back(Make("EndlessMarchSyncIndividualHealthToCommonHealth", "", unit));
    }
    EXPECT_EQ(side.m_aliveEndlessMarchUnitCount, 2);
    const auto all = [](const Unit& u) { return 1 - u.m_reduceAllTypeDamageMultipliers.m_rexpo; };
    // Two living units at 0.05 each give 0.1. At 0.5 each they would give 1, but the expected 0.9
    // shows that the reduction is capped.
    ExpectChanges(m_own[2], {{"AddDamageResistancePerAliveEndlessMarchUnit",
                              R"("damageResistancePerAlive": "0.05")", all, 0.1f, true},
                             {"AddDamageResistancePerAliveEndlessMarchUnit",
                              R"("damageResistancePerAlive": "0.5")", all, 0.9f, true}});

    // The pool starts at 200 and loses 95 + 55 = 150. The 50 left are split evenly, so both units
    // get 25, although their own losses would leave them 5 and 45.
    m_own[0]->Damage(95, m_enemies[0], DamageType::Melee);
    m_own[1]->Damage(55, m_enemies[0], DamageType::Melee);
    for (const Ref<Effect>& effect : sync)
        Use(effect);
    EXPECT_EQ(m_own[0]->m_uli.health, 25);
    EXPECT_EQ(m_own[1]->m_uli.health, 25);

    Kill(m_own[0]);
    EXPECT_EQ(side.m_aliveEndlessMarchUnitCount, 1);
    EXPECT_EQ(side.m_endlessMarchUnitHPTotalAmount, 50) << "a dead unit has no health left to take along";
    m_own[1]->Damage(20, m_enemies[0], DamageType::Melee);
    // The pool is emptied by hand while the unit itself still has health. The next sync must
    // therefore kill it and lower the living count to 0.
    m_own[1]->m_sideDependantValues->m_endlessMarchUnitHPTotalAmount = 0;
    Use(sync[1]);
    EXPECT_TRUE(m_own[1]->m_dead);
    EXPECT_EQ(side.m_aliveEndlessMarchUnitCount, 0);
}

TEST_F(DeathEffectsTest, CountDragonStones) {
    for (int i = 0; i < 2; ++i)
        Use(Make("DragonStoneStartEffect", "", nullptr));
    // A death lowers only the count of the living, so 2 starts and 1 death leave 1 alive of 2
    // initialized. Both counts are static and would leak into the next battle if NewBattle did not
    // reset them.
    Use(Make("DragonStoneDeathEffect", "", nullptr));
    EXPECT_EQ(BrindlemarkUnitSystem::DragonStoneAliveCount, 1);
    EXPECT_EQ(BrindlemarkUnitSystem::DragonStoneInitializedAmount, 2);
    NewBattle();
    EXPECT_EQ(BrindlemarkUnitSystem::DragonStoneAliveCount, 0);
    EXPECT_EQ(BrindlemarkUnitSystem::DragonStoneInitializedAmount, 0);
}

}  // namespace
}  // namespace Brindlemark
