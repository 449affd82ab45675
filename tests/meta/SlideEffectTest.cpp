#include "meta/field/SlideEffect.h"

#include "engine/Particles.h"
#include "framework/Entity.h"
#include "framework/TransformS.h"
#include "meta/Widgets.h"
#include "support/Picture.h"

namespace Brindlemark {
namespace {

using BattlefieldEffects = WidgetsTest;

/// Three at a time, side by side, after half a minute.
TEST_F(BattlefieldEffects, MoveOverTheirField) {
    constexpr const char* kFields[][3] = {
        {"pineforest", "field", "city"},    {"fortress", "bay", "eternal"},
        {"bones", "ruins", "elven"},        {"frozen", "mist", "festival"},
        {"stormy", "plague", "witchhouse"}, {"gloomy", "doom", "hallofglory"},
        {"cathedral", "heaven", "sea"},     {"cogwork", "giants", "sacredforge"}};
    constexpr Vector2 kSize(25, 48);
    CameraS::m_mainCamera->m_orthographic = true;
    CameraS::m_mainCamera->m_size = kSize.y / 2;
    Player player{[this] { Step(); }};
    int picture = 0;
    for (const auto& row : kFields) {
        Entity* strip = EntityManager::AddEntity("strip");
        std::vector<Ref<SlideEffect>> effects;
        float x = -kSize.x - 1;
        for (const char* field : row) {
            TransformC* panel = TransformS::AddComponent(strip, {x, 0, 0});
            const Ref<SlideEffect> effect =
                SlideEffect::ForTheme(std::string("field_") + field, panel, kSize, x > 0);
            ASSERT_TRUE(effect) << field;
            effects.push_back(effect);
            SeedParticles();
            int seen = 0;
            for (Engine::ParticleSystem* system : panel->transform->FindAll<Engine::ParticleSystem>()) {
                for (int i = 0; i < 300; ++i)
                    system->Simulate(0.1f);
                for (const Engine::Particle& particle : system->Particles()) {
                    const Vector2 place(system->Owner()->PointToWorld(particle.position));
                    seen += std::abs(place.x - x) <= kSize.x / 2 && std::abs(place.y) <= kSize.y / 2;
                }
            }
            EXPECT_GT(seen, 3) << field;
            x += kSize.x + 1;
        }
        player.TakePicture("battlefield_effects_" + std::to_string(++picture));
        for (const Ref<SlideEffect>& effect : effects)
            effect->Destroy();
        EntityManager::RemoveEntity(strip);
        Step();
    }
}

}  // namespace
}  // namespace Brindlemark
