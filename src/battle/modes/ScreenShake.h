#pragma once

#include "base/Maths.h"

namespace Brindlemark {

/// Shakes the battle's camera.
class GameplayCameraScreenShakeState {
  public:
    static constexpr float BALLISTA_IMPACT_SCREEN_SHAKE_AMOUNT = 5,
                           SCREEN_SHAKE_RELATIVE_TO_MAIN_CAMERA_HEIGHT = 0.14f;

    /// Once per tick. Answers by how much the camera is off its place.
    Vector2 StepScreenShakeForwardInTime(float deltaTime);

    /// Whatever shakes the ground adds to it; it fades by itself.
    static float& Intensity();
    /// In world units.
    Vector2 m_maxShakePerAxis{0};

  private:
    // Within the unit disc.
    Vector2 m_currentTargetPosition{0}, m_lastPosition{0};
};

}  // namespace Brindlemark
