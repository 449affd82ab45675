#include <set>

#include "Battlefield.h"

namespace Brindlemark {
namespace {

using EndResult = BattleFight::EndResult;

/// What craftsmen made, and how it fights.
class ConstructsTest : public Battlefield {};

TEST_F(ConstructsTest, KegsBurstAmongTheirFoesAndLeaveNobody) {
    const std::vector<Unit*> kegs = UnitsOf(AddGroup("PowderKegGroup", 5, {-6, 0}, Side::Left));
    AddGroup("GolemGroup", 5, {-9, 0}, Side::Right);
    const std::vector<Unit*> crowd = UnitsOf(AddGroup("SpearmanGroup", 5, {-6, 0}, Side::Right));
    Start();
    std::set<const Unit*> burst;
    size_t hurt = 0;
    for (int tick = 0; tick < 60 * 60 && !m_battle->m_ended; ++tick) {
        std::vector<int> health;
        for (const Unit* foe : crowd)
            health.push_back(foe->m_uli.health);
        const size_t before = burst.size();
        Tick();
        for (const Unit* keg : kegs)
            if (keg->m_dead) burst.insert(keg);
        if (burst.size() == before) continue;
        for (size_t i = 0; i < crowd.size(); ++i)
            hurt += crowd[i]->m_uli.health < health[i];
    }
    EXPECT_EQ(burst.size(), kegs.size());
    EXPECT_GE(hurt, 2 * kegs.size()) << "each blast hurts several";
    EXPECT_EQ(m_battle->GetEndResult(), EndResult::Defeat);
}

}  // namespace
}  // namespace Brindlemark
