#include "meta/lobby/UIMainMenu.h"

#include "app/GameManager.h"
#include "content/I18n.h"
#include "framework/EventS.h"
#include "meta/lobby/MenuState.h"
#include "meta/lobby/UIMenuComponents.h"
#include "meta/shop/ShopDataManager.h"
#include "meta/startup/LoadingScreens.h"
#include "meta/widgets/HideableUIElement.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/UIConfig.h"

namespace Brindlemark {

using enum RelativeTo;
using namespace Corbeline;
using Tab = MenuState::SubMenuState;

// --- The question whether to leave

void UIExitGamePopup::Construct(State* state) {
    UIRootContainer::Construct(state, false);
    CoverAll();
    SetDrawHandler(&UIDrawHandlers::DarkBackgroundDrawhandler);
    auto* popup = New<UIPopupScaleToContentHeight>(this, UIConfig::StoneMaterial());
    popup->m_header = New<UIHeaderTitle>(popup, I18n::Translate("exit_game_prompt_title"));
    auto* content = New<UIContainerScaleToContentHeight>(popup, nullptr, "ContainerScaleToContentHeight");
    content->SetDrawHandler({UIConfig::DefaultMaterial(), &UIMaterial::PopupContentDrawHandler});
    popup->m_content = content;
    New<UIBlockText>(content, I18n::Translate("exit_game_prompt_text"));
    popup->m_footer = New<UIFooter>(popup, I18n::Translate("button_exit"), "ExitGame",
                                    I18n::Translate("button_cancel"), "CancelExit");
    Update();
    TweenIn();
}

// --- The menu

void UIMainMenu::Construct(MenuState* state, int activeTab) {
    constexpr float kTabsHeight = 0.71f;
    UIRootContainer::Construct(state, false, false, true);
    CreateShade();
    m_menuUIComponents = New<UIMenuComponents>(this, *state);
    m_menuUIComponents->CreateArmyPowerTextIfNeeded();
    m_tabbedContainer =
        New<UINavigationTabsMainRight>(this, UIConfig::WoodMaterial(), activeTab, kTabsHeight);
    m_tabbedContainer->Place({.width = 0.5 * ScreenWidth, .align = {.x = 1}});
    AddTab(Tab::BATTLE, "menu_tab_pvp", "side_tab_icon_battle");
    if (Tab::SAGA != Tab::NONE) AddTab(Tab::SAGA, "Saga", "side_tab_icon_sagamap");
    AddTab(Tab::EVENT, "Event", "side_tab_icon_event_skirmish");
    AddTab(Tab::RAID, "raid_tab", "side_tab_icon_event");
    AddTab(Tab::SHOP, "Shop", "side_tab_icon_shop");
    m_menuUIComponents->CreateResourceBar();
    Update();
    m_tabs = New<HideableUIElement>(m_tabbedContainer->m_tabs, OffsetForHiding(), ScreenShortest);
    m_tabs->OverrideTweenProperties(TweenStyle::CubicOut, 0.2f, TweenStyle::CubicOut, 0.15f);
    m_tabs->HideUI(false);
    m_menuUIComponents->SetResourceVisibility(false, false);
    m_menuUIComponents->SetResourceVisibility(true, true);
}

void UIMainMenu::Unlink() {
    UIRootContainer::Unlink();
    m_tabbedContainer = nullptr;
    m_menuUIComponents = nullptr;
    m_tabs = nullptr;
}

/// The screen darkens a little towards the tabs.
void UIMainMenu::CreateShade() {
    auto* shade = Add<UICanvas>(this, {.width = 0.1 * ScreenWidth, .align = {.x = 1}});
    shade->SetDrawHandler(UIDrawHandlers::Filled(HorizontalGradient{"000C2A00", "000C2A66"}));
}

void UIMainMenu::AddTab(int tab, const char* label, const std::string& icon) {
    const Delegate<void()> press = {m_tabbedContainer, [tab] {
                                        EventS::SendEventImmidiately(
                                            UINavigationTabsMainRight::EVENT_SOURCE,
                                            UINavigationTabsMainRight::EVENT_CHANGE_TAB,
                                            New<ChangeTabEventData>(tab));
                                    }};
    m_tabbedContainer->AddTab(press, I18n::Translate(label), "", icon + "_on", icon + "_off");
}

Vector2 UIMainMenu::OffsetForHiding() {
    return {1.3f * UIMaterial::TabsMainSideWidth(), 0};
}

void UIMainMenu::TweenTabsIn() {
    m_tabs->ShowUI(true);
}

void UIMainMenu::UpdateShopTab() {
    const bool isLoading = !ShopDataManager::IsShopDataAvailable();
    if (isLoading == static_cast<bool>(m_shopLoading) || m_tabbedContainer->m_hidden) return;
    if (isLoading) {
        m_tabbedContainer->DisableTab(Tab::SHOP, GameManager::m_sharedUIAtlasGrayscaleMaterial);
        UIComponent* tab = m_tabbedContainer->m_tabs->m_childs.at(static_cast<size_t>(Tab::SHOP));
        m_shopLoading = Add<UILoadingCircle>(tab, {.width = 1.2 * ParentWidth, .height = 1.2 * ParentHeight});
    } else {
        m_shopLoading->DestroyNow();
        m_tabbedContainer->EnableTab(Tab::SHOP);
    }
    m_tabbedContainer->m_tabs->Update();
    m_tabs->Updated();
}

void UIMainMenu::ClearForBattle() {
    m_menuUIComponents->DestroyResourceBar();
    m_tabbedContainer->Hide();
}

void UIMainMenu::Destroy() {
    constexpr float kDuration = 0.15f;
    CloseExitPrompt();
    const Ref<UINavigationTabsMainRight> tabs = m_tabbedContainer;
    tabs->HideContent();
    tabs->DisableTouchAreas();
    tabs->DetachFromParent();
    auto* slider = New<HideableUIElement>(tabs, OffsetForHiding(), ScreenShortest);
    slider->OverrideTweenProperties(TweenStyle::CubicOut, kDuration, TweenStyle::CubicOut, kDuration);
    slider->HideUI(true, true);
    DestroyNow();
}

void UIMainMenu::CreateExitPrompt() {
    if (m_exitPrompt) return CloseExitPrompt();
    m_exitPrompt = New<UIExitGamePopup>(GetState());
}

void UIMainMenu::CloseExitPrompt() {
    if (m_exitPrompt) m_exitPrompt->Destroy();
    m_exitPrompt = nullptr;
}

}  // namespace Brindlemark
