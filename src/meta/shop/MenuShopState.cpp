#include "meta/shop/MenuShopState.h"

#include "common/Actions.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/TouchAreaS.h"
#include "meta/ads/AdManager.h"
#include "meta/field/BackgroundScroller.h"
#include "meta/player/ArmySlots.h"
#include "meta/player/NotificationManager.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/shop/ConfirmPurchaseState.h"
#include "meta/shop/DirectOffers.h"
#include "meta/shop/ShopTabs.h"
#include "meta/widgets/Badges.h"
#include "meta/widgets/UIMenuComponents.h"
#include "net/IAPManager.h"
#include "net/Metrics.h"
#include "net/ScreenTracker.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/Navigation.h"
#include "ui/widgets/Popups.h"
#include "ui/widgets/UIForegroundText.h"

namespace Brindlemark {

using enum RelativeTo;
using Corbeline::AdManager, Corbeline::TabsControl, Corbeline::UINavigationTabsMainRight;
using Data::SHOP_TABS;

// --- One tab

void ShopSubMenuState::Construct(BmState* shop, UIComponent* container, int tab, ShopDirection direction) {
    BmState::Construct(*shop);
    m_container = container;
    m_tab = tab;
    m_direction = direction;
    for (const char* action : {Actions::BACK, Actions::ACTION_SHOW_BUTTON_SETUP})
        PassAction(action);
    m_defaultButtonVisibilitySetup = shop->m_defaultButtonVisibilitySetup;  // again after the army's editor
    SetAction(UIShopItemBase::SELECTED_ITEM,
              {this, [this](const Any& identifier) { Select(identifier.Get<std::string>()); }});
    SetAction(UIDirectOfferButtons::ACTION_REFRESH_DIRECT_SHOP_OFFERS,
              {this, [this](const Any& name) { RefreshOffers(name.Get<std::string>()); }});
    EventS::SubscribeToEvent(m_stateEntity, ShopDataManager::EVENT_SOURCE,
                             ShopDataManager::EVENT_SHOP_DATA_UPDATED, {this, &ShopSubMenuState::Refresh});
    EventS::SubscribeToEvent(m_stateEntity, Corbeline::IAPManager::EVENT_SOURCE,
                             Corbeline::IAPManager::EVENT_PRODUCTS_FOUND, {this, &ShopSubMenuState::Refresh});
}

void ShopSubMenuState::Enter() {
    BmState::Enter();
    ScreenTracker::EnterScreen(SHOP_TABS[m_tab].screenKey);
    if (m_tab == 0) ReportOffers();
    m_view = New<UIShopSubStateView>(m_container, this, m_direction);
    m_view->SetScrollPosition(ShopDataManager::ScrollPosition(m_tab));
    Rebuild();
}

void ShopSubMenuState::ReportOffers() {
    constexpr size_t kReported = 5;
    std::vector<std::string> offers;
    for (const ShopBlock* block : ShopDataManager::CurrentShopData()->offerShop) {
        for (const PurchasableItem& item : block->items) {
            if (offers.size() < kReported) offers.push_back(item.identifier);
        }
    }
    Metrics::SendShopEvent("shop_offer_tab_opened", offers);
}

void ShopSubMenuState::Execute() {
    if (m_view) {
        if (AdManager::AdsAvailable() != m_hadAds) Refresh();
        if (m_isOld && !m_view->IsTouched()) Rebuild();
        ShopDataManager::ScrollPosition(m_tab) = m_view->ScrollPosition();
    }
    BmState::Execute();
}

void ShopSubMenuState::Exit() {
    BmState::Exit();
    ScreenTracker::ExitScreen(SHOP_TABS[m_tab].screenKey);
    if (m_view) m_view->DestroyNow();
}

void ShopSubMenuState::Rebuild() {
    m_isOld = false;
    m_hadAds = AdManager::AdsAvailable();
    if (const Data::ShopData* shop = ShopDataManager::CurrentShopData()) m_view->AddShopItems(*shop, m_tab);
    NotificationManager::ConsumeShopTabNotifications(m_tab);  // the player sees what is new on its cards
}

void ShopSubMenuState::Select(const std::string& identifier) {
    m_view->Seen(identifier);
    const PurchasableItem* item = ShopDataManager::CurrentShopData()->GetItemWithOfferPopupId(identifier);
    if (!item) return Refuse("Item is not available");
    if (!ShopDataManager::GetShopItemAvailabilityState(*item).CanBeBought())
        return Refuse(ShopDataManager::WhyNotForSale(*item));
    if (ShopOffer::Of(*item, *this).LacksAd()) return Refuse("Ad is not available");
    ConfirmPurchaseState::Open(this, *item, {this, &ShopSubMenuState::Refresh});
}

void ShopSubMenuState::RefreshOffers(const std::string& name) {
    for (const ShopBlock* block : *ShopDataManager::CurrentShopData()->GetTabContentByIndex(m_tab)) {
        if (block->identifier == name)
            return m_subStateMachine->ChangeStateImmediately(New<RefreshDirectShopOffersState>(this, block));
    }
}

void ShopSubMenuState::Refuse(const std::string& why) {
    UIForegroundText::AddDefaultFloatingTextToUIElement(m_view, why);
}

// --- The tabs

ShopTabs::ShopTabs(BmState* shop, ShopDirection direction, int tab, std::string block)
    : m_shop(Self(), shop), m_direction(direction), m_block(std::move(block)) {
    if (tab >= 0 && tab < std::ssize(SHOP_TABS)) s_lastTab = tab;
    if (!shop->m_subStateMachine) New<StateMachine>(shop);
    EventS::SubscribeToEvent(shop->m_stateEntity, UINavigationTabsMainRight::EVENT_SOURCE,
                             UINavigationTabsMainRight::EVENT_CHANGE_SUB_TAB, {this, &ShopTabs::ChangeTab});
}

void ShopTabs::AddTo(TabsControl* tabs) {
    m_tabs = tabs;
    for (int i = 0; const Data::ShopTabRow& tab : SHOP_TABS) {
        const std::string label = I18n::Translate(tab.label);
        const bool hasRoom = m_direction == ShopDirection::Sideways;  // for the names of closed ones
        auto* button = tabs->AddTab(
            TabsControl::CreateContent(this, [this, i](UIComponent* content) { OpenTab(content, i); }), label,
            hasRoom ? label : "", tab.icon, tab.icon);
        EntityManager::AddTagForEntity(button->m_entity, tab.label);
        button->SetAnalyticsParams("click", "shop_screen", tab.button, "button");
        auto* badge = Add<UICNotificationMulti>(button, {.offset = {0.3, 0.45, OwnHeight}, .depth = -6},
                                                ShopNotification);
        badge->ListenShopTabNotifications(i);
        badge->Blink(0.3f, 1);
        ++i;
    }
}

void ShopTabs::ShowBlock() {
    if (!m_block.empty()) Open()->ScrollTo(m_block);
}

ShopSubMenuState* ShopTabs::Open() const {
    return static_cast<ShopSubMenuState*>(m_shop->m_subStateMachine->GetCurrentState());
}

void ShopTabs::ChangeTab(const Any& data) {
    const auto* change = data.As<Corbeline::ChangeTabEventData>();
    if (!change || !m_tabs) return;
    if (change->subTab >= 0 && change->subTab != m_open)
        m_tabs->ChangeTab(change->subTab);
    else
        Open()->m_subStateMachine->ClearState();  // as with another tab, what lies over the shop goes
    if (!change->position.empty()) Open()->ScrollTo(change->position);
}

void ShopTabs::OpenTab(UIComponent* container, int tab) {
    if (m_open == tab) return;
    if (m_open >= 0) {
        TouchAreaS::CancelAllTouches();
        SoundManager::PlayUISound("/UIButtonSmall");
    }
    m_open = s_lastTab = tab;
    if (m_direction == ShopDirection::Down)
        container->SetDrawHandler({UIConfig::WoodMaterial(), &UIMaterial::PopupScrollableContentDrawHandler});
    m_shop->m_subStateMachine->ChangeStateImmediately(
        New<ShopSubMenuState>(m_shop, container, tab, m_direction));
    container->Update();
}

// --- The shop

void MenuShopState::Construct(Lobby* lobby, UIComponent* container, int tab, const std::string& block) {
    LobbyScreen::Construct(lobby, container);
    m_tabs = New<ShopTabs>(this, ShopDirection::Down, tab, block);
}

void MenuShopState::Enter() {
    LobbyScreen::Enter();
    Metrics::SendShopEvent("shop_entered");
    // The army that the player has just looked at stays, but some tabs have none.
    const GameMode army = m_inventory->m_armySlots->m_currentArmySlotsType;
    ShowOnField(GameMode::PVP, army == GameMode::NONE ? GameMode::PVP : army);
    TellWhatArmyLacks(false);
    ShowButtons({.showRank = true, .showAutospins = true});

    auto* panel = Add<UICanvas>(m_container.Get(), {.depth = -5}, true, "Shop");
    auto* frame = New<Corbeline::UIPopupTabs>(panel, UIConfig::StoneMaterial(), ShopTabs::FirstTab(), false);
    m_tabs->AddTo(frame->m_header->TabsControl());
    panel->Update();
    m_tabs->ShowBlock();
}

void MenuShopState::Exit() {
    LobbyScreen::Exit();
    Metrics::SendShopEvent("shop_exited");
    if (m_container) m_container->DestroyChildren();
}

}  // namespace Brindlemark
