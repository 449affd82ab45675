#pragma once

#include <string>
#include <vector>

#include "base/Object.h"

namespace Brindlemark {

class Unit;

// What deaths and buffs are to the player's hunt contracts: HuntManager hears of the deeds that they amount
// to.

void RegisterKillTriggers(Unit* killed, Unit* killer, bool instaKill, bool killWithReflect);
/// Of two buffs that contracts name.
void RegisterTriggersForBuffSpecialCases(const std::string& buffName, Unit* target, Unit* applier,
                                         bool buffDidApply);
void RegisterBuffSingleTriggers(Unit* target, Unit* applier, const std::vector<int>& buffTags);
/// A buff that several got at once.
void RegisterBuffMultipleTriggers(const std::vector<int>& buffTags, const std::vector<Ref<Unit>>& targets,
                                  Unit* applier);

}  // namespace Brindlemark
