#include "data/Inventory.h"

#include "data/Cosmetics.h"
#include "data/Player.h"
#include "data/Units.h"
#include "support/GameRules.h"

namespace Brindlemark::Data {
namespace {

using Corbeline::DataObject;

TEST(InventoryUnits, HaveTheirSkillsInSlots) {
    GameRules rules;
    GameRules::Set(R"({"units": [{"name": "ArcherUnit"}],
                       "groups": [{"name": "Archers", "unitName": "ArcherUnit", "slot1Tomes": ["offensive"],
                                   "slot2Tomes": ["defensive"], "slot3Tomes": ["movement", "ranged"]}]})");
    const Ref<InventoryUnit> unit = DataObject::FromJSON<InventoryUnit>(R"({"groupName": "Archers",
        "attachedSkills": {"2": {"tomeId": "haste", "skillLevel": 1}, "0": {"tomeId": "fire"}, "3": {"tomeId": "ice"}}})");
    EXPECT_EQ(unit->UnitData()->name, "ArcherUnit");
    const std::vector<InventorySkill*> skills = unit->GetSkillsAsList();
    ASSERT_EQ(skills.size(), 3u);
    EXPECT_EQ(skills[0]->tomeId, "fire");
    EXPECT_FALSE(skills[1]);
    EXPECT_EQ(skills[2]->tomeId, "haste");
    const std::vector<SkillAttachedToSlot> attached = unit->GetSkillsAsListWithTomeSlotNumbers();
    ASSERT_EQ(attached.size(), 2u);
    EXPECT_EQ(attached[1].tomeId, "haste");
    EXPECT_EQ(attached[1].skillLevel, 1);
    EXPECT_EQ(attached[1].slotID, 2);
    EXPECT_TRUE(unit->HasParticularPowerstoneEquiped("haste"));
    EXPECT_FALSE(unit->HasParticularPowerstoneEquiped("ice")) << "the group has no such slot";
    unit->groupName = "Unknown";
    EXPECT_FALSE(unit->UnitData());
    EXPECT_TRUE(unit->GetSkillsAsList().empty());
}

TEST(InventoryUnits, StandFromTheStrongest) {
    const auto unit = [](int level, std::initializer_list<int> skillLevels) {
        auto* made = New<InventoryUnit>();
        made->unitLevel = level;
        for (const int skillLevel : skillLevels) {
            auto* skill = New<InventorySkill>("tome");
            skill->skillLevel = skillLevel;
            made->attachedSkills.Set(made->attachedSkills.Count(), skill);
        }
        return Ref<InventoryUnit>(made);
    };
    EXPECT_LT(unit(7, {})->CompareTo(*unit(5, {2, 2})), 0);
    EXPECT_GT(unit(5, {2, 2})->CompareTo(*unit(7, {})), 0);
    EXPECT_LT(unit(5, {0, 0})->CompareTo(*unit(5, {0})), 0);
    EXPECT_EQ(unit(5, {0, 2})->CompareTo(*unit(5, {3})), 0);
}

TEST(InventoryTomes, AreSortedFromTheLastToTheFirst) {
    GameRules rules;
    GameRules::Set(
        R"({"tomes": [{"tomeId": "cleave", "isLive": true, "tomeClass": "offensive", "rarity": "gold"},
                                 {"tomeId": "slash", "isLive": true, "tomeClass": "offensive", "rarity": "bronze"},
                                 {"tomeId": "shield", "isLive": true, "tomeClass": "defensive", "rarity": "gold"}]})");
    std::vector<Ref<InventoryTome>> tomes;
    for (const auto& [id, amount] : std::initializer_list<std::pair<const char*, int>>{
             {"shield", 1}, {"unknown", 5}, {"slash", 0}, {"cleave", 1}, {"slash", 2}, {"", 0}}) {
        tomes.emplace_back(New<InventoryTome>());
        tomes.back()->tomeId = id;
        tomes.back()->amount = amount;
    }
    tomes.back() = nullptr;
    SortingAlgorithms::InsertionSort(tomes, 0, static_cast<int>(tomes.size()) - 1,
                                     [](const Ref<InventoryTome>& a, const Ref<InventoryTome>& b) {
                                         return InventoryTome::CompareTwoInventoryTomes(a, b) ==
                                                ComparisonResult::LESS;
                                     });
    std::string order;
    for (const InventoryTome* tome : tomes)
        order += tome ? tome->tomeId + IntText(tome->amount) + ";" : "none;";
    EXPECT_EQ(order, "slash0;cleave1;slash2;shield1;unknown5;none;");
}

TEST(PlayerItems, AreCountedByName) {
    const Ref<PlayerResources> resources = DataObject::FromJSON<PlayerResources>(R"({"items": [
        {"name": "key", "category": "tool", "amount": 2}, {"name": "Key", "category": "tool", "amount": 9},
        {"name": "key", "category": "tool", "amount": 3}, {"name": "key", "category": "tool", "amount": -1}]})");
    EXPECT_EQ(resources->ItemAmountInInventory("key"), 5);
    EXPECT_EQ(resources->ItemAmountInInventory("door"), 0);
    EXPECT_EQ(resources->GetItemsByCategory("tool").size(), 3u);
}

TEST(UnitLevels, HaveTheirOwnParameters) {
    const Ref<UnitDataObject> unit = DataObject::FromJSON<UnitDataObject>(
        R"({"parameters": [{"level": 1, "parameters": {"range": "2"}}, {"level": 3}]})");
    EXPECT_EQ(unit->GetLevelParameters(1)->At("range"), "2");
    EXPECT_FALSE(unit->GetLevelParameters(5));
}

TEST(Skins, ReadTheirOptionalSettings) {
    const auto skin = [](const char* values) {
        return Ref<SkinDataObject>(
            DataObject::FromJSON<SkinDataObject>("{\"values\": " + std::string(values) + "}"));
    };
    const Ref<SkinDataObject> plain = skin("{}");
    EXPECT_EQ(plain->UiWidthMpl(), 1);
    EXPECT_EQ(plain->UiOffset(), Vector2(0, 0));
    EXPECT_EQ(plain->Gender(), 0);
    EXPECT_FALSE(plain->GetSpawnedSkins());
    const Ref<SkinDataObject> set = skin(
        R"({"uiWidth": "1.5", "uiYOffset": "-0.25", "gender": "2", "spawnedUnitNameAndSkin": "unitA,skinB"})");
    EXPECT_EQ(set->UiWidthMpl(), 1.5f);
    EXPECT_EQ(set->UiOffset(), Vector2(0, -0.25f));
    EXPECT_EQ(set->Gender(), 2);
    EXPECT_EQ(set->GetSpawnedSkins()->unit, "unitA");
    EXPECT_EQ(set->GetSpawnedSkins()->skin, "skinB");
    EXPECT_EQ(skin(R"({"uiWidth": "wide"})")->UiWidthMpl(), 1);
    for (const char* text : {"a", "a,b,c", ""})
        EXPECT_FALSE(
            skin(("{\"spawnedUnitNameAndSkin\": \"" + std::string(text) + "\"}").c_str())->GetSpawnedSkins());
}

TEST(Titles, ReadTheirOptionalSettings) {
    const Ref<TitleDataObject> title = DataObject::FromJSON<TitleDataObject>(
        R"({"values": {"leagueTitle": "TRUE", "leagueId": " Gold ", "rank": "3"}})");
    EXPECT_TRUE(title->IsLeagueTitle());
    EXPECT_FALSE(title->IsRankedTitle());
    EXPECT_EQ(title->LeagueId(), "gold");
    EXPECT_EQ(title->TitleRankValue(), 3);
    EXPECT_TRUE(New<TitleDataObject>()->LeagueId().IsNull());
}

}  // namespace
}  // namespace Brindlemark::Data
