#include "data/Abilities.h"

#include "base/AtClamped.h"
#include "data/Definitions.h"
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

/// When effects of a type are applied among those of one owner.
static int TypeSortOrder(std::string_view type) {
    const auto has = [&](std::string_view part) { return type.find(part) != type.npos; };
    if (has("Target") && has("Effect")) return 100;
    if (has("Damage")) return 1000;
    if (has("MirrorPosition")) return 500;
    if (has("Stealth")) return 600;
    if (has("SwitchTeam")) return 900;
    if (type == "DestroyUnit") return 999999;
    if (type == "DisableSelfImmediately") return 9999999;
    return 300;
}

void EffectDataObject::GetSortOrder() {
    const std::string* chosen = values.Find("sortOrder");
    sortOrder = ParseInt32(chosen ? *chosen : "").value_or(TypeSortOrder(effectType));
}

void AbilityDataObject::Sort() {
    Definitions::SortEffects(effectIds);
}

void ProjectileDataObject::Sort() {
    Definitions::SortEffects(effectIds);
}

void BuffDataObject::Sort() {
    for (std::vector<std::string>* effects : {&onApplyEffectIds, &onTickEffectIds, &onRemoveEffectIds})
        Definitions::SortEffects(*effects);
}

double BattleConfigDataObject::GetBerserkingTimeAddByRank(int rank) {
    if (berserkingTimeAddList.IsNull()) {
        std::vector<double>& list = berserkingTimeAddList.Edit();
        while (const double* time = berserkingTimeAdd.Find(std::to_string(list.size())))
            list.push_back(*time);
    }
    return berserkingTimeAddList->empty() ? 10 : AtClamped(*berserkingTimeAddList, rank);
}

}  // namespace Brindlemark::Data
