#pragma once

#include "engine/SceneObject.h"

class UIComponent;

/// Shows how many units of the game live, in a small window that can be dragged.
class UnitCounter final : public Engine::Component {
  public:
    COMPONENT(UnitCounter)

    /// Where the window is, in pixels from the upper left corner of the screen. It begins in the upper right
    /// one.
    Rect startRect;
    bool allowDrag = true;
    /// Seconds until it counts anew.
    float frequency = 0.5f;

  private:
    void ReadFields(const Engine::TemplateFields& fields) override;
    void OnStart() override;
    void OnDestroyed() override;
    void Count();
    Handle<UIComponent> m_window;
};
