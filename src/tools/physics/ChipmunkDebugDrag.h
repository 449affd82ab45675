#pragma once

#include "engine/Camera.h"
#include "tools/physics/ChipmunkBody.h"

namespace ChipmunkEditor {

/// Lets any dynamic body of the scene be grabbed with the pointer and thrown.
class ChipmunkDebugDrag final : public Engine::Component {
  public:
    COMPONENT(ChipmunkDebugDrag)

    /// How near to a shape counts as on it.
    float fingerThickness = 0.3f;
    /// Stays at the pointer, and pulls what hangs on it.
    Handle<ChipmunkBody> mouseBody;
    Handle<ChipmunkConstraintC> mouseConstraint;

    /// Where the main camera sees the plane of the bodies under a point of the screen; none when it looks
    /// along the plane.
    static std::optional<Vector2> GetPosition(Vector2 screenPoint);
    static std::optional<Vector3> CastRayToPlane(const Engine::Camera::Ray& ray);

  private:
    void OnUpdate() override;
    void OnDestroyed() override;
    void AfterCopy(const Engine::CopiedParts& parts) override;
    void ReadFields(const Engine::TemplateFields& fields) override;
    void MakeMouseBody();
    void FollowPointer();
    void Grab();
    void NextFrameAddJoint(ChipmunkBodyC* target);

    Handle<TransformC> m_pivotTC;
    /// Grabbed as soon as the pointer's body has arrived at it.
    Handle<ChipmunkBodyC> m_nextTarget;
};

}  // namespace ChipmunkEditor
