/*
 * Checks how items and chests look and what is said about them. The ItemPictures tests put many
 * widgets into one scene and check it as a whole with LooksLike, once for each screen in
 * kPlayersScreens. The Rewards tests run on one screen and compare values instead: the picture
 * name and text of a chest, whether the kinds in ITEM_KINDS can be shown and explained, and the
 * words for rarities. Rules and locale are set through static calls, so a Rewards test sets those
 * it relies on before it asks for a result.
 */
#include "meta/widgets/ItemPicture.h"

#include "common/BmState.h"
#include "data/Gacha.h"
#include "data/ItemTable.h"
#include "data/Player.h"
#include "meta/Things.h"
#include "meta/collection/ItemTooltips.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/widgets/Reward.h"
#include "net/RequestBundleManager.h"

namespace Brindlemark {
namespace {

class ItemPictures : public ThingsTest {};
INSTANTIATE_TEST_SUITE_P(Screens, ItemPictures, kPlayersScreens);

// Draws 24 items in two looks, so 48 pictures go into one check. Each takes its own place from
// NextPlace, so adding, removing or moving an entry changes what is compared as things_items.
TEST_P(ItemPictures, ShowAllKinds) {
    // The edge cases are amounts of 0 and 1234567, random kinds without a name, and the kinds
    // seasonpass and something. These two have no example in the test of ITEM_KINDS below, so they
    // cannot be in that list while it passes.
    const struct {
        const char *category, *name;
        int amount;
    } items[] = {{"unit", "Spearmen", 1},
                 {"fragment", "Golems", 20},
                 {"tome", "sharpBlades", 1},
                 {"tome", "lastStand", 1},
                 {"randomTome", "", 3},
                 {"skin", "golem", 1},
                 {"portrait", "profileWitch", 1},
                 {"banner", "linen-banner", 1},
                 {"title", "default", 1},
                 {"title", "long", 1},
                 {"brindlemark", "field_bones", 1},
                 {"gacha", "WoodenChest", 1},
                 {"elixir", "elixir_power", 1},
                 {"artifact", "voidEye", 1},
                 {"resource", "gems", 0},
                 {"resource", "gems", 1234567},
                 {"resource", "coins", 1},
                 {"resource", "coins", 1234567},
                 {"resource", "eternite", 10},
                 {"resource", "red", 10},
                 {"artifactFragment", "prismatic", 10},
                 {"randomRune", "", 1},
                 {"seasonpass", "season", 1},
                 {"something", "new", 1}};
    for (const PictureLook look : {PictureLook::Plain, PictureLook::Grey})
        for (const auto& [category, name, amount] : items) {
            auto* place = NextPlace(12, 4);
            // The filled background makes the bounds of the place visible, so a picture that is
            // too big or off centre shows.
            place->SetDrawHandler(UIDrawHandlers::Filled("00000040"));
            New<UIItemPicture>(place, GenericItemData(category, name, 0, amount))->ShowAs(look);
        }
    EXPECT_TRUE(LooksLike("things_items"));
}

// Goes through the whole reward widget, where TellWhatComes only asks LookOf. The chests range
// from one named item to mixed ones, and the last has no entries at all, so the widget has to cope
// without an item to take a picture from.
TEST_P(ItemPictures, SumUpChests) {
    const char* const chests[] = {
        R"({"gachaEntries": [{"category": "resource", "name": "coins", "amount": 1234567}]})",
        R"({"gachaEntries": [{"category": "unit", "name": "Golems", "amount": 3}]})",
        R"({"gachaEntries": [{"category": "unit", "amount": 5}, {"category": "unit", "amount": 2, "rareChance": 100}]})",
        R"({"gachaEntries": [{"category": "unit", "amount": 1, "mythicChance": 100}]})",
        R"({"gachaEntries": [{"category": "tome", "amount": 2, "rareChance": 100}]})",
        R"({"gachaEntries": [{"category": "elixir", "name": "elixir_power", "amount": 2}]})",
        R"({"gachaEntries": [{"category": "artifactFragment", "name": "red", "amount": 12}]})",
        R"({"gachaEntries": [{"category": "artifact", "amount": 1}]})",
        R"({"gachaEntries": [{"category": "title", "name": "league", "amount": 1}]})",
        R"({"gachaEntries": [{"category": "skin", "name": "golem", "amount": 1}]})",
        R"({"name": "WoodenChest", "spriteAssetName": "season_chest_rare_reward", "spineSkinName": "wood",
            "gachaEntries": [{"category": "unit", "amount": 5}, {"category": "resource", "name": "coins", "amount": 5}]})",
        R"({"gachaEntries": []})"};
    for (const char* chest : chests) {
        auto* place = NextPlace(6, 2);
        place->SetDrawHandler(UIDrawHandlers::Filled("00000040"));
        Add<UICReward>(place, {.width = 0.55 * ParentWidth},
                       Corbeline::DataObject::FromJSON<Data::GachaConfigDataObject>(chest), RewardSource{2});
    }
    EXPECT_TRUE(LooksLike("things_rewards"));
}

using Rewards = ThingsTest;
// One screen is enough, as no test of this suite looks at a screenshot. Rewards is another name
// for ThingsTest and not a class of its own, so a change to that fixture reaches both suites.
INSTANTIATE_TEST_SUITE_P(Screens, Rewards, testing::Values(std::pair(1600, 900)));

TEST_P(Rewards, TellWhatComes) {
    // The multipliers are lists read by index: by rank for gold and shards, by stars for
    // artifacts. The four entries for rank 2 differ (1.5, 2, 3 and 4), so the expected number
    // tells which list was used.
    GameRules::Set(
        R"({"rankMultiplierConfig": {"goldMultiplier": [1, 1, 1.5], "shardMultiplierCommon": [1, 1, 2],
                           "shardMultiplierRare": [1, 1, 3], "shardMultiplierMythic": [1, 1, 4]},
                       "artifactDistributionConfig": {"artifactStarRatingUnlock": {"silver": 2, "gold": 3},
                           "artifactMultiplier": [1, 2, 3, 4], "artifactFragmentMultiplier": [1, 10, 20],
                           "elixirMultiplier": [1, 2, 3]}})");
    const struct {
        const char* chest;
        // Rank, then stars, then a flag that leaves amounts unscaled. At rank 2, 101 coins times
        // 1.5 are 151.5 and show as 151. Three Golems times the mythic 4 make 12, while
        // doNotScaleShards keeps them at 3. Five common shards times 2 and two rare ones times 3
        // add up to 16. A fragmentMultiplier counts even with doNotScaleShards: 2 times 5 is 10.
        RewardSource source;
        // At 3 stars, where gold artifacts unlock, two artifacts times 4 make 8 and the picture is
        // the mythic one. Nine stars lie beyond the list 1, 10, 20, so its last number counts: 2
        // times 20 is 40. A chest's own name wins over its sprite and over the fragment's icon. An
        // amount of 0 gives no text.
        const char *picture, *text;
    } cases[] = {
        {R"([{"category": "resource", "name": "coins", "amount": 101}])", {2}, "coins", "151"},
        {R"([{"category": "unit", "name": "Golems", "amount": 3}])", {2}, "Golems", "+12"},
        {R"([{"category": "unit", "name": "Golems", "amount": 3}], "doNotScaleShards": true)",
         {2},
         "Golems",
         "+3"},
        {R"([{"category": "unit", "amount": 5}, {"category": "fragment", "amount": 2, "rareChance": 100}])",
         {2},
         "season_chest_common_reward",
         "+16"},
        {R"([{"category": "unit", "amount": 2, "rareChance": 100}])", {2}, "season_chest_rare_reward", "+6"},
        {R"([{"category": "unit", "amount": 2, "rareChance": 100}], "fragmentMultiplier": 5, "doNotScaleShards": true)",
         {2},
         "season_chest_rare_reward",
         "+10"},
        {R"([{"category": "tome", "amount": 2, "mythicChance": 100}, {"category": "randomTome", "amount": 3}])",
         {},
         "powerstone_reward_mythic",
         "+5"},
        {R"([{"category": "artifact", "amount": 2}])", {}, "artifact_reward_icon_common", "+2"},
        {R"([{"category": "artifact", "amount": 2}])", {0, 3}, "artifact_reward_icon_mythic", "+8"},
        {R"([{"category": "artifactFragment", "name": "RED", "amount": 2}])",
         {0, 9},
         "resource_fragmentred_icon",
         "40"},
        {R"([{"category": "artifactFragment", "name": "RED", "amount": 2}])",
         {0, 9, true},
         "resource_fragmentred_icon",
         "2"},
        {R"([{"category": "artifactFragment", "name": "RED", "amount": 2}], "name": "Own", "spriteAssetName": "x")",
         {0, 9},
         "Own",
         "40"},
        {R"([{"category": "elixir", "name": "elixir_power", "amount": 2}])", {0, 1}, "elixir_power", "+2"},
        {R"([{"category": "rune", "amount": 0}])", {}, "icon_pile_runes", ""},
        {R"([{"category": "unit", "amount": 5}, {"category": "tome", "amount": 5}], "spineSkinName": "wood")",
         {2},
         "",
         "rank_requirement_rank_only"},
        {R"([{"category": "unit", "amount": 5}, {"category": "tome", "amount": 5}], "spineSkinName": "wood")",
         {2, -1, true},
         "",
         ""},
        {"[]", {2}, "", ""},
    };
    // No texts are loaded, so a translation comes out as its key. That is why the mixed chest is
    // expected to say rank_requirement_rank_only.
    I18n::SetLocale("en-US", {});
    for (const auto& [chest, source, picture, text] : cases) {
        SCOPED_TRACE(chest);
        // A case starts with the list of entries and may go on with fields of the chest, such as
        // doNotScaleShards, so the object around them is opened and closed here.
        const auto* config = Corbeline::DataObject::FromJSON<Data::GachaConfigDataObject>(
            std::string(R"({"gachaEntries": )") + chest + "}");
        // A null config ends the test here, as the next line dereferences it.
        ASSERT_TRUE(config);
        const RewardPreview look = LookOf(*config, source);
        EXPECT_EQ(look.picture.name, picture);
        EXPECT_EQ(look.text, text);
    }
}

/// Whoever adds a kind of item is led to what shows it.
TEST_P(Rewards, OfAllKindsHaveAPictureAndAnExplanation) {
    // The examples below refer to these entries by name: elixir_power, ember and FullChest.
    // Renaming one means changing both places.
    GameRules::Set(
        R"({"elixirs": [{"elixirId": "elixir_power", "isLive": true}],
            "runes": [{"runeId": "ember", "isLive": true, "uiAssetName": "emberRune"}],
            "gachas": [{"name": "FullChest", "spriteAssetName": "season_chest_rare_reward",
                        "gachaEntries": [{"category": "unit", "amount": 5}, {"category": "tome", "amount": 1}]}]})");
    // Both flags default to true, so an entry with just a kind and a name demands a picture and an
    // explanation.
    const struct {
        std::string_view kind, name;
        bool hasPicture = true, isExplained = true;
    } examples[] = {
        {"resource", "gems"},
        {"unit", "Golems"},
        {"fragment", "Golems"},
        {"tome", "sharpBlades"},
        {"elixir", "elixir_power"},
        {"rune", "ember", true, false},
        {"artifact", "voidEye"},
        {"artifactFragment", "red"},
        {"skin", "golem"},
        {"banner", "linen-banner"},
        {"brindlemark", "field_bones"},
        {"portrait", "profileWitch"},
        {"title", "default", true, false},  // shows its name
        {"cosmetic", "", false, false},     // players get one of the four above
        {"gacha", "FullChest"},
        {"dailyGacha", "FullChest"},
        {"randomTome", ""},
        {"randomRune", ""},
    };
    RequestBundleManager::Initialize();
    IBmState player;
    // The player owns nothing, so the explanations have to work for items that are not in the
    // inventory.
    player.m_playerData = Corbeline::DataObject::FromJSON<Data::PlayerData>(R"({"resources": {}})");
    player.m_inventory =
        New<PlayerInventoryData>(player.m_playerData, nullptr, ArmySlotLevelManager::Start{});
    // Goes through the game's own list and not through the examples, so a kind added to ITEM_KINDS
    // fails until it has an example. An example whose kind is gone is not noticed.
    for (const ItemKind& kind : ITEM_KINDS) {
        SCOPED_TRACE(kind.name);
        const auto* example = std::ranges::find(examples, kind.name, [](const auto& e) { return e.kind; });
        ASSERT_NE(example, std::end(examples)) << "has no example here";
        const GenericItemData item(std::string(kind.name), std::string(example->name), 0, 1);
        // Two opposites are compared: there have to be sprites exactly when a picture is expected.
        // An entry marked false therefore fails too, once its kind gets a picture.
        EXPECT_NE(New<UIItemPicture>(NextPlace(6, 4), item)->m_sprites.empty(), example->hasPicture);
        const ItemExplanation explanation = ExplanationOf(item, player);
        EXPECT_NE(explanation.IsEmpty(), example->isExplained);
        for (const ItemExplanation::Line& line : explanation.lines)
            EXPECT_FALSE(line.text.empty());
    }
    RequestBundleManager::Shutdown();
}

TEST_P(Rewards, HaveRaritiesOfTheirGenderInRussian) {
    // Uses the game's real Russian texts, because the adjective has to agree with the noun: Редкий
    // for the masculine ones, but Редкое for Поле боя, which is neuter. A change to that file can
    // break this test.
    const std::optional<Bytes> texts = Engine::Files::Read("assets/languages/ru-RU.json");
    I18n::SetLocale("ru-RU", ReadJson(AsText(*texts), true).value());
    const struct {
        const char *category, *text;
    } cases[] = {{"fragment", "Редкий Отряд"},      {"tome", "Редкий Фолиант"},
                 {"artifact", "Редкий Артефакт"},   {"skin", "Редкий Облик"},
                 {"portrait", "Редкий Портрет"},    {"title", "Редкий Титул"},
                 {"brindlemark", "Редкое Поле боя"}};
    for (const auto& [category, text] : cases)
        EXPECT_EQ(RarityInWords(category, "silver") + " " + I18n::Translate(category), text);
}

TEST_P(Rewards, TellHowRareTheArtifactsOfARaidAre) {
    GameRules::Set(
        R"({"artifactDistributionConfig": {"artifactStarRatingUnlock": {"silver": 2, "gold": 3}}})");
    // Short texts replace the real ones, so an expected string shows which keys were used and in
    // which order. The star rating goes where {0} is.
    I18n::SetLocale("en-US",
                    {{"artifacts_tooltip_description_contains_all", "any"},
                     {"artifacts_tooltip_description_contains_rares", "rares"},
                     {"artifacts_tooltip_description_only_commons", "commons"},
                     {"artifacts_tooltip_additional_text_for_rare_artifacts", "rares from {0}"},
                     {"artifacts_tooltip_additional_text_for_mythic_artifacts", "mythics from {0}"}});
    const auto* chest = Corbeline::DataObject::FromJSON<Data::GachaConfigDataObject>(
        R"({"gachaEntries": [{"category": "artifact", "amount": 2}]})");
    // Silver artifacts come from 2 stars and gold ones from 3. One star therefore promises commons
    // and names 2 as the next step, two stars promise rares and name 3, and three leave nothing to
    // announce. With -1 for the stars the same general text appears.
    for (const auto& [stars, text] :
         {std::pair{-1, "any"}, {1, "commons\nrares from 2"}, {2, "rares\nmythics from 3"}, {3, "any"}})
        EXPECT_EQ(ExplanationOf(*chest, {.stars = stars}, IBmState()).description, text);
}

}  // namespace
}  // namespace Brindlemark
