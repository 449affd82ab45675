#pragma once

#include "engine/SceneObject.h"
#include "ui/core/UIPlace.h"

class UIComponent;

/// Shows a component's place on its scene object, where tools can read and change it while the game runs.
/// UIComponent::USE_HELPERS gives one to each new component.
class UIComponentHelper final : public Engine::Component {
  public:
    COMPONENT(UIComponentHelper)

    /// Takes over what the component has; each layout does so.
    void LoadUIC();
    void UpdateUIC();
    void UpdateUIComponent();
    void UpdateUIRoot();

    Handle<UIComponent> m_UIC;
    RelativeTo m_widthRelativeTo{}, m_heightRelativeTo{}, m_marginRelativeTo{};
    float m_width = 0, m_height = 0;
    float m_marginLeft = 0, m_marginRight = 0, m_marginTop = 0, m_marginBottom = 0;
    float m_horizontalAlign = 0, m_verticalAlign = 0;
    float m_horizontalOffset = 0, m_verticalOffset = 0;
    RelativeTo m_horizontalOffsetRelativeTo{}, m_verticalOffsetRelativeTo{};
};
