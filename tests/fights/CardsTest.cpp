/*
 * Checks the numbers on unit cards against what the units do in a fight. For the live groups
 * except one, Watch sets the first unit before a giant that can't act and notes time, amount and
 * distance of its blows, or of the healing that a friendly giant receives. The test then holds
 * these notes against the power, swing time and range that the card shows.
 */
#include "Battlefield.h"
#include "battle/units/UnitData.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroupData.h"
#include "framework/TransformS.h"

namespace Brindlemark {
namespace {

/// What a card says about a unit is what it does to somebody who stands still.
class Cards : public Battlefield {
  protected:
    struct Hit {
        float time, amount, distance;
    };
    /// Of the first unit of a group, or how it heals.
    std::vector<Hit> Watch(const UnitGroupData& group, const UnitData& unit) {
        NewBattle();
        BrindlemarkUnitSystem::StartFrom({});
        const Ref<Unit> one = UnitsOf(AddGroup(group.name, kLevel, {-11, 0}, Side::Left)).front();
        Unit* foe = UnitsOf(AddGroup("GiantGroup", 1, {-6, 0}, Side::Right)).front();
        // Who has buffer set is watched through a friend it can treat, so a second giant joins its
        // side; for the others, foe and target are the same giant.
        Unit* target = unit.buffer ? UnitsOf(AddGroup("GiantGroup", 1, {-4, 0}, Side::Left)).front() : foe;
        Start();
        for (Unit* giant : {foe, target}) {
            giant->m_preventMovement = giant->m_preventAbilities = 1;
            giant->m_uli.maxHealth = giant->m_uli.originalMaxHealth = giant->m_uli.maxSanity = 1e6f;
            // Half full, so that the giant has room both to lose health and to be healed.
            giant->m_uli.health = 5e5f;
        }
        std::vector<Hit> hits;
        int tick = 0;
        const auto note = [&](float amount) {
            hits.push_back({static_cast<float>(tick) / 60, amount,
                            glm::distance(Vector2(one->m_TC->transform->Position()),
                                          Vector2(target->m_TC->transform->Position()))});
        };
        one->m_callbacks.AddDamageDealthCallback(
            {one, [&](Unit* /*by*/, float amount, DamageType /*type*/) { note(amount); }});
        if (unit.buffer) target->m_callbacks.AddHealCallback({target, note});
        // The heal callback doesn't tell who healed, so nobody else of the group may be left to
        // add to the notes.
        for (const Ref<UnitBase>& other : one->m_parent->m_children)
            if (other.Get() != one.Get()) static_cast<Unit*>(other.Get())->EmergencyKill();
        while (++tick < 40 * 60 && !one->m_dead)
            Tick();
        return hits;
    }
    static constexpr int kLevel = 1;
};

TEST_F(Cards, TellWhatUnitsDo) {
    constexpr float kNear = 4, kBodies = 1.5f;
    for (const UnitGroupData* group : UnitDatabase::GetUnitGroups()) {
        if (!group->isLive || group->name == "WardenGroup") continue;  // theirs is about barriers
        SCOPED_TRACE(group->name);
        const UnitData& unit = *UnitDatabase::GetUnit(group->unitName);
        // A stat that the card doesn't list counts as 0, and the checks that need it are left out
        // below.
        const auto shown = [&](std::string_view stat) {
            return unit.iconStatPairs.Contains(std::string(stat))
                       ? unit.GetStatAmount(stat, *group, kLevel).amount
                       : 0;
        };
        const float power = shown("attack") + shown("aoe") + shown("buff"), swing = shown("swingTime"),
                    range = shown("abilityRange");
        const std::vector<Hit> hits = Watch(*group, unit);
        ASSERT_FALSE(hits.empty());
        std::vector<Hit> blows;
        float all = 0;
        for (const Hit& hit : hits) {
            all += hit.amount;
            if (hit.amount > 0.98f * power && hit.amount < 1.2f * power) blows.push_back(hit);
        }
        // Blows enclose one swing fewer than their number, so one is added: five blows at 1, 3, 5,
        // 7 and 9 seconds with a swing of 2 take 9 - 1 + 2 = 10 seconds, and 10 / 5 / 2 is 1.
        const float time = hits.back().time - hits.front().time + swing;
        if (blows.empty()) {  // it hits several times with each swing
            EXPECT_NEAR(all / time * swing / power, 1, 0.2f) << power;
            blows = hits;
        } else if (swing > 0) {
            EXPECT_NEAR(time / static_cast<float>(blows.size()) / swing, 1, 0.45f) << swing;
        }
        if (range > 0 && !unit.buffer) {
            EXPECT_NEAR(blows.front().distance, range, kBodies);
        }
        if (blows.front().distance > kNear) {
            EXPECT_GT(range + shown("effectRange"), 0) << "who shoots";
        }
    }
}

}  // namespace
}  // namespace Brindlemark
