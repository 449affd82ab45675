#pragma once

#include <optional>
#include <string_view>

#include <glm/gtc/quaternion.hpp>
#include <glm/mat4x4.hpp>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <glm/vec4.hpp>

// The world has x right, y up and z forward, away from the viewer. Angles are degrees, counter-clockwise in
// the x-y plane.

using Vector2 = glm::vec2;
using Vector3 = glm::vec3;
using Vector4 = glm::vec4;
using Quaternion = glm::quat;
using Matrix4 = glm::mat4;

inline constexpr float kDegreesToRadians = 0.017453292f;
inline constexpr float kRadiansToDegrees = 57.29578f;
inline constexpr Quaternion kNoRotation{1, 0, 0, 0};

struct Color {
    float r = 1, g = 1, b = 1, a = 1;
    bool operator==(const Color&) const = default;
};
inline constexpr Color kWhite{1, 1, 1, 1};
inline constexpr Color kBlack{0, 0, 0, 1};
inline constexpr Color kClear{0, 0, 0, 0};

inline Color operator*(Color a, Color b) {
    return {a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a};
}
inline Color operator*(Color c, float f) {
    return {c.r * f, c.g * f, c.b * f, c.a * f};
}
inline Color operator+(Color a, Color b) {
    return {a.r + b.r, a.g + b.g, a.b + b.b, a.a + b.a};
}
inline Color Lerp(Color a, Color b, float t) {
    return a * (1 - t) + b * t;
}
inline float Lerp(float a, float b, float t) {
    return a + (b - a) * t;
}

/// A colour written as "RRGGBB" or "RRGGBBAA", with or without a "#" before it; else absent.
std::optional<Color> ParseColor(std::string_view text);

struct Rect {
    float x = 0, y = 0, width = 0, height = 0;
    bool operator==(const Rect&) const = default;
    bool Contains(Vector2 point) const {
        return point.x >= x && point.x < x + width && point.y >= y && point.y < y + height;
    }
    /// Touching at an edge doesn't count.
    bool Overlaps(const Rect& other) const {
        return x < other.x + other.width && other.x < x + width && y < other.y + other.height &&
               other.y < y + height;
    }
};

/// An axis-aligned box; empty until a point is added.
struct Bounds {
    Vector3 min{0}, max{0};
    Vector3 Center() const { return (min + max) * 0.5f; }
    Vector3 Size() const { return max - min; }
    Vector3 Extents() const { return Size() * 0.5f; }
    void Add(Vector3 point) {
        min = glm::min(min, point);
        max = glm::max(max, point);
    }
};

/// The point at t (0 to 1) of the cubic curve from `start` to `end`.
template <class Point>
Point BezierPoint(float t, Point start, Point control0, Point control1, Point end) {
    const float u = 1 - t;
    return u * u * u * start + 3 * u * u * t * control0 + 3 * u * t * t * control1 + t * t * t * end;
}

/// The one Euler order of the game: about z first, then x, then y.
Quaternion FromEuler(Vector3 degrees);

/// The angles of FromEuler, each in 0 to 360.
Vector3 ToEuler(Quaternion rotation);

/// The rotation whose z axis points along `forward` and whose y axis lies towards `up`.
Quaternion LookRotation(Vector3 forward, Vector3 up);
