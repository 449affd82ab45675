/*
 * Builds the fence around a field and tunes the physics space for the two uses of it. AddWalls
 * makes one static body out of many short, thick segments. The two setters at the end share
 * SetSpace and replace each other's values, so the last one called holds.
 */
#include "battle/field/Walls.h"

#include "battle/units/Unit.h"
#include "framework/TransformS.h"
#include "physics/ChipmunkProS.h"

namespace Brindlemark {

ChipmunkBodyC* AddWalls(Entity* entity, Vector2 center, Vector2 size, uint32_t categories, uint32_t mask) {
    constexpr float kRadius = 60;
    // The segments' middle lines lie a radius outside, so their inner faces meet the rectangle's
    // edge. A size of 1000 by 600 gives corners at 560 and 360.
    const Vector2 corner = size / 2.0f + Vector2(kRadius);
    // One middle point for each full 120 of length: 1000 gives 8 points and so 9 segments. A side
    // below 120 gives none, and its wall is a single segment.
    const int columns = static_cast<int>(size.x / (2 * kRadius)),
              rows = static_cast<int>(size.y / (2 * kRadius));
    struct Wall {
        Vector2 from, to;
        int middlePoints, type;
    };
    const Wall walls[] = {
        {{-corner.x, corner.y}, {corner.x, corner.y}, columns, 0},
        {{corner.x, corner.y}, {corner.x, -corner.y}, rows, CollisionType::EnemyLevelEnd},
        {{corner.x, -corner.y}, {-corner.x, -corner.y}, columns, 0},
        {{-corner.x, -corner.y}, {-corner.x, corner.y}, rows, CollisionType::PlayerLevelEnd},
    };
    std::vector<ucpShape> shapes;
    for (const Wall& wall : walls) {
        const auto parts = static_cast<float>(wall.middlePoints + 1);
        for (int i = 0; i <= wall.middlePoints; ++i) {
            ucpShapeSettings settings{.categories = categories, .mask = mask, .mass = 1};
            settings.collisionType = wall.type;
            shapes.push_back(ucpSegmentShape(glm::mix(wall.from, wall.to, static_cast<float>(i) / parts),
                                             glm::mix(wall.from, wall.to, static_cast<float>(i + 1) / parts),
                                             kRadius, settings));
        }
    }
    return ChipmunkProS::AddStaticBody(TransformS::AddComponent(entity, Vector3(center, 0)), shapes);
}

static void SetSpace(float secondsUntilSleep, int iterations, float idleSpeed) {
    ChipmunkProWrapper::ucpSpaceSetSleepTimeThreshold(secondsUntilSleep);
    ChipmunkProWrapper::ucpSpaceSetIterations(iterations);
    ChipmunkProWrapper::ucpSpaceSetIdleSpeedThreshold(idleSpeed);
}

void SetArmyPhysics(float secondsUntilSleep) {
    SetSpace(secondsUntilSleep, 15, 0.0001f);
}

void SetBattlePhysics() {
    // Three solver iterations instead of fifteen, and a far higher speed that still counts as
    // idle.
    SetSpace(0.5f, 3, 0.5f);
}

}  // namespace Brindlemark
