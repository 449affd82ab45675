/*
 * Keeps the sideways offset nowhere but in the figure's local position: StandBack writes it
 * through ShowAside, and StepIntoLine reads it back to hand it to a tween.
 */
#include "battle/units/StaggeredRanks.h"

#include "battle/units/BattleTweenProcessor.h"
#include "battle/units/Unit.h"
#include "engine/Renderer.h"
#include "engine/Skeleton.h"
#include "framework/PrefabS.h"

namespace Brindlemark {

void ShowAside(const Unit& unit, float way) {
    if (unit.m_looks.m_prefab) unit.m_looks.m_prefab->p_object->SetLocalPosition({way, 0, 0});
    if (unit.m_looks.m_shadow) unit.m_looks.m_shadow->Owner()->SetLocalPosition({way, 0, 0});
}

void StandBack(const Unit& unit) {
    const PrefabC* figure = unit.m_looks.m_prefab;
    const Engine::SkeletonAnimation* rig = figure ? figure->p_skeletalAnimation.Get() : nullptr;
    if (!rig || !rig->Data()) return;
    // A rig 300 wide at an import scale of 0.01 is moved by 1, to the right for enemies and to the
    // left for others.
    const float third = rig->Data()->Width() * rig->Data()->ImportScale() / 3;
    ShowAside(unit, unit.m_enemy ? third : -third);
}

void StepIntoLine(Unit* unit) {
    const PrefabC* figure = unit->m_looks.m_prefab;
    const float aside = figure ? figure->p_object->LocalPosition().x : 0;
    if (aside != 0) BattleTweenProcessor::AddStepTween(unit, aside);
}

}  // namespace Brindlemark
