#include "framework/RenderTextures.h"

#include "base/Guard.h"
#include "base/Numbers.h"
#include "engine/Blur.h"
#include "engine/Files.h"
#include "engine/Graphics.h"
#include "engine/Renderer.h"
#include "framework/CameraS.h"
#include "framework/Main.h"

using Engine::Camera;
using Engine::RenderTexture;
using Engine::Texture;

namespace {

Rect WholeOf(const Texture& texture) {
    return {0, 0, static_cast<float>(texture.Width()), static_cast<float>(texture.Height())};
}

/// Adds what the camera sees to the picture.
void DrawOnto(RenderTexture* texture, Camera* camera) {
    const ScopedValue<Ref<RenderTexture>> target(camera->m_target, texture);
    camera->Render();
}

void ClearPicture(RenderTexture* texture) {
    Engine::Graphics::SetTarget(texture);
    Engine::Graphics::Clear(kClear);
    Engine::Graphics::SetTarget(nullptr);
}

}  // namespace

// --- StoredRenderTexture

void StoredRenderTexture::StoreRenderTexture(Texture* _renderTexture) {
    const Rect whole = WholeOf(*_renderTexture);
    if (!m_storedRT || !(WholeOf(*m_storedRT) == whole)) {
        Destroy();
        m_storedRT = CameraS::CreateTexture(_renderTexture->Width(), _renderTexture->Height());
    }
    Engine::Graphics::Copy(*_renderTexture, whole, *m_storedRT, 0, 0);
}

void StoredRenderTexture::ShowStoredRenderTexture() {
    CameraS::EnableRenderTextureView();
    CameraS::m_renderTextureViewMaterial->SetMainTexture(m_storedRT);
    CameraS::m_renderTextureViewMaterial->SetMainColor(kWhite);
}

void StoredRenderTexture::StartFade(bool& direction, float duration, Color from, Color to) {
    direction = true;
    m_fadeTimer = 0;
    m_fadeDuration = duration;
    m_fadeStartColor = from;
    m_fadeEndColor = to;
    ShowStoredRenderTexture();
    CameraS::m_renderTextureViewMaterial->SetMainColor(from);
}

void StoredRenderTexture::FadeOutRenderTexture(float _duration, FadeDone _renderTextureFadeDone) {
    d_fadeDone = std::move(_renderTextureFadeDone);
    StartFade(m_fadingOut, _duration, kWhite, {1, 1, 1, 0});
}

void StoredRenderTexture::FadeInRenderTexture(float _duration) {
    StartFade(m_fadingIn, _duration, {1, 1, 1, 0}, kWhite);
}

void StoredRenderTexture::FadeOutRTBlack(float _duration, FadeDone _renderTextureFadeDone) {
    d_fadeDone = std::move(_renderTextureFadeDone);
    StartFade(m_fadingOut, _duration, kWhite, kBlack);
}

void StoredRenderTexture::FadeInRTBlack(float _duration) {
    StartFade(m_fadingIn, _duration, kBlack, kWhite);
}

void StoredRenderTexture::Update() {
    if (!m_fadingOut && !m_fadingIn) return;
    m_fadeTimer += Main::m_gameDeltaTime;
    const bool isOver = m_fadeTimer >= m_fadeDuration;
    const float share = isOver ? 1 : m_fadeTimer / m_fadeDuration;
    CameraS::m_renderTextureViewMaterial->SetMainColor(Lerp(m_fadeStartColor, m_fadeEndColor, share));
    if (!isOver) return;
    if (m_fadingOut) CameraS::DisableRenderTextureView();
    m_fadingOut = m_fadingIn = false;
    if (const FadeDone done = std::exchange(d_fadeDone, nullptr)) done();
}

void StoredRenderTexture::Destroy() {
    if (m_storedRT) m_storedRT->Destroy();
    m_storedRT = nullptr;
}

// --- CameraPictures

Texture* CameraPictures::CreateTexture(int _width, int _height) {
    return New<Texture>(_width, _height);
}

RenderTexture* CameraPictures::CreateRenderTexture(int _width, int _height) {
    return New<RenderTexture>(_width, _height);
}

RenderTexture* CameraPictures::CreateRenderTexture() {
    const float sharpness = Engine::Graphics::Sharpness();
    return CreateRenderTexture(RoundToInt32(static_cast<float>(CameraS::m_screenWidth) * sharpness),
                               RoundToInt32(static_cast<float>(CameraS::m_screenHeight) * sharpness));
}

RenderTexture* CameraPictures::RenderCameraToRenderTexture(Camera* _camera,
                                                           RenderTexture* textureToRenderTo) {
    // The window may have another size than when the last one was made.
    if (!textureToRenderTo) textureToRenderTo = m_renderTexture = CreateRenderTexture();
    ClearPicture(textureToRenderTo);
    DrawOnto(textureToRenderTo, _camera);
    return textureToRenderTo;
}

RenderTexture* CameraPictures::RenderAllCamerasToRenderTexture() {
    m_renderTexture = CreateRenderTexture();
    ClearPicture(m_renderTexture);
    for (size_t i = 0; i < CameraS::m_cameras.size(); ++i) {
        Camera* camera = CameraS::m_cameras[i];
        if (camera && camera != CameraS::m_renderTextureViewCamera) DrawOnto(m_renderTexture, camera);
    }
    return m_renderTexture;
}

Texture* CameraPictures::RenderCameraPartiallyToTexture(Camera* _camera,
                                                        float renderedTextureWidthRelativeToScreenWidth,
                                                        float screenSpaceXCenter, float screenSpaceYCenter,
                                                        int textureSize) {
    const float screenWidth = static_cast<float>(CameraS::m_screenWidth);
    const float screenHeight = static_cast<float>(CameraS::m_screenHeight);
    const int width =
        TruncToInt32(static_cast<float>(textureSize) / renderedTextureWidthRelativeToScreenWidth);
    const int height = RoundToInt32(static_cast<float>(width) * screenHeight / screenWidth);
    const int half = textureSize / 2;
    const auto start = [half](int length, float center) {
        const int middle = RoundToInt32(static_cast<float>(length) * center);
        return static_cast<float>(middle < half ? 0 : std::min(middle, length - half) - half);
    };
    RenderTexture* whole = RenderCameraToRenderTexture(_camera, CreateRenderTexture(width, height));
    Texture* part = CreateTexture(textureSize, textureSize);
    Rect block = WholeOf(*part);
    block.x = start(width, screenSpaceXCenter);
    block.y = start(height, screenSpaceYCenter);
    Engine::Graphics::Copy(*whole, block, *part, 0, 0);
    return part;
}

Texture* CameraPictures::RenderPartialRenderTexture(Camera* _camera, float _minX, float _minY, float _maxX,
                                                    float _maxY, int _superSample) {
    const int width = _superSample * CameraS::m_screenWidth, height = _superSample * CameraS::m_screenHeight;
    const auto edge = [](int length, float share) {
        return RoundToInt32(static_cast<float>(length) * share);
    };
    const int left = edge(width, _minX), bottom = edge(height, _minY);
    RenderTexture* whole = RenderCameraToRenderTexture(_camera, CreateRenderTexture(width, height));
    Texture* part = CreateTexture(edge(width, _maxX) - left, edge(height, _maxY) - bottom);
    Rect block = WholeOf(*part);
    block.x = static_cast<float>(left);
    block.y = static_cast<float>(bottom);
    Engine::Graphics::Copy(*whole, block, *part, 0, 0);
    return part;
}

void CameraPictures::SaveTextureToDisc(const Texture* _tex, const std::string& _fileName) {
    if (_tex)
        Engine::Files::Write(Engine::Files::PersistentFolder() + "/" + _fileName + ".png", _tex->ToPng());
}

// --- The view

void CameraPictures::InitializePictures() {
    m_renderTexture = CreateRenderTexture();
    m_mainCameraRenderTexture = CreateRenderTexture();
    m_storedRenderTexture = New<StoredRenderTexture>();
    m_renderTextureViewMaterial =
        New<Engine::Material>(Engine::Shader::Find("Framework/ColorUnlitTransparent"), "RenderTextureView");

    const Camera* camera = CameraS::m_renderTextureViewCamera;
    Engine::SceneObject* canvas = Engine::SceneObject::Create("RenderTextureViewCanvas");
    canvas->SetLayer(camera->Owner()->Layer());
    canvas->SetParent(camera->Owner(), false);
    canvas->SetLocalPosition({0, 0, 2});
    canvas->SetLocalScale({CameraS::m_screenWidth, CameraS::m_screenHeight, 0});
    Engine::MeshRenderer* renderer = canvas->Add<Engine::MeshRenderer>();
    renderer->SetMesh(Engine::Mesh::Quad());
    renderer->SetSharedMaterial(m_renderTextureViewMaterial);
    m_renderTextureViewCanvas = canvas;
    DisableRenderTextureView();
}

void CameraPictures::ShutdownPictures() {
    m_renderTexture = m_mainCameraRenderTexture = nullptr;
    m_storedRenderTexture = nullptr;
    m_renderTextureViewMaterial = nullptr;
    m_renderTextureViewCanvas = nullptr;
    m_blur = nullptr;
    m_createTex = m_mainCameraRenderTextureDirty = false;
    RenderTextureManager::m_isOn = false;
    RenderTextureManager::m_frozen.clear();
}

void CameraPictures::SetRenderTextureViewState(bool _enabled) {
    CameraS::m_renderTextureViewCamera->SetEnabled(_enabled);
    m_renderTextureViewCanvas->Find<Engine::Renderer>()->SetEnabled(_enabled);
}

void CameraPictures::SetCustomRTShader(Engine::Shader* _shader) {
    m_renderTextureViewMaterial->SetShader(_shader);
}

void CameraPictures::StoreTexture() {
    if (!m_createTex || !CameraS::m_renderTextureViewCamera->IsEnabled()) return;
    m_createTex = false;
    if (m_blur && m_blur->IsEnabled() && Alive(m_blur->storedTex)) {
        m_storedRenderTexture->StoreRenderTexture(m_blur->storedTex);
    } else if (const Texture* shown = m_renderTextureViewMaterial->MainTexture()) {
        const Ref<Texture> copy = Engine::Graphics::ReadPixels(WholeOf(*shown));
        m_storedRenderTexture->Destroy();
        m_storedRenderTexture->m_storedRT = copy;
    }
    Engine::Graphics::SetTarget(nullptr);
}

void CameraPictures::ApplyTexture() {
    Texture* stored = m_storedRenderTexture->m_storedRT;
    if (!stored || !CameraS::m_renderTextureViewCamera->IsEnabled()) return;
    m_renderTextureViewMaterial->SetMainTexture(stored);
    if (m_blur && Alive(m_blur->storedTex))
        Engine::Graphics::Copy(*stored, WholeOf(*stored), *m_blur->storedTex, 0, 0);
}

// --- The main camera's picture

void CameraPictures::RenderMainCameraToTexture(Engine::Shader* _replacementShader) {
    Camera* camera = CameraS::m_mainCamera;
    const ScopedValue<Color> background(camera->m_background, kClear);
    const ScopedValue<Ref<RenderTexture>> target(camera->m_target, m_mainCameraRenderTexture);
    camera->RenderWith(_replacementShader, "RenderType");
    m_mainCameraRenderTextureDirty = true;
}

void CameraPictures::ClearMainCameraRenderTexture() {
    if (std::exchange(m_mainCameraRenderTextureDirty, false)) ClearPicture(m_mainCameraRenderTexture);
}

// --- RenderTextureManager

void RenderTextureManager::SwitchMainCameraToRenderTexture() {
    Freeze({CameraS::m_mainCamera}, CameraS::m_uiCamera);
}

void RenderTextureManager::SwitchMainAndUICameraToRenderTexture() {
    Freeze({CameraS::m_mainCamera, CameraS::m_uiCamera}, CameraS::m_uiCamera);
}

void RenderTextureManager::SwitchAllButOneCameraToRenderTexture(Camera* _camera) {
    SwitchAllButListedCamerasToRenderTexture({_camera});
}

void RenderTextureManager::SwitchAllButListedCamerasToRenderTexture(const std::vector<Camera*>& _cameras) {
    std::vector<Handle<Camera>> frozen{CameraS::m_mainCamera};
    for (Camera* camera : CameraS::m_cameras) {
        const bool stays = !camera || camera == CameraS::m_renderTextureViewCamera ||
                           camera == CameraS::m_mainCamera ||
                           std::ranges::find(_cameras, camera) != _cameras.end();
        if (!stays && camera->IsWorking()) frozen.emplace_back(camera);
    }
    Freeze(std::move(frozen), CameraS::m_mainCamera);
}

void RenderTextureManager::Freeze(std::vector<Handle<Camera>> cameras, Camera* inFront) {
    if (Main::m_currentGame) Main::m_currentGame->PauseAll();
    if (std::exchange(m_isOn, true)) return;
    m_frozen = std::move(cameras);
    DrawStill();
    CameraS::MoveToBehindOther(CameraS::m_renderTextureViewCamera, inFront);
    CameraS::m_storedRenderTexture->ShowStoredRenderTexture();
    for (Camera* camera : m_frozen)
        camera->SetEnabled(false);
}

void RenderTextureManager::DrawStill() {
    m_sharpness = Engine::Graphics::Sharpness();
    const Ref<RenderTexture> picture = CameraS::CreateRenderTexture();
    ClearPicture(picture);
    for (Camera* camera : m_frozen) {
        if (camera) DrawOnto(picture, camera);
    }
    CameraS::m_storedRenderTexture->StoreRenderTexture(picture);
}

void RenderTextureManager::Update() {
    if (!m_isOn || m_sharpness == Engine::Graphics::Sharpness()) return;
    DrawStill();
    CameraS::m_renderTextureViewMaterial->SetMainTexture(CameraS::m_storedRenderTexture->m_storedRT);
}

void RenderTextureManager::End() {
    m_isOn = false;
    m_frozen.clear();
    if (Main::m_currentGame) Main::m_currentGame->ResumeAll();
    CameraS::DisableRenderTextureView();
    CameraS::m_storedRenderTexture->Destroy();
    CameraS::m_mainCamera->SetEnabled(true);
}

void RenderTextureManager::SwitchMainAndUICameraFromRenderTexture() {
    End();
    for (Camera* camera : CameraS::m_cameras) {
        if (camera && camera != CameraS::m_renderTextureViewCamera) camera->SetEnabled(true);
    }
    CameraS::m_uiCamera->SetEnabled(true);
}

void RenderTextureManager::SwitchRenderTextureToMainCamera() {
    if (m_isOn) End();
}
