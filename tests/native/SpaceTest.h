#pragma once

#include <gtest/gtest.h>

#include "native/ChipmunkProWrapper.h"

using namespace ChipmunkProWrapper;

inline constexpr ucpShapeFilter kEverything{0, 0xFFFFFFFF, 0xFFFFFFFF};
inline constexpr float kTick = 1 / 60.0f;

/// A test in a space with the battles' settings.
class SpaceTest : public testing::Test {
  protected:
    void SetUp() override {
        ucpInitialize();
        ucpSpaceSetCollisionSlop(0.0001f);
        ucpSpaceSetIterations(3);
        ucpSpaceSetCollisionBias(0.001f);
    }
    void TearDown() override { ucpFree(); }

    /// A shape in the space that meets everything.
    static ucpShapeId Add(ucpShapeId shape) {
        ucpSpaceAddShape(shape);
        ucpShapeSetFilter(shape, kEverything);
        return shape;
    }

    /// A body with a circle; its component index is the next one.
    ucpBodyId AddCircle(Vector2 position, float radius = 1, int type = 0,
                        ucpBodyType bodyType = ucpBodyType::DYNAMIC) {
        const int index = m_nextIndex++;
        const ucpBodyId body = bodyType == ucpBodyType::DYNAMIC     ? ucpAddBody(1, 1, index)
                               : bodyType == ucpBodyType::KINEMATIC ? ucpAddKinematicBody(index)
                                                                    : ucpAddStaticBody(index);
        ucpBodySetPos(body, position);
        m_circles.push_back(Add(ucpCircleShapeNew(body, radius, Vector2(0), type)));
        return body;
    }

    static void Step(int ticks = 1) {
        for (int i = 0; i < ticks; ++i)
            ucpSpaceStep(kTick);
    }

    int m_nextIndex = 0;
    std::vector<ucpShapeId> m_circles;  // by component index
};
