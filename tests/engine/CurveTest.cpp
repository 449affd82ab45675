#include "engine/Curve.h"

#include <gtest/gtest.h>

#include "base/Document.h"

namespace Engine {
namespace {

TEST(Curve, PassesThroughItsKeysAndStaysLevelOutside) {
    const Curve smooth({{1, 10}, {0, 0}, {3, 10, 0, 5}});
    Curve saw = Curve::Line(0, 0, 2, 4);
    saw.m_repeats = true;
    const struct {
        const Curve& curve;
        float time, value;
    } kCases[] = {
        {smooth, -1, 0}, {smooth, 0, 0},  {smooth, 0.5f, 5}, {smooth, 0.25f, 1.5625f},
        {smooth, 1, 10}, {smooth, 2, 10}, {smooth, 9, 10},   {saw, 0.5f, 1},
        {saw, 2.5f, 1},  {saw, -0.5f, 3}, {Curve(), 1, 0},
    };
    for (const auto& test : kCases)
        EXPECT_NEAR(test.curve.Evaluate(test.time), test.value, 1e-5f) << test.time;
}

TEST(Gradient, ColoursAndAlphasHaveKeysOfTheirOwn) {
    const Gradient gradient({{0, {1, 0, 0, 0}}, {1, {0, 0, 1, 0}}}, {{0.5f, 1}, {1, 0}});
    EXPECT_EQ(gradient.Evaluate(0), (Color{1, 0, 0, 1}));
    EXPECT_EQ(gradient.Evaluate(0.75f), (Color{0.25f, 0, 0.75f, 0.5f}));
    EXPECT_EQ(gradient.Evaluate(2), (Color{0, 0, 1, 0}));
    EXPECT_EQ(Gradient().Evaluate(0.3f), kWhite);
}

TEST(Curve, IsReadFromTemplates) {
    Curve curve;
    ASSERT_TRUE(ReadValue(*ReadJson("[[0, 0], [1, 4], [2, 4, 0, 0]]"), curve));
    EXPECT_FLOAT_EQ(curve.Evaluate(0.25f), 1);
    EXPECT_FLOAT_EQ(curve.Evaluate(1.5f), 4);
    for (const char* damaged : {"[]", "3", "[[1, 2], [0, 1]]", "[[0]]", "[[0, \"a\"]]"})
        EXPECT_FALSE(ReadValue(*ReadJson(damaged), curve)) << damaged;

    Gradient gradient;
    ASSERT_TRUE(
        ReadValue(*ReadJson(R"({"colors": [[0, "#FF0000"]], "alphas": [[0, 1], [1, 0]]})"), gradient));
    EXPECT_EQ(gradient.Evaluate(0.5f), (Color{1, 0, 0, 0.5f}));
    EXPECT_FALSE(ReadValue(*ReadJson(R"({"colors": [["#FF0000", 0]]})"), gradient));
}

}  // namespace
}  // namespace Engine
