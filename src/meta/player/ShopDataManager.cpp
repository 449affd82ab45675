#include "meta/player/ShopDataManager.h"

#include <memory>

#include "common/BmState.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "content/I18n.h"
#include "data/Currencies.h"
#include "data/Gacha.h"
#include "data/GameConfig.h"
#include "data/Inventory.h"
#include "data/Rations.h"
#include "data/Season.h"
#include "data/Shop.h"
#include "framework/Debug.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/HttpS.h"
#include "framework/Main.h"
#include "framework/TimerS.h"
#include "meta/player/NotificationManager.h"
#include "meta/player/PlayerInventoryData.h"
#include "net/IAPManager.h"
#include "net/LoginState.h"
#include "net/Requests.h"

namespace Brindlemark {

using Corbeline::ServerTime;
using Data::ShopData;

namespace {

struct Shop {
    Ref<BmState> lobby;
    Ref<ShopData> current;
    /// Waits until the player has bought what they are buying.
    Ref<ShopData> pending;
    Handle<HttpC> request;
    int64_t lastTry = 0;  ///< in milliseconds since 1970
    bool isAvailable = false;
    bool isReloadForced = false;
    std::array<float, Data::SHOP_TAB_COUNT> scrollPositions{};
};
std::unique_ptr<Shop> s_shop;

void SendUpdated() {
    EventS::SendEvent(ShopDataManager::EVENT_SOURCE, ShopDataManager::EVENT_SHOP_DATA_UPDATED);
}

// --- Purchases

const ShopPurchase* Purchase() {
    return Main::m_currentGame->GetActiveStateOfType<ShopPurchase>();
}

bool IsPurchaseInProgress() {
    const ShopPurchase* purchase = Purchase();
    return Corbeline::IAPManager::m_inProgress || (purchase && purchase->HasBegun());
}

bool IsPlayerBuying() {
    return Purchase() || IsPurchaseInProgress();
}

// --- What players can buy

bool HasRoomInInventory(const GenericItemData& item, int amount, const PlayerInventoryData& inventory) {
    using Kinds = ItemKinds;
    // Some offers name rations as a category of their own.
    const std::string& name = FindCurrency(item.category) ? item.category : item.name;
    if (const ObservableValue* owned = inventory.GetObservableValue(name)) {
        const int most = Data::PlayerResources::GetMaxAmount(name);
        return most < 0 || most >= amount + owned->GetCurrentValue();
    }
    for (const std::string_view look :
         {Kinds::SKIN, Kinds::PORTRAIT, Kinds::BRINDLEMARK, Kinds::BANNER_BG, Kinds::PORTRAIT_OR_SKIN}) {
        if (item.category != look) continue;
        const auto unlocked = inventory.m_unlockedCosmetics.find(item.category);
        return unlocked != inventory.m_unlockedCosmetics.end() && !unlocked->second.contains(item.name);
    }
    return true;
}

bool HasRoomForSome(const PurchasableItem& item, const PlayerInventoryData& inventory) {
    const std::vector<Ref<GenericItemData>> content = item.ItemContent();
    if (content.empty()) return true;  // the season pass
    for (size_t i = 0; i < content.size(); ++i) {
        const int extra = i == 0 ? std::max(item.extraAmount, 0) : 0;
        if (HasRoomInInventory(*content[i], content[i]->amount + extra, inventory)) return true;
    }
    return false;
}

/// Whether the player has bought as many as they may. The catalogue doesn't say so, only the counter does,
/// also for what can be bought once.
bool IsSoldOut(const PurchasableItem& item) {
    const Ref<PurchaseLimitDataObject>* limit = s_shop->current->purchases.Find(item.identifier);
    return limit && (*limit)->purchasesLeft <= 0;
}

/// Until the game logs in again, the season before goes on being shown.
bool IsPassOfEndedSeason(const PurchasableItem& item) {
    return item.ItemCategory() == PurchasableItemCategory::seasonPass && GameConfig::m_seasonConfig &&
           GameConfig::m_seasonConfig->HasEnded();
}

bool CanAfford(const PurchasableItem& item) {
    return s_shop->lobby->m_inventory->CanAffordPurchase(
        item.GetFinalPrice(s_shop->lobby->m_playerData->rank), item.currency);
}

/// A badge shows that there is enough for the first cosmetic wagon.
void TryAddingCosmeticWagonFtueNotification() {
    const ShopData& shop = *s_shop->current;
    const Data::ShopPosition place =
        shop.GetPurchasableItemIndexes(PurchasableItem::COSMETIC_WAGON_IDENTIFIER);
    if (!place || GameManager::m_ftueManager->FtueStepIsFinished(FtueSteps::buyCosmeticWagon)) return;
    const PurchasableItem& wagon = *shop.GetItemWithOfferPopupId(PurchasableItem::COSMETIC_WAGON_IDENTIFIER);
    if (CanAfford(wagon)) NotificationManager::AddPersistentShopItemNotification(place.tab, wagon.identifier);
}

// --- The catalogue

/// In the order in which it is shown, with badges on what is new.
void ShowChanges(ShopData& shop) {
    shop.Sort();
    const Data::PlayerData* player = s_shop->lobby->m_playerData;
    NotificationManager::SyncNotificationsWithShopItems(
        shop, player->rank, player, [](const PurchasableItem& item) {
            return ShopDataManager::GetShopItemAvailabilityState(item).isAvailable;
        });
    TryAddingCosmeticWagonFtueNotification();
    SendUpdated();
}

void SetNewShopData(ShopData* data) {
    constexpr double kBuffer = 60, kUntilAvailable = 1;
    const bool isFirst = !s_shop->current;
    s_shop->current = data;
    s_shop->pending = nullptr;
    // Not all players ask in the same moment in which the server changes it.
    if (data->nextRefreshDate != DateTime())
        data->nextRefreshDate = data->nextRefreshDate + TimeSpan::FromSeconds(kBuffer);
    ShowChanges(*data);
    if (!isFirst) return;
    TimerS::CallLater(
        s_shop->lobby->m_stateEntity, "shopReadyTimerNew", kUntilAvailable,
        +[] { s_shop->isAvailable = true; });
}

void GetNewDataOK(HttpC* c) {
    s_shop->pending = Corbeline::AnswerOf<ShopData>(c);
    // An old catalogue does until the next try. Without one the game can't go on.
    if (!s_shop->pending && !s_shop->current) Corbeline::GenericFailureCallback(c);
}

void GetNewShopDataFromServer() {
    s_shop->lastTry = ServerTime::Epoch();
    s_shop->request = ShopData::GetFromServer(&GetNewDataOK, {});
}

// --- What changes with time

/// Free chests fill again.
void UpdateDailyItemTimers() {
    bool isChanged = false;
    s_shop->current->ForEachItem([&](int tab, PurchasableItem& item) {
        const bool waits = item.isClaimable == false && item.resetTime &&
                           item.ItemCategory() == PurchasableItemCategory::dailyWagon;
        if (!waits || item.TimeLeftInSeconds() > 0) return;
        item.isClaimable = isChanged = true;
        NotificationManager::AddPersistentShopItemNotification(tab, item.identifier);
    });
    if (isChanged) SendUpdated();
}

void UpdateShopOfferExpires() {
    if (IsPurchaseInProgress()) return;
    const size_t removed = std::erase_if(s_shop->current->offerShop, [](const ShopBlock* block) {
        if (block->items.size() != 1 || !ShopDataManager::HasEnded(block)) return false;
        EventS::SendEvent(ShopDataManager::EVENT_SOURCE, ShopDataManager::REMOVE_SHOP_ITEM_EVENT,
                          block->identifier);
        return true;
    });
    if (removed > 0) ShowChanges(*s_shop->current);
}

void UpdateShopReloadTimer() {
    constexpr int kTwoDays = 2 * 86400;  // what is older was never meant to be replaced
    const int secondsLeft = ServerTime::SecondsLeft(s_shop->current->nextRefreshDate);
    const bool isOld = secondsLeft <= 0 && secondsLeft > -kTwoDays;
    if (isOld || s_shop->isReloadForced) ShopDataManager::TriggerShopDataReload();
}

}  // namespace

// --- Life

void ShopDataManager::Init(BmState* lobby) {
    constexpr double kTimeLimit = 22;
    s_shop = std::make_unique<Shop>();
    s_shop->lobby = lobby;
    EventS::SubscribeToEvent(
        lobby->m_stateEntity, Corbeline::LoginState::EVENT_SOURCE,
        Corbeline::LoginState::EVENT_RELOGIN_FINISHED, +[] { TriggerShopDataReload(); });
    TimerS::CallLater(
        lobby->m_stateEntity, "shopReadyTimer", kTimeLimit, +[] {
            if (!s_shop->current) Debug::LogImportantLiveError("Shop init too more than: 22 seconds");
        });
}

void ShopDataManager::Shutdown() {
    if (s_shop) HttpS::RemoveComponent(s_shop->request);
    s_shop = nullptr;
}

void ShopDataManager::Execute() {
    if (s_shop->pending) CheckIfSafeToUpdate(s_shop->pending);
    if (s_shop->isAvailable) {
        UpdateDailyItemTimers();
        UpdateShopOfferExpires();
        UpdateShopReloadTimer();
    } else if (!s_shop->current && !s_shop->request) {
        GetNewShopDataFromServer();
    }
}

ShopData* ShopDataManager::CurrentShopData() {
    return s_shop ? s_shop->current.Get() : nullptr;
}

bool ShopDataManager::IsShopDataAvailable() {
    return s_shop && s_shop->isAvailable;
}

ShopItemAvailabilityState ShopDataManager::GetShopItemAvailabilityState(const PurchasableItem& item) {
    using Category = PurchasableItemCategory;
    const Category category = item.ItemCategory();
    const bool isSequence = category == Category::directShard || category == Category::starterPack;
    const bool isOver = isSequence && item.currentSequenceIndex >= item.sequenceLength;
    const Data::PlayerData& player = *s_shop->lobby->m_playerData;
    const bool isPass = category == Category::seasonPass;
    const bool isUnlocked = player.rank >= std::max(item.unlocksAtRank, isPass ? 1 : 0);
    const bool hasPass = isPass && player.seasonData && player.seasonData->seasonPass;
    return {.hasRoomInInventory = HasRoomForSome(item, *s_shop->lobby->m_inventory),
            .canAffordItem = CanAfford(item),
            .isAvailable = isUnlocked && item.isClaimable.value_or(true) &&
                           !HasEnded(s_shop->current->GetShopBlockWithItem(item.identifier)) &&
                           !IsPassOfEndedSeason(item) && !(isOver && category == Category::directShard),
            .isBought = isOver || hasPass || IsSoldOut(item)};
}

bool ShopDataManager::HasEnded(const ShopBlock* block) {
    return block && block->endTime != DateTime() && ServerTime::HasPassed(block->endTime);
}

std::string ShopDataManager::WhyNotForSale(const PurchasableItem& item) {
    const ShopItemAvailabilityState state = GetShopItemAvailabilityState(item);
    const std::vector<Ref<GenericItemData>> content = item.ItemContent();
    if (!state.isBought && !state.hasRoomInInventory && !content.empty())
        return I18n::Translate(content.front()->name == ItemKinds::RESOURCE_AUTOROLLS
                                   ? "Not enough room for that many autospins"
                                   : "You already own this item!");
    const int rank = s_shop->lobby->m_playerData->rank;
    if (item.ItemCategory() == PurchasableItemCategory::seasonPass && rank < 1)
        return I18n::Translate("shop_seasons_not_unlocked");
    if (IsPassOfEndedSeason(item)) return I18n::Translate("season_has_ended");
    if (rank < item.unlocksAtRank) return I18n::Translate("shop_item_unlocks_at_rank", {item.unlocksAtRank});
    return I18n::Translate("Item is not available");
}

float& ShopDataManager::ScrollPosition(int tab) {
    return s_shop->scrollPositions.at(static_cast<size_t>(tab));
}

bool ShopDataManager::HasFirstRowOfOffers() {
    return s_showsFirstRow && CurrentShopData() && !CurrentShopData()->GetAllOfferShopItems(true).empty();
}

void ShopDataManager::InvalidateShopDataExpirationDate() {
    if (!CurrentShopData()) return;
    s_shop->current->nextRefreshDate = ServerTime::UtcNow();
    s_shop->isReloadForced = true;
}

void ShopDataManager::TriggerShopDataReload() {
    constexpr int64_t kCooldown = 20'000;
    if (!IsShopDataAvailable() || s_shop->request || s_shop->pending || IsPlayerBuying()) return;
    if (!s_shop->isReloadForced && ServerTime::Epoch() - s_shop->lastTry <= kCooldown) return;
    s_shop->isReloadForced = false;
    GetNewShopDataFromServer();
}

void ShopDataManager::CheckIfSafeToUpdate(ShopData* data) {
    s_shop->pending = data;
    if (!IsPlayerBuying()) SetNewShopData(data);
}

void ShopDataManager::UpdateAfterResourcesSync() {
    if (!CurrentShopData()) return;
    TryAddingCosmeticWagonFtueNotification();
    SendUpdated();
}

void ShopDataManager::UpdateShopManagerDataAfterPurchase(const std::string& identifier) {
    ShopData* shop = CurrentShopData();
    if (!shop) return;
    if (const Ref<PurchaseLimitDataObject>* limit = shop->purchases.Find(identifier))
        --(*limit)->purchasesLeft;
    shop->offerPopups.Remove(identifier);
    shop->offerPopUpsCachedSortOrder.Remove(identifier);
    if (s_shop->request || s_shop->pending) {  // that one may not know of the purchase
        HttpS::RemoveComponent(s_shop->request);
        s_shop->pending = nullptr;
        s_shop->isReloadForced = true;
    }
    SendUpdated();
}

void ShopDataManager::AddOffers(const std::vector<Ref<ShopBlock>>& offers) {
    ShopData* shop = CurrentShopData();
    if (!shop) return;
    for (const Ref<ShopBlock>& block : offers) {
        if (block->items.empty()) continue;
        const std::string& key = block->items.front().identifier;
        if (shop->offerPopups.Find(key)) continue;
        shop->offerShop.push_back(block);
        shop->AddOfferPopUp(key, block->displayOrder);
        if (shop->purchases.Find(key)) continue;
        auto* once = New<PurchaseLimitDataObject>();
        once->purchaseLimit = once->purchasesLeft = 1;
        shop->purchases.Set(key, once);
    }
    ShowChanges(*shop);
}

}  // namespace Brindlemark
