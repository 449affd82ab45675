#include "EffectsTest.h"
#include "battle/abilities/Ability.h"
#include "battle/projectiles/ShootProjectileBase.h"
#include "battle/units/AnimationManager.h"

namespace Brindlemark {
namespace {

/// The first spearman looks at three enemies: two behind each other, and one beside them.
class ProjectilesTest : public EffectsTest {
  protected:
    void SetUp() override {
        EffectsTest::SetUp();
        constexpr Vector2 kPlaces[] = {{0, 0}, {3, 0}, {0, 4}};
        for (size_t i = 0; i < m_enemies.size(); ++i)
            Put(m_enemies[i], i < 3 ? kPlaces[i] : Vector2(12, static_cast<float>(i) - 4));
        for (size_t i = 0; i < m_own.size(); ++i)
            Put(m_own[i], i == 0 ? Vector2(-5, 0) : Vector2(-12, static_cast<float>(i) - 4));
        Tick();
        Define(R"("projectiles": [
            {"name": "Wave", "projectileType": "WaveProjectile", "assetName": "Arrow", "speed": 10,
             "effectIds": ["ReachAround", "RangedDamage"], "values": {"effectTickRate": "10", "projectileLifeTime": "1"}},
            {"name": "Turner", "projectileType": "TargetChangingLineProjectile", "assetName": "Arrow", "speed": 10,
             "effectIds": ["RangedDamage"]},
            {"name": "Ray", "projectileType": "InstantDisappearingLineProjectile", "assetName": "Arrow",
             "effectIds": ["RangedDamage"]},
            {"name": "Flat", "projectileType": "FlatArcProjectile", "assetName": "Arrow", "speed": 10, "highPoint": 1,
             "effectIds": ["RangedDamage"]},
            {"name": "Nonsense", "projectileType": "Pigeon", "assetName": "Arrow"}])");
    }
    static void Put(Unit* unit, Vector2 place) {
        unit->m_preventMovement = unit->m_preventAbilities = 1;
        unit->m_uli.maxHealth = unit->m_uli.health = 1000;
        ChipmunkProWrapper::ucpBodySetVel(unit->m_cmb->body, Vector2(0));
        ChipmunkProWrapper::ucpBodySetPos(unit->m_cmb->body, place);
    }
    Ref<Effect> Launcher(const std::string& type, const std::string& projectile,
                         const std::string& values = "") {
        Ability* ability = m_own[0]->m_abilities[0];
        ability->m_abilityRange = 11;
        return Make(type,
                    R"("projectileName": ")" + projectile + "\"" + (values.empty() ? "" : ", ") + values,
                    m_own[0], m_own[0], nullptr, ability);
    }
    static int Flying(const Effect* launcher) {
        const auto& pool = static_cast<const ShootProjectileBase*>(launcher)->m_projectilePool;
        return static_cast<int>(std::ranges::count(pool, true, &Projectile::m_alive));
    }
    std::vector<int> Losses() const {
        std::vector<int> losses;
        for (size_t i = 0; i < 3; ++i)
            losses.push_back(static_cast<int>(1000 - m_enemies[i]->m_uli.health));
        return losses;
    }
};

TEST_F(ProjectilesTest, HitWhatTheyMeet) {
    const struct {
        const char* projectile;
        std::vector<int> losses;
    } cases[] = {{"Arrow", {40, 0, 0}},          {"Flat", {40, 0, 0}},  {"Bolt", {40, 0, 0}},
                 {"BallistaSpear", {40, 40, 0}}, {"Skull", {40, 0, 0}}, {"Nonsense", {0, 0, 0}}};
    for (const auto& [projectile, losses] : cases) {
        for (Unit* enemy : m_enemies)
            enemy->m_uli.health = 1000;
        const Ref<Effect> launcher = Launcher("ShootProjectileAtOneTarget", projectile);
        TargetList targets{{m_enemies[0], Vector3(-5, 0, 0), Vector3(0)}};
        launcher->Apply({-5, 0, 0}, {0, 0, 0}, targets);
        EXPECT_EQ(Losses(), (std::vector{0, 0, 0})) << projectile << " takes its time";
        Tick(400);
        EXPECT_EQ(Losses(), losses) << projectile;
        EXPECT_EQ(Flying(launcher), 0) << projectile;
        launcher->Destroy();
    }
}

TEST_F(ProjectilesTest, LeaveAsManyAsTheirLauncherSays) {
    const struct {
        const char *type, *values;
        size_t targets;
        int shot, again;
    } cases[] = {
        {"ShootProjectile", "", 0, 1, 2},
        {"ShootProjectile", R"("launchOnlyIfTargetIsMoreThanZero": "true")", 0, 0, 0},
        {"ShootProjectile", R"("launchOnlyIfTargetIsMoreThanZero": "true")", 1, 1, 2},
        {"ShootProjectileAtSuppliedTargets", "", 3, 3, 6},
        {"ShootProjectileAtOneTarget", "", 3, 1, 2},
        {"ShootProjectileUsingTargetListCoordinates", "", 3, 1, 2},
        {"ShootMultipleProjectilesRandomlyOverArea", R"("projectileAmount": "6", "radius": "1")", 0, 6, 12},
        {"RandomizeShootProjectile", R"("angleRange": "30")", 0, 1, 2},
        {"ShootPersistentProjectile", "", 3, 3, 3},
        {"ShootChainProjectile", "", 3, 3, 3},
        {"ShootForkingBeam", "", 3, 3, 6},
        {"ShootPersistentForkingBeam", "", 3, 3, 3},
    };
    for (const auto& [type, values, targets, shot, again] : cases) {
        const Ref<Effect> launcher = Launcher(type, "Arrow", values);
        EXPECT_EQ(launcher->TypeName(), type);
        for (const int expected : {shot, again}) {
            TargetList list;
            for (size_t i = 0; i < targets; ++i) {
                list.emplace_back(m_enemies[i], Vector3(-5, 0, 0), m_enemies[i]->m_TC->transform->Position());
                list.back().startIndex = static_cast<int>(i);
            }
            launcher->Apply({-5, 0, 0}, {0, 0, 0}, list);
            EXPECT_EQ(Flying(launcher), expected) << type << " " << values;
        }
        launcher->Destroy();
        Tick();
    }
}

TEST_F(ProjectilesTest, FollowInVolleys) {
    const Ref<Effect> volley = Launcher(
        "ShootProjectile", "Skull",
        R"("shootMultipleProjectiles": "true", "projectileAmount": "3", "delayOnSecondProjectile": "0.5",
                    "directTarget": "true")");
    m_own[0]->m_target = m_enemies[0];
    Use(volley, {m_enemies[0]});
    Tick(300);
    EXPECT_EQ(Losses(), (std::vector{120, 0, 0}));
    const Ref<Effect> wounded = Launcher(
        "ShootProjectile", "Skull",
        R"("shootTwoProjectiles": "true", "thresholdHealthPercentage": "0.5", "directTarget": "true")");
    for (const float health : {501.0f, 500.0f}) {
        m_own[0]->m_uli.health = health;
        m_enemies[0]->m_uli.health = 1000;
        Use(wounded, {m_enemies[0]});
        Tick(300);
        EXPECT_EQ(Losses()[0], health > 500 ? 40 : 80);
    }
    volley->Destroy();
    wounded->Destroy();
}

TEST_F(ProjectilesTest, AimAtAHeightThatDoesNotChangeWithThePose) {
    const float height = m_enemies[0]->GetSpriteHalfHeight();
    EXPECT_GT(height, 0.2f);
    m_enemies[0]->m_animation->Play("Attack", true);
    for (int i = 0; i < 10; ++i) {
        Tick(3);
        EXPECT_EQ(m_enemies[0]->GetSpriteHalfHeight(), height);
    }
}

TEST_F(ProjectilesTest, GoOnWithoutTheirShooterAndTarget) {
    for (const char* projectile : {"Arrow", "Bolt", "BallistaSpear", "Skull", "Wave", "Turner", "Ray"}) {
        NewBattle();
        Unit* shooter = UnitsOf(AddGroup("SpearmanGroup", 1, {-6, 0}, Side::Left))[0];
        Unit* target = UnitsOf(AddGroup("SpearmanGroup", 1, {-6, 0}, Side::Right))[0];
        Start();
        Tick();
        m_own = {shooter};
        const Ref<Effect> launcher = Launcher("ShootProjectile", projectile, R"("directTarget": "true")");
        shooter->m_target = target;
        Use(launcher, {target});
        Tick(2);
        target->Destroy();
        Tick(2);
        shooter->Destroy();
        EXPECT_NO_THROW(Tick(120)) << projectile;
        launcher->Destroy();
    }
}

}  // namespace
}  // namespace Brindlemark
