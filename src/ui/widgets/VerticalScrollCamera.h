#pragma once

#include "ui/core/UIComponent.h"

/// Lets a component that isn't a scrolling canvas be dragged up and down: what is on it stays, and a camera
/// moves over it. It coasts when it is let go, and can be pulled beyond its ends, from where it comes back.
///
///     m_scroll = New<VerticalScrollCamera>(feed);  // once it is laid out
///     m_scroll->m_height = heightOfContent;
///     m_scroll->UpdateCameraPosition();            // each frame
class VerticalScrollCamera final : public Object {
  public:
    TYPE_NAME(VerticalScrollCamera)
    explicit VerticalScrollCamera(UIComponent* parent);

    void UpdateCameraPosition();
    /// Of the window's middle, counted from the component's upper edge: less than 0.
    float Position() const { return m_currentCameraHeight; }

    /// Of what lies on the component.
    float m_height = 0;

  private:
    void TouchHandler(TouchAreaC* touchArea, TouchAreaPhase phase, bool isSecondary,
                      const std::vector<Ref<QLTouch>>& touches);

    Ref<UIComponent> m_parent;
    Handle<TransformC> m_scrollTC;
    Handle<Engine::Camera> m_camera;
    float m_currentCameraHeight = 0, m_currentVelocity = 0;
    // Of this frame.
    bool m_touchRegisteredThisFrame = false;
    float m_frameDeltaVelocity = 0;
};
