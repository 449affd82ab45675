#pragma once

#include <vector>

#include "base/Maths.h"
#include "base/Object.h"

namespace Brindlemark {

class UnitGroup;

/// Where the units of a group stand. The enemy is to the right.
class Formation : public Object {
  public:
    TYPE_NAME(Formation)
    /// The one that the group's definition names; a line for an unknown name.
    static Formation* Create(const UnitGroup* group);

    void Construct(const UnitGroup* group);
    virtual void CalculateFormation(int unitCount) {}
    /// When units died or came back.
    virtual void ReCalculateFormation(int unitCount);

    /// Hidden behind its neighbour, unless its figure is shown a little further back.
    virtual bool IsHidden(int place) const { return false; }

    int m_unitCount = 0;
    float m_collisionSize = 0;
    int m_formationSeed = 0;  ///< of the random ones: the same seed gives the same places
    std::vector<Vector2> m_formationPositions;
    Vector2 m_offset{0};            ///< the middle of the places
    bool m_looseFormation = false;  ///< units don't keep their places while they move

  protected:
    void SeedGenerator();
    void SetSingle();
};

}  // namespace Brindlemark
