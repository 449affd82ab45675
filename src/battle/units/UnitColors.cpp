#include "battle/abilities/Effect.h"
#include "battle/units/AnimationManager.h"
#include "battle/units/HealthBar.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitGroup.h"
#include "battle/units/UnitQuestions.h"
#include "content/ResourceManager.h"
#include "engine/Renderer.h"
#include "framework/Entity.h"
#include "framework/TweenS.h"

namespace Brindlemark {

bool Unit::UpdateVisualColors(float deltaTime) {
    bool changed = false;
    m_whiteFlashTweenT -= deltaTime;
    if (m_fillColor.r > 0) {
        const float left = std::max(m_whiteFlashTweenT / DAMAGE_FLASH_LENGHT, 0.0f);
        m_fillColor.r = DAMAGE_FLASH_REDCHANNEL_VAL * std::clamp(left * (2 - left), 0.0f, 1.0f);
        changed = true;
    }
    if (!m_battleState) {
        if (!m_alphaTween) return changed;
        m_fillColor.a = m_alphaTween->currentValue.x;
        if (m_shadow) m_shadow->m_color.a = std::min(m_fillColor.a, m_shadowAlphaLimit);
        return true;
    }

    bool active = false;
    for (const size_t channel : {1, 2}) {
        float& value = channel == 1 ? m_fillColor.g : m_fillColor.b;
        if (value <= 0) continue;
        active = true;
        m_colorDurations[channel] = std::max(m_colorDurations[channel] - deltaTime, 0.0f);
        if (!m_colorChangeInstant[channel]) {
            value = std::min(m_colorMaxValues[channel], m_colorDurations[channel]);
        } else if (m_colorDurations[channel] <= 0) {
            value = 0;
        }
    }
    if (m_fillColor.a < 1) {
        active = true;
        m_colorDurations[3] = std::max(m_colorDurations[3] - deltaTime, 0.0f);
        if (!m_colorChangeInstant[3]) {
            m_fillColor.a = std::max(m_colorMaxValues[3], 1 - m_colorDurations[3]);
        } else if (m_colorDurations[3] <= 0) {
            m_fillColor.a = 1;
        }
        if (m_shadow) m_shadow->SetEnabled(m_fillColor.a > 0);
    }
    if (active || !m_matChanged) return active || changed;

    m_animation->SetSharedMat(IsEthereal(this)
                                  ? ResourceManager::GetMaterial("EtherealArtifactUnitMaterial_Material")
                                  : m_baseMat.Get());
    m_matChanged = false;
    return false;
}

void Unit::SetVisuals(int colorIndex, float value, float duration, const std::string& materialName,
                      bool instant, Effect* applyingEffect) {
    if (!materialName.empty()) {
        m_animation->SetSharedMat(ResourceManager::GetMaterial(materialName + "_Material"));
        m_matChanged = true;
    }
    const auto channel = static_cast<size_t>(std::clamp(colorIndex, 0, 3));
    float* const channels[] = {&m_fillColor.r, &m_fillColor.g, &m_fillColor.b, &m_fillColor.a};
    *channels[channel] = value;
    m_colorMaxValues[channel] = value;
    m_colorDurations[channel] = duration;
    m_colorChangeInstant[channel] = instant;
    m_colorEffect[channel] = applyingEffect;
    if (channel == 3 && m_shadow) m_shadow->SetEnabled(value > 0);
    m_animation->SetColor(m_fillColor);
}

void Unit::EnableUnitRendering(bool enabled) {
    if (m_shadow) m_shadow->SetEnabled(enabled);
    m_animation->EnableRendering(enabled);
}

void Unit::FlashUnit() {
    if (m_removed) return;
    m_fillColor.r = DAMAGE_FLASH_REDCHANNEL_VAL;
    m_animation->SetColor(m_fillColor);
    m_whiteFlashTweenT = DAMAGE_FLASH_LENGHT;
}

void Unit::StartUpgradeAndFlashAnimation(float targetScale) {
    FlashUnit();
    m_graphicalScale = targetScale;
}

void Unit::SetAlpha(float alpha) {
    if (m_alphaTween) TweenS::RemoveComponent(m_alphaTween);
    const float time = std::abs(m_fillColor.a - alpha) * 0.5f;
    m_alphaTween = TweenS::AddTween(m_entity, TweenStyle::QuadOut, m_fillColor.a, alpha, time, 0);
    TweenS::AddTweenEndEventListener(m_alphaTween, {this, [this](TweenC* tween) {
                                                        m_fillColor.a = tween->currentValue.x;
                                                        m_animation->SetColor(m_fillColor);
                                                        TweenS::RemoveComponent(tween);
                                                        m_alphaTween = nullptr;
                                                    }});
}

void Unit::SetAlphaImmediately(float alpha) {
    if (m_alphaTween) TweenS::RemoveComponent(m_alphaTween);
    m_alphaTween = nullptr;
    m_fillColor.a = alpha;
    m_animation->SetColor(m_fillColor);
    if (m_shadow) m_shadow->m_color.a = std::min(alpha, m_shadowAlphaLimit);
}

void Unit::MakeHealthDisappearAfterSlowdown() {
    if (!m_dead && m_healthBar) m_healthBar->HideFromSlowDown();
}

void Unit::MakeHealthBarInvisibleInstant() {
    if (m_healthBar) m_healthBar->SetVisible(false);
}

void Unit::RemoveHPBar() {
    if (m_healthBar) m_healthBar->Destroy();
    m_healthBar = nullptr;
}

void Unit::AddIndicator(IndicatorTypes type, int id) {
    if (!m_dead && m_indicators) m_indicators->AddIndicator(type, id);
}

void Unit::RemoveIndicator(IndicatorTypes /*type*/, int id) {
    if (m_indicators) m_indicators->DestroyIndicator(id);
}

}  // namespace Brindlemark
