#include "Battlefield.h"
#include "battle/units/AnimationManager.h"
#include "support/LogReader.h"

namespace Brindlemark {
namespace {

using UnitsTest = Battlefield;

TEST_F(UnitsTest, AFaultyUnitStopsNobodyElse) {
    const std::vector<Unit*> units = UnitsOf(AddGroup("SpearmanGroup", 1, {-6, 0}, Side::Left));
    AddGroup("SpearmanGroup", 1, {-6, 0}, Side::Right);
    Start();
    Tick();
    const Ref<AnimationManager> animation = std::exchange(units[2]->m_animation, nullptr);
    for (Unit* unit : units)
        unit->m_updated = false;
    LogReader log;
    Tick(3);
    EXPECT_EQ(log.Lines().size(), 1u) << log.Text();
    for (Unit* unit : units)
        EXPECT_EQ(unit->m_updated, unit != units[2]);
    units[2]->m_animation = animation;
}

TEST_F(UnitsTest, WinnersCelebrateOnceTheyHaveLanded) {
    Unit* winner = UnitsOf(AddGroup("SpearmanGroup", 1, {-6, 0}, Side::Left))[0];
    const std::vector<Unit*> enemies = UnitsOf(AddGroup("SpearmanGroup", 1, {-6, 0}, Side::Right));
    Start();
    Tick(2);
    winner->m_locomotionState = UnitLocomotionState::Knocked;
    winner->m_knockVel = 15;
    Tick(5);
    for (Unit* enemy : enemies)
        enemy->EmergencyKill();
    Tick(2);
    EXPECT_EQ(m_battle->GetEndResult(), BattleState::EndResult::Victory);
    EXPECT_TRUE(winner->m_inAir);
    Tick(60);
    EXPECT_EQ(winner->m_animation->m_currentAnimation, "Haka");
}

}  // namespace
}  // namespace Brindlemark
