#include "meta/offers/RollOfferState.h"

#include "battle/field/BrindlemarkLevel.h"
#include "battle/units/UnitGroup.h"
#include "common/Actions.h"
#include "common/Settings.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/Gacha.h"
#include "data/ItemKinds.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/TimerS.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "meta/ads/AdManager.h"
#include "meta/battle/BattleState.h"
#include "meta/field/BackgroundScroller.h"
#include "meta/field/Lobby.h"
#include "meta/field/SlideData.h"
#include "meta/gacha/GachaState.h"
#include "meta/shop/GoToShop.h"
#include "meta/shop/OfferCards.h"
#include "meta/shop/PriceButton.h"
#include "meta/shop/StorePurchases.h"
#include "meta/widgets/Effects.h"
#include "meta/widgets/TemporaryResourceBar.h"
#include "net/Metrics.h"
#include "net/Requests.h"
#include "net/ServerUrls.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/materials/UIButtonDrawer.h"
#include "ui/widgets/ForEver.h"
#include "ui/widgets/Popups.h"
#include "ui/widgets/UIForegroundText.h"
#include "ui/widgets/UIRig.h"
#include "ui/widgets/UITextGround.h"

namespace Brindlemark {

using Corbeline::AdManager, Corbeline::AdResult, Corbeline::UICButton, Corbeline::UICTextFitted;
using enum RelativeTo;

// --- What stands over the field

class UIRollOfferContainer final : public Corbeline::UIRootContainer {
  public:
    TYPE_NAME(UIRollOfferContainer)
    void Construct(RollOfferState* state);
    /// Anew, when a purchase has come to nothing.
    void AddButtons();
    void ShowThatItWaits(bool forDecline);
    /// Not before the player has seen what it is.
    bool CanDecline() const { return m_noThanksButton; }

  private:
    void AddHeader();
    void Open();
    void ShowCard();
    void AddNoThanks();
    static void RiseFromBelow(UIComponent* c, float seconds, const Delegate<void()>& then = {});
    /// Of the wagon.
    void BurstAfter(double seconds, ResourceManager::Key effect);

    Link<RollOfferState> m_offerState{Self()};
    Handle<UIRig> m_wagon;
    Handle<UIComponent> m_touchCanvas;
    Handle<UICanvas> m_hint, m_card, m_buttons;
    Handle<UIPriceButton> m_purchaseButton, m_noThanksButton;
    bool m_mayDecline = false;
};

void UIRollOfferContainer::Construct(RollOfferState* state) {
    constexpr float kDrop = 0.45f;
    UIRootContainer::Construct(state, false, false, false, false, "Roll offer");
    FadeWhenClosed();
    m_offerState = state;
    auto* place = Add<UICButton>(this,
                                 {.width = 1 * OwnHeight,
                                  .height = Between(0.42, 0.55) * ParentHeight,
                                  .align = {Between(0.86, 0.84), Between(0.425, 0.45)},
                                  .depth = -5},
                                 Delegate<void()>(this, &UIRollOfferContainer::Open));
    place->RemoveDrawHandler();
    place->SetMargins(0);
    EntityManager::AddTagForEntity(place->m_entity, "Royal shipment");
    m_touchCanvas = place;
    auto* falling = New<UICanvas>(place);
    m_wagon = New<UIRig>(falling, "RollOffer_Template", state->IsTargeted() ? "Targetedshards" : "Roll",
                         "Push_to_open");
    AddHeader();
    // What is in it, above the wagon, and how to get at it.
    m_hint = Add<UICanvas>(this, {.width = 0.42 * ParentWidth,
                                  .height = Between(0.1, 0.11) * ParentHeight,
                                  .align = {0.93, 0.755},
                                  .depth = -20});
    int line = 0;
    for (const std::string& text : {state->Offer().Title(), I18n::Translate("tap_to_open")})
        Add<UICTextFitted>(m_hint.Get(), {.height = 0.48 * ParentHeight, .align = {.y = line++ == 0 ? 1 : 0}},
                           text, BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
    Update();
    m_hint->Appear({.seconds = 0.3f, .after = 2});
    const Vector3 end = falling->m_TC->transform->LocalPosition();
    TweenS::AddTransformTween(falling->m_TC, TweenedProperty::Position, TweenStyle::BounceOut,
                              end + Vector3(0, static_cast<float>(UIManager::ScreenHeight), 0), end, kDrop, 0,
                              true);
    SoundManager::PlayUISound("/WagonDrop_Gacha");
    BurstAfter(1.15, BM_RESOURCE::EffectRoyalShipmentConfetti_Template);
}

void UIRollOfferContainer::BurstAfter(double seconds, ResourceManager::Key effect) {
    const auto burst = [this, effect] {
        ShowParticles(m_touchCanvas, effect, 0.1f * m_touchCanvas->m_actualHeight, {0, 0, -100});
    };
    TimerS::CallLater(m_entity, "burst", seconds, {this, burst});
}

void UIRollOfferContainer::AddHeader() {
    constexpr int kVictory = 3;
    const bool isTargeted = m_offerState->IsTargeted();
    auto* header =
        Add<UICTextFitted>(this,
                           {.width = 0.5 * ParentWidth,
                            .height = Between(0.1, 0.125) * ParentHeight,
                            .align = {.y = 0.95},
                            .depth = -20},
                           I18n::Translate(isTargeted ? "offers_targeted_title" : "Royal Shipment Found!"),
                           isTargeted ? BMUIConfig::GetTargetedOfferFoundHeaderFontData()
                                      : BMUIConfig::GetBattleEndResultFontData(kVictory));
    header->SetMinMaxFontSize(0, 1, OwnHeight);
    Add<UITextGround>(header, {.width = 1.5 * ParentWidth, .height = 1.35 * ParentHeight, .depth = 1});
    header->ScaleTo({.to = 1, .from = 0, .seconds = 0.8f, .after = 1.25f, .style = TweenStyle::ElasticOut});
    TimerS::CallLater(
        m_entity, "cheer", 1, +[] {
            SoundManager::PlayUISound("/VictoryCheer");
            if (Corbeline::Settings::muteMusic) return SoundManager::PlayUISound("/RollOffer_NoMusic");
            SoundManager::StopMusic();
            SoundManager::PlayMusic(5);
        });
}

void UIRollOfferContainer::Open() {
    constexpr double kUntilCard = 2;
    constexpr float kShade = 0.6f;
    m_touchCanvas->SetHitAction({});
    m_hint->FadeTo({.to = 0, .seconds = 0.2f});
    m_touchCanvas->SetTouchableOff();
    m_touchCanvas->RemoveTouchAreas();
    m_wagon->PlayOneTimeAnimation("Open", "Open_idle", true);
    SoundManager::PlayUISound("/RollOfferChestOpen");
    BurstAfter(0.3, BM_RESOURCE::EffectRoyalShipmentOpen_Template);
    auto* shade = Add<UICanvas>(this, {.depth = -2, .ignoreParentMargins = true, .stopsTouches = true});
    shade->SetDrawHandler(UIDrawHandlers::Filled(Color{0, 0, 0, kShade}));
    shade->Update();
    shade->Appear({.seconds = 0.2f, .after = static_cast<float>(kUntilCard)});
    TimerS::CallLater(m_entity, "card", kUntilCard, {this, &UIRollOfferContainer::ShowCard});
}

void UIRollOfferContainer::ShowCard() {
    constexpr float kRise = 0.35f;
    TouchAreaS::AwaitPause(true);
    SoundManager::PlayUISound("/RollOfferItemsPopup");
    m_card = Add<UICanvas>(this, {.width = 2 * OwnHeight,
                                  .height = Between(0.4, 0.5) * ParentHeight,
                                  .align = {.y = 0.52},
                                  .depth = -60});
    New<UIBundleOfferShopItem>(m_card, m_offerState->Offer(), OfferForm::Showcase);
    Metrics::SendOfferEvent("popup_offer_shown", "roll_offer", m_offerState->Offer().item.identifier);
    AddButtons();
    m_card->Update();
    const auto hover = [card = m_card.Get()] {
        SwingForEver(card->Slide({.to = {0, -0.03f * card->GetActualHeight()},
                                  .seconds = 6,
                                  .after = 1,
                                  .style = TweenStyle::CubicInOut}));
    };
    RiseFromBelow(m_card, kRise, {m_card.Get(), hover});
    constexpr double kUntilNoThanks = 1.5;
    if (!m_offerState->IsFree())
        TimerS::CallLater(m_entity, "no thanks", kUntilNoThanks, {this, [this] {
                                                                      m_mayDecline = true;
                                                                      AddNoThanks();
                                                                      RiseFromBelow(m_noThanksButton, 0.9f);
                                                                  }});
}

void UIRollOfferContainer::RiseFromBelow(UIComponent* c, float seconds, const Delegate<void()>& then) {
    c->Slide({.from = {{0, -static_cast<float>(UIManager::ScreenHeight)}}, .seconds = seconds, .then = then});
}

void UIRollOfferContainer::AddButtons() {
    if (!m_card) return;
    if (m_buttons) m_buttons->DestroyNow();
    const ShopOffer& offer = m_offerState->Offer();
    m_buttons = Add<UICanvas>(m_card.Get(), {.width = 0.8 * ParentWidth,
                                             .height = 0.11 * ScreenHeight,
                                             .align = {.y = 0},
                                             .offset = {0, -1.35, OwnHeight},
                                             .depth = -20});
    const bool isFree = m_offerState->IsFree();
    const UIPlace place{.width = (isFree ? 0.6 : 0.48) * ParentWidth, .align = {.x = isFree ? 0.5f : 1}};
    const PriceLook price = PriceOf(offer);
    constexpr const char* kBuy = RollOfferState::ACTION_CONFIRM_PURCHASE;
    m_purchaseButton =
        offer.IsForAd()
            ? Add<UIPriceButton>(m_buttons.Get(), place, 0, std::string(ItemKinds::RESOURCE_ADS), true, kBuy)
            : Add<UIPriceButton>(m_buttons.Get(), place, price.text,
                                 offer.IsForMoney() || offer.state.canAffordItem, kBuy);
    if (m_card->m_actualWidth > 0) m_buttons->Update();
    if (m_mayDecline) AddNoThanks();
}

void UIRollOfferContainer::AddNoThanks() {
    m_noThanksButton =
        Add<UIPriceButton>(m_buttons.Get(), {.width = 0.48 * ParentWidth, .align = {.x = 0}},
                           I18n::Translate("No Thanks!"), true, RollOfferState::ACTION_NO_THANKS_PRESSED);
    UIButtonDrawer::DrawButton(m_noThanksButton, ButtonColorScheme::Orange);
    m_noThanksButton->Update();
}

void UIRollOfferContainer::ShowThatItWaits(bool forDecline) {
    for (const Handle<UIPriceButton>& button : {m_purchaseButton, m_noThanksButton})
        if (button) button->DisableTouchAreas();
    if (const auto& pressed = forDecline ? m_noThanksButton : m_purchaseButton) pressed->ShowThatItWaits();
}

// --- The way through it

void RollOfferState::Construct(BmState* battle, const ShopBlock* block, bool isTargeted) {
    BmState::Construct(*battle);
    m_battle = battle;
    m_targetedOffer = isTargeted;
    m_offer = ShopOffer::Of(block->items.front(), *this);
    m_offer.block = block->DeepCopy<ShopBlock>();
    m_offer.block->endTime = DateTime();  // it waits for the player
    if (isTargeted) m_offer.item.offerValue = -1;
    SetAction(ACTION_CONFIRM_PURCHASE, Delegate<void()>(this, &RollOfferState::ConfirmPurchase));
    for (const char* action : {ACTION_NO_THANKS_PRESSED, Actions::BACK})
        SetAction(action, Delegate<void()>(this, &RollOfferState::NoThanksPressed));
    using Scroller = BackgroundScrollerRight;
    const auto send = [](const char* event, const Any& data) {
        EventS::SendEventImmidiately(Scroller::EVENT_SOURCE, event, data);
    };
    send(Scroller::EVENT_PREPARE_OPPONENT_SLIDE_BG,
         SlideDataManager::GetRandomSlideName(SlideDataManager::CAMP_SLIDE_NAME));
    for (const auto side : {SlideVisibilityData::LEFT, SlideVisibilityData::RIGHT})
        send(Scroller::EVENT_DISABLE_SCROLLER, side);
}

bool RollOfferState::IsFree() const {
    return !m_offer.IsForAd() && !m_offer.IsForMoney() && m_offer.Price() == 0;
}

void RollOfferState::Enter() {
    BmState::Enter();
    if (!m_subStateMachine) New<StateMachine>(this);
}

/// The wagon falls onto a field that has come to rest.
void RollOfferState::Execute() {
    constexpr double kUntilParty = 1.35;
    BmState::Execute();
    if (m_rollOfferContainer || Lobby::Current()->m_rightScroller->IsMoving()) return;
    m_rollOfferContainer = New<UIRollOfferContainer>(this);
    TimerS::CallLater(m_stateEntity, "party", kUntilParty, {this, &RollOfferState::MakeUnitsPartyHard});
}

void RollOfferState::Exit() {
    BmState::Exit();
    CloseWagon();
}

void RollOfferState::CloseWagon() {
    if (m_rollOfferContainer) m_rollOfferContainer->Destroy();
}

void RollOfferState::MakeUnitsPartyHard() {
    for (const Ref<UnitGroup>& group : m_currentLevel->GetAllUnitGroups())
        group->StartCelebration();
}

void RollOfferState::ReturnToLobby() {
    if (!IsRetired()) m_battle->CallAction(BattleState::ACTION_EXIT_BATTLE_STATE);
}

void RollOfferState::ShowButtons() {
    m_isDecided = false;
    if (!IsRetired()) m_rollOfferContainer->AddButtons();
}

void RollOfferState::NoThanksPressed() {
    if (m_rollOfferContainer && m_rollOfferContainer->CanDecline()) Decline();
}

void RollOfferState::Decline() {
    if (m_isDecided) return;
    m_isDecided = true;
    SoundManager::PlayUISound("/UIButtonGeneral");
    m_rollOfferContainer->ShowThatItWaits(true);
    Corbeline::GET(Corbeline::EndpointURL(m_targetedOffer ? ServerUrls::TARGETED_OFFER_DECLINE
                                                          : ServerUrls::ROLL_OFFER_DECLINE),
                   {this, [this](HttpC*) { ReturnToLobby(); }});
}

void RollOfferState::ConfirmPurchase() {
    if (m_isDecided) return;
    if (m_offer.IsForAd()) return WatchAd();
    if (m_offer.IsForMoney()) return StartIapPurchase();
    if (CanPay(this, m_offer.Price(), m_offer.item.currency, true)) StartInGameCurrencyPurchase();
}

/// Where there is none, nobody has to watch one.
void RollOfferState::WatchAd() {
    if (!AdManager::AdsAvailable()) return StartInGameCurrencyPurchase();
    m_isDecided = true;
    AdManager::ShowAd({this,
                       [this](AdResult result) {
                           m_isDecided = false;
                           if (IsRetired()) return;
                           if (result == AdResult::Finished) return StartInGameCurrencyPurchase();
                           if (result == AdResult::Failed) return ReturnToLobby();
                           Metrics::SendAdEvent("ad_interrupted", "roll_offer");
                           Decline();
                       }},
                      "AdRollOffer");
}

void RollOfferState::StartInGameCurrencyPurchase() {
    m_isDecided = true;
    Metrics::SendOfferEvent("popup_purchase", "roll_offer", m_offer.item.identifier);
    Data::ShopData::PurchaseItem(
        m_offer.item.identifier,
        ClaimReveal(this, {.taken = {this,
                                     [this] {
                                         SoundManager::PlayUISound("/UIPurchaseSuccessful");
                                         ShopDataManager::UpdateShopManagerDataAfterPurchase(
                                             m_offer.item.identifier);
                                         CloseWagon();
                                     }},
                           .then = {this, &RollOfferState::ReturnToLobby},
                           // The same card again would be refused again, and free ones can't be declined.
                           .refused = &Corbeline::ErrorHandler::Restart,
                           .sound = "/UIButtonGeneral"}));
}

/// Some offers are made for this player alone, and stand in no list.
Ref<Corbeline::ServerProduct> RollOfferState::Product() const {
    const PurchasableItem& item = m_offer.item;
    Ref<Corbeline::ServerProduct> product = New<Corbeline::ServerProduct>();
    if (item.shopItemType == "dynamicOffer") {
        product->iapId = item.iapId;
        product->shopItemId = item.identifier;
        product->shop = m_offer.block->shopBlockType;
        product->specialOfferId = m_offer.block->specialOfferId;
        product->shopBlockId = m_offer.block->identifier;
    } else if (const auto* listed = Corbeline::IAPManager::GetServerProductByShopId(item.identifier)) {
        product = listed->DeepCopy<Corbeline::ServerProduct>();
    }
    product->isRollOffer = true;
    return product;
}

void RollOfferState::StartIapPurchase() {
    const auto answered = [this](Corbeline::FinishedPurchase* purchase, bool isDeferred) {
        if (!purchase) return isDeferred ? ReturnToLobby() : ShowButtons();
        CloseWagon();
        ShowStorePurchase(this, *purchase, {this, &RollOfferState::ReturnToLobby});
    };
    if (!BuyInStore(this, Product(), {this, answered}))
        return UIForegroundText::AddDefaultFloatingTextToUIElement(m_rollOfferContainer,
                                                                   "iap_no_price_found_error_label");
    m_isDecided = true;
    Metrics::SendOfferEvent("popup_purchase", "roll_offer", m_offer.item.identifier);
    m_rollOfferContainer->ShowThatItWaits(false);
}

}  // namespace Brindlemark
