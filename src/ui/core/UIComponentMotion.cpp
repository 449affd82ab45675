/*
 * Fades, scales and slides a component by tweens, and closes it after a time or at a touch
 * elsewhere. Each kind of motion has one handle, and a new tween replaces the one in it, so a fade
 * and a slide can run together while two fades can't. Slide shares m_slidAway with StandAt, which
 * lets a layout and a slide work at the same time.
 */
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/Main.h"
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
    // Applied at once, so the start value already shows while the tween waits for change.after to
    // pass.
    setter(from);
    tween = TweenS::AddFloatTween(c->m_entity, change.style, from, change.to, change.seconds, change.after,
                                  std::move(setter));
    TweenS::SetRemoveComponentAtFinish(tween, true);
    if (const Delegate<void()>& then = change.then)
        TweenS::AddTweenEndEventListener(tween, {then.Target(), then});
    return tween;
}

// An object lies within itself; a null object lies within nothing.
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

void UIComponent::SetOpacity(float opacity) {
    // A fade still running would overwrite the value at its next step.
    TweenS::RemoveComponent(m_fadeTween, false);
    m_TC->transform->SetOpacity(opacity);
}

TweenC* UIComponent::ScaleTo(const UIChange& change) {
    // Width and height share one scale, so x alone tells the present one.
    return Begin(m_scaleTween, this, change, m_TC->transform->LocalScale().x,
                 {m_TC, [tc = m_TC](float scale) { TransformS::SetScale(tc, {scale, scale, 1}); }});
}

TweenC* UIComponent::Slide(const UISlide& slide) {
    TweenS::RemoveComponent(m_slideTween, false);
    // Both ends are distances from the place the layout gives, with (0, 0) being that place.
    // Without a start, it goes on from where an interrupted slide has left it.
    const Vector2 from = slide.from.value_or(m_slidAway);
    StandAway(from);
    m_slideTween =
        TweenS::AddVector3Tween(m_entity, slide.style, Vector3(from, 0), Vector3(slide.to, 0), slide.seconds,
                                slide.after, {this, [this](Vector3 way) { StandAway(way); }});
    TweenS::SetRemoveComponentAtFinish(m_slideTween, true);
    if (const Delegate<void()>& then = slide.then)
        TweenS::AddTweenEndEventListener(m_slideTween, {then.Target(), then});
    return m_slideTween;
}

void UIComponent::StandAway(Vector2 way) {
    // Moves by the difference only: from (10, 0) to (25, 0) it goes 15 to the right, wherever the
    // layout has put the component meanwhile.
    TransformS::Move(m_TC, Vector3(way - std::exchange(m_slidAway, way), 0));
}

void UIComponent::FadeWhenClosed(float seconds) {
    SetTweenOut({nullptr, [seconds](UIComponent* c) { return c->FadeTo({.to = 0, .seconds = seconds}); }});
}

void UIComponent::CloseAfter(float seconds) {
    TimerS::CallLater(m_entity, "close", seconds, {this, &UIComponent::Destroy});
}

static int StepsOfMoment() {
    // Rounded down: a moment of 0.25 with steps of 0.1 gives 2.
    return static_cast<int>(TouchAreaS::m_moment / Main::m_dt);
}

void UIComponent::CloseOnTouchElsewhere(UIComponent* opener) {
    m_stepsToTouchElsewhere = StepsOfMoment() + 1;
    m_opener = opener;
}

/// The touch that opened it doesn't count, and the second one of a double tap doesn't close it. Another
/// button does: what that opens would lie below.
void UIComponent::CloseIfTouchedElsewhere() {
    // Needs a counter that is set. If a moment is 2 steps, it starts at 3: the first call ignores
    // every touch, the next two let only a touch on another button close it, and from 0 on a touch
    // anywhere outside does.
    const int steps = *m_stepsToTouchElsewhere;
    if (steps > 0) --*m_stepsToTouchElsewhere;
    if (steps > StepsOfMoment()) return;
    for (const Ref<QLTouch>& touch : TouchAreaS::GetBegunTouches()) {
        const TouchAreaC* area = touch->m_primaryArea;
        if (area && IsWithin(area->m_TC->transform, m_TC->transform)) continue;
        const bool isOnOpener =
            area && m_opener && IsWithin(area->m_TC->transform, m_opener->m_TC->transform);
        // OnTouchRelease then skips the hit, or the opener would open again what this touch
        // closes.
        if (isOnOpener) touch->m_pressesNothing = true;
        // An area that contains the opener isn't another button, and without an opener no area
        // counts as one.
        const bool isOnOther =
            area && m_opener && !isOnOpener && !IsWithin(m_opener->m_TC->transform, area->m_TC->transform);
        if (steps > 0 && !isOnOther) continue;
        m_stepsToTouchElsewhere.reset();
        return Destroy();
    }
}

void UIComponent::ShowOverEverything() {
    // SetCamera comes first, since the overlay call takes the new camera from m_camera.
    SetCamera(CameraS::AddCamera("Over everything", true, Engine::Camera::Clear::DepthOnly), true, true);
    CameraS::SetAsOverlayCamera(m_camera);
}
