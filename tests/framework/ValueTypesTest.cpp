#include "framework/ValueTypes.h"

#include <gtest/gtest.h>

#include "framework/SimplexNoise.h"

namespace {

TEST(PolarCoordinate2, TurnsIntoAPointAndBack) {
    using Brindlemark::PolarCoordinate2;
    const PolarCoordinate2 up = PolarCoordinate2::CartesianCoordinateToPolarCoordinate({0, 2});
    EXPECT_EQ(up.radius, 2);
    EXPECT_NEAR(up.rotation, 1.5707963, 1e-6);
    EXPECT_LT(glm::distance(up.PolarCoordinateToCartesianCoordinate(), Vector2(0, 2)), 1e-6f);
}

TEST(IntVector, CountsInWholeNumbers) {
    EXPECT_EQ((IntVector3{7, -7, 3} / 2), (IntVector3{3, -3, 1}));
    EXPECT_EQ((IntVector3{7, -7, 3} * 0.5f), Vector3(3.5f, -3.5f, 1.5f));
    EXPECT_EQ((IntVector2{3, 1} - IntVector2{0, 2}).ToString(), "3, -1");
}

TEST(SimplexNoise, IsTheSameEverywhere) {
    const struct {
        double x, y, z, value;
    } cases[] = {{0, 0, 0, 0},
                 {0.2, 0.2, 0.2, 0.90717408},
                 {0.5, 1.25, -3.1, 0.59291121},
                 {12.3, -4.56, 7.89, 0.47690285},
                 {-100.1, 250.7, 33.3, 0.45911437}};
    for (const auto& [x, y, z, value] : cases)
        EXPECT_NEAR(SimplexNoise::noise(x, y, z), value, 1e-8);
    EXPECT_NEAR(SimplexNoise::noise(12.3, -4.56), -0.60086941, 1e-8);
    EXPECT_NEAR(SimplexNoise::noise(12.3, -4.56, 7.89, -100.5), -0.20602119, 1e-8);
}

TEST(SimplexNoise, IsSmoothAndStaysInItsRange) {
    double lowest = 0, highest = 0, steepest = 0, last = SimplexNoise::noise(-40, 20, -10);
    for (int i = 1; i < 100000; ++i) {
        const double way = i * 0.001;
        const double value = SimplexNoise::noise(-40 + way, 20 - 0.7 * way, -10 + 0.3 * way);
        lowest = std::min(lowest, value);
        highest = std::max(highest, value);
        steepest = std::max(steepest, std::abs(value - last));
        last = value;
    }
    EXPECT_GT(lowest, -1.01);
    EXPECT_LT(lowest, -0.6);
    EXPECT_LT(highest, 1.01);
    EXPECT_GT(highest, 0.6);
    EXPECT_LT(steepest, 0.02);
}

}  // namespace
