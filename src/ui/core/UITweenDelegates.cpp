/*
 * Builds the tweens that scale or fade a popup through its m_TC. Each method adds the tween and
 * returns it to the caller.
 */
#include "ui/core/UITweenDelegates.h"

#include "engine/Material.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "ui/core/UIComponent.h"

// Shrinking and fading share this time, so both ways out take equally long.
constexpr float kOutSeconds = 0.275f;

TweenC* UITweenDelegates::PopupTweenInDelegate(UIComponent* c) {
    // Starts at three quarters of the size and, being elastic, swings past 1 before it settles.
    return TweenS::AddTransformTween(c->m_TC, TweenedProperty::Scale, TweenStyle::ElasticOut, Vector3(0.75f),
                                     Vector3(1), 0.75f, 0, true);
}

TweenC* UITweenDelegates::PopupTweenOutDelegate(UIComponent* c) {
    return TweenS::AddTransformTween(c->m_TC, TweenedProperty::Scale, TweenStyle::CubicInOut, Vector3(1),
                                     Vector3(0), kOutSeconds, 0, true);
}

TweenC* UITweenDelegates::PopupFadeOutDelegate(UIComponent* c) {
    TweenC* tween = TweenS::AddTransformTween(c->m_TC, TweenedProperty::Alpha, TweenStyle::CubicOut,
                                              Vector3(1), Vector3(0), kOutSeconds, 0, true);
    TweenS::SetTweenAlphaProperties(tween, false, true, true,
                                    Engine::Shader::Find("Framework/Shaders/ColorUnlitTransparent"));
    return tween;
}
