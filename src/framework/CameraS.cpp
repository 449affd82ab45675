/*
 * Sets up the main camera on its rig and the two fixed cameras beside it, hands out more cameras
 * on layers of their own, and runs the pictures and the framing in each frame. The drawing order
 * lives in m_cameras, while m_overlayCameras names those that are kept at its end. A new place in
 * the list shows only once UpdateDepths has written it to m_depth, mostly by way of
 * ReorderOverlayCameras. Initialize must come before AddCamera, which needs the layer slots and
 * the screen height, and Shutdown takes both lists and the slots away again.
 */
#include "framework/CameraS.h"

#include <cmath>

#include "engine/Graphics.h"
#include "framework/Debug.h"
#include "framework/Entity.h"
#include "framework/TransformS.h"

using Engine::Camera;
using Engine::SceneObject;

namespace {

/// Where the cameras stand that are made here, and how far the main camera stands from its rig.
constexpr Vector3 kCameraPlace{0, 0, -500};
constexpr float kNear = 1, kUiFar = 1000, kMainFar = 5000;

/// The layers of added cameras, counted from the first. The scene has no more than 64 layers.
constexpr int kMostLayers = 64 - CameraS::m_otherCamerasStartLayer;
// Slot n stands for layer 16 + n. It exists only between Initialize and Shutdown.
std::unique_ptr<SlotList> g_layers;

// Asks for 16 more slots when all are taken, as long as there are fewer than 48, so slot 47 gives
// the last layer, 63. Beyond that it logs an error and still returns 63, so the caller always gets
// a usable layer.
int TakeLayer() {
    if (g_layers->IsFull() && g_layers->Length() < kMostLayers) g_layers->Grow(g_layers->Length() + 16);
    if (!g_layers->IsFull()) return CameraS::m_otherCamerasStartLayer + g_layers->Take();
    Debug::LogError("too many cameras: one more shares its layer with another");
    return 63;
}

void SeeOnly(Camera* camera, int layer) {
    camera->Owner()->SetLayer(layer);
    // The 1 must be 64 bits wide before the shift, since layers go up to 63 and an int would
    // overflow.
    camera->m_layers = uint64_t{1} << layer;
}

Camera* MakeCamera(std::string name, int layer) {
    Camera* camera = SceneObject::Create(std::move(name))->Add<Camera>();
    camera->Owner()->SetPosition(kCameraPlace);
    // Half the height, so that one unit is a pixel: a screen of 1080 pixels gives 540.
    camera->m_size = static_cast<float>(CameraS::m_screenHeight) * 0.5f;
    camera->m_near = kNear;
    camera->m_far = kUiFar;
    SeeOnly(camera, layer);
    return camera;
}

// Gives end() for a camera that isn't listed. The place is void once the list changes.
auto PlaceOf(const Camera* camera) {
    return std::find(CameraS::m_cameras.begin(), CameraS::m_cameras.end(), camera);
}

bool IsOverlay(const Camera* camera) {
    const auto& overlays = CameraS::m_overlayCameras;
    return std::find(overlays.begin(), overlays.end(), camera) != overlays.end();
}

/// Draws the cameras in the order of their list.
void UpdateDepths() {
    float depth = 0;
    for (Camera* camera : CameraS::m_cameras) {
        if (camera) camera->m_depth = depth;
        // Counts empty handles too, so a depth is the camera's index in the list.
        ++depth;
    }
}

void ReorderOverlayCameras() {
    for (const Handle<Camera>& overlay : CameraS::m_overlayCameras) {
        // Only listed overlays are moved, each to the end in turn, which keeps their own order: A,
        // O1, B, O2 becomes A, B, O1, O2.
        if (std::erase(CameraS::m_cameras, overlay)) CameraS::m_cameras.push_back(overlay);
    }
    UpdateDepths();
}

void CreateMainCamera() {
    CameraS::cameraRootEntity = EntityManager::AddEntity();
    CameraS::cameraRootEntity->m_persistent = true;
    TransformC* tc = TransformS::AddComponent(CameraS::cameraRootEntity);
    TransformC* rotateTC = TransformS::AddComponent(CameraS::cameraRootEntity);
    CameraS::m_mainCameraTC = tc;
    CameraS::m_mainCameraRotateTC = rotateTC;

    Camera* camera = Camera::Main();
    if (!camera) ThrowNone("main camera of the scene");
    CameraS::m_mainCamera = camera;
    camera->m_depth = 1;
    camera->m_orthographic = false;
    camera->m_fieldOfView = 40;
    camera->m_near = kNear;
    camera->m_far = kMainFar;
    camera->m_background = kBlack;
    // Three neighbouring bits, so the main camera sees layers 8, 9 and 10.
    camera->m_layers = uint64_t{7} << CameraS::m_mainCameraLayer;
    SceneObject* object = camera->Owner();
    object->SetLayer(CameraS::m_mainCameraLayer);
    for (SceneObject* child : object->Children())
        child->SetLayer(CameraS::m_mainCameraLayer);
    object->SetParent(tc->transform);
    tc->transform->SetParent(rotateTC->transform);
    // Set after the parent, as it counts from the rig: the camera stands 500 units from it along
    // z.
    object->SetLocalPosition(kCameraPlace);
    object->SetLocalRotation(kNoRotation);
}

}  // namespace

void CameraS::Initialize() {
    g_layers = std::make_unique<SlotList>(16);
    m_screenWidth = Engine::Graphics::Width();
    // Must be known before the first MakeCamera, which takes the camera's size from it.
    m_screenHeight = Engine::Graphics::Height();
    CreateMainCamera();
    m_uiCamera = MakeCamera("UI Camera", m_uiCameraLayer);
    m_uiCamera->m_clear = Camera::Clear::DepthOnly;
    m_uiCamera->m_depth = 2;
    m_renderTextureViewCamera = MakeCamera("Render Texture Camera", m_renderTextureViewCameraLayer);
    m_cameras = {m_mainCamera, m_renderTextureViewCamera, m_uiCamera};
    InitializePictures();
    InitializeFraming();
}

void CameraS::Shutdown() {
    for (Camera* camera : m_cameras) {
        // The main camera came with the scene and isn't destroyed here.
        if (camera && camera != m_mainCamera) camera->Owner()->DestroyNow();
    }
    m_cameras.clear();
    m_overlayCameras.clear();
    m_mainCamera = m_uiCamera = m_renderTextureViewCamera = nullptr;
    ShutdownPictures();
    ShutdownFraming();
    ShutdownBlur();
    g_layers.reset();
}

// --- Added cameras

Camera* CameraS::AddCamera(std::string _name, bool _ortographic, Camera::Clear _clearFlags) {
    Camera* camera = MakeCamera(std::move(_name), TakeLayer());
    camera->m_clear = _clearFlags;
    camera->m_orthographic = _ortographic;
    if (_ortographic) {
        m_cameras.push_back(camera);
    } else {
        camera->m_far = kMainFar;
        // With main, picture and UI camera listed, the new one gets index 2 and the UI camera
        // moves on to 3.
        m_cameras.insert(PlaceOf(m_uiCamera), camera);
    }
    ReorderOverlayCameras();
    return camera;
}

void CameraS::RemoveCamera(Camera* _camera) {
    if (!_camera || _camera == m_uiCamera || _camera == m_mainCamera) return;
    std::erase(m_overlayCameras, _camera);
    std::erase(m_cameras, _camera);
    // Layer 18 gives back slot 2. The layer is read before the owner is destroyed, and must still
    // be the one that TakeLayer gave.
    g_layers->GiveBack(_camera->Owner()->Layer() - m_otherCamerasStartLayer);
    _camera->Owner()->DestroyNow();
}

// --- Order

void CameraS::SetAsOverlayCamera(Camera* _camera) {
    // Keeps each camera in the list of overlays once.
    if (IsOverlay(_camera)) return;
    m_overlayCameras.emplace_back(_camera);
    ReorderOverlayCameras();
}

void CameraS::RemoveFromOverlayCameras(Camera* _camera) {
    std::erase(m_overlayCameras, _camera);
}

bool CameraS::IsInFront(const Camera* _camera, bool _ignoreOverlayCameras) {
    const auto place = PlaceOf(_camera);
    const size_t inFront = _ignoreOverlayCameras ? 0 : m_overlayCameras.size();
    // Relies on the overlays being last in the list: with five cameras and two overlays, index 2
    // is in front of the rest, as 5 - 2 = 2 + 1.
    return place != m_cameras.end() && static_cast<size_t>(m_cameras.end() - place) == inFront + 1;
}

bool CameraS::MoveToBehindOther(Camera* _camera, Camera* _otherCamera) {
    const bool areListed = PlaceOf(_camera) != m_cameras.end() && PlaceOf(_otherCamera) != m_cameras.end();
    if (!areListed || IsOverlay(_camera) || IsOverlay(_otherCamera)) return false;
    std::erase(m_cameras, _camera);
    // Looked up after the erase, which shifts the places behind it.
    m_cameras.insert(PlaceOf(_otherCamera), _camera);
    UpdateDepths();
    return true;
}

void CameraS::BringToFront(Camera* _camera, bool _updateCameraDepth) {
    if (!std::erase(m_cameras, _camera)) return;
    m_cameras.emplace_back(_camera);
    if (std::erase(m_overlayCameras, _camera)) {
        m_overlayCameras.emplace_back(_camera);
        if (_updateCameraDepth) UpdateDepths();
    } else {
        // The camera is last for a moment, then the overlays pass it: A, B, O becomes B, O, A and
        // then B, A, O.
        ReorderOverlayCameras();
    }
}

bool CameraS::MoveToFront(Camera* _camera) {
    BringToFront(_camera, true);
    return PlaceOf(_camera) != m_cameras.end();
}

// --- On and off

void CameraS::SetCameraEnabledByName(std::string_view _name, bool _enabled) {
    for (const auto* list : {&m_cameras, &m_overlayCameras}) {
        for (Camera* camera : *list) {
            if (camera && camera->Owner()->Name() == _name) return camera->SetEnabled(_enabled);
        }
    }
}

std::vector<Handle<Camera>> CameraS::DisableCamerasOfLowerDepth(float _cameraDepth) {
    std::vector<Handle<Camera>> disabled;
    for (Camera* camera : m_cameras) {
        // A frozen picture goes on and off with what froze it, which may close first.
        if (!camera || camera == m_renderTextureViewCamera) continue;
        // Cameras that were already off stay out of the result, so EnableDisabledCameras won't
        // switch them on.
        if (camera->m_depth >= _cameraDepth || !camera->IsEnabled()) continue;
        camera->SetEnabled(false);
        disabled.emplace_back(camera);
    }
    return disabled;
}

void CameraS::EnableDisabledCameras(const std::vector<Handle<Camera>>& _disabledCamerasList) {
    for (size_t i = _disabledCamerasList.size(); i-- > 0;) {
        // Entries whose camera is gone by now are skipped.
        if (Camera* camera = _disabledCamerasList[i]) camera->SetEnabled(true);
    }
}

Vector3 CameraS::OnPlane(Vector2 _screenPos, float _depth) {
    const Engine::Camera::Ray ray = m_mainCamera->ScreenRay(_screenPos);
    // From z = -500 with a direction of z = 0.5, depth 0 is 1000 steps away. A ray along the plane
    // divides by zero, which isfinite catches; a negative result lies behind the origin.
    const float distance = (_depth - ray.origin.z) / ray.direction.z;
    return std::isfinite(distance) && distance >= 0 ? ray.origin + ray.direction * distance : Vector3(0);
}

// --- Each frame

void CameraS::Update() {
    m_storedRenderTexture->Update();
    RenderTextureManager::Update();
    // Wears off by frames, not by time: 2 becomes 1.96, then about 1.92.
    m_zoomMultipler *= m_zoomNeutralizer;

    // Seen from the world's plane of depth 0, the neighbour of the screen's middle is one pixel away.
    const Vector3 place = m_mainCamera->Owner()->Position();
    const Vector3 neighbour =
        m_mainCamera->ScreenToWorld({Vector2(m_screenWidth, m_screenHeight) / 2.0f + Vector2(1, 0), place.z});
    // If the two points are 0.5 units apart, a unit takes 2 pixels. This is measured before
    // UpdateFraming, and also while framing is off.
    m_mainCameraDistanceMultipler = 1 / (place.x - neighbour.x);
    if (m_updateComponents) UpdateFraming();
}
