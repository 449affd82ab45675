/*
 * Flashes, tints and fades a unit by writing its fill colour. The setters change a channel and
 * hand the colour to the animation, while SetAlpha starts a tween instead. UpdateVisualColors then
 * has to run regularly: it counts the remembered durations down, brings the channels back and puts
 * a changed material back when the tints and the fade are over. Outside a battle, or while
 * editing, the flash and the tween are the parts that still move.
 */
#include "battle/units/UnitColors.h"

#include "battle/abilities/Effect.h"
#include "battle/units/AnimationManager.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitQuestions.h"
#include "content/ResourceManager.h"
#include "engine/Renderer.h"
#include "framework/Entity.h"
#include "framework/TweenS.h"

namespace Brindlemark {

bool UnitColors::UpdateVisualColors(float deltaTime) {
    Color& color = m_unit.m_fillColor;
    float& flash = m_unit.m_whiteFlashTweenT;
    bool changed = false;
    flash -= deltaTime;
    if (color.r > 0) {
        // Fades along a curve that is slow at the start: with 0.175 of 0.35 seconds left, left is
        // 0.5, the curve gives 0.75 and red becomes about 0.56. At zero the channel is dark and
        // this block is skipped from then on.
        const float left = std::max(flash / DAMAGE_FLASH_LENGHT, 0.0f);
        color.r = DAMAGE_FLASH_REDCHANNEL_VAL * std::clamp(left * (2 - left), 0.0f, 1.0f);
        changed = true;
    }
    if (!m_unit.m_battleState || m_unit.m_editing) {
        if (!m_alphaTween) return changed;
        color.a = m_alphaTween->currentValue.x;
        m_unit.m_looks.SetShadowAlpha(color.a);
        return true;
    }

    bool active = false;
    for (const size_t channel : {1, 2}) {
        float& value = channel == 1 ? color.g : color.b;
        if (value <= 0) continue;
        active = true;
        m_colorDurations[channel] = std::max(m_colorDurations[channel] - deltaTime, 0.0f);
        if (!m_colorChangeInstant[channel]) {
            // The tint holds until fewer seconds remain than its value, then follows them down.
            // The resurrect flash of 0.9 for 1.1 seconds stays full for 0.2 seconds and fades
            // during the last 0.9.
            value = std::min(m_colorMaxValues[channel], m_colorDurations[channel]);
        } else if (m_colorDurations[channel] <= 0) {
            value = 0;
        }
    }
    if (color.a < 1) {
        active = true;
        m_colorDurations[3] = std::max(m_colorDurations[3] - deltaTime, 0.0f);
        if (!m_colorChangeInstant[3]) {
            // The mirror of the tints: opacity 0.3 set for 2 seconds holds until 0.7 seconds
            // remain, then climbs to 1.
            color.a = std::max(m_colorMaxValues[3], 1 - m_colorDurations[3]);
        } else if (m_colorDurations[3] <= 0) {
            color.a = 1;
        }
        m_unit.m_looks.EnableShadow(color.a > 0);
    }
    // The material stays while a tint or fade is running, so it lasts as long as the colour set
    // with it.
    if (active || !m_unit.m_matChanged) return active || changed;

    m_unit.m_animation->SetSharedMat(
        IsEthereal(&m_unit) ? ResourceManager::GetMaterial("EtherealArtifactUnitMaterial_Material")
                            : m_unit.m_looks.m_baseMat.Get());
    m_unit.m_matChanged = false;
    return changed;
}

void UnitColors::SetVisuals(int colorIndex, float value, float duration, const std::string& materialName,
                            bool instant, Effect* applyingEffect) {
    if (!materialName.empty()) {
        m_unit.m_animation->SetSharedMat(ResourceManager::GetMaterial(materialName + "_Material"));
        m_unit.m_matChanged = true;
    }
    // An index outside the range lands on the nearest channel, so 7 means opacity.
    const auto channel = static_cast<size_t>(std::clamp(colorIndex, 0, 3));
    Color& color = m_unit.m_fillColor;
    float* const channels[] = {&color.r, &color.g, &color.b, &color.a};
    *channels[channel] = value;
    m_colorMaxValues[channel] = value;
    m_colorDurations[channel] = duration;
    m_colorChangeInstant[channel] = instant;
    m_colorEffect[channel] = applyingEffect;
    if (channel == 3) m_unit.m_looks.EnableShadow(value > 0);
    m_unit.m_animation->SetColor(m_unit.m_fillColor);
}

void UnitColors::FlashUnit() {
    // Destroy sets m_removed and takes the animation down.
    if (m_unit.m_removed) return;
    m_unit.m_fillColor.r = DAMAGE_FLASH_REDCHANNEL_VAL;
    m_unit.m_animation->SetColor(m_unit.m_fillColor);
    m_unit.m_whiteFlashTweenT = DAMAGE_FLASH_LENGHT;
}

void UnitColors::SetAlpha(float alpha) {
    if (m_alphaTween) TweenS::RemoveComponent(m_alphaTween);
    // A full change takes half a second; from 1 to 0.4 it takes 0.3.
    const float time = std::abs(m_unit.m_fillColor.a - alpha) * 0.5f;
    m_alphaTween =
        TweenS::AddTween(m_unit.m_entity, TweenStyle::QuadOut, m_unit.m_fillColor.a, alpha, time, 0);
    TweenS::AddTweenEndEventListener(m_alphaTween, {&m_unit, [this](TweenC* tween) {
                                                        m_unit.m_fillColor.a = tween->currentValue.x;
                                                        m_unit.m_animation->SetColor(m_unit.m_fillColor);
                                                        TweenS::RemoveComponent(tween);
                                                        // Cleared so that UpdateVisualColors stops reading a
                                                        // tween that has been removed.
                                                        m_alphaTween = nullptr;
                                                    }});
}

void UnitColors::SetAlphaImmediately(float alpha) {
    // A tween left running would overwrite the new opacity.
    if (m_alphaTween) TweenS::RemoveComponent(m_alphaTween);
    m_alphaTween = nullptr;
    m_unit.m_fillColor.a = alpha;
    m_unit.m_animation->SetColor(m_unit.m_fillColor);
    m_unit.m_looks.SetShadowAlpha(alpha);
}

void UnitColors::SetResurrectColorFlash() {
    SetVisuals(2, RESURRECT_COLOR_INTENSITY, RESURRECT_FLASH_DURATION, {}, false, nullptr);
}

}  // namespace Brindlemark
