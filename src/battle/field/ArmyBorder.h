#pragma once

#include <vector>

#include "base/Maths.h"
#include "base/Object.h"

class Entity;

namespace Brindlemark {

class BrindlemarkLevel;

/// A dashed line around the half of the field where the player may put groups, on which units stand.
class ArmyBorder final : public Object {
  public:
    TYPE_NAME(ArmyBorder)
    /// With a gap on the left for the buttons that change the army, if wanted.
    ArmyBorder(const BrindlemarkLevel& level, Color color, bool hasGap);
    void Destroy();

    /// The corners of the dashes that fit on a line, four each; none when it is too short for one.
    static std::vector<Vector2> Dashes(Vector2 from, Vector2 to, float width, float length);

  private:
    Handle<Entity> m_entity;
};

}  // namespace Brindlemark
