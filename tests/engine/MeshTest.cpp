#include "engine/Mesh.h"

#include <gtest/gtest.h>

namespace Engine {
namespace {

TEST(Mesh, BoundsAndNormalsAreRecalculatedOnCall) {
    Mesh* quad = Mesh::Quad(4, 2);
    EXPECT_EQ(quad->LocalBounds().max, Vector3(2, 1, 0));
    for (Vector3& position : quad->m_positions)
        position = {position.y, position.z, position.x};  // now it lies on the floor
    EXPECT_EQ(quad->LocalBounds().max, Vector3(2, 1, 0));
    quad->RecalculateBounds();
    EXPECT_EQ(quad->LocalBounds().max, Vector3(1, 0, 2));

    quad->RecalculateNormals();
    ASSERT_EQ(quad->m_normals.size(), 4u);
    EXPECT_EQ(quad->m_normals[3], Vector3(0, -1, 0));
}

TEST(Mesh, CombinedOnesFillWhatTheOthersLack) {
    Mesh* plain = Mesh::Quad();
    Mesh* red = Mesh::Quad();
    red->m_colors.assign(4, {1, 0, 0, 1});
    const Mesh* both = Mesh::Combine({plain, red});
    EXPECT_EQ(both->m_positions.size(), 8u);
    EXPECT_EQ(both->m_triangles, (std::vector<uint32_t>{0, 1, 2, 0, 2, 3, 4, 5, 6, 4, 6, 7}));
    EXPECT_EQ(both->m_colors[3], kWhite);
    EXPECT_EQ(both->m_colors[4], (Color{1, 0, 0, 1}));
}

}  // namespace
}  // namespace Engine
