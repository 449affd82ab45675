/*
 * Draws a dashed ring around a unit for each range that its data wants shown, and turns them all
 * together. The rings hang on one entity that is parented to the unit, so a single tween rotates
 * them and removing that entity ends the display.
 */
#include "battle/units/UnitRangeRings.h"

#include "battle/units/DashedRing.h"
#include "battle/units/Unit.h"
#include "framework/Entity.h"
#include "framework/TweenS.h"

namespace Brindlemark {

void UnitRangeRings::CreateRangeVisuals() {
    if (m_unit.m_removed) return;
    // Clearing first keeps repeated calls from stacking rings, and removes old ones even if no
    // range is shown now.
    DeleteRangeVisuals();
    std::vector<float> ranges;
    if (m_unit.m_data->showAbilityRange) ranges.push_back(m_unit.m_baseAbilityRange);
    if (m_unit.m_data->showEffectRange) ranges.push_back(m_unit.m_effectRange);
    if (m_unit.m_data->showProjectileRange) ranges.push_back(m_unit.m_projectileRange);
    if (ranges.empty()) return;
    m_rangeTC = EntityManager::AddEntityWithTC("range");
    m_rangeVisualEntity = m_rangeTC->p_entity;
    TransformS::ParentComponent(m_rangeTC, m_unit.m_TC, Vector3(0));
    float sum = 0;
    for (const float range : ranges) {
        sum += range;
        CreateRangeVisuals(range);
    }
    // Wider rings turn more slowly: ranges 4 and 8 have a mean of 6, which gives 27 + 15 = 42.
    TweenC* turn = TweenS::AddTransformTween(m_rangeTC, TweenedProperty::Rotation, TweenStyle::Linear,
                                             Vector3(0), Vector3(0, 0, -360),
                                             27 + 2.5f * sum / static_cast<float>(ranges.size()), 0, false);
    TweenS::SetAdditionalTweenProperties(turn, -1, false, TweenStyle::Linear);
}

void UnitRangeRings::CreateRangeVisuals(float range) {
    constexpr int kSegments = 360;
    // Wider rings get shorter periods, so dashes stay similar in length. Range 5 gives a period of
    // 18 segments, 11 of them drawn. Above 90 the quotient is 0, and the whole circle becomes one
    // period, which also avoids a modulo by zero.
    const int about = static_cast<int>(kSegments / (4 * range));
    const int period = about > 0 ? about + kSegments % about : kSegments;
    AddDashedRing(m_rangeTC, {.radius = range,
                              .width = 0.215f,
                              .color = "fada5e",
                              .segments = kSegments,
                              .period = period,
                              .dash = RoundToInt32(0.6f * static_cast<float>(period))});
}

void UnitRangeRings::DeleteRangeVisuals() {
    if (m_rangeVisualEntity) EntityManager::RemoveEntity(m_rangeVisualEntity);
    m_rangeVisualEntity = nullptr;
    m_rangeTC = nullptr;
}

}  // namespace Brindlemark
