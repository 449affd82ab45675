/*
 * Takes one offer from the question to the goods. Open puts the state on a screen, either with a
 * popup that asks, or with a button whose press already was the answer. ConfirmPressed then sends
 * the purchase to the store, through an advertisement, or straight to the server, and
 * m_currentPurchaseState keeps a second payment from starting meanwhile. However it ends, m_then
 * is taken out of the state before it is called, so the caller hears of it once at most.
 * TakePurchase books the server's answer into inventory and shop, and shows the chests.
 */
#include "meta/shop/ConfirmPurchaseState.h"

#include "common/Actions.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "content/SoundManager.h"
#include "data/Definitions.h"
#include "data/ItemKinds.h"
#include "data/Player.h"
#include "data/Season.h"
#include "data/Units.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "meta/ads/AdManager.h"
#include "meta/field/Lobby.h"
#include "meta/gacha/GachaState.h"
#include "meta/player/NotificationManager.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/shop/GoToShop.h"
#include "meta/shop/PriceButton.h"
#include "meta/shop/PurchasePopup.h"
#include "meta/shop/StorePurchases.h"
#include "meta/widgets/Awaited.h"
#include "meta/widgets/FlyingResources.h"
#include "meta/widgets/TemporaryResourceBar.h"
#include "net/LoginState.h"
#include "net/Metrics.h"
#include "net/Requests.h"
#include "ui/widgets/UIForegroundText.h"

namespace Brindlemark {

using enum PurchaseConfirmationState;
using Category = PurchasableItemCategory;

void ConfirmPurchaseState::Open(BmState* screen, const PurchasableItem& item, Then then,
                                UIPriceButton* pressed, const char* source) {
    screen->m_subStateMachine->ChangeStateImmediately(
        New<ConfirmPurchaseState>(screen, item, std::move(then), pressed, source));
}

void ConfirmPurchaseState::Construct(BmState* screen, const PurchasableItem& item, Then then,
                                     UIPriceButton* pressed, const char* source) {
    BmState::Construct(*screen);
    m_screen = screen;
    m_offer = ShopOffer::Of(item, *screen);
    m_then = std::move(then);
    m_pressed = pressed;
    // A button that was pressed stands for the confirmation. Enter then makes no popup, and the
    // first Execute that can do so starts the payment.
    m_isConfirmed = pressed;
    m_source = source;
    SetAction(UIConfirmPurchaseState::ACTION_CONFIRM_PURCHASE, {this, &ConfirmPurchaseState::ConfirmPressed});
    for (const char* cancel : {UIConfirmPurchaseState::ACTION_CANCEL, Actions::BACK})
        SetAction(cancel, {this, &ConfirmPurchaseState::Leave});
    // When the shop removes the block this offer belongs to, the question goes as well. Leave
    // ignores this while an answer is awaited.
    EventS::SubscribeToEvent(m_stateEntity, ShopDataManager::EVENT_SOURCE,
                             ShopDataManager::REMOVE_SHOP_ITEM_EVENT,
                             {this, [this](const Any& block) {
                                  if (m_offer.block && m_offer.block->identifier == block.Get<std::string>())
                                      Leave();
                              }});
}

void ConfirmPurchaseState::Enter() {
    BmState::Enter();
    // From here on m_view stays null for a confirmed purchase, which is why the other methods test
    // it before use.
    if (m_isConfirmed) return;
    Metrics::SendOfferEvent("popup_offer_shown", m_source, m_offer.item.identifier);
    m_view = New<UIConfirmPurchaseState>(this, m_offer);
    // What comes by itself isn't closed by a finger that was on its way to something else.
    if (m_source == std::string_view("popup_offer"))
        Add<UICanvas>(m_view, {.depth = -20, .stopsTouches = true})->Update();
    New<TemporaryResourceBar>(*this, m_view);
    m_view->FreezeBackground();
}

/// An offer that has ended isn't for sale any more.
void ConfirmPurchaseState::Execute() {
    BmState::Execute();
    // A game that has just come back logs in first. Until then the store can't be asked.
    if (m_isConfirmed && m_offer.IsForMoney() && Corbeline::LoginState::m_loggingIn) return;
    // The mark is cleared before the call, because PayInStore may set it again if a login is under
    // way. A press on the popup during a login comes back through here once the login is over.
    if (std::exchange(m_isConfirmed, false)) return ConfirmPressed();
    if (m_currentPurchaseState != Considering) return;
    // Without a question there is nothing to consider.
    const bool isOver = m_view ? ShopDataManager::HasEnded(m_offer.block)
                               : !m_subStateMachine->GetCurrentState() && !Corbeline::AdManager::IsShowing();
    // With a popup, the offer's end closes it. Without one, the state lives as long as it has a
    // substate or an advertisement is showing. If these are gone and nothing was paid, it ends as
    // declined.
    if (isOver) Leave();
}

void ConfirmPurchaseState::Exit() {
    BmState::Exit();
    if (m_view) m_view->Destroy();
}

// This is where advertisements and floating texts are attached: the popup if there is one, or else
// the button.
const UIComponent* ConfirmPurchaseState::Face() const {
    return m_view ? static_cast<const UIComponent*>(m_view.Get()) : m_pressed.Get();
}

/// A screen that shows the goods itself reports what becomes of them, too.
void ConfirmPurchaseState::ShowThatItWaits() {
    // From now on ConfirmPressed, Pay and Leave return at once, so neither a second tap nor the
    // back button can interfere with the running purchase.
    m_currentPurchaseState = WaitingServerResponse;
    SoundManager::PlayUISound("/UIButtonGeneral");
    if (m_view) {
        Metrics::SendOfferEvent("popup_purchase", m_source, m_offer.item.identifier);
        m_view->ShowThatItWaits();
    }
    if (m_pressed) m_pressed->ShowThatItWaits();
}

void ConfirmPurchaseState::Leave() {
    // While an answer is awaited the state must stay to receive it. After an error leaving works
    // again, and the caller is told Declined.
    if (m_currentPurchaseState == WaitingServerResponse || IsRetired()) return;
    if (m_view) Metrics::SendOfferEvent("popup_closed_without_buying", m_source, m_offer.item.identifier);
    End(PurchaseEnd::Declined);
}

void ConfirmPurchaseState::End(PurchaseEnd end) {
    // The callback is moved out first and called last. By then the state is cleared, so the caller
    // may open another one on the same screen, and a second End finds nothing to call.
    const Then then = std::exchange(m_then, nullptr);
    if (!IsRetired()) m_stateMachine->ClearState();
    if (then) then(end);
}

// --- Paying

/// The advertisement service knows the shop's ads by what they bring.
static const char* PlacementOf(const ShopOffer& offer) {
    // The first thing of the offer is looked up as a chest. If there is none, the placement is
    // that of the wagon.
    const Data::GachaConfigDataObject* chest =
        offer.content.empty() ? nullptr : Definitions::GetGacha(offer.content.front()->name);
    const auto holds = [chest](std::string_view resource) {
        return chest && std::ranges::any_of(chest->gachaEntries, [resource](const auto& entry) {
                   return entry->name == resource && entry->amount > 0;
               });
    };
    // Gems are asked for first, so a chest with both gems and gold counts as one with gems.
    return holds(ItemKinds::RESOURCE_GEM)    ? "AdDailyGems"
           : holds(ItemKinds::RESOURCE_GOLD) ? "AdDailyGold"
                                             : "AdDailyWagon";
}

void ConfirmPurchaseState::ConfirmPressed() {
    if (m_currentPurchaseState != Considering) return;
    // Time may have passed since the offer was shown, so room and end are checked at the press,
    // before anything is paid.
    if (!m_offer.state.hasRoomInInventory || ShopDataManager::HasEnded(m_offer.block)) return Leave();
    if (m_offer.IsForMoney()) return PayInStore();
    // Pay is what the advertisement calls back. Until then the state remains Considering.
    if (PriceOf(m_offer).hasAdIcon)
        return Corbeline::AdManager::Watch(Face(), PlacementOf(m_offer), {this, &ConfirmPurchaseState::Pay});
    // An offer for an advertisement whose price has no ad icon goes through without watching and
    // without a look at the player's resources.
    if (m_offer.IsForAd() || CanPay(this, m_offer.Price(), m_offer.item.currency, true)) Pay();
}

void ConfirmPurchaseState::Pay() {
    // Pay can be called long after the press, when an advertisement is over. The player may have
    // left by then.
    if (IsRetired() || m_currentPurchaseState != Considering) return;
    ShowThatItWaits();
    // The answer gets its own copies of screen and offer, since ServerConfirmationReceived clears
    // this state before it hands out the goods.
    const Corbeline::RequestCallbacks callbacks =
        Answered(this,
                 {this, [this, screen = m_screen,
                         offer = m_offer](HttpC* c) { ServerConfirmationReceived(screen, offer, c); }},
                 {this, [this] {
                      // The state has to change before Leave is called, which does nothing while
                      // it is WaitingServerResponse. A popup stays open to show the failure, and a
                      // purchase without one ends.
                      m_currentPurchaseState = ErrorOnPurchase;
                      ShopDataManager::InvalidateShopDataExpirationDate();
                      m_view ? m_view->ShowThatItFailed() : Leave();
                  }});
    const std::string& id = m_offer.item.identifier;
    const Data::ShopData* shop = ShopDataManager::CurrentShopData();
    // Offers for advertisements and the daily wagon have a request of their own, made on the
    // shop's data. Without that data they take the general way below.
    if (shop && (m_offer.IsForAd() || m_offer.item.ItemCategory() == Category::dailyWagon)) {
        shop->OpenDailyWagon(id, callbacks);
        return;
    }
    FtueManager& lessons = *GameManager::m_ftueManager;
    // This is worked out once and kept, because the step is marked as finished just below, and
    // asking again for the request would give the opposite answer.
    const bool isLesson = id == PurchasableItem::COSMETIC_WAGON_IDENTIFIER &&
                          !lessons.FtueStepIsFinished(FtueSteps::buyCosmeticWagon);
    if (isLesson) {
        NotificationManager::ConsumePersistentShopNotification(id);
        lessons.SetFtueStepFinished(m_playerData, FtueSteps::buyCosmeticWagon);
    }
    Data::ShopData::PurchaseItem(
        id, callbacks,
        isLesson ? std::optional(static_cast<int>(FtueSteps::buyCosmeticWagon)) : std::nullopt);
}

void ConfirmPurchaseState::PayInStore() {
    if (Corbeline::LoginState::m_loggingIn) {
        // The press is remembered, and Execute repeats it after the login. The sound plays for the
        // first press, not for further ones while waiting.
        if (!std::exchange(m_isConfirmed, true)) SoundManager::PlayUISound("/UIButtonGeneral");
        return;
    }
    // If the purchase can't be started, the state remains Considering, so a popup can be pressed
    // again.
    if (!BuyInStore(this, Corbeline::IAPManager::GetServerProductByShopId(m_offer.item.identifier),
                    {this, [this, screen = m_screen](Corbeline::FinishedPurchase* purchase, bool isDeferred) {
                         StoreHasAnswered(screen, purchase, isDeferred);
                     }}))
        return UIForegroundText::AddDefaultFloatingTextToUIElement(Face(), "iap_no_price_found_error_label");
    // If the store has answered within the call, this state is already cleared and must not be set
    // to waiting again.
    if (IsRetired()) return;
    ShowThatItWaits();
}

void ConfirmPurchaseState::StoreHasAnswered(BmState* screen, Corbeline::FinishedPurchase* purchase,
                                            bool isDeferred) {
    // A deferred payment counts as completed here, though there are no goods yet. The caller
    // learns the difference from PurchaseEnd::Deferred.
    m_currentPurchaseState = purchase || isDeferred ? PurchaseCompleted : ErrorOnPurchase;
    if (!purchase) return End(isDeferred ? PurchaseEnd::Deferred : PurchaseEnd::Failed);
    // What was paid earlier may have come in its place.
    const bool isOther = purchase->iap && purchase->iap->shopItemId != m_offer.item.identifier;
    // Goods of another purchase are still shown below, but for the caller the offer it asked about
    // wasn't bought.
    const PurchaseEnd end = isOther ? PurchaseEnd::Failed : PurchaseEnd::Bought;
    const Then then = std::exchange(m_then, nullptr);
    if (!IsRetired()) m_stateMachine->ClearState();
    // The caller is told after the goods have been shown, so the callback travels along as a copy
    // and doesn't need this state any more.
    ShowStorePurchase(screen, *purchase, {screen, [then, end] {
                                              if (then) then(end);
                                          }});
}

void ConfirmPurchaseState::ServerConfirmationReceived(BmState* screen, const ShopOffer& offer, HttpC* c) {
    const Ref<Data::ClaimedPlayerGachaData> answer = Corbeline::AnswerOf<Data::ClaimedPlayerGachaData>(c);
    if (!answer) return Corbeline::GenericFailureCallback(c);
    m_currentPurchaseState = PurchaseCompleted;
    SoundManager::PlayUISound("/UIPurchaseSuccessful");
    const Then then = std::exchange(m_then, nullptr);
    // This state makes way before TakePurchase shows chests on the same screen. From here on the
    // code uses its parameters and the local callback.
    if (!IsRetired()) m_stateMachine->ClearState();
    TakePurchase(screen, offer.item, *answer, {screen, [then] {
                                                   if (then) then(PurchaseEnd::Bought);
                                               }});
}

// --- What has changed

namespace {

void TakeOver(Data::PlayerData& own, const Data::PlayerData& answer) {
    // An answer with an empty list of units leaves the player's own as it is.
    if (answer.unlocks && !answer.unlocks->unitGroups.empty() && own.unlocks)
        own.unlocks->unitGroups = answer.unlocks->unitGroups;
    if (!answer.seasonData) return;
    // Both must be read before seasonData is replaced below, or old and new would be the same.
    const bool hadPass = own.seasonData && own.seasonData->seasonPass;
    const bool isSameSeason =
        own.seasonData && own.seasonData->currentSeason == answer.seasonData->currentSeason;
    own.seasonData = answer.seasonData;
    // The rest is for a pass that has just been gained: none before, the same season, and one in
    // the answer. If the player had a pass or the season has changed, replacing the data is
    // enough.
    if (hadPass || !isSameSeason || !answer.seasonData->seasonPass) return;
    Metrics::SetSeasonPass(true);
    GameManager::m_firstTimeInSeasonOverviewAfterSeasonPassPurchase = true;
    own.claimedSeasonPathRewards = answer.claimedSeasonPathRewards;
}

/// Of offers that follow each other the next one takes the place, or the last one stays as bought.
void UpdateShop(Data::ShopData& shop, const PurchasableItem& bought,
                const Data::ClaimedPlayerGachaData& answer) {
    // The daily wagon is taken over in either state, other daily offers if they can be claimed.
    if (answer.dailyGacha.ItemCategory() == Category::dailyWagon || answer.dailyGacha.isClaimable) {
        shop.UpdatePurchasableItemWithMatchingId(answer.dailyGacha);
        if (answer.dailyGacha.isClaimable == false)
            NotificationManager::ConsumePersistentShopNotification(answer.dailyGacha.identifier);
    }
    const auto isSequence = [](const PurchasableItem& item) {
        return item.ItemCategory() == Category::starterPack || item.ItemCategory() == Category::directShard;
    };
    if (isSequence(answer.nextSequenceOffer)) {
        // The next offer has an identifier of its own, so the place is found by that of the offer
        // just bought.
        shop.UpdatePurchasableItemWithMatchingIdentifier(bought.identifier, answer.nextSequenceOffer);
    } else if (isSequence(bought) && bought.sequenceLength - bought.currentSequenceIndex == 1) {
        PurchasableItem last = bought;
        last.currentSequenceIndex = last.sequenceLength;
        shop.UpdatePurchasableItemWithMatchingId(last);
    }
}

}  // namespace

// The data is brought up to date first, whether or not the screen is still there, and the showing
// comes after. The callback waits for the chests, if there are any.
void TakePurchase(BmState* screen, const PurchasableItem& bought, const Data::ClaimedPlayerGachaData& answer,
                  const Delegate<void()>& then) {
    // The Refs keep screen and inventory alive until the chests have been shown, as end needs
    // both.
    const Ref<BmState> owner = screen;
    const Ref<PlayerInventoryData> inventory = screen->m_inventory;
    if (answer.player) TakeOver(*inventory->m_playerData, *answer.player);
    inventory->TakeRewards(answer.resources);
    if (Data::ShopData* shop = ShopDataManager::CurrentShopData()) UpdateShop(*shop, bought, answer);
    ShopDataManager::UpdateShopManagerDataAfterPurchase(bought.identifier);
    // On a screen that is gone there is nothing to show. The displayed values jump to the new
    // ones, and the callback isn't called.
    if (screen->IsRetired()) return inventory->SetCurrentValuesToUIValues(true);

    const auto end = [owner, inventory, then] {
        FlyingResourcesManager::SendGains(*inventory, owner->m_stateEntity);
        if (then) then();
    };
    // Without chests the gains fly at once. Otherwise GachaState gets the same function to call.
    if (answer.claimedGachas.empty()) return end();
    if (bought.ItemCategory() == Category::cosmeticWagon) {
        for (Data::ClaimedGachaData* chest : answer.claimedGachas)
            chest->gachaRank = -1;
    }
    // Offers are bright.
    GachaState::Show(screen, answer.claimedGachas, {screen, end}, {.darkness = 0.9f});
}

}  // namespace Brindlemark
