/*
 * Ties the effect names that battles play to a smaller set of templates, so that many names can
 * share one look. A single constant table holds the pairs, one row for a template and the names
 * that go with it. One function hands the pairs to the particle manager, loading each row's
 * template on the way, and the other only lists the names. Both split the same strings, so a name
 * added to a row reaches the manager and the list together, with no second place to keep in step.
 */
#include "common/BattleEffects.h"

#include <algorithm>
#include <iterator>

#include "base/Text.h"
#include "engine/Resources.h"
#include "engine/Template.h"
#include "framework/ParticleEffectManager.h"

namespace {

/// Templates in assets/effects, and the effects that look like them. Those at the end wait to be drawn.
constexpr struct {
    // The names are one string, parted by single spaces. Where a row runs over several literals,
    // the compiler joins them with nothing between, so each piece but the last has to end in a
    // space: without it, "Blink " and "Cannoneer" would become the one name "BlinkCannoneer". A
    // name put in two rows would be handed over twice, with a different template each time.
    const char *asset, *names;
} kEffects[] = {
    {"DeathEffect",
     "Death DeathLarge SkeletonSpawn DevourerDeath WickerMinionDeath DeathEffectSwampKnightBig "
     "DeathEffectSwampKnightMedium DeathEffectSwampKnightSmall"},
    {"DeathEffectStone",
     "Stone StoneElementalDeath DeathEffectNatureMonolith EarthWardenArmourBroken "
     "StoneElementalDeathSmall StoneElementalDeathMedium GolemExplosionEffect"},
    {"DeathEffectMechanical", "Mechanical DeathEffectClockwork MechanicalHorrorDeathExplosion"},
    {"BurnEffect", "Bleed"},
    {"SmashEffect",
     "Smash SmashRage FacelessSmash GiantToadLandingEffect EternalChampionsLandingEffect "
     "BallistaImpact DevourerSmash NatureBossSmash StompEffectInfernoHog SwampKnightSmashEffect"},
    {"VanishEffect",
     "Vanish Blink CannoneerProjectileLaunch RisenWarriorVanishEffect R31n0ProjectileLaunch "
     "RisenArcherVanishEffect"},
    {"AppearEffect",
     "Appear RisenWarriorAppear PhoenixResurrection Reconstruct ReconstructMirrorSpawn "
     "HolyDragonBreathAttack SolarionTeleportation"},
    {"SurgeOfLightEffect", "SurgeOfLight"},
    {"FrostStormEffect", "FrostBossSmash"},
    {"FrostballProjectileTrailEffect",
     "FrostTrapIdle FrostballTrail FrostBossIdle PhoenixIdleBlue PyrofrostProjectileTrail "
     "FrostProjectileTrail ArcticCatapultProjectileTrailEffect"},
    {"FrostExplosionEffect",
     "FrostTrapExplosion FrostmageExplosion FrostBossProjectileExplosion FrostBossAuraExplosion "
     "IceShatter FrostDragonSwipeEffect FrostDragonBreathAttack FrostDragonFlipEffect "
     "RimelordSmashEffect IcebreakerSmashEffect PhoenixDeathBlue PhoenixSmashBlue "
     "StingerFrostExplosionEffect PyrofrostExplosionEffect"},
    {"CatapultProjectileTrailEffect",
     "CatapultProjectileTrail PlagueThrowerProjectileTrail PlagueThrowerDocProjectileTrail "
     "GolemRollingTrail"},
    {"FireExplosionEffect",
     "FireExplosion SunFireMageProjectileExplosion MoltenAmalgamationBlastEffect "
     "FireBossProjectileExplosion PhoenixSmash PhoenixDeath SmallMeteorImpact "
     "FireBossSmash InfernoHogExplosion"},
    {"FireBreathEffect", "FireDragonBreathAttack GRBFireDragonBreathAttack"},
    {"FireballImpactEffect", "FireballImpactExplosion MeteorImpact"},
    {"BombExplosionEffect", "BombExplosion BlessedBoombotExplosion CannoneerBombExplosionEffect"},
    {"BardIdleEffect", "BardIdle DrummerIdle"},
    {"BarrierHitEffect", "BarrierHit MonsterHunterBarrierHitEffect StunWall"},
    {"ArcaneArrowTrailEffect",
     "ArcaneArrowTrail LichIdle StormcallerAncientIdle LightningSpireIdleEffect "
     "SolarionSpireIdleEffect"},
    {"PlagueExplosionEffect",
     "MushroomExplosion PlagueThrowerProjectileExplosion PlagueThrowerDocProjectileExplosion "
     "PlagueExplosionEffect MandrakePlagueExplosionEffect"},
    {"RatGasEffect", "RatGas"},
    {"PlagueReekEffect", "PlagueReek"},
    {"DeathEffectEthereal",
     "DeathEthereal EffectDeathKnightHalloween NecromancerCastingEffect NecromancerResurrectEffect "
     "SpiritShieldGeneratorConsumeSkullEffect NecroDragonBreathAttack ShadowMancerClone"},
    {"BansheeScreamingEffect", "BansheeScreamingEffect"},
    {"VampireMistEffect", "VampireMist"},
    {"UpgradeUnitField", "UnitUpgradeMastery UpgradeUnitFieldMinor"},
    {"UpgradeUnitField10", "UpgradeUnitFieldMajor"},
    {"MaelstromEffect", "Maelstrom"},
    {"HeadwindEffect", "Headwind"},
    {"MudEffect", "Mud"},
    {"SnareEffect", "Snare"},
    {"DruidHealingEffect",
     "DruidHealingEffect DruidCastingEffect NatureBossIdle LivingBarkRegenerationSparks "
     "VoidboundHealingEffect ArchbishopHealParticleEffect"},
    {"FireBossProjectileTrailEffect",
     "FireBossIdle FireBossProjectileTrail PhoenixIdle InfernoHogProjectileTrail InfernoHogTrail "
     "InfernoHogChargeTrail"},
    {"LightningSpireHitEffect",
     "LightningSpireHitEffect ThunderStoneAttack StormDragonSwipeEffect StormDragonBreathAttack "
     "EffectShockPulse"},
    {"CelestialSpearHitEffect", "CelestialSpearHitEffect QuickBlow"},
    {"BossAppearTeleportEffect", "BossAppears"},
    {"BossVictoryTeleportEffect", "BossFalls"},
    {"BossDefeatTeleportEffect", "BossEscapes"},
    {"AnyEffect",
     "ArcaneArrowHit PlagueThrowerProjectileLaunch PlagueThrowerDocProjectileLaunch "
     "BlessedBombotSparks SoulPylonHitEffect DevourerSpawn ShadowTricksterImpactExplosion "
     "SpiritPantherSparks TideShamanProjectileDestroyed "
     "WinWeaverAuraActivation GRBRoarEffect DisplacerExplosion VoiddragonHitEffect VoiddragonExplosion "
     "HavocHornetHitEffect HydroWaveParticleEffect HydroWaveFoam HydroTidal EffectLifebond "
     "ShockwaveBurst VoiddragonExplosion_2 VoiddragonHitEffect_2"},
};

}  // namespace

// Reads only the constant table, so it works before AddBattleEffects has run and loads no
// templates. The names come in the order of the rows, and each call builds a new list that belongs
// to the caller.
std::vector<std::string> BattleEffectNames() {
    std::vector<std::string> all;
    // The inserter appends, so each row's names follow those of the rows before.
    for (const auto& effect : kEffects)
        std::ranges::copy(Split(effect.names, ' '), std::back_inserter(all));
    return all;
}

// Goes through the table row by row. The first row, for instance, loads "Effects/DeathEffect" once
// and adds it under eight names, from Death to DeathEffectSwampKnightSmall.
void AddBattleEffects() {
    using Brindlemark::ParticleEffectManager;
    // Has to stay ahead of the loop, which gives the manager its first effects.
    ParticleEffectManager::Initialize();
    // The two names bind by position, not by spelling: swapping the members of the struct would
    // make the list of names the path to load.
    for (const auto& [asset, names] : kEffects) {
        // Loaded outside the inner loop, so that all names of a row share one template.
        auto* effect = Engine::Resources::Load<Engine::ObjectTemplate>(std::string("Effects/") + asset);
        for (const std::string& name : Split(names, ' '))
            ParticleEffectManager::AddEffect(effect, name);
    }
}
