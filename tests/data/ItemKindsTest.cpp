#include "data/ItemKinds.h"

#include <gtest/gtest.h>

#include "data/Gacha.h"

namespace Brindlemark {
namespace {

TEST(ItemKinds, KnowWhatAChestHolds) {
    const struct {
        std::vector<const char*> entries;
        const char* kinds;
    } cases[] = {
        {{}, "tomes runes elixirs fragments cosmetics "},
        {{"tome", "tome"}, "tomes "},
        {{"tome", "rune"}, ""},
        {{"red", "prismatic", "blue", "green"}, "fragments "},
        {{"cosmetic", "banner", "title"}, "cosmetics "},
        {{"Elixir"}, ""},
    };
    for (const auto& expected : cases) {
        auto* chest = New<Data::GachaConfigDataObject>();
        for (const char* category : expected.entries) {
            chest->gachaEntries.emplace_back(New<Data::GachaEntryDataObject>());
            chest->gachaEntries.back()->category = category;
        }
        std::string kinds;
        if (ItemKinds::IsPowerstonePack(chest)) kinds += "tomes ";
        if (ItemKinds::IsRunePack(chest)) kinds += "runes ";
        if (ItemKinds::IsElixirPack(chest)) kinds += "elixirs ";
        if (ItemKinds::IsArtifactFragmentPack(chest)) kinds += "fragments ";
        if (ItemKinds::IsCosmeticWagon(chest)) kinds += "cosmetics ";
        EXPECT_EQ(kinds, expected.kinds);
    }
    EXPECT_FALSE(ItemKinds::IsCosmeticWagon(nullptr));
}

TEST(ItemKinds, RankRarities) {
    const struct {
        const char *rarity, *name;
        int value;
    } cases[] = {{"gold", "Mythic", 3},   {"Mythic", "rarity", 3}, {"silver", "Rare", 2},
                 {"bronze", "Common", 1}, {"mythic", "rarity", 0}, {"", "rarity", 0}};
    for (const auto& expected : cases) {
        EXPECT_EQ(ItemKinds::GetRarityValue(expected.rarity), expected.value);
        EXPECT_EQ(ItemKinds::GetRarityNameForRarityMedal(expected.rarity), expected.name);
    }
}

}  // namespace
}  // namespace Brindlemark
