/*
 * Loads the shop, sends purchases and keeps track of the offer popups still to be shown. Purchases
 * go through Buy, which queues them like spending and match searches. Marking a popup as seen both
 * tells the server and removes it from the local lists, and the methods that walk through the
 * popups rely on that removal.
 */
#include "data/Shop.h"

#include "net/RequestBundleManager.h"
#include "net/Requests.h"
#include "net/ServerUrls.h"

using namespace Corbeline;

namespace Brindlemark::Data {

HttpC* ShopData::GetFromServer(HttpCallback ok, HttpCallback fail) {
    return GET(EndpointURL(ServerUrls::SHOP_ALL), std::move(ok), {.failCallback = std::move(fail)});
}

HttpC* ShopData::GetSingleTabFromServer(ShopTab shopTab, HttpCallback ok) {
    // The tab is sent as its text, not its number.
    return GET(EndpointURL(ServerUrls::SHOP_TAB, {{"shop", EnumText(shopTab)}}), std::move(ok));
}

// --- Purchases

static HttpC* Buy(URL* url, const RequestCallbacks& callbacks) {
    return GET(url, callbacks.ok,
               FailuresOf(callbacks, RequestBundleManager::kTag, RequestBundleManager::kQueueTags));
}

HttpC* ShopData::PurchaseItem(std::string_view identifier, const Callbacks& callbacks,
                              std::optional<int> ftueStep) {
    URL* url = EndpointURL(ServerUrls::SHOP_PURCHASE, {{"itemId", identifier}});
    // The step is an extra parameter on the same endpoint, and a step of 0 is sent too.
    if (ftueStep) url->AddParameter("ftueStep", *ftueStep);
    return Buy(url, callbacks);
}

HttpC* ShopData::OpenDailyWagon(std::string_view identifier, const Callbacks& callbacks) const {
    // The caller gives no tab; it is looked up from the product, so the shop data must already
    // hold that product.
    const std::string_view tab = EnumText(GetShopTabForId(identifier));
    return Buy(EndpointURL(ServerUrls::DAILY_GACHA_OPEN, {{"shop", tab}, {"productId", identifier}}),
               callbacks);
}

HttpC* ShopData::RefreshDirectShopOffers(std::string_view specialOfferId, int gemCountIndex,
                                         const Callbacks& callbacks) {
    return Buy(EndpointURL(ServerUrls::ROTATE_DIRECT_SHOP_OFFERS,
                           {{"identifier", specialOfferId}, {"gemCountIndex", gemCountIndex}}),
               callbacks);
}

HttpC* ShopData::AcceptRequestForReviewReward(const Callbacks& callbacks) {
    // Neither answer to the review request is queued like a purchase.
    return GET(EndpointURL(ServerUrls::REVIEW_ACCEPT_REWARD), callbacks.ok, FailuresOf(callbacks));
}

HttpC* ShopData::DeclineRequestForReviewReward(const Callbacks& callbacks) {
    return GET(EndpointURL(ServerUrls::REVIEW_DECLINE_REWARD), callbacks.ok, FailuresOf(callbacks));
}

HttpC* WheelOfFortuneResponseDataObject::Spin(std::string_view type, int count,
                                              const RequestCallbacks& callbacks) {
    return Buy(EndpointURL(ServerUrls::CLAIM_WHEEL_OF_FORTUNE_REWARD, {{"spinType", type}, {"count", count}}),
               callbacks);
}

// --- Offers that the player has yet to see

HttpC* ShopData::SetOfferToSeen(std::string_view offerId, int rotationNumber, HttpCallback ok) {
    return GET(EndpointURL(ServerUrls::OFFER_SEEN, {{"id", offerId}, {"rotationNumber", rotationNumber}}),
               std::move(ok));
}

void ShopData::SetOfferPopupAsSeen(const std::string& key) {
    // The key must be in offerPopups. Its value is the rotation number, so it has to be read
    // before the entry is removed. The server's reply is not awaited.
    SetOfferToSeen(key, offerPopups.At(key));
    offerPopups.Remove(key);
    offerPopUpsCachedSortOrder.Remove(key);
}

PurchasableItem ShopData::GetNextPopupItem(bool setOfferAsSeen) {
    if (offerPopups.IsEmpty()) return {};
    // Kept as a copy, because SetOfferPopupAsSeen still uses the key after removing it from
    // offerPopups.
    const std::string key = ChooseOfferPopup();
    const PurchasableItem* item = GetItemWithOfferPopupId(key);
    if (setOfferAsSeen) SetOfferPopupAsSeen(key);
    // A popup whose item is not found gives an empty item, the same result as having no popups.
    return item ? *item : PurchasableItem();
}

std::vector<PurchasableItem> ShopData::GetAllOfferPopupsAndSetThemSeen() {
    std::vector<PurchasableItem> items;
    // Passing true is what ends the loop, as each pass removes the chosen popup. Popups without an
    // item add an empty entry to the list.
    while (!offerPopups.IsEmpty())
        items.push_back(GetNextPopupItem(true));
    return items;
}

void ShopData::SetAllOfferPopupsAsSeen() {
    // Walks a list of identifiers and not offerPopups itself, which shrinks with each pass.
    for (const std::string& key : GetOfferPopupIdentifiers(false))
        SetOfferPopupAsSeen(key);
}

}  // namespace Brindlemark::Data
