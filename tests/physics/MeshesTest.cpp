/*
 * Checks how collision shapes are made from the engine's meshes: the points are flattened to two
 * dimensions, the outline around them becomes the shape, and its area decides its share of the
 * mass.
 */
#include "PhysicsTest.h"
#include "engine/Renderer.h"

namespace {

/// A box of the engine, with each corner once for each of its three sides.
Engine::SceneObject* AddBox(const char* name, Vector3 size, Engine::SceneObject* parent = nullptr) {
    Engine::SceneObject* object = Engine::SceneObject::Create(name);
    object->SetParent(parent);
    Engine::Mesh* mesh = New<Engine::Mesh>();
    for (int corner = 0; corner < 24; ++corner) {
        // The three lowest bits choose the signs, so corners 0, 8 and 16 share one spot. Corner 5
        // gives (1, -1, 1), which for a size of (2, 4, 0.1) is the point (1, -2, 0.05).
        const Vector3 sides(corner & 1 ? 1 : -1, corner & 2 ? 1 : -1, corner & 4 ? 1 : -1);
        mesh->m_positions.push_back(sides * size * 0.5f);
    }
    object->Add<Engine::MeshRenderer>()->SetMesh(mesh);
    return object;
}

using MeshOutlinesTest = PhysicsTest;

TEST_F(MeshOutlinesTest, ShowTheMeshFromOneSide) {
    const Engine::SceneObject* box = AddBox("box", {2, 4, 0.1f});
    std::vector<Vector2> outline =
        ChipmunkProS::GenerateCollisionVertexArrayFromGameObject(box, false, false);
    EXPECT_EQ(outline.size(), 4);
    EXPECT_FLOAT_EQ(ucpAreaForPoly(outline, 0), 8);
    EXPECT_TRUE(ChipmunkProS::GenerateCollisionVertexArrayFromGameObject(box, true, false).empty())
        << "seen edge-on";
    EXPECT_FALSE(
        ChipmunkProS::GeneratePolyShapeFromGameObject(Engine::SceneObject::Create(), {}, false, false));

    Engine::Mesh* mesh = box->Find<Engine::MeshRenderer>()->GetMesh();
    mesh->m_positions = {{0, 0, 0}, {3, 0, 0}, {0, 1, 0}};
    outline = ChipmunkProS::GenerateCollisionVertexArrayFromGameObject(box, false, true);
    // The last flag mirrors x, so 3 becomes -3. The area stays positive, 3 * 1 / 2 = 1.5, so the
    // mirrored points are not left in reversed order.
    EXPECT_TRUE(std::count(outline.begin(), outline.end(), Vector2(-3, 0)));
    EXPECT_FLOAT_EQ(ucpAreaForPoly(outline, 0), 1.5f);
}

TEST_F(MeshOutlinesTest, ShareTheMassByArea) {
    Engine::SceneObject* parent = AddBox("small", {1, 1, 1});
    AddBox("large", {1, 3, 1}, parent)->SetLocalPosition({5, 6, 7});
    AddBox("flat", {0, 3, 1}, parent);
    parent->Child(0)->SetActive(false);
    const std::vector<ucpShape> shapes = ChipmunkProS::GeneratePolyShapesFromChildren(
        parent, {.offset = {1, 0}, .categories = 1, .mass = 8}, false, false);
    // The areas of 1 and 3 split the mass of 8 into 2 and 6. The large box counts although it is
    // inactive, and the flat one, without any area, is left out. Offsets add up: (5, 6) and (1, 0)
    // make (6, 6).
    ASSERT_EQ(shapes.size(), 2);
    EXPECT_FLOAT_EQ(shapes[0].mass, 2);
    EXPECT_FLOAT_EQ(shapes[1].mass, 6);
    EXPECT_EQ(shapes[1].tag, "large");
    EXPECT_EQ(shapes[1].offset, Vector2(6, 6));
    const ChipmunkBodyC* body = ChipmunkProS::AddDynamicBody(At({0, 0, 0}), shapes);
    EXPECT_FLOAT_EQ(ucpBodyGetMass(body->body), 8);
}

}  // namespace
