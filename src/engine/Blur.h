#pragma once

#include "engine/Material.h"
#include "engine/SceneObject.h"

namespace Engine {

class Camera;

/// Blurs what the camera on the same object and those before it drew, and keeps the blurred picture. The
/// game fades it in by raising `blurSize` from frame to frame and then shows the kept picture.
class Blur final : public Component {
  public:
    COMPONENT(Blur)
    /// Blur each frame that the camera draws; with `updateOnce`, only the next one.
    bool update = false;
    bool updateOnce = false;
    /// While nothing is updated, show the kept picture in place of the camera's.
    bool done = false;
    /// The picture is blurred at its size divided by 2 this many times.
    int downsample = 2;
    /// How far each pass reaches, in pixels of the smaller picture.
    float blurSize = 3;
    int iterations = 2;
    Ref<Shader> blurShader;
    /// The kept picture, made when first needed.
    Ref<RenderTexture> storedTex;

    /// For the camera: true when the kept picture took the place of what it would draw.
    bool ShowsStored(Camera& camera);
    /// For the camera, once it has drawn.
    void Apply(Camera& camera);

  private:
    void OnDisabled() override;
    void ReadFields(const TemplateFields& fields) override;
    /// Draws a texture over a rectangle of the target, blurred along a step in texture coordinates.
    void Draw(Texture* from, RenderTexture* target, Rect to, Vector2 step);

    Ref<Material> m_material;
    Ref<Texture> m_picture;        // the camera's, as it was drawn
    Ref<RenderTexture> m_between;  // between the two passes
};

}  // namespace Engine
