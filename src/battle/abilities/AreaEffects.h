#pragma once

#include "battle/abilities/Effect.h"

namespace Brindlemark {

/// The base of effects on everybody around the first target, but not on that one itself.
class AreaOfEffect : public Effect {
  public:
    static constexpr int MAX_RESULT_AMOUNT = 50;

    void ReadValues(Values& values) override;
    void Apply(Vector3 from, Vector3 to, TargetList& targets) override;

    /// Those in a circle around a unit that the mask finds; the applier's side is "own".
    static TargetList UnitsAround(Unit* unit, float range, uint32_t mask, int maxResults = MAX_RESULT_AMOUNT);

  protected:
    virtual void ApplyAround(Unit* unit, TargetList& unitsInAOE) {}
    TargetList FindAround(const TargetList& targets) const;

    float m_aoeRange = 0;
    std::string m_targetMask;
};

}  // namespace Brindlemark
