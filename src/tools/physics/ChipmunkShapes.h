#pragma once

#include "tools/physics/ChipmunkBody.h"

namespace ChipmunkEditor {

/// What the body on the same object, or on the nearest one above it, is made of.
class ChipmunkShape : public ChipmunkBase {
  public:
    Handle<ChipmunkBodyC> m_body;
    /// None until it is built.
    ucpShapeId m_shape;

    /// What it adds to a dynamic body.
    float m_mass = 10;
    float m_friction = 0.5f, m_elasticity = 0.5f;
    bool m_isSensor = false;
    int m_collisionType = 0;
    uint32_t m_collisionGroup = 0;
    /// Holds from when it is set on a built shape.
    Vector2 m_surfaceVelocity{0};

    static constexpr Color GizmoStatic{1, 0.5f, 0.5f, 1}, GizmoDynamic{1, 1, 0.5f, 1},
        GizmoSensor{1, 1, 1, 1}, GizmoSleeping{0.5f, 0.5f, 0.5f, 1};

    /// In the body's coordinates.
    virtual ucpShape CreateShape(const Engine::SceneObject* body) const = 0;

    bool IsBuilt() const { return m_shape && m_body; }
    // A built shape takes these at once.
    void SetFriction(float value);
    void SetElasticity(float value);
    void SetSurfaceVelocity(Vector2 value);

    /// The larger scale of the two axes.
    float MaxScale() const;

  protected:
    ucpShapeSettings Settings() const;
    void AfterCopy(const Engine::CopiedParts& parts) override;
    void ReadFields(const Engine::TemplateFields& fields) override;
};

class ChipmunkBoxShape final : public ChipmunkShape {
  public:
    COMPONENT(ChipmunkBoxShape)
    Vector2 m_center{0}, m_size{1};
    float m_radius = 0;  ///< rounds the corners outwards
    ucpShape CreateShape(const Engine::SceneObject* body) const override;

  private:
    void ReadFields(const Engine::TemplateFields& fields) override;
};

/// Sits on the body's origin, wherever its own object is.
class ChipmunkCircleShape final : public ChipmunkShape {
  public:
    COMPONENT(ChipmunkCircleShape)
    float _radius = 0.5f;
    Vector2 _center{0};
    ucpShape CreateShape(const Engine::SceneObject* body) const override;

  private:
    void ReadFields(const Engine::TemplateFields& fields) override;
};

/// The convex hull of its points.
class ChipmunkPolyShape final : public ChipmunkShape {
  public:
    COMPONENT(ChipmunkPolyShape)
    float _radius = 0;
    const std::vector<Vector2>& Verts() const { return _verts; }
    const std::vector<Vector2>& Hull() const { return _hull; }
    void SetVerts(std::vector<Vector2> verts);
    ucpShape CreateShape(const Engine::SceneObject* body) const override;

  private:
    void ReadFields(const Engine::TemplateFields& fields) override;
    std::vector<Vector2> _verts{{-0.5f, 0.5f}, {0.5f, 0.5f}, {0.5f, -0.5f}, {-0.5f, -0.5f}};
    std::vector<Vector2> _hull = _verts;
};

/// A thick line that reaches as far to both sides of its centre.
class ChipmunkSegmentShape final : public ChipmunkShape {
  public:
    COMPONENT(ChipmunkSegmentShape)
    float m_radius = 0.5f;
    Vector2 m_center{0}, m_endPoint{0, 0.5f};
    ucpShape CreateShape(const Engine::SceneObject* body) const override;

  private:
    void ReadFields(const Engine::TemplateFields& fields) override;
};

}  // namespace ChipmunkEditor
