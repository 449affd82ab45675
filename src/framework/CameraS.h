#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/Camera.h"
#include "framework/CameraBlur.h"
#include "framework/CameraFraming.h"
#include "framework/RenderTextures.h"

class Entity;
class TransformC;

/// The cameras, which draw in the order of their list. Each added one sees only what is on its own layer.
class CameraS : public CameraPictures, public CameraFraming, public CameraBlur {
  public:
    static void Initialize();
    static void Shutdown();

    /// In front of all others but the overlay cameras; one with perspective right behind the UI camera.
    static Engine::Camera* AddCamera(std::string _name, bool _ortographic, Engine::Camera::Clear _clearFlags);
    /// At once. The main camera and the UI camera stay.
    static void RemoveCamera(Engine::Camera* _camera);

    /// Overlay cameras stay in front of all others.
    static void SetAsOverlayCamera(Engine::Camera* _camera);
    /// It stays where it is until the order changes.
    static void RemoveFromOverlayCameras(Engine::Camera* _camera);
    /// Of the overlay cameras, with _ignoreOverlayCameras; else of those behind them.
    static bool IsInFront(const Engine::Camera* _camera, bool _ignoreOverlayCameras);
    /// Answers false for overlay cameras and those that aren't listed, which stay.
    static bool MoveToBehindOther(Engine::Camera* _camera, Engine::Camera* _otherCamera);
    /// An overlay camera takes its new place in the picture only with _updateCameraDepth.
    static void BringToFront(Engine::Camera* _camera, bool _updateCameraDepth = true);
    /// Answers whether the camera is listed.
    static bool MoveToFront(Engine::Camera* _camera);

    /// Only the first one of that name.
    static void SetCameraEnabledByName(std::string_view _name, bool _enabled);
    /// Gives those that it switched off.
    static std::vector<Handle<Engine::Camera>> DisableCamerasOfLowerDepth(float _cameraDepth);
    static void EnableDisabledCameras(const std::vector<Handle<Engine::Camera>>& _disabledCamerasList);

    /// Where one looks through a point of the screen onto the plane at that depth; the origin when it isn't
    /// seen.
    static Vector3 OnPlane(Vector2 _screenPos, float _depth);

    /// Once per frame, after all that moves and before the sounds.
    static void Update();

    /// From the back to the front.
    static inline std::vector<Handle<Engine::Camera>> m_cameras;
    static inline std::vector<Handle<Engine::Camera>> m_overlayCameras;

    /// Shows the world.
    static inline Handle<Engine::Camera> m_mainCamera;
    /// One unit is a pixel, and the origin lies in the middle of the screen.
    static inline Handle<Engine::Camera> m_uiCamera;
    /// Shows the stored picture.
    static inline Handle<Engine::Camera> m_renderTextureViewCamera;

    /// The main camera hangs under the first of these, and that one under the second, which is placed and
    /// turned.
    static inline Handle<TransformC> m_mainCameraTC, m_mainCameraRotateTC;
    static inline Handle<Entity> cameraRootEntity;

    /// In pixels, as it was at the start.
    static inline int m_screenWidth = 0, m_screenHeight = 0;
    /// Pixels of the screen for each unit of the world at depth 0.
    static inline float m_mainCameraDistanceMultipler = 1;

    static constexpr int m_mainCameraLayer = 8, m_renderTextureViewCameraLayer = 12, m_uiCameraLayer = 15,
                         m_otherCamerasStartLayer = 16;
};
