#include "meta/lobby/UIMainMenu.h"
#include "meta/raids/RaidKind.h"

#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "content/I18n.h"
#include "data/Events.h"
#include "data/Gacha.h"
#include "data/Player.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/Main.h"
#include "framework/TimerS.h"
#include "meta/events/MenuEventsState.h"
#include "meta/lobby/MenuState.h"
#include "meta/player/EventNotifications.h"
#include "meta/player/GachaSlots.h"
#include "meta/player/ModeLocks.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/player/ShopDataManager.h"
#include "meta/widgets/Badges.h"
#include "meta/widgets/HideableUIElement.h"
#include "meta/widgets/ScreenOf.h"
#include "meta/widgets/UIMenuComponents.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/UIConfig.h"
#include "ui/widgets/LoadingCircle.h"
#include "ui/widgets/UIForegroundText.h"

namespace Brindlemark {

using enum RelativeTo;
using namespace Corbeline;
using Tab = MenuState::SubMenuState;

void UIMainMenu::Construct(MenuState* state, int activeTab) {
    constexpr float kTabsHeight = 0.71f;
    UIRootContainer::Construct(state, false, false, true);
    CreateShade();
    m_menuUIComponents = New<UIMenuComponents>(this, *state);
    m_menuUIComponents->CreateArmyPowerTextIfNeeded();
    m_tabbedContainer =
        New<UINavigationTabsMainRight>(this, UIConfig::WoodMaterial(), activeTab, kTabsHeight);
    m_tabbedContainer->Place({.width = 0.5 * ScreenWidth, .align = {.x = 1}});
    AddTab(Tab::BATTLE, "menu_tab_pvp", "side_tab_icon_battle", GameMode::PVP);
    if (Tab::SAGA != Tab::NONE) AddTab(Tab::SAGA, "Saga", "side_tab_icon_sagamap", GameMode::SAGA);
    AddTab(Tab::EVENT, "Event", "side_tab_icon_event_skirmish", GameMode::SKIRMISH);
    AddTab(Tab::RAID, "raid_tab", "side_tab_icon_event", GameMode::PVE);
    AddTab(Tab::SHOP, "Shop", "side_tab_icon_shop", GameMode::PVP);
    AddBadges(*state->m_inventory);
    m_menuUIComponents->CreateResourceBar();
    Update();
    m_tabs = New<HideableUIElement>(m_tabbedContainer->m_tabs, OffsetForHiding(), ScreenShortest);
    m_tabs->OverrideTweenProperties(TweenStyle::CubicOut, 0.2f, TweenStyle::CubicOut, 0.15f);
    m_tabs->HideUI(false);
    m_menuUIComponents->SetResourceVisibility(false, false);
    if (GameManager::m_ftueManager->ShowResources()) m_menuUIComponents->SetResourceVisibility(true, true);
}

/// The screen darkens a little towards the tabs.
void UIMainMenu::CreateShade() {
    auto* shade = Add<UICanvas>(this, {.width = 0.1 * ScreenWidth, .align = {.x = 1}});
    shade->SetDrawHandler(UIDrawHandlers::Filled(HorizontalGradient{"000C2A00", "000C2A66"}));
}

/// For what hangs at a tab's upper right corner.
static void LeaveCornerToNotch(UIComponent* sign) {
    if (UIManager::HasNotch()) sign->Place({.align = {.x = 0.5}});
}

/// One whose battles the player can't fight yet has a lock, and says why when it is open.
void UIMainMenu::AddTab(int tab, const char* label, const std::string& icon, GameMode mode) {
    static constexpr int kLastSubTab = -1;  // whichever was open last
    const Delegate<void()> press = {
        m_tabbedContainer, [tab] {
            auto* events = Main::m_currentGame->GetActiveStateOfType<MenuEventsState>();
            if (tab == Tab::EVENT && events) return events->ShowAll();
            EventS::SendEventImmidiately(UINavigationTabsMainRight::EVENT_SOURCE,
                                         UINavigationTabsMainRight::EVENT_CHANGE_TAB,
                                         New<ChangeTabEventData>(tab, kLastSubTab));
        }};
    auto* button = m_tabbedContainer->AddTab(press, I18n::Translate(label), "", icon + "_on", icon + "_off");
    EntityManager::AddTagForEntity(button->m_entity, label + std::string(" tab"));
    if (WhyLocked(mode, *ScreenOf(*this)->m_playerData).empty()) return;
    const UILength size = 0.043 * ScreenShortest;
    auto* lock =
        Add<UICSpriteFitted>(button, {.width = size, .height = size, .align = {0.92, 0.92}, .depth = -10},
                             SpriteS::GetFrame("lock"));
    LeaveCornerToNotch(lock);
}

UICNotificationMulti* UIMainMenu::AddBadge(int tab, const NotificationType& type) {
    auto* badge =
        New<UICNotificationMulti>(m_tabbedContainer->m_tabs->m_childs.at(static_cast<size_t>(tab)), type);
    LeaveCornerToNotch(badge);
    return badge;
}

/// Nobody is called to a shop that can't be opened.
void UIMainMenu::UpdateShopBadge() {
    if (m_shopBadge) m_shopBadge->DestroyNow();
    m_shopBadge = nullptr;
    if (m_closedTabs.contains(Tab::SHOP)) return;
    m_shopBadge = AddBadge(Tab::SHOP, ShopNotification);
    m_shopBadge->ListenAllShopNotifications();
}

/// Chests that can be opened in the camp, and news of the shop and of events.
void UIMainMenu::AddBadges(const PlayerInventoryData& inventory) {
    using Slots = Data::GachaSlotDataObject;
    AddBadge(Tab::BATTLE, RewardNotification)
        ->Listen({inventory.m_gachaSlots, &GachaSlotManager::GetClaimableGachasCount},
                 {{Slots::EVENT_SOURCE, Slots::CLAIMABLE_COUNT_CHANGED}});
    UpdateShopBadge();
    constexpr double kSecondsBetweenLooks = 1;
    TimerS::AddTickerComponent(m_entity, "Raid", kSecondsBetweenLooks, 0, false,
                               {this, &UIMainMenu::UpdateRaidBadge});
    UpdateEventBadge();
    TimerS::AddTickerComponent(m_entity, "Events", kSecondsBetweenLooks, 0, false,
                               {this, &UIMainMenu::UpdateEventBadge});
    using Tabs = UINavigationTabsMainRight;
    EventS::SubscribeToEvent(m_entity, Tabs::EVENT_SOURCE_MAIN_MENU, Tabs::EVENT_MAIN_MENU_CHANGE_TAB,
                             {this, [this] {
                                  if (IsEventsTabOpen()) UpdateEventBadge();
                                  UpdateRaidBadge();
                              }});
}

/// The clan's raid, which may change whatever the player does meanwhile.
void UIMainMenu::UpdateRaidBadge() {
    Data::PlayerData& player = *ScreenOf(*this)->m_playerData;
    const bool isOpen = m_tabbedContainer->ActiveTabIndex() == Tab::RAID;
    const NotificationPackage news =
        isOpen ? NotificationPackage() : RaidKind::Of(GameMode::PVE).News(player);
    const int count = news.TotalNotificationCount();
    const char* picture = news.GetNotificationType().m_iconFrame;
    if (m_raidBadge && count > 0 && picture == m_raidBadgePicture) return m_raidBadge->SetNotification(count);
    if (m_raidBadge) std::exchange(m_raidBadge, nullptr)->Destroy();
    if (count < 1) return;
    m_raidBadgePicture = picture;
    m_raidBadge =
        New<UICNotificationSingle>(m_tabbedContainer->m_tabs->m_childs.at(static_cast<size_t>(Tab::RAID)),
                                   news.GetNotificationType(), count);
    LeaveCornerToNotch(m_raidBadge);
    m_raidBadge->Update();
}

bool UIMainMenu::IsEventsTabOpen() const {
    return m_tabbedContainer->ActiveTabIndex() == Tab::EVENT;
}

/// Something goes on that the player could join. Whoever opens the tab sees there what it is.
void UIMainMenu::UpdateEventBadge() {
    const Data::PlayerData& player = *ScreenOf(*this)->m_playerData;
    const auto isNew = [&](GameMode mode, Data::EventTypeBl event) {
        return WhyLocked(mode, player).empty() && EventNotifications::IsAnythingNew(event);
    };
    const bool areThere = !IsEventsTabOpen() && (isNew(GameMode::SKIRMISH, Data::EventTypeBl::skirmish) ||
                                                 isNew(GameMode::HUNT, Data::EventTypeBl::hunt));
    if (areThere == static_cast<bool>(m_eventBadge)) return;
    if (!areThere) return std::exchange(m_eventBadge, nullptr)->Destroy();
    m_eventBadge = Add<UICNotificationEvent>(
        m_tabbedContainer->m_tabs->m_childs.at(static_cast<size_t>(Tab::EVENT)),
        {.align = {UIManager::HasNotch() ? 0.5 : 1, 1}, .offset = {0.25, 0.15, OwnWidth}});
    m_eventBadge->Update();
}

Vector2 UIMainMenu::OffsetForHiding() {
    return {1.3f * UIMaterial::TabsMainSideWidth(), 0};
}

void UIMainMenu::TweenTabsIn() {
    m_mayTweenIn = true;
}

void UIMainMenu::UpdateTabs() {
    const FtueManager& lessons = *GameManager::m_ftueManager;
    if (m_tabbedContainer->m_hidden) return;
    if (m_mayTweenIn && lessons.ShowMenuTabs()) {
        m_tabs->ShowUI(true);
        m_mayTweenIn = false;
    }
    const bool isLoading = !ShopDataManager::IsShopDataAvailable();
    bool hasChanged = false;
    for (const int tab : {Tab::SAGA, Tab::EVENT, Tab::RAID, Tab::SHOP}) {
        const bool isClosed = !lessons.IsFirstFtueCompleted() || (tab == Tab::SHOP && isLoading);
        if (tab == Tab::NONE || isClosed == m_closedTabs.contains(tab)) continue;
        hasChanged = true;
        if (isClosed) {
            CloseTab(tab);
        } else {
            m_closedTabs.erase(tab);
            m_tabbedContainer->EnableTab(tab);
        }
        if (tab == Tab::SHOP) UpdateShopBadge();
    }
    if (isLoading != static_cast<bool>(m_shopLoading)) {
        hasChanged = true;
        UIComponent* tab = m_tabbedContainer->m_tabs->m_childs.at(static_cast<size_t>(Tab::SHOP));
        if (isLoading)
            m_shopLoading = Add<UILoadingCircle>(
                tab, {.width = 1.2 * ParentWidth,
                      .height = 1.2 * ParentHeight,
                      .offset = {UIManager::HasNotch() ? -0.175 : 0, 0, ParentWidth}});  // around the icon
        else
            m_shopLoading->DestroyNow();
    }
    if (!hasChanged) return;
    m_tabbedContainer->m_tabs->Update();
    m_tabs->Updated();
}

void UIMainMenu::CloseTab(int tab) {
    UIComponent* closed = m_tabbedContainer->m_tabs->m_childs.at(static_cast<size_t>(tab));
    m_tabbedContainer->DisableTab(tab, GameManager::m_sharedUIAtlasGrayscaleMaterial,
                                  {closed, [closed] {
                                       if (!GameManager::m_ftueManager->IsFirstFtueCompleted())
                                           UIForegroundText::AddDefaultFloatingTextToUIElement(
                                               closed, "disabled_for_tutorial");
                                   }});
    m_closedTabs.insert(tab);
}

void UIMainMenu::ClearForBattle() {
    m_menuUIComponents->DestroyResourceBar();
    m_menuUIComponents->DestroyArmyPresets();
    m_tabbedContainer->Hide();
}

void UIMainMenu::Destroy() {
    constexpr float kDuration = 0.15f;
    const Ref<UINavigationTabsMainRight> tabs = m_tabbedContainer;
    tabs->HideContent();
    tabs->DisableTouchAreas();
    tabs->DetachFromParent();
    auto* slider = New<HideableUIElement>(tabs, OffsetForHiding(), ScreenShortest);
    slider->OverrideTweenProperties(TweenStyle::CubicOut, kDuration, TweenStyle::CubicOut, kDuration);
    slider->HideUI(true, true);
    m_menuUIComponents->DestroyArmyPresets();
    DestroyNow();
}

}  // namespace Brindlemark
