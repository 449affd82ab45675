#pragma once

#include "battle/abilities/Effect.h"

namespace Brindlemark {

/// The base of effects that choose targets for those after them.
class TargetEffect : public Effect {
  public:
    virtual float GetRangeByAttackPower(int attackPower) const { return static_cast<float>(attackPower); }

    float m_range = 0;
    bool m_useAttackPower = false;
};

}  // namespace Brindlemark
