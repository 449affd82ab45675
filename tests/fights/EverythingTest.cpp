/*
 * Plays random battles, one per seed, and checks the rules of the game after every tick. Begin
 * builds two armies from the seed, then the loop of the test ticks, casts a spell now and then and
 * asks FindFault for the first broken rule, described in words. A battle without a fault must also
 * end in time and have a plausible report. The test draws all its choices from m_chance, so the
 * seed and tick of a failure lead back to it. What each buff should do is worked out once from its
 * data and kept for all battles.
 */
#include <map>

#include "Battlefield.h"
#include "Long.h"
#include "battle/abilities/BuffManager.h"
#include "battle/units/AnimationManager.h"
#include "battle/units/UnitDatabase.h"
#include "data/Abilities.h"
#include "data/Artifacts.h"
#include "data/Commanders.h"
#include "data/Match.h"
#include "data/Metagame.h"
#include "data/Tomes.h"
#include "data/Units.h"

namespace Brindlemark {
namespace {

/// What units are in only for as long as buffs say so.
struct State {
    int movementHeld = 0, abilitiesHeld = 0, animationsHeld = 0;  ///< by so many
    bool isHidden = false, isFaded = false, isTurned = false;

    bool operator==(const State&) const = default;
    // Holds add up while the other states merge: two buffs that stop movement give 2, but two that
    // hide a unit leave it simply hidden.
    void operator+=(const State& other) {
        movementHeld += other.movementHeld;
        abilitiesHeld += other.abilitiesHeld;
        animationsHeld += other.animationsHeld;
        isHidden |= other.isHidden;
        isFaded |= other.isFaded;
        isTurned |= other.isTurned;
    }
    std::string Describe() const {
        return "held (" + std::to_string(movementHeld) + " " + std::to_string(abilitiesHeld) + " " +
               std::to_string(animationsHeld) + ")" + (isHidden ? ", hidden" : "") +
               (isFaded ? ", faded" : "") + (isTurned ? ", turned" : "");
    }
};

/// Battles in which everything can meet: random groups with tomes, in armies that carry artifacts and follow
/// commanders, while the player casts spells.
class EverythingTest : public Battlefield {
  protected:
    /// All that happens follows from the seed.
    void Begin(int seed) {
        // Must come before the first draw. Adding or reordering draws anywhere gives every seed a
        // different battle.
        m_chance.Seed(seed);
        m_rank = m_chance.Range(2, 11);
        BrindlemarkUnitSystem::StartFrom({});
        NewBattle();
        for (const Side side : {Side::Left, Side::Right}) {
            std::set<std::string> artifacts;
            // The set drops duplicates, so the loop goes on until three different artifacts are
            // found; the definitions must hold at least that many.
            while (artifacts.size() < 3)
                artifacts.insert(Pick(m_game->definitions->artifacts).artifactId);
            GiveArtifacts(side, {artifacts.begin(), artifacts.end()});
            std::vector<std::string> talents = Pick(m_game->definitions->commander).Talents();
            // Each talent is dropped with a chance of one in three.
            std::erase_if(talents, [this](const std::string&) { return m_chance.Range(0, 3) == 0; });
            GiveTalents(side, talents);
        }
        AddGroups(Side::Left);
        TakeUp(Side::Left);
        TakeUp(Side::Right);
        AddGroups(Side::Right);  // an opponent's army comes to the field after its artifacts
        Start();
    }

    void CastSpell() {
        const char* const spell = m_chance.Range(0, 2) == 0 ? "FireBall" : "SpawnSkeletons";
        // Declared one after the other, so x is always drawn before y. As arguments of a call
        // their order would be up to the compiler, and a seed might not repeat.
        const float x = m_chance.Range(-12.0f, 12.0f), y = m_chance.Range(-6.0f, 6.0f);
        Cast(spell, {x, y, 0});
    }

    /// The first thing that is wrong at the moment, if any.
    std::string FindFault() {
        // Indexed by m_enemy: 0 for the own army, 1 for the enemy's.
        int living[2] = {};
        const auto& units = BrindlemarkUnitSystem::Get().m_singleUnits;
        for (const Unit* unit : units) {
            if (unit->m_removed) continue;
            if (const std::string fault = FindFault(*unit); !fault.empty())
                return (unit->m_dead ? "a fallen " : "a ") + unit->m_data->name + " " + fault;
            // Counts a unit for the side it fights on now, so one that was won over adds to its
            // new army. The dead and those that do not matter for winning add nothing.
            living[unit->m_enemy] += !unit->m_dead && !unit->m_data->doNotCountTowardsWinCondition;
        }
        if (living[0] != m_battle->m_ownUnitCount || living[1] != m_battle->m_enemyUnitCount)
            return "the living of an army are counted wrong";
        const auto& groups = BrindlemarkUnitSystem::Get().m_unitGroups;
        for (const UnitGroup* group : groups) {
            // A unit that was won over stays in its group's list but no longer counts there. Of
            // ten units with two dead and one won over, m_childAliveCount must be 7.
            const auto isThere = [](const Unit* unit) { return !unit->m_dead && !unit->m_teamSwitched; };
            if (std::ranges::count_if(UnitsOf(group), isThere) != group->m_childAliveCount)
                return "the living of a " + group->m_data->name + " are counted wrong";
        }
        return "";
    }

    /// Who joins during the battle, or is won over, has no line for what they suffer.
    void CheckReport() const {
        float all = 0;
        for (const bool enemy : {false, true}) {
            float dealt = 0, received = 0;
            for (const auto& [group, line] : *BattleFight::StatsOf(enemy))
                dealt += line->damageDealt;
            for (const auto& [group, line] : *BattleFight::StatsOf(!enemy))
                received += line->damageReceived;
            // Compares what one side dealt with what the other received. They need not be equal,
            // since some who suffer have no line, but more can't arrive than was dealt.
            EXPECT_LE(received, dealt);
            all += dealt;
        }
        // Rules out a battle that ended without any fighting.
        EXPECT_GT(all, 0);
        int kills = 0;
        for (const auto& [group, line] : *BattleFight::StatsOf(false))
            kills += line->totalKills;
        // Not every death has to be credited to a group, so kills may fall short of the deaths but
        // not exceed them.
        EXPECT_LE(kills, m_battle->m_amountOfEnemyUnitsThatHaveDied);
    }

  private:
    template <class T>
    const T& Pick(const std::vector<Ref<T>>& list) {
        // The list must not be empty. The upper bound of Range is exclusive, so its size is the
        // right limit.
        return *list[static_cast<size_t>(m_chance.Range(0, static_cast<int>(list.size())))];
    }

    void AddGroups(Side side) {
        const auto rank = static_cast<float>(m_rank);
        // Half the field less a margin: a layer 20 wide and 12 high gives a corner at 9 and 4.5.
        const Vector2 corner(BrindlemarkLevel::LayerWidthByRank(rank) / 2 - 1,
                             BrindlemarkLevel::LayerHeightByRank(rank) / 2 - 1.5f);
        // At rank 2 this makes 3 or 4 groups, at rank 10 between 3 and 12. The count only goes
        // down for live groups, so a draw that is not live is simply repeated.
        for (int left = m_chance.Range(3, 3 + m_rank); left > 0;) {
            const Data::UnitGroupDataObject& group = Pick(m_game->definitions->groups);
            if (!group.isLive) continue;
            --left;
            const int level = m_chance.Range(1, 13);
            // Negative for both armies and at least 1.5 from the middle; the side is passed to
            // AddGroup separately.
            const float x = m_chance.Range(-corner.x, -1.5f), y = m_chance.Range(-corner.y, corner.y);
            AddGroup(group.name, level, {x, y}, side, PickTomes(group));
        }
    }
    std::vector<std::string> PickTomes(const Data::UnitGroupDataObject& group) {
        constexpr int kPlayerRank = 20;
        std::vector<const Data::TomeDataObject*> learnt;
        std::vector<std::string> ids;
        for (int slot = 0; slot < UnitGroupData::MAX_NUMBER_OF_SLOTS; ++slot) {
            std::vector<Ref<Data::TomeDataObject>> fitting;
            // What fits a slot depends on the tomes chosen for the slots before it, so the slots
            // are filled in order.
            std::ranges::copy_if(
                m_game->definitions->tomes, std::back_inserter(fitting),
                [&](const auto& tome) { return tome->CanBeLearnt(group, slot, kPlayerRank, learnt); });
            // A slot that nothing fits is left out, so there can be fewer ids than slots.
            if (fitting.empty()) continue;
            // The pointer outlives the local list, which is fine because the definitions hold the
            // tomes too.
            learnt.push_back(&Pick(fitting));
            ids.push_back(learnt.back()->tomeId);
        }
        return ids;
    }

    std::string FindFault(const Unit& unit) {
        const float health = unit.m_uli.health, most = unit.m_uli.maxHealth;
        // Health lies between 0 and the maximum, and is 0 exactly when the unit is dead: a living
        // unit at 0 is as wrong as a dead one with 5.
        if (health < 0 || health > most || (health == 0) != unit.m_dead)
            return "has " + std::to_string(health) + " of " + std::to_string(most) + " health";
        State said;
        for (const Buff* buff : unit.m_buffManager->m_buffs) {
            if (buff->m_duration <= 0 && !buff->m_unending) return "still has " + buff->m_name;
            said += StateBy(buff->m_name);
        }
        // The values follow the order of State's members, so a new member has to be added in both
        // places.
        State state{unit.m_preventMovement, unit.m_preventAbilities, unit.m_stopAnimations,
                    unit.m_invisible > 0,   unit.m_fillColor.a < 1,  unit.m_teamSwitched};
        const bool isDying = unit.m_dead && !unit.m_corpseIsActive;
        if (isDying) state.isTurned = said.isTurned;  // they come home when it is over
        // The counts must match exactly. If a buff ended without letting go, the unit would be
        // held (1 0 0) while its buffs say held (0 0 0).
        if (state != said) return "is " + state.Describe() + ", but its buffs say " + said.Describe();
        const bool isAway = unit.m_enemy != unit.m_parent->m_enemy;
        return isAway == unit.m_teamSwitched ? "" : "fights for the wrong side";
    }
    /// What the buff does to whoever has it.
    const State& StateBy(const std::string& buffName) {
        // Inserts a blank state if the buff is new and otherwise finds the finished one.
        // References into a map survive later insertions, so the result may be kept.
        const auto [known, isNew] = m_statesByBuffs.try_emplace(buffName);
        State& state = known->second;
        if (!isNew) return state;
        for (const std::string& id : UnitDatabase::GetBuff(buffName)->onApplyEffects) {
            const Data::EffectDataObject& effect = *UnitDatabase::GetEffectData(id);
            const std::string& type = effect.effectType;
            // The presence of a key is what counts here, not its value; each one present adds one
            // hold.
            if (type == "PreventUnitUpdates")
                state += {effect.values.Contains("movement"), effect.values.Contains("abilities"),
                          effect.values.Contains("animations")};
            const std::string* channel = effect.values.Find("index");
            state.isHidden |= type == "MakeInvisible";
            // UpdateVisuals counts as fading only with index 3. The record may have no index at
            // all, so the pointer is tested before it is read.
            state.isFaded |=
                type == "UpdateStealthVisuals" || (type == "UpdateVisuals" && channel && *channel == "3");
            state.isTurned |= type == "SwitchTeam";
        }
        return state;
    }

    Random m_chance;
    std::map<std::string, State> m_statesByBuffs;
};

TEST_F(EverythingTest, KeepsToTheRules) {
    // A battle may last 18000 ticks, with a spell at every 400th, which allows at most 45 spells.
    constexpr int kLongest = 5 * 60 * 60, kBetweenSpells = 400;
    const int battles = WholeOrShort(1000, 4);
    for (int seed = 0; seed < battles; ++seed) {
        Begin(seed);
        std::string fault;
        int tick = 0;
        while (fault.empty() && !m_battle->m_ended && tick < kLongest) {
            // The tick is counted first, so the first spell falls on tick 400 and not at the very
            // start.
            if (++tick % kBetweenSpells == 0) CastSpell();
            Tick();
            fault = FindFault();
        }
        if (!fault.empty()) {
            ADD_FAILURE() << "seed " << seed << ", tick " << tick << ": " << fault;
            // A battle broken off by a fault has no finished report to check, so the next seed
            // follows.
            continue;
        }
        SCOPED_TRACE("seed " + std::to_string(seed));
        // False when the battle ran into the limit, which counts as a failure too.
        EXPECT_TRUE(m_battle->m_ended);
        CheckReport();
    }
}

}  // namespace
}  // namespace Brindlemark
