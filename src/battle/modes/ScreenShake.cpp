#include "battle/modes/ScreenShake.h"

#include <algorithm>
#include <cmath>

#include "base/VisualRandom.h"

namespace Brindlemark {

Vector2 GameplayCameraScreenShakeState::StepScreenShakeForwardInTime(float deltaTime) {
    constexpr float kDecayPerSecond = 3.5f, kMaxIntensity = 5, kMaxRealIntensity = 7, kBaseSpeed = 7,
                    kNear = 0.1f;
    m_currentIntensity = std::clamp(m_currentIntensity - kDecayPerSecond * deltaTime, 0.0f, kMaxIntensity);
    const float real = std::min(std::pow(m_currentIntensity, 1.1f), kMaxRealIntensity);

    const Vector2 towards = m_currentTargetPosition - m_lastPosition;
    const float distance = glm::length(towards), step = (real + 1) * kBaseSpeed * deltaTime;
    m_lastPosition =
        distance <= step ? m_currentTargetPosition : m_lastPosition + towards * (step / distance);
    if (glm::distance(m_lastPosition, m_currentTargetPosition) <= kNear)
        m_currentTargetPosition = VisualRandom().InsideUnitCircle();
    return m_maxShakePerAxis * (real / kMaxRealIntensity) * m_lastPosition;
}

}  // namespace Brindlemark
