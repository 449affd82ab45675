#include "battle/abilities/SpawnEffects.h"

#include "battle/abilities/EffectTypes.h"
#include "battle/modes/BattleFight.h"
#include "battle/units/Formation.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitGroup.h"

namespace Brindlemark {

void ChangeUnitToSkeleton::ReadValues(Values& values) {
    values.Read("skeletonUnitGroup", m_skeletonUnitGroup);
    values.Read("spawnParticleEffect", m_spawnParticleEffect);
    m_spawnSuccesfulSoundEffect.clear();
    values.Read("spawnSuccessfulSoundEffect", m_spawnSuccesfulSoundEffect);
}

void MergeUnitEffect::ApplyEffectToUnitGroup(UnitGroup* group) {
    const int living = group->m_childAliveCount;
    if (living < 2) return;
    while (group->m_children.size() > 1) {
        const Ref<UnitBase> last = group->m_children.back();
        group->RemoveChild(last);
        last->Destroy();
    }
    group->m_mergeHasBeenApplied = true;
    group->m_childAliveCount = 1;
    group->SetupFormationUsingOverridenUnitAmount(1);
    if (group->m_editing) group->CreateEditPhysics();

    auto* unit = static_cast<Unit*>(group->m_children.front().Get());
    unit->AssignNewFormationPos(group->m_formation->m_formationPositions.front());
    const float others = static_cast<float>(living - 1);
    constexpr int kId = BattleFight::MERGE_STAT_BUFFS_GLOBAL_BUFF_ID;
    unit->AddMaxHealthMultiplierAndRetainHealthPercentage(others, kId);
    unit->m_attackPowerMultipliers.AddOrReplace(others, kId);
    if (group->m_battleState && unit->m_cmb && !unit->m_data->doNotCountTowardsWinCondition)
        (group->m_enemy ? group->m_battleState->m_enemyUnitCount : group->m_battleState->m_ownUnitCount) -=
            living - 1;
}

void MergeUnitEffect::RemoveEffectsFromUnitGroup(UnitGroup* group) {
    if (group->m_childAliveCount != 1 || group->m_group.unitCount <= 1) return;
    group->m_mergeHasBeenApplied = false;
    group->RecreateUnits();
}

EffectMakers SpawnEffects() {
    return {};
}

}  // namespace Brindlemark
