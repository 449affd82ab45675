/*
 * Draws the outlines of bodies and joints into one mesh, and sets up chains and cars. Each late
 * update empties the mesh and fills it anew: a built shape becomes an outline in body coordinates,
 * goes through its body into the world and ends as a translucent filling with opaque edges.
 * ChainHook and SoftWheelCar do their work on creation, adding a joint and building wheels; the
 * car then passes the arrow keys to its motors in each update.
 */
#include "tools/physics/PhysicsScene.h"

#include <cmath>

#include "engine/Input.h"
#include "engine/Renderer.h"
#include "engine/Resources.h"
#include "engine/Scene.h"
#include "tools/physics/ChipmunkDebugDrag.h"
#include "tools/physics/ChipmunkShapes.h"

using namespace ChipmunkEditor;
using namespace ChipmunkProWrapper;

// --- Outlines

namespace {

/// Half a circle or a whole one, counter-clockwise.
void AddArc(std::vector<Vector2>& points, Vector2 center, float radius, float start, float turn) {
    constexpr int kSteps = 12;
    // Both ends are included, which makes 13 points; on a whole circle the last falls on the
    // first.
    for (int i = 0; i <= kSteps; ++i) {
        const float angle = start + turn * static_cast<float>(i) / kSteps;
        points.push_back(center + radius * Vector2(std::cos(angle), std::sin(angle)));
    }
}

/// As it was built, whatever its fields say by now. In the coordinates of its body.
ucpShape BuiltShape(const ChipmunkShape& shape, const Engine::SceneObject* body) {
    // CreateShape gives the kind, and for a circle the offset and radius too. The ends and radius
    // of a segment and the corners of a polygon are then replaced by those of the built shape, so
    // m_shape must be set.
    ucpShape built = shape.CreateShape(body);
    if (built.shapeType == ucpShapeType::Segment) {
        built.verts = {ucpSegmentShapeGetA(shape.m_shape), ucpSegmentShapeGetB(shape.m_shape)};
        built.radius = ucpSegmentShapeGetRadius(shape.m_shape);
    } else if (built.shapeType == ucpShapeType::Poly) {
        built.verts.resize(static_cast<size_t>(ucpPolyShapeGetNumVerts(shape.m_shape)));
        for (size_t i = 0; i < built.verts.size(); ++i)
            built.verts[i] = ucpPolyShapeGetVert(shape.m_shape, static_cast<int>(i));
    }
    return built;
}

std::vector<Vector2> OutlineOf(const ucpShape& shape) {
    constexpr float kHalfTurn = 180 * kDegreesToRadians;
    std::vector<Vector2> points;
    switch (shape.shapeType) {
        case ucpShapeType::Circle:
            points.push_back(shape.offset);  // so that one sees it turn
            AddArc(points, shape.offset, shape.radius, 0, 2 * kHalfTurn);
            break;
        case ucpShapeType::Segment: {
            // Two half circles joined into one convex outline. From (0, -0.5) to (0, 0.5) the
            // angle is 90 degrees: the arc around the second end runs from 0 to 180, the one
            // around the first from 180 to 360. Ends that coincide give an angle of 0 and still a
            // full circle.
            const Vector2 way = shape.verts[1] - shape.verts[0];
            const float angle = std::atan2(way.y, way.x);
            AddArc(points, shape.verts[1], shape.radius, angle - kHalfTurn / 2, kHalfTurn);
            AddArc(points, shape.verts[0], shape.radius, angle + kHalfTurn / 2, kHalfTurn);
            break;
        }
        case ucpShapeType::Poly:
            // The radius pushes a corner away from the body's origin on both axes: with 0.1, (0.5,
            // -0.5) becomes (0.6, -0.6).
            for (const Vector2 corner : shape.verts)
                points.push_back(corner + shape.radius * glm::sign(corner));
            break;
    }
    return points;
}

class Drawing {
  public:
    // Empties the mesh, so one Drawing has to serve for a whole frame.
    explicit Drawing(Engine::Mesh& mesh) : m_mesh(mesh) {
        mesh.m_positions.clear();
        mesh.m_colors.clear();
        mesh.m_triangles.clear();
    }

    /// Convex.
    void Fill(const std::vector<Vector2>& outline, Color color) {
        // A fan around the first point: the 14 points of a circle, its centre first, make 12
        // triangles. A concave outline would be filled beyond its edges.
        const uint32_t first = Add(outline, color);
        for (uint32_t i = 2; i < outline.size(); ++i)
            AddTriangle(first, first + i - 1, first + i);
    }
    void Line(Vector2 from, Vector2 to, float width, Color color) {
        const Vector2 way = to - from;
        // Half the width, square to the line: from (0, 0) to (2, 0) with a width of 0.06 it is (0,
        // 0.03).
        const Vector2 aside = ucpvnormalize_safe({-way.y, way.x}) * width / 2.0f;
        const uint32_t first = Add({from - aside, from + aside, to + aside, to - aside}, color);
        AddTriangle(first, first + 1, first + 2);
        AddTriangle(first, first + 2, first + 3);
    }

  private:
    uint32_t Add(const std::vector<Vector2>& points, Color color) {
        // Triangles count from here, as all outlines share the mesh.
        const uint32_t first = static_cast<uint32_t>(m_mesh.m_positions.size());
        for (const Vector2 point : points) {
            m_mesh.m_positions.emplace_back(point, 0);
            m_mesh.m_colors.push_back(color);
        }
        return first;
    }
    void AddTriangle(uint32_t a, uint32_t b, uint32_t c) {
        m_mesh.m_triangles.insert(m_mesh.m_triangles.end(), {a, b, c});
    }
    Engine::Mesh& m_mesh;
};

// Needs a shape with a body, which Draw makes sure of through IsBuilt. A sensor shows as one
// whatever its body does, and sleep only counts for dynamic bodies.
Color ColorOf(const ChipmunkShape& shape) {
    if (shape.m_isSensor) return ChipmunkShape::GizmoSensor;
    if (!shape.m_body->m_isDynamic) return ChipmunkShape::GizmoStatic;
    return shape.m_body->m_isSleeping ? ChipmunkShape::GizmoSleeping : ChipmunkShape::GizmoDynamic;
}

constexpr float kLine = 0.06f;

void DrawSquare(Drawing& drawing, Vector2 middle) {
    constexpr float kHalf = 0.25f;
    drawing.Fill({middle + Vector2(-kHalf, -kHalf), middle + Vector2(kHalf, -kHalf),
                  middle + Vector2(kHalf, kHalf), middle + Vector2(-kHalf, kHalf)},
                 ChipmunkConstraint::GizmoColor);
}

void Draw(Drawing& drawing, const ChipmunkBody& body) {
    for (const ChipmunkShape* shape : body.m_bodyShapes) {
        if (!shape || !shape->IsBuilt()) continue;
        std::vector<Vector2> outline = OutlineOf(BuiltShape(*shape, body.Owner()));
        for (Vector2& point : outline)
            point = ucpBodyLocal2World(body.m_body->body, point);
        const Color color = ColorOf(*shape);
        drawing.Fill(outline, {color.r, color.g, color.b, 0.3f});
        for (size_t i = 0; i < outline.size(); ++i)
            drawing.Line(outline[i], outline[(i + 1) % outline.size()], kLine, color);
    }
    for (ChipmunkConstraint* joint : body.m_bodyConstraints) {
        // Points come in pairs, each a line. With 3 the last has no partner and shows only as a
        // square. A joint that is gone gives no points, so it isn't followed below.
        std::vector<Vector2> points = joint ? joint->Outline() : std::vector<Vector2>();
        // Where something slides or turns.
        if (points.size() == 3) DrawSquare(drawing, points[2]);
        if (points.size() == 4) DrawSquare(drawing, points[1]);
        // To the middle of what stands still, lines would cross the whole scene.
        if (points.size() == 4 && !joint->m_bodyB->m_body->m_isDynamic) points.resize(2);
        for (size_t i = 0; i + 1 < points.size(); i += 2)
            drawing.Line(points[i], points[i + 1], kLine, ChipmunkConstraint::GizmoColor);
    }
}

/// From the pointer to what it pulls.
void Draw(Drawing& drawing, const ChipmunkDebugDrag& drag) {
    const ChipmunkConstraintC* joint = drag.mouseConstraint;
    if (!joint) return;
    drawing.Line(ucpBodyLocal2World(joint->bodyA->body, ucpPivotJointGetAnchr1(joint->constraint)),
                 ucpBodyLocal2World(joint->bodyB->body, ucpPivotJointGetAnchr2(joint->constraint)), kLine,
                 ChipmunkConstraint::GizmoColor);
}

}  // namespace

void ChipmunkOutlines::OnStart() {
    Engine::MeshRenderer* renderer = Owner()->Add<Engine::MeshRenderer>();
    renderer->SetSharedMaterial(Engine::Resources::Load<Engine::Material>("Framework/SolidMat"));
    renderer->SetMesh(New<Engine::Mesh>());
}

void ChipmunkOutlines::OnLateUpdate() {
    Engine::Mesh* mesh = Owner()->Find<Engine::MeshRenderer>()->GetMesh();
    // World positions go into the mesh as they are, so they fit the bodies while this object stays
    // at the origin, unturned and unscaled.
    Drawing drawing(*mesh);
    for (const Ref<Engine::SceneObject>& root : Engine::Scene::Roots()) {
        for (const ChipmunkBody* body : root->FindAll<ChipmunkBody>(false)) {
            if (body->m_body) Draw(drawing, *body);
        }
        for (const ChipmunkDebugDrag* drag : root->FindAll<ChipmunkDebugDrag>(false))
            Draw(drawing, *drag);
    }
    mesh->RecalculateBounds();
}

// --- Chains and cars

void ChainHook::OnCreated() {
    // The chain must have its links by now; without any, no joint is added.
    if (!m_chain || m_chain->m_chain.empty()) return;
    ChipmunkPivotJoint* joint = Owner()->Add<ChipmunkPivotJoint>();
    joint->m_pivot = Vector2(0);
    joint->m_bodyB = m_chain->m_chain.front()->Find<ChipmunkBody>();
}

void ChainHook::ReadFields(const Engine::TemplateFields& fields) {
    fields.Read("chain", m_chain);
}

void SoftWheelCar::OnCreated() {
    for (ChipmunkSoftWheelCreator* wheel : m_wheels) {
        Engine::SceneObject* hub = wheel->Owner();
        // Build has to find the hub at the origin, so its place is kept aside and given back once
        // the wheel is built.
        const Vector3 place = hub->Position();
        hub->SetPosition(Vector3(0));  // around which the pieces are laid
        wheel->Build();
        hub->SetPosition(place);
    }
}

// Needs a ChipmunkMotorController on the same object.
void SoftWheelCar::OnUpdate() {
    // Forwards is to the left: wheels turn counter-clockwise.
    Owner()->Find<ChipmunkMotorController>()->SimpleUpdateMotors(Engine::Input::IsDown(Engine::Key::Left),
                                                                 Engine::Input::IsDown(Engine::Key::Right));
}

void SoftWheelCar::ReadFields(const Engine::TemplateFields& fields) {
    fields.Read("wheels", m_wheels);
}
