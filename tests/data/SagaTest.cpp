/*
 * Checks how a place in the saga becomes a number and back, and what the encounters mean for a
 * player at a given place: the encounter before, the limits, the units unlocked. The first test
 * calls static conversions and needs no rules. The second puts its own encounters into the shared
 * GameConfig through GameRules and then asks the SagaConfig found there, so the rules must be set
 * before the questions.
 */
#include "data/Saga.h"

#include "data/Units.h"
#include "support/GameRules.h"

namespace Brindlemark::Data {
namespace {

TEST(Saga, CountsItsPlaces) {
    // From region 1 on, a region counts 30 and a chapter 10: {3, 1, 4} is 2 * 30 + 10 + 4 = 74.
    const struct {
        SagaPosition place;
        int value;
    } places[] = {{{0, 0, 2}, 2}, {{1, 0, 0}, 0}, {{1, 2, 9}, 29}, {{2, 0, 0}, 30}, {{3, 1, 4}, 74}};
    for (const auto& [place, value] : places)
        EXPECT_EQ(SagaConfig::CreateProgressValue(place), value);
    // Not the inverse of the above: values count from 1 here, and region 0 takes up three of them.
    // 47 lies 43 beyond the 4 of {1, 0, 0}: one region of 30, one chapter of 10 and index 3.
    const struct {
        int value;
        SagaPosition place;
    } values[] = {{1, {0, 0, 0}}, {3, {0, 0, 2}}, {4, {1, 0, 0}}, {34, {2, 0, 0}}, {47, {2, 1, 3}}};
    for (const auto& [value, place] : values)
        EXPECT_EQ(SagaConfig::CreateFromProgressValue(value), place) << value;
}

TEST(Saga, LeadsFromOneEncounterToTheNext) {
    GameRules rules;
    GameRules::Set(R"({"sagaEncounters": [
        {"region": 0, "chapter": 0, "index": 2, "number": 3, "rewards": {"unitUnlocks": ["Archers"]}},
        {"region": 1, "chapter": 0, "index": 0, "number": 4, "rewards": {"armyPower": 9, "maxEnergy": 5}},
        {"region": 1, "chapter": 2, "index": 9, "number": 9999, "rewards": {"unitUnlocks": ["Ogres", "Archers"]}},
        {"region": 1, "chapter": 0, "index": 1, "number": 12, "rewards": {"unitUnlocks": ["Mages", "Knights"]}},
        {"region": 2, "chapter": 0, "index": 9, "number": 44},
        {"region": 1, "chapter": 0, "index": 3, "number": 7, "rewards": {"unitUnlocks": ["Healers"]}}]})");
    const SagaConfig& saga = GameConfig::m_sagaConfig;

    const struct {
        SagaPosition place;
        int before;
    } cases[] = {{{1, 0, 0}, 3}, {{1, 0, 2}, 12}, {{2, 0, 0}, 9999}, {{2, 1, 0}, 44}};
    for (const auto& [place, before] : cases)
        EXPECT_EQ(saga.GetPreviousEncounter(place)->number, before);
    // There are encounters in earlier regions, but none directly before this place, and the gap is
    // not bridged.
    EXPECT_FALSE(saga.GetPreviousEncounter({7, 1, 1}));

    // An encounter raises the army's limit for those behind it, and that of the energy at once.
    EXPECT_EQ(saga.GetMaxArmyPower({1, 0, 0}), 6);
    EXPECT_EQ(saga.GetMaxArmyPower({1, 0, 1}), 9);
    EXPECT_EQ(saga.GetMaxEnergy({1, 0, 0}), 5);

    auto* progress = New<SagaProgress>();
    progress->region = 1;
    progress->index = 1;
    // The encounter with the Mages is at the player's own index and counts already.
    EXPECT_TRUE(saga.IsUnitUnlocked("Mages", *progress));
    EXPECT_FALSE(saga.IsUnitUnlocked("Ogres", *progress));
    EXPECT_FALSE(saga.IsUnitUnlocked("Spearmen", *progress));

    using Names = std::vector<std::string>;
    // The order is that of the rules, not of the places.
    EXPECT_EQ(saga.GetAllUnitUnlocksInRegion(1), (Names{"Ogres", "Archers", "Mages", "Knights", "Healers"}));
    auto* unlocked = New<PlayerUnlocks>();
    unlocked->unitGroups = {"Knights", "Archers"};
    // With the player's unlocks given, the units owned come first; both groups are in alphabetical
    // order.
    EXPECT_EQ(saga.GetAllUnitUnlocksInRegion(1, unlocked),
              (Names{"Archers", "Knights", "Healers", "Mages", "Ogres"}));
}

}  // namespace
}  // namespace Brindlemark::Data
