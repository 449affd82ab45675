#pragma once

#include "data/News.h"
#include "engine/Material.h"
#include "engine/Texture.h"
#include "ui/core/UIDrawer.h"
#include "ui/draw/Colors.h"
#include "ui/draw/DebugDraw.h"

class PrefabC;
class UIMaterial;

namespace Brindlemark {

/// Fills a component with a picture from the web, as soon as it is there:
///
///     banner->m_drawer = New<WebTextureDrawer>(message->bannerImage);
///
/// Until it is there, its colour for that time is shown. One that can't be had leaves the component without
/// it.
class WebTextureDrawer : public IUIDrawer {
  public:
    TYPE_NAME(WebTextureDrawer)
    /// Without a shader the picture is shown as it is.
    explicit WebTextureDrawer(Data::ImageDataObject* image, Engine::Shader* shader = nullptr);

    void Draw(UIComponent* c) override;
    void Destroy() override;

    Vector3 m_offset{0, 0, -1.5f};

  protected:
    /// What is filled, around the component's middle.
    virtual Points GetShape(const UIComponent& c) const;
    /// The largest share of the picture's width that may be shown.
    virtual float MaxWidth() const { return 1; }

  private:
    void TextureAsyncLoad(Engine::Texture* texture);

    Link<Data::ImageDataObject> m_image{Self()};
    Link<Engine::Material> m_material{Self()};
    Link<Engine::Texture> m_texture{Self()};
    Handle<PrefabC> m_shown;
    Handle<UIComponent> m_ui;
    bool m_isLoading = false;
};

/// For later screens: fills the component with a material's picture, tinted.
class TextureDrawer final : public IUIDrawer {
  public:
    TYPE_NAME(TextureDrawer)
    TextureDrawer(Engine::Material* material, UIColor color) : m_material(material), m_color(color) {}
    void Draw(UIComponent* c) override;
    void Destroy() override;

  private:
    Ref<Engine::Material> m_material;
    UIColor m_color;
    Handle<PrefabC> m_shown;
};

/// Only in a slanted strip along the left edge.
class TextureDrawHandlerSliced final : public WebTextureDrawer {
  public:
    TYPE_NAME(TextureDrawHandlerSliced)
    using WebTextureDrawer::WebTextureDrawer;

  private:
    Points GetShape(const UIComponent& c) const override;
    float MaxWidth() const override { return 0.333f; }
};

/// Within a header of that material.
class TextureDrawHandlerHeader final : public WebTextureDrawer {
  public:
    TYPE_NAME(TextureDrawHandlerHeader)
    TextureDrawHandlerHeader(Data::ImageDataObject* image, const UIMaterial& header);

  private:
    Points GetShape(const UIComponent& c) const override;
    float m_bevel, m_radius;
};

}  // namespace Brindlemark
