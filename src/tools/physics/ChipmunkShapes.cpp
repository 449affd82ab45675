/*
 * Turns the fields of boxes, circles, polygons and segments into shape descriptions for Chipmunk,
 * in the coordinates of the body they belong to. ReadFields fills the fields, and CreateShape
 * combines them with the common Settings. Once m_body and m_shape are both set, the setters pass a
 * change on to the built shape as well; before that they change the field alone.
 */
#include "tools/physics/ChipmunkShapes.h"

#include "engine/Template.h"
#include "physics/CollisionTypes.h"

using namespace ChipmunkProWrapper;

namespace ChipmunkEditor {

namespace {

std::vector<Vector2> Placed(const Matrix4& matrix, std::vector<Vector2> points) {
    for (Vector2& point : points)
        point = Vector2(matrix * Vector4(point, 0, 1));
    return points;
}

}  // namespace

// --- What all have

void ChipmunkShape::SetFriction(float value) {
    m_friction = value;
    if (IsBuilt()) ucpShapeSetFriction(m_shape, value);
}

void ChipmunkShape::SetElasticity(float value) {
    m_elasticity = value;
    if (IsBuilt()) ucpShapeSetElasticity(m_shape, value);
}

void ChipmunkShape::SetSurfaceVelocity(Vector2 value) {
    m_surfaceVelocity = value;
    if (IsBuilt()) ucpShapeSetSurfaceVelocity(m_shape, value);
}

// Mirrored objects count with their positive scale, and z is left out: (-2, 1, 5) gives 2, so a
// circle of radius 0.5 is built with 1.
float ChipmunkShape::MaxScale() const {
    const Vector3 scale = glm::abs(Owner()->WorldScale());
    return std::max(scale.x, scale.y);
}

ucpShapeSettings ChipmunkShape::Settings() const {
    return {.categories = CollisionHandlers::CP_LAYER_UNIT,
            .mass = m_mass,
            .elasticity = m_elasticity,
            .friction = m_friction,
            .collisionType = m_collisionType,
            .sensor = m_isSensor,
            .group = m_collisionGroup};
}

// A copy starts unbuilt; with the handles kept, its setters would change the shape of the
// original.
void ChipmunkShape::AfterCopy(const Engine::CopiedParts&) {
    m_body = nullptr;
    m_shape = {};
}

void ChipmunkShape::ReadFields(const Engine::TemplateFields& fields) {
    fields.Read("mass", m_mass);
    fields.Read("friction", m_friction);
    fields.Read("elasticity", m_elasticity);
    fields.Read("isSensor", m_isSensor);
    fields.Read("collisionType", m_collisionType);
    // Passes through an int, so a negative group wraps around: -1 becomes 4294967295.
    int group = 0;
    fields.Read("collisionGroup", group);
    m_collisionGroup = static_cast<uint32_t>(group);
    fields.Read("surfaceVelocity", m_surfaceVelocity);
}

// --- The kinds

ucpShape ChipmunkBoxShape::CreateShape(const Engine::SceneObject* body) const {
    const Vector2 half = m_size / 2.0f, low = m_center - half, high = m_center + half;
    ucpPolyShape shape(Placed(BodyRelativeMatrix(body), {low, {high.x, low.y}, high, {low.x, high.y}}),
                       Settings());
    shape.radius = m_radius;
    return shape;
}

void ChipmunkBoxShape::ReadFields(const Engine::TemplateFields& fields) {
    ChipmunkShape::ReadFields(fields);
    fields.Read("center", m_center);
    fields.Read("size", m_size);
    fields.Read("radius", m_radius);
}

ucpShape ChipmunkCircleShape::CreateShape(const Engine::SceneObject*) const {
    ucpCircleShape shape(_radius * MaxScale(), Settings());
    shape.offset = _center;
    return shape;
}

void ChipmunkCircleShape::ReadFields(const Engine::TemplateFields& fields) {
    ChipmunkShape::ReadFields(fields);
    fields.Read("radius", _radius);
    fields.Read("center", _center);
}

// ucpConvexHull moves the hull to the front of verts and returns its length, so the resize cuts
// off the rest: a square with a point in its middle keeps 4 of 5. _verts holds the points as they
// were given.
void ChipmunkPolyShape::SetVerts(std::vector<Vector2> verts) {
    _verts = verts;
    verts.resize(static_cast<size_t>(ucpConvexHull(verts, 0)));
    _hull = std::move(verts);
}

ucpShape ChipmunkPolyShape::CreateShape(const Engine::SceneObject* body) const {
    ucpPolyShape shape(Placed(BodyRelativeMatrix(body), _hull), Settings());
    shape.radius = _radius;
    return shape;
}

void ChipmunkPolyShape::ReadFields(const Engine::TemplateFields& fields) {
    ChipmunkShape::ReadFields(fields);
    // Read into a copy and handed to SetVerts, as writing to _verts directly would leave the old
    // hull, from which the shape is built.
    std::vector<Vector2> verts = _verts;
    fields.Read("verts", verts);
    SetVerts(std::move(verts));
    fields.Read("radius", _radius);
}

ucpShape ChipmunkSegmentShape::CreateShape(const Engine::SceneObject* body) const {
    // m_endPoint is half the way, counted from the centre: with (0, 0.5) around (0, 0) the ends
    // are (0, -0.5) and (0, 0.5).
    const std::vector<Vector2> ends =
        Placed(BodyRelativeMatrix(body), {m_center - m_endPoint, m_center + m_endPoint});
    ucpShapeSettings settings = Settings();
    settings.collisionType = CollisionType::None;
    return ucpSegmentShape(ends[0], ends[1], m_radius * MaxScale(), std::move(settings));
}

void ChipmunkSegmentShape::ReadFields(const Engine::TemplateFields& fields) {
    ChipmunkShape::ReadFields(fields);
    fields.Read("radius", m_radius);
    fields.Read("center", m_center);
    fields.Read("endPoint", m_endPoint);
}

}  // namespace ChipmunkEditor
