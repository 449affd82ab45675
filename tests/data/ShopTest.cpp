/*
 * Checks how the shop finds, replaces and sorts its items, what they cost and give, and what
 * chests and their slots report. Shop() builds the same small shop from JSON at each call, so a
 * test may change the one it got. Items are found by tab, block and position in the block; the
 * tests of prices and rewards work on single items without a shop. The slot test depends on the
 * clock, which it sets before it works out an end time.
 */
#include "data/Shop.h"

#include "data/Gacha.h"
#include "support/GameRules.h"

namespace Brindlemark::Data {
namespace {

using Ids = std::vector<std::string>;

/// The item "army" stands in two blocks.
Ref<ShopData> Shop() {
    // The tabs have fixed numbers, whichever of them are given here: offers 0, wagons 1, cosmetics
    // 2, resources 3.
    return Corbeline::DataObject::FromJSON<ShopData>(R"({
        "offerShop": [
            {"identifier": "pass", "displayOrder": 5, "items": [{"identifier": "pass", "uiCategory": "seasonPass"}]},
            {"identifier": "packs", "displayOrder": 3, "items": [
                {"identifier": "army", "uiCategory": "starterPack", "price": 10, "iapId": "store.army"},
                {"identifier": "coins", "uiCategory": "offerBundle"}, {"identifier": "army"}]}],
        "wagonShop": [{"items": [{"identifier": "free", "uiCategory": "dailyWagon"},
                                 {"identifier": "big", "uiCategory": "wagon", "currency": "iap"},
                                 {"identifier": "odd", "uiCategory": "Wagon"}]}],
        "resourceShop": [{"displayOrder": 4, "items": [{"identifier": "gems", "itemCategory": 4}, {"identifier": "army"}]}],
        "offerPopups": {"army": 7, "gone": 1, "pass": 2, "gems": 1}})");
}

Ids IdsOf(const std::vector<PurchasableItem>& items) {
    Ids ids;
    for (const PurchasableItem& item : items)
        ids.push_back(item.identifier);
    return ids;
}

TEST(Shop, IsSearchedFromTabToTab) {
    const Ref<ShopData> shop = Shop();
    // "army" stands at three places and the first one wins: tab 0, block 1, item 0. An unknown id
    // gives -1 in all parts.
    EXPECT_EQ(shop->GetPurchasableItemIndexes("army"), (ShopPosition{0, 1, 0}));
    EXPECT_EQ(shop->GetPurchasableItemIndexes("gems"), (ShopPosition{3, 0, 0}));
    EXPECT_EQ(shop->GetPurchasableItemIndexes("gone"), (ShopPosition{-1, -1, -1}));
    // "free" names no itemCategory in the JSON, only a uiCategory, and is found by its category
    // all the same.
    EXPECT_EQ(shop->GetPurchasableItemIndexes(PurchasableItemCategory::dailyWagon), (ShopPosition{1, 0, 0}));
    EXPECT_EQ(shop->GetShopTabForId("big"), ShopTab::wagons);
    EXPECT_EQ(shop->GetShopTabForId("gone"), ShopTab::none);
    EXPECT_EQ(shop->GetShopBlockWithItem("coins")->identifier, "packs");
    // An id that the shop does not have still takes up a place in the result, so that results and
    // ids stay in step.
    EXPECT_EQ(IdsOf(shop->GetPurchasableItemsFromIdList({"coins", "gone", "free"})),
              (Ids{"coins", "", "free"}));

    EXPECT_EQ(shop->GetAllOfferShopItems(false), (Ids{"pass", "army", "coins"}));
    // With true the season pass is left out. Both lists name "army" once, though its block holds
    // it twice.
    EXPECT_EQ(shop->GetAllOfferShopItems(true), (Ids{"army", "coins"}));
    EXPECT_EQ(IdsOf(shop->GetAllWagonShopItems(true)), (Ids{"free", "odd"}));
    // Takes away the block "packs", which the checks above need, so this has to come last.
    shop->offerShop.pop_back();
    EXPECT_FALSE(shop->ThereAreOffersToShowInCarousel()) << "only the season pass is left";
}

TEST(Shop, ReplacesItemsThatItHas) {
    const Ref<ShopData> shop = Shop();
    PurchasableItem item{.identifier = "army", .price = 20};
    shop->UpdatePurchasableItemWithMatchingId(item);
    EXPECT_EQ(shop->GetItemWithOfferPopupId("army")->price, 20);
    item.identifier = "army_2";
    // The old identifier is passed separately because the new item bears another one: "army_2"
    // takes the place of "coins".
    shop->UpdatePurchasableItemWithMatchingIdentifier("coins", item);
    EXPECT_EQ(shop->GetPurchasableItemIndexes("army_2"), (ShopPosition{0, 1, 1}));
    item.identifier = "free_2";
    item.itemCategory = PurchasableItemCategory::dailyWagon;
    shop->UpdatePurchasableItemWithMatchingCategory(item);
    EXPECT_EQ(shop->GetPurchasableItemIndexes("free_2"), (ShopPosition{1, 0, 0}));
    item.identifier = "nothing";
    // An update replaces and does not add: without a match the new item is not to be found
    // afterwards.
    shop->UpdatePurchasableItemWithMatchingId(item);
    shop->UpdatePurchasableItemWithMatchingIdentifier("gone", item);
    EXPECT_FALSE(shop->GetItemWithOfferPopupId("nothing"));
}

TEST(Shop, PutsSmallNumbersFirst) {
    const Ref<ShopData> shop = Corbeline::DataObject::FromJSON<ShopData>(R"({"cosmeticsShop": [
        {"displayOrder": 5, "items": [{"identifier": "f"}]},
        {"displayOrder": 2, "items": [{"identifier": "b", "displayOrder": 1}, {"identifier": "c", "displayOrder": 3},
                                      {"identifier": "a", "displayOrder": 0}, {"identifier": "d", "displayOrder": 3}]},
        {"displayOrder": 2, "items": [{"identifier": "e"}]}]})");
    // Blocks are sorted, and so are the items within each. Equal numbers keep their order: "c"
    // stays before "d", and the block of "e" behind the other one with 2.
    shop->Sort();
    std::string order;
    shop->ForEachItem([&](int tab, const PurchasableItem& item) { order += IntText(tab) + item.identifier; });
    EXPECT_EQ(order, "2a2b2c2d2e2f");
}

TEST(Shop, AsksForLessWithADiscountAndForMoreAtHigherRanks) {
    // Multiplier and discount both apply, and the fraction is cut off, not rounded: 999 * 1.5 *
    // 0.85 = 1273.725 gives 1273, and 10 * 1.5 * 0.9 = 13.5 gives 13.
    const struct {
        int price, discount, rank, result;
    } cases[] = {{999, 0, 1, 999}, {999, 15, 2, 1273}, {999, 100, 2, 0}, {999, 0, 3, 999},
                 {10, 0, 0, 10},   {10, 0, 7, 10},     {10, 10, 2, 13}};
    for (const auto& [price, discount, rank, result] : cases) {
        // Rank 1 takes the first multiplier. Ranks 0 and 7 leave the price as it is: the last
        // entry would make it 90 at rank 7, but 10 is expected.
        PurchasableItem item{.price = price,
                             .useGoldRankMultiplier = true,
                             .goldRankMultipliers = {1, 1.5, 1, 1, 1, 1, 9},
                             .discountPercent = discount};
        EXPECT_EQ(item.GetFinalPrice(rank), result) << price << " at rank " << rank;
        item.useGoldRankMultiplier = false;
        EXPECT_LE(item.GetFinalPrice(rank), price);
    }
}

TEST(Shop, GivesMoreGoldAtHigherRanks) {
    // An item that grows takes the value of the player's rank, or for real money that of rank 5 at
    // least: rank 2 gives 50 and rank 6 gives 60. One that does not grow stays at 1, except that a
    // starter pack takes the multiplier of the rank, here 1.5. "IAP" and "iap" mean the same.
    const struct {
        const char *currency, *category;
        bool grows;
        int rank;
        double result;
    } cases[] = {{"gems", "offerBundle", true, 2, 20},
                 {"gems", "offerBundle", false, 2, 1},
                 {"IAP", "offerBundle", true, 2, 50},
                 {"iap", "offerBundle", true, 6, 60},
                 {"gems", "starterPack", false, 2, 1.5}};
    for (const auto& [currency, category, grows, rank, result] : cases) {
        PurchasableItem item{.currency = currency, .goldRankMultipliers = {1, 1.5}, .uiCategory = category};
        item.useRewardGoldMultiplier = grows;
        // Ten times the rank, so that the result tells which rank was asked for.
        EXPECT_EQ(item.GetRewardMultiplier(rank, 5, [](int ofRank) { return 10.0 * ofRank; }), result)
            << category << " for " << currency << " at rank " << rank;
    }
}

TEST(Shop, WritesPricesOfRealMoney) {
    // The amount keeps its own separators and goes before the currency, also where the text had
    // the currency first.
    EXPECT_EQ(CurrencySymbolLookUp::FormatPrice("4,99\u00a0€", "EUR"), "4,99 €");
    EXPECT_EQ(CurrencySymbolLookUp::FormatPrice("CHF 5.00", "CHF"), "5.00 CHF");
    EXPECT_EQ(CurrencySymbolLookUp::FormatPrice("$1,000.50", ""), "1,000.50");
}

TEST(Shop, SortsTheOffersToShow) {
    const Ref<ShopData> shop = Shop();
    // With false the order is that of the JSON. With true the displayOrder of the item's block
    // decides: "army" 3, "gems" 4, "pass" 5, and "gone", which is in no block, comes first. The
    // numbers in offerPopups do not decide it, or "army" with its 7 would be last.
    EXPECT_EQ(shop->GetOfferPopupIdentifiers(false), (Ids{"army", "gone", "pass", "gems"}));
    EXPECT_EQ(shop->GetOfferPopupIdentifiers(true), (Ids{"gone", "army", "gems", "pass"}));
}

TEST(Chests, TellWhatIsSure) {
    // Only a full 100 is sure; 99.999 is still random. The answers do not exclude each other: an
    // entry can be rare and mythic, or common and random.
    const struct {
        double rare, mythic;
        bool isCommon, isRare, isMythic, isRandom;
    } cases[] = {{0, 0, true, false, false, true},
                 {100, 0, false, true, false, false},
                 {100, 100, false, true, true, false},
                 {99.999, 0, false, false, false, true}};
    for (const auto& [rare, mythic, isCommon, isRare, isMythic, isRandom] : cases) {
        auto* entry = New<GachaEntryDataObject>();
        entry->rareChance = rare;
        entry->mythicChance = mythic;
        EXPECT_EQ(entry->IsGuaranteedCommon(), isCommon) << rare;
        EXPECT_EQ(entry->IsGuaranteedRare(), isRare) << rare;
        EXPECT_EQ(entry->IsGuaranteedMythic(), isMythic) << rare;
        EXPECT_EQ(entry->IsRandom(), isRandom) << rare;
    }
    const auto* chest = Corbeline::DataObject::FromJSON<GachaConfigDataObject>(
        R"({"gachaEntries": [{"rareChance": 100}, {"rareChance": 100}, {}]})");
    EXPECT_FALSE(chest->AllEntriesGuaranteedRare());
    EXPECT_FALSE(chest->AllEntriesGuaranteedCommon());
    // Without entries there is none to speak against it, so the answer is true. A caller that
    // needs a chest with contents has to check for them itself.
    EXPECT_TRUE(New<GachaConfigDataObject>()->AllEntriesGuaranteedMythic());
}

TEST(ChestSlots, GatherKeysAndThenTakeTheirTime) {
    GameRules rules;
    GameRules::SetTime("2024-03-05T12:00:00Z");
    // Read after the clock is set, because the end times below are offsets from it in
    // milliseconds.
    const int64_t now = Corbeline::ServerTime::Epoch();
    // At 15 keys a gathering slot turns from Progress to Idle. Once the timer runs, the end time
    // decides between Running and Ready.
    const struct {
        const char* state;
        int keys, timeLeft;
        std::string_view shown;
    } cases[] = {{"gatheringKeys", 14, 0, GachaSlotObjectState::Progress},
                 {"gatheringKeys", 15, 0, GachaSlotObjectState::Idle},
                 {"timerRunning", 15, 60000, GachaSlotObjectState::Running},
                 {"timerRunning", 15, -1000, GachaSlotObjectState::Ready},
                 {"", 15, 60000, GachaSlotObjectState::Progress}};
    for (const auto& [state, keys, timeLeft, shown] : cases) {
        auto* slot = New<GachaSlotDataObject>();
        slot->state = state;
        slot->keys = keys;
        slot->endTime = now + timeLeft;
        EXPECT_EQ(slot->GetState(), shown) << state << keys;
    }
    auto* slot = New<GachaSlotDataObject>();
    // 59.5 seconds. As parts of a second count as a whole one, 0 is not shown while time is left.
    slot->endTime = now + 59500;
    EXPECT_EQ(slot->SecondsLeftToEndTime(), 60) << "rounded up";
}

}  // namespace
}  // namespace Brindlemark::Data
