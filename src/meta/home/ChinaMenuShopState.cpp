#include "meta/home/ChinaMenuShopState.h"

#include "common/Actions.h"
#include "content/SoundManager.h"
#include "meta/home/ChinaLobbyState.h"
#include "meta/lobby/WhatWaits.h"
#include "meta/offers/WebShopInfo.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/shop/MenuShopState.h"
#include "meta/shop/ShopTabs.h"
#include "meta/shop/WheelState.h"
#include "meta/widgets/FlyingResources.h"
#include "meta/widgets/ResourceBarManager.h"
#include "meta/widgets/UIMenuComponents.h"
#include "net/Metrics.h"
#include "ui/Screen.h"
#include "ui/widgets/Covers.h"
#include "ui/widgets/Tabs.h"

namespace Brindlemark {

using enum RelativeTo;
using Corbeline::TabsControl, Corbeline::UICButton;

namespace {

constexpr const char *kWheel = "ACTION_OPEN_WHEELOFFORTUNE", *kHome = Actions::ACTION_HOME;

/// In the lower corners, from the outside in.
struct Corner {
    const char *icon, *action;
    bool isRight;
    int place;
    float margin;                ///< around the icon, in heights
    const char* name = nullptr;  ///< in the analytics
    bool (*isThere)(const Data::PlayerData& player) = nullptr;
    const char* type = "button";  ///< there, too
};
constexpr Corner kCorners[] = {
    {"army_editor_button_exit_icon", Actions::BACK, true, 0, 0.2f},
    {"home_icon", kHome, true, 1, 0.11f},
    {"WoF_icon", kWheel, false, 0, 0.05f, "wheel_of_fortune",
     [](const Data::PlayerData&) { return WheelState::IsThere(); }},
    {"button_webshop", ACTION_OPEN_WEBSHOP, false, 1, 0, "webshop", &HasWebShop, "toggle"},
};

}  // namespace

void ChinaMenuShopState::Construct(ChinaLobbyState* lobby, const LobbyPlace& place, const LobbyPlace& from) {
    BmState::Construct(*lobby);
    m_lobby = lobby;
    m_place = place;
    m_from = from;
    PassAction(kHome);
    PassAction(ACTION_OPEN_WEBSHOP);
    PassAction(Actions::ACTION_SHOW_BUTTON_SETUP);
    SetAction(Actions::BACK, {this, [this] { m_lobby->GoBack(m_from); }});
    SetAction(kWheel, {this, [this] { WheelState::Open(m_tabs->Open()); }});
}

void ChinaMenuShopState::Enter() {
    BmState::Enter();
    Metrics::SendShopEvent("shop_entered");
    m_defaultButtonVisibilitySetup = New<ButtonSetup>(LobbyButtons{});
    SetupMenuButtons();
    m_view = New<UIWholeScreen>(this, "Shop screen");
    m_view->m_ground->SetDrawHandler(
        {UIConfig::WoodMaterial(), &UIMaterial::PopupScrollableContentDrawHandler});
    m_components = New<UIMenuComponents>(m_view, *this);
    constexpr int kCells = 2;
    m_components->CreateResourceBar(kCells, 0);
    m_flyingResources = New<FlyingResourcesManager>(
        ResourceValues(m_inventory, &PlayerInventoryData::GetObservableValue), m_components->m_resourceBar);
    ResourceBarManager::OnEnterScreen();
    AddTabs();
    AddCorners();
    m_view->Update();
    m_tabs->ShowBlock();
}

/// Along the lower edge, below what they hold.
void ChinaMenuShopState::AddTabs() {
    constexpr float kTabHeight = 0.125f;
    auto* content = Add<UICanvas>(m_view, {.width = 1 * ScreenWidth,
                                           .height = 0.69 * ScreenHeight,
                                           .align = {.y = 1},
                                           .offset = {0, -0.1, ScreenHeight},
                                           .depth = -5});
    auto* bar = Add<UICanvas>(m_view, {.width = Between(0.65, 0.675) * ScreenWidth,
                                       .height = kTabHeight * ScreenShortest,
                                       .align = {.y = 0},
                                       .depth = -6});
    auto* row =
        Add<UIHorizontalList>(bar, {.width = 1 * ParentWidth, .height = 1 * ParentHeight}, "NavigationTabs");
    m_tabs = New<ShopTabs>(this, ShopDirection::Sideways, m_place.ShopTabIndex(), m_place.block);
    auto* tabs = New<TabsControl>(UIConfig::WoodMaterial(), row, content, ShopTabs::FirstTab());
    tabs->m_activeTabSizeDifferenceMultiplier = 0.05f;
    m_tabs->AddTo(tabs);
    tabs->ChangeTab(ShopTabs::FirstTab());
}

void ChinaMenuShopState::AddCorners() {
    const float size = UIManager::ScaleValueByAspectRatio(0.09f, 0.1f);
    for (const Corner& corner : kCorners) {
        if (corner.isThere && !corner.isThere(*m_playerData)) continue;
        const float x = UIManager::DefaultXOffSet() + 1.15f * size * static_cast<float>(corner.place);
        auto* button =
            Add<UICButton>(m_view,
                           {.width = 1 * OwnHeight,
                            .height = size * ScreenShortest,
                            .align = {corner.isRight ? 1.0f : 0.0f, 0},
                            .offset = {corner.isRight ? -x : x, UIManager::DefaultYOffSet(), ScreenShortest},
                            .depth = -8,
                            .touchArea = 1},
                           corner.action);
        button->SetMargins({corner.margin, OwnHeight});
        button->SetIcon(corner.icon);
        if (corner.name) button->SetAnalyticsParams("click", "shop_screen", corner.name, corner.type);
        button->SetDrawHandler({UIConfig::WoodMaterial(), &UIMaterial::ButtonDrawHandler});
        New<UIBackgroundShadow>(button);
        if (corner.action == ACTION_OPEN_WEBSHOP) AddWebShopBadge(button, m_lobby);
        if (corner.action != kHome) continue;
        for (const char* usedElsewhere : {"autoRolls", "bonusRP"})
            m_flyingResources->SetTarget(usedElsewhere, button);
    }
}

void ChinaMenuShopState::Execute() {
    constexpr float kTick = 1 / 60.0f;
    ++m_ticks;
    BmState::Execute();
    if (!IsRetired()) WhatWaits::Open(*m_lobby, this, kTick * static_cast<float>(m_ticks));
}

void ChinaMenuShopState::Exit() {
    SoundManager::PlayUISound("/UIButtonClose");
    BmState::Exit();
    Metrics::SendShopEvent("shop_exited");
    m_inventory->SetCurrentValuesToUIValues(true);
    if (m_view) m_view->DestroyNow();
}

UIMenuComponents* ChinaMenuShopState::Components() const {
    return m_components;
}

UIComponent* ChinaMenuShopState::View() const {
    return m_view;
}

}  // namespace Brindlemark
