#pragma once

#include "ui/widgets/UISprite.h"

namespace Engine {
class Camera;
class ObjectTemplate;
}  // namespace Engine

/// A room of its own behind a component: what stands in it is seen by a camera with perspective.
class UIStage {
  public:
    void Create(UIComponent* owner);
    void Destroy();
    /// An instance of the template at a place in the room, turned by degrees.
    PrefabC* AddSceneObject(const Engine::ObjectTemplate* object, Vector3 position, Vector3 rotation);
    /// Places the camera so far aside. It rests while the component can't be seen.
    void Update(const UIComponent* owner, float aside = 0);

    Handle<Entity> m_entity;
    Handle<TransformC> m_content;
    Handle<Engine::Camera> m_camera;
    /// How far the camera is away, along its forward axis.
    float m_cameraOffset = -500;
};

/// Shows objects of the scene through a window where the canvas is. Scrolling canvases around it cut it off
/// at their sides.
class UI3DCanvas final : public UICanvas {
  public:
    TYPE_NAME(UI3DCanvas)
    void Construct(UIComponent* parent, const std::string& tag = "3DCanvas");
    PrefabC* AddSceneObject(const Engine::ObjectTemplate* object, Vector3 position = Vector3(0),
                            Vector3 rotation = Vector3(0)) {
        return m_stage.AddSceneObject(object, position, rotation);
    }
    void DestroyNow(bool removeFromManager = true) override;
    void UpdateUniqueCamera() override { AdjustCamera(); }
    void Step() override;

    UIStage m_stage;
    /// Added to the window, in shares of the screen.
    Rect m_cameraAddRect{0, 0, 0, 0};

  private:
    void AdjustCamera();
};

/// The same in a picture, which can be covered, cut off and faded like all others.
class UI3DRenderTextureCanvas final : public UISpriteBase {
  public:
    TYPE_NAME(UI3DRenderTextureCanvas)
    /// Without a shader the picture is shown as it is.
    void Construct(UIComponent* parent, const std::string& tag = "3DRenderTextureCanvas",
                   const std::string& shaderPath = {}, bool touchable = false);
    PrefabC* AddSceneObject(const Engine::ObjectTemplate* object, Vector3 position = Vector3(0),
                            Vector3 rotation = Vector3(0)) {
        return m_stage.AddSceneObject(object, position, rotation);
    }
    void DestroyNow(bool removeFromManager = true) override;
    void Step() override;

    UIStage m_stage;

  protected:
    Engine::Material* BaseMaterial() const override { return m_material; }

  private:
    void DrawPicture();
    Link<Engine::Material> m_material{Self()};
};
