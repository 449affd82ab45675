/*
 * Checks the effects that launch projectiles: how many they leave in the air, what height they are
 * aimed at, and that projectiles outlive the units they depend on. SetUp defines a projectile for
 * a range of types, and Launcher builds an effect that shoots one of them on behalf of the first
 * own unit. Flying then looks into the launcher's pool to count those still alive. Launchers are
 * destroyed by the tests themselves once they are done with them.
 */
#include "EffectsTest.h"
#include "battle/projectiles/ShootProjectileBase.h"
#include "battle/units/AnimationManager.h"

namespace Brindlemark {
namespace {

class LaunchersTest : public EffectsTest {
  protected:
    // The definitions are added on top of what the base sets up. Entries under "values" are
    // written as strings even when they are numbers, while speed and highPoint are plain numbers.
    void SetUp() override {
        EffectsTest::SetUp();
        Define(R"("projectiles": [
            {"name": "Wave", "projectileType": "WaveProjectile", "assetName": "Arrow", "speed": 10,
             "effectIds": ["ReachAround", "RangedDamage"], "values": {"effectTickRate": "10", "projectileLifeTime": "1"}},
            {"name": "Turner", "projectileType": "TargetChangingLineProjectile", "assetName": "Arrow", "speed": 10,
             "effectIds": ["RangedDamage"]},
            {"name": "Ray", "projectileType": "InstantDisappearingLineProjectile", "assetName": "Arrow",
             "effectIds": ["RangedDamage"]},
            {"name": "Snake", "projectileType": "CurvingBeamProjectile", "assetName": "SolarionBeam",
             "effectIds": ["RangedDamage"], "values": {"projectileDuration": "0.5"}},
            {"name": "Bond", "projectileType": "VisualOnlyBeamProjectile", "assetName": "SolarionBeam"},
            {"name": "Death", "projectileType": "TimedBeamProjectile", "assetName": "SolarionBeam"},
            {"name": "Veil", "projectileType": "FilteringCircleShieldProjectile", "assetName": "Barrier",
             "values": {"range": "1"}},
            {"name": "Bubble", "projectileType": "DirectContinouslyActivatingProjectile", "assetName": "Frostball",
             "speed": 4, "values": {"projectileLifeTime": "1"}},
            {"name": "Lob", "projectileType": "FlatArcProjectile", "assetName": "Arrow", "speed": 10, "highPoint": 2},
            {"name": "Nonsense", "projectileType": "Pigeon", "assetName": "Arrow"}])");
    }
    // The comma is added only when further values follow, so the JSON stays valid. The shooter is
    // whoever is first in m_own at the time of the call.
    Ref<Effect> Launcher(const std::string& type, const std::string& projectile,
                         const std::string& values = "") {
        return Make(type,
                    R"("projectileName": ")" + projectile + "\"" + (values.empty() ? "" : ", ") + values,
                    m_own[0], m_own[0]);
    }
    // The cast is unchecked, so this may be used only on effects derived from ShootProjectileBase.
    // A pool can also hold projectiles that are over, hence the count of those alive.
    static int Flying(const Effect* launcher) {
        const auto& pool = static_cast<const ShootProjectileBase*>(launcher)->m_projectilePool;
        return static_cast<int>(std::ranges::count(pool, true, &Projectile::m_alive));
    }
};

TEST_F(LaunchersTest, LeaveAsManyAsTheirLauncherSays) {
    // The two numbers are the projectiles alive after a first and a second launch.
    // ShootProjectileAtSuppliedTargets goes from 3 to 6 with three targets, while the persistent
    // kinds and the chain keep their 3 instead of adding more.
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
        // Makes sure that the numbers below belong to the type the row names.
        EXPECT_EQ(launcher->TypeName(), type);
        for (const int expected : {shot, again}) {
            TargetList list;
            for (size_t i = 0; i < targets; ++i) {
                list.emplace_back(m_enemies[i], Vector3(-5, 0, 0), m_enemies[i]->m_TC->transform->Position());
                // Each entry carries its own position in the list.
                list.back().startIndex = static_cast<int>(i);
            }
            // Applied directly, so that start, end and targets are exactly those given here. No
            // tick passes between the two launches, so the first projectiles are still in the air
            // at the second count.
            launcher->Apply({-5, 0, 0}, {0, 0, 0}, list);
            EXPECT_EQ(Flying(launcher), expected) << type << " " << values;
        }
        launcher->Destroy();
        Tick();
    }
}

TEST_F(LaunchersTest, AimAtAHeightThatDoesNotChangeWithThePose) {
    const float height = m_enemies[0]->m_looks.GetSpriteHalfHeight();
    EXPECT_GT(height, 0.2f);
    // Looking every third tick over thirty ticks catches several moments of the attack, not just
    // its first picture.
    m_enemies[0]->m_animation->Play("Attack", true);
    for (int i = 0; i < 10; ++i) {
        Tick(3);
        EXPECT_EQ(m_enemies[0]->m_looks.GetSpriteHalfHeight(), height);
    }
}

TEST_F(LaunchersTest, GoOnWithoutTheirShooterAndTarget) {
    // Some of these come from SetUp, while others, such as Bolt, have to be in the definitions
    // already.
    for (const char* projectile :
         {"Arrow", "Bolt", "BallistaSpear", "Skull", "Wave", "Turner", "Ray", "SunRay", "Lightning",
          "Barrier", "Stone", "Snake", "Bond", "Death", "Veil", "Bubble", "Lob"}) {
        // Both units are destroyed in every round, so each projectile gets its own battle.
        NewBattle();
        Unit* shooter = UnitsOf(AddGroup("SpearmanGroup", 1, {-6, 0}, Side::Left))[0];
        Unit* target = UnitsOf(AddGroup("SpearmanGroup", 1, {-6, 0}, Side::Right))[0];
        Start();
        Tick();
        // Launcher takes its shooter from here, and the old list belongs to the battle before.
        m_own = {shooter};
        const Ref<Effect> launcher = Launcher("ShootProjectile", projectile, R"("directTarget": "true")");
        shooter->m_target = target;
        Use(launcher, {target});
        // The ticks between the steps let the projectile run first with both units, then without
        // its target, then without its shooter, who also owns the launcher. The launcher itself
        // goes last, after 120 more ticks.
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
