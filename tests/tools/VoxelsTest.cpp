/*
 * Turns voxel grids into triangles with three builders and checks what must hold for them alike:
 * no open edges, and a positive volume. Grids are built chunk by chunk and the triangles thrown
 * together, so gaps between chunks show as open edges too. Other tests ask a grid about places
 * outside of it, find corners from planes, and let a terrain appear until it looks like a stored
 * picture.
 */
#include <map>

#include "engine/Renderer.h"
#include "support/Picture.h"
#include "tools/voxels/VoxelEngine.h"

using namespace Corbeline;

namespace {

using Builder = VoxelSurface (*)(const VoxelGrid&, IntVector3, int);
constexpr std::pair<const char*, Builder> kBuilders[] = {{"dual contouring", &Marcher::MarchDualContour},
                                                         {"marching cubes", &Marcher::MarchMarchingCubes},
                                                         {"boxels", &Marcher::MarchBoxels}};

VoxelSurface BuildAll(const VoxelGrid& grid, Builder build) {
    VoxelSurface all;
    constexpr int kChunk = VoxelEngine::m_chunkSize;
    for (int x = 0; x < grid.Size().x; x += kChunk)
        for (int y = 0; y < grid.Size().y; y += kChunk)
            for (int z = 0; z < grid.Size().z; z += kChunk)
                for (const VoxelTriangle& triangle : build(grid, {x, y, z}, kChunk))
                    all.push_back(triangle);
    return all;
}

/// By their ends; those of closed surfaces have an even number of triangles each.
int OpenEdges(const VoxelSurface& surface) {
    using Point = std::array<float, 3>;
    std::map<std::pair<Point, Point>, int> edges;
    for (const VoxelTriangle& triangle : surface) {
        for (size_t i = 0; i < 3; ++i) {
            const auto point = [&](size_t corner) {
                const Vector3 place = triangle.corners[corner % 3];
                return Point{place.x, place.y, place.z};
            };
            // Ordering the ends gives an edge the same key from both of its triangles. Corners
            // must agree exactly, also across chunks; edges without length are passed over.
            const auto [a, b] = std::minmax({point(i), point(i + 1)});
            if (a != b) ++edges[{a, b}];
        }
    }
    return static_cast<int>(
        std::ranges::count_if(edges, [](const auto& edge) { return edge.second % 2 != 0; }));
}

/// What the surface holds, which tells that it isn't turned inside out.
float VolumeOf(const VoxelSurface& surface) {
    // Adds up the signed volumes of the tetrahedra between the origin and the triangles. For a
    // closed surface the parts outside cancel out; with the corners in the opposite order the sum
    // would be negative.
    float volume = 0;
    for (const VoxelTriangle& t : surface)
        volume += glm::dot(t.corners[0], glm::cross(t.corners[1], t.corners[2])) / 6;
    return volume;
}

TEST(Voxels, AnswerOutsideOfTheirGrid) {
    VoxelGrid grid({4, 4, 4});
    grid.SetVoxel({0, 0, 0}, {VoxelType::Soft, VoxelMaterial::Wall, -3});
    EXPECT_EQ(grid.DensityAt(IntVector3{-1, 0, 0}), 1);
    // Cutting off turns -0.5 into 0, which is inside; rounding down would give -1 and the density
    // 1 of the outside.
    EXPECT_EQ(grid.DensityAt(Vector3(-0.5f, 0.9f, 0)), -3) << "cut off towards 0";
    EXPECT_EQ(grid.MaterialAt(IntVector3{4, 0, 0}), VoxelMaterial::Ground);
    EXPECT_EQ(grid.GetVoxel({0, 0, 4}).m_material, VoxelMaterial::Air);
    EXPECT_EQ(grid.NormalAt(IntVector3{2, 2, 2}), Vector3(0));
    grid.SetVoxel({1, 1, 1}, -3.0f);
    EXPECT_EQ(grid.NormalAt(IntVector3{2, 1, 1}), Vector3(1, 0, 0));
    grid.SetVoxel({0, 0, 0}, 2.0f);
    EXPECT_EQ(grid.GetVoxel({0, 0, 0}).m_material, VoxelMaterial::Wall);
    // Reading outside gives an answer, but writing there throws.
    EXPECT_THROW(grid.SetVoxel({4, 0, 0}, 1.0f), std::out_of_range);
}

TEST(Voxels, MakeClosedSurfaces) {
    // All the ways in which eight voxels can be solid, far enough from each other.
    VoxelGrid cases({64, 64, 4});
    for (int x = 0; x < 64; ++x)
        for (int y = 0; y < 64; ++y)
            for (int z = 0; z < 4; ++z) {
                // Cells of 4 by 4 by 4 hold the 256 cases, 16 in a row. A cell's number is a mask
                // over its eight inner voxels: 3 has bits 0 and 1 set, so the two neighbours along
                // x with the least y and z are solid and the other six empty.
                const int corner = (x % 4 - 1) + 2 * (y % 4 - 1) + 4 * (z - 1), number = x / 4 + 16 * (y / 4);
                const bool isInside = x % 4 % 3 != 0 && y % 4 % 3 != 0 && z % 3 != 0;
                // isInside has to come first, as corner is negative at some border voxels and must
                // not be used as a shift there.
                cases.SetVoxel({x, y, z}, isInside && (number >> corner & 1) ? -1.0f : 1.0f);
            }
    VoxelGrid touching = VoxelGrid::Hills({24, 24, 16});
    touching.SetVoxel({8, 8, 8}, 0.00005f);
    for (const VoxelGrid& grid : {cases, VoxelGrid::Hills({32, 32, 5}), touching}) {
        int solid = 0;
        for (int x = 0; x < grid.Size().x; ++x)
            for (int y = 0; y < grid.Size().y; ++y)
                for (int z = 0; z < grid.Size().z; ++z)
                    solid += grid.DensityAt(IntVector3{x, y, z}) <= 0;
        for (const auto& [name, build] : kBuilders) {
            SCOPED_TRACE(name);
            const VoxelSurface surface = BuildAll(grid, build);
            EXPECT_GT(surface.size(), 1000);
            EXPECT_EQ(OpenEdges(surface), 0);
            EXPECT_GT(VolumeOf(surface), 0);
            if (build == &Marcher::MarchBoxels) {
                // A solid voxel is a cube of volume 1 here, so the volume is their count.
                EXPECT_NEAR(VolumeOf(surface), solid, 1);
            }
        }
    }
}

TEST(Voxels, HaveCornersWhereTheirPlanesMeet) {
    EXPECT_EQ(Marcher::SchmitzVertex({{1, 2, 3}}, {{0, 1, 0}}), Vector3(1, 2, 3));
    // The planes y = 1, x = 1 and z = 1 meet at (1, 1, 1).
    const Vector3 corner =
        Marcher::SchmitzVertex({{0, 1, 0}, {1, 0, 0}, {0, 0, 1}}, {{0, 1, 0}, {1, 0, 0}, {0, 0, 1}});
    EXPECT_LT(glm::distance(corner, Vector3(1)), 0.1f);
}

class Terrain : public PictureTest {};

TEST_F(Terrain, AppearsPieceByPiece) {
    Engine::Camera* camera = Open(640, 640);
    camera->m_size = 17;
    auto* terrain = Engine::SceneObject::Create("Terrain")->Add<VoxelEngine>();
    EXPECT_EQ(terrain->LeftToShow(), 16);
    EXPECT_EQ(terrain->GetChunk({8, 0, 0})->m_offset, (IntVector3{8, 0, 0}));
    EXPECT_EQ(terrain->GetChunk({-1, 7, 4})->m_position, (IntVector3{0, 0, 0}));
    EXPECT_FALSE(terrain->GetChunk({40, 0, 0}));
    // More updates than there are pieces, so it must also bear being updated with nothing left to
    // show.
    for (int i = 0; i < 20; ++i)
        terrain->Update();
    EXPECT_EQ(terrain->LeftToShow(), 0);
    EXPECT_TRUE(LooksLike("voxels"));
}

}  // namespace
