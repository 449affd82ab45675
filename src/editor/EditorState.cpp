/*
 * Runs an editor screen in which one current tool decides what touches mean. TouchHandler passes
 * them to the move, pinch or draw code, or, while there is no tool, to BeginWith, which starts a
 * gesture or handles a tap. Move and pinch merely record finger positions; Execute lets
 * UpdateCameraPosition bring the camera after them step by step. Drawing tools come from keys or
 * button actions and feed the DrawSolution, if there is one. Enter puts the main camera under a
 * transform of this state, and Exit gives it back.
 */
#include "editor/EditorState.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "editor/DrawSolution.h"
#include "editor/GizmoManager.h"
#include "editor/UndoManager.h"
#include "engine/Camera.h"
#include "engine/Collider.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/TransformS.h"
#include "level/LevelManager.h"
#include "ui/core/UIManager.h"

using Engine::Key;
namespace Input = Engine::Input;

namespace Corbeline {

namespace {

/// The one that the drawing tool is held by, which is the same for all editors.
std::optional<Key> g_drawKey;

// The result depends on the camera: the same screen position gives another place once the view has
// moved or zoomed.
Vector2 WorldPos(Vector2 screenPos) {
    return CameraS::OnPlane(screenPos, 0);
}

Vector2 PositionOf(const TouchList& touches, size_t index) {
    return touches[index]->m_currentPosition;
}

bool HasEnded(const QLTouch& touch) {
    // A cancelled touch counts as ended, so that a stroke it interrupts is closed as well.
    return touch.m_phase == Engine::TouchPhase::Ended || touch.m_phase == Engine::TouchPhase::Canceled;
}

/// The finger itself, which knows more than the touch.
Engine::Touch FingerOf(const QLTouch& touch) {
    for (const Engine::Touch& finger : Input::Touches()) {
        if (finger.finger == touch.m_fingerId) return finger;
    }
    // When the finger isn't listed, the caller gets a default touch instead of an error.
    return {};
}

}  // namespace

void EditorState::Construct(const Brindlemark::IBmState& shared) {
    m_movePos = Vector2(UIManager::ScreenWidth, UIManager::ScreenHeight) * 0.5f;
    m_fingerRadius = TouchAreaS::m_fingerRadius;
    BmState::Construct(shared);
    SetAction(ACTION_CLOSE, {this, &EditorState::Close});
    SetAction(ACTION_UNDO, {this, &EditorState::Undo});
    SetAction(ACTION_REDO, {this, &EditorState::Redo});
    for (const char* key : {ACTION_ADD_PRESSED, ACTION_ADD_RELEASED, ACTION_SUB_PRESSED, ACTION_SUB_RELEASED})
        SetAction(key, {this, &EditorState::HandleDrawActions});
}

void EditorState::Enter() {
    BmState::Enter();
    CreateEditorCamera();
    CreateEditorTouchArea();
    if (m_drawSolution) m_drawSolution->Initialize();
}

void EditorState::Execute() {
    BmState::Execute();
    // The base class's step can retire this state, and then neither keys nor camera may be handled
    // any more.
    if (IsRetired()) return;
    const GraphElements& selected = GizmoManager::GetSelection();
    if (!selected.empty() && selected.front()->IsRetired()) GizmoManager::Update();  // its level has ended
    StepKeys();
    UpdateCameraPosition();
}

void EditorState::Exit() {
    // Closes an open stroke first, so that its outline goes and the level gets its layer items.
    if (m_drawing) EndStroke();
    GizmoManager::ClearSelection();
    GizmoManager::Update();
    // The camera hangs under a transform on the state's entity, so it returns to its usual parent
    // before the base class exits.
    DestroyEditorCamera();
    BmState::Exit();
}

void EditorState::StepKeys() {
    // Whatever else happens, and also when another screen was open meanwhile: else the tool would stay.
    if (g_drawKey && !Input::IsDown(*g_drawKey)) {
        // HandleDrawActions ignores a release that doesn't belong to the current tool, so this
        // does no harm if the press had no effect.
        HandleDrawActions(*g_drawKey == Key::LeftShift ? ACTION_ADD_RELEASED : ACTION_SUB_RELEASED);
        g_drawKey.reset();
    }
    // A larger multiplier makes the steps finer: 50 gives steps of 2. They repeat for as long as a
    // zoom key is held.
    const float step = 100 / CameraS::m_mainCameraDistanceMultipler;
    const float wheel = m_editorCameraIsFixed ? 0 : Input::Wheel();
    if ((Input::IsDown(Key::A) && !m_editorCameraIsFixed) || wheel > 0) {
        Zoom(-step);
    } else if (Input::IsDown(Key::Z) || wheel < 0) {
        Zoom(step);
    } else if (!g_drawKey && Input::WentDown(Key::LeftShift)) {
        // While this is set, the other key can't start a tool, so just one release has to be
        // watched for.
        g_drawKey = Key::LeftShift;
        HandleDrawActions(ACTION_ADD_PRESSED);
    } else if (!g_drawKey && Input::WentDown(Key::LeftAlt)) {
        g_drawKey = Key::LeftAlt;
        HandleDrawActions(ACTION_SUB_PRESSED);
    }
}

void EditorState::HandleDrawActions(const std::string& action) {
    // A release ends only the tool of its own kind: letting go of "add" leaves a running "sub"
    // alone.
    const bool isReleased = (action == ACTION_ADD_RELEASED && m_currentTool == EditorTool::DrawAdd) ||
                            (action == ACTION_SUB_RELEASED && m_currentTool == EditorTool::DrawSub);
    if (isReleased) {
        m_currentTool = EditorTool::None;
        GizmoManager::Show();
        return;
    }
    // A drawing tool can't interrupt a move or pinch, nor replace the other drawing tool.
    if (m_currentTool != EditorTool::None) return;
    if (action == ACTION_ADD_PRESSED) {
        m_currentTool = EditorTool::DrawAdd;
    } else if (action == ACTION_SUB_PRESSED) {
        m_currentTool = EditorTool::DrawSub;
    } else {
        return;
    }
    GizmoManager::Hide();
}

// --- The camera

void EditorState::CreateEditorCamera() {
    m_editorCameraTC = TransformS::AddComponent(m_stateEntity, Vector3(m_editorCameraPos, 0));
    Engine::SceneObject* camera = CameraS::m_mainCamera->Owner();
    // Panning moves the parent and zooming moves the camera along its local z, so the two don't
    // disturb each other. The parent has to be set first, as the local position counts from it.
    camera->SetParent(m_editorCameraTC->transform);
    camera->SetLocalPosition({0, 0, -m_zoomCurrent});
}

void EditorState::DestroyEditorCamera() {
    CameraS::m_mainCamera->Owner()->SetParent(CameraS::m_mainCameraTC->transform);
    m_editorCameraTC = nullptr;
}

bool EditorState::Zoom(float amount) {
    // Kept to compare with the clamped value: the answer is true when a limit cut the zoom short.
    // With a maximum of 500, going from 490 by 20 stops at 500 and answers true.
    const float wanted = m_zoomCurrent + amount;
    m_zoomCurrent = std::clamp(wanted, m_zoomMin, m_zoomMax);
    CameraS::m_mainCamera->Owner()->SetLocalPosition({0, 0, -m_zoomCurrent});
    if (!GizmoManager::GetSelection().empty()) GizmoManager::UpdatePosition();
    // The brush size follows the zoom, so the brush is built again.
    if (m_drawSolution) m_drawSolution->CreateBrush(GetZoom());
    return m_zoomCurrent != wanted;
}

float EditorState::GetZoom() {
    // With limits of 100 and 500, a distance of 200 gives 0.25; the two limits must differ.
    return (m_zoomCurrent - m_zoomMin) / (m_zoomMax - m_zoomMin);
}

void EditorState::UpdateCameraPosition() {
    if (m_editorCameraIsFixed) return;
    if (m_currentTool != EditorTool::Move && m_currentTool != EditorTool::Pinch) return;
    // From the place now under the finger to the one that was grabbed. Moving the camera by this
    // much would bring the grabbed place back under the finger.
    const Vector2 way = m_moveWorldPos - WorldPos(m_movePos);
    if (glm::dot(way, way) > 0.001f) {
        // Half of the way per step makes the camera glide: 8 units shrink to 4, then 2, until the
        // squared rest is at most 0.001.
        m_editorCameraPos += way * 0.5f;
        TransformS::SetPosition(m_editorCameraTC, Vector3(m_editorCameraPos, 0));
        if (!GizmoManager::GetSelection().empty()) GizmoManager::UpdatePosition();
    }
    if (m_currentTool != EditorTool::Pinch) return;
    const float distance = glm::distance(WorldPos(m_pinchPos1), WorldPos(m_pinchPos2));
    const float viewAngle = CameraS::m_mainCamera->m_fieldOfView * kDegreesToRadians;
    // Spreading the fingers makes their distance on the field larger than at the start, so the
    // amount is negative and the camera comes closer: from 30 to 40 at a 45 degree angle gives
    // about -10. When a limit stops the zoom, the present distance becomes the new reference, so
    // that pinching back takes effect at once.
    if (Zoom((m_pinchWorldDistance - distance) / std::tan(viewAngle))) m_pinchWorldDistance = distance;
}

// --- Touches

void EditorState::CreateEditorTouchArea() {
    TransformC* canvas = TransformS::AddComponent(m_stateEntity, {0, 0, 200});
    canvas->transform->SetName("EditorCanvasTransform");
    // A square with the longer side covers the screen in both directions.
    const float side = static_cast<float>(std::max(UIManager::ScreenWidth, UIManager::ScreenHeight));
    m_fullscreenTAC = TouchAreaS::AddRectArea(canvas, "EditorTouchArea", side, side, CameraS::m_uiCamera);
    m_fullscreenTAC->m_allowSecondary = false;
    // A pinch needs two fingers in the same area.
    m_fullscreenTAC->m_maxTouches = 2;
    m_fullscreenTAC->m_cancelOtherTouches = false;
    TouchAreaS::AddTouchEventListener(m_fullscreenTAC, {this, &EditorState::TouchHandler});
}

void EditorState::TouchHandler(TouchAreaC* touchArea, TouchAreaPhase phase, bool isSecondary,
                               const TouchList& touches) {
    if (isSecondary) return;
    switch (m_currentTool) {
        // Only without a tool can a new gesture begin; a running one keeps the touches until it
        // resets the tool.
        case EditorTool::Move:
            return MoveWith(touchArea, phase, touches);
        case EditorTool::Pinch:
            return PinchWith(phase, touches);
        case EditorTool::DrawAdd:
        case EditorTool::DrawSub:
            return DrawWith(touches);
        case EditorTool::None:
            return BeginWith(touchArea, phase, touches);
        case EditorTool::Select:
            return;
    }
}

void EditorState::MoveWith(TouchAreaC* area, TouchAreaPhase phase, const TouchList& touches) {
    if (touches.size() != 1) {
        // When a finger is added or lifted the gesture ends here, and BeginWith can start the
        // fitting one at the next touch event.
        m_currentTool = EditorTool::None;
        return;
    }
    if (area->m_wasDragged) m_movePos = PositionOf(touches, 0);
    if (phase == TouchAreaPhase::ReleaseIn) m_currentTool = EditorTool::None;
    const bool isReleased = phase == TouchAreaPhase::ReleaseIn || phase == TouchAreaPhase::ReleaseOut;
    if (isReleased && area->m_wasDragged) MoveDragEnd(phase);
}

void EditorState::PinchWith(TouchAreaPhase phase, const TouchList& touches) {
    if (touches.size() != 2) {
        m_currentTool = EditorTool::None;
        return;
    }
    m_pinchPos1 = PositionOf(touches, 0);
    m_pinchPos2 = PositionOf(touches, 1);
    // The midpoint takes the role of the single finger in a move, so two fingers pan and zoom at
    // the same time.
    m_movePos = (m_pinchPos1 + m_pinchPos2) * 0.5f;
    if (phase == TouchAreaPhase::ReleaseIn) m_currentTool = EditorTool::None;
}

void EditorState::DrawWith(const TouchList& touches) {
    if (!m_drawSolution) return;
    if (touches.size() != 1) {
        // The stroke stays open here; BeginWith ends it at the next touch event, or Exit does if
        // the screen closes before.
        m_currentTool = EditorTool::None;
        return;
    }
    const QLTouch& touch = *touches[0];
    // A stroke starts only with a fresh touch, so a finger that was already down when the tool
    // came on doesn't paint.
    if (!m_drawing && touch.m_phase == Engine::TouchPhase::Began) {
        m_drawing = true;
        m_drawSolution->StartDraw(touch.m_currentPosition);
    }
    if (!m_drawing) return;
    const Engine::Touch finger = FingerOf(touch);
    // Runs for the first and last touch event of a stroke too; the end is handled after the last
    // position is drawn.
    m_drawSolution->Draw(touch.m_currentPosition, finger.pressure, finger.type);
    if (HasEnded(touch)) EndStroke();
}

void EditorState::EndStroke() {
    m_drawing = false;
    // Needs no check, as DrawWith sets m_drawing only when there is a drawing solution.
    m_drawSolution->EndDraw();
    if (LevelManager::m_currentLevel) LevelManager::m_currentLevel->SetLayerItems();
}

void EditorState::GrabWith(Vector2 screenPos) {
    m_movePos = screenPos;
    // Both positions describe the same point, so the way in UpdateCameraPosition starts at zero
    // and the view doesn't jump.
    m_moveWorldPos = WorldPos(screenPos);
}

void EditorState::BeginWith(TouchAreaC* area, TouchAreaPhase phase, const TouchList& touches) {
    // Catches a stroke whose tool went away before the finger did, by a released key or a second
    // finger.
    if (m_drawing) EndStroke();
    const auto isMoving = [](const QLTouch* touch) {
        return touch->m_primaryPhase == TouchAreaPhase::MoveIn;
    };
    if (touches.size() == 2 && std::any_of(touches.begin(), touches.end(), isMoving)) {
        m_pinchPos1 = PositionOf(touches, 0);
        m_pinchPos2 = PositionOf(touches, 1);
        GrabWith((m_pinchPos1 + m_pinchPos2) * 0.5f);
        // The reference that UpdateCameraPosition compares the finger distance with.
        m_pinchWorldDistance = glm::distance(WorldPos(m_pinchPos1), WorldPos(m_pinchPos2));
        m_currentTool = EditorTool::Pinch;
    }
    if (touches.size() != 1) return;
    // The second condition picks up a finger that was dragged already, such as the one left over
    // from a pinch.
    if (phase == TouchAreaPhase::DragStart || (phase == TouchAreaPhase::MoveIn && area->m_wasDragged)) {
        GrabWith(PositionOf(touches, 0));
        m_currentTool = EditorTool::Move;
        UpdateCameraPosition();
    } else if (phase == m_tapPhase && !area->m_wasDragged) {
        Tap(area, touches);
    }
}

void EditorState::Tap(TouchAreaC* area, const TouchList& touches) {
    // A copy, because ClearSelection comes before the undo action that needs the old selection. If
    // nothing was selected, no undo action is made.
    const GraphElements selected = GizmoManager::GetSelection();
    if (!selected.empty()) {
        GizmoManager::ClearSelection();
        New<SelectUndoAction>(selected, GraphElements());
        GizmoManager::Update();
    }
    const Engine::Camera& camera = *CameraS::m_mainCamera;
    // The size of a finger on the field. The perspective case takes the absolute value, since a
    // radius can't be negative.
    const float radius = camera.m_orthographic
                             ? m_fingerRadius / 12
                             : std::abs(m_fingerRadius / CameraS::m_mainCameraDistanceMultipler);
    const std::vector<Engine::CastHit> hits = Under(*touches[0], radius);
    // Only the first hit is tried; if it has no touch area, the tap ends here.
    if (!hits.empty()) HandOver(area, touches, hits[0]);
}

std::vector<Engine::CastHit> EditorState::Under(const QLTouch& touch, float radius) {
    const Engine::Camera& camera = *CameraS::m_mainCamera;
    const Engine::Camera::Ray ray = camera.ScreenRay(touch.m_currentPosition);
    return Engine::SphereCast(ray.origin, radius, ray.direction, camera.m_far, camera.Owner()->Layer());
}

bool EditorState::HandOver(TouchAreaC* area, const TouchList& touches, const Engine::CastHit& hit) const {
    const TouchAreaBootstrap* link = hit.object->Find<TouchAreaBootstrap>();
    // The object may lack the link, or the link may have no area; both count as nothing to hand
    // over to.
    const Ref<TouchAreaC> under = link ? link->m_TAC.Get() : nullptr;
    if (!under) return false;
    // The touch changes owner before the listener hears of it: the full-screen area lets go, and
    // the area below appears to have been touched itself. An area made by Assemblage then reaches
    // SelectionTouchHandler, which reacts if m_tapPhase is ReleaseIn.
    area->m_touchCount = 0;
    under->m_touchCount = 1;
    touches[0]->m_primaryArea = under;
    under->d_TouchEventDelegate(under, m_tapPhase, false, touches);
    return true;
}

}  // namespace Corbeline
