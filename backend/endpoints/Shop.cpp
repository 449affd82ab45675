#include "backend/endpoints/Shop.h"

#include <algorithm>

#include "backend/endpoints/Items.h"
#include "backend/endpoints/Quests.h"
#include "backend/endpoints/Routes.h"
#include "backend/endpoints/Season.h"
#include "base/AtClamped.h"
#include "base/Crypto.h"
#include "data/Artifacts.h"
#include "data/Inventory.h"
#include "data/ItemKinds.h"
#include "data/Quests.h"
#include "data/Season.h"
#include "data/Shop.h"
#include "data/StorePurchases.h"

using namespace Brindlemark::Data;
using Brindlemark::ItemKinds;
using Brindlemark::PurchasableItem;
using Brindlemark::PurchasableItemCategory;
using Brindlemark::ShopBlock;

namespace Backend {

namespace {

int64_t Tomorrow(int64_t now) {
    return (now / kDayMs + 1) * kDayMs;
}

bool ComesBack(const PurchasableItem& item) {
    return item.ItemCategory() == PurchasableItemCategory::dailyWagon ||
           item.currency == ItemKinds::RESOURCE_ADS;
}

/// When the item can be had again; a time in the past when it can be had now.
int64_t NextClaim(const Call& call, const std::string& item) {
    const int64_t* time = call.account.claimTimes.Find(item);
    return time ? *time : 0;
}

void FillInClaimTime(const Call& call, PurchasableItem& item) {
    const int64_t next = NextClaim(call, item.identifier);
    item.isClaimable = next <= call.now;
    // Of what can be had now the game asks whether it has been offered since.
    item.resetTime = item.isClaimable ? Tomorrow(call.now) : next;
}

int TimesBought(const Call& call, const std::string& item) {
    const int* count = call.account.purchases.Find(item);
    return count ? *count : 0;
}

std::vector<Ref<GenericItemData>> ContentsOf(const PurchasableItem& item) {
    if (!item.itemContent.IsNull()) return *item.itemContent;
    std::vector<Ref<GenericItemData>> contents;
    for (const Ref<PlayerInventoryItem>& content : item.content) {
        contents.emplace_back(NewItem(content->category, content->name, content->amount));
        contents.back()->upgradeLevel = content->upgradeLevel;
    }
    return contents;
}

// Offers that follow each other: of a pack and its boosters one is for sale, and direct offers cost more each
// time

/// Leaves one pack in the block: the first that the player hasn't bought, or the last as bought.
void KeepDuePack(const Call& call, ShopBlock& block) {
    std::vector<PurchasableItem>& items = block.items;
    if (items.empty() || items.front().ItemCategory() != PurchasableItemCategory::starterPack) return;
    const int length = static_cast<int>(items.size());
    int due = 0;
    while (due < length && TimesBought(call, items[static_cast<size_t>(due)].identifier) > 0)
        ++due;
    PurchasableItem item = items[static_cast<size_t>(std::min(due, length - 1))];
    item.currentSequenceIndex = due;
    item.sequenceLength = length;
    items = {item};
}

/// Which prices of a refresh a block of direct offers has, by its name.
const std::vector<int>* RefreshPrices(const Call& call, const ShopBlock& block) {
    const Brindlemark::ShopRotationGemsDeductionConfig& prices =
        *call.Definitions().shopRotationGemsDeductionConfig;
    if (block.identifier == "directArtifactOffers") return &prices.artifactsGemConfig;
    if (block.identifier == "directShardOffers") return &prices.unitShardsGemConfig;
    if (block.identifier == "directSkins") return &prices.skinsGemConfig;
    return nullptr;
}

/// More of an artifact serves to raise its tier alone.
bool HasHighestTier(Call& call, const GenericItemData& item) {
    return item.category == ItemKinds::ARTIFACT &&
           std::ranges::any_of(call.Resources().artifacts, [&item](const auto& artifact) {
               return artifact->artifactId == item.name &&
                      artifact->tier >= ItemKinds::MAX_ARTIFACT_TIER_AMOUNT;
           });
}

/// Chooses offers among the block's items, without what the player has already or can't use (yet). Those that
/// are `shown` only stay if there are too few others.
void DrawOffers(Call& call, ShopBlock& block, const ShopBlock* shown = nullptr) {
    constexpr size_t kOffers = 3;
    constexpr int kSteps = 3;
    std::erase_if(block.items, [&call](const PurchasableItem& item) {
        return item.unlocksAtRank > call.Player().rank ||
               std::ranges::none_of(ContentsOf(item), [&](const auto& content) {
                   return HasRoom(call, *content) && !HasHighestTier(call, *content);
               });
    });
    const bool isCosmetic = block.identifier == "directSkins";
    if (isCosmetic) block.skinOffersRemaining = static_cast<int>(block.items.size());
    for (const PurchasableItem& old : shown ? shown->items : std::vector<PurchasableItem>()) {
        if (block.items.size() > kOffers)
            std::erase_if(block.items, [&](const auto& item) { return item.identifier == old.identifier; });
    }
    if (block.items.size() > kOffers) {
        Random chance = call.Chance();
        while (block.items.size() > kOffers)
            block.items.erase(block.items.begin() + chance.Range(0, static_cast<int>(block.items.size())));
    }
    for (PurchasableItem& item : block.items) {
        item.currentSequenceIndex = 0;
        item.sequenceLength = isCosmetic ? 1 : kSteps;
    }
    block.startTime = DateTime::FromUnixMilliseconds(call.now);
    block.endTime = DateTime::FromUnixMilliseconds(Tomorrow(call.now));
}

/// Today's direct offers in place of all that could be one.
void PutInDirectOffers(Call& call, Ref<ShopBlock>& block) {
    if (!RefreshPrices(call, *block)) return;
    Ref<ShopBlock>& today = call.account.directOffers[block->identifier];
    // Who had reached none of them may have by now.
    if (!today || today->items.empty() || today->endTime.ToUnixMilliseconds() <= call.now) {
        today = block->DeepCopy<ShopBlock>();
        today->gemCountIndex = 0;
        DrawOffers(call, *today);
    }
    block = today->DeepCopy<ShopBlock>();
    for (PurchasableItem& item : block->items)
        item.price *= std::min(item.currentSequenceIndex + 1, item.sequenceLength);
}

// The catalogue

/// Chests with nothing but runes. Commanders, who wear them, lead nobody in the old lobby.
bool IsForCommanders(const Call& call, const PurchasableItem& item) {
    const auto hasRunesAlone = [&call](const Ref<PlayerInventoryItem>& content) {
        if (content->category != ItemKinds::GACHA) return false;
        const GachaConfigDataObject& chest =
            Get(call.Definitions().gachas, &GachaConfigDataObject::name, content->name);
        return !chest.gachaEntries.empty() && ItemKinds::IsRunePack(&chest);
    };
    return !item.content.empty() && std::ranges::all_of(item.content, hasRunesAlone);
}

/// Leaves in a tab what is for sale now.
void RenewTab(Call& call, ShopData::Tab& tab) {
    for (const Ref<ShopBlock>& block : tab) {
        if (block->shopBlockType == ShopBlock::FIXED_OFFER)
            block->endTime = DateTime::FromUnixMilliseconds(SeasonStart(SeasonAt(call.now) + 1));
    }
    std::erase_if(tab, [&call](const Ref<ShopBlock>& block) {
        return block->endTime != DateTime() && block->endTime.ToUnixMilliseconds() <= call.now;
    });
    for (Ref<ShopBlock>& block : tab) {
        if (call.Player().uiState != "new")
            std::erase_if(block->items, [&call](const auto& item) { return IsForCommanders(call, item); });
        PutInDirectOffers(call, block);
        KeepDuePack(call, *block);
    }
}

bool IsSoldOut(const ShopData& shop, const PurchasableItem& item) {
    const auto* limit = shop.purchases.Find(item.identifier);
    const bool isLastOfSequence = item.sequenceLength > 0 && item.currentSequenceIndex >= item.sequenceLength;
    return isLastOfSequence || (limit && (*limit)->purchasesLeft <= 0);
}

/// Offers that the player has seen or bought don't open by themselves again.
void ForgetSeenOffers(const Call& call, ShopData& shop) {
    for (const auto& [offer, rotation] : OrderedMap(shop.offerPopups)) {
        const int* seen = call.account.seenOffers.Find(offer);
        const PurchasableItem* item = shop.GetItemWithOfferPopupId(offer);
        if (!item || IsSoldOut(shop, *item) || (seen && *seen == rotation)) shop.offerPopups.Remove(offer);
    }
}

/// All offers but the season pass open after each login, first those that can be bought. Once there are none,
/// the others go, too.
void PutAwaySoldOutOffers(ShopData& shop) {
    constexpr int kBehindOthers = 1000;
    const auto isSoldOut = [&shop](const Ref<ShopBlock>& block) {
        return std::ranges::all_of(block->items, [&](const auto& item) { return IsSoldOut(shop, item); });
    };
    const auto isPass = [](const Ref<ShopBlock>& block) {
        return std::ranges::any_of(block->items, [](const PurchasableItem& item) {
            return item.ItemCategory() == PurchasableItemCategory::seasonPass;
        });
    };
    if (std::ranges::all_of(shop.offerShop,
                            [&](const auto& block) { return isPass(block) || isSoldOut(block); }))
        std::erase_if(shop.offerShop, isSoldOut);
    for (const Ref<ShopBlock>& block : shop.offerShop)
        if (isSoldOut(block)) block->displayOrder += kBehindOthers;
}

/// The shop as the player sees it now. Purchases are looked up in it, so its prices hold.
ShopData* Catalogue(Call& call) {
    ShopData* shop = call.Definitions().shopData->DeepCopy<ShopData>();
    for (const ShopTabRow& row : SHOP_TABS)
        RenewTab(call, shop->*row.blocks);
    shop->ForEachItem([&](int, PurchasableItem& item) {
        if (ComesBack(item)) FillInClaimTime(call, item);
        if (item.purchaseLimit > 0) {
            Brindlemark::PurchaseLimitDataObject* limit = New<Brindlemark::PurchaseLimitDataObject>();
            limit->purchaseLimit = item.purchaseLimit;
            limit->purchasesLeft = item.purchaseLimit - TimesBought(call, item.identifier);
            shop->purchases.Set(item.identifier, limit);
        }
    });
    ForgetSeenOffers(call, *shop);
    shop->nextRefreshDate = DateTime::FromUnixMilliseconds(Tomorrow(call.now));
    return shop;
}

const DataObject* ShowShop(Call& call) {
    ShopData* shop = Catalogue(call);
    PutAwaySoldOutOffers(*shop);
    return shop;
}

const DataObject* MarkSeen(Call& call) {
    const std::string id = call.Text("id");
    if (call.Definitions().shopData->GetShopBlockWithItem(id))
        call.account.seenOffers.Set(id, call.Int("rotationNumber"));
    return nullptr;
}

/// Pays for other direct offers.
const DataObject* RefreshOffers(Call& call) {
    const std::string identifier = call.Text("identifier");
    Catalogue(call);  // the day may have changed
    for (const auto& [name, block] : call.account.directOffers) {
        // There may be nothing yet that the player can use.
        if (block->specialOfferId != identifier || block->items.empty()) continue;
        const std::vector<int>& prices = *RefreshPrices(call, *block);
        // A higher one was true before midnight.
        Demand(call.Int("gemCountIndex") >= block->gemCountIndex && !prices.empty());
        Pay(call, ItemKinds::RESOURCE_GEM, AtClamped(prices, block->gemCountIndex));
        const int refreshed = block->gemCountIndex + 1;
        const Ref<ShopBlock> all =
            call.Definitions().shopData->GetShopBlockWithItem(block->items.front().identifier);
        Ref<ShopBlock> next = all->DeepCopy<ShopBlock>();
        DrawOffers(call, *next, block);
        next->gemCountIndex = refreshed;
        call.account.directOffers.Set(name, next);
        return ShowShop(call);
    }
    Refuse("NOT_FOUND");
}

// What is found in place of an opponent

const DataObject* ForgetFoundOffer(Call& call) {
    call.account.foundOffer = nullptr;
    return nullptr;
}

// Buying

struct ForSale {
    PurchasableItem item;
    Ref<ShopBlock> block;
};

bool IsFoundOffer(const Call& call, const std::string& identifier) {
    return call.account.foundOffer && call.account.foundOffer->items.front().identifier == identifier;
}

ForSale Offer(Call& call, const std::string& identifier) {
    if (IsFoundOffer(call, identifier))
        return {call.account.foundOffer->items.front(), call.account.foundOffer};
    const Ref<ShopData> shop = Catalogue(call);
    const PurchasableItem* item = shop->GetItemWithOfferPopupId(identifier);
    Demand(item && item->unlocksAtRank <= call.Player().rank, "NOT_FOUND");
    return {*item, shop->GetShopBlockWithItem(identifier)};
}

/// Counts the purchase, and answers with the offer that takes the item's place.
PurchasableItem NextOffer(Call& call, const ForSale& sold) {
    ++call.account.purchases[sold.item.identifier];
    if (sold.item.sequenceLength == 0) return {};
    Demand(sold.item.currentSequenceIndex < sold.item.sequenceLength);
    if (Ref<ShopBlock>* today = call.account.directOffers.Find(sold.block->identifier)) {
        for (PurchasableItem& item : (*today)->items) {
            if (item.identifier == sold.item.identifier) ++item.currentSequenceIndex;
        }
        return Offer(call, sold.item.identifier).item;
    }
    const bool isLast = sold.item.currentSequenceIndex + 1 == sold.item.sequenceLength;
    if (isLast) return {};
    for (const Ref<ShopBlock>& block : Catalogue(call)->offerShop) {
        if (block->identifier == sold.block->identifier) return block->items.front();
    }
    return {};
}

/// Refuses what the player could do nothing with.
void DemandRoom(Call& call, const PurchasableItem& item) {
    if (item.purchaseLimit > 0) Demand(TimesBought(call, item.identifier) < item.purchaseLimit);
    const std::vector<Ref<GenericItemData>> contents = ContentsOf(item);
    Demand(contents.empty() ||
           std::ranges::any_of(contents, [&](const auto& content) { return HasRoom(call, *content); }));
}

ClaimedPlayerGachaData* Deliver(Call& call, const ForSale& sold) {
    const PurchasableItem& item = sold.item;
    const std::vector<Ref<GenericItemData>> contents = ContentsOf(item);

    std::vector<Ref<ClaimedGachaData>> opened;
    if (item.ItemCategory() == PurchasableItemCategory::seasonPass) OpenSeasonPass(call, opened);
    const int lowest = call.Definitions().gachaConfig->shopGachaMinimumMultiplierRank;
    const int rank = std::max(call.Player().rank, item.useMinimumGachaRank ? lowest : 0);
    const double multiplier = item.GetRewardMultiplier(call.Player().rank, lowest, [&call](int rankOfCoins) {
        return GoldMultiplier(call.Definitions(), rankOfCoins);
    });
    ClaimedGachaData* loose = New<ClaimedGachaData>();
    for (size_t i = 0; i < contents.size(); ++i) {
        const Ref<GenericItemData> content = contents[i]->DeepCopy<GenericItemData>();
        if (i == 0) content->amount += item.extraAmount;
        if (content->category == ItemKinds::GACHA || content->category == ItemKinds::DAILY_GACHA) {
            for (int chest = 0; chest < std::max(content->amount, 1); ++chest)
                opened.emplace_back(OpenChest(call, content->name, rank));
            continue;
        }
        if (content->name == ItemKinds::RESOURCE_GOLD)
            content->amount = TruncToInt32(content->amount * multiplier);
        Give(call, *content, *loose, sold.block->GoldForOwned(content->name).value_or(kGoldForOwned));
    }
    constexpr PurchasableItemCategory kWithChests[] = {
        PurchasableItemCategory::wagon, PurchasableItemCategory::dailyWagon,
        PurchasableItemCategory::offerBundle, PurchasableItemCategory::starterPack};
    if (std::ranges::count(kWithChests, item.ItemCategory()) > 0 && !opened.empty())
        CountForQuests(call, QuestDataObject::QUEST_OPEN_ERA_WAGONS, static_cast<int>(std::ssize(opened)));
    if (!loose->addedResources.empty() || !loose->conversionInfos.empty()) opened.emplace_back(loose);
    // A collection that is complete has nothing more to sell.
    Demand(item.ItemCategory() != PurchasableItemCategory::cosmeticWagon ||
           !opened.front()->addedResources.empty());
    ClaimedPlayerGachaData* answer = ClaimAnswer(call, std::move(opened));
    answer->nextSequenceOffer = NextOffer(call, sold);
    return answer;
}

const DataObject* Purchase(Call& call) {
    const ForSale sold = Offer(call, call.Text("itemId"));
    const bool isFound = IsFoundOffer(call, sold.item.identifier);
    Demand((isFound || !ComesBack(sold.item)) && ToLower(sold.item.currency) != ItemKinds::RESOURCE_IAP);
    DemandRoom(call, sold.item);
    // The found ones that cost an ad have no price.
    Pay(call, sold.item.currency, sold.item.GetFinalPrice(call.Player().rank));
    if (isFound) ForgetFoundOffer(call);
    return Deliver(call, sold);
}

/// Chests that are free once a day, and items that cost an ad.
const DataObject* OpenDaily(Call& call) {
    ForSale sold = Offer(call, call.Text("productId"));
    const int64_t due = NextClaim(call, sold.item.identifier);
    Demand(ComesBack(sold.item) && due <= call.now + kToleranceMs);
    // Just before midnight it may be the next day's already.
    call.account.claimTimes.Set(sold.item.identifier, Tomorrow(std::max(call.now, due)));
    DemandRoom(call, sold.item);
    ClaimedPlayerGachaData* answer = Deliver(call, sold);
    FillInClaimTime(call, sold.item);
    answer->dailyGacha = sold.item;
    if (sold.item.ItemCategory() == PurchasableItemCategory::dailyWagon)
        CountForQuests(call, QuestDataObject::COLLECT_DAILY_SHOP_WAGON);
    return answer;
}

/// The player has seen what was bought in the web shop.
const DataObject* ForgetWebShopPurchases(Call& call) {
    const std::vector<std::string> seen = Split(call.Text("transactionId"), ',');
    std::erase_if(call.Player().webshopNotifications, [&](const WebShopDataObject* purchase) {
        return !purchase->transaction || std::ranges::count(seen, purchase->transaction->id) > 0;
    });
    return nullptr;
}

// For real money

/// Drops the oldest purchase that wasn't paid when there are many: most who don't pay at once never do.
void ForgetUnpaid(OrderedMap<std::string, Ref<StorePurchase>>& purchases) {
    constexpr int kMost = 50;
    std::vector<std::string> unpaid;
    for (const auto& [id, purchase] : purchases)
        if (purchase->transactionId.empty()) unpaid.push_back(id);
    if (std::ssize(unpaid) > kMost) purchases.Remove(unpaid.front());
}

const DataObject* OpenStorePurchase(Call& call) {
    const ForSale sold = Offer(call, call.Text("itemId"));
    Demand(ToLower(sold.item.currency) == ItemKinds::RESOURCE_IAP && !sold.item.iapId.empty());
    DemandRoom(call, sold.item);
    StorePurchase* opened = New<StorePurchase>();
    opened->productId = sold.item.iapId;
    opened->item = sold.item;
    opened->block = sold.block;
    Corbeline::IAPPurchase* answer = New<Corbeline::IAPPurchase>();
    answer->id = NewGuid();
    answer->productId = sold.item.iapId;
    answer->shopItemId = sold.item.identifier;
    answer->shopBlockId = sold.block->identifier;
    answer->platform = call.Text("platform");
    call.account.storePurchases.Set(answer->id, opened);
    ForgetUnpaid(call.account.storePurchases);
    return answer;
}

/// Keeps how often and how much the player has paid, for the customer support.
void CountStorePurchase(Brindlemark::Data::PlayerData& player, const Corbeline::IAPPurchase& paid) {
    if (!player.purchaseData) player.purchaseData = New<PurchaseDataObject>();
    ++player.purchaseData->count;
    // There are no rates for other money.
    if (paid.currencyCode == "USD") player.purchaseData->dollarValue += std::max(paid.price, 0.0);
}

/// Gives what was promised when it was opened, whatever the shop sells by now. The same transaction brings
/// the same goods again, which are given once.
const DataObject* GrantStorePurchase(Call& call) {
    Corbeline::IAPPurchase& paid = call.Body<Corbeline::IAPPurchase>();
    Demand(call.game.isPaid && call.game.isPaid(paid), "PURCHASE_VERIFICATION_ERROR");
    Ref<StorePurchase>* found = call.account.storePurchases.Find(paid.id);
    Demand(found && paid.playerId == call.Player().playerId, "PURCHASE_PLAYER_ID_MISMATCH_ERROR");
    StorePurchase& opened = **found;
    const bool isNew = opened.transactionId.empty();
    Demand(opened.productId == paid.productId && (isNew || opened.transactionId == paid.transactionId),
           "PURCHASE_IAP_ERROR");
    if (isNew) {
        if (IsFoundOffer(call, opened.item.identifier)) ForgetFoundOffer(call);
        opened.transactionId = paid.transactionId;
        CountStorePurchase(call.Player(), paid);
        const ClaimedPlayerGachaData* delivered = Deliver(call, {opened.item, opened.block});
        opened.goods = delivered->claimedGachas;
        opened.nextOffer = delivered->nextSequenceOffer;
    }
    Corbeline::FinishedPurchase* answer = New<Corbeline::FinishedPurchase>();
    answer->claimData = ClaimAnswer(call, opened.goods);
    answer->claimData->nextSequenceOffer = opened.nextOffer;
    answer->iap = &paid;
    answer->iap->shopItemId = opened.item.identifier;
    return answer;
}

/// The player is buying what a search has found. It stays until it is paid.
const DataObject* WaitForPayment(Call&) {
    return nullptr;
}

// The wheel of fortune

/// Takes what a spin costs and counts it.
void PayForSpin(Call& call, const WheelOfFortuneConfig& wheel, PlayerWheelOfFortune& used) {
    const std::string kind = call.Text("spinType");
    int& count = kind == "free" ? used.freeSpins : kind == "ad" ? used.watchedAd : used.usedGemIndex;
    // A new day may have begun since the game counted, and a lower count is of a turn that was made.
    Demand(call.Int("count") >= count);
    if (kind == "gem") {
        Demand(!wheel.gemConfig.empty());
        Pay(call, PlayerResources::RESOURCE_GEM, AtClamped(wheel.gemConfig, count));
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
    double stop = call.Chance().NextDouble() * all;
    size_t slot = 0;
    while (slot + 1 < wheel.wheelGachaRewards.size() && slot < wheel.wheelGachaProbabilities.size() &&
           stop >= wheel.wheelGachaProbabilities[slot])
        stop -= wheel.wheelGachaProbabilities[slot++];

    auto* answer = ClaimAnswer<WheelOfFortuneResponseDataObject>(
        call, {OpenChest(call, wheel.wheelGachaRewards[slot], call.Player().rank)});
    CountForQuests(call, QuestDataObject::QUEST_DAILY_SPIN_WOF);
    answer->playerWheelOfFortune = &used;
    return answer;
}

constexpr Route kShopEndpoints[] = {
    {"/v1/shop", &ShowShop},
    {"/v1/shop/tab", &ShowShop},
    {"/v1/shopUpdate", &RefreshOffers},
    {"/v1/shop/openDailyGacha", &OpenDaily},
    {"/v4/shop/purchase", &Purchase},
    {"/v4/shop/initIap", &OpenStorePurchase},
    {"/v4/shop/purchaseIap", &GrantStorePurchase},
    {"/v1/spinoffer/iapPaymentPending", &WaitForPayment},
    {"/v1/offer/seen", &MarkSeen},
    {"/v1/rolloffer/decline", &ForgetFoundOffer},
    {"/v1/targetedoffer/decline", &ForgetFoundOffer},
    {"/v1/player/updateWebshopNotification", &ForgetWebShopPurchases},
    {"/v1/wheelOfFortune/claim", &Spin},
};

}  // namespace

void RenewSeasonOffers(Call& call) {
    for (const Ref<ShopBlock>& block : call.Definitions().shopData->offerShop) {
        if (block->shopBlockType != ShopBlock::FIXED_OFFER) continue;
        for (const PurchasableItem& item : block->items)
            call.account.purchases.Remove(item.identifier);
    }
}

ShopBlock* OfferOnTheWay(Call& call) {
    constexpr int kInterval = 10;
    const std::vector<Ref<ShopBlock>>& all = call.game.rollOffers;
    // Whoever only looks around finds nothing, and one comes after the other, or it could be the same one
    // again.
    if (!call.account.foundOffer && !all.empty() && std::exchange(call.account.hasFought, false) &&
        ++call.account.searches % kInterval == 0) {
        const auto before = static_cast<size_t>(call.account.searches / kInterval - 1);
        call.account.foundOffer = all[before % all.size()]->DeepCopy<ShopBlock>();
    }
    return call.account.foundOffer;
}

const std::span<const Route> kShopRoutes = kShopEndpoints;

}  // namespace Backend
