#include "engine/Collider.h"

#include "Scenes.h"

namespace Engine {
namespace {

class ColliderTest : public SceneTest {
  protected:
    static MeshCollider* Make(const char* name, Mesh* mesh, Vector3 position = {0, 0, 0}) {
        SceneObject* object = SceneObject::Create(name);
        object->SetPosition(position);
        MeshCollider* collider = object->Add<MeshCollider>();
        collider->SetMesh(mesh);
        return collider;
    }

    static Mesh* Circle(float radius) {
        Mesh* mesh = New<Mesh>();
        for (uint32_t i = 0; i < 16; ++i) {
            const float angle = static_cast<float>(i) * 22.5f * kDegreesToRadians;
            mesh->m_positions.emplace_back(std::cos(angle) * radius, std::sin(angle) * radius, 0);
            if (i >= 2) mesh->m_triangles.insert(mesh->m_triangles.end(), {0, i - 1, i});
        }
        return mesh;
    }

    /// The names of what a ball hits that flies along z from z = -10, nearest first.
    static std::string Hits(Vector2 place, float radius = 0, float length = 100, int layer = 0) {
        std::string names;
        for (const CastHit& hit : SphereCast({place, -10}, radius, {0, 0, 1}, length, layer))
            names += hit.object->Name();
        return names;
    }
};

TEST_F(ColliderTest, HitsWhatLiesOnTheWay) {
    Make("a", Mesh::Quad(2, 2), {0, 0, 5});
    Make("b", Circle(1), {0, 0, 0});
    Make("c", Mesh::Quad(2, 2), {0, 0, 50})->Owner()->SetLayer(3);
    const struct {
        Vector2 place;
        float radius, length;
        const char* hits;
    } cases[] = {
        {{0, 0}, 0, 100, "ba"},         {{0, 0}, 0, 12, "b"},         {{0.95f, 0.95f}, 0, 100, "a"},
        {{1.1f, 0}, 0, 100, ""},        {{1.1f, 0}, 0.2f, 100, "ba"}, {{1.3f, 1.3f}, 0.4f, 100, ""},
        {{1.3f, 1.3f}, 0.5f, 100, "a"}, {{0, 0}, 0.5f, 9.4f, ""},     {{0, 0}, 0.5f, 9.6f, "b"},
    };
    for (const auto& [place, radius, length, hits] : cases)
        EXPECT_EQ(Hits(place, radius, length), hits) << place.x << " " << place.y << " radius " << radius;
    EXPECT_EQ(Hits({0, 0}, 0, 100, 3), "c");
}

TEST_F(ColliderTest, TellsHowFarTheBallWent) {
    Make("a", Mesh::Quad(2, 2));
    const struct {
        Vector3 origin, direction;
        float radius, distance;
    } cases[] = {
        {{0, 0, -10}, {0, 0, 2}, 1, 9},         // onto the face
        {{0, 0, 10}, {0, 0, -1}, 1, 9},         // from behind
        {{0, 0, -0.5f}, {0, 0, 1}, 1, 0},       // touches from the start
        {{-10, 0, 0}, {1, 0, 0}, 1, 8},         // onto an edge
        {{-10, -1, 0.6f}, {1, 0, 0}, 1, 8.2f},  // past a corner
        {{-6, 0, -5}, {1, 0, 1}, 0, 5 * std::sqrt(2.0f)},
    };
    for (const auto& [origin, direction, radius, distance] : cases) {
        const std::vector<CastHit> hits = SphereCast(origin, radius, direction, 100, 0);
        ASSERT_EQ(hits.size(), 1u) << origin.x << " " << origin.z;
        EXPECT_NEAR(hits[0].distance, distance, 1e-4f);
    }
}

TEST_F(ColliderTest, FollowsItsObjectAtOnce) {
    MeshCollider* collider = Make("a", Mesh::Quad(2, 2));
    SceneObject* object = collider->Owner();
    SceneObject* parent = SceneObject::Create();
    EXPECT_EQ(Hits({0, 0}), "a");
    object->SetParent(parent);
    parent->SetPosition({5, 0, 0});
    EXPECT_EQ(Hits({0, 0}) + "|" + Hits({5, 0}), "|a");
    object->SetLocalScale({2, 1, 0});
    EXPECT_EQ(Hits({6.9f, 0}), "a");
    object->SetLocalScale({0, 0, 0});
    EXPECT_EQ(Hits({5, 0}, 1), "") << "what is scaled to nothing can't be hit";
    object->SetLocalScale({1, 1, 1});
    parent->SetActive(false);
    EXPECT_EQ(Hits({5, 0}), "");
    parent->SetActive(true);
    EXPECT_EQ(Hits({5, 0}), "a");
    SceneObject* copy = parent->Copy();
    copy->SetPosition({0, 0, 0});
    EXPECT_EQ(Hits({5, 0}) + "|" + Hits({0, 0}), "a|a");
    collider->GetMesh()->Destroy();
    EXPECT_EQ(Hits({5, 0}), "");
}

TEST_F(ColliderTest, EquallyNearOnesComeInTheOrderOfTheirObjects) {
    MeshCollider* gone = Make("x", Mesh::Quad(2, 2));
    for (const char* name : {"a", "b", "c", "d"})
        Make(name, Mesh::Quad(2, 2));
    gone->Destroy();
    EXPECT_EQ(Hits({0, 0}), "abcd");
}

}  // namespace
}  // namespace Engine
