/*
 * Moves units about a fight by means of effects and checks where they end up and how their bodies
 * move afterwards. Each test places units by hand, makes an effect from its name and a few JSON
 * members, applies it and then reads the place, the side of the field or the physics body. Delayed
 * effects need ticks between use and check, so the number of ticks is part of what is tested.
 * Within a test the units keep the state that earlier steps left them, which makes the order of
 * the steps matter.
 */
#include "EffectsTest.h"
#include "battle/abilities/Ability.h"
#include "battle/abilities/BuffManager.h"
#include "battle/units/MovementModule.h"

namespace Brindlemark {
namespace {

using namespace ChipmunkProWrapper;

class TeleportEffectsTest : public EffectsTest {};

TEST_F(TeleportEffectsTest, PutTheirUnitWhereItAims) {
    Unit* const unit = m_own[0];
    const Ref<Ability> thrust = unit->m_abilities[0];
    thrust->m_abilityRange = 3;
    // The centre of a body has to stay half its width away from the edges, so a far-off aim such
    // as {99, -99} ends at {right, -top}.
    const float width = unit->m_data->colliderSizeWidth, right = BattleFight::m_areaWidth / 2 - width / 2,
                top = BattleFight::m_areaHeight / 2 - width / 2;
    Put(m_enemies[0], {4, 0});
    Put(m_enemies[1], {2, 1});
    // With a range of 3 the aim {0, 8} is shortened to {0, 3}. The farthest target is the enemy at
    // {4, 0}, as {2, 1} is only about 2.24 from the middle, and the unit lands one and a half
    // widths beyond it, whatever the aim was.
    const struct {
        const char* values;
        Vector2 to, place;
    } cases[] = {
        {"", {5, 1}, {5, 1}},
        {"", {5, 99}, {5, top}},
        {"", {99, -99}, {right, -top}},
        {R"("useAbilityRange": "true")", {0, 8}, {0, 3}},
        {R"("useTargetEffectRange": "true")", {0, 5}, {0, 1.8f}},
        {R"("moveBehindFarthest": "true")", {0, 5}, {4 + 1.5f * width, 0}},
    };
    for (const auto& [values, to, place] : cases) {
        TargetList targets = Targets({m_enemies[1], m_enemies[0]});
        Make("MoveToTargetPos", values, unit, unit, nullptr, thrust)
            ->Apply(Vector3(0), Vector3(to, 0), targets);
        EXPECT_LT(glm::distance(Place(unit), place), 0.02f) << values << to.x << " " << to.y;
    }
}

TEST_F(TeleportEffectsTest, PutOthersIntoTheirHalfOrTheOther) {
    Unit* const unit = m_enemies[0];
    Put(unit, {-7, 3});
    Use(Make("MirrorPosition", R"("delay": "0.1", "particleEffect": "Appear")", m_own[0], unit));
    EXPECT_EQ(Place(unit), Vector2(7, 3));

    // Enemies belong where x is positive. The strip begins 1 from the outer edge and ends at a
    // fifth of the width: in a field 20 wide, x would have to lie between 6 and 9 on the unit's
    // own side.
    const auto isAtRear = [](const Unit* u) {
        const float inwards = BattleFight::m_areaWidth / 2 - std::abs(Place(u).x);
        return u->m_enemy == (Place(u).x > 0) && inwards >= 1 && inwards <= BattleFight::m_areaWidth / 5;
    };
    // All four start beyond the middle line, on the wrong half, so none is at the rear before it
    // is moved. The second stands 1 higher than the others, still within the area of 2 used below.
    for (Unit* each : {unit, m_enemies[1], m_enemies[2], m_enemies[3]})
        Put(each, {-1, static_cast<float>(m_enemies[1] == each)});
    m_enemies[2]->AddBuffIgnoreTag(BuffTag::TELEPORT_TAG_ID, 1);
    Use(Make("MoveUnitInTheBattleField", R"("targetSingleUnit": "true")", m_own[0]), {unit, m_enemies[1]});
    EXPECT_TRUE(isAtRear(unit));
    EXPECT_FALSE(isAtRear(m_enemies[1]));
    Use(Make("MoveUnitInTheBattleField", R"("procChance": "-1")", m_own[0]), {m_enemies[1]});
    EXPECT_FALSE(isAtRear(m_enemies[1]));
    Put(unit, {-1, 0});
    Tick();
    Use(Make("TeleportInAreaOfEffect", R"("aoeRange": "2", "targetMask": "Enemy")", m_own[0]), {unit});
    EXPECT_FALSE(isAtRear(unit)) << "only those around it";
    EXPECT_TRUE(isAtRear(m_enemies[1]));
    EXPECT_FALSE(isAtRear(m_enemies[2])) << "it can't be moved so";
    EXPECT_TRUE(isAtRear(m_enemies[3]));
}

TEST_F(TeleportEffectsTest, TowersChangeSidesOfTheField) {
    NewBattle();
    DefineFigure("Tower", R"("colliderSizeWidth": 2)");
    Unit* const tower = UnitsOf(AddGroup("TowerGroup", 1, {-4, 0}, Side::Left))[0];
    std::vector<Unit*> others;
    for (const float y : {-4.0f, 0.0f, 4.0f})
        others.push_back(UnitsOf(AddGroup("TowerGroup", 1, {-4, y}, Side::Right))[0]);
    Start();
    // Half a second is 30 ticks, so the tower still stands at its old place after 20 and has moved
    // after 40. The second use falls within the delay and must not count as a second change, which
    // would bring the tower back.
    const Ref<Effect> teleport = Make("TeleportUnitOnOtherSide", R"("delay": "0.5")", tower, tower);
    for (int i = 0; i < 20; ++i) {
        const float side = Place(tower).x;
        Use(teleport);
        Use(teleport);
        Tick(20);
        EXPECT_EQ(Place(tower).x, side);
        Tick(20);
        // The product is negative only if the sign of x has changed, and -2 also rules out a place
        // close to the middle line.
        EXPECT_LE(Place(tower).x * side, -2) << "on the other half";
        for (const Unit* other : others)
            EXPECT_GE(glm::distance(Place(tower), Place(other)), 1.99f);
    }
}

TEST_F(TeleportEffectsTest, ChangeHowBodiesMove) {
    Unit* const unit = m_own[0];
    ExpectChanges(
        unit,
        {
            {"ChangeUnitMass", R"("targetMass": "77")",
             [](const Unit& u) { return ucpBodyGetMass(u.m_cmb->body); }, 67},
            {"MakeUnitImmovable", "", [](const Unit& u) { return u.m_cmb->m_isKinematic ? 1.0f : 0.0f; }, 1},
            {"GroundMovement", "", [](const Unit& u) { return u.m_immunities.m_forceImmunityRate; }, 0.4f},
        });
    const Ref<Effect> run = Make("AddRandomMovement", "", unit, unit);
    Use(run, {unit});
    EXPECT_EQ(unit->m_movement->TypeName(), MovementRandom::kTypeName);
    Undo(run, {unit});
    EXPECT_EQ(unit->m_movement->TypeName(), MovementMarch::kTypeName);
    unit->ReplaceMovementModule(New<MovementTowardsTarget>(unit, m_enemies[0]));
    // The module gives way to the march by itself once the unit has arrived. The limit of 600
    // ticks ends the loop if that doesn't happen, and the distance checked below tells arriving
    // from giving up.
    for (int tick = 0; tick < 600 && unit->m_movement->TypeName() != MovementMarch::kTypeName; ++tick) {
        unit->m_movement->Update();
        Step(1);
    }
    EXPECT_LT(glm::distance(ucpBodyGetPos(unit->m_cmb->body), ucpBodyGetPos(m_enemies[0]->m_cmb->body)),
              unit->m_baseAbilityRange);
    ucpBodySetVel(unit->m_cmb->body, {3, 3});
    Use(Make("SetVelocityToZero", "", unit), {unit});
    EXPECT_EQ(ucpBodyGetVel(unit->m_cmb->body), Vector2(0));
    unit->SetMoving(true);
    Use(Make("SetMovingEffect", "", unit), {unit});
    EXPECT_FALSE(unit->m_moving);
}

}  // namespace
}  // namespace Brindlemark
