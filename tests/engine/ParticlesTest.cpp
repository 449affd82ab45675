#include "engine/Particles.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "engine/Camera.h"
#include "engine/Scene.h"
#include "engine/Sprite.h"
#include "engine/Template.h"
#include "support/Picture.h"

namespace Engine {
namespace {

class ParticlesTest : public testing::Test {
  protected:
    /// Sends nothing out by itself; particles stand still and live for ten seconds.
    static ParticleSystem* Quiet(SceneObject* parent = nullptr) {
        SceneObject* object = SceneObject::Create("effect");
        object->SetParent(parent);
        ParticleSystem* system = object->Add<ParticleSystem>();
        system->m_rate = 0;
        system->m_speed = 0;
        system->m_lifetime = 10;
        return system;
    }
    static int Count(const ParticleSystem* system) { return static_cast<int>(system->Particles().size()); }
    void TearDown() override { Scene::Reset(); }
};

TEST_F(ParticlesTest, RateAndBurstsSendOut) {
    ParticleSystem* system = Quiet();
    system->m_rate = 8;
    for (int i = 0; i < 60; ++i)
        system->Simulate(1 / 32.0f);
    EXPECT_EQ(Count(system), 15);

    system = Quiet();
    system->m_duration = 1;
    system->m_bursts = {{0.25f, 5, 5, 3, 0.25f}};
    const int kCounts[] = {0, 5, 10, 15, 15, 20};  // after each quarter of a second; then all begins anew
    for (const int count : kCounts) {
        system->Simulate(0.25f);
        EXPECT_EQ(Count(system), count);
    }
    system->m_loops = false;
    system->Simulate(5);
    EXPECT_EQ(Count(system), 30);
    EXPECT_TRUE(system->IsStopped());
    EXPECT_TRUE(system->IsAlive());
    system->Simulate(11);
    EXPECT_FALSE(system->IsAlive());
}

TEST_F(ParticlesTest, BurstsDrawFromTheirRangeAndTheMaximumHolds) {
    bool seen[10] = {};
    const uint64_t shared = SharedRandom().State();
    for (int i = 0; i < 200; ++i) {
        ParticleSystem* system = Quiet();
        system->m_bursts = {{0, 3, 6}};
        system->Simulate(0.1f);
        ASSERT_LT(Count(system), 10);
        seen[Count(system)] = true;
    }
    for (int count = 0; count < 10; ++count)
        EXPECT_EQ(seen[count], count >= 3 && count <= 6) << count;
    EXPECT_EQ(SharedRandom().State(), shared);

    ParticleSystem* system = Quiet();
    system->m_maximum = 7;
    system->Emit(5);
    system->Emit(5);
    EXPECT_EQ(Count(system), 7);
}

TEST_F(ParticlesTest, PlaysPausesAndStopsWithItsChildren) {
    ParticleSystem* parent = Quiet();
    ParticleSystem* child = Quiet(parent->Owner());
    child->m_rate = 10;
    parent->Pause();
    child->Simulate(1);
    EXPECT_TRUE(child->IsPaused());
    EXPECT_EQ(Count(child), 0);
    parent->Play();
    child->Simulate(1);
    EXPECT_EQ(Count(child), 10);
    child->m_emits = false;
    child->Simulate(1);
    EXPECT_EQ(Count(child), 10);
    child->m_emits = true;
    parent->Stop();
    EXPECT_TRUE(child->IsStopped());
    child->Simulate(1);
    EXPECT_EQ(Count(child), 10);
    child->Emit(1);
    EXPECT_EQ(Count(child), 11);
    parent->Clear();
    EXPECT_FALSE(child->IsAlive());
    parent->Play(false);
    EXPECT_TRUE(parent->IsPlaying());
    EXPECT_TRUE(child->IsStopped());
}

TEST_F(ParticlesTest, StayInTheWorldOrMoveWithTheObject) {
    for (const bool inWorld : {true, false}) {
        ParticleSystem* system = Quiet();
        system->m_inWorld = inWorld;
        system->Owner()->SetPosition({1, 2, 0});
        system->Emit(1);
        system->Owner()->SetPosition({5, 2, 0});
        const Vector3 center = system->WorldBounds().Center();
        EXPECT_EQ(inWorld ? system->Particles()[0].position
                          : system->Owner()->PointToWorld(system->Particles()[0].position),
                  Vector3(inWorld ? 1 : 5, 2, 0));
        EXPECT_GE(center.x, inWorld ? 1 : 5);
    }

    // Mirrored and doubled like its object.
    ParticleSystem* system = Quiet();
    system->m_shape = {ParticleSystem::Shape::Kind::Point, {3, 0, 0}};
    system->Owner()->SetLocalScale({-2, 2, 2});
    system->m_speed = 1;
    system->Emit(1);
    EXPECT_EQ(system->Particles()[0].position, Vector3(-6, 0, 0));
    EXPECT_EQ(system->Particles()[0].velocity, Vector3(0, 2, 0));
    EXPECT_EQ(system->Particles()[0].size, Vector3(-2, 2, 2));
}

TEST_F(ParticlesTest, ForcesSpeedAndLifeMoveParticles) {
    ParticleSystem* system = Quiet();
    system->m_gravity = 2;
    system->m_force[0] = -4;
    system->m_simulationSpeed = 0.5f;
    system->Emit(1);
    system->Simulate(2);
    EXPECT_EQ(system->Particles()[0].velocity, Vector3(-4, -2, 0));
    EXPECT_EQ(system->Particles()[0].position, Vector3(-4, -2, 0));
    EXPECT_EQ(system->Particles()[0].life, 9);
    system->Simulate(18.5f);
    EXPECT_EQ(Count(system), 0);
}

TEST_F(ParticlesTest, RecordsCanBeWritten) {
    ParticleSystem* system = Quiet();
    system->Emit(1);
    std::vector<Particle> particles(4, system->Particles()[0]);
    particles[1].position = {7, 0, 0};
    particles[2].life = -1;
    system->SetParticles(particles);
    ASSERT_EQ(Count(system), 3);
    EXPECT_EQ(system->Particles()[1].position.x, 7);
}

TEST_F(ParticlesTest, ShapesHoldTheBeginnings) {
    using Kind = ParticleSystem::Shape::Kind;
    Ref<Mesh> triangle = New<Mesh>();
    triangle->m_positions = {{0, 0, 0}, {4, 0, 0}, {0, 4, 0}};
    triangle->m_triangles = {0, 1, 2};
    const struct {
        Kind kind;
        bool (*holds)(Vector3 place);
    } kCases[] = {
        {Kind::Circle, [](Vector3 p) { return glm::length(p) > 1.49f && glm::length(p) < 2.01f; }},
        {Kind::Box, [](Vector3 p) { return std::abs(p.x) <= 0.5f && std::abs(p.y) <= 0.5f; }},
        {Kind::Cone, [](Vector3 p) { return std::abs(p.x) <= 2 && p.y == 0; }},
        {Kind::Mesh, [](Vector3 p) { return p.x >= 0 && p.y >= 0 && p.x + p.y <= 4.001f; }},
    };
    for (const auto& test : kCases) {
        ParticleSystem* system = Quiet();
        system->m_shape.kind = test.kind;
        system->m_shape.radius = 2;
        system->m_shape.thickness = 0.25f;
        system->m_shape.mesh = triangle;
        system->Emit(500);
        EXPECT_TRUE(std::all_of(system->Particles().begin(), system->Particles().end(),
                                [&](const Particle& particle) { return test.holds(particle.position); }))
            << static_cast<int>(test.kind);
    }
    ParticleSystem* without = Quiet();
    without->m_shape.kind = Kind::Mesh;
    without->Emit(1);
    EXPECT_EQ(without->Particles()[0].position, Vector3(0));
}

TEST_F(ParticlesTest, TheSameSeedGivesTheSamePicture) {
    ParticleSystem *a = Quiet(), *b = Quiet();
    for (ParticleSystem* system : {a, b}) {
        system->SetSeed(5);
        system->m_size[0] = {1, 9};
        system->Emit(3);
    }
    for (size_t i = 0; i < 3; ++i)
        EXPECT_EQ(a->Particles()[i].size, b->Particles()[i].size);
    EXPECT_NE(a->Particles()[0].size, a->Particles()[1].size);
}

TEST_F(ParticlesTest, ShowsFramesColoursAndSizesOfTheirAge) {
    ParticleSystem* system = Quiet();
    system->SetSharedMaterial(New<Material>(nullptr, "plain"));
    system->m_columns = 2;
    system->m_rows = 2;
    system->m_colorOverLife = Gradient({}, {{0, 1}, {1, 0}});
    system->m_sizeOverLife = {Curve::Line(0, 1, 1, 3), 2};
    system->m_rotation[2] = 90;
    system->Emit(1);
    system->Simulate(5);
    const Mesh mesh = ShownMesh(*system).mesh;
    ASSERT_EQ(mesh.m_positions.size(), 4u);
    EXPECT_EQ(mesh.m_triangles.size(), 6u);
    EXPECT_EQ(mesh.m_uvs[0], Vector2(0, 0));  // the third frame: the left one of the lower row
    EXPECT_EQ(mesh.m_uvs[2], Vector2(0.5f, 0.5f));
    EXPECT_FLOAT_EQ(mesh.m_colors[0].a, 0.5f);
    EXPECT_NEAR(mesh.m_positions[0].x, 2, 1e-5f);  // the bottom left corner, turned by a quarter
    EXPECT_NEAR(mesh.m_positions[0].y, -2, 1e-5f);

    system->m_sprite = New<Sprite>(New<Texture>(8, 8), Rect{4, 0, 4, 8}, "right half", Vector2(0.5f), 1.0f);
    EXPECT_EQ(ShownMesh(*system).mesh.m_uvs[0], Vector2(0.5f, 0)) << "its frames are those of the sprite";
    EXPECT_EQ(ShownMesh(*system).mesh.m_uvs[2], Vector2(0.75f, 0.5f));

    system->m_mesh = Mesh::Combine({Mesh::Quad(), Mesh::Quad()});
    EXPECT_EQ(ShownMesh(*system).mesh.m_positions.size(), 8u);
}

TEST_F(ParticlesTest, TemplatesDescribeThem) {
    constexpr std::string_view kTemplate = R"({"components": [{
        "class": "ParticleSystem", "sortingOrder": 40, "playsFromStart": false, "duration": 2,
        "rate": {"curve": [[0, 0], [1, 1]], "times": 30}, "bursts": [{"min": 3, "max": 6}, {"time": 1, "min": 2}],
        "lifetime": [1, 2], "sizes": [1, [2, 3], 4], "force": [-2, 0, 0], "color": "#FF0000",
        "colorOverLife": {"alphas": [[0, 1], [1, 0]]},
        "shape": {"kind": "circle", "radius": 3, "thickness": 0}, "sheet": {"columns": 4, "rows": 2}}]})";
    ObjectTemplate* effect = Resources::Read<ObjectTemplate>(
        {"Effects/test", ".template", Bytes(kTemplate.begin(), kTemplate.end())});
    ASSERT_TRUE(effect);
    ParticleSystem* system = effect->Instantiate()->Find<ParticleSystem>();
    ASSERT_TRUE(system);
    EXPECT_TRUE(system->IsStopped());
    EXPECT_EQ(system->m_sortingOrder, 40);
    EXPECT_EQ(system->m_rate.kind, ParticleValue::Kind::Curve);
    EXPECT_FLOAT_EQ(system->m_rate.At(0.5f, 0), 15);
    ASSERT_EQ(system->m_bursts.size(), 2u);
    EXPECT_EQ(system->m_bursts[0].max, 6);
    EXPECT_EQ(system->m_bursts[1].max, 2);
    EXPECT_EQ(system->m_lifetime.min, 1);
    system->Emit(1);
    const Particle& particle = system->Particles()[0];
    EXPECT_EQ(particle.size.x, 1);
    EXPECT_EQ(particle.size.z, 4);
    EXPECT_EQ(particle.color, (Color{1, 0, 0, 1}));
    EXPECT_NEAR(glm::length(particle.position), 3, 1e-4f);
    EXPECT_EQ(system->m_columns * system->m_rows, 8);
}

using ParticlesPicture = PictureTest;

TEST_F(ParticlesPicture, SparksRiseFromAFire) {
    Open(160, 160, {0.1f, 0.08f, 0.12f, 1});
    ParticleSystem* fire = SceneObject::Create("fire")->Add<ParticleSystem>();
    fire->SetSharedMaterial(New<Material>(Shader::Find("Sprites/Default")));
    fire->Owner()->SetPosition({0, -60, 0});
    fire->SetSeed(3);
    fire->m_rate = 120;
    fire->m_shape.kind = ParticleSystem::Shape::Kind::Cone;
    fire->m_shape.radius = 20;
    fire->m_lifetime = {0.8f, 1.4f};
    fire->m_speed = {50, 110};
    fire->m_size[0] = {5, 12};
    fire->m_rotation[2] = {0, 90};
    fire->m_sizeOverLife = {Curve::Line(0, 1, 1, 0.2f), 1};
    fire->m_colorOverLife = Gradient({{0, {1, 0.9f, 0.4f}}, {0.5f, {1, 0.4f, 0.1f}}, {1, {0.5f, 0.1f, 0.1f}}},
                                     {{0.6f, 0.9f}, {1, 0}});
    for (int i = 0; i < 90; ++i)
        fire->Simulate(1 / 60.0f);
    EXPECT_TRUE(LooksLike("sparks"));
}

}  // namespace
}  // namespace Engine
