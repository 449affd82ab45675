#include "meta/battle/BattleCamera.h"

#include "engine/Pointer.h"
#include "framework/CameraS.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"

namespace Brindlemark {

namespace {

constexpr float kMaxZoom = 2.5f, kZoomedOut = 1.001f;
constexpr float kDamping = 0.82f;  // of movements that go on by themselves, in each frame

Vector2 ScreenSize() {
    return {UIManager::ScreenWidth, UIManager::ScreenHeight};
}

/// Half the view, in units of the world.
Vector2 ViewSize(float orthographicSize) {
    return {orthographicSize * ScreenSize().x / ScreenSize().y, orthographicSize};
}

/// Half the ground that is seen: the camera looks down at it askew.
Vector2 GroundSize() {
    constexpr float kTilt = 1.4142f;
    return ViewSize(CameraS::m_mainCamera->m_size) * Vector2(1, kTilt);
}

}  // namespace

void UIBattleCamera::Construct(State* state, const std::string& tag) {
    UIRootContainer::Construct(state, false, false, false, false, tag);
}

void UIBattleCamera::CreateTouchAreas() {
    if (m_TAC) return;
    UIRootContainer::CreateTouchAreas();
    m_TAC->m_allowSecondary = true;
    m_TAC->m_cancelOtherTouches = false;
    m_TAC->m_maxTouches = 2;
}

void UIBattleCamera::SetupSlowAndZooming(bool enableZooming) {
    m_originalCameraOrthographicSize = CameraS::m_mainCamera->m_size;
    m_touchesEnabled = m_battleStarted = true;
    m_zoomEnabled = enableZooming;
    m_playerIsTouchingSlowDownArea = m_pinching = m_slow = m_returnFromSlowAndZoom = false;
}

void UIBattleCamera::ReturnFromZoomAndSlow() {
    m_touchesEnabled = m_playerIsTouchingSlowDownArea = false;
    m_returnFromSlowAndZoom = true;
}

/// Those that hold the field, and where the first two are.
std::vector<int> UIBattleCamera::FindFingers() {
    std::vector<int> fingers;
    if (!m_touchesEnabled || !m_TAC) return fingers;
    for (const Ref<QLTouch>& touch : TouchAreaS::GetTouchesOnTAC(m_TAC)) {
        const TouchAreaPhase phase = touch->m_primaryPhase;
        if (phase == TouchAreaPhase::ReleaseIn || phase == TouchAreaPhase::ReleaseOut) continue;
        if (fingers.size() < m_touchPositions.size())
            m_touchPositions[fingers.size()] = touch->m_currentPosition;
        fingers.push_back(touch->m_fingerId);
    }
    if (fingers.size() == 1) m_touchPositions[1] = m_touchPositions[0];
    return fingers;
}

void UIBattleCamera::Step() {
    UIRootContainer::Step();
    if (!m_battleStarted) return;
    // One frame with others is only fingers that tremble.
    const std::vector<int> before = std::exchange(m_fingers, FindFingers());
    m_consistentTouchCount = m_fingers == before ? static_cast<int>(m_fingers.size()) : -1;
    DetermineTouchAndZoomModes();
    if (m_zoomEnabled) ProcessZooming();
}

void UIBattleCamera::DetermineTouchAndZoomModes() {
    if (m_consistentTouchCount < 0) return;
    const bool slow = m_consistentTouchCount > 0, pinching = m_consistentTouchCount > 1;
    if (slow != m_slow || pinching != m_pinching) m_firstFrameAfterTouchChange = true;
    m_slow = m_playerIsTouchingSlowDownArea = slow;
    m_pinching = pinching;
}

void UIBattleCamera::ProcessZooming() {
    constexpr float kAutoReturnLimit = 1.125f, kAutoReturnShare = 0.15f, kEndReturnShare = 0.25f;
    constexpr float kStandsStill = 0.001f;
    if (m_returnFromSlowAndZoom) {
        ReturnZoom(kEndReturnShare);
        if (m_actualZoomLevel == 1) m_battleStarted = m_returnFromSlowAndZoom = m_slow = m_pinching = false;
        return;
    }
    if (m_slow) {
        const auto& [first, second] = m_touchPositions;
        Zoom(glm::distance(first, second), (first + second) / 2.0f);
        return;
    }
    ZoomByWheel();
    if (!m_zoomsByWheel && m_actualZoomLevel < kAutoReturnLimit) ReturnZoom(kAutoReturnShare);
    if (glm::length(m_totalDeltaMovement) > kStandsStill * m_originalCameraOrthographicSize) {
        m_totalDeltaMovement *= kDamping;
        MoveCameraWithDelta(-m_totalDeltaMovement);
    } else {
        m_totalDeltaMovement = Vector2(0);
    }
}

/// What lies between the fingers stays there.
void UIBattleCamera::Zoom(float pinchDistance, Vector2 center) {
    constexpr float kMinPinchDistance = 0.25f, kZoomShare = 0.5f;
    const bool isFirst = std::exchange(m_firstFrameAfterTouchChange, false);
    const bool isSettled = m_consistentTouchCount >= 0;
    const float pixelsToWorld = 2 * m_originalCameraOrthographicSize / ScreenSize().y;
    if (!m_pinching || !isSettled) {
        m_zoomDeltaMovement *= kDamping;
    } else if (!isFirst) {
        const float change = (pinchDistance - m_pinchPreviousDistance) /
                             std::max(pinchDistance, kMinPinchDistance * ScreenSize().y);
        m_targetZoomLevel = std::clamp(m_targetZoomLevel + m_actualZoomLevel * change, 1.0f, kMaxZoom);
        m_actualZoomLevel = std::lerp(m_actualZoomLevel, m_targetZoomLevel, kZoomShare);
        const Vector2 place(CameraS::m_mainCamera->Owner()->LocalPosition());
        m_zoomDeltaMovement = (place - ScreenPosToCameraLocalCoord(center)) * change;
    }
    if (!isSettled)
        m_moveDeltaMovement *= kDamping;
    else if (!isFirst)
        m_moveDeltaMovement = (center - m_touchCenterPosPrevious) * pixelsToWorld / m_actualZoomLevel;

    const Vector2 movement = m_zoomDeltaMovement + m_moveDeltaMovement;
    const bool isJump = glm::length(movement) >= m_originalCameraOrthographicSize / 2;
    if (!isJump) m_totalDeltaMovement = movement;
    if (!isFirst) {
        ShowZoomLevel();
        MoveCameraWithDelta(-m_totalDeltaMovement);
    }
    m_pinchPreviousDistance = pinchDistance;
    m_touchCenterPosPrevious = center;
}

/// What lies under the pointer stays there.
void UIBattleCamera::ZoomByWheel() {
    constexpr float kStep = 1.2f, kZoomShare = 0.3f, kIsThere = 0.002f;
    const Vector2 pointer = Engine::Input::Pointer();
    const float turned = m_touchesEnabled ? Engine::Input::Wheel() : 0;
    if (turned != 0 && TouchAreaS::IsTouchable(m_TAC, pointer)) {
        m_targetZoomLevel = std::clamp(m_targetZoomLevel * std::pow(kStep, turned), 1.0f, kMaxZoom);
        m_totalDeltaMovement = Vector2(0);
        m_zoomsByWheel = true;
    }
    if (!m_zoomsByWheel) return;
    m_zoomsByWheel = std::abs(m_targetZoomLevel - m_actualZoomLevel) > kIsThere;
    m_actualZoomLevel =
        m_zoomsByWheel ? std::lerp(m_actualZoomLevel, m_targetZoomLevel, kZoomShare) : m_targetZoomLevel;
    const Vector2 before = ScreenPosToCameraLocalCoord(pointer);
    ShowZoomLevel();
    MoveCameraWithDelta(before - ScreenPosToCameraLocalCoord(pointer));
}

void UIBattleCamera::ReturnZoom(float share) {
    m_targetZoomLevel = 1;
    m_actualZoomLevel = m_actualZoomLevel > kZoomedOut ? std::lerp(m_actualZoomLevel, 1.0f, share) : 1;
    if (m_actualZoomLevel == 1) m_totalDeltaMovement = Vector2(0);
    ShowZoomLevel();
    MoveCameraWithDelta(Vector2(0));
}

void UIBattleCamera::ShowZoomLevel() {
    CameraS::m_mainCamera->m_size = m_originalCameraOrthographicSize / m_actualZoomLevel;
}

/// Never beyond what the whole view shows.
void UIBattleCamera::MoveCameraWithDelta(Vector2 delta) {
    Engine::SceneObject* camera = CameraS::m_mainCamera->Owner();
    const Vector2 limits = ViewSize(m_originalCameraOrthographicSize - CameraS::m_mainCamera->m_size);
    const Vector3 place = camera->LocalPosition();
    const Vector2 moved = glm::clamp(Vector2(place) + delta, -limits, limits);
    camera->SetLocalPosition({moved.x, moved.y, place.z});
}

Vector2 UIBattleCamera::ScreenPosToCameraLocalCoord(Vector2 screenPos) const {
    const Vector2 share = glm::clamp(screenPos / ScreenSize(), 0.0f, 1.0f);
    return Vector2(CameraS::m_mainCamera->Owner()->LocalPosition()) +
           ViewSize(CameraS::m_mainCamera->m_size) * (share * 2.0f - 1.0f);
}

Vector3 UIBattleCamera::TouchPosToBattlefieldGroundPos(Vector2 touchPos) {
    const Vector2 share = glm::clamp(touchPos / ScreenSize(), 0.0f, 1.0f);
    const float middle = CameraS::m_mainCameraRotateTC->transform->LocalPosition().y;
    return {GroundSize() * (share * 2.0f - 1.0f) + Vector2(0, middle), 0};
}

Vector3 UIBattleCamera::BattleFieldPosToScreenUIPos(Vector3 position, float zDepth) {
    const float middle = CameraS::m_mainCameraRotateTC->transform->LocalPosition().y;
    const Vector2 share = (Vector2(position) - Vector2(0, middle)) / GroundSize();
    return {glm::clamp(share, -1.0f, 1.0f) * ScreenSize() / 2.0f, zDepth};
}

}  // namespace Brindlemark
