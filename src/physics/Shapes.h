#pragma once

#include <optional>
#include <string>
#include <vector>

#include "native/ChipmunkProWrapper.h"

enum class ucpShapeType { Circle, Poly, Segment };

/// What a shape is like, whatever its form.
struct ucpShapeSettings {
    Vector2 offset{0};  ///< from the body's centre
    uint32_t categories = 0;
    std::optional<uint32_t> mask;  ///< left out, it is the same as the categories
    float mass = 0;
    float elasticity = 0;
    float friction = 0;
    int collisionType = 0;
    bool sensor = false;
    uint32_t group = 0;
    Vector2 surfaceVelocity{0};
    std::string tag;
};

/// Describes a shape for a body that is to be made. Make one as one of the kinds below, which add nothing to
/// it: lists hold them all as ucpShape.
struct ucpShape : ucpShapeSettings {
    ucpShapeType shapeType;
    float radius = 0;
    float innerRadius = 0;       ///< a ring's; it only counts for how hard it is to turn
    std::vector<Vector2> verts;  ///< a polygon's corners or a segment's ends

  protected:
    ucpShape(ucpShapeType type, ucpShapeSettings settings)
        : ucpShapeSettings(std::move(settings)), shapeType(type) {}
};

struct ucpCircleShape : ucpShape {
    explicit ucpCircleShape(float circleRadius, ucpShapeSettings settings = {})
        : ucpShape(ucpShapeType::Circle, std::move(settings)) {
        radius = circleRadius;
    }
};

/// The convex hull of the corners. A radius rounds it outwards.
struct ucpPolyShape : ucpShape {
    explicit ucpPolyShape(std::vector<Vector2> corners, ucpShapeSettings settings = {})
        : ucpShape(ucpShapeType::Poly, std::move(settings)) {
        verts = std::move(corners);
    }
    ucpPolyShape(float width, float height, ucpShapeSettings settings = {})
        : ucpPolyShape({{-width / 2, height / 2},
                        {width / 2, height / 2},
                        {width / 2, -height / 2},
                        {-width / 2, -height / 2}},
                       std::move(settings)) {}
};

struct ucpSegmentShape : ucpShape {
    ucpSegmentShape(Vector2 a, Vector2 b, float thickness, ucpShapeSettings settings = {})
        : ucpShape(ucpShapeType::Segment, std::move(settings)) {
        verts = {a, b};
        radius = thickness;
    }
};

/// One of a body's shapes, and the layers that it goes back to when the body is switched on again.
struct ChipmunkBodyShape {
    ucpShapeId shapePtr;
    uint32_t categories = 0;
    uint32_t mask = 0;
    std::string tag;
};
