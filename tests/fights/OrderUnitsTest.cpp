#include <algorithm>

#include "Battlefield.h"

namespace Brindlemark {
namespace {

/// Pikemen, battle monks and valkyries.
class OrderUnitsTest : public Battlefield {
  protected:
    /// The group's first unit, who fights alone.
    Unit* AddOne(const std::string& name) {
        const std::vector<Unit*> units = UnitsOf(AddGroup(name, 1, {-6, 0}, Side::Left));
        m_others.assign(units.begin() + 1, units.end());
        return units[0];
    }
    void StartAlone() {
        Start();
        for (Unit* other : m_others)
            other->EmergencyKill();
    }
    void TearDown() override {
        m_others.clear();
        Battlefield::TearDown();
    }

  private:
    std::vector<Unit*> m_others;
};

float Health(const Unit* unit) {
    return unit->m_dead ? 0 : unit->m_uli.health;
}

TEST_F(OrderUnitsTest, OneThrustPiercesThree) {
    Unit* pikeman = AddOne("PikemanGroup");
    std::vector<Unit*> column;
    for (const float x : {-4.0f, -5.5f, -7.0f})
        std::ranges::copy(UnitsOf(AddGroup("ShieldbearerGroup", 1, {x, 0}, Side::Right)),
                          std::back_inserter(column));
    StartAlone();
    pikeman->m_uli.maxHealth = pikeman->m_uli.health = 1e6f;
    std::ptrdiff_t most = 0;
    for (int tick = 0; tick < 20 * 60; ++tick) {
        std::vector<float> before;
        std::ranges::transform(column, std::back_inserter(before), Health);
        Tick();
        std::ptrdiff_t hurt = 0;
        for (size_t i = 0; i < column.size(); ++i)
            hurt += Health(column[i]) < before[i];
        most = std::max(most, hurt);
    }
    EXPECT_EQ(most, 3);
}

}  // namespace
}  // namespace Brindlemark
