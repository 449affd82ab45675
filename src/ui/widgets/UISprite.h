#pragma once

#include "framework/SpriteS.h"
#include "ui/draw/Colors.h"
#include "ui/widgets/UICanvas.h"

namespace Engine {
class Material;
class Mesh;
class Shader;
class Texture;
}  // namespace Engine

/// The base of components that show one picture, which may have children in its box. Mid grey shows it as it
/// is, and changes show with the next layout.
class UISpriteBase : public UICanvas {
  public:
    TYPE_NAME(UISpriteBase)
    void Construct(UIComponent* parent, const std::string& tag);
    void DestroyNow(bool removeFromManager = true) override;

    virtual void SetFrame(Frame* frame) { m_frame = frame; }
    void SetColor(UIColor color);
    /// The same for colours of which white shows the picture as it is.
    void SetFilter(UIColor color);
    /// Gives it a material of its own; none takes it away.
    void SetOverrideShader(Engine::Shader* shader);
    /// The same with a copy of that material.
    void SetOverrideMaterial(const Engine::Material* material);
    /// One for all pictures of the sheet. Ignored when it shows another texture; none ends it.
    void SetSharedMaterial(Engine::Material* material);

    /// From a sheet, unless a subclass shows something else.
    Ref<Frame> m_frame;
    Color m_color = SpriteS::m_defaultColor;
    Link<Engine::Material> m_overrideMaterial{Self()}, m_sharedMaterial{Self()};
    /// What is shown now.
    Handle<PrefabC> m_rect;

  protected:
    /// What the picture is drawn with, unless it has another material.
    virtual Engine::Material* BaseMaterial() const;
    virtual Engine::Texture* BaseTexture() const;
    /// Replaces what is shown. The part is one of the texture.
    void ShowPicture(Vector2 size, Rect part, bool flipX, bool flipY);
    /// The whole frame.
    void ShowFrame(Vector2 size);
    /// The frame as the left half, and mirrored as the right one.
    void ShowMirroredFrame(Vector2 size);
    /// With the texture's coordinates and m_color.
    void ShowMesh(Engine::Mesh* mesh);
    Engine::Material* MaterialInUse() const;

  private:
    void UseOwnMaterial(Engine::Material* material);
    void ShowMaterial();
};

/// As large as it can be in its box without changing its form.
class UIFittedSprite : public UISpriteBase {
  public:
    TYPE_NAME(UIFittedSprite)
    void Construct(UIComponent* parent, Frame* frame, const std::string& tag = "Sprite");
    /// In equal boxes, a frame that is smaller than this one is shown smaller.
    void SetSizeReference(Frame* frame) { m_sizeReferenceFrame = frame; }

  protected:
    void Layout() override;
    /// In pixels of the picture.
    virtual Vector2 PictureSize() const;
    virtual void DrawPicture() { ShowFrame({m_actualWidth, m_actualHeight}); }
    virtual bool IsFitted() const { return true; }

  private:
    Link<Frame> m_sizeReferenceFrame{Self()};
};

/// A whole texture, from a bundle or the web.
class UIFittedTexture : public UIFittedSprite {
  public:
    TYPE_NAME(UIFittedTexture)
    /// The material is copied. Without one, the texture is drawn as it is.
    void Construct(UIComponent* parent, Engine::Texture* texture, const Engine::Material* material = nullptr,
                   bool ignoreFitted = false, const std::string& tag = "Texture");
    void SetTexture(Engine::Texture* texture);
    Engine::Texture* GetTexture() const;

    bool flipX = false, flipY = false;
    /// What is shown of it, in shares of the texture.
    Rect m_part{0, 0, 1, 1};

  protected:
    Engine::Material* BaseMaterial() const override;
    Engine::Texture* BaseTexture() const override;
    Vector2 PictureSize() const override;
    void DrawPicture() override;
    bool IsFitted() const override { return !m_ignoreFitted; }

  private:
    Link<Engine::Texture> m_texture{Self()};
    Link<Engine::Material> m_material{Self()};
    bool m_ignoreFitted = false;
};

/// Stretched over its whole box: backgrounds and bars.
class UISprite : public UISpriteBase {
  public:
    TYPE_NAME(UISprite)
    void Construct(UIComponent* parent, Frame* frame, const std::string& tag = "Sprite");
    /// The material's whole texture.
    void Construct(UIComponent* parent, Engine::Material* textureMaterial, const std::string& tag = "Sprite");

  protected:
    Engine::Material* BaseMaterial() const override;

  private:
    void DrawPicture();
    Link<Engine::Material> m_textureMaterial{Self()};
};

/// For symmetric pictures, of which the sheet holds the left half. Stretched over its whole box.
class UIMirroredSprite final : public UISpriteBase {
  public:
    TYPE_NAME(UIMirroredSprite)
    void Construct(UIComponent* parent, Frame* frame, const std::string& tag = "Sprite");

  private:
    void DrawPicture() { ShowMirroredFrame({m_actualWidth, m_actualHeight}); }
};

/// The same in its own form.
class UIMirroredFittedSprite final : public UIFittedSprite {
  public:
    TYPE_NAME(UIMirroredFittedSprite)
    void Construct(UIComponent* parent, Frame* frame, const std::string& tag = "Sprite");

  protected:
    Vector2 PictureSize() const override;
    void DrawPicture() override { ShowMirroredFrame({m_actualWidth, m_actualHeight}); }
};
