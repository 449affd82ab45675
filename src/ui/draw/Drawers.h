#pragma once

#include "base/Delegate.h"
#include "engine/Material.h"
#include "ui/core/UIDrawer.h"
#include "ui/core/UIPlace.h"
#include "ui/draw/Colors.h"
#include "ui/draw/DebugDraw.h"

class PrefabC;

namespace Brindlemark {

/// A frame of pictures that stretches with the component. They are named by a text and the letters A to I,
/// row by row; there is none for the middle, E.
class NineSliceDrawHandler final : public IUIDrawer {
  public:
    TYPE_NAME(NineSliceDrawHandler)
    /// The frame's edges lie on the middle of the component's, or further inside by so many of their widths.
    NineSliceDrawHandler(std::string _baseString, float _edgeWidth, RelativeTo _relativeTo,
                         float _edgeAlignOffsetRelativeToEdgeWidth = 0)
        : m_baseString(std::move(_baseString)),
          m_edgeWidth(_edgeWidth),
          m_relativeTo(_relativeTo),
          m_edgeAlignOffsetRelativeToEdgeWidth(_edgeAlignOffsetRelativeToEdgeWidth) {}

    void Draw(UIComponent* _c) override;
    void Destroy() override;

    std::string m_baseString;
    float m_edgeWidth;
    RelativeTo m_relativeTo;
    float m_edgeAlignOffsetRelativeToEdgeWidth;
    Color m_vertexColor{0.5f, 0.5f, 0.5f, 1};
    float m_depthOffset = -2;

  private:
    std::vector<Handle<PrefabC>> m_prefabs;
};

/// A shadow under the upper edge of a scrolling canvas. On anything else it draws nothing.
class ScrollableCanvasTopGradientDrawer final : public IUIDrawer {
  public:
    TYPE_NAME(ScrollableCanvasTopGradientDrawer)
    ScrollableCanvasTopGradientDrawer(float _height, RelativeTo _relation)
        : m_height(_height), m_relativeTo(_relation) {}

    void Draw(UIComponent* _c) override;
    void Destroy() override;

  private:
    float m_height;
    RelativeTo m_relativeTo;
    Handle<PrefabC> m_prefab;
};

}  // namespace Brindlemark

/// A flat plate with cut corners and bevels.
class ButtonDrawer final : public IUIDrawer {
  public:
    TYPE_NAME(ButtonDrawer)
    ButtonDrawer();

    void Draw(UIComponent* _c) override;
    void Destroy() override;

    UIColor m_color;
    ColorsByDirection m_bewelColors;
    /// Pixels.
    float m_bewelWidth;

  private:
    Handle<PrefabC> m_prefabBg, m_prefabOutline;
};

/// A picture as wide as the component that moves along with what is scrolled.
class ScrollableBackgroundDrawer final : public IUIDrawer {
  public:
    TYPE_NAME(ScrollableBackgroundDrawer)
    /// Works on a copy of the material.
    ScrollableBackgroundDrawer(const Engine::Material* _matRef, UIColor _materialColor);

    /// For the owner to call each frame, with where its content is.
    void ScrollMaterial(Vector2 _scroll);
    void Draw(UIComponent* _c) override;
    void Destroy() override;

  private:
    Ref<Engine::Material> m_mat;
    UIColor m_color;
    float m_scrollPerPixel = 0;
    Handle<PrefabC> m_prefab;
};

/// Fills the component, or an outline made for it.
class SolidDrawer final : public IUIDrawer {
  public:
    TYPE_NAME(SolidDrawer)
    explicit SolidDrawer(UIColor _color) : m_color(_color) {}

    void SetMaterial(Engine::Material* _mat) { m_material = _mat; }
    void Draw(UIComponent* _c) override;
    void Destroy() override;

    UIColor m_color;
    Delegate<Points(UIComponent*)> getShape;
    Vector2 offset{0};
    /// A colour for each vertex of the shape, instead of the one.
    std::vector<UIColor> m_colors;

  private:
    Ref<Engine::Material> m_material;
    Handle<PrefabC> m_prefab;
};
