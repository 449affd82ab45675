#pragma once

#include "ui/core/UIComponent.h"

/// Has a component at scale 1 for as long as it lives: what pops up is laid out as at full size.
class UnitScale {
  public:
    explicit UnitScale(UIComponent* component);
    ~UnitScale();
    UnitScale(const UnitScale&) = delete;
    UnitScale& operator=(const UnitScale&) = delete;

  private:
    Ref<UIComponent> m_component;
    Vector3 m_scale;
};

/// The plain container: measures what stands on it, and lets touches through to what lies behind it.
class UICanvas : public UIComponent {
  public:
    TYPE_NAME(UICanvas)
    void Construct(UIComponent* parent, bool touchable = false, const std::string& tag = {});

    void CreateTouchAreas() override;
    void ArrangeContents() override;

    /// The box around the children that aren't rogue, in pixels from the canvas's middle. Without any, its
    /// size is -199998.
    float m_contentWidth = 0, m_contentHeight = 0;
    float m_contentCenterX = 0, m_contentCenterY = 0;
    /// The right and lower ends of the content and its margins.
    float m_contentX = 0, m_contentY = 0;

  protected:
    void Layout() override;
};
