/*
 * Works out what shop items cost and give, finds them across the tabs and replaces them in place.
 * Searches for one item go through FindItem, which walks tabs, blocks and items in stored order
 * and returns a ShopPosition; At turns that into a pointer into the shop's own data. Since the
 * first match counts, Sort can change which of several copies is found. Offers yet to be seen live
 * in two maps with the same keys, one of rotations and one of sort orders, and ChooseOfferPopup
 * fills the second as it searches.
 */
#include "data/Shop.h"

#include <algorithm>

#include "base/Numbers.h"
#include "base/Text.h"
#include "data/Gacha.h"
#include "data/Inventory.h"
#include "data/ItemKinds.h"
#include "data/Members.h"
#include "data/Player.h"
#include "framework/ServerTime.h"

namespace Brindlemark {

// PurchasableItem is a plain value without a base class, hence NoBase where the other records name
// DataObject.
RECORD_MEMBERS(PurchasableItem, Corbeline::NoBase, identifier, content, itemContent, price, shopItemType,
               currency, useGoldRankMultiplier, goldRankMultipliers, displayOrder, sticker, discountPercent,
               extraAmount, backgroundGfx, giveMaxRankFragments, unlocksAtRank, useMinimumGachaRank,
               resetTime, isClaimable, iapId, uiCategory, oneTimePurchase, offerValue, offerHeader,
               offerHeaderGfx, offerValueStickerGfx, useRewardGoldMultiplier, purchaseLimit, itemCategory,
               offerValueVisualization, currentSequenceIndex, sequenceLength, tutorialVideoUrl,
               headerColorTop, headerColorBottom, highlightedContent, headerBannerGfx)
RECORD_MEMBERS(ShopBlock, Corbeline::DataObject, identifier, items, displayOrder, startTime, endTime,
               gemCountIndex, offerHeader, offerHeaderGfx, specialOfferId, shopBlockType, skinOffersRemaining)
RECORD_MEMBERS(PurchaseLimitDataObject, Corbeline::DataObject, purchaseLimit, purchasesLeft)
RECORD_MEMBERS(ShopRotationGemsDeductionConfig, Corbeline::DataObject, unitShardsGemConfig,
               artifactsGemConfig, skinsGemConfig)

PurchasableItemCategory PurchasableItem::ItemCategory() const {
    // An explicit category wins; the text is parsed only when that is unknown. Text that names no
    // category gives unknown again, so callers needn't handle a failed parse.
    if (itemCategory != PurchasableItemCategory::unknown) return itemCategory;
    return ParseEnum<PurchasableItemCategory>(uiCategory).value_or(PurchasableItemCategory::unknown);
}

std::vector<Ref<GenericItemData>> PurchasableItem::ItemContent() const {
    // Null and empty differ here: an empty list that is present is returned as it is, and only
    // null falls back to `content`.
    if (!itemContent.IsNull()) return *itemContent;
    std::vector<Ref<GenericItemData>> items;
    for (const Data::PlayerInventoryItem* item : content)
        items.emplace_back(
            New<GenericItemData>(item->category, item->name, item->upgradeLevel, item->amount));
    return items;
}

double PurchasableItem::GetGoldRankMultiplier(int rank) const {
    constexpr int kRanks = 6;
    // Ranks count from 1 and the list from 0. With three multipliers, rank 3 reads index 2, while
    // ranks 0 and 4 give 1. Entries after the sixth are not used.
    const int known = std::min(kRanks, static_cast<int>(goldRankMultipliers.size()));
    return rank >= 1 && rank <= known ? goldRankMultipliers[static_cast<size_t>(rank - 1)] : 1;
}

int PurchasableItem::GetFinalPrice(int playerRank) const {
    int result = price;
    // The discount comes first and is cut to a whole number before the rank's multiplier applies,
    // so the order affects the result. A price of 99 with 15 percent off is 84.15, cut to 84, and
    // a multiplier of 1.5 makes it 126. The other way round, 148.5 becomes 148 and then 125.
    if (discountPercent != 0) result = TruncToInt32((100 - discountPercent) / 100.0 * result);
    if (useGoldRankMultiplier) result = TruncToInt32(GetGoldRankMultiplier(playerRank) * result);
    return result;
}

double PurchasableItem::GetRewardMultiplier(int playerRank, int leastPaidRank,
                                            const std::function<double(int)>& ofRank) const {
    // A starter pack with multipliers of its own uses them even when `useRewardGoldMultiplier` is
    // off, and `ofRank` is not called for it.
    if (ItemCategory() == PurchasableItemCategory::starterPack && !goldRankMultipliers.empty())
        return GetGoldRankMultiplier(playerRank);
    if (!useRewardGoldMultiplier) return 1;
    // The least rank lifts only purchases with money: a player of rank 2 with a least paid rank of
    // 4 gets `ofRank(4)`, but `ofRank(2)` for any other currency.
    return ofRank(ToLower(currency) == ItemKinds::RESOURCE_IAP ? std::max(playerRank, leastPaidRank)
                                                               : playerRank);
}

std::optional<int> ShopBlock::GoldForOwned(std::string_view look) const {
    for (const PurchasableItem& item : items) {
        // Just one content means that the price is for this look alone. A cosmetic bundle is
        // passed over even then, because its price is that of the bundle.
        if (item.content.size() == 1 && item.content.front()->name == look &&
            item.ItemCategory() != PurchasableItemCategory::cosmeticBundle)
            return TruncToInt32(static_cast<float>(item.price) * ItemKinds::GEMS_TO_GOLD_RATIO);
    }
    return {};
}

int PurchasableItem::TimeLeftInSeconds() const {
    constexpr int kForTheServer = 10;  // whose clock may be a little behind
    // An item without a reset time is looked up as 0, the start of 1970, and the margin is added
    // in that case too.
    return Corbeline::ServerTime::SecondsLeft(resetTime.value_or(0)) + kForTheServer;
}

std::string CurrencySymbolLookUp::FormatPrice(std::string_view storePrice, std::string_view currencyCode) {
    static constexpr std::pair<std::string_view, std::string_view> kSymbols[] = {
        {"EUR", "€"}, {"USD", "$"}, {"BRL", "R$"}, {"GBP", "£"}, {"JPY", "¥"}};
    std::string price;
    // Separators stay as the store wrote them, and other characters go, including the store's own
    // currency sign: "R$ 1.234,50" becomes "1.234,50".
    std::ranges::copy_if(storePrice, std::back_inserter(price), [](char c) {
        return std::string_view("0123456789.,").find(c) != std::string_view::npos;
    });
    // Without a code the number stands alone, with no space behind it.
    if (currencyCode.empty()) return price;
    const auto known = std::ranges::find(kSymbols, currencyCode, [](const auto& row) { return row.first; });
    return price.append(" ").append(known == std::end(kSymbols) ? currencyCode : known->second);
}

}  // namespace Brindlemark

namespace Brindlemark::Data {

RECORD_MEMBERS(ShopData, DataObject, offerShop, wagonShop, cosmeticsShop, resourceShop, purchases,
               offerPopups, offerPopUpsCachedSortOrder, nextRefreshDate)
RECORD_MEMBERS(ShopConfig, DataObject, offerCarouselEnabled)
RECORD_MEMBERS(PurchaseDataObject, DataObject, count, dollarValue)
RECORD_MEMBERS(WheelOfFortuneConfig, DataObject, featureEnabled, gemConfig, dailyAdsLimit, dailyFreeSpinLimit,
               wheelGachaRewards, wheelGachaProbabilities)
RECORD_MEMBERS(PlayerWheelOfFortune, DataObject, freeSpins, watchedAd, usedGemIndex)
RECORD_MEMBERS(WheelOfFortuneResponseDataObject, DataObject, playerWheelOfFortune, player, claimedGachas,
               resources)

// --- What there is

static_assert(SHOP_TAB_COUNT == static_cast<size_t>(ShopTab::seasonPass), "ShopTab begins with the tabs");

auto ShopData::GetTabContentByIndex(int tabIndex) const -> const Tab* {
    // SHOP_TABS holds pointers to members, so the row picks the vector within this very object.
    // With four rows, index 4 and above give null, which covers `ShopTab::seasonPass`, `all` and
    // `none`.
    return tabIndex < 0 || tabIndex >= std::ssize(SHOP_TABS) ? nullptr : &(this->*SHOP_TABS[tabIndex].blocks);
}

/// The first item that fits.
template <class Condition>
static ShopPosition FindItem(const ShopData& shop, const Condition& fits) {
    ShopPosition place;
    for (place.tab = 0; place.tab < std::ssize(SHOP_TABS); ++place.tab) {
        // Blocks are counted anew in each tab. If the first tab has no match and the third item of
        // the second tab's first block fits, the result is tab 1, block 0, item 2.
        place.block = 0;
        for (const ShopBlock* block : *shop.GetTabContentByIndex(place.tab)) {
            const auto item = std::ranges::find_if(block->items, fits);
            place.item = static_cast<int>(item - block->items.begin());
            if (item != block->items.end()) return place;
            ++place.block;
        }
    }
    // A fresh position is needed here: after a miss `place.item` holds the size of the last block
    // searched, which would pass for a valid index.
    return {};
}

ShopPosition ShopData::GetPurchasableItemIndexes(std::string_view identifier) const {
    return FindItem(*this, [&](const PurchasableItem& item) { return item.identifier == identifier; });
}

ShopPosition ShopData::GetPurchasableItemIndexes(PurchasableItemCategory category) const {
    // Compares the resolved category, so items that carry theirs only in `uiCategory` are found
    // too.
    return FindItem(*this, [&](const PurchasableItem& item) { return item.ItemCategory() == category; });
}

ShopTab ShopData::GetShopTabForId(std::string_view identifier) const {
    const ShopPosition position = GetPurchasableItemIndexes(identifier);
    // The cast holds because the rows of SHOP_TABS stand in the order of ShopTab: tab 2 is
    // `cosmetics`.
    return position ? static_cast<ShopTab>(position.tab) : ShopTab::none;
}

PurchasableItem* ShopData::At(const ShopPosition& position) const {
    if (!position) return nullptr;
    // The method is const, yet the item can be changed through the result, as the tabs hold
    // references to blocks. A position is good only until blocks or items move; an index past the
    // end makes `at` throw.
    ShopBlock& block = *GetTabContentByIndex(position.tab)->at(static_cast<size_t>(position.block));
    return &block.items.at(static_cast<size_t>(position.item));
}

ShopBlock* ShopData::GetShopBlockWithItem(std::string_view identifier) const {
    const ShopPosition position = GetPurchasableItemIndexes(identifier);
    if (!position) return nullptr;
    return GetTabContentByIndex(position.tab)->at(static_cast<size_t>(position.block));
}

const PurchasableItem* ShopData::GetItemWithOfferPopupId(std::string_view identifier) const {
    // Searches the whole shop by identifier; `offerPopups` plays no part, so an offer already seen
    // is found as well.
    return At(GetPurchasableItemIndexes(identifier));
}

std::vector<PurchasableItem> ShopData::GetPurchasableItemsFromIdList(
    const std::vector<std::string>& ids) const {
    std::vector<PurchasableItem> items;
    for (const std::string& id : ids) {
        const PurchasableItem* item = GetItemWithOfferPopupId(id);
        // The empty item keeps the result parallel to `ids`, so callers can match them by index.
        // The items are copies, and changing them leaves the shop as it is.
        items.push_back(item ? *item : PurchasableItem());
    }
    return items;
}

template <class Condition>
static void AddItems(std::vector<PurchasableItem>& items, const ShopData::Tab& tab, const Condition& fits) {
    for (const ShopBlock* block : tab)
        std::ranges::copy_if(block->items, std::back_inserter(items), fits);
}

std::vector<std::string> ShopData::GetAllOfferShopItems(bool excludeSeasonPass) const {
    std::vector<std::string> identifiers;
    for (const ShopBlock* block : offerShop) {
        for (const PurchasableItem& item : block->items) {
            if (excludeSeasonPass && item.ItemCategory() == PurchasableItemCategory::seasonPass) continue;
            // The list itself serves as the record of what was seen, which keeps the order of
            // first appearance.
            if (std::ranges::count(identifiers, item.identifier) == 0) identifiers.push_back(item.identifier);
        }
    }
    return identifiers;
}

std::vector<PurchasableItem> ShopData::GetAllWagonShopItems(bool onlySoftCurrencyOnes) const {
    std::vector<PurchasableItem> items;
    // Only "iap" is left out, so wagons that cost an ad stay in.
    AddItems(items, wagonShop,
             [&](const PurchasableItem& item) { return !onlySoftCurrencyOnes || item.currency != "iap"; });
    return items;
}

void ShopData::ForEachItem(const std::function<void(int tabIndex, PurchasableItem& item)>& visit) const {
    // `visit` gets the stored item, not a copy. It may change fields but must not add, remove or
    // reorder blocks or items, which would upset the loops that are running.
    for (int tab = 0; const ShopTabRow& row : SHOP_TABS) {
        for (ShopBlock* block : this->*row.blocks) {
            for (PurchasableItem& item : block->items)
                visit(tab, item);
        }
        ++tab;
    }
}

// --- Changes

void ShopData::Sort() {
    for (const ShopTabRow& row : SHOP_TABS) {
        Tab& tab = this->*row.blocks;
        // Stable sorting leaves blocks and items of equal order as they arrived. Pointers to items
        // and positions from before the sort may now lead to other items.
        std::ranges::stable_sort(tab, {}, [](const ShopBlock* block) { return block->displayOrder; });
        for (ShopBlock* block : tab)
            std::ranges::stable_sort(block->items, {}, &PurchasableItem::displayOrder);
    }
}

void ShopData::UpdatePurchasableItemWithMatchingId(const PurchasableItem& updatedItem) {
    UpdatePurchasableItemWithMatchingIdentifier(updatedItem.identifier, updatedItem);
}

void ShopData::UpdatePurchasableItemWithMatchingIdentifier(std::string_view identifier,
                                                           const PurchasableItem& updatedItem) {
    // The whole record is replaced, identifier included, but only at the first place where the
    // item stands. A new `displayOrder` moves nothing until Sort runs.
    if (PurchasableItem* item = At(GetPurchasableItemIndexes(identifier))) *item = updatedItem;
}

void ShopData::UpdatePurchasableItemWithMatchingCategory(const PurchasableItem& updatedItem) {
    // The category of the new item picks the target, so the item replaced may have had a different
    // identifier.
    if (PurchasableItem* item = At(GetPurchasableItemIndexes(updatedItem.ItemCategory())))
        *item = updatedItem;
}

// --- Offers that the player has yet to see

void ShopData::AddOfferPopUp(const std::string& key, int sortOrder) {
    // Both maps get the same key. The order stored here spares ChooseOfferPopup a search and
    // counts even if the shop has no block with the item.
    offerPopups.Set(key, 1);
    offerPopUpsCachedSortOrder.Set(key, sortOrder);
}

std::vector<std::string> ShopData::GetOfferPopupIdentifiers(bool sort) const {
    std::vector<std::string> identifiers;
    for (const auto& [key, rotation] : offerPopups)
        identifiers.push_back(key);
    if (sort) {
        // The order comes from the blocks themselves, not from the cache, with a search of the
        // shop whenever a key is compared. Offers that the shop lacks count as 0, and ties keep
        // the map's order.
        std::ranges::stable_sort(identifiers, {}, [&](const std::string& key) {
            const ShopBlock* block = GetShopBlockWithItem(key);
            return block ? block->displayOrder : 0;
        });
    }
    return identifiers;
}

std::string ShopData::ChooseOfferPopup() {
    const auto sortOrder = [&](const auto& offer) {
        if (const int* cached = offerPopUpsCachedSortOrder.Find(offer.key)) return *cached;
        const ShopBlock* block = GetShopBlockWithItem(offer.key);
        // Only an order that was really found is cached; for an absent item the 0 is temporary, so
        // a later call searches again. Writing here is possible during the walk because that goes
        // over `offerPopups`, the other map.
        if (block) offerPopUpsCachedSortOrder.Set(offer.key, block->displayOrder);
        return block ? block->displayOrder : 0;
    };
    // With no offers this would read past the end, so callers check first. Given cached orders 5
    // and 2 and an offer found in a block of order 3, the one with 2 is chosen; among equals, the
    // first.
    return std::ranges::min_element(offerPopups, {}, sortOrder)->key;
}

}  // namespace Brindlemark::Data

// These stand outside the namespaces because their classes are declared there.
RECORD_MEMBERS(WebShopItems, Corbeline::DataObject, sku, quantity, price, category, content)
RECORD_MEMBERS(WebShopTransaction, Corbeline::DataObject, id, date, mode, currency, amount, status, platform,
               currency_type)
RECORD_MEMBERS(WebShopDataObject, Corbeline::DataObject, items, transaction, playerId, notificationShown)
RECORD_MEMBERS(WebShopConfig, Corbeline::DataObject, showWebshopButton, webshopLink)
