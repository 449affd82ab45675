#pragma once

#include <vector>

#include "base/Delegate.h"

namespace Engine {
class Camera;
}

/// Blurs what lies behind a screen and freezes it to a still, so that it needs no more drawing; CameraS
/// inherits it. One blur is in use at a time.
class CameraBlur {
  public:
    /// Of all that is shown now.
    static void CreateBlur(Delegate<void()> _blurDoneCallback = {});
    /// Of what the camera and those behind it show. It fades in over 8 frames; then these cameras are off,
    /// the still is shown in their place, and the callback runs.
    static void CreateBlur(Engine::Camera* _camera, Delegate<void()> _blurDoneCallback = {});
    /// Once per frame, when the entities of the frame are gone.
    static void UpdateBlur();
    /// Shows the cameras again and fades the blur out.
    static void RemoveBlur();
    /// At once. The cameras behind the still stay off.
    static void DestroyBlur();

    // --- One frame of a camera that is blurred when it is drawn next, without fading.
    static void BlurCameraUntilFurtherNotice(Engine::Camera* _camera);
    static void DisableBlurFromCamera(Engine::Camera* _camera);
    static void RemoveBlurComponentFromCamera(Engine::Camera* _camera);

  protected:
    static void ShutdownBlur();
};
