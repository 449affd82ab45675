#include "native/LibTessWrapper.h"

#include <gtest/gtest.h>

namespace {

using Outline = std::vector<Vector3>;

const Outline kSquare{{0, 0, 0}, {4, 0, 0}, {4, 4, 0}, {0, 4, 0}};
const Outline kInner{{1, 1, 0}, {3, 1, 0}, {3, 3, 0}, {1, 3, 0}};

/// Positive when the triangles turn counter-clockwise.
float Area(const Tessellation& result) {
    float area = 0;
    for (size_t i = 0; i + 2 < result.triangles.size(); i += 3) {
        const Vector3 a = result.vertices[result.triangles[i]], b = result.vertices[result.triangles[i + 1]],
                      c = result.vertices[result.triangles[i + 2]];
        area += glm::cross(b - a, c - a).z / 2;
    }
    return area;
}

TEST(Tessellation, FillsOddOutlinesAndKeepsTheirTurn) {
    const Outline turned(kSquare.rbegin(), kSquare.rend());
    const struct {
        const char* name;
        std::vector<Outline> outlines;
        size_t vertices;
        float area;
    } cases[] = {
        {"square", {kSquare}, 4, 16},
        {"clockwise square", {turned}, 4, -16},
        {"hole", {kSquare, kInner}, 8, 12},
        {"nothing", {}, 0, 0},
        {"a line", {{{0, 0, 0}, {1, 1, 0}, {2, 2, 0}}}, 0, 0},
        {"not finite", {{{0, 0, 0}, {1, NAN, 0}, {2, 2, 0}}}, 0, 0},
    };
    for (const auto& [name, outlines, vertices, area] : cases) {
        const Tessellation result = LibTessWrapper::tessTesselate(outlines);
        EXPECT_EQ(result.vertices.size(), vertices) << name;
        EXPECT_FLOAT_EQ(Area(result), area) << name;
    }
}

TEST(Tessellation, NamesTheSourceOfEachVertex) {
    const Tessellation square = LibTessWrapper::tessTesselate({kSquare});
    EXPECT_EQ(square.triangles.size(), 6);
    for (size_t i = 0; i < square.vertices.size(); ++i)
        EXPECT_EQ(square.vertices[i], kSquare[square.sources[i]]);

    // The edges of a bow tie cross, nearest to its second corner.
    const Outline bowTie{{0, 0, 0}, {4, 2, 0}, {4, 0, 0}, {0, 6, 0}};
    const Tessellation crossed = LibTessWrapper::tessTesselate({bowTie});
    ASSERT_EQ(crossed.vertices.size(), 5);
    for (size_t i = 0; i < crossed.vertices.size(); ++i) {
        const int source = crossed.sources[i];
        EXPECT_TRUE(crossed.vertices[i] == bowTie[source] || source == 1) << i;
    }
}

}  // namespace
