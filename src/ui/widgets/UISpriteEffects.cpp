#include "ui/widgets/UISpriteEffects.h"

#include "base/Numbers.h"
#include "content/ResourceManager.h"
#include "engine/Material.h"
#include "framework/Entity.h"
#include "framework/Main.h"
#include "framework/SpriteS.h"
#include "framework/TweenS.h"
#include "ui/widgets/UISprite.h"

namespace Brindlemark {

// --- Light that passes over

void UICDirectionalFlashEffect::Construct(UIComponent* _parent, UISpriteBase* _sprite) {
    UICanvas::Construct(_parent);
    m_sprite = _sprite;
}

void UICDirectionalFlashEffect::SetupEffect(const FlashSettings& _settings) {
    if (!m_sprite) return;
    m_settings = _settings;
    m_sprite->SetOverrideShader(ResourceManager::GetShader(BM_RESOURCE::BrindlemarkDirectionalFlash_Shader));
    SetMaterialProperties();
    UpdateEffect(0);
}

void UICDirectionalFlashEffect::SetMaterialProperties() {
    const Vector4 bounds = m_sprite->m_frame ? m_sprite->m_frame->GetUVBounds() : Vector4(0, 1, 0, 1);
    Engine::Properties& shader = m_sprite->m_overrideMaterial->m_properties;
    shader.SetFloat("_TextureUVBoundsMinX", bounds.x);
    shader.SetFloat("_TextureUVBoundsMaxX", bounds.y);
    shader.SetFloat("_TextureUVBoundsMinY", bounds.z);
    shader.SetFloat("_TextureUVBoundsMaxY", bounds.w);
    shader.SetColor("_FlashColor", m_settings.color);
    shader.SetFloat("_FlashTintAmount", m_settings.tintAmount);
    shader.SetFloat("_FlashBrightness", m_settings.brightness);
    shader.SetFloat("_FlashGlowiness", m_settings.glowiness);
    shader.SetColor("_FlashBiasColor", m_settings.biasColor);
    shader.SetFloat("_FlashBiasAmount", m_settings.biasAmount);
    shader.SetFloat("_FlashBiasSteepness", m_settings.biasSteepness);
    shader.SetFloat("_FlashDirection", m_settings.direction);
    shader.SetFloat("_FlashLength", m_settings.length);
    shader.SetFloat("_FlashEdgeSteepness", m_settings.edgeSteepness);
}

void UICDirectionalFlashEffect::UpdateEffect(float _progress) {
    if (!m_sprite || !m_sprite->m_overrideMaterial) return;
    const float progress = std::clamp(_progress, 0.0f, 1.0f);
    m_sprite->m_overrideMaterial->m_properties.SetFloat(
        "_FlashStart", m_settings.start + progress * (m_settings.end - m_settings.start));
}

void UICDirectionalFlashEffect::StartEffect() {
    if (!m_sprite) return Destroy();
    const float delay = m_settings.delay + (m_firstTime ? 0 : m_loopDelay);
    m_firstTime = false;
    TweenS::RemoveComponent(m_flashTween, false);
    m_flashTween = TweenS::AddTween(m_entity, m_settings.tweenStyle, 0.0f, 1.0f, m_settings.duration, delay);
    TweenS::AddTweenEndEventListener(m_flashTween, {this, &UICDirectionalFlashEffect::OnSweepEnd});
}

void UICDirectionalFlashEffect::OnSweepEnd(TweenC*) {
    TweenS::RemoveComponent(m_flashTween, false);
    if (!m_settings.repeat) return;
    m_settings.delay = 0;
    StartEffect();
}

void UICDirectionalFlashEffect::StopEffect() {
    m_settings.repeat = false;
    TweenS::RemoveComponent(m_flashTween, false);
    UpdateEffect(1);
    m_firstTime = true;
}

void UICDirectionalFlashEffect::Step() {
    UICanvas::Step();
    if (m_flashTween) UpdateEffect(m_flashTween->currentValue.x);
}

void UICDirectionalFlashEffect::AdjustDelayForWaveTopToReachMidpointAtGivenDelay(float _timeToReachMid) {
    const float way = m_settings.end - m_settings.start;
    const float middle = way == 0 ? 0 : std::clamp(-m_settings.start / way, 0.0f, 1.0f);
    m_settings.delay = std::max(_timeToReachMid - middle * m_settings.duration, 0.0f);
}

void UICDirectionalFlashEffect::Unlink() {
    UICanvas::Unlink();
    m_sprite = nullptr;
}

// --- Colours that pulse

void UICPulsatingColorEffect::Construct(UIComponent* _parent, UISpriteBase* _sprite) {
    UICanvas::Construct(_parent);
    m_sprite = _sprite;
}

void UICPulsatingColorEffect::SetupEffect(float _oneCycleTime, const ColorAdjustment& _start,
                                          const ColorAdjustment& _end, float _startPhase, float _endPhase,
                                          int _repeatCount) {
    if (!m_sprite) return;
    m_cycleTime = _oneCycleTime;
    m_start = _start;
    m_end = _end;
    m_startPhase = _startPhase;
    m_endPhase = _endPhase;
    m_repeatCount = _repeatCount;
    m_sprite->SetOverrideShader(ResourceManager::GetShader(BM_RESOURCE::BrindlemarkCustomColorAdjust_Shader));
    UpdateMaterial(0);
}

void UICPulsatingColorEffect::UpdateMaterial(float _lerp) {
    if (!m_sprite || !m_sprite->m_overrideMaterial) return;
    Engine::Properties& shader = m_sprite->m_overrideMaterial->m_properties;
    const float lerp = std::clamp(_lerp, 0.0f, 1.0f);
    const auto between = [&](float ColorAdjustment::*value) {
        return m_start.*value + lerp * (m_end.*value - m_start.*value);
    };
    shader.SetColor("_TintColor", Lerp(m_start.tintColor, m_end.tintColor, lerp));
    shader.SetFloat("_TintAmount", between(&ColorAdjustment::tintAmount));
    shader.SetFloat("_Saturation", between(&ColorAdjustment::saturation));
    shader.SetFloat("_Brightness", between(&ColorAdjustment::brightness));
    shader.SetFloat("_Contrast", between(&ColorAdjustment::contrast));
}

void UICPulsatingColorEffect::StartEffect() {
    if (!m_sprite) return Destroy();
    m_timer = 0;
    m_currentRepeats = 0;
    m_isRunning = true;
}

void UICPulsatingColorEffect::StopEffect() {
    m_timer = 0;
    m_isRunning = false;
    UpdateMaterial(0);
}

void UICPulsatingColorEffect::Step() {
    UICanvas::Step();
    if (!m_isRunning) return;
    m_timer += Main::m_gameDeltaTime;
    if (m_timer > m_cycleTime) {
        m_timer = std::fmod(m_timer, m_cycleTime);
        if (++m_currentRepeats == m_repeatCount) return StopEffect();
    }
    const float phase = m_startPhase + (m_endPhase - m_startPhase) * m_timer / m_cycleTime;
    UpdateMaterial(0.5f - 0.5f * std::cos(360 * kDegreesToRadians * phase));
}

void UICPulsatingColorEffect::Unlink() {
    UICanvas::Unlink();
    m_sprite = nullptr;
}

}  // namespace Brindlemark
