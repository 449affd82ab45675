#include "Battlefield.h"
#include "base/VisualRandom.h"
#include "battle/abilities/Ability.h"
#include "battle/abilities/TargetingModule.h"
#include "battle/units/AnimationManager.h"
#include "battle/units/HealthBar.h"
#include "battle/units/UnitObjectPool.h"
#include "common/BattleEffects.h"
#include "engine/Camera.h"
#include "engine/Particles.h"
#include "engine/Renderer.h"
#include "engine/Skeleton.h"
#include "framework/TransformS.h"
#include "support/LogReader.h"
#include "support/Picture.h"

namespace Brindlemark {
namespace {

using namespace ChipmunkProWrapper;

/// They wait for each other.
class UnitsTest : public Skirmish {
  protected:
    void SetUp() override {
        Skirmish::SetUp();
        Tick();
        for (const auto& units : {m_own, m_enemies})
            for (Unit* unit : units) {
                unit->m_preventMovement = unit->m_preventAbilities = 1;
                unit->m_uli.health = unit->m_uli.maxHealth = unit->m_uli.originalMaxHealth = 1000;
            }
    }
};

TEST_F(UnitsTest, AFaultyUnitStopsNobodyElse) {
    const Ref<AnimationManager> animation = std::exchange(m_own[2]->m_animation, nullptr);
    for (Unit* unit : m_own)
        unit->m_updated = false;
    LogReader log;
    Tick(3);
    EXPECT_EQ(log.Lines().size(), 1u) << log.Text();
    for (Unit* unit : m_own)
        EXPECT_EQ(unit->m_updated, unit != m_own[2]);
    m_own[2]->m_animation = animation;
}

TEST_F(UnitsTest, ShowWhichAbilitiesWorkOnThem) {
    m_own[0]->AddIndicator(IndicatorTypes::defenseBuff, 1);
    m_own[0]->AddIndicator(IndicatorTypes::targetMarkerRanged, 2);
    Tick();
    const auto shown = [&] {
        std::vector<std::string> names;
        for (const auto* icon : m_own[0]->m_TC->transform->FindAll<Engine::SpriteRenderer>())
            if (icon->Owner()->Name() == "BuffIndicator") names.push_back(icon->m_sprite->Name());
        return names;
    };
    EXPECT_EQ(shown(),
              (std::vector<std::string>{"buff_icon_defence", "artifact_attunement_effect_downgrade"}));
    m_own[0]->RemoveIndicator(IndicatorTypes::defenseBuff, 1);
    EXPECT_EQ(shown(), (std::vector<std::string>{"artifact_attunement_effect_downgrade"}));
}

TEST_F(UnitsTest, OfTheEliteKeepTheirHealthBarsAfterSlowMotionToo) {
    m_own[1]->m_healthBar->m_eliteBar = true;
    const auto isShown = [](const Unit* unit) {
        return unit->m_TC->transform->FindInHierarchy<Engine::MeshRenderer>()->IsEnabled();
    };
    for (Unit* unit : m_own)
        unit->ShowHealthBarDuringSlowDown();
    Tick(90);
    EXPECT_TRUE(isShown(m_own[0]) && isShown(m_own[1]));
    for (Unit* unit : m_own)
        unit->MakeHealthDisappearAfterSlowdown();
    Tick(45);
    EXPECT_FALSE(isShown(m_own[0]) || isShown(m_own[1])) << "nobody was hurt";
    for (Unit* unit : m_own)
        unit->Damage(100, nullptr, DamageType::Melee);
    Tick(90);
    EXPECT_FALSE(isShown(m_own[0]));
    EXPECT_TRUE(isShown(m_own[1]));
}

TEST_F(UnitsTest, WinnersCelebrateOnceTheyHaveLanded) {
    Unit* winner = m_own[0];
    winner->m_preventMovement = 0;
    winner->m_locomotionState = UnitLocomotionState::Knocked;
    winner->m_knockVel = 15;
    winner->AddIndicator(IndicatorTypes::defenseBuff, 1);
    const auto* icon = winner->m_TC->transform->FindChild("BuffIndicator");
    const float onGround = icon->LocalPosition().z;
    Tick(5);
    EXPECT_LT(icon->LocalPosition().z, onGround - 0.5f) << "it stays above the head";
    Unit* frozen = m_own[1];
    ASSERT_TRUE(frozen->AddBuff("FrozenSolid", m_enemies[0]));
    EXPECT_GT(frozen->m_stopAnimations, 0);
    for (Unit* enemy : m_enemies)
        enemy->EmergencyKill();
    Tick(2);
    EXPECT_TRUE(winner->m_inAir);
    EXPECT_EQ(frozen->m_stopAnimations, 0) << "it doesn't stand there like a statue";
    EXPECT_FALSE(frozen->AddBuff("FrozenSolid", m_enemies[0])) << "from a late frostball";
    Tick(60);
    EXPECT_EQ(winner->m_animation->m_currentAnimation, "Haka");
}

/// Only what is seen: battles know where their bodies are.
TEST_F(Battlefield, RanksStandStaggeredUntilTheyRun) {
    std::vector<Unit*> all;
    for (const Side side : {Side::Left, Side::Right}) {
        const std::vector<Unit*> units = UnitsOf(AddGroup("SpearmanGroup", 1, {-9, 0}, side));
        const float back = side == Side::Left ? -1.0f : 1.0f;
        for (size_t i = 0; i < units.size(); ++i) {
            const float bodyX = units[i]->m_TC->transform->Position().x;
            const float aside = units[i]->m_looks.m_prefab->p_object->Position().x - bodyX;
            EXPECT_NEAR(aside * back, i % 2 == 1 ? 0.33f : 0, 0.02f) << i;
            EXPECT_NEAR(units[i]->m_looks.m_shadow->Owner()->Position().x - bodyX, aside, 0.001f);
        }
        all.insert(all.end(), units.begin(), units.end());
    }
    Start();
    Tick(40);
    for (const Unit* unit : all)
        EXPECT_EQ(unit->m_looks.m_prefab->p_object->LocalPosition().x, 0);
}

TEST_F(UnitsTest, LeaveRemainsThatGetDarker) {
    Unit* fallen = m_own[0];
    fallen->EmergencyKill();
    while (!fallen->m_corpseIsActive)
        Tick();
    const auto light = [&] { return fallen->m_animation->m_deathSprite->m_color.g; };
    const float before = light();
    Tick(60);
    EXPECT_EQ(light(), before);
    for (Unit* enemy : m_enemies)
        enemy->EmergencyKill();
    Tick(65);
    EXPECT_NEAR(light(), before * 2 / 3, 0.01f);
    Tick(115);
    fallen = m_enemies[0];
    EXPECT_NEAR(light(), 0.8117647f * 2 / 3, 0.01f) << "during the cheers, too";
}

TEST_F(UnitsTest, KeepNothingOfAFlashThatEndsWithAnotherEffect) {
    Unit* hit = m_own[0];
    hit->m_colors.FlashUnit();
    for (int tick = 0; tick < 30; ++tick) {
        hit->m_matChanged = true;
        Tick();
    }
    EXPECT_EQ(hit->m_animation->m_rig->m_color.r, 0);
}

/// They neither hold the last pose of a blow, nor run on the spot, nor glide to the next enemy.
TEST_F(Battlefield, FightersMoveTheirLimbsAsTheyGoAndStand) {
    for (const float y : {-3.0f, 0.0f, 3.0f}) {
        for (const float x : {-3.0f, -5.0f})
            AddGroup("SwordsmanGroup", 9, {x, y}, Side::Left);
        AddGroup("CrossbowmanGroup", 9, {-9, y}, Side::Left);
    }
    AddGroup("PalecrownGroup", 9, {-5, 0}, Side::Right);
    AddGroup("ArcherGroup", 1, {-9, 0}, Side::Right);
    Start();
    const auto& units = BrindlemarkUnitSystem::Get().m_singleUnits;
    std::map<const Unit*, std::pair<Vector2, std::array<int, 3>>> seen;
    std::array<int, 3> longest{};
    for (int tick = 0; tick < 20 * 60 && !m_battle->m_ended; ++tick) {
        Tick();
        for (const Unit* unit : units) {
            auto& [place, ticks] = seen[unit];
            const auto now = Vector2(unit->m_TC->transform->Position());
            const float speed = glm::distance(now, std::exchange(place, now)) * 60;
            const bool walks = !unit->m_dead && unit->m_locomotionState == UnitLocomotionState::Normal;
            const std::string& shown = unit->m_animation->m_currentAnimation;
            const bool odd[] = {unit->m_animation->HoldsLastPose(), speed < 0.2f && shown == "Run",
                                speed > 0.9f && speed < 2 && unit->CanMove() && shown == "Attack"};
            for (size_t kind = 0; kind < 3; ++kind) {
                ticks[kind] = walks && odd[kind] ? ticks[kind] + 1 : 0;
                longest[kind] = std::max(longest[kind], ticks[kind]);
            }
        }
    }
    EXPECT_LT(longest[0], 60);
    EXPECT_LT(longest[1], 60);
    EXPECT_LT(longest[2], 35);
}

TEST_F(Battlefield, PriestsGoToTheWoundedAndPrayForNobodyElse) {
    const Ref<Unit> priest = UnitsOf(AddGroup("PriestGroup", 1, {-12, 0}, Side::Left)).front();
    AddGroup("BallistaGroup", 1, {-11, 0}, Side::Left);
    const Ref<Unit> wounded = UnitsOf(AddGroup("GolemGroup", 1, {-6, 0}, Side::Left)).front();
    AddGroup("SwordsmanGroup", 1, {-18, 0}, Side::Right);
    Start();
    const Ref<Ability> prayer = priest->m_abilities.front();
    Tick(60);
    EXPECT_FALSE(prayer->m_used);
    wounded->m_preventMovement = 1;
    wounded->m_uli.health = 1;
    Tick(300);
    EXPECT_TRUE(prayer->m_used);
    EXPECT_GT(wounded->m_uli.health, 1);
}

TEST_F(Battlefield, PriestsLeaveThoseAloneWhomTheirSideHasWonOver) {
    const Ref<Unit> priest = UnitsOf(AddGroup("PriestGroup", 1, {-12, 0}, Side::Left)).front();
    const Ref<Unit> turned = UnitsOf(AddGroup("SwordsmanGroup", 1, {11, 0}, Side::Right)).front();
    AddGroup("BallistaGroup", 1, {-18, 5}, Side::Left);
    Start();
    Tick();
    for (Unit* unit : UnitsOf(turned->m_parent))
        unit->m_preventMovement = unit->m_preventAbilities = 1;
    turned->m_uli.health = 1;
    turned->AddBuff("MindControlled", priest);
    Tick(180);
    EXPECT_FALSE(turned->m_enemy);
    EXPECT_EQ(turned->m_uli.health, 1);
}

TEST_F(Battlefield, HealingLightShinesOnTheWoundedAlone) {
    AddBattleEffects();
    const Ref<Unit> priest = UnitsOf(AddGroup("PriestGroup", 1, {-12, 0}, Side::Left)).front();
    const std::vector<Unit*> friends = UnitsOf(AddGroup("SwordsmanGroup", 1, {-11, 0}, Side::Left));
    AddGroup("BallistaGroup", 1, {-18, 0}, Side::Right);
    Start();
    for (Unit* unit : friends)
        unit->m_preventMovement = 1;
    Unit* const wounded = friends.front();
    wounded->m_uli.health = 1;
    const Ref<Ability> prayer = priest->m_abilities.front();
    for (int tick = 0; tick < 300 && !prayer->m_used; ++tick)
        Tick();
    int sparks = 0;
    for (const Engine::Renderer* renderer : Engine::Renderer::Working()) {
        const auto* light = dynamic_cast<const Engine::ParticleSystem*>(renderer);
        if (!light) continue;
        for (const Engine::Particle& spark : light->Particles()) {
            ++sparks;
            EXPECT_LT(glm::distance(spark.position, wounded->m_TC->transform->Position()), 1);
        }
    }
    EXPECT_GT(sparks, 0);
}

TEST_F(UnitsTest, TheClosestEnemyIsFoundHoweverFar) {
    Random random(1);
    const Unit* searching = m_own[0];
    for (int round = 0; round < 50; ++round) {
        const float reach = 1 + static_cast<float>(round) / 4;
        for (Unit* enemy : m_enemies)
            ucpBodySetPos(enemy->m_cmb->body, random.InsideUnitCircle() * reach);
        Tick();
        const Vector2 place = random.InsideUnitCircle() * 12.0f;
        const auto distance = [&](const Unit* unit) {
            return glm::distance(Vector2(unit->m_TC->transform->Position()), place);
        };
        const Unit* expected = *std::ranges::min_element(m_enemies, {}, distance);
        const FoundUnit found = TargetClosestFromCircleQuery::QueryForClosestUnit(
            40, searching->m_targetingFilter, place, searching, [](Unit*) { return true; });
        EXPECT_EQ(found.unit, expected) << found.unit << " " << distance(expected);
    }
}

TEST_F(UnitsTest, HitsLoseWhatKeepsThemOff) {
    const struct {
        const char* what;
        void (*prepare)(Unit& target, Unit& attacker);
        float lost;
        DamageType type = DamageType::Melee;
    } cases[] = {
        {"nothing", [](Unit&, Unit&) {}, 100},
        {"a resistance", [](Unit& u, Unit&) { u.m_reduceAllTypeDamageMultipliers.AddItem(0.5f, 1); }, 50},
        {"one against arrows", [](Unit& u, Unit&) { u.m_reduceRangedDamageMultipliers.AddItem(0.5f, 1); },
         100},
        {"a pierced resistance",
         [](Unit& u, Unit& a) {
             u.m_reduceAllTypeDamageMultipliers.AddItem(0.5f, 1);
             a.m_piercingChance = 2;
         },
         100},
        {"a dodge", [](Unit& u, Unit&) { u.m_meleeAndRangedAndUndefinedDamageAvoidanceChance = 2; }, 0},
        {"a dodge that burns don't know",
         [](Unit& u, Unit&) { u.m_meleeAndRangedAndUndefinedDamageAvoidanceChance = 2; }, 100,
         DamageType::Condition},
        {"a cap", [](Unit& u, Unit&) { u.m_maxDamageFromSingleHitRelativeToMaxHP = 0.03f; }, 30},
        {"a cap that doesn't hold", [](Unit& u, Unit&) { u.m_maxDamageFromSingleHitRelativeToMaxHP = 0.03f; },
         100, DamageType::Piercing},
    };
    for (size_t i = 0; i < std::size(cases); ++i) {
        Unit *target = m_enemies[i % m_enemies.size()], *attacker = m_own[i % m_own.size()];
        target->m_uli.health = 1000;
        cases[i].prepare(*target, *attacker);
        EXPECT_FALSE(target->Damage(100.7f, attacker, cases[i].type));
        EXPECT_EQ(1000 - target->m_uli.health, cases[i].lost) << cases[i].what;
    }
}

TEST_F(UnitsTest, OneHitIsShared) {
    Unit* target = m_enemies[0];
    target->m_shareDamage = true;
    target->m_damageSharedTargets = {m_enemies[1], m_enemies[2]};
    target->m_sharedDamageMultiplier = 0.25f;
    target->m_remainingMainDamageMultiplier = 0.5f;
    for (const float lost : {50, 150}) {
        target->Damage(100, m_own[0], DamageType::Melee);
        EXPECT_EQ(target->m_uli.health, 1000 - lost);
        EXPECT_EQ(m_enemies[1]->m_uli.health, 975);
        EXPECT_EQ(m_enemies[2]->m_uli.health, 975);
    }
}

TEST_F(UnitsTest, TheFallenComeBackWithFreshAbilities) {
    Unit* unit = m_enemies[0];
    unit->m_uli.maxHealth = 45;
    const int before = m_battle->m_enemyUnitCount;
    EXPECT_TRUE(unit->Damage(5000, m_own[0], DamageType::Melee));
    EXPECT_EQ(m_battle->m_enemyUnitCount, before - 1);
    while (!unit->m_corpseIsActive)
        Tick();
    Tick(5);
    const auto height = [unit] { return unit->m_graphicsTransformC->transform->LocalPosition().z; };
    EXPECT_TRUE(unit->m_dead);
    EXPECT_LT(height(), -0.5f) << "its skull flies";
    unit->Resurrect(nullptr, 0.3f);
    EXPECT_EQ(height(), 0);
    const auto* bar = unit->m_TC->transform->FindInHierarchy<Engine::MeshRenderer>();
    EXPECT_EQ(bar->Owner()->LocalPosition(), unit->m_healthBar->m_offset) << "it came down, too";
    EXPECT_EQ(unit->m_uli.health, 14);
    EXPECT_EQ(m_battle->m_enemyUnitCount, before);
    Tick();
    EXPECT_FALSE(unit->m_dead || unit->m_corpseIsActive);
    EXPECT_GE(unit->m_abilities[0]->m_currentCooldown, unit->m_abilities[0]->m_cooldown);

    unit->Damage(5000, m_own[0], DamageType::Melee);
    unit->m_petrified = true;
    unit->Resurrect(nullptr, 1);
    EXPECT_TRUE(unit->m_dead);
}

TEST_F(UnitsTest, TurncoatsFightForTheOtherSide) {
    Unit* unit = m_enemies[0];
    const int own = m_battle->m_ownUnitCount, enemies = m_battle->m_enemyUnitCount;
    const uint32_t targets = unit->m_targetingFilter.mask;
    unit->SwitchTeam();
    EXPECT_EQ(m_battle->m_ownUnitCount, own + 1);
    EXPECT_EQ(m_battle->m_enemyUnitCount, enemies - 1);
    EXPECT_EQ(unit->m_targetingFilter.mask, m_own[0]->m_targetingFilter.mask);
    EXPECT_EQ(unit->m_cmb->shapes[0].categories, m_own[0]->m_cmb->shapes[0].categories);
    unit->SwitchTeam();
    EXPECT_EQ(m_battle->m_ownUnitCount, own);
    EXPECT_EQ(unit->m_targetingFilter.mask, targets);
}

TEST_F(UnitsTest, FasterUnitsGoOnWithTheSameShareOfTheirCooldowns) {
    Ability* thrust = m_own[0]->m_abilities[0];
    thrust->m_baseCooldown = thrust->m_cooldown = 4;
    thrust->m_currentCooldown = 2;
    m_own[0]->AddOrReplaceAbilitySpeedMultiplier(1, 7);
    thrust->JustUpdateCooldown();
    EXPECT_FLOAT_EQ(thrust->m_cooldown, 2);
    EXPECT_FLOAT_EQ(thrust->m_currentCooldown, 1 + Main::m_gameDeltaTime);
}

class UnitPicturesTest : public Battlefield {
  protected:
    UnitPicturesTest() {
        m_screenWidth = 1000;
        m_screenHeight = 250;
    }
};

TEST_F(UnitPicturesTest, ShowTheHurtAndTheFallen) {
    BrindlemarkUnitSystem::StartFrom({});
    VisualRandom().Seed(1);
    std::vector<Unit*> units;
    for (const char* group : {"ShieldbearerGroup", "WolfGroup", "ArcherGroup", "GiantGroup"})
        for (const Side side : {Side::Left, Side::Right})
            for (int i = 0; i < (side == Side::Left ? 2 : 1); ++i)
                units.push_back(UnitsOf(AddGroup(group, 1, {-8, 0}, side))[0]);
    Start();
    Tick();
    const auto& all = BrindlemarkUnitSystem::Get().m_singleUnits;
    for (Unit* unit : all) {
        unit->m_preventMovement = unit->m_preventAbilities = 1;
        ucpBodySetPos(unit->m_cmb->body, {0, 12});
    }
    for (size_t i = 0; i < units.size(); ++i) {
        Unit* unit = units[i];
        ucpBodySetPos(unit->m_cmb->body, {-7 + 1.3f * static_cast<float>(i), 0});
        // Of each three, one is whole, one hurt and one dead.
        if (i % 3 == 1) unit->Damage(std::floor(unit->m_uli.health * 0.8f), units[0], DamageType::Melee);
        if (i % 3 == 2) unit->Damage(100000, units[0], DamageType::Melee);
    }
    Tick(120);
    for (size_t i = 0; i < units.size(); ++i) {  // they have pushed each other
        ucpBodySetPos(units[i]->m_cmb->body, {-7 + 1.3f * static_cast<float>(i), 0});
        ucpBodySetVel(units[i]->m_cmb->body, Vector2(0));
        units[i]->m_skullTC->transform->SetLocalEuler({-45, 0, 20});
    }
    Tick();
    Engine::Camera* camera = CameraS::m_mainCamera;
    camera->m_orthographic = true;
    camera->m_size = 2;
    camera->m_background = {0.49f, 0.6f, 0.35f, 1};
    TransformS::SetRotation(CameraS::m_mainCameraRotateTC, {-45, 0, 0});
    camera->Owner()->SetLocalPosition({0, 0.8f, -100});
    EXPECT_TRUE(PictureTest::LooksLike("wounded"));
}

}  // namespace
}  // namespace Brindlemark
