/*
 * Turns a shared, fading shake intensity into a camera offset by letting a point chase random
 * targets in the unit circle.
 */
#include "battle/modes/ScreenShake.h"

#include <algorithm>
#include <cmath>

#include "base/Memory.h"
#include "base/VisualRandom.h"

namespace Brindlemark {

float& GameplayCameraScreenShakeState::Intensity() {
    struct Shake {
        float intensity = 0;
    };
    return BattleMemory::Of<Shake>().intensity;
}

Vector2 GameplayCameraScreenShakeState::StepScreenShakeForwardInTime(float deltaTime) {
    constexpr float kDecayPerSecond = 3.5f, kMaxIntensity = 5, kMaxRealIntensity = 7, kBaseSpeed = 7,
                    kNear = 0.1f;
    float& intensity = Intensity();
    intensity = std::clamp(intensity - kDecayPerSecond * deltaTime, 0.0f, kMaxIntensity);
    // At the highest intensity, 5, the power gives about 5.87, so the offset reaches some 84% of
    // m_maxShakePerAxis.
    const float real = std::min(std::pow(intensity, 1.1f), kMaxRealIntensity);

    const Vector2 towards = m_currentTargetPosition - m_lastPosition;
    const float distance = glm::length(towards), step = (real + 1) * kBaseSpeed * deltaTime;
    // Taking the target when it is within one step avoids overshooting, and also a division by
    // zero when distance is 0.
    m_lastPosition =
        distance <= step ? m_currentTargetPosition : m_lastPosition + towards * (step / distance);
    if (glm::distance(m_lastPosition, m_currentTargetPosition) <= kNear)
        m_currentTargetPosition = VisualRandom().InsideUnitCircle();
    return m_maxShakePerAxis * (real / kMaxRealIntensity) * m_lastPosition;
}

}  // namespace Brindlemark
