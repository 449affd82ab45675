#include "ui/widgets/VerticalScrollCamera.h"

#include <algorithm>

#include "engine/Camera.h"
#include "framework/Entity.h"
#include "framework/Main.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"
#include "ui/core/LayerCamera.h"

static constexpr float kScrollCameraDistance = 100;

/// Has its camera show what lies on that component, and nothing else. Answers the part of the screen, in
/// shares of it.
static Rect ShowOnly(const UIComponent* element) {
    Engine::Camera* camera = element->m_camera;
    const Vector2 screen(UIManager::ScreenWidth, UIManager::ScreenHeight);
    const Vector3 place = element->m_TC->transform->Position();
    const Vector2 size = Vector2(element->m_actualWidth, element->m_actualHeight) / screen;
    const Vector2 corner = (1.0f - size) / 2.0f + Vector2(place) / screen;
    camera->m_size = element->m_actualHeight / 2;
    camera->Owner()->SetPosition(place - Vector3(0, 0, kScrollCameraDistance));
    camera->m_viewport = {corner.x, corner.y, size.x, size.y};
    return camera->m_viewport;
}

VerticalScrollCamera::VerticalScrollCamera(UIComponent* parent) : m_parent(parent) {
    GiveOwnCamera(parent, "UI Container Camera");
    m_camera = parent->m_camera;
    const Rect window = ShowOnly(parent);
    m_currentCameraHeight = -m_camera->m_size;
    m_scrollTC = TransformS::AddComponent(parent->m_entity);
    m_scrollTC->transform->SetName("Scroll Transform");
    TransformS::ParentComponent(m_scrollTC, parent->m_TC, Vector3(0));
    m_camera->Owner()->SetParent(m_scrollTC->transform, false);
    m_camera->Owner()->SetLocalPosition({0, 0, -kScrollCameraDistance});

    // The area moves along, so that it is always where the window is.
    parent->RemoveTouchAreas();
    parent->m_TAC = TouchAreaS::AddRectArea(m_scrollTC, m_scrollTC->transform->Name(), parent->m_actualWidth,
                                            parent->m_actualHeight, m_camera);
    TouchAreaC& area = *parent->m_TAC;
    TouchAreaS::AddTouchEventListener(&area, {this, &VerticalScrollCamera::TouchHandler});
    area.m_allowSecondary = area.m_letTouchesThrough = area.m_clip = true;
    const float width = static_cast<float>(UIManager::ScreenWidth),
                height = static_cast<float>(UIManager::ScreenHeight);
    area.m_clipBB = {window.x * width, window.y * height, (window.x + window.width) * width,
                     (window.y + window.height) * height};
    parent->ChildrenInheritParentClip();
}

void VerticalScrollCamera::TouchHandler(TouchAreaC*, TouchAreaPhase phase, bool isSecondary,
                                        const TouchList& touches) {
    using enum TouchAreaPhase;
    if (!m_parent || touches.empty()) return;
    QLTouch& touch = *touches.front();
    // Also where the finger leaves the window.
    if (isSecondary && touch.m_dragged && !touch.m_lockedSecondary)
        TouchAreaS::LockSecondaryTouchArea(&touch);
    m_parent->PreventChildrenHit(touch.m_dragged);
    m_frameDeltaVelocity = phase == Began || phase == RollIn ? 0 : touch.m_deltaPosition.y;
    // The last movement goes on when the finger is gone.
    if (phase != DragEnd && phase != ReleaseIn && phase != ReleaseOut) m_touchRegisteredThisFrame = true;
}

void VerticalScrollCamera::UpdateCameraPosition() {
    constexpr float kKeptSpeed = 0.86f, kSpring = 0.33f, kHardness = 0.4f, kStretch = 0.8f, kFastest = 1.2f;
    const float seconds = Main::GetDeltaTime(), screen = static_cast<float>(UIManager::ScreenHeight);
    if (!m_parent || m_parent->IsRetired() || seconds <= 0) return;
    const float window = m_camera->m_size, top = -window, bottom = std::min(top, window - m_height);
    const float stretch = m_height > 2 * window ? kStretch * screen : 0;
    const float highest = top + stretch, lowest = bottom - stretch;
    float& place = m_currentCameraHeight;

    float speed = -m_frameDeltaVelocity / seconds;
    if (m_touchRegisteredThisFrame) {
        speed = std::clamp(speed, -kFastest * screen, kFastest * screen);
        if (place > top) speed *= (1 - (place - top) / (highest - top)) * kHardness;
        if (place < bottom) speed *= (1 - (bottom - place) / (bottom - lowest)) * kHardness;
    } else {
        speed += m_currentVelocity * kKeptSpeed;
    }
    place = std::clamp(place + seconds * speed, lowest, highest);
    if (!m_touchRegisteredThisFrame && (place > top || place < bottom)) {
        speed = 0;
        place += kSpring * ((place > top ? top : bottom) - place);
    }
    m_currentVelocity = speed;
    m_touchRegisteredThisFrame = false;
    m_frameDeltaVelocity = 0;
    m_scrollTC->transform->SetLocalPosition({0, m_parent->m_actualHeight / 2 + place, 0});
}
