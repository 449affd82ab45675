#pragma once

#include <optional>
#include <vector>

#include "base/Maths.h"
#include "engine/Asset.h"

namespace Engine {

/// Triangles with what each vertex carries. Plain data: fill the lists, whose lengths must match the
/// positions or be 0, then show it with a MeshRenderer. Both sides of a triangle are drawn, in the order of
/// the list.
class Mesh : public Asset, public LiveCount<Mesh> {
  public:
    TYPE_NAME(Mesh)
    explicit Mesh(std::string name = {}) : Asset(std::move(name)) {}

    /// Triangles of all meshes in order, as they stand, without their places in the scene.
    static Mesh* Combine(const std::vector<Mesh*>& meshes);

    /// One unit wide and high around the origin, in the order bottom left, top left, top right, bottom right.
    static Mesh* Quad(float width = 1, float height = 1);

    std::vector<Vector3> m_positions;
    std::vector<Vector2> m_uvs;
    std::vector<Color> m_colors;
    /// Sprites of sheets have tints: mid grey leaves the picture as it is, and what is lighter brightens it.
    /// Else white leaves it as it is.
    bool m_colorsAreTints = false;
    /// As particles do, which change in each frame: out of sight they needn't be compared with the last one.
    bool m_moves = false;
    std::vector<uint32_t> m_triangles;
    std::vector<Vector3> m_normals;
    std::vector<Vector4> m_tangents;
    /// More for shaders: texture coordinate sets 1, 2 and 3.
    std::vector<Vector4> m_channels[3];

    /// The box around the positions as they were when it was first asked for or last recalculated.
    const Bounds& LocalBounds() const;
    void RecalculateBounds();
    void SetLocalBounds(const Bounds& bounds) { m_bounds = bounds; }
    /// Towards the side from which the triangles are seen clockwise.
    void RecalculateNormals();
    /// Lets a flat shape's outline fade out over a width, half of it outside, since nothing else smooths
    /// edges. A width of one pixel leaves edges that lie on whole pixels as they are. Level and upright edges
    /// can be left out: they are crisp anyway, and shapes that meet there show no seam.
    void SoftenEdges(float width = 1, bool onlySlanted = false);

  protected:
    void Clear() override;

  private:
    mutable std::optional<Bounds> m_bounds;
};

}  // namespace Engine
