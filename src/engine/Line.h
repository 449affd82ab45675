#pragma once

#include <deque>
#include <vector>

#include "engine/Curve.h"
#include "engine/Renderer.h"

namespace Engine {

/// A band along points of the world that always shows its full width to the camera.
class Band : public Renderer {
  public:
    /// The width changes evenly from the first point to the last.
    float m_startWidth = 0.1f, m_endWidth = 0.1f;
    /// Along the band's length.
    Gradient m_colors;
    /// How much of the band one picture covers in world units; 0 stretches one picture over all of it. The
    /// picture's left side lies at the first point.
    float m_pictureLength = 0;

    Bounds WorldBounds() const override;
    void Draw(DrawList& list) override;

  protected:
    void OnCreated() override;
    void ReadFields(const TemplateFields& fields) override;
    virtual std::vector<Vector3> Points() const = 0;

  private:
    Ref<Mesh> m_mesh;
};

/// A band along points that the game gives.
class LineRenderer final : public Band {
  public:
    COMPONENT(LineRenderer)
    /// In the world, wherever the object is.
    std::vector<Vector3> m_points;

  private:
    void ReadFields(const TemplateFields& fields) override;
    std::vector<Vector3> Points() const override { return m_points; }
};

/// A band along the way that its object took lately, from the object back.
class TrailRenderer final : public Band {
  public:
    COMPONENT(TrailRenderer)
    /// Seconds until a place is forgotten.
    float m_time = 1;

    /// Forgets the way so far, for an object that has been put elsewhere.
    void Clear() { m_way.clear(); }

  private:
    void OnLateUpdate() override;
    void ReadFields(const TemplateFields& fields) override;
    std::vector<Vector3> Points() const override;

    struct Place {
        Vector3 position;
        double time;
    };
    std::deque<Place> m_way;  // the latest first
};

}  // namespace Engine
