#pragma once

#include <span>
#include <vector>

#include "base/Factory.h"
#include "battle/abilities/Effect.h"

namespace Brindlemark {

using EffectMakers = std::span<const Maker<Effect>>;

// The effects that data can name. Each family has its table at the end of its source file.
EffectMakers AbilityControlEffects();
EffectMakers AreaEffects();
EffectMakers AreaTargetEffects();
EffectMakers BuffEffects();
EffectMakers ChainTargetEffects();
EffectMakers ChannelEffects();
EffectMakers DamageEffects();
EffectMakers DeathEffects();
EffectMakers FilterEffects();
EffectMakers ForceEffects();
EffectMakers GrabEffects();
EffectMakers HealEffects();
EffectMakers ImmunityEffects();
EffectMakers JumpEffects();
EffectMakers LineTargetEffects();
EffectMakers PickTargetEffects();
EffectMakers ProjectileEffects();
EffectMakers SignatureEffects();
EffectMakers SpawnEffects();
EffectMakers SpecialTargetEffects();
EffectMakers SpreadingEffects();
EffectMakers StatEffects();
EffectMakers TalentEffects();
EffectMakers TargetEffects();
EffectMakers TeleportEffects();
EffectMakers TransformEffects();
EffectMakers VisualEffects();

std::vector<Maker<Effect>> AllEffects();
/// None for a name that no family has.
Effect* MakeEffect(std::string_view type);

}  // namespace Brindlemark
