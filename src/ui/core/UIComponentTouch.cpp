/*
 * Gives a component its touch area and turns the phases that area reports into highlights, hits
 * and releases. CreateTouchAreas registers TouchHandler, which passes each phase to an OnTouch
 * method. Once a roll-out or a release has set m_end, further rolls and releases do nothing until
 * the next touch begins. The remaining methods hand clips, hit prevention, data and scroll freezes
 * along the tree or to listeners.
 */
#include "base/Guard.h"
#include "common/State.h"
#include "engine/Camera.h"
#include "engine/Sdk.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"
#include "ui/core/UIComponent.h"

// --- Touch areas

void UIComponent::CreateTouchAreas() {
    if (m_TAC) return;
    const float factor = m_touchAreaSizeMultipler;
    m_TAC = TouchAreaS::AddRectArea(&*m_TC, m_TC->transform->Name(), m_actualWidth * factor,
                                    m_actualHeight * factor, &*m_camera);
    TouchAreaS::AddTouchEventListener(m_TAC, {this, &UIComponent::TouchHandler});
    m_TAC->m_hasToBeSeen = true;
    // Disable may have come before there was an area to switch off.
    if (m_disabled) m_TAC->m_active = false;
}

// While m_touchable is set, the next layout makes a new area, with TouchHandler as its listener
// again.
void UIComponent::RemoveTouchAreas() {
    TouchAreaS::RemoveArea(m_TAC);
    m_TAC = nullptr;
}

void UIComponent::UpdateCollider() {
    if (!m_TAC) return;
    // Both shapes are kept in step with the size, and the circle reaches over the longer side. At
    // 200 x 100 and a factor of 1.5, the radius is 150 and the rectangle 300 x 150.
    const float factor = m_touchAreaSizeMultipler;
    TouchAreaS::ResizeCircleCollider(m_TAC, factor * std::max(m_actualWidth, m_actualHeight) * 0.5f);
    TouchAreaS::ResizeRectCollider(m_TAC, m_actualWidth * factor, m_actualHeight * factor);
}

void UIComponent::EnableTouchAreas(bool affectChildren) {
    // An area without m_wasActive is left as it is, so enabling a whole tree doesn't switch it on.
    if (m_TAC && m_TAC->m_wasActive) m_TAC->m_active = true;
    for (size_t i = 0; affectChildren && i < m_childs.size(); ++i)
        m_childs[i]->EnableTouchAreas();
}

void UIComponent::DisableTouchAreas(bool affectChildren) {
    if (m_TAC) m_TAC->m_active = false;
    for (size_t i = 0; affectChildren && i < m_childs.size(); ++i)
        m_childs[i]->DisableTouchAreas();
}

// Replaces TouchHandler too, so highlights and hits stop unless the new handler sees to them.
// Without an area the handler is dropped, so call this after CreateTouchAreas.
void UIComponent::SetTouchHandler(TouchEventDelegate handler) {
    if (!m_TAC) return;
    TouchAreaS::RemoveAllTouchEventListeners(m_TAC);
    TouchAreaS::AddTouchEventListener(m_TAC, std::move(handler));
}

void UIComponent::InheritParentClip() {
    if (m_parent) InheritClippingFromUIComponent(m_parent);
}

void UIComponent::InheritClippingFromUIComponent(const UIComponent* componentToInheritFrom) {
    if (!m_TAC) return;
    // The nearest ancestor whose area clips decides; those without an area or a clip are passed
    // over. If there is none, the component keeps the clip it had.
    for (const UIComponent* above = componentToInheritFrom; above; above = above->m_parent) {
        const TouchAreaC* area = above->m_TAC;
        if (!area || !area->m_clip) continue;
        m_TAC->m_clip = true;
        m_TAC->m_clipBB = area->m_clipBB;
        return;
    }
}

void UIComponent::ChildrenInheritParentClip() {
    for (size_t i = 0; i < m_childs.size(); ++i) {
        // The child comes before its own children, which then find its new clip on their way up.
        m_childs[i]->InheritParentClip();
        m_childs[i]->ChildrenInheritParentClip();
    }
}

// Everything below takes its clip from the same component, even where a nearer ancestor has
// another one.
void UIComponent::ChildrenInheritClippingFromUIComponent(const UIComponent* componentToInheritFrom) {
    for (size_t i = 0; i < m_childs.size(); ++i) {
        m_childs[i]->InheritClippingFromUIComponent(componentToInheritFrom);
        m_childs[i]->ChildrenInheritClippingFromUIComponent(componentToInheritFrom);
    }
}

// --- Touches. Callbacks may destroy the component; they all run then, but its looks stay as they are.

void UIComponent::TouchHandler(TouchAreaC*, TouchAreaPhase touchPhase, bool touchIsSecondary,
                               const TouchList& touches) {
    if (m_disabled) return;
    // The list must hold at least one touch.
    QLTouch* touch = touches.front();
    using enum TouchAreaPhase;
    // Rolls and stationary touches count for secondary touches as well, so these phases are sorted
    // out before the others are dropped for them.
    switch (touchPhase) {
        case RollIn:
            return OnTouchRollIn(touch, touchIsSecondary);
        case RollOut:
            return OnTouchRollOut(touch, touchIsSecondary);
        case StationaryIn:
        case StationaryOut:
            return OnTouchStationary(touch, touchPhase == StationaryIn);
        default:
            break;
    }
    if (touchIsSecondary) return;
    switch (touchPhase) {
        case Began:
            return OnTouchBegan(touch);
        case DragStart:
            return OnTouchDragStart(touch);
        case DragEnd:
            return OnTouchDragEnd(touch);
        case MoveIn:
        case MoveOut:
            return OnTouchMove(touch, touchPhase == MoveIn);
        case ReleaseIn:
        case ReleaseOut:
            return OnTouchRelease(touch, touchPhase == ReleaseIn);
        default:
            return;
    }
}

void UIComponent::OnTouchBegan(QLTouch*) {
    m_began = true;
    m_end = false;
    Highlight(true);
    if (d_beganAction) d_beganAction();
}

void UIComponent::OnTouchRelease(QLTouch* touch, bool inside) {
    // The touch rolled out before, and that has already ended the press.
    if (m_end) return;
    // m_preventHit stops only a touch that was dragged, so a plain tap still hits.
    // m_pressesNothing is set when the touch has closed something that this component had opened.
    if (inside && !touch->m_pressesNothing && !(m_preventHit && touch->m_dragged))
        Guarded("hit of the interface", [&] { Hit(touch); });
    if (!IsRetired()) {
        Highlight(false);
        HighlightSecondary(false);
    }
    if (d_releaseAction) d_releaseAction(inside);
    m_end = true;
}

void UIComponent::OnTouchRollIn(QLTouch*, bool secondary) {
    if (m_end) return;
    m_began = true;
    secondary ? HighlightSecondary(true) : Highlight(true);
}

void UIComponent::OnTouchRollOut(QLTouch*, bool secondary) {
    if (m_end) return;
    m_end = true;
    secondary ? HighlightSecondary(false) : Highlight(false);
}

void UIComponent::OnTouchDragStart(QLTouch*) {
    m_dragged = true;
}

void UIComponent::OnTouchDragEnd(QLTouch*) {
    m_dragged = false;
}

// Both highlights write m_isDown, so the later call decides it, even if the other flag is still
// set.
void UIComponent::Highlight(bool value) {
    m_highlight = m_isDown = value;
}

void UIComponent::HighlightSecondary(bool value) {
    m_highlightSecondary = m_isDown = value;
}

void UIComponent::Hit(QLTouch* hittingTouch) {
    m_hit = true;
    m_hittingTouch = hittingTouch;
    // As what was touched, before the action makes something else of it.
    if (isAnalyticsSet)
        Engine::Sdk::analytics->LogEvent("ui_interaction", {{"ui_action", m_uiAction},
                                                            {"ui_location", m_uiLocation},
                                                            {"ui_name", m_uiName},
                                                            {"ui_type", m_uiType}});
    // The state's action runs before d_hitAction, which is called even if the first has retired
    // the component. Name and data are both copied, since the action may replace them.
    if (m_automaticHitStateActionCall && !m_hitStateActionCall.empty()) {
        const std::string action = m_hitStateActionCall;  // the action may give the component another one
        const Any data = m_objectData;
        if (State* state = GetState()) state->CallAction(action, data);
    }
    if (d_hitAction) d_hitAction();
}

void UIComponent::PreventHit(bool value, bool affectChildren) {
    // See OnTouchRelease: this holds back dragged touches only. With affectChildren it reaches the
    // whole tree below, as each child passes it on.
    m_preventHit = value;
    if (affectChildren) PreventChildrenHit(value);
}

void UIComponent::PreventChildrenHit(bool value) {
    for (size_t i = 0; i < m_childs.size(); ++i)
        m_childs[i]->PreventHit(value, true);
}

// --- Actions and listeners

void UIComponent::SetHitStateActionCall(std::string action, Any data) {
    m_hitStateActionCall = std::move(action);
    m_objectData = std::move(data);
}

// Until this has been called, Hit logs nothing.
void UIComponent::SetAnalyticsParams(std::string action, std::string location, std::string name,
                                     std::string type) {
    m_uiAction = std::move(action);
    m_uiLocation = std::move(location);
    m_uiName = std::move(name);
    m_uiType = std::move(type);
    isAnalyticsSet = true;
}

// The link is kept on both sides. Adding a listener twice makes two entries: it then gets the data
// twice, and RemoveListener takes away one of them at a time.
void UIComponent::AddListener(UIComponent* listener) {
    m_listeners.emplace_back(listener);
    listener->m_senders.emplace_back(this);
}

void UIComponent::RemoveListener(UIComponent* listener) {
    const auto removeOne = [](std::vector<Ref<UIComponent>>& list, const UIComponent* component) {
        const auto place = std::find(list.begin(), list.end(), component);
        if (place != list.end()) list.erase(place);
    };
    // The list may hold the last reference, and the listener is still needed after its entry there
    // is gone.
    const Ref<UIComponent> held = listener;
    removeOne(m_listeners, listener);
    removeOne(listener->m_senders, this);
}

void UIComponent::SendToListeners(const Any& data) {
    // Goes by index, as SetObjectData may change the list meanwhile.
    for (size_t i = 0; i < m_listeners.size(); ++i)
        m_listeners[i]->SetObjectData(data);
}

// --- Scrolling

void UIComponent::FreezeParentScroll() {
    for (UIComponent* above = m_parent; above; above = above->m_parent)
        above->FreezeScroll();
}

void UIComponent::UnfreezeParentScroll() {
    for (UIComponent* above = m_parent; above; above = above->m_parent) {
        // Otherwise the canvas could glide on with the speed it had. Unlike freezing, which calls
        // FreezeScroll directly, letting go only sets a flag.
        if (above->IsDerivedScrollableCanvas()) above->StopScrollInertia();
        above->m_unfreezeScroll = true;
    }
}

void UIComponent::FreezeChildrenScroll() {
    for (size_t i = 0; i < m_childs.size(); ++i) {
        // Only scrollable canvases are frozen, but the walk goes on through the other children
        // too, so nested ones are found.
        if (m_childs[i]->IsDerivedScrollableCanvas()) m_childs[i]->FreezeScroll();
        m_childs[i]->FreezeChildrenScroll();
    }
}

void UIComponent::UnfreezeChildrenScroll() {
    for (size_t i = 0; i < m_childs.size(); ++i) {
        UIComponent* child = m_childs[i];
        if (child->IsDerivedScrollableCanvas()) {
            child->StopScrollInertia();
            child->m_unfreezeScroll = true;
        }
        child->UnfreezeChildrenScroll();
    }
}
