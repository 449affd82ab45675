#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "engine/Backdrop.h"
#include "engine/SceneObject.h"
#include "engine/Texture.h"

namespace Engine {

class Shader;

/// Draws the layers of its mask into the screen or a texture. Looks along its object's forward axis, from its
/// object's place; the object's scale doesn't matter.
class Camera final : public Component {
  public:
    COMPONENT(Camera)
    enum class Clear { Color, DepthOnly, Nothing };

    /// Cameras draw from the lowest depth to the highest, then in the order in which their objects were made.
    float m_depth = 0;
    uint64_t m_layers = ~uint64_t{0};
    /// Nothing has depth, so only Color does something: it fills the viewport with the background.
    Clear m_clear = Clear::Color;
    Color m_background = kBlack;

    bool m_orthographic = true;
    /// Half the height of the view, in world units.
    float m_size = 5;
    /// The whole vertical angle of the view, in degrees.
    float m_fieldOfView = 60;
    float m_near = 0.3f, m_far = 1000;

    /// The part of the screen that is drawn on, in shares from the bottom left. What lies outside is clipped;
    /// an empty one draws nothing.
    Rect m_viewport{0, 0, 1, 1};
    /// Width / height of the view; 0 takes that of the viewport in pixels.
    float m_aspect = 0;
    Ref<RenderTexture> m_target;

    float Aspect() const;
    /// The viewport in pixels of the screen or target.
    Rect PixelRect() const;
    /// The same in pixels that are drawn.
    Rect DrawnRect() const;

    /// From the world to the camera: x right, y up, z along the forward axis.
    Matrix4 ToView() const;
    /// From there to -1 to 1 across the viewport.
    Matrix4 Projection() const;

    /// Between pixels (from the bottom left, z = distance along the forward axis, also negative) and the
    /// world.
    Vector3 ScreenToWorld(Vector3 pixels) const;
    Vector3 WorldToScreen(Vector3 world) const;
    Vector3 WorldToViewport(Vector3 world) const;
    /// The line of sight through a pixel, from the near plane on.
    struct Ray {
        Vector3 origin, direction;
    };
    Ray ScreenRay(Vector2 pixels) const;

    /// Nothing of what was on the screen before can be seen once it has drawn.
    bool ClearsScreen() const;

    /// Draws now, outside of the frame's order, also when it is disabled.
    void Render();
    /// Draws now with one shader for all objects whose own shader has the same value for the tag.
    void RenderWith(Shader* shader, std::string_view tag);

    /// The working cameras in the order in which they draw.
    static std::vector<Camera*> All();
    /// The camera on the object named "Main Camera", whether it works or not.
    static Camera* Main();

  private:
    void OnEnabled() override;
    void OnDisabled() override;
    void ReadFields(const TemplateFields& fields) override;
    void Draw(const Shader* replacement, std::string_view tag);
    /// Half the width and height of the view at a distance.
    Vector2 HalfView(float distance) const;

    Backdrop m_backdrop;
};

}  // namespace Engine
