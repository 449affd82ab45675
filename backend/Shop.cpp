/*
 * Answers the requests for the shop, the daily items, the offers and the wheel, each through a
 * handler in the route table at the end. Purchase and OpenDaily both look an item up with
 * ItemForSale and end in Deliver; they differ in what comes before, a payment or a check of the
 * claim time. The counts and times which these two leave in the world are what Catalogue reads to
 * show limits and reset times. Deliver and Spin open chests with OpenChest.
 */
#include <algorithm>

#include "backend/Endpoints.h"
#include "data/Inventory.h"
#include "data/Season.h"
#include "data/Shop.h"

using namespace Brindlemark::Data;
using Brindlemark::PurchasableItem;

namespace Backend {

namespace {

// The start of the next day in UTC. At one and a half days it gives day 2; exactly at midnight it
// gives the midnight after, a full day later.
int64_t Tomorrow(int64_t now) {
    return (now / kDayMs + 1) * kDayMs;
}

// Divides the items between the two ways to get them: Purchase refuses those that come back,
// OpenDaily takes no others.
bool ComesBack(const PurchasableItem& item) {
    return item.uiCategory == "dailyWagon" || item.currency == "ad";
}

/// When the item can be had again; a time in the past when it can be had now.
int64_t NextClaim(const Call& call, const std::string& item) {
    const int64_t* time = call.world.claimTimes.Find(item);
    // Without an entry the item was not claimed yet, and 0 lies before the present.
    return time ? *time : 0;
}

/// The catalogue as this player sees it.
ShopData* Catalogue(Call& call) {
    // The definitions serve other calls too, so what is particular to this player goes into a deep
    // copy.
    ShopData* shop = call.Definitions().shopData->DeepCopy<ShopData>();
    shop->ForEachItem([&](int, PurchasableItem& item) {
        if (ComesBack(item)) {
            const int64_t next = NextClaim(call, item.identifier);
            item.isClaimable = next <= call.now;
            // An item that can be had already shows the present as its reset time, not the old
            // claim time.
            item.resetTime = std::max(next, call.now);
        }
        if (item.purchaseLimit > 0) {
            const int* bought = call.world.purchases.Find(item.identifier);
            Brindlemark::PurchaseLimitDataObject* limit = New<Brindlemark::PurchaseLimitDataObject>();
            limit->purchaseLimit = item.purchaseLimit;
            // With a limit of 3 and one bought, 2 are left. Items with a limit of 0 get no entry
            // at all.
            limit->purchasesLeft = item.purchaseLimit - (bought ? *bought : 0);
            shop->purchases.Set(item.identifier, limit);
        }
    });
    for (const auto& [item, rotation] : call.world.seenOffers)
        shop->offerPopups.Remove(item);
    shop->nextRefreshDate = DateTime::FromUnixMilliseconds(Tomorrow(call.now));
    return shop;
}

const DataObject* ShowShop(Call& call) {
    return Catalogue(call);
}

const DataObject* MarkSeen(Call& call) {
    call.world.seenOffers.Set(call.Text("id"), call.Int("rotationNumber"));
    return nullptr;
}

// Buying

PurchasableItem ItemForSale(const Call& call, const std::string& identifier) {
    std::optional<PurchasableItem> found;
    call.Definitions().shopData->ForEachItem([&](int, const PurchasableItem& item) {
        // The walk goes on after a match, so this keeps the first item if an identifier occurs
        // twice.
        if (!found && item.identifier == identifier) found = item;
    });
    // A rank that is too low gets the same refusal as an unknown identifier.
    Demand(found && found->unlocksAtRank <= call.Player().rank, "NOT_FOUND");
    return *found;
}

const DataObject* Deliver(Call& call, const PurchasableItem& item) {
    if (item.purchaseLimit > 0) Demand(call.world.purchases[item.identifier] < item.purchaseLimit);
    // Items without a limit are counted as well. With a limit of 1, the first purchase passes as 0
    // < 1 and the second is refused.
    ++call.world.purchases[item.identifier];
    if (item.uiCategory == "seasonPass") {
        Demand(!call.Player().seasonData->seasonPass);
        call.Player().seasonData->seasonPass = true;
    }

    // Gathers all that doesn't come out of a chest; it is told of after the chests, and left out
    // when nothing came together.
    ClaimedGachaData* loose = New<ClaimedGachaData>();
    std::vector<Ref<ClaimedGachaData>> opened;
    for (size_t i = 0; i < item.content.size(); ++i) {
        const PlayerInventoryItem& content = *item.content[i];
        // The extra goes to the first entry only: contents of 100 and 5 with an extra of 20 become
        // 120 and 5.
        int amount = content.amount + (i == 0 ? item.extraAmount : 0);
        if (content.category == "gacha") {
            // A chest with an amount of 0 is still opened once.
            for (int chest = 0; chest < std::max(amount, 1); ++chest)
                opened.push_back(OpenChest(call, content.name, call.Player().rank));
            continue;
        }
        // Multiplies the gold after the extra was added, so 120 at a factor of 1.5 gives 180;
        // fractions are cut off.
        if (content.name == PlayerResources::RESOURCE_GOLD && item.useRewardGoldMultiplier)
            amount = TruncToInt32(amount * GoldMultiplier(call.Definitions(), call.Player().rank));
        Give(call, *NewItem(content.category, content.name, amount), *loose);
    }
    if (!loose->addedResources.empty() || !loose->conversionInfos.empty()) opened.push_back(loose);
    return ClaimAnswer(call, std::move(opened));
}

const DataObject* Purchase(Call& call) {
    const PurchasableItem item = ItemForSale(call, call.Text("itemId"));
    Demand(!ComesBack(item) && item.currency != "iap");
    Pay(call, item.currency, item.GetFinalPrice(call.Player().rank));
    return Deliver(call, item);
}

/// Chests that are free once a day, and items that cost an ad.
const DataObject* OpenDaily(Call& call) {
    const PurchasableItem item = ItemForSale(call, call.Text("productId"));
    constexpr int kToleranceMs = 2000;
    Demand(ComesBack(item) && NextClaim(call, item.identifier) <= call.now + kToleranceMs);
    // Has to use the same tolerance as the check. A claim one second before midnight counts for
    // the new day, and the next one is possible a day after that midnight, not a second later.
    call.world.claimTimes.Set(item.identifier, Tomorrow(call.now + kToleranceMs));
    return Deliver(call, item);
}

// The wheel of fortune

/// Takes what a spin costs and counts it.
void PayForSpin(Call& call, const WheelOfFortuneConfig& wheel, PlayerWheelOfFortune& used) {
    const std::string kind = call.Text("spinType");
    // An unknown kind falls through to the gem count here, and is refused further down before
    // anything is counted.
    int& count = kind == "free" ? used.freeSpins : kind == "ad" ? used.watchedAd : used.usedGemIndex;
    // The client says how many spins of this kind it knows of, so a request that comes twice
    // doesn't pay twice.
    Demand(call.Int("count") == count);
    if (kind == "gem") {
        Demand(!wheel.gemConfig.empty());
        // After the last price in the list, that price stays: with three prices, the sixth spin
        // costs the third.
        const size_t place = std::min(static_cast<size_t>(count), wheel.gemConfig.size() - 1);
        Pay(call, PlayerResources::RESOURCE_GEM, wheel.gemConfig[place]);
    } else {
        Demand(kind == "free" || kind == "ad");
        Demand(count < (kind == "free" ? wheel.dailyFreeSpinLimit : wheel.dailyAdsLimit));
    }
    ++count;
}

const DataObject* Spin(Call& call) {
    const WheelOfFortuneConfig& wheel = *call.Definitions().wheelOfFortuneConfig;
    Demand(wheel.featureEnabled && !wheel.wheelGachaRewards.empty());
    PlayerWheelOfFortune& used = *call.Player().playerWheelOfFortune;
    PayForSpin(call, wheel, used);

    double all = 0;
    for (const float share : wheel.wheelGachaProbabilities)
        all += share;
    // The shares needn't add up to 1. With shares 1 and 3, a draw of 0.5 gives 2, which passes the
    // first slot and ends in the second.
    double stop = call.Chance().NextDouble() * all;
    size_t slot = 0;
    while (slot + 1 < wheel.wheelGachaRewards.size() && slot < wheel.wheelGachaProbabilities.size() &&
           stop >= wheel.wheelGachaProbabilities[slot])
        stop -= wheel.wheelGachaProbabilities[slot++];

    WheelOfFortuneResponseDataObject* answer = New<WheelOfFortuneResponseDataObject>();
    answer->claimedGachas = {OpenChest(call, wheel.wheelGachaRewards[slot], call.Player().rank)};
    answer->playerWheelOfFortune = &used;
    answer->player = &call.Player();
    answer->resources = &call.Resources();
    return answer;
}

constexpr Route kRoutes[] = {
    {"/v1/shop", &ShowShop},          {"/v1/shop/tab", &ShowShop},   {"/v1/shop/openDailyGacha", &OpenDaily},
    {"/v4/shop/purchase", &Purchase}, {"/v1/offer/seen", &MarkSeen}, {"/v1/wheelOfFortune/claim", &Spin},
};

}  // namespace

const std::span<const Route> kShopRoutes = kRoutes;

}  // namespace Backend
