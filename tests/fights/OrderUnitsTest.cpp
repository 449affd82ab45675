/*
 * Lets a single fighter meet chosen foes and counts what it does to them, by comparing health
 * before and after a tick, by looking at flying projectiles or by listening for blows. AddOne()
 * brings a whole group but returns its first unit, and StartAlone() removes the rest once the
 * battle has begun, so the two belong together in that order. Fighters or foes who must last
 * through the measurement get a million health.
 */
#include <algorithm>
#include <set>

#include "Battlefield.h"
#include "battle/abilities/BuffManager.h"
#include "battle/projectiles/Projectile.h"
#include "battle/units/AnimationManager.h"

namespace Brindlemark {
namespace {

/// Pikemen, battle monks and valkyries.
class OrderUnitsTest : public Battlefield {
  protected:
    /// The group's first unit, who fights alone.
    Unit* AddOne(const std::string& name) {
        const std::vector<Unit*> units = UnitsOf(AddGroup(name, 1, {-6, 0}, Side::Left));
        // Replaces the earlier list, so StartAlone() removes only the companions from the latest
        // call.
        m_others.assign(units.begin() + 1, units.end());
        return units[0];
    }
    void StartAlone() {
        Start();
        for (Unit* other : m_others)
            other->EmergencyKill();
    }
    void TearDown() override {
        // Drops the pointers before the base class clears up the battle they belong to.
        m_others.clear();
        Battlefield::TearDown();
    }

  private:
    std::vector<Unit*> m_others;
};

// The dead count as 0 whatever their field says, so a deadly blow always shows as a loss and a
// corpse can't lose any more.
float Health(const Unit* unit) {
    return unit->m_dead ? 0 : unit->m_uli.health;
}

float Distance(const Unit* a, const Unit* b) {
    return glm::distance(Vector2(a->m_TC->transform->Position()), Vector2(b->m_TC->transform->Position()));
}

TEST_F(OrderUnitsTest, OneThrustPiercesThree) {
    Unit* pikeman = AddOne("PikemanGroup");
    std::vector<Unit*> column;
    // Three ranks, one behind the other and 1.5 apart, so a thrust has to reach over 3 to touch
    // the last.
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
    // Exactly three in the best tick: fewer would mean that it doesn't pierce, more that it
    // spreads too far.
    EXPECT_EQ(most, 3);
}

/// So many in a second, and nobody is struck from afar.
TEST_F(OrderUnitsTest, BlowsRainOnOneFoeAfterAnother) {
    Unit* monk = AddOne("BattleMonkGroup");
    const std::vector<Unit*> foes = UnitsOf(AddGroup("SpearmanGroup", 1, {-6, 0}, Side::Right));
    StartAlone();
    monk->m_uli.maxHealth = monk->m_uli.health = 1e6f;
    int blows = 0;
    size_t felled = 0;
    for (int tick = 0; tick < 60 * 60 && felled < foes.size(); ++tick) {
        std::vector<float> before;
        std::ranges::transform(foes, std::back_inserter(before), Health);
        Tick();
        // Counted afresh in each tick, as the dead are met again every time.
        felled = 0;
        for (size_t i = 0; i < foes.size(); ++i) {
            felled += foes[i]->m_dead;
            if (Health(foes[i]) == before[i]) continue;
            // Only changes of health during the flurry count as its blows, but the distance below
            // is checked for all of them.
            blows += monk->m_buffManager->HasBuff("Barrage");
            EXPECT_LT(Distance(monk, foes[i]), 1.8f);
        }
    }
    EXPECT_EQ(felled, foes.size());
    EXPECT_GT(blows, 10);
}

TEST_F(OrderUnitsTest, LightFliesAtThreeOthersButNotAtStone) {
    for (const char* name : {"SpearmanGroup", "GolemGroup"}) {
        SCOPED_TRACE(name);
        NewBattle();
        // The list of projectiles is shared by all battles, so leftovers would be taken for this
        // valkyrie's light.
        ProjectileManager::Live().clear();
        const Unit* valkyrie = AddOne("ValkyrieGroup");
        for (const float y : {-1.5f, 0.0f, 1.5f})
            AddGroup(name, 1, {-6, y}, Side::Right);
        StartAlone();
        std::set<const Unit*> struck;
        // Ends with the first tick that has light in the air, so the set holds the targets of one
        // throw. Against golems it must run the full ten seconds and find none.
        for (int tick = 0; tick < 10 * 60 && struck.empty(); ++tick) {
            Tick();
            for (const Projectile* light : ProjectileManager::Live())
                struck.insert(light->m_directTarget.Get());
        }
        EXPECT_EQ(struck.size(), name == std::string("GolemGroup") ? 0u : 3u);
        // Her own target is left to her weapon, and the light goes to others.
        EXPECT_FALSE(struck.contains(valkyrie->m_target.Get()));
        ProjectileManager::Live().clear();
    }
}

TEST_F(OrderUnitsTest, NoLightIsThrownWhenOnlyOneIsNear) {
    const Unit* valkyrie = AddOne("ValkyrieGroup");
    Unit* giant = UnitsOf(AddGroup("GiantGroup", 1, {-6, 0}, Side::Right))[0];
    StartAlone();
    giant->m_preventAbilities = 1;
    WatchBlows();
    int throwing = 0;
    for (int tick = 0; tick < 10 * 60; ++tick) {
        Tick();
        throwing += valkyrie->m_animation->m_currentAnimation == "Throw";
    }
    // Proves that there was a fight, so that the zero below doesn't come from never having met.
    EXPECT_FALSE(m_blows.empty());
    EXPECT_EQ(throwing, 0);
}

/// They begin sooner, but each flurry and each volley has as many blows as ever.
TEST_F(OrderUnitsTest, FasterMonksAndEnginesStrikeAsMuchMoreOften) {
    for (const char* name : {"BattleMonkGroup", "VolleyEngineGroup"}) {
        // Indexed by isFast: 0 holds the usual speed and 1 the faster one.
        size_t blows[2];
        for (const bool isFast : {false, true}) {
            NewBattle();
            Unit* fighter = AddOne(name);
            const std::vector<Unit*> foes = UnitsOf(AddGroup("GiantGroup", 1, {-3, 0}, Side::Right));
            StartAlone();
            foes[0]->m_uli.maxHealth = foes[0]->m_uli.health = 1e6f;
            foes[0]->m_preventAbilities = foes[0]->m_preventMovement = 1;
            if (isFast) fighter->AddOrReplaceAbilitySpeedMultiplier(1, 1);
            // Six seconds to walk up and begin, so that the way there doesn't blur the comparison.
            Tick(6 * 60);
            WatchBlows();
            Tick(36 * 60);
            blows[isFast] = m_blows.size();
        }
        // The bounds lie around twice as many: after 40 blows at the usual speed, the faster
        // fighter needs more than 60 and fewer than 100.
        EXPECT_GT(blows[1], blows[0] * 3 / 2) << name;
        EXPECT_LT(blows[1], blows[0] * 5 / 2) << name;
    }
}

}  // namespace
}  // namespace Brindlemark
