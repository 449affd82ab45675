/*
 * Makes convex collision polygons out of the meshes of scene objects. The three functions build on
 * each other: the first flattens a mesh to its outline, the second makes a shape of that at the
 * object's place, and the third does so for a whole tree and shares out the mass.
 */
#include "engine/Mesh.h"
#include "engine/Renderer.h"
#include "physics/ChipmunkProS.h"

using namespace ChipmunkProWrapper;

std::vector<Vector2> ChipmunkProS::GenerateCollisionVertexArrayFromGameObject(
    const Engine::SceneObject* object, bool zyOrientation, bool flipX) {
    const Engine::MeshRenderer* renderer = object->Find<Engine::MeshRenderer>();
    const Engine::Mesh* mesh = renderer ? renderer->GetMesh() : nullptr;
    if (!mesh) return {};
    std::vector<Vector2> outline;
    bool isFlat = true;
    for (Vector3 vertex : mesh->m_positions) {
        const float x = zyOrientation ? vertex.z : vertex.x;
        outline.emplace_back(flipX ? -x : x, vertex.y);
        // Measured from the mesh's own zero, not between vertices. One vertex at 0.1 or beyond is
        // enough to count as wide, and a mesh without vertices stays flat.
        isFlat &= std::abs(x) < 0.1f;
    }
    if (isFlat) return {};
    // The hull's points are moved to the front of the list, and the rest is cut off. Dents in the
    // mesh are filled by this.
    outline.resize(static_cast<size_t>(ucpConvexHull(outline, 0)));
    return outline;
}

std::optional<ucpPolyShape> ChipmunkProS::GeneratePolyShapeFromGameObject(const Engine::SceneObject* object,
                                                                          ucpShapeSettings settings,
                                                                          bool zyOrientation, bool flipX) {
    std::vector<Vector2> outline = GenerateCollisionVertexArrayFromGameObject(object, zyOrientation, flipX);
    if (outline.empty()) return std::nullopt;
    const Vector3 place = object->LocalPosition();
    settings.offset += Vector2(zyOrientation ? place.z : place.x, place.y);
    settings.tag = object->Name();
    return ucpPolyShape(std::move(outline), std::move(settings));
}

std::vector<ucpShape> ChipmunkProS::GeneratePolyShapesFromChildren(const Engine::SceneObject* parent,
                                                                   const ucpShapeSettings& settings,
                                                                   bool zyOrientation, bool flipX) {
    std::vector<ucpShape> shapes;
    float area = 0;
    for (const Engine::MeshRenderer* renderer : parent->FindAll<Engine::MeshRenderer>()) {
        auto shape = GeneratePolyShapeFromGameObject(renderer->Owner(), settings, zyOrientation, flipX);
        if (!shape) continue;
        // The mass holds the area until the loop below scales it: areas 1 and 3 with a mass of 8
        // become 2 and 6.
        shape->mass = ucpAreaForPoly(shape->verts, 0);
        area += shape->mass;
        shapes.push_back(*std::move(shape));
    }
    for (ucpShape& shape : shapes)
        shape.mass *= settings.mass / area;
    return shapes;
}
