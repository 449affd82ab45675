#pragma once

#include <optional>

#include "battle/abilities/Effect.h"

namespace Brindlemark {

/// Lands with an ability of the unit. The unit itself sees to the flight.
class JumpingEffect final : public Effect {
  public:
    EFFECT(JumpingEffect)
    void Apply(Vector3, Vector3, TargetList&) override {}

    /// Seconds in the air: those for the way at that speed, and some for any jump.
    static void StartJump(Unit* unit, Vector2 endPoint, float landingPositionRandomness, float jumpingSpeed,
                          float jumpBaseLenght);
};

/// Jumps whenever the unit's target is neither too near nor too far.
class JumpAtMovementTarget final : public Effect {
  public:
    EFFECT(JumpAtMovementTarget)
    void ReadValues(Values& values) override;
    void Apply(Vector3 from, Vector3 to, TargetList& targets) override;

    /// Where the jump would end; none when there should be none.
    static std::optional<Vector2> CheckIfJumpShouldHappen(const Unit* applier, const Unit* target,
                                                          float minRange, float maxRange, float maxLenght);

  private:
    float m_jumpMinRange = 5, m_jumpMaxRange = 25, m_jumpMaxLenght = 99999;
    std::string m_landingAbility;
    bool m_jumpActive = false;
};

}  // namespace Brindlemark
