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

void WriteBoundsOfFrame(const UISpriteBase* sprite) {
    const Vector4 bounds = sprite->m_frame ? sprite->m_frame->GetUVBounds() : Vector4(0, 1, 0, 1);
    Engine::Properties& shader = sprite->m_overrideMaterial->m_properties;
    shader.SetFloat("_TextureUVBoundsMinX", bounds.x);
    shader.SetFloat("_TextureUVBoundsMaxX", bounds.y);
    shader.SetFloat("_TextureUVBoundsMinY", bounds.z);
    shader.SetFloat("_TextureUVBoundsMaxY", bounds.w);
}

void UICDirectionalFlashEffect::SetMaterialProperties() {
    WriteBoundsOfFrame(m_sprite);
    Engine::Properties& shader = m_sprite->m_overrideMaterial->m_properties;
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

void UICDirectionalFlashEffect::OnSweepEnd() {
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

// --- Other colours

ColorAdjustment ColorAdjustment::Between(const ColorAdjustment& from, const ColorAdjustment& to,
                                         float share) {
    const auto between = [&](float ColorAdjustment::* value) {
        return from.*value + share * (to.*value - from.*value);
    };
    return {Lerp(from.tintColor, to.tintColor, share), between(&ColorAdjustment::tintAmount),
            between(&ColorAdjustment::saturation),     between(&ColorAdjustment::brightness),
            between(&ColorAdjustment::contrast),       between(&ColorAdjustment::alpha)};
}

/// To a sprite that has the shader.
static void Write(const UISpriteBase* sprite, const ColorAdjustment& colors) {
    Engine::Properties& shader = sprite->m_overrideMaterial->m_properties;
    shader.SetColor("_TintColor", colors.tintColor);
    shader.SetFloat("_TintAmount", colors.tintAmount);
    shader.SetFloat("_Saturation", colors.saturation);
    shader.SetFloat("_Brightness", colors.brightness);
    shader.SetFloat("_Contrast", colors.contrast);
    shader.SetFloat("_MainAlpha", colors.alpha);
}

void Apply(UISpriteBase* sprite, const ColorAdjustment& colors) {
    sprite->SetOverrideShader(ResourceManager::GetShader(BM_RESOURCE::BrindlemarkCustomColorAdjust_Shader));
    Write(sprite, colors);
}

void UICTweeningColorEffect::Construct(UIComponent* parent, UISpriteBase* sprite, TweenStyle style,
                                       float seconds, float delay) {
    UICanvas::Construct(parent);
    m_sprite = sprite;
    m_style = style;
    m_seconds = seconds;
    m_delay = delay;
}

void UICTweeningColorEffect::StartEffect(const ColorAdjustment& start, const ColorAdjustment& end) {
    if (!m_sprite) return Destroy();
    m_end = end;
    Apply(m_sprite, start);
    TweenS::RemoveComponent(m_tween, false);
    m_tween = TweenS::AddFloatTween(m_entity, m_style, 0, 1, m_seconds, m_delay,
                                    {this, [this, start, end](float share) {
                                         if (m_sprite && m_sprite->m_overrideMaterial)
                                             Write(m_sprite, ColorAdjustment::Between(start, end, share));
                                     }});
    TweenS::AddTweenEndEventListener(m_tween, {this, &UICTweeningColorEffect::FinishEffect});
}

void UICTweeningColorEffect::FinishEffect() {
    if (!m_tween) return;
    TweenS::RemoveComponent(m_tween, false);
    if (m_sprite && m_sprite->m_overrideMaterial) Write(m_sprite, m_end);
}

void UICTweeningColorEffect::DestroyNow(bool removeFromManager) {
    FinishEffect();
    UICanvas::DestroyNow(removeFromManager);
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
    if (m_sprite && m_sprite->m_overrideMaterial)
        Write(m_sprite, ColorAdjustment::Between(m_start, m_end, std::clamp(_lerp, 0.0f, 1.0f)));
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

// --- A shine that turns

void UICRotatingHighlightEffect::Construct(UIComponent* parent, UISpriteBase* sprite, const Look& look) {
    UICanvas::Construct(parent);
    m_sprite = sprite;
    m_look = look;
    if (!sprite) return;
    sprite->SetOverrideShader(ResourceManager::GetShader(BM_RESOURCE::BrindlemarkRotatingHighlight_Shader));
    WriteBoundsOfFrame(sprite);
    Engine::Properties& shader = sprite->m_overrideMaterial->m_properties;
    shader.SetFloat("_StartOpacity", look.startOpacity);
    shader.SetFloat("_EndOpacity", look.endOpacity);
    shader.SetFloat("_FadeBias", look.fadeBias);
    ShowPhase();
}

void UICRotatingHighlightEffect::ShowPhase() {
    if (m_sprite && m_sprite->m_overrideMaterial)
        m_sprite->m_overrideMaterial->m_properties.SetFloat("_Phase", m_look.startPhase + m_turned);
}

void UICRotatingHighlightEffect::Step() {
    UICanvas::Step();
    if (!m_isRotating || m_look.cycleTime <= 0) return;
    const float turned = Main::m_gameDeltaTime / m_look.cycleTime;
    m_turned += m_look.isClockwise ? -turned : turned;
    m_turned -= std::floor(m_turned);
    ShowPhase();
}

}  // namespace Brindlemark
