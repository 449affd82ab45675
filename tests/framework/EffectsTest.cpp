#include "engine/Line.h"
#include "engine/Particles.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "framework/VisualHelpers.h"
#include "support/Framework.h"

using namespace Engine;
using Effects = Brindlemark::ParticleEffectManager;
using Brindlemark::BMParticleS;

namespace {

using EffectsByName = ScreenTest;
using FlyingParticles = ScreenTest;

ObjectTemplate* Template(std::string_view text) {
    AssetSource source{"effect", ".template", {}};
    source.bytes = Bytes(text.begin(), text.end());
    return ObjectTemplate::Read(source);
}

/// A root and a child with a particle system each.
ObjectTemplate* TwoSystems(const std::string& first, const std::string& second) {
    const auto system = [](const std::string& fields) {
        return R"("components": [{"class": "ParticleSystem", "speed": 0, "lifetime": 9, )" + fields + "}]";
    };
    return Template("{" + system(first) + R"(, "children": [{"name": "second", )" + system(second) + "}]}");
}

ParticleSystem* SystemOf(std::string_view objectName) {
    return Scene::Find(objectName)->Find<ParticleSystem>();
}

struct Unit final : Object, Brindlemark::Flippable {};

TEST_F(EffectsByName, SendOutABurstOfEachSystemWhereTheyArePlayed) {
    Effects::AddEffect(TwoSystems(R"("bursts": [{"min": 5}])", R"("bursts": [{"min": 3, "max": 6}])"), "Hit");
    Effects::AddEffect(TwoSystems(R"("bursts": [])", R"("bursts": [])"), "Hit");
    Effects::AddEffect(nullptr, "Missing");
    Effects::PlayEffectAtPosition("Missing", {0, 0, 0});
    ParticleSystem *first = SystemOf(""), *second = SystemOf("second");
    std::set<size_t> counts;
    for (int i = 0; i < 40; ++i) {
        Effects::Clear();
        Effects::PlayEffectAtPosition("Hit", {7, 8, 9}, true);
        ASSERT_EQ(first->Particles().size(), 5u);
        counts.insert(second->Particles().size());
    }
    EXPECT_EQ(counts, (std::set<size_t>{3, 4, 5}));
    EXPECT_EQ(first->Particles()[0].position, Vector3(7, 8, 9));
    EXPECT_EQ(first->Owner()->LocalScale().x, -1);
    Effects::PlayEffectAtPosition("Hit", {1, 0, 0}, {0, 0, 90}, Mesh::Quad(), true);
    EXPECT_EQ(first->Owner()->LocalScale().x, 1) << "as if it had never been mirrored";
    EXPECT_EQ(first->Particles().back().rotation.z, 90);
    EXPECT_EQ(first->Particles()[0].position.x, 7) << "what flies stays where it is";
}

TEST_F(EffectsByName, FollowObjectsAndEmitWhatIsDue) {
    Effects::AddEffect(TwoSystems(R"("rate": 20)", R"("bursts": [{"min": 3, "interval": 0.5}])"), "Aura");
    ParticleSystem *first = SystemOf(""), *second = SystemOf("second");
    Effects::PlayEffectAtPosition("Aura", {0, 0, 0});
    EXPECT_TRUE(first->Particles().empty()) << "it has no burst";
    Effects::Clear();

    const Ref<Unit> unit = New<Unit>();
    unit->m_flipped = true;
    SceneObject* object = SceneObject::Create("unit");
    object->SetPosition({10, 0, 0});
    Effects::AddEffectForUnit(object, unit, {2, 1, 0}, "");
    Effects::AddEffectForUnit(object, unit, {2, 1, 0}, "Aura");
    Effects::AddEffectForUnit(object, unit, {2, 1, 0}, "Aura");
    for (int i = 0; i < 62; ++i) {
        Step();
        Effects::Update();
    }
    EXPECT_NEAR(static_cast<double>(first->Particles().size()), 20, 1);
    EXPECT_EQ(second->Particles().size(), 6u);
    EXPECT_EQ(first->Particles()[0].position, Vector3(8, 1, 0)) << "mirrored";

    Effects::Clear();
    Main::m_gameDeltaTime = 0.16f;
    Effects::AddEffectForObject(object, unit, {0, 0, 0}, "Aura");
    Effects::AddEffectForObject(object, unit, {0, 0, 0}, "Aura");
    Effects::Update();
    EXPECT_EQ(first->Particles().size(), 6u) << "three for each, after one long frame";
    Effects::RemoveEffectFromObject(object, "Aura");
    Effects::Update();
    EXPECT_EQ(first->Particles().size(), 9u);
    Effects::RemoveAllEffectsFromObject(object);
    Effects::Update();
    EXPECT_EQ(first->Particles().size(), 9u);

    // An effect for units is possible again once the last one was removed, or the battle is over.
    Effects::AddEffectForUnit(object, unit, {0, 0, 0}, "Aura");
    Effects::RemoveEffectFromUnit(object, "Aura");
    Effects::AddEffectForUnit(object, unit, {0, 0, 0}, "Aura");
    Effects::Clear();
    Effects::AddEffectForUnit(object, unit, {0, 0, 0}, "Aura");
    Effects::Update();
    EXPECT_EQ(first->Particles().size(), 3u);
    object->DestroyNow();
    Effects::Update();
    EXPECT_EQ(first->Particles().size(), 3u) << "it went with its object";
}

TEST_F(EffectsByName, SlowDownWithTheGameOnce) {
    Effects::AddEffect(Template(R"({"components": [{"class": "ParticleSystem", "bursts": [{"min": 1}],
                                    "speed": 1, "lifetime": 9}]})"),
                       "Hit");
    Main::SetTimeScale(0.5f);
    Effects::PlayEffectAtPosition("Hit", {0, 0, 0});
    Effects::Update();
    Time::Advance(1);
    Scene::Update();
    EXPECT_NEAR(SystemOf("")->Particles()[0].position.y, 0.5f, 1e-4);
    Main::SetTimeScale(1);
}

TEST_F(EffectsByName, MayHaveAnInstanceOfTheirOwn) {
    const Ref<ObjectTemplate> effect = Template(R"({"components": [{"class": "ParticleSystem"}]})");
    TransformC* tc = EntityManager::AddEntityWithTC();
    Handle<ParticleSystem> particles;
    PrefabC* free = Effects::CreateFreeParticleEffectSystemForCustomUse(
        "glow", tc, CameraS::m_uiCamera, effect, particles, {1, 2, 3}, {4, 4, 4}, {315, 0, 0});
    EXPECT_EQ(particles->Owner(), free->p_object);
    EXPECT_EQ(free->p_object->Name(), "glow");
    EXPECT_EQ(free->p_object->Layer(), CameraS::m_uiCameraLayer);
    EXPECT_EQ(free->p_object->LocalPosition(), Vector3(1, 2, 3));
    EXPECT_NEAR(free->p_object->Euler().x, 315, 1e-3);

    const int before = EntityManager::LiveCount();
    Effects::PlayParticlesSimple(nullptr, {0, 0, 0}, CameraS::m_mainCamera, 0.1f);
    Effects::PlayParticlesSimple(effect, {0, 5, 0}, CameraS::m_mainCamera, 0.1f);
    Step(3);
    EXPECT_EQ(EntityManager::LiveCount(), before + 1);
    Step(8);
    EXPECT_EQ(EntityManager::LiveCount(), before);
}

/// What resources fly to: it asks each frame how much has arrived.
struct Counter final : Object {
    void Step() {
        const int change = m_progress->ChangeSinceLastQuery();
        m_value += change;
        if (change != 0) m_steps.push_back(change);
    }
    void OnFinished() { ++m_finished; }

    Ref<IResourceProgress> m_progress;
    int m_value = 0, m_finished = 0;
    std::vector<int> m_steps;
};

TweenParticleSystem* FlyCoins(int amount, float duration, float emitTimeframe,
                              const ObjectTemplate* coin = nullptr) {
    return New<TweenParticleSystem>(Vector3(-150, -100, 0), Vector3(150, 120, 0), amount, duration,
                                    emitTimeframe, coin, 0.1f, 40.0f, 40.0f, TweenStyle::CubicIn,
                                    CameraS::m_uiCamera);
}

TEST_F(FlyingParticles, CountUpToExactlyWhatTheyStandFor) {
    const struct {
        int amount, real, least, most;
    } cases[] = {{10, 25, 2, 3}, {10, -1, 1, 1}, {10, 10, 1, 1}, {10, 3, 1, 1}, {7, 1000, 142, 143}};
    for (const auto& [amount, real, least, most] : cases) {
        Entity* entity = EntityManager::AddEntity();
        TweenParticleSystem* coins = FlyCoins(amount, 0.5f, 1);
        const Ref<Counter> counter = New<Counter>();
        counter->m_progress = coins->GetProgressObject("coins", real);
        EXPECT_EQ(coins->GetProgressObject("gems", 7), counter->m_progress.Get());
        coins->AddFinishedCallback({counter, &Counter::OnFinished});
        coins->AddFinishedCallback({counter, &Counter::OnFinished});
        BMParticleS::AddTweenParticleSystem(entity, coins);
        int frames = 0;
        for (; BMParticleS::LiveCount() > 0 && frames < 200; ++frames) {
            Step();
            counter->Step();
            EXPECT_EQ(counter->m_finished, counter->m_progress->IsDone() ? 1 : 0);
        }
        EXPECT_EQ(counter->m_value, real == -1 ? amount : real);
        EXPECT_GE(*std::min_element(counter->m_steps.begin(), counter->m_steps.end()), least);
        EXPECT_LE(*std::max_element(counter->m_steps.begin(), counter->m_steps.end()), most);
        EXPECT_NEAR(frames, 90, 3) << "a second to set out and half a second to fly";
        EntityManager::RemoveEntity(entity);
    }
}

TEST_F(FlyingParticles, GoToTheirLatestTargetAfterAPause) {
    const Ref<ObjectTemplate> coin =
        Template(R"({"name": "coin", "components": [{"class": "ParticleSystem", "lifetime": 0.1}]})");
    const Ref<TweenParticleSystem> coins = FlyCoins(4, 1, 0, coin);
    coins->Pause();
    EXPECT_FALSE(coins->Update(5));
    const ParticleSystem* system = SystemOf("coin");
    EXPECT_TRUE(system->Particles().empty());
    coins->SendParticles({10, 20, 30});
    coins->Update(0.02f);
    ASSERT_EQ(system->Particles().size(), 4u) << "all at once, without a time to set out";
    EXPECT_NEAR(system->Particles()[3].position.x, -150, 11);
    coins->Update(0.979f);
    ASSERT_EQ(system->Particles().size(), 4u) << "however short their life in the template";
    EXPECT_LT(glm::distance(system->Particles()[0].position, Vector3(10, 20, 32)), 3);
    EXPECT_FALSE(coins->Update(0.1f));
    EXPECT_TRUE(system->Particles().empty());
    EXPECT_TRUE(coins->Update(0.01f));
    coins->Destroy();
}

TEST_F(FlyingParticles, AreDoneWhenTheirEntityGoes) {
    Entity* entity = EntityManager::AddEntity();
    TweenParticleSystem* coins = FlyCoins(5, 1, 1);
    const Ref<Counter> counter = New<Counter>();
    counter->m_progress = coins->GetProgressObject("coins", 50);
    coins->AddFinishedCallback({counter, &Counter::OnFinished});
    BMParticleS::AddTweenParticleSystem(entity, coins);
    Step(5);
    EntityManager::RemoveEntity(entity);
    Step();
    counter->Step();
    EXPECT_EQ(counter->m_value, 50);
    EXPECT_EQ(counter->m_finished, 1);
    EXPECT_EQ(BMParticleS::LiveCount(), 0);
}

}  // namespace
