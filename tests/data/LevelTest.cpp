#include "data/Level.h"

#include "data/Artifacts.h"
#include "data/Commanders.h"
#include "data/Cosmetics.h"
#include "data/Match.h"
#include "support/GameRules.h"

namespace Brindlemark::Data {
namespace {

using Artifacts::ArtifactInventoryItem;
using Corbeline::DataObject;

TEST(Army, CarriesElixirsInSlots) {
    const Ref<LevelMeta> army = DataObject::FromJSON<LevelMeta>(
        R"({"elixirs": [{"slot": 2, "elixirId": "heal"}, {"slot": 1, "elixirId": "rage"}, {"slot": 2, "elixirId": "rage"}]})");
    const auto carried = [&] {
        std::string text;
        for (const LevelConsumableSlot* entry : army->elixirs)
            text += IntText(entry->slot) + entry->elixirId + ";";
        return text;
    };
    army->SetConsumableSlotContent(2, "frost");
    army->SetConsumableSlotContent(0, "heal");
    EXPECT_EQ(carried(), "2frost;1rage;2frost;0heal;");
    EXPECT_FALSE(army->RemoveConsumablesWithZeroInInventoryLeft({{"frost", 1}, {"rage", 2}, {"heal", 1}}));
    EXPECT_TRUE(army->RemoveConsumablesWithZeroInInventoryLeft({{"frost", 1}, {"rage", 0}}));
    EXPECT_EQ(carried(), "2frost;2frost;");
    army->RemoveConsumableSlotContent(2);
    EXPECT_EQ(carried(), "");
}

TEST(Army, CarriesTheArtifactsThatThePlayerHasNow) {
    GameRules rules;
    GameRules::Set(R"({
        "artifacts": [{"artifactId": "horn", "rarity": "gold"}, {"artifactId": "ring", "rarity": "bronze"}],
        "artifactSlotConfig": {"artifactSlots": [{"unlockRank": 1, "compatibleRarities": ["gold"]},
                                                 {"unlockRank": 5, "compatibleRarities": ["gold", "bronze"]}]}})");
    const auto item = [](const char* id, int slot, int level) {
        auto* artifact = New<ArtifactInventoryItem>();
        artifact->artifactId = id;
        artifact->slot = slot;
        artifact->level = level;
        return Ref<ArtifactInventoryItem>(artifact);
    };
    const OrderedMap<std::string, Ref<ArtifactInventoryItem>> inventory = {{"horn", item("horn", 0, 7)},
                                                                           {"ring", item("ring", 0, 3)}};
    const struct {
        const char* id;
        int slot, rank, level;  ///< 0 when it is taken out
    } cases[] = {{"horn", 0, 1, 7}, {"horn", 1, 5, 7}, {"horn", 1, 4, 0}, {"ring", 0, 9, 0},
                 {"ring", 1, 9, 3}, {"sold", 0, 9, 0}, {"ring", 2, 9, 0}, {"ring", -1, 9, 0}};
    for (const auto& [id, slot, rank, level] : cases) {
        auto* army = New<LevelMeta>();
        army->artifacts = {item(id, slot, 1)};
        army->UpdateEquippedArtifactsToInventoryArtifacts(inventory, rank);
        ASSERT_EQ(army->artifacts.size(), level > 0) << id << slot;
        if (level == 0) continue;
        EXPECT_EQ(army->artifacts[0]->level, level);
        EXPECT_EQ(army->artifacts[0]->slot, slot);
    }
}

TEST(Army, HoldsOneArtifactInASlot) {
    const Ref<LevelMeta> army = New<LevelMeta>();
    const Ref<ArtifactInventoryItem> horn = New<ArtifactInventoryItem>(), ring = New<ArtifactInventoryItem>();
    horn->artifactId = "horn";
    ring->artifactId = "ring";
    const auto carried = [&] {
        std::string text;
        for (const ArtifactInventoryItem* item : army->artifacts)
            text += IntText(item->slot) + item->artifactId + ";";
        return text;
    };
    army->SetArtifactSlotContent(2, horn);
    army->SetArtifactSlotContent(1, horn);
    army->SetArtifactSlotContent(2, ring);
    EXPECT_EQ(carried(), "2ring;1horn;");
    army->SetArtifactSlotContent(2, nullptr);
    army->SetArtifactSlotContent(0, nullptr);
    EXPECT_EQ(carried(), "1horn;");
    EXPECT_EQ(horn->slot, 0) << "the player's own stays as it was";
}

/// Earth elementals fall apart into smaller ones, which call the big one again.
void SetUnits() {
    GameRules::Set(R"({
        "units": [{"name": "SpearmanUnit", "defaultSkin": "spear"}, {"name": "Wall", "unitTags": ["structure"]},
                  {"name": "Elemental", "defaultSkin": "earth"}, {"name": "Ghost", "unitTags": ["doNotCountTowardsWinCondition"]}],
        "groups": [{"name": "Spears", "unitName": "SpearmanUnit"}, {"name": "Walls", "unitName": "Wall"},
                   {"name": "Ghosts", "unitName": "Ghost"}],
        "skins": [{"skinID": "spear", "isLive": true, "assetName": "soldier-plain"},
                  {"skinID": "red", "isLive": true, "assetName": "soldier-red"},
                  {"skinID": "earth", "isLive": true, "assetName": "earth-big",
                   "values": {"spawnedUnitNameAndSkin": "SmallElemental,pebble"}},
                  {"skinID": "pebble", "isLive": true, "assetName": "earth-small",
                   "values": {"spawnedUnitNameAndSkin": "Elemental,earth"}}]})");
}

TEST(Army, KnowsTheSkinsOfItsUnits) {
    GameRules rules;
    SetUnits();
    auto* army = New<LevelMeta>();
    EXPECT_EQ(army->GetSelectedSkinForUnit("SpearmanUnit")->skinID, "spear");
    army->skins.Edit().Set("SpearmanUnit", "red");
    EXPECT_EQ(army->GetSelectedSkinForUnit("SpearmanUnit")->skinID, "red");
    EXPECT_EQ(army->GetUnitSkinAssetNames({"SpearmanUnit", "Elemental", "Unknown"}),
              (std::vector<std::string>{"soldier-red", "earth-big", "earth-small"}));
    EXPECT_EQ(army->skins->At("SmallElemental"), "pebble");
    army->skins.Edit().Set("SkeletonUnit", "gold");
    army->FilterSomeSkinsOffList();
    EXPECT_FALSE(army->skins->Contains("SkeletonUnit"));
    EXPECT_TRUE(army->skins->Contains("SpearmanUnit"));
}

TEST(Army, NeedsAUnitThatCanWin) {
    GameRules rules;
    SetUnits();
    const std::pair<std::vector<const char*>, bool> cases[] = {
        {{}, false}, {{"Walls", "Ghosts", "Unknown"}, false}, {{"Walls", "Spears"}, true}};
    for (const auto& [groups, isValid] : cases) {
        LevelData* army = LevelData::CreateEmptyLevelData();
        for (const char* group : groups) {
            auto* info = New<UnitGroupLevelInfo>();
            info->unitType = group;
            army->unitGroupsOnSlide.Edit().emplace_back(info);
        }
        EXPECT_EQ(army->IsValidLevelForBattle(), isValid) << groups.size();
    }
}

TEST(Army, TakesOverAnother) {
    const char* json =
        R"({"version": "1", "armyPower": 9, "slide": "field_city", "metricsId": "m", "data": "AQI=",
                           "elixirs": [{"slot": 1, "elixirId": "rage"}], "commander": {"commanderId": "astrid"}})";
    const Ref<LevelData> other = DataObject::FromJSON<LevelData>(json);
    auto* army = New<LevelData>();
    army->PassValueToPointer(static_cast<const LevelMeta&>(*other));
    EXPECT_EQ(army->slide, "field_city");
    EXPECT_EQ(army->elixirs.size(), 1u);
    EXPECT_EQ(army->commander->commanderId, "astrid");
    EXPECT_EQ(army->armyPower, 0);
    EXPECT_TRUE(army->data.IsNull());
    army = New<LevelData>();
    army->PassValueToPointer(*other);
    EXPECT_EQ(army->data->size(), 2u);
    EXPECT_TRUE(army->elixirs.empty());

    const LevelData* level = other->ToLevelData();
    EXPECT_EQ(level->armyPower, 9);
    EXPECT_TRUE(level->data.IsNull());
}

TEST(Match, ProvesItsResult) {
    auto* match = New<MatchDataObject>();
    match->id = "abc";
    // SHA-256 of "abc1", "abc0" and "abc-1".
    const char* won = "dbfcfd0d87220f629339bd3adcf452d083fde3246625fb3a93e314f833e20d37";
    const char* lost = "56abfbd7d2ea606e667945422de5a368b8b0272b8f29081cb058b594dd7e3249";
    const char* gaveUp = "65397a5f96c8faed6bed9b822eb437bf8d75b866ec66fd795b55139b2acba2c5";
    using enum MatchDataObject::Result;
    match->SetResult(Won);
    EXPECT_EQ(match->playerValue, won);
    EXPECT_EQ(match->opponentValue, lost);
    match->SetResult(Lost);
    EXPECT_EQ(match->playerValue, lost);
    EXPECT_EQ(match->opponentValue, won);
    match->SetResult(Draw);
    EXPECT_EQ(match->playerValue, won);
    EXPECT_EQ(match->opponentValue, won);
    match->SetResult(Surrendered);
    EXPECT_EQ(match->playerValue, gaveUp);
    EXPECT_EQ(match->opponentValue, lost);
}

}  // namespace
}  // namespace Brindlemark::Data
