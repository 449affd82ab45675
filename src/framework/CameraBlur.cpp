/*
 * Fades a blur in and out and swaps the blurred cameras for a still in between. CreateBlur
 * prepares the fade, UpdateBlur changes the size by one step per call, and at full size Freeze
 * shows the still and turns the cameras off. RemoveBlur turns them on again and starts the way
 * back, which ends in DestroyBlur. g_state carries the phase between these calls; the last three
 * functions work on a camera's own Blur and leave g_state alone.
 */
#include "framework/CameraBlur.h"

#include "base/Guard.h"
#include "engine/Blur.h"
#include "engine/Graphics.h"
#include "framework/CameraS.h"

using Engine::Blur;
using Engine::Camera;

namespace {

// 2 / 0.25 makes 8 steps each way. Both values are exact in binary, so the sum meets the full size
// without rounding.
constexpr float kSizeStep = 0.25f, kFullSize = 2;

struct BlurState {
    enum { kRests, kFadesIn, kFadesOut } fade = kRests;
    Handle<Camera> blurred;
    /// Off, since the still shows what they drew.
    std::vector<Handle<Camera>> disabled;
    /// Made to blur all that is shown.
    Handle<Camera> cameraForAll;
    Delegate<void()> doneCallback;
} g_state;

/// Keeps the blurred picture in place of the cameras that drew it.
void Freeze() {
    Blur& blur = *CameraS::m_blur;
    blur.blurSize = kFullSize;
    // Off-screen, frames are drawn only when somebody looks.
    if (!Alive(blur.storedTex)) Engine::Graphics::DrawFrame();
    blur.update = false;
    // Set before the callback runs, so that a fade which the callback starts can be told apart
    // afterwards.
    g_state.fade = BlurState::kRests;
    if (const Delegate<void()> done = std::exchange(g_state.doneCallback, nullptr))
        Guarded("end of blurring", [&done] { done(); });
    // The callback may have called RemoveBlur or begun another blur. Then the cameras have to stay
    // on.
    const bool isStillWanted = CameraS::m_blur && g_state.blurred && g_state.fade == BlurState::kRests;
    if (!isStillWanted) return;

    blur.done = true;
    CameraS::EnableRenderTextureView();
    CameraS::m_renderTextureViewMaterial->SetMainTexture(blur.storedTex);
    CameraS::m_renderTextureViewMaterial->SetMainColor(kWhite);
    for (Camera* camera : CameraS::m_cameras) {
        const bool isBehind = camera && camera->m_depth <= g_state.blurred->m_depth;
        // Cameras that are off already are left out of the list, or RemoveBlur would turn them on.
        if (!isBehind || camera == CameraS::m_renderTextureViewCamera || !camera->IsEnabled()) continue;
        camera->SetEnabled(false);
        g_state.disabled.emplace_back(camera);
    }
}

Blur* GetOrAddBlur(Camera* camera) {
    Blur* blur = camera->Owner()->Find<Blur>();
    if (blur) return blur;
    blur = camera->Owner()->Add<Blur>();
    // Off at first, because CreateBlur takes an enabled blur as one that is in use.
    blur->SetEnabled(false);
    blur->blurSize = 0;
    return blur;
}

}  // namespace

void CameraBlur::ShutdownBlur() {
    g_state = {};
}

void CameraBlur::CreateBlur(Delegate<void()> _blurDoneCallback) {
    if (!g_state.cameraForAll)
        g_state.cameraForAll = CameraS::AddCamera("CameraForBlur", true, Camera::Clear::DepthOnly);
    CreateBlur(g_state.cameraForAll, std::move(_blurDoneCallback));
}

void CameraBlur::CreateBlur(Camera* _camera, Delegate<void()> _blurDoneCallback) {
    // A blur that fades out is still enabled, so without this the test below would return and the
    // fade-out would go on.
    if (g_state.fade == BlurState::kFadesOut) DestroyBlur();  // it may be this camera's
    Blur* blur = GetOrAddBlur(_camera);
    if (blur->IsEnabled()) return;
    if (CameraS::m_blur) CameraS::m_blur->SetEnabled(false);
    CameraS::m_blur = blur;
    CameraS::m_createTex = true;
    g_state.blurred = _camera;
    g_state.doneCallback = std::move(_blurDoneCallback);
    // The fade goes on from the size the blur has: 0 for a new one, but 1 if a fade-out was cut
    // short there, which leaves 4 steps.
    g_state.fade = BlurState::kFadesIn;
    blur->downsample = 2;
    // Forgets the former picture, so that Freeze can tell whether a new one has been drawn.
    blur->storedTex = nullptr;
    blur->done = false;
    blur->update = true;
    blur->SetEnabled(true);
}

void CameraBlur::UpdateBlur() {
    if (!CameraS::m_blur || g_state.fade == BlurState::kRests) return;
    float& size = CameraS::m_blur->blurSize;
    if (g_state.fade == BlurState::kFadesIn) {
        size += kSizeStep;
        if (size >= kFullSize) Freeze();
    } else {
        size -= kSizeStep;
        if (size > 0) return;
        size = 0;
        DestroyBlur();
    }
}

void CameraBlur::RemoveBlur() {
    CameraS::DisableRenderTextureView();
    if (!CameraS::m_blur) return;
    CameraS::EnableDisabledCameras(std::exchange(g_state.disabled, {}));
    CameraS::m_blur->update = true;
    CameraS::m_blur->done = false;
    g_state.fade = BlurState::kFadesOut;
    CameraS::RemoveCamera(g_state.cameraForAll);
    // Removing the camera may have taken the blur with it. Nothing is left to fade then, and the
    // state is reset at once.
    if (!CameraS::m_blur) DestroyBlur();
}

// Leaves g_state.disabled as it is, so that a later RemoveBlur still knows which cameras to turn
// on.
void CameraBlur::DestroyBlur() {
    if (CameraS::m_blur) CameraS::m_blur->SetEnabled(false);
    CameraS::m_createTex = false;
    g_state.fade = BlurState::kRests;
    g_state.doneCallback = nullptr;
}

void CameraBlur::BlurCameraUntilFurtherNotice(Camera* _camera) {
    Blur* blur = GetOrAddBlur(_camera);
    blur->downsample = 2;
    blur->blurSize = 0;
    blur->done = false;
    blur->update = blur->updateOnce = true;
    blur->SetEnabled(true);
}

void CameraBlur::DisableBlurFromCamera(Camera* _camera) {
    if (Blur* blur = _camera->Owner()->Find<Blur>()) blur->SetEnabled(false);
}

void CameraBlur::RemoveBlurComponentFromCamera(Camera* _camera) {
    if (Blur* blur = _camera->Owner()->Find<Blur>()) blur->Destroy();
}
