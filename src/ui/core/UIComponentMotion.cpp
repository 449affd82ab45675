#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/TimerS.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "ui/core/UIComponent.h"

namespace {

/// In place of the tween before.
TweenC* Begin(Handle<TweenC>& tween, const UIComponent* c, const UIChange& change, float now,
              Delegate<void(float)> setter) {
    TweenS::RemoveComponent(tween, false);
    const float from = change.from.value_or(now);
    setter(from);
    tween = TweenS::AddFloatTween(c->m_entity, change.style, from, change.to, change.seconds, change.after,
                                  std::move(setter));
    TweenS::SetRemoveComponentAtFinish(tween, true);
    if (const Delegate<void()>& then = change.then)
        TweenS::AddTweenEndEventListener(tween, {then.Target(), then});
    return tween;
}

bool IsWithin(const Engine::SceneObject* object, const Engine::SceneObject* whole) {
    while (object && object != whole)
        object = object->Parent();
    return object;
}

}  // namespace

TweenC* UIComponent::FadeTo(const UIChange& change) {
    Engine::SceneObject* object = m_TC->transform;
    return Begin(m_fadeTween, this, change, object->Opacity(),
                 {object, [object](float opacity) { object->SetOpacity(opacity); }});
}

TweenC* UIComponent::ScaleTo(const UIChange& change) {
    return Begin(m_scaleTween, this, change, m_TC->transform->LocalScale().x,
                 {m_TC, [tc = m_TC](float scale) {
                      TransformS::SetScale(tc, {scale, scale, 1});
                  }});
}

void UIComponent::FadeWhenClosed(float seconds) {
    SetTweenOut({nullptr, [seconds](UIComponent* c) { return c->FadeTo({.to = 0, .seconds = seconds}); }});
}

void UIComponent::CloseAfter(float seconds) {
    TimerS::CallLater(m_entity, "close", seconds, {this, &UIComponent::Destroy});
}

void UIComponent::CloseIfTouchedElsewhere() {
    // The touch that opened it doesn't count.
    if (m_touchElsewhere == TouchElsewhere::ClosesFromNextStep) {
        m_touchElsewhere = TouchElsewhere::Closes;
        return;
    }
    for (const QLTouch* touch : TouchAreaS::GetBegunTouches()) {
        const TouchAreaC* area = touch->m_primaryArea;
        if (area && IsWithin(area->m_TC->transform, m_TC->transform)) continue;
        m_touchElsewhere = TouchElsewhere::Leaves;
        return Destroy();
    }
}

void UIComponent::ShowOverEverything() {
    SetCamera(CameraS::AddCamera("Over everything", true, Engine::Camera::Clear::DepthOnly), true, true);
    CameraS::SetAsOverlayCamera(m_camera);
}
