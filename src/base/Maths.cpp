/*
 * Reads colours from hexadecimal text and converts between Euler angles, directions and
 * quaternions. FromEuler and ToEuler must keep the same order of axes, because the formulas of the
 * one undo the product of the other.
 */
#include "base/Maths.h"

#include <cmath>

#include "base/Numbers.h"

std::optional<Color> ParseColor(std::string_view text) {
    if (text.starts_with('#')) text.remove_prefix(1);
    if (text.size() != 6 && text.size() != 8) return std::nullopt;
    const std::optional<uint32_t> digits = ParseHex(text);
    if (!digits) return std::nullopt;
    // Six digits get an opaque alpha appended, so the same four shifts serve both lengths: FF8000
    // becomes FF8000FF.
    const uint32_t bytes = text.size() == 6 ? *digits << 8 | 0xFF : *digits;
    const auto part = [bytes](int shift) { return static_cast<float>(bytes >> shift & 0xFF) / 255; };
    return Color{part(24), part(16), part(8), part(0)};
}

Quaternion FromEuler(Vector3 degrees) {
    const Vector3 half = degrees * (kDegreesToRadians * 0.5f);
    const Quaternion x(std::cos(half.x), std::sin(half.x), 0, 0);
    const Quaternion y(std::cos(half.y), 0, std::sin(half.y), 0);
    const Quaternion z(std::cos(half.z), 0, 0, std::sin(half.z));
    return y * x * z;
}

Vector3 ToEuler(Quaternion q) {
    q = glm::normalize(q);
    // Entries of the matrix Ry * Rx * Rz that hold the angles.
    const float sinX = 2 * (q.w * q.x - q.y * q.z);
    float x, y, z;
    if (std::abs(sinX) > 0.999999f) {  // looking straight up or down: y and z turn about the same axis
        x = std::copysign(90.0f * kDegreesToRadians, sinX);
        y = std::atan2(-2 * (q.x * q.z - q.w * q.y), 1 - 2 * (q.y * q.y + q.z * q.z));
        z = 0;
    } else {
        x = std::asin(sinX);
        y = std::atan2(2 * (q.x * q.z + q.w * q.y), 1 - 2 * (q.x * q.x + q.y * q.y));
        z = std::atan2(2 * (q.x * q.y + q.w * q.z), 1 - 2 * (q.x * q.x + q.z * q.z));
    }
    const auto wrapped = [](float radians) {
        const float degrees = std::fmod(radians * kRadiansToDegrees, 360.0f);
        const float positive = degrees < 0 ? degrees + 360 : degrees;
        // A tiny negative angle plus 360 rounds to about 360; it is returned as 0, while -90
        // becomes 270.
        return positive >= 359.9999f ? 0 : positive;
    };
    return {wrapped(x), wrapped(y), wrapped(z)};
}

Quaternion LookRotation(Vector3 forward, Vector3 up) {
    if (glm::dot(forward, forward) < 1e-12f) return kNoRotation;
    const Vector3 z = glm::normalize(forward);
    Vector3 x = glm::cross(up, z);
    // With `up` parallel to `forward` the cross product vanishes and can't be normalized. Another
    // axis steps in, chosen so that it isn't nearly parallel to z itself: looking along (0, 1, 0),
    // it is (1, 0, 0).
    if (glm::dot(x, x) < 1e-12f)
        x = glm::cross(std::abs(z.x) < 0.9f ? Vector3(1, 0, 0) : Vector3(0, 1, 0), z);
    x = glm::normalize(x);
    return glm::normalize(glm::quat_cast(glm::mat3(x, glm::cross(z, x), z)));
}
