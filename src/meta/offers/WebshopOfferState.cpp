#include "meta/offers/WebshopOfferState.h"

#include "base/Text.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/Player.h"
#include "data/Shop.h"
#include "meta/shop/OfferCards.h"
#include "net/Metrics.h"
#include "net/Requests.h"
#include "net/ServerUrls.h"
#include "ui/materials/BMUIConfig.h"

namespace Brindlemark {

using enum RelativeTo;

void WebshopOfferState::Construct(BmState* screen, Delegate<void()> then) {
    BmState::Construct(*screen);
    m_then = std::move(then);
}

void WebshopOfferState::Enter() {
    BmState::Enter();
    ShopDataManager::s_showsFirstRow = false;  // the next one has only what is new
    std::vector<UIOfferCarousel::Card> cards;
    std::vector<std::string> ids;
    for (const WebShopDataObject* purchase : m_playerData->webshopNotifications) {
        Metrics::SendWebShopPurchase(*purchase);
        if (purchase->transaction) ids.push_back(purchase->transaction->id);
        for (const Ref<WebShopItems>& goods : purchase->items) {
            const UIOfferCarousel::Card card{
                I18n::Translate("webshop_offer"),
                {this, [this, goods](UIComponent* place) { AddGoods(place, *goods); }}};
            cards.insert(cards.end(), static_cast<size_t>(std::max(goods->quantity, 1)), card);
        }
    }
    m_webshopOfferUI = New<UIOfferCarousel>(this, cards, Delegate<void()>(this, &WebshopOfferState::Close));
    if (cards.empty()) m_hasNothing = true;
    // Should it get lost, they are shown once more.
    Corbeline::GET(
        Corbeline::EndpointURL(ServerUrls::WEBSHOP_OFFER_SUBMIT, {{"transactionId", Join(ids, ",")}}), {});
}

void WebshopOfferState::Execute() {
    BmState::Execute();
    if (m_hasNothing) Close();
}

void WebshopOfferState::Exit() {
    BmState::Exit();
    m_webshopOfferUI->Destroy();
    m_playerData->webshopNotifications.clear();
}

void WebshopOfferState::AddGoods(UIComponent* place, const WebShopItems& goods) {
    ShopOffer offer{.state = {.hasRoomInInventory = true, .canAffordItem = true, .isAvailable = true},
                    .rank = m_playerData->rank,
                    .isPaid = true};
    offer.item.identifier = offer.item.offerHeader = goods.sku;
    offer.item.uiCategory = "offerBundle";
    offer.item.backgroundGfx = "shop_bundle_generic_vault_blur_background";
    for (const GenericItemData* item : goods.content) {
        offer.content.push_back(item->DeepCopy<GenericItemData>());
        offer.content.back()->InitializeRarity();
    }
    New<UIBundleOfferShopItem>(place, offer, OfferForm::Showcase);
    Add<Corbeline::UICTextFitted>(
        place,
        {.width = 0.9 * ParentWidth, .height = 0.07 * ParentHeight, .align = {.y = 0.04}, .depth = -20},
        I18n::Translate("webshop_congratulations"), BMUIConfig::ShopButtonFontData());
}

void WebshopOfferState::Close() {
    if (IsRetired()) return;
    SoundManager::PlayUISound("/UIButtonClose");
    const Delegate<void()> then = std::exchange(m_then, nullptr);
    m_stateMachine->ClearState();
    if (then) then();
}

}  // namespace Brindlemark
