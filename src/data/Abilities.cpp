#include "data/Abilities.h"

#include "data/Members.h"

namespace Brindlemark::Data {

RECORD_MEMBERS(EffectDataObject, DataObject, effectID, effectType, values, sortOrder)
RECORD_MEMBERS(AbilityDataObject, DataObject, name, abilitySpeed, cooldown, abilityRange, audioAbilitySingle,
               audioAbilityLoop, audioAbilitySingleGroup, aliveTreshold, animationName, affectMoving,
               singleUse, requireTarget, triggers, onCollisionTypes, effectIds, values)
RECORD_MEMBERS(BuffDataObject, DataObject, name, duration, tickInterval, maxStacks, tags, values,
               onApplyEffectIds, onTickEffectIds, onRemoveEffectIds)
RECORD_MEMBERS(ProjectileDataObject, DataObject, name, projectileType, assetName, speed, highPoint, values,
               effectIds)
RECORD_MEMBERS(BattleConfigDataObject, DataObject, berserkingStart, berserkingTickInterval,
               berserkingIterations, berserkingFinalTick, berserkingTimeAdd, berserkingTimeAddList,
               friendlyTeammateBattles, friendlyGlobalBattles)

}  // namespace Brindlemark::Data
