#include "ui/widgets/ScrollableCanvas.h"

#include <algorithm>
#include <cmath>

#include "base/Numbers.h"
#include "engine/Camera.h"
#include "engine/Input.h"
#include "engine/Pointer.h"
#include "framework/Entity.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "ui/core/LayerCamera.h"

using enum RelativeTo;

namespace {

/// The share of a way that is gone in a frame.
constexpr float kGlide = 0.15f, kSpring = 0.382f;
constexpr float kCameraDistance = 500;
/// For each notch, in heights of the screen: it coasts for about six times as far.
constexpr float kWheelSpeed = 0.02f;

Vector2 ScreenSize() {
    return {UIManager::ScreenWidth, UIManager::ScreenHeight};
}

/// How far the mouse wheel was turned over the area: to the right and away from the user.
Vector2 WheelOver(const TouchAreaC* area) {
    const Vector2 turned(Engine::Input::WheelSideways(), Engine::Input::Wheel());
    const bool isOver =
        turned != Vector2(0) && area && TouchAreaS::IsTouchable(area, Engine::Input::Pointer());
    return isOver ? turned : Vector2(0);
}

float HighestSpeed() {
    return 200 * ScreenSize().x / 1024;
}

}  // namespace

void UIScrollableCanvas::Construct(UIComponent* parent, const std::string& tag) {
    UICanvas::Construct(parent, true, tag);
    m_maxScrollInertialY = HighestSpeed();
}

bool UIScrollableCanvas::IsDerivedScrollableCanvas() const {
    return TypeName() != UIScrollableCanvas::kTypeName;
}

// --- Camera

void UIScrollableCanvas::CreateTouchAreas() {
    if (m_TAC) return;
    if (!m_scrollTC) CreateCamera();
    m_TAC =
        TouchAreaS::AddRectArea(m_scrollTC, m_TC->transform->Name(), m_actualWidth, m_actualHeight, m_camera);
    TouchAreaS::AddTouchEventListener(m_TAC, {this, &UIComponent::TouchHandler});
    m_TAC->m_letTouchesThrough = m_TAC->m_allowSecondary = m_TAC->m_clip = true;
    if (m_disabled) m_TAC->m_active = false;
}

void UIScrollableCanvas::CreateCamera() {
    m_scrollTC = TransformS::AddComponent(m_entity);
    m_scrollTC->transform->SetName("Scroll Transform");
    TransformS::ParentComponent(m_scrollTC, m_TC, Vector3(0));
    GiveOwnCamera(this, "UI Container Camera");
    m_camera->Owner()->SetParent(m_scrollTC->transform, false);
}

void UIScrollableCanvas::UpdateUniqueCamera() {
    AdjustCamera();
}

void UIScrollableCanvas::UpdateSpecial() {
    UpdateUniqueCamera();
    UICanvas::UpdateSpecial();
}

const UIScrollableCanvas* UIScrollableCanvas::OuterCanvas() const {
    for (const UIComponent* above = m_parent; above; above = above->m_parent)
        if (const auto* canvas = dynamic_cast<const UIScrollableCanvas*>(above); canvas && canvas->m_scrollTC)
            return canvas;
    return nullptr;
}

/// The camera shows the canvas where it stands on the screen, as far as the window around it reaches.
void UIScrollableCanvas::AdjustCamera() {
    if (!m_scrollTC || !m_camera) return;
    const Vector2 screen = ScreenSize(), size(m_actualWidth, m_actualHeight);
    Vector2 scrolled(0), clipMin(0), clipMax = screen;
    if (const UIScrollableCanvas* outer = OuterCanvas()) {
        scrolled = outer->m_scrollTC->transform->LocalPosition();
        const Rect window = outer->m_camera->m_viewport;
        clipMin = Vector2(window.x, window.y) * screen;
        clipMax = clipMin + Vector2(window.width, window.height) * screen;
    }
    const Vector2 corner = Vector2(m_TC->transform->Position()) - scrolled + (screen - size) / 2.0f;
    const Vector2 cutMin = glm::max(clipMin - corner, Vector2(0));
    const Vector2 cutMax = glm::max(corner + size - clipMax, Vector2(0));
    const Vector2 seen = size - cutMin - cutMax;
    Vector2 share = seen / screen;
    constexpr float kLeast = 0.01f;
    if (share.x <= kLeast) share.x = 0;
    if (share.y <= kLeast) share.y = 0;
    const Vector2 start = (corner + cutMin) / screen;
    const Rect window{start.x, start.y, share.x, share.y};

    m_camera->Owner()->SetLocalPosition({(cutMin - cutMax) / 2.0f / m_zoom, -kCameraDistance});
    m_camera->m_viewport = window;
    m_camera->m_size = seen.y / 2 / m_zoom;
    if (m_TAC) {
        m_TAC->m_clip = true;
        const Vector2 end = start + share;
        m_TAC->m_clipBB = {start.x * screen.x, start.y * screen.y, end.x * screen.x, end.y * screen.y};
    }
    if (window == m_prevClipRect) return;
    m_prevClipRect = window;
    ChildrenInheritParentClip();
}

void UIScrollableCanvas::SetScrollCameraToBeScaledWithTween(TweenC* tween) {
    m_currentCameraTween = tween;
    if (tween && m_camera)
        TweenS::SetCameraToBeScaled(tween, m_camera, m_camera->m_viewport, m_camera->m_size);
}

// --- Layout

void UIScrollableCanvas::FreezeToCamera(UIComponent* component) {
    component->SetRogue();
    m_frozenComponents.emplace_back(component);
}

void UIScrollableCanvas::UpdateChildren() {
    InheritParentClip();
    for (; m_updatedFrozenCount < m_frozenComponents.size(); ++m_updatedFrozenCount) {
        UIComponent* frozen = m_frozenComponents[m_updatedFrozenCount];
        frozen->Update();
        if (frozen->m_TC && m_scrollTC)
            TransformS::ParentComponent(frozen->m_TC, m_scrollTC, frozen->m_TC->transform->LocalPosition());
    }
    const std::vector<Ref<UIComponent>> children = m_childs;
    for (const Ref<UIComponent>& child : children)
        if (std::ranges::find(m_frozenComponents, child) == m_frozenComponents.end()) child->Update();
}

void UIScrollableCanvas::ArrangeContents() {
    UICanvas::ArrangeContents();
    const cpBB& margins = m_actualMargins;
    const Vector2 seen = SeenSize();
    m_rangeMin = {0, -std::max(m_contentHeight + margins.t + margins.b - seen.y, 0.0f)};
    m_rangeMax = {std::max(m_contentWidth + margins.l + margins.r - seen.x, 0.0f), 0};
    m_allowScroll = true;
}

void UIScrollableCanvas::SetZoom(float zoom) {
    m_zoom = zoom;
    SetTouchAreaSizeMultipler(1 / zoom);
    if (m_actualWidth <= 0) return;
    UpdateCollider();
    ArrangeContents();
    AdjustCamera();
}

Vector2 UIScrollableCanvas::BasePosition() const {
    const cpBB& margins = m_actualMargins;
    const Vector2 seen = SeenSize();
    Vector2 base(0);
    if (m_contentWidth > seen.x - margins.l - margins.r)
        base.x = seen.x / 2 + (m_contentCenterX - m_contentWidth / 2) - margins.l;
    if (m_contentHeight > seen.y - margins.t - margins.b)
        base.y = margins.t + (m_contentHeight / 2 + m_contentCenterY - seen.y / 2);
    return base;
}

// --- Where it is

void UIScrollableCanvas::SetScrollPosition(float horizontal, float vertical) {
    m_currentScroll = {horizontal, vertical};
    m_overrideScrollPosition = m_allowScroll = true;
    m_setScrollTarget = nullptr;
    m_scrollToPos = false;
    m_scrollToDelegate = {};
}

void UIScrollableCanvas::SetScrollPositionToChild(UIComponent* child) {
    m_setScrollTarget = child;
    m_overrideScrollPosition = false;
    m_allowScroll = true;
}

void UIScrollableCanvas::ScrollToPosition(float x, float y, Delegate<void()> arrived) {
    const Vector2 from = m_scrollTC ? m_scrollTC->transform->Position() : m_TC->transform->Position();
    m_scrollToPosition = Vector2(x, y) - from;
    m_scrollToDelegate = std::move(arrived);
    m_overrideScrollPosition = false;  // a jump to come would move the start of the way
    m_allowScroll = m_scrollToPos = true;
}

void UIScrollableCanvas::ScrollToChild(const UIComponent* child) {
    if (!m_scrollTC) return;
    const Vector2 place = Vector2(m_TC->transform->Position()) + WindowPositionFor(child);
    ScrollToPosition(place.x, place.y);
}

void UIScrollableCanvas::BringIntoView(const UIComponent* child) {
    const Rect place = child->GetRectInScreenSpace();
    const Vector2 middle(place.x + place.width / 2, place.y + place.height / 2);
    if (!GetRectInScreenSpace().Contains(middle)) ScrollToChild(child);
}

void UIScrollableCanvas::ScrollToYPositionWhileClampingToNormalBounds(float y, Delegate<void()> arrived) {
    const Vector2 from = m_scrollTC ? m_scrollTC->transform->Position() : m_TC->transform->Position();
    const float highest = m_TC->transform->Position().y + BasePosition().y;
    const float middle = std::clamp(y - SeenSize().y / 2, highest + m_rangeMin.y, highest);
    ScrollToPosition(from.x, middle, std::move(arrived));
}

void UIScrollableCanvas::PreventScroll() {
    m_allowScroll = m_scrollToPos = false;
    m_setScrollTarget = nullptr;
    m_scrollInertia = Vector2(0);
}

void UIScrollableCanvas::SetWindowPosition(Vector2 position) {
    TransformS::SetPosition(m_scrollTC, {position, 0});
}

/// Children that asked for it are shown while the window shows a part of them.
static void TellWhoIsSeen(const UIComponent& canvas) {
    for (size_t i = 0; i < canvas.m_childs.size(); ++i) {
        UIComponent* child = canvas.m_childs[i];
        if (!child->m_listenCameraEvents) continue;
        const bool isSeen = child->GetRectInScreenSpace().Overlaps(canvas.GetRectInScreenSpace());
        if (isSeen && !child->m_onCamera) child->EnterCamera();
        if (!isSeen && !child->m_hidden) child->ExitCamera();
    }
}

void UIScrollableCanvas::Step() {
    m_moveDir = MoveDir::None;
    Vector2 turned = m_scrollFrozen ? Vector2(0) : WheelOver(m_TAC);
    if (m_maxScrollInertialX == 0) turned.x = 0;
    if (turned != Vector2(0)) {
        const Vector2 speed = turned * kWheelSpeed * ScreenSize().y;
        m_scrollInertia.x += speed.x;
        m_maxScrollInertialY != 0 ? m_scrollInertia.y += speed.y : m_scrollInertia.x -= speed.y;
        m_allowScroll = true;
        m_scrollToPos = false;
    }
    if (m_scrollTC && m_allowScroll && (!m_scrollFrozen || m_overrideScrollPosition)) {
        constexpr float kTremble = 4;
        const float before = m_scrollTC->transform->LocalPosition().x;
        Scroll();
        const float moved = m_scrollTC->transform->LocalPosition().x - before;
        if (std::abs(moved) >= kTremble) m_moveDir = moved > 0 ? MoveDir::Right : MoveDir::Left;
    }
    if (m_setScrollTarget && m_scrollTC) BringTargetIntoView();
    const TweenC* tween = m_currentCameraTween;
    if (!tween || !tween->m_active || tween->startTime + tween->duration <= tween->currentTime) {
        m_currentCameraTween = nullptr;
        AdjustCamera();
    }
    UICanvas::Step();
    if (!IsRetired()) TellWhoIsSeen(*this);
}

void UIScrollableCanvas::Scroll() {
    const Vector2 base = BasePosition();
    m_position = Vector2(m_scrollTC->transform->LocalPosition()) - base;
    if (std::exchange(m_overrideScrollPosition, false)) {
        m_position = m_currentScroll * Vector2(m_rangeMax.x, m_rangeMin.y);
        SetWindowPosition(base + m_position);
        return;
    }
    if (m_scrollToPos) {
        Glide();
    } else {
        Coast();
    }
    UpdateShares();
}

void UIScrollableCanvas::UpdateShares() {
    m_currentScroll = {m_rangeMax.x > 0 ? m_position.x / m_rangeMax.x : 0,
                       m_rangeMin.y < 0 ? m_position.y / m_rangeMin.y : 0};
}

void UIScrollableCanvas::Glide() {
    const Vector2 step = glm::clamp(m_scrollToPosition * kGlide, -m_maxGlide, m_maxGlide);
    m_scrollToPosition -= step;
    TransformS::Move(m_scrollTC, {step, 0});
    const float left = glm::length(m_scrollToPosition);
    if (left <= 1)
        if (const Delegate<void()> arrived = std::exchange(m_scrollToDelegate, nullptr)) arrived();
    if (left <= 0.01f) m_scrollToPos = false;
}

/// Of a finger that pulls: less and less beyond an end.
float UIScrollableCanvas::Stretched(float speed, float toMin, float toMax, float size, float limit) const {
    if (toMin >= 0 && speed <= 0) return speed * std::max(limit - toMin / size, 0.0f);
    if (toMax <= 0 && speed >= 0) return speed * std::max(limit + toMax / size, 0.0f);
    return speed > 0 ? std::min(speed, toMax) : std::max(speed, toMin);
}

/// Springs back from beyond an end, or runs out before one.
float UIScrollableCanvas::Released(float& speed, float toMin, float toMax) const {
    const float spring = 1 - 0.618f * m_scrollFallOff;
    if (toMin > 0) return kSpring * std::max(speed + toMin * spring, toMin * spring);
    if (toMax < 0) return kSpring * std::min(speed + toMax * spring, toMax * spring);
    if (std::abs(speed) <= 0.001f) return 0;
    speed *= m_scrollFallOff;
    speed = speed > 0 ? std::min(speed, 0.95f * toMax) : std::max(speed, 0.95f * toMin);
    return speed;
}

void UIScrollableCanvas::Coast() {
    const Vector2 most(m_maxScrollInertialX, m_maxScrollInertialY);
    m_scrollInertia = glm::clamp(m_scrollInertia, -most, most);
    const Vector2 toMin = m_rangeMin - m_position, toMax = m_rangeMax - m_position;
    const bool isTouched = m_TAC && m_TAC->m_touchCount > 0;
    Vector2 step;
    if (isTouched) {
        step.x = Stretched(m_scrollInertia.x, toMin.x, toMax.x, m_actualWidth, m_maxStretchAgainsLimitX);
        step.y = Stretched(m_scrollInertia.y, toMin.y, toMax.y, m_actualHeight, m_maxStretchAgainsLimitY);
    } else {
        step.x = Released(m_scrollInertia.x, toMin.x, toMax.x);
        step.y = Released(m_scrollInertia.y, toMin.y, toMax.y);
    }
    if (step != Vector2(0)) {
        TransformS::Move(m_scrollTC, {step, 0});
    } else if (!isTouched) {
        m_allowScroll = false;
    }
}

void UIScrollableCanvas::BringTargetIntoView() {
    const Ref<UIComponent> target = std::exchange(m_setScrollTarget, nullptr);
    if (!target->m_TC) return;
    const Vector2 place = WindowPositionFor(target);
    SetWindowPosition(place);
    m_position = place - BasePosition();
    UpdateShares();
}

Vector2 UIScrollableCanvas::WindowPositionFor(const UIComponent* child) const {
    Vector2 place = m_scrollTC->transform->LocalPosition();
    const Vector2 wanted = child->m_TC->transform->Position() - m_TC->transform->Position();
    const Vector2 base = BasePosition();
    if (m_rangeMin.y < 0) place.y = std::clamp(wanted.y, base.y + m_rangeMin.y, base.y);
    if (m_rangeMax.x > 0) place.x = std::clamp(wanted.x, base.x, base.x + m_rangeMax.x);
    return place;
}

// --- Touches. The window goes against the finger, since the content follows it.

void UIScrollableCanvas::TouchHandler(TouchAreaC* touchArea, TouchAreaPhase phase, bool isSecondary,
                                      const TouchList& touches) {
    using enum TouchAreaPhase;
    UICanvas::TouchHandler(touchArea, phase, isSecondary, touches);
    if (IsRetired() || touches.empty()) return;
    QLTouch* touch = touches.front();
    // Another finger has taken its place: nobody will tell of its release.
    if (phase == RollOut && isSecondary && !touch->m_lockedSecondary) EndDrag();
    if (touches.size() == 1) {
        if (phase == Began || (isSecondary && phase == RollIn && !m_dragStartPosSet)) {
            m_scrollToPos = false;
            m_dragStartPosSet = true;
            m_dragStartPos = touch->m_currentPosition;
            m_drag = touch->m_deltaPosition;
        }
        switch (phase) {
            case RollIn:
                if (isSecondary && !touch->m_lockedSecondary) TouchAreaS::LockSecondaryTouchArea(touch);
                break;
            case MoveIn:
            case MoveOut:
                m_scrollInertia = (m_scrollInertia - touch->m_deltaPosition / m_zoom) * 0.5f;
                if (!std::exchange(m_dragStartPosSet, true)) m_dragStartPos = touch->m_currentPosition;
                m_drag = touch->m_currentPosition - m_dragStartPos;
                break;
            case StationaryIn:
            case StationaryOut:
                m_scrollInertia *= 0.5f;
                break;
            case ReleaseIn:
            case ReleaseOut:
                EndDrag();
                break;
            case DragEnd:
                PreventChildrenHit(false);
                EndDrag();
                break;
            case DragStart:
                // A quick flick may begin and pass the threshold in the same move.
                if (m_drag == Vector2(0)) m_drag = touch->m_currentPosition - m_dragStartPos;
                if (m_drag == Vector2(0)) m_drag = touch->m_deltaPosition;
                StartDrag();
                m_scrollInertia = -touch->m_deltaPosition / m_zoom;
                break;
            default:
                break;
        }
    }
    if (m_passTouchesToScrollableParents) PassOn(phase, isSecondary, touches);
}

void UIScrollableCanvas::StartDrag() {
    m_scrollToPos = false;
    if (m_maxScrollInertialX != 0 || m_maxScrollInertialY != 0) PreventChildrenHit(true);
    if (m_scrollFrozen) return;
    m_allowScroll = true;
    const bool isVertical = std::abs(m_drag.y) > std::abs(m_drag.x);
    if ((isVertical ? m_maxScrollInertialY : m_maxScrollInertialX) == 0) return;
    if (m_freezeParentScrollWhenDragged && !std::exchange(m_parentScrollFrozen, true)) FreezeParentScroll();
    if (m_freezeChildrenScrollWhenDragged && !std::exchange(m_childScrollFrozen, true))
        FreezeChildrenScroll();
}

/// A glide that the touch itself has begun goes on.
void UIScrollableCanvas::EndDrag() {
    m_dragStartPosSet = false;
    if (std::exchange(m_parentScrollFrozen, false)) UnfreezeParentScroll();
    if (std::exchange(m_childScrollFrozen, false)) UnfreezeChildrenScroll();
}

void UIScrollableCanvas::PassOn(TouchAreaPhase phase, bool isSecondary, const TouchList& touches) {
    using enum TouchAreaPhase;
    for (UIComponent* above = m_parent; above; above = above->m_parent) {
        if (!above->IsDerivedScrollableCanvas() || !above->m_TAC) continue;
        // It tells the next one itself.
        const Ref<UIComponent> outer = above;
        outer->m_TAC->m_touchCount = static_cast<int>(touches.size());
        outer->TouchHandler(outer->m_TAC, phase, true, touches);
        const bool hasLeft = phase == ReleaseIn || phase == ReleaseOut || (phase == RollOut && isSecondary);
        if (hasLeft && outer->m_TAC) outer->m_TAC->m_touchCount = 0;
        return;
    }
}

// --- Paths

void UICSeasonProgressBarScrollableCanvas::Construct(UIComponent* parent, const std::string& tag,
                                                     bool allowScrollAtStart) {
    UIScrollableCanvas::Construct(parent, tag);
    m_maxScrollInertialY = 0;
    m_maxScrollInertialX = HighestSpeed();
    m_maxGlide = 0.3f * ScreenSize().x;
    m_scrollFallOff = 0.82f;
    m_maxStretchAgainsLimitX = 0.012f;
    if (!allowScrollAtStart) FreezeScroll();
}

// --- Pages

void UIScrollableSnappingCanvas::Construct(UIComponent* parent, const std::string& tag, int itemCount) {
    UIScrollableCanvas::Construct(parent, tag);
    m_itemCount = itemCount;
    m_maxScrollInertialY = 0;
    m_maxScrollInertialX = HighestSpeed();
}

float UIScrollableSnappingCanvas::PageSpacing() const {
    const float range = m_contentWidth - m_actualWidth + m_actualMargins.l + m_actualMargins.r;
    return m_itemCount > 1 ? range / static_cast<float>(m_itemCount - 1) : 0;
}

void UIScrollableSnappingCanvas::SnapInstantlyToCurrentTargetPage() {
    m_currentPage = m_prevSnapPos = m_currentPage + std::exchange(m_changePage, 0);
    m_position.x = PageSpacing() * static_cast<float>(m_currentPage);
    m_overrideScrollPosition = false;
    if (m_scrollTC) SetWindowPosition({BasePosition().x + m_position.x, m_position.y});
}

void UIScrollableSnappingCanvas::TouchHandler(TouchAreaC* touchArea, TouchAreaPhase phase, bool isSecondary,
                                              const TouchList& touches) {
    using enum TouchAreaPhase;
    if (!m_turnsPagesByDrag) return;
    if (phase == RollOut || phase == ReleaseIn || phase == ReleaseOut) m_isDragging = false;
    if ((phase == MoveIn || phase == MoveOut) && m_drag.x != 0) m_isDragging = true;
    UIScrollableCanvas::TouchHandler(touchArea, phase, isSecondary, touches);
}

void UIScrollableSnappingCanvas::TurnPage(int by) {
    const int page = m_currentPage + by;
    if (page >= 0 && page < m_itemCount) m_changePage = by;
    m_allowScroll = m_wasDragged = true;
    m_drag.x = 0;
}

void UIScrollableSnappingCanvas::Step() {
    const Vector2 turned = m_turnsPagesByDrag ? WheelOver(m_TAC) : Vector2(0);
    const float wheel = turned.y - turned.x;
    if (m_changePage != 0 || wheel != 0) m_allowScroll = true;
    if (m_allowScroll && !m_scrollFrozen && PageSpacing() > 0) Snap(wheel);
    UIScrollableCanvas::Step();
}

void UIScrollableSnappingCanvas::Snap(float wheel) {
    const float spacing = PageSpacing();
    const int page = RoundToInt32(m_position.x / spacing);
    if (std::exchange(m_currentPage, page) != page && d_pageChangeDelegate) d_pageChangeDelegate(page);
    if (m_isDragging) return;
    if (m_changePage == 0 && m_turnsPagesByDrag) {
        const float far = 0.2f * ScreenSize().x;
        if (Engine::Input::WentDown(Engine::Key::Right) || m_drag.x < -far || wheel < 0) {
            TurnPage(1);
        } else if (Engine::Input::WentDown(Engine::Key::Left) || m_drag.x > far || wheel > 0) {
            TurnPage(-1);
        }
    }
    if (m_prevSnapPos != m_currentPage) {
        m_changePage -= (m_changePage > 0) - (m_changePage < 0);
        if (m_changePage == 0 && std::exchange(m_wasDragged, false) && d_dragPageChangeDelegate)
            d_dragPageChangeDelegate(m_currentPage);
    }
    m_prevSnapPos = m_currentPage;
    const float pull = kSpring * (spacing * static_cast<float>(m_currentPage + m_changePage) - m_position.x);
    if (pull != 0) m_scrollInertia.x = (pull + m_scrollInertia.x) * 0.5f;
}

// --- Growing

void UIScaleToContentCanvas::Construct(UIComponent* parent, const std::string& tag, bool shrinkHorizontally,
                                       bool shrinkVertically) {
    UICanvas::Construct(parent, false, tag);
    SetWidth(1, ScreenWidth);
    SetHeight(1, ScreenHeight);
    m_shrinkHorizontally = shrinkHorizontally;
    m_shrinkVertically = shrinkVertically;
}

void UIScaleToContentCanvas::Layout() {
    CalculateReferenceSizes();
    UpdateSize();
    UpdateMargins();
    UpdateChildren();
    if (IsRetired()) return;
    ArrangeContents();
    const cpBB& margins = m_actualMargins;
    const float width = m_contentWidth + margins.l + margins.r,
                height = m_contentHeight + margins.t + margins.b;
    if (m_shrinkHorizontally || width > m_actualWidth) SetWidth(width / ScreenSize().x, ScreenWidth);
    if (m_shrinkVertically || height > m_actualHeight) SetHeight(height / ScreenSize().y, ScreenHeight);
    CalculateReferenceSizes();
    UpdateSize();
    UpdateMargins();
    UpdateAlign();
    UpdateChildrenAlign();
    if (!m_hidden) Draw();
}
