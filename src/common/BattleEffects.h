#pragma once

/// Gives Brindlemark::ParticleEffectManager all effects that battles play by name. A second call does
/// nothing.
void AddBattleEffects();
