/*
 * Small value types that turn coordinates from one form into another: polar to Cartesian, stored
 * points to vectors, whole grid places to float vectors. They hold only their numbers and share no
 * state. A grid place stays whole under sums, differences and int factors, while a float factor
 * gives a float vector. Member-wise equality and the hashes at the end let grid places serve as
 * keys in unordered containers.
 */
#pragma once

#include <cmath>
#include <cstdint>
#include <functional>
#include <string>

#include "base/Maths.h"
#include "base/Numbers.h"

namespace Brindlemark {

/// A point by its distance and its angle from the x axis, in radians counter-clockwise.
struct PolarCoordinate2 {
    float radius = 0;
    float rotation = 0;

    Vector2 PolarCoordinateToCartesianCoordinate() const {
        return {radius * std::cos(rotation), radius * std::sin(rotation)};
    }
    static PolarCoordinate2 CartesianCoordinateToPolarCoordinate(Vector2 point) {
        // atan2 gives an angle from -pi to pi, so a rotation of 3/2 pi comes back as -pi/2.
        return {glm::length(point), std::atan2(point.y, point.x)};
    }
};

}  // namespace Brindlemark

/// A point as levels store it.
struct Vertex3 {
    float x = 0, y = 0, z = 0;

    Vertex3() = default;
    Vertex3(float x, float y, float z) : x(x), y(y), z(z) {}
    explicit Vertex3(Vector2 point) : x(point.x), y(point.y) {}
    explicit Vertex3(Vector3 point) : x(point.x), y(point.y), z(point.z) {}
    Vector2 ToVector2() const { return {x, y}; }
    Vector3 ToVector3() const { return {x, y, z}; }
};

/// A place in a grid. Division truncates towards zero.
struct IntVector2 {
    int x = 0, y = 0;

    Vector2 ToVector2() const { return {x, y}; }
    std::string ToString() const { return IntText(x) + ", " + IntText(y); }

    bool operator==(const IntVector2&) const = default;
    friend IntVector2 operator+(IntVector2 a, IntVector2 b) { return {a.x + b.x, a.y + b.y}; }
    friend IntVector2 operator-(IntVector2 a, IntVector2 b) { return {a.x - b.x, a.y - b.y}; }
    friend IntVector2 operator*(IntVector2 a, int factor) { return {a.x * factor, a.y * factor}; }
    friend Vector2 operator*(IntVector2 a, float factor) { return a.ToVector2() * factor; }
    // -1 / 2 and 1 / 2 both give 0, so places on either side of the origin fall together. The
    // divisor must not be 0.
    friend IntVector2 operator/(IntVector2 a, int divisor) { return {a.x / divisor, a.y / divisor}; }
};

/// The same with a depth.
struct IntVector3 {
    int x = 0, y = 0, z = 0;

    Vector3 ToVector3() const { return {x, y, z}; }
    std::string ToString() const { return IntText(x) + ", " + IntText(y) + ", " + IntText(z); }

    bool operator==(const IntVector3&) const = default;
    friend IntVector3 operator+(IntVector3 a, IntVector3 b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
    friend IntVector3 operator-(IntVector3 a, IntVector3 b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
    friend IntVector3 operator*(IntVector3 a, int factor) {
        return {a.x * factor, a.y * factor, a.z * factor};
    }
    friend Vector3 operator*(IntVector3 a, float factor) { return a.ToVector3() * factor; }
    friend IntVector3 operator/(IntVector3 a, int divisor) {
        return {a.x / divisor, a.y / divisor, a.z / divisor};
    }
};

template <>
struct std::hash<IntVector3> {
    size_t operator()(const IntVector3& v) const {
        // The cast to 32 bits keeps a negative part from filling the upper half with sign bits: -1
        // enters as 0xFFFFFFFF.
        uint64_t mixed = static_cast<uint32_t>(v.x);
        for (const int part : {v.y, v.z})
            mixed = (mixed ^ static_cast<uint32_t>(part)) * 0x9E3779B97F4A7C15u;
        // The shift binds before the xor, so the upper half is folded into the lower bits.
        return mixed ^ mixed >> 32;
    }
};
template <>
struct std::hash<IntVector2> {
    // {3, 4} hashes like {3, 4, 0}. The specialisation for IntVector3 has to stand before this
    // use.
    size_t operator()(const IntVector2& v) const { return std::hash<IntVector3>()({v.x, v.y, 0}); }
};
