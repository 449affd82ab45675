#include "meta/lobby/UIMainMenu.h"

#include "app/GameManager.h"
#include "content/I18n.h"
#include "framework/EventS.h"
#include "meta/lobby/MenuState.h"
#include "meta/lobby/UIMenuComponents.h"
#include "meta/startup/ProfilePopups.h"
#include "meta/widgets/HideableUIElement.h"
#include "ui/materials/UIConfig.h"

namespace Brindlemark {

using enum RelativeTo;
using Corbeline::UINavigationTabsMainRight;

namespace {

struct MenuTab {
    MenuState::SubMenuState tab;
    const char *label, *icon;
    /// Players see what is still to come, but can't open it.
    bool isOpen;
};
constexpr MenuTab kTabs[] = {
    {MenuState::BATTLE, "menu_tab_pvp", "side_tab_icon_battle", true},
    {MenuState::SAGA, "Saga", "side_tab_icon_sagamap", false},
    {MenuState::EVENT, "Event", "side_tab_icon_event_skirmish", false},
    {MenuState::RAID, "raid_tab", "side_tab_icon_event", false},
    {MenuState::SHOP, "Shop", "side_tab_icon_shop", false},
};

}  // namespace

void UIMainMenu::Construct(MenuState* state, int activeTab) {
    constexpr float kTabsHeight = 0.71f;
    UIRootContainer::Construct(state, false, false, true);
    m_menuUIComponents = New<UIMenuComponents>(this, *state);
    m_tabbedContainer =
        New<UINavigationTabsMainRight>(this, UIConfig::WoodMaterial(), activeTab, kTabsHeight);
    m_tabbedContainer->Place({.width = 0.5 * ScreenWidth, .align = {.x = 1}});
    for (const auto& [tab, label, icon, isOpen] : kTabs) {
        const Delegate<void()> press = {m_tabbedContainer, [tab] {
                                            EventS::SendEventImmidiately(
                                                UINavigationTabsMainRight::EVENT_SOURCE,
                                                UINavigationTabsMainRight::EVENT_CHANGE_TAB,
                                                New<Corbeline::ChangeTabEventData>(tab));
                                        }};
        m_tabbedContainer->AddTab(press, I18n::Translate(label), "", std::string(icon) + "_on",
                                  std::string(icon) + "_off");
        if (!isOpen) m_tabbedContainer->DisableTab(tab, GameManager::m_sharedUIAtlasGrayscaleMaterial);
    }
    m_menuUIComponents->CreateResourceBar();
    Update();
    m_tabs = New<HideableUIElement>(m_tabbedContainer->m_tabs,
                                    Vector2(1.3f * UIMaterial::TabsMainSideWidth(), 0), ScreenShortest);
    m_tabs->HideUI(false);
    m_menuUIComponents->SetResourceVisibility(false, false);
}

void UIMainMenu::Unlink() {
    UIRootContainer::Unlink();
    m_tabbedContainer = nullptr;
    m_menuUIComponents = nullptr;
    m_tabs = nullptr;
}

void UIMainMenu::TweenTabsIn() {
    m_tabs->ShowUI(true);
    m_menuUIComponents->SetResourceVisibility(true, true);
}

void UIMainMenu::Destroy() {
    CloseExitPrompt();
    DestroyNow();
}

void UIMainMenu::CreateExitPrompt() {
    if (m_exitPrompt) return CloseExitPrompt();
    State* state = GetState();
    m_exitPrompt =
        New<UIConfirmationPopup>(state, Delegate<void()>(state, [state] { state->CallAction("CancelExit"); }),
                                 Delegate<void()>(state, [state] { state->CallAction("ExitGame"); }),
                                 "exit_game_prompt_title", "exit_game_prompt_text");
}

void UIMainMenu::CloseExitPrompt() {
    if (m_exitPrompt) m_exitPrompt->Destroy();
    m_exitPrompt = nullptr;
}

}  // namespace Brindlemark
