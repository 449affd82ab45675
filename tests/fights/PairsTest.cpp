/*
 * Checks that gifts given together do just what they do one by one, so that none swallows or
 * doubles another's bonus. One staged battle is fought without gifts, one for each gift alone and
 * one for each pair that is compared, and its result maps a moment, a unit and a modifier to a
 * number. A pair passes when its numbers equal the two single results added, less the giftless
 * baseline. Baseline and single results are therefore measured before the pairs.
 */
#include <map>

#include "Battlefield.h"
#include "Long.h"
#include "battle/abilities/BuffManager.h"
#include "battle/units/SideDependantUnitValues.h"
#include "data/Artifacts.h"
#include "data/Commanders.h"
#include "data/Metagame.h"
#include "data/Tomes.h"

namespace Brindlemark {
namespace {

// The name ends the key in the result map, so two entries with one name would overwrite each
// other. The check expects gifts to add up, which suits linear parts: 0.1 and 0.2 on top of 1 give
// 1.3, where multiplying 1.1 by 1.2 would give 1.32 and miss the tolerance.
constexpr struct {
    const char* name;
    float (*read)(const Unit&);
} kModifiers[] = {
    {"attack power", [](const Unit& unit) { return unit.m_attackPowerMultipliers.m_linear; }},
    {"ability power", [](const Unit& unit) { return unit.m_abilityPotencyMultipliers.m_linear; }},
    {"ability speed", [](const Unit& unit) { return unit.m_abilitySpeedMultipliers.m_linear; }},
    {"movement speed", [](const Unit& unit) { return unit.m_movementSpeedModifiers.m_linear; }},
    {"health", [](const Unit& unit) { return unit.m_maxHealthMultipliers.m_linear; }},
    {"healing", [](const Unit& unit) { return unit.m_healingModifiers.m_linear; }},
    {"defence", [](const Unit& unit) { return unit.m_reduceAllTypeDamageMultipliers.m_linear; }},
    {"melee defence", [](const Unit& unit) { return unit.m_reduceMeleeDamageMultipliers.m_linear; }},
    {"ranged defence", [](const Unit& unit) { return unit.m_reduceRangedDamageMultipliers.m_linear; }},
    {"reach", [](const Unit& unit) { return unit.m_baseAbilityRange; }},
    {"critical hits", [](const Unit& unit) { return unit.m_critChance; }},
    {"resistance to force", [](const Unit& unit) { return unit.m_immunities.m_forceImmunityRate; }},
    {"resistance to fire", [](const Unit& unit) { return unit.m_immunities.m_burnImmunityRate; }},
    {"resistance to frost", [](const Unit& unit) { return unit.m_immunities.m_freezeImmunityRate; }},
    {"resistance to plague", [](const Unit& unit) { return unit.m_immunities.m_plagueImmunityRate; }},
    {"resistance to beguilers", [](const Unit& unit) { return unit.m_immunities.m_mindControlImmunityRate; }},
};

/// Artifacts, talents and tomes that strengthen armies, two at a time.
class PairsTest : public Battlefield {
  protected:
    // The kind doubles as the index into the three id lists in Measure, so a further kind needs a
    // longer array there.
    struct Gift {
        enum Kind { Artifact, Talent, Tome } kind;
        std::string id;
    };
    using Strength = std::map<std::string, float>;

    std::vector<Gift> AllGifts() const {
        std::vector<Gift> gifts;
        for (const auto& artifact : m_game->definitions->artifacts)
            if (artifact->artifactId != "fallingStar")  // nobody knows where it falls
                gifts.push_back({Gift::Artifact, artifact->artifactId});
        for (const auto& talent : m_game->definitions->talents)
            gifts.push_back({Gift::Talent, talent->talentId});
        // Insert reports true for a family not seen before, so the first tome of a family is taken
        // and its others are passed over. The family put in beforehand is left out altogether.
        std::set<std::string> families{"changeFaction"};  // those only change for whom others are
        for (const auto& tome : m_game->definitions->tomes)
            if (families.insert(tome->family).second) gifts.push_back({Gift::Tome, tome->tomeId});
        return gifts;
    }

    /// What units of two armies that have these gifts get from them. The same happens to all.
    Strength Measure(const std::vector<Gift>& gifts) {
        std::vector<std::string> ids[3];
        for (const Gift& gift : gifts)
            ids[gift.kind].push_back(gift.id);
        BrindlemarkUnitSystem::StartFrom({});
        NewBattle();
        std::vector<Unit*> watched, others[2];
        for (const Side side : {Side::Left, Side::Right}) {
            GiveArtifacts(side, ids[Gift::Artifact]);
            GiveTalents(side, ids[Gift::Talent]);
            float y = -6;
            for (const char* group : {"SwordsmanGroup", "ShieldbearerGroup", "GhoulGroup", "WolfGroup",
                                      "GolemGroup", "ArcherGroup", "FireMageGroup"})
                watched.push_back(
                    UnitsOf(AddGroup(group, 5, {-8, y += 1.5f}, side, ids[Gift::Tome])).front());
            // These victims get no tomes. Seven watched foes kill one each and then still need one
            // at the front, so the group must have at least eight.
            others[side == Side::Right] = UnitsOf(AddGroup("SwarmerGroup", 5, {-12, 0}, side));
            TakeUp(side);
        }
        Start();
        Tick();
        // From now on only what is done to them here changes them.
        const auto& units = BrindlemarkUnitSystem::Get().m_singleUnits;
        for (Unit* unit : units)
            unit->m_preventMovement = unit->m_preventAbilities = 1;

        Strength strength;
        const auto look = [&](const std::string& when) {
            for (Unit* unit : watched) {
                unit->RemoveBuffWithTag(BuffTag::CONDITION_TAG_ID);  // the winter's take hold by chance
                // Side and unit name are part of the key, so two watched units of one side must
                // not share a name.
                const std::string whose = (unit->m_enemy ? "right " : "left ") + unit->m_data->name;
                for (const auto& [name, read] : kModifiers)
                    strength[when + ", " + whose + ", " + name] = read(*unit);
            }
        };
        look("at the start");
        Tick(60);
        // What would happen by chance happens to all.
        for (const auto& side : {m_battle->m_playerSideValues, m_battle->m_opponentSideValues})
            if (side->m_conditionAvoidanceChance > 0) side->m_conditionAvoidanceChance = 1;
        for (Unit* unit : watched) {
            // Index 1 holds the right side's swarmers, so a unit of the left, whose m_enemy is
            // false, finds its foes there.
            std::vector<Unit*>& enemies = others[!unit->m_enemy];
            enemies.back()->Die(unit, DamageType::Melee, false, false, false);
            enemies.pop_back();
            // Health is lowered first, so the one point of damage lands on a unit already down to
            // a fifth.
            unit->m_uli.health = unit->m_uli.maxHealth / 5;
            unit->Damage(1, enemies.front(), DamageType::Melee);
            unit->AddBuff("DreadFear", enemies.front());
        }
        Tick();
        look("after a kill, a wound and a fright");
        Tick(7 * 60);
        look("later");
        return strength;
    }
};

TEST_F(PairsTest, GiveWhatEachGivesAlone) {
    // Who carries a talisman isn't frightened, so nobody takes heart from it or stands fast.
    const std::set<std::set<std::string>> replaced = {{"talisman", "dawnLantern"}, {"talisman", "ironBoots"}};
    // The short form has some that give buffs at the same moments.
    const std::set<std::string> few = {"warHorn", "boneFlute", "talisman", "wildHunt", "quickFeet"};
    std::vector<Gift> gifts = AllGifts();
    const bool isWhole = WholeOrShort(true, false);
    if (!isWhole) std::erase_if(gifts, [&few](const Gift& gift) { return !few.contains(gift.id); });

    const Strength without = Measure({});
    std::map<std::string, Strength> alone;
    // Results are kept by id without the kind, so an artifact, a talent and a tome must not share
    // one.
    for (const Gift& gift : gifts)
        alone[gift.id] = Measure({gift});
    for (size_t i = 0; i < gifts.size(); ++i) {
        // Stopping below i takes each pair once and no gift with itself: five gifts make ten
        // pairs.
        for (size_t j = 0; j < i; ++j) {
            const std::string &one = gifts[i].id, &other = gifts[j].id;
            if (replaced.contains({one, other})) continue;
            for (const auto& [what, both] : Measure({gifts[i], gifts[j]})) {
                // Both single results contain the baseline, so it is taken off once: with a
                // baseline of 1, the results 1.1 and 1.2 make 1.3.
                const float sum = alone[one][what] + alone[other][what] - without.at(what);
                if (std::abs(both - sum) < 0.001f) continue;
                ADD_FAILURE() << one << " and " << other << ": " << what << " is " << both << ", not " << sum;
                break;  // the others tell the same
            }
        }
    }
}

}  // namespace
}  // namespace Brindlemark
