#include "base/Random.h"

#include <chrono>
#include <cmath>

Vector2 Random::InsideUnitCircle() {
    const float angle = Value() * 6.2831853f;
    const float radius = std::sqrt(Value());
    return {std::cos(angle) * radius, std::sin(angle) * radius};
}

int32_t ClockSeed() {
    return static_cast<int32_t>(std::chrono::steady_clock::now().time_since_epoch().count());
}

Random& SharedRandom() {
    static Random random;
    return random;
}
