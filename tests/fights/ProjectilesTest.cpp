/*
 * Fires projectiles in a small staged battle and checks where they go, whom they hurt and when
 * they end. The fixture makes one shooter and several sturdy enemies, builds launchers from JSON
 * and keeps them until the teardown. A test typically places units, shoots, ticks until nothing
 * flies, and then reads the enemies' lost health or the pooled projectile, which outlives its
 * flight. Further fixtures add an enemy with a barrier, whose remaining strength is what the tests
 * follow, and a picture of several projectiles in the air.
 */
#include "Battlefield.h"
#include "battle/BattleRandom.h"
#include "battle/abilities/Effect.h"
#include "battle/projectiles/Shields.h"
#include "battle/projectiles/ShootProjectileBase.h"
#include "battle/units/UnitDatabase.h"
#include "common/BattleEffects.h"
#include "data/Abilities.h"
#include "data/Metagame.h"
#include "engine/Camera.h"
#include "engine/Line.h"
#include "engine/Time.h"
#include "support/Picture.h"

namespace Brindlemark {
namespace {

using namespace ChipmunkProWrapper;

/// One who shoots, and enemies who wait far away for a test to place them.
class ProjectilesTest : public Battlefield {
  protected:
    void SetUp() override {
        Battlefield::SetUp();
        const std::vector<Unit*> own = UnitsOf(AddGroup("SpearmanGroup", 1, {-15, 0}, Side::Left));
        m_enemies = UnitsOf(AddGroup("SpearmanGroup", 1, {-15, 0}, Side::Right));
        Start();
        Tick();
        // Held still after the first tick, so that units stay where a test puts them and shots
        // come from the test's launchers.
        for (const auto& units : {own, m_enemies})
            for (Unit* unit : units)
                unit->m_preventMovement = unit->m_preventAbilities = 1;
        // Lost counts down from this 1000, so a test that sets health anew must use the same
        // figure.
        for (Unit* unit : m_enemies)
            unit->m_uli.health = unit->m_uli.maxHealth = 1000;
        m_shooter = own[0];
        m_shooter->m_baseAbilityRange = 12;
        Place(m_shooter, kHome);
        Tick();
    }
    void TearDown() override {
        // The launchers go first, while the battle and its units still exist, and the references
        // to units are dropped before the base class clears up.
        for (const Ref<ShootProjectileBase>& launcher : m_launchers)
            launcher->Destroy();
        m_launchers.clear();
        m_shooter = nullptr;
        m_enemies.clear();
        Battlefield::TearDown();
    }

    /// What shoots a projectile; the values are further members of a JSON object.
    ShootProjectileBase* Launcher(const std::string& type, const std::string& projectile,
                                  const std::string& values = {}, Unit* shooter = nullptr) {
        if (!shooter) shooter = m_shooter;
        static int s_count = 0;
        // The counter runs on through the whole process and gives each launcher an effectID of its
        // own. The extra values are put straight behind the projectile's name, so they must begin
        // with a comma.
        auto* data = Corbeline::DataObject::FromJSON<Data::EffectDataObject>(
            R"({"effectID": "launcher)" + std::to_string(++s_count) + R"(", "effectType": ")" + type +
            R"(", "values": {"projectileName": ")" + projectile + "\"" + values + "}}");
        auto* launcher = dynamic_cast<ShootProjectileBase*>(Effect::GetEffect(data, shooter, shooter));
        if (!launcher) throw std::invalid_argument("no launcher " + type);
        m_launchers.push_back(launcher);
        return launcher;
    }
    // Wraps one projectile object in the list that the definitions expect. It has to run before a
    // Launcher call that names the projectile.
    static void Define(const std::string& projectile) {
        Definitions::AddDefinitions(*Corbeline::DataObject::FromJSON<Data::MetaDataObject>(
            R"({"projectiles": [)" + projectile + "]}"));
    }
    static void Place(Unit* unit, Vector2 place) { ucpBodySetPos(unit->m_cmb->body, place); }
    // Records where the units stand at the moment of the call, so place them first; one that moves
    // later keeps its old point in the list.
    static TargetList At(const std::vector<Unit*>& units) {
        TargetList targets;
        for (Unit* unit : units)
            targets.emplace_back(unit, Vector3(kHome, 0), Vector3(ucpBodyGetPos(unit->m_cmb->body), 0));
        return targets;
    }
    // The shot starts from home wherever the shooter stands, so tests that shoot from elsewhere
    // call Apply themselves. The list is a copy, which leaves the caller's own as it was.
    static void Shoot(ShootProjectileBase* launcher, Vector2 to, TargetList targets = {}) {
        launcher->Apply(Vector3(kHome, 0), Vector3(to, 0), targets);
    }
    static std::vector<Projectile*> Flying(const ShootProjectileBase* launcher) {
        std::vector<Projectile*> flying;
        // The pool also keeps projectiles that have ended. Those that fly are listed in the order
        // of the pool, not of shooting.
        for (const Ref<Projectile>& projectile : launcher->m_projectilePool)
            if (projectile->m_alive) flying.push_back(projectile);
        return flying;
    }
    static int CountFlying(const ShootProjectileBase* launcher) {
        return static_cast<int>(Flying(launcher).size());
    }
    /// Until nothing flies. Answers how many ticks that takes.
    int Land(const ShootProjectileBase* launcher, const std::function<void()>& eachTick = [] {}) {
        // The tick comes first, then the callback, then the count, so the callback also runs in
        // the tick in which the last projectile ends. The least answer is 1; after 999 ticks the
        // test fails and gets 0.
        for (int ticks = 1; ticks < 1000; ++ticks) {
            Tick();
            eachTick();
            if (Flying(launcher).empty()) return ticks;
        }
        ADD_FAILURE() << "still flies";
        return 0;
    }
    float Lost(int enemy) const { return 1000 - m_enemies[static_cast<size_t>(enemy)]->m_uli.health; }

    static constexpr Vector2 kHome{-10, 0};
    Ref<Unit> m_shooter;
    std::vector<Unit*> m_enemies;
    std::vector<Ref<ShootProjectileBase>> m_launchers;
};

TEST_F(ProjectilesTest, ArrowsComeDownWhereTheyWereAimed) {
    ShootProjectileBase* bow =
        Launcher("ShootProjectile", "Arrow", R"(, "offsetX": "0.5", "offsetZ": "-0.5")");
    for (const Vector2 aim : {Vector2(0, 0), Vector2(-4, 5), Vector2(-13, -2)}) {
        Shoot(bow, aim);
        ASSERT_EQ(CountFlying(bow), 1);
        const Projectile* arrow = Flying(bow)[0];
        // Up is negative z here, so the peak is the smallest z. It is the same 2.5 for aims 10,
        // about 7.8 and about 3.6 away, the last of them behind the shooter.
        float highest = 0;
        Land(bow, [&] { highest = std::min(highest, arrow->m_TC->transform->Position().z); });
        EXPECT_LT(glm::distance(Vector2(arrow->m_lastCheckPos), aim), 0.01f);
        EXPECT_NEAR(highest, -2.5f, 0.05f);
    }
}

TEST_F(ProjectilesTest, ArrowsPassOverHeadsAndHitWhoStandsWhereTheyLand) {
    Place(m_enemies[0], {0, 0});
    // Halfway along the path, where the arrow is well above the ground.
    Place(m_enemies[1], {-5, 0});
    ShootProjectileBase* bow = Launcher("ShootProjectile", "Arrow", R"(, "offsetZ": "-0.5")");
    Shoot(bow, {}, At({m_enemies[0]}));
    Land(bow);
    EXPECT_GT(Lost(0), 0);
    EXPECT_EQ(Lost(1), 0);
}

TEST_F(ProjectilesTest, BoltsFlyAsFarAsTheShooterReachesAndEndAtTheFirstHit) {
    ShootProjectileBase* crossbow =
        Launcher("ShootProjectile", "Bolt", R"(, "offsetX": "1", "offsetZ": "-0.5")");
    // The aim gives just the direction: the bolt goes on past -7 and ends at -10 + 12 = 2. The
    // offset of 1 adds nothing to that.
    Shoot(crossbow, {-7, 0});
    const Projectile* bolt = Flying(crossbow)[0];
    Land(crossbow);
    EXPECT_NEAR(bolt->m_lastCheckPos.x, kHome.x + 12, 0.01f);

    Place(m_enemies[0], {-4, 0});
    Place(m_enemies[1], {-2, 0});
    Shoot(crossbow, {-7, 0});
    Land(crossbow);
    EXPECT_GT(Lost(0), 0);
    EXPECT_EQ(Lost(1), 0);
}

TEST_F(ProjectilesTest, SpearsHurtEverybodyOnTheirWayOnce) {
    m_shooter->m_critChance = 0;
    // They stand at -6, -3 and 0, within the reach of 12. As critical hits are off, a second hit
    // would show as twice the attack power.
    for (int i = 0; i < 3; ++i)
        Place(m_enemies[static_cast<size_t>(i)], {-6 + 3 * static_cast<float>(i), 0});
    ShootProjectileBase* ballista = Launcher("ShootProjectile", "BallistaSpear", R"(, "offsetZ": "-0.5")");
    Shoot(ballista, {-7, 0});
    Land(ballista);
    EXPECT_EQ(Lost(0), m_shooter->m_uli.attackPower);
    EXPECT_EQ(Lost(1), Lost(0));
    EXPECT_EQ(Lost(2), Lost(0));
}

TEST_F(ProjectilesTest, SkullsFollowTheirTarget) {
    Place(m_enemies[0], {-2, 0});
    ShootProjectileBase* staff = Launcher("ShootProjectileAtOneTarget", "Skull");
    Shoot(staff, {}, At({m_enemies[0]}));
    Land(staff, [&] { Place(m_enemies[0], ucpBodyGetPos(m_enemies[0]->m_cmb->body) + Vector2(0, 0.05f)); });
    EXPECT_GT(Lost(0), 0);

    // Until that leaves the battle.
    Shoot(staff, {}, At({m_enemies[0]}));
    Tick(3);
    // Once its target is gone the skull ends in the very next tick, and without a target none is
    // launched at all.
    m_enemies[0]->Disable();
    EXPECT_EQ(Land(staff), 1);
    Shoot(staff, {});
    EXPECT_EQ(CountFlying(staff), 0);
}

TEST_F(ProjectilesTest, SkullsLeaveTheStaff) {
    Place(m_enemies[0], {-2, 0});
    m_shooter->m_target = m_enemies[0];
    auto* staff = dynamic_cast<ShootProjectileBase*>(Effect::GetEffect("LaunchSkull", "a test", m_shooter));
    ASSERT_TRUE(staff);
    // Launcher didn't make this one, so it is put in the list by hand for TearDown to destroy.
    m_launchers.emplace_back(staff);
    Shoot(staff, {-2, 0});
    ASSERT_EQ(CountFlying(staff), 1);
    const Vector3 place = Flying(staff)[0]->m_TC->transform->Position();
    EXPECT_GT(place.x, kHome.x) << "not behind whoever shoots";
    EXPECT_GT(place.y, kHome.y + 0.5f) << "nor on the ground";
}

TEST_F(ProjectilesTest, AllThatFliesIsFasterForSwiftShooters) {
    Place(m_enemies[0], {-2, 0});
    m_shooter->m_uli.attackPower = 1;  // a corpse would roll away
    for (const char* shot : {"Arrow", "Bolt", "BallistaSpear", "Fireball", "Skull"}) {
        ShootProjectileBase* launcher = Launcher("ShootProjectileAtOneTarget", shot);
        const auto ticksAt = [&](float speed) {
            m_shooter->m_projectileSpeedMultiplier = speed;
            Shoot(launcher, {}, At({m_enemies[0]}));
            return Land(launcher);
        };
        const int usual = ticksAt(1);
        // At 1.4 times the speed a flight takes about 0.71 of the time, and 0.85 leaves room for
        // whole ticks: 50 ticks would become about 36, under a limit of 42.5.
        EXPECT_LT(ticksAt(1.4f), 0.85f * static_cast<float>(usual)) << shot;
    }
}

TEST_F(ProjectilesTest, PoolsGrowByFiveAndAreUsedAgain) {
    ShootProjectileBase* bow = Launcher("ShootProjectile", "Arrow");
    EXPECT_EQ(bow->m_projectilePool.size(), 5u);
    for (int round = 0; round < 3; ++round) {
        // No tick passes between the shots, so the sixth finds the first five in use and the pool
        // grows to 10. Later rounds find enough idle ones and it stays at 10.
        for (int i = 0; i < 6; ++i)
            Shoot(bow, {0, 0});
        EXPECT_EQ(CountFlying(bow), 6);
        EXPECT_EQ(bow->m_projectilePool.size(), 10u);
        Land(bow);
    }
}

TEST_F(ProjectilesTest, ArrowsShotAgainDrawNoTrailFromWhereTheyLay) {
    ShootProjectileBase* bow = Launcher("ShootProjectile", "Arrow");
    const auto watch = [] {
        Engine::Time::Advance(1 / 60.0f);
        Engine::Scene::Update();
    };
    // As many shots as the pool holds, so that whichever arrow comes next has already lain at the
    // far end.
    for (size_t i = 0; i < bow->m_projectilePool.size(); ++i)
        Shoot(bow, {0, 0});
    Land(bow, watch);
    watch();
    Shoot(bow, {0, 0});
    Tick();
    watch();
    ASSERT_EQ(CountFlying(bow), 1);
    const auto* trail = Flying(bow)[0]->m_TC->transform->FindInHierarchy<Engine::TrailRenderer>();
    ASSERT_TRUE(trail);
    // A trail that still began where the arrow lay would be about 10 wide, from 0 back to -10. One
    // tick of flight draws far less.
    EXPECT_LT(trail->WorldBounds().Size().x, 2);
}

TEST_F(ProjectilesTest, VolleysFollowTheFirstShot) {
    ShootProjectileBase* bow = Launcher(
        "ShootProjectile", "Arrow",
        R"(, "shootMultipleProjectiles": "true", "projectileAmount": "3", "delayOnSecondProjectile": "0.1")");
    Shoot(bow, {0, 0});
    EXPECT_EQ(CountFlying(bow), 1);
    // A delay of 0.1 seconds is 6 ticks, so the second arrow is out after 7 and the third after
    // 13. The last 30 ticks show that no fourth follows, while the first is still in the air.
    Tick(7);
    EXPECT_EQ(CountFlying(bow), 2);
    Tick(6);
    EXPECT_EQ(CountFlying(bow), 3);
    Tick(30);
    EXPECT_EQ(CountFlying(bow), 3);
}

TEST_F(ProjectilesTest, SomeTurnFromOneTargetToTheNext) {
    Define(R"({"name": "Hopper", "projectileType": "TargetChangingLineProjectile", "assetName": "Arrow",
               "speed": 20, "effectIds": ["RangedDamage"], "values": {"damageDistributionPercentage": "0.5"}})");
    for (int i = 0; i < 4; ++i)
        Place(m_enemies[static_cast<size_t>(i)], {-6, 4 * static_cast<float>(i)});
    ShootProjectileBase* sling = Launcher("ShootProjectile", "Hopper", R"(, "sendNextTargets": "true")");
    Shoot(sling, {}, At({m_enemies[0], m_enemies[1], m_enemies[2], m_enemies[3]}));
    // A reference into the shooter, so it shows the shares as they change. The first target gets
    // the given half and the other three split the rest, 0.5 / 3 = 1/6 each. The shares are gone
    // once the projectile has ended.
    const auto& shares = m_shooter->m_targetsAndDamageValues;
    EXPECT_EQ(shares.size(), 4u);
    EXPECT_EQ(shares.at(m_enemies[0]->m_unitId), 0.5f);
    EXPECT_FLOAT_EQ(shares.at(m_enemies[1]->m_unitId), 1 / 6.0f);
    m_enemies[1]->Disable();
    Land(sling);
    EXPECT_GT(Lost(0), 0);
    EXPECT_EQ(Lost(1), 0);
    EXPECT_GT(Lost(2), 0);
    EXPECT_GT(Lost(3), 0);
    EXPECT_TRUE(shares.empty());
}

TEST_F(ProjectilesTest, FlashesHitWhomTheirLauncherNames) {
    Define(R"({"name": "Flash", "projectileType": "InstantDisappearingLineProjectile", "assetName": "Arrow",
               "effectIds": ["RangedDamage"]})");
    // Off the line from home to the origin, so this one is hurt because the list names it, not
    // because it stands in the way. The loss is read before any tick.
    Place(m_enemies[0], {-2, 3});
    m_enemies[1]->m_immuneToEnemyProjectiles = true;
    ShootProjectileBase* wand = Launcher("ShootProjectile", "Flash", R"(, "sendNextTargets": "true")");
    Shoot(wand, {}, At({m_enemies[0], m_enemies[1]}));
    EXPECT_GT(Lost(0), 0);
    EXPECT_EQ(Lost(1), 0);
    EXPECT_EQ(Land(wand), 11);
}

TEST_F(ProjectilesTest, LastingOnesStayWithTheirTargets) {
    for (int i = 0; i < 3; ++i)
        Place(m_enemies[static_cast<size_t>(i)], {0, 3 * static_cast<float>(i)});
    ShootProjectileBase* staff = Launcher("ShootPersistentProjectile", "Arrow");
    Shoot(staff, {}, At({m_enemies[0], m_enemies[1]}));
    const std::vector<Projectile*> before = Flying(staff);
    ASSERT_EQ(before.size(), 2u);
    Tick();
    // The second use drops the first enemy, keeps the second and adds the third. The kept
    // projectile must be the same object, and the new one comes after it in the pool.
    Shoot(staff, {}, At({m_enemies[2], m_enemies[1]}));
    EXPECT_FALSE(before[0]->m_alive);
    EXPECT_TRUE(before[1]->m_alive);
    ASSERT_EQ(CountFlying(staff), 2);
    EXPECT_EQ(Flying(staff)[1]->m_directTarget, m_enemies[2]);
}

TEST_F(ProjectilesTest, WavesRollOnForTheirTime) {
    Define(R"({"name": "Wave", "projectileType": "WaveProjectile", "assetName": "Frostball", "speed": 5,
               "effectIds": ["FoesInBlast", "RangedDamage"],
               "values": {"effectTickRate": "0.5", "projectileLifeTime": "3"}})");
    Place(m_enemies[0], {-6, 0});
    ShootProjectileBase* staff = Launcher("ShootProjectile", "Wave");
    Shoot(staff, {-9, 0});
    const Projectile* wave = Flying(staff)[0];
    // Three seconds are 180 ticks, and at speed 5 they carry the wave 15 far, to x = 5. That is
    // past the shooter's reach of 12, so time ends it and not distance.
    EXPECT_NEAR(Land(staff), 180, 1);
    EXPECT_NEAR(wave->m_TC->transform->Position().x, kHome.x + 15, 0.2f);
    EXPECT_GT(Lost(0), 0);
}

TEST_F(ProjectilesTest, BubblesFollowThePathOfWavesAndBurst) {
    Define(
        R"({"name": "Bubble", "projectileType": "DirectContinouslyActivatingProjectile", "assetName": "Frostball",
               "speed": 5, "highPoint": 0.5, "effectIds": ["FoesInBlast", "RangedDamage"],
               "values": {"effectTickRate": "0.5", "projectileLifeTime": "2"}})");
    Place(m_enemies[0], {-6, 0});
    ShootProjectileBase* staff = Launcher("ShootProjectile", "Bubble");
    Shoot(staff, {-9, 0});
    EXPECT_NEAR(Land(staff), 120, 1);
    EXPECT_GT(Lost(0), 0);
}

TEST_F(ProjectilesTest, BallsPushThroughACrowdAndBurstWhenTheySlowDown) {
    m_shooter->m_critChance = 0;
    // Slightly off the line, so the ball has to push past this enemy at -7 to get beyond -6.
    Place(m_enemies[0], {-7, 0.3f});
    Place(m_enemies[1], {0, 8});
    ShootProjectileBase* mallet = Launcher("ShootProjectile", "Stone", R"(, "offsetX": "1")");
    for (int shot = 1; shot <= 2; ++shot) {
        Shoot(mallet, {0, 0});
        ASSERT_EQ(CountFlying(mallet), 1);
        const Projectile* ball = Flying(mallet)[0];
        float farthest = -20;
        const int ticks = Land(mallet, [&] {
            // Land calls this in the last tick too, when the ball has ended and its place no
            // longer counts.
            if (ball->m_alive) farthest = std::max(farthest, ball->m_TC->transform->Position().x);
        });
        EXPECT_GT(farthest, -6) << shot;
        EXPECT_GT(ticks, 30) << shot;
    }
    EXPECT_GE(Lost(0), m_shooter->m_uli.attackPower);
    EXPECT_EQ(Lost(1), 0);
}

TEST_F(ProjectilesTest, BallsHurtThoseWhomTheyTouchOnce) {
    m_shooter->m_critChance = 0;
    const float power = m_shooter->GetAttackPower(DamageType::Ranged);
    const struct {
        const char* effects;
        bool isImmune;
        // The one beside isn't touched itself, so it loses health only in the case whose effects
        // look for foes in the blast.
        float lost, lostBeside;
    } cases[] = {{"RangedDamage", false, power, 0},
                 {"RangedDamage", true, 0, 0},
                 {"FoesInBlast,RangedDamage", false, power, power}};
    int index = 0;
    for (const auto& [effects, isImmune, lost, lostBeside] : cases) {
        // Each case has a name of its own, so that its launcher finds its values and not those of
        // the case before.
        const std::string name = "Roller" + std::to_string(++index);
        Define(R"({"name": ")" + name + R"(", "projectileType": "CollidingProjectile", "assetName": "Boulder",
                   "values": {"radius": "0.4", "launchVelocity": "10", "fuseTime": "0.1",
                              "enemyCollisionEffects": ")" +
               effects + "\"}}");
        m_enemies[0]->m_uli.health = m_enemies[1]->m_uli.health = 1000;
        m_enemies[0]->m_immuneToEnemyProjectiles = isImmune;
        ShootProjectileBase* sling = Launcher("ShootProjectile", name, R"(, "offsetX": "1")");
        Shoot(sling, {0, 0});
        const Projectile* ball = Flying(sling)[0];
        int tick = 0;
        // The first one stands in its way again and again, the second beside it.
        Land(sling, [&] {
            const Vector2 place = ball->m_TC->transform->Position();
            // In five of ten ticks the enemies stand by the ball and in the others far off, so
            // contact is made and broken repeatedly. Once the ball has ended, the count stops and
            // both stay away.
            const bool isThere = ball->m_alive && ++tick % 10 < 5;
            Place(m_enemies[0], isThere ? place + Vector2(0.8f, 0) : Vector2(0, 8));
            Place(m_enemies[1], isThere ? place + Vector2(0.8f, 1.2f) : Vector2(0, -8));
        });
        EXPECT_EQ(Lost(0), lost) << effects << isImmune;
        EXPECT_EQ(Lost(1), lostBeside) << effects << isImmune;
    }
}

TEST_F(ProjectilesTest, SomeBallsBurstAtTheFirstTouch) {
    Define(R"({"name": "Bomb", "projectileType": "CollidingProjectile", "assetName": "Boulder",
               "values": {"radius": "0.4", "launchVelocity": "10", "blastOnCollide": "true"},
               "effectIds": ["FoesInBlast", "RangedDamage"]})");
    Place(m_enemies[0], {-6, 0});
    ShootProjectileBase* sling = Launcher("ShootProjectile", "Bomb", R"(, "offsetX": "1")");
    Shoot(sling, {0, 0});
    // From -9 to -6 at 10 a second takes 18 ticks, so a limit of 30 allows for some slowing.
    EXPECT_LT(Land(sling), 30);
    EXPECT_GT(Lost(0), 0);
}

TEST_F(ProjectilesTest, RaysStayOnTheirTargetUntilTheShooterIsStunned) {
    Place(m_enemies[0], {-4, 0});
    // A ray ends when its shooter is kept from using abilities, as the last lines show, so the ban
    // from SetUp has to be lifted first.
    m_shooter->m_preventAbilities = 0;
    ShootProjectileBase* staff = Launcher("ShootPersistentProjectile", "SunRay");
    Shoot(staff, {}, At({m_enemies[0]}));
    ASSERT_EQ(CountFlying(staff), 1);
    EXPECT_GT(Lost(0), 0) << "with the first light";
    for (int use = 1; use <= 2; ++use) {
        const float before = Lost(0);
        Tick(20);
        Place(m_enemies[0], {-4, 3});
        // Using it again turns the ray that is there to the new place instead of adding another.
        Shoot(staff, {}, At({m_enemies[0]}));
        EXPECT_GT(Lost(0), before);
        EXPECT_EQ(CountFlying(staff), 1);
    }
    m_shooter->m_preventAbilities = 1;
    Tick();
    EXPECT_EQ(CountFlying(staff), 0);
}

TEST_F(ProjectilesTest, TimedRaysHurtAllOnTheirLine) {
    Define(R"({"name": "Death", "projectileType": "TimedBeamProjectile", "assetName": "SolarionBeam",
               "values": {"range": "10", "duration": "1"}, "effectIds": ["OnLine", "RangedDamage"]})");
    // Define takes projectiles only, so the effect that the ray names is added directly, before
    // the launcher is made.
    Definitions::AddDefinitions(*Corbeline::DataObject::FromJSON<Data::MetaDataObject>(
        R"({"effects": [{"effectID": "OnLine", "effectType": "TargetLineEffect",
                         "values": {"targetMask": "EnemyGround", "maxResults": "9"}}]})"));
    m_shooter->m_critChance = 0;
    m_shooter->m_preventAbilities = 0;
    Place(m_enemies[0], {-6, 0});
    Place(m_enemies[1], {-3, 0});
    Place(m_enemies[2], {2, 0});
    ShootProjectileBase* staff = Launcher("ShootProjectile", "Death");
    Tick();
    Shoot(staff, {-9, 0});
    EXPECT_NEAR(Land(staff), 60, 2);
    const float attack = m_shooter->m_uli.attackPower;
    // One second of the ray is worth about five hits, give or take one. The ray reaches from -10
    // to 0, so the enemy at 2 loses nothing.
    EXPECT_NEAR(Lost(0), 5 * attack, attack);
    EXPECT_EQ(Lost(1), Lost(0));
    EXPECT_EQ(Lost(2), 0);
}

TEST_F(ProjectilesTest, LightningHurtsEveryLinkOfItsChain) {
    m_shooter->m_preventAbilities = 0;
    for (int i = 0; i < 3; ++i)
        Place(m_enemies[static_cast<size_t>(i)], {-6 + 2 * static_cast<float>(i), 0});
    m_enemies[1]->m_immuneToEnemyProjectiles = true;
    TargetList chain = At({m_enemies[0], m_enemies[1], m_enemies[2]});
    // One chain of three links: the first entry holds the count and the others are marked as not
    // starting a chain. The immune one in the middle goes unhurt but doesn't break it.
    chain[0].linkCount = 3;
    chain[1].start = chain[2].start = false;
    ShootProjectileBase* staff = Launcher("ShootChainProjectile", "Lightning");
    Shoot(staff, {}, chain);
    EXPECT_EQ(CountFlying(staff), 1);
    EXPECT_GT(Lost(0), 0);
    EXPECT_EQ(Lost(1), 0);
    EXPECT_GT(Lost(2), 0);
}

/// An enemy in the middle of the field with a barrier around it.
class BarriersTest : public ProjectilesTest {
  protected:
    void SetUp() override {
        ProjectilesTest::SetUp();
        m_shooter->m_critChance = 0;
        m_shooter->m_preventAbilities = 0;
        m_warden = m_enemies[0];
        m_warden->m_preventAbilities = 0;
        // The barrier gets its strength of 30 from this, so it has to be set before Raise.
        m_warden->m_uli.attackPower = 30;
        Place(m_warden, {0, 0});
        Tick();
        m_barriers = Launcher("ShootPersistentProjectile", "Barrier", {}, m_warden);
        Raise();
        Tick(2);
    }
    void TearDown() override {
        m_warden = nullptr;
        ProjectilesTest::TearDown();
    }
    void Raise() {
        TargetList self = At({m_warden});
        m_barriers->Apply({0, 0, 0}, {0, 0, 0}, self);
    }
    int Left() const { return Left(m_barriers); }
    // The cast isn't checked, so the launcher must be one of circle shields. With nothing flying
    // the answer is 0, which is how a broken barrier reads.
    static int Left(const ShootProjectileBase* barriers) {
        return CountFlying(barriers)
                   ? static_cast<const CircleShieldProjectile*>(Flying(barriers)[0])->m_shieldHealth
                   : 0;
    }
    Ref<Unit> m_warden;
    ShootProjectileBase* m_barriers = nullptr;
};

TEST_F(BarriersTest, TakeShotsUntilTheyBreak) {
    m_shooter->m_uli.attackPower = 12;
    ShootProjectileBase* crossbow =
        Launcher("ShootProjectile", "Bolt", R"(, "offsetX": "1", "offsetZ": "-0.5")");
    // Each bolt takes 12, which gives 30, 18, 6 and then nothing. The third is still stopped
    // whole, though 6 can't cover 12, and it is the fourth that hurts the warden. Raised after
    // breaking, the barrier is full again.
    for (const int left : {30, 18, 6, 0}) {
        EXPECT_EQ(Left(), left);
        EXPECT_EQ(Lost(0), 0);
        Shoot(crossbow, {0, 0});
        const Projectile* bolt = Flying(crossbow)[0];
        Land(crossbow);
        if (left > 0) {
            EXPECT_LT(bolt->m_TC->transform->Position().x, 0) << "stopped at the rim";
        }
    }
    EXPECT_GT(Lost(0), 0);
    Raise();
    EXPECT_EQ(Left(), 30);
}

TEST_F(BarriersTest, StopRaysAndLightningButNotThoseOfTheirOwnSide) {
    Place(m_enemies[1], {0.5f, 0});
    Tick();
    m_shooter->m_uli.attackPower = 5;
    ShootProjectileBase* sun = Launcher("ShootPersistentProjectile", "SunRay");
    Shoot(sun, {}, At({m_enemies[1]}));
    EXPECT_EQ(CountFlying(sun), 0);
    EXPECT_EQ(Left(), 25);
    ShootProjectileBase* storm = Launcher("ShootChainProjectile", "Lightning");
    // This chain names the barrier itself as its target, with the point of impact at x = -1.8, and
    // costs it another 5.
    TargetList chain{UnitApply(Flying(m_barriers)[0], Vector3(kHome, 0), Vector3(-1.8f, 0, 0))};
    Shoot(storm, {}, chain);
    EXPECT_EQ(Left(), 20);

    Place(m_enemies[2], {6, 0});
    m_enemies[2]->m_preventAbilities = 0;
    Tick();
    ShootProjectileBase* own = Launcher("ShootPersistentProjectile", "SunRay", {}, m_enemies[2]);
    TargetList target = At({m_shooter});
    // Apply is called directly because Shoot starts from home. The ray runs from 6 to -10 right
    // across the barrier, which lets its own side through and stays at 20.
    own->Apply({6, 0, 0}, Vector3(kHome, 0), target);
    EXPECT_EQ(CountFlying(own), 1);
    EXPECT_EQ(Left(), 20);
    EXPECT_EQ(Lost(1), 0);
}

TEST_F(BarriersTest, StopRaysFromTheNearestOn) {
    m_shooter->m_uli.attackPower = 5;
    Unit* other = m_enemies[1];
    other->m_preventAbilities = 0;
    other->m_uli.attackPower = 30;
    Place(m_enemies[2], {0.1f, 0});
    ShootProjectileBase* barriers = Launcher("ShootPersistentProjectile", "Barrier", {}, other);
    int own = 30, others = 30;
    // The shooter is at -10. With the other barrier at 1, the warden's at 0 is met first; at -1
    // the other one is. At -6 it doesn't cover the target at 0.1, so the ray passes it. In the end
    // the warden's has 15 left and the other 25.
    for (const float x : {1.0f, -1.0f, 1.0f, -6.0f}) {
        const bool isInFront = x == -1;  // the last one guards nobody there
        Place(other, {x, 0});
        Tick();
        TargetList self = At({other});
        barriers->Apply({x, 0, 0}, {x, 0, 0}, self);
        Tick(2);
        ShootProjectileBase* sun = Launcher("ShootPersistentProjectile", "SunRay");
        Shoot(sun, {}, At({m_enemies[2]}));
        (isInFront ? others : own) -= 5;
        EXPECT_EQ(Left(), own) << x;
        EXPECT_EQ(Left(barriers), others) << x;
    }
}

TEST_F(BarriersTest, ComeBackAsTheyWereAfterAStun) {
    m_shooter->m_uli.attackPower = 12;
    ShootProjectileBase* crossbow =
        Launcher("ShootProjectile", "Bolt", R"(, "offsetX": "1", "offsetZ": "-0.5")");
    Shoot(crossbow, {0, 0});
    Land(crossbow);
    // A stun takes the barrier away but its strength is remembered: 30 - 12 = 18 comes back, not
    // the full 30 as after breaking.
    m_warden->m_preventAbilities = 1;
    Tick();
    EXPECT_EQ(CountFlying(m_barriers), 0);
    m_warden->m_preventAbilities = 0;
    Raise();
    EXPECT_EQ(Left(), 18);
    m_warden->m_dead = true;
    Tick();
    EXPECT_EQ(CountFlying(m_barriers), 0);
    m_warden->m_dead = false;
}

TEST_F(BarriersTest, OfSpiritsLiveOnCorpses) {
    Define(
        R"({"name": "Spirits", "projectileType": "NonRegeneratingCircleShieldProjectile", "assetName": "Barrier",
               "values": {"range": "2"}})");
    ShootProjectileBase* spirits = Launcher("ShootSpiritShieldProjectile", "Spirits", {}, m_warden);
    // The health also picks the corpse: 30 / 30 is enemy 1 and 60 / 30 enemy 2, as enemy 0 is the
    // warden. Each corpse adds 30 to the one shield and is used up.
    for (const int health : {30, 60}) {
        Unit* corpse = m_enemies[static_cast<size_t>(health / 30)];
        corpse->m_dead = true;
        TargetList corpses = At({corpse});
        spirits->Apply({0, 0, 0}, {0, 0, 0}, corpses);
        ASSERT_EQ(CountFlying(spirits), 1);
        EXPECT_EQ(static_cast<const CircleShieldProjectile*>(Flying(spirits)[0])->m_shieldHealth, health);
        EXPECT_TRUE(corpse->m_removed);
    }
}

class ProjectilePicturesTest : public ProjectilesTest {
  protected:
    ProjectilePicturesTest() {
        m_screenWidth = 1200;
        m_screenHeight = 500;
    }
};

TEST_F(ProjectilePicturesTest, AreSeenOnTheirWay) {
    AddBattleEffects();
    SeedParticles();
    constexpr const char* kKinds[] = {"Arrow", "Bolt", "BallistaSpear", "Fireball", "Frostball", "Skull"};
    for (size_t i = 0; i < std::size(kKinds); ++i) {
        // Six lanes from 5 down to -5, one enemy in each, so the group must have at least six
        // units.
        const float y = 5 - 2 * static_cast<float>(i);
        Place(m_enemies[i], {0, y});
        ShootProjectileBase* launcher =
            Launcher("ShootProjectileAtOneTarget", kKinds[i], R"(, "offsetZ": "-0.7")");
        TargetList targets = At({m_enemies[i]});
        launcher->Apply({kHome.x, y, 0}, {0, y, 0}, targets);
    }
    for (int tick = 0; tick < 20; ++tick) {
        Tick();
        // The scene's clock is moved by hand, by the same 1/60 second that a tick of battle lasts.
        // After 20 ticks the shots have been on their way for a third of a second.
        ParticleEffectManager::Update();
        Engine::Time::Advance(1 / 60.0f);
        Engine::Scene::Update();
    }
    Engine::Camera* camera = CameraS::m_mainCamera;
    camera->m_orthographic = true;
    camera->m_size = 5;
    camera->m_background = {0.49f, 0.6f, 0.35f, 1};
    TransformS::SetRotation(CameraS::m_mainCameraRotateTC, {-45, 0, 0});
    camera->Owner()->SetLocalPosition({-5, 0.9f, -100});
    EXPECT_TRUE(PictureTest::LooksLike("projectiles"));
}

}  // namespace
}  // namespace Brindlemark
