/*
 * Plays battle effects over a grid of soldiers and compares the outcome with the picture
 * "battle_effects". Six effects stay attached to their soldiers for forty frames, while sixteen
 * more start at frame 30 and get only the last ten frames to develop. Fixed seeds and a fixed time
 * step make the picture repeatable. The effects manager and the clock are static, so the test puts
 * both back at the end.
 */
#include "common/BattleEffects.h"

#include "base/Log.h"
#include "engine/Particles.h"
#include "engine/Skeleton.h"
#include "engine/Time.h"
#include "framework/Main.h"
#include "framework/ParticleEffectManager.h"
#include "support/Picture.h"

using namespace Engine;
using Effects = Brindlemark::ParticleEffectManager;

namespace {

struct Unit final : Object, Brindlemark::Flippable {};

SceneObject* AddSoldier(Vector3 place) {
    SkeletonAnimation* body = SceneObject::Create()->Add<SkeletonAnimation>();
    body->SetData(Resources::Load<SkeletonData>("units/soldier"));
    body->SetSkin("soldier-1");
    body->m_sortingOrder = 50;
    // Layer 8 is the one bit set in the camera's mask below; on another layer the soldier would be
    // missing from the picture.
    body->Owner()->SetLayer(8);
    body->Owner()->SetPosition(place);
    return body->Owner();
}

TEST_F(PictureTest, BattleEffectsAreDrawn) {
    Camera* camera = Open(900, 600, {0.42f, 0.56f, 0.27f, 1});
    camera->m_size = 5;
    camera->m_layers = 1 << 8;  // what the main camera sees of the field
    // A message logged while the effects are added fails the test. The sink comes off right
    // afterwards, so later messages don't count.
    SetLogSink([](LogLevel, std::string_view text) { ADD_FAILURE() << text; });
    AddBattleEffects();
    SetLogSink(nullptr);
    // Seeding follows AddBattleEffects, so random numbers drawn there can't shift the picture.
    SeedParticles();
    SharedRandom().Seed(1);

    constexpr const char* kPlayed[] = {"Death",
                                       "Stone",
                                       "Mechanical",
                                       "DeathEthereal",
                                       "Smash",
                                       "Vanish",
                                       "Appear",
                                       "FireExplosion",
                                       "BombExplosion",
                                       "FrostTrapExplosion",
                                       "DruidCastingEffect",
                                       "BarrierHit",
                                       "UnitUpgradeMastery",
                                       "MushroomExplosion",
                                       "ThunderStoneAttack",
                                       "HydroTidal"};
    constexpr const char* kAttached[] = {
        "Bleed",          "BardIdle",        "CatapultProjectileTrail", "FireBossProjectileTrail",
        "FrostballTrail", "ArcaneArrowTrail"};
    // Fills rows of six from left to right and downwards: cell 7 is column 1 of row 1, at (-4.0,
    // 0.8).
    auto place = [cell = 0]() mutable {
        const Vector3 at(-6.4f + 2.4f * static_cast<float>(cell % 6),
                         3.2f - 2.4f * static_cast<float>(cell / 6), 0);
        ++cell;
        return at;
    };
    const Ref<Unit> unit = New<Unit>();
    std::vector<SceneObject*> runners;
    for (const char* name : kAttached) {
        runners.push_back(AddSoldier(place()));
        Effects::AddEffectForUnit(runners.back(), unit, {0, 0.6f, 0}, name);
    }
    for (int frame = 0; frame < 40; ++frame) {
        if (frame == 30) {
            for (const char* name : kPlayed) {
                const Vector3 at = place();
                AddSoldier(at);
                Effects::PlayEffectAtPosition(name, at);
            }
        }
        Main::AdvanceClock();
        // Starts at 2 because the first two names in kAttached stay put. The four trails move 40 *
        // 0.03 = 1.2 units in total, so the order of that list matters.
        for (size_t i = 2; i < runners.size(); ++i)
            runners[i]->SetPosition(runners[i]->Position() + Vector3(0.03f, 0, 0));
        Effects::Update();
        Time::Advance(1 / 60.0f);
        Scene::Update();
    }
    EXPECT_TRUE(LooksLike("battle_effects"));
    Effects::Shutdown();
    Main::ResetClock();
}

}  // namespace
