#include "native/Vectors.h"

#include <gtest/gtest.h>

using namespace ChipmunkProWrapper;

namespace {

constexpr float kPi = 3.14159265f;

TEST(Vectors, HaveDirectionsAndLengths) {
    EXPECT_EQ(ucpvnormalize_safe({0, 0}), Vector2(0, 0));
    EXPECT_NEAR(ucpvdist(ucpvnormalize_safe({3, 4}), {0.6f, 0.8f}), 0, 1e-6f);
    EXPECT_FLOAT_EQ(ucpvtoangle({0, 1}), kPi / 2);
    EXPECT_FLOAT_EQ(ucpvtoangle({-1, 0}), kPi);
    EXPECT_EQ(ucpvperp({2, 1}), Vector2(-1, 2));
    EXPECT_TRUE(ucpvnear({0, 0}, {3, 4}, 5.1f));
    EXPECT_FALSE(ucpvnear({0, 0}, {3, 4}, 5));
}

TEST(Box, KnowsItsPlaceAndNeighbours) {
    const cpBB box(-2, 1, 4, 5);
    EXPECT_EQ(box.getCenter(), Vector2(1, 3));
    EXPECT_EQ(box.getDimensions(), Vector2(6, 4));
    EXPECT_EQ(box.ToString(), "(-2, 1, 4, 5)");
    EXPECT_TRUE(cpBB(0).isNull());
    EXPECT_FALSE(cpBB(0, 0, 0, 1).isNull());
    EXPECT_TRUE(ucpBBIntersects(box, {4, 5, 6, 7}));
    EXPECT_FALSE(ucpBBIntersects(box, {4.1f, 1, 6, 5}));
    EXPECT_EQ(ucpBBMerge(box, {0, 0, 9, 2}), cpBB(-2, 0, 9, 5));
}

TEST(Hull, RunsCounterClockwiseAroundThePoints) {
    std::vector<Vector2> square{{0, 0}, {1, 1}, {0.5f, 0.5f}, {1, 0}, {0, 1}};
    ASSERT_EQ(ucpConvexHull(square, 0), 4);
    EXPECT_FLOAT_EQ(ucpAreaForPoly(std::span(square).first(4), 0), 1);

    const struct {
        std::vector<Vector2> points;
        int corners;
    } cases[] = {
        {{}, 0}, {{{1, 1}}, 1}, {{{1, 1}, {1, 1}}, 1}, {{{0, 0}, {1, 1}, {2, 2}}, 2}, {{{0, 0}, {NAN, 1}}, 0},
    };
    for (auto [points, corners] : cases)
        EXPECT_EQ(ucpConvexHull(points, 0), corners) << points.size();
}

TEST(Mass, FollowsTheShape) {
    const std::vector<Vector2> square{{0, 0}, {1, 0}, {1, 1}, {0, 1}};
    EXPECT_FLOAT_EQ(ucpAreaForCircle(0, 1), kPi);
    EXPECT_FLOAT_EQ(ucpAreaForCircle(1, 2), 3 * kPi);
    EXPECT_FLOAT_EQ(ucpMomentForCircle(2, 0, 1, {0, 0}), 1);
    EXPECT_FLOAT_EQ(ucpMomentForSegment(12, {-1, 0}, {1, 0}, 0), 4);
    EXPECT_FLOAT_EQ(ucpMomentForPoly(6, square, {-0.5f, -0.5f}, 0), 1);
}

}  // namespace
