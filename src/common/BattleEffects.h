#pragma once

#include <string>
#include <vector>

/// Gives Brindlemark::ParticleEffectManager all effects that battles play by name. A second call does
/// nothing.
void AddBattleEffects();

/// Under which data can ask for them.
std::vector<std::string> BattleEffectNames();
