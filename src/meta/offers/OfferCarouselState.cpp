#include "meta/offers/OfferCarouselState.h"

#include <algorithm>

#include "common/GameManager.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "framework/Entity.h"
#include "meta/player/NotificationManager.h"
#include "meta/shop/ConfirmPurchaseState.h"
#include "meta/shop/OfferCards.h"
#include "meta/shop/PriceButton.h"
#include "net/Metrics.h"
#include "ui/materials/UIButtonDrawer.h"

namespace Brindlemark {

using enum RelativeTo;

// --- The row

/// None that has ended.
static const PurchasableItem* FindItem(const std::string& id) {
    const Data::ShopData* shop = ShopDataManager::CurrentShopData();
    const PurchasableItem* item = shop ? shop->GetItemWithOfferPopupId(id) : nullptr;
    return item && !ShopDataManager::HasEnded(shop->GetShopBlockWithItem(id)) ? item : nullptr;
}

void OfferCarouselState::Construct(BmState* lobby, Delegate<void()> exitAction) {
    BmState::Construct(*lobby);
    const Data::ShopData& shop = *ShopDataManager::CurrentShopData();
    m_popupOfferItemList = shop.GetOfferPopupIdentifiers(true);
    m_itemList =
        ShopDataManager::HasFirstRowOfOffers() ? shop.GetAllOfferShopItems(true) : m_popupOfferItemList;
    ShopDataManager::s_showsFirstRow = false;
    m_exitAction = std::move(exitAction);
    SetAction("ACTION_PURCHASE_OFFER",
              {this, [this](const Any& offer) { PurchaseOffer(offer.Get<std::string>()); }});
}

void OfferCarouselState::Enter() {
    BmState::Enter();
    if (!m_subStateMachine) New<StateMachine>(this);
    const std::vector<UIOfferCarousel::Card> cards = Cards();
    m_isEmpty = cards.empty();
    m_offerCarouselUI = New<UIOfferCarousel>(this, cards, Delegate<void()>(this, &OfferCarouselState::Close));
}

void OfferCarouselState::Execute() {
    BmState::Execute();
    if (m_isEmpty) return Close();
    if (m_subStateMachine->GetCurrentState() || !m_offerCarouselUI->CanLeave()) return;
    const auto isGone = [this](const auto& shown) {
        return !m_boughtOffers.contains(shown.first) && !FindItem(shown.first);
    };
    if (std::ranges::any_of(m_buttons, isGone)) Refresh();
}

void OfferCarouselState::Exit() {
    BmState::Exit();
    m_offerCarouselUI->Destroy();
    if (Data::ShopData* shop = ShopDataManager::CurrentShopData()) shop->SetAllOfferPopupsAsSeen();
    constexpr const char* kSource = "offer_carousel";
    for (const std::string& offer : m_popupOfferItemList) {
        Metrics::SendOfferEvent("popup_offer_shown", kSource, offer);
        Metrics::SendOfferEvent(
            m_boughtOffers.contains(offer) ? "popup_purchase" : "popup_closed_without_buying", kSource,
            offer);
    }
}

/// What was bought here stays as it was, though the next of its series may have its place in the shop by now.
std::optional<ShopOffer> OfferCarouselState::FindOffer(const std::string& id) const {
    const auto bought = m_boughtOffers.find(id);
    if (bought != m_boughtOffers.end()) return bought->second;
    const PurchasableItem* item = FindItem(id);
    return item ? std::optional(ShopOffer::Of(*item, *this)) : std::nullopt;
}

/// Without those that the shop has no longer. The season pass has a popup of its own.
std::vector<UIOfferCarousel::Card> OfferCarouselState::Cards() {
    std::vector<UIOfferCarousel::Card> cards;
    for (const std::string& id : m_itemList) {
        const std::optional<ShopOffer> offer = FindOffer(id);
        if (!offer || offer->item.ItemCategory() == PurchasableItemCategory::seasonPass) continue;
        cards.push_back({NameOf(*offer->block),
                         {this, [this, offer = *offer](UIComponent* place) { AddOffer(place, offer); }}});
    }
    return cards;
}

void OfferCarouselState::AddOffer(UIComponent* place, const ShopOffer& offer) {
    const std::string& id = offer.item.identifier;
    const bool isPending = m_pendingPurchases.contains(id);
    const bool canBuy = offer.state.CanBeBought() && !isPending;
    ShopOffer shown = offer;
    shown.state.isAvailable = canBuy;  // else the card is grey
    New<UIBundleOfferShopItem>(place, shown, OfferForm::Showcase);
    const UIPlace below{.width = 0.42 * ParentWidth,
                        .height = 0.24 * OwnWidth,
                        .align = {.y = 0},
                        .offset = {0, -1.25, OwnHeight},
                        .depth = -20};
    auto* button = Add<UIPriceButton>(
        place, below, offer.state.isBought ? I18n::Translate("purchased_text") : PriceOf(offer).text,
        offer.state.canAffordItem || !canBuy, "ACTION_PURCHASE_OFFER", id);
    EntityManager::AddTagForEntity(button->m_entity, "buy_" + id);
    m_buttons[id] = button;
    if (canBuy) return;
    if (isPending) return button->ShowThatItWaits();
    UIButtonDrawer::DrawButton(button, ButtonColorScheme::GrayScale);
    button->SetTouchableOff();
    button->SetHitStateActionCall("");
}

void OfferCarouselState::PurchaseOffer(const std::string& id) {
    if (m_subStateMachine->GetCurrentState()) return;  // one at a time
    const std::optional<ShopOffer> offer = FindOffer(id);
    if (!offer) return Refresh();
    m_offerCarouselUI->HoldExit();
    for (const auto& [other, button] : m_buttons)
        if (other != id && button) button->Disable();
    ConfirmPurchaseState::Open(this, offer->item,
                               {this,
                                [this, id, offer = *offer](PurchaseEnd end) {
                                    // Once is enough here.
                                    if (end == PurchaseEnd::Bought)
                                        m_boughtOffers.emplace(id, offer).first->second.state.isBought = true;
                                    if (end == PurchaseEnd::Deferred) m_pendingPurchases.insert(id);
                                    Refresh();
                                }},
                               m_buttons[id]);
}

void OfferCarouselState::Refresh() {
    m_buttons.clear();
    const std::vector<UIOfferCarousel::Card> cards = Cards();
    cards.empty() ? Close() : m_offerCarouselUI->ShowCards(cards);
}

/// Not while something is being bought.
void OfferCarouselState::Close() {
    if (IsRetired() || m_subStateMachine->GetCurrentState()) return;
    SoundManager::PlayUISound("/UIButtonClose");
    const Delegate<void()> then = std::exchange(m_exitAction, nullptr);
    m_stateMachine->ClearState();
    if (then) then();
}

// --- One after the other

void OfferingState::Construct(BmState* lobby, Delegate<void()> doneCallback) {
    BmState::Construct(*lobby);
    ShopDataManager::s_showsFirstRow = false;  // it shows only what is new
    m_doneCallback = std::move(doneCallback);
}

void OfferingState::Enter() {
    BmState::Enter();
    if (!m_subStateMachine) New<StateMachine>(this);
    ShowOffer();
}

void OfferingState::ShowOffer() {
    Data::ShopData* shop = ShopDataManager::CurrentShopData();
    PurchasableItem next;
    // One that the shop has lost makes room for the next.
    while (next.identifier.empty() && GameManager::ShouldShowOfferPopup(shop, false))
        next = shop->GetNextPopupItem(true);
    if (next.identifier.empty()) return Close();
    ConfirmPurchaseState::Open(this, next,
                               {this,
                                [this, id = next.identifier](PurchaseEnd end) {
                                    if (end != PurchaseEnd::Declined) return Close();
                                    const Data::ShopData* current = ShopDataManager::CurrentShopData();
                                    const Data::ShopPosition place = current->GetPurchasableItemIndexes(id);
                                    if (place) NotificationManager::AddShopItemNotification(place.tab, id);
                                    ShowOffer();
                                }},
                               nullptr, "popup_offer");
}

void OfferingState::Close() {
    const Delegate<void()> done = std::exchange(m_doneCallback, nullptr);
    m_stateMachine->ClearState();
    if (done) done();
}

bool AreThereOffers() {
    return GameManager::ShouldShowOfferPopup(ShopDataManager::CurrentShopData(),
                                             ShopDataManager::HasFirstRowOfOffers());
}

void OpenOffers(BmState* screen, const Delegate<void()>& then) {
    State* offers = GameManager::UseOfferCarousel()
                        ? static_cast<State*>(New<OfferCarouselState>(screen, then))
                        : New<OfferingState>(screen, then);
    screen->m_subStateMachine->ChangeStateImmediately(offers);
}

}  // namespace Brindlemark
