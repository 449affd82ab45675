#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/Delegate.h"
#include "base/Maths.h"

namespace Engine {
class Blur;
class Camera;
class Material;
class RenderTexture;
class SceneObject;
class Shader;
class Texture;
}  // namespace Engine

/// A picture that is kept and shown over the whole screen in place of the cameras that drew it.
class StoredRenderTexture final : public Object {
  public:
    TYPE_NAME(StoredRenderTexture)
    using FadeDone = Delegate<void()>;

    /// None while nothing is stored.
    Ref<Engine::Texture> m_storedRT;

    /// Keeps a copy.
    void StoreRenderTexture(Engine::Texture* _renderTexture);
    void ShowStoredRenderTexture();
    /// Fades take seconds of game time. After fading out the picture isn't shown any more.
    void FadeOutRenderTexture(float _duration, FadeDone _renderTextureFadeDone = {});
    void FadeInRenderTexture(float _duration);
    /// To black, or from black.
    void FadeOutRTBlack(float _duration, FadeDone _renderTextureFadeDone = {});
    void FadeInRTBlack(float _duration);
    /// One step of the fade.
    void Update();
    void Destroy();

  private:
    void StartFade(bool& direction, float duration, Color from, Color to);

    bool m_fadingOut = false, m_fadingIn = false;
    float m_fadeTimer = 0, m_fadeDuration = 0;
    FadeDone d_fadeDone;
    Color m_fadeStartColor, m_fadeEndColor;
};

/// What the camera system does with pictures that aren't on the screen; CameraS inherits it.
class CameraPictures {
  public:
    static Engine::Texture* CreateTexture(int _width, int _height);
    static Engine::RenderTexture* CreateRenderTexture(int _width, int _height);
    /// As large as the screen is drawn now.
    static Engine::RenderTexture* CreateRenderTexture();

    /// What the camera sees now, before a clear background. Gives the texture that was drawn into; without
    /// one, m_renderTexture.
    static Engine::RenderTexture* RenderCameraToRenderTexture(
        Engine::Camera* _camera, Engine::RenderTexture* textureToRenderTo = nullptr);
    /// Into m_renderTexture.
    static Engine::RenderTexture* RenderAllCamerasToRenderTexture();

    /// A square cut out of what the camera sees, around a point in shares of the screen and moved so that it
    /// lies within. The screen's width comes to textureSize / renderedTextureWidthRelativeToScreenWidth.
    static Engine::Texture* RenderCameraPartiallyToTexture(Engine::Camera* _camera,
                                                           float renderedTextureWidthRelativeToScreenWidth,
                                                           float screenSpaceXCenter, float screenSpaceYCenter,
                                                           int textureSize);
    /// The part between shares of the screen, drawn so many times larger.
    static Engine::Texture* RenderPartialRenderTexture(Engine::Camera* _camera, float _minX, float _minY,
                                                       float _maxX, float _maxY, int _superSample);

    /// Writes a PNG file of that name to the folder of the game's data.
    static void SaveTextureToDisc(const Engine::Texture* _tex, const std::string& _fileName);

    // --- The view that shows the stored picture over the screen.
    static void SetRenderTextureViewState(bool _enabled);
    static void EnableRenderTextureView() { SetRenderTextureViewState(true); }
    static void DisableRenderTextureView() { SetRenderTextureViewState(false); }
    static void SetCustomRTShader(Engine::Shader* _shader);
    /// Stores the picture that the blur has kept, else what the current target shows; once for each blur.
    static void StoreTexture();
    /// Shows the stored picture in the view, and in place of the one that the blur has kept.
    static void ApplyTexture();

    // --- The main camera's picture, which lasts until the next frame begins.
    /// All is drawn with the shader.
    static void RenderMainCameraToTexture(Engine::Shader* _replacementShader);
    /// First thing in every frame.
    static void ClearMainCameraRenderTexture();

    static inline Ref<Engine::RenderTexture> m_renderTexture;
    static inline Ref<Engine::RenderTexture> m_mainCameraRenderTexture;
    static inline Ref<StoredRenderTexture> m_storedRenderTexture;
    /// Its main texture is the picture that the view shows, its colour the tint.
    static inline Ref<Engine::Material> m_renderTextureViewMaterial;
    static inline Handle<Engine::SceneObject> m_renderTextureViewCanvas;
    /// The blur in use, whose picture is still to be stored.
    static inline Handle<Engine::Blur> m_blur;
    static inline bool m_createTex = false;

  protected:
    /// Needs the cameras.
    static void InitializePictures();
    static void ShutdownPictures();

  private:
    static inline bool m_mainCameraRenderTextureDirty = false;
};

/// Freezes what cameras show into a still while the game is paused behind a full screen.
class RenderTextureManager {
  public:
    /// The world, behind the UI.
    static void SwitchMainCameraToRenderTexture();
    static void SwitchMainAndUICameraToRenderTexture();
    static void SwitchAllButOneCameraToRenderTexture(Engine::Camera* _camera);
    static void SwitchAllButListedCamerasToRenderTexture(const std::vector<Engine::Camera*>& _cameras);

    /// Ends any freeze, goes on with the game and switches all cameras on.
    static void SwitchMainAndUICameraFromRenderTexture();
    static void SwitchAllButOneCameraFromRenderTexture() { SwitchMainAndUICameraFromRenderTexture(); }
    /// The same, but of the cameras only the main one is switched on; nothing without a freeze.
    static void SwitchRenderTextureToMainCamera();

    static bool IsOn() { return m_isOn; }
    /// Once per frame. In a window of another size the still is drawn anew, so that it stays sharp.
    static void Update();

  private:
    friend class CameraPictures;
    /// Shows a still in place of the cameras, from the back to the front, right behind another one. Does
    /// nothing but pause the game when something is frozen already.
    static void Freeze(std::vector<Handle<Engine::Camera>> cameras, Engine::Camera* inFront);
    static void DrawStill();
    static void End();
    static inline bool m_isOn = false;
    static inline std::vector<Handle<Engine::Camera>> m_frozen;
    static inline float m_sharpness = 1;
};
