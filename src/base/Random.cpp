#include "base/Random.h"

#include <cmath>

Vector2 Random::InsideUnitCircle() {
    const float angle = Value() * 6.2831853f;
    const float radius = std::sqrt(Value());
    return {std::cos(angle) * radius, std::sin(angle) * radius};
}

Random& SharedRandom() {
    static Random random;
    return random;
}
