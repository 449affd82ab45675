#include "meta/lobby/LockedTabs.h"

#include "content/LocalizedFontManager.h"
#include "data/Player.h"
#include "meta/field/BackgroundScroller.h"
#include "meta/lobby/BaseState.h"
#include "meta/lobby/MenuState.h"
#include "meta/lobby/UIMainMenu.h"
#include "meta/player/ModeLocks.h"
#include "meta/widgets/ArmyInstructionText.h"
#include "meta/widgets/UIMenuComponents.h"
#include "ui/draw/UIPainter.h"

namespace Brindlemark {

using enum RelativeTo;

void UITabIsLocked::Construct(UIComponent* menu, const std::string& text) {
    constexpr float kTextSize = 0.042f, kBehindTabs = -40;
    UICanvas::Construct(menu, true, "Locked tab");
    Place({.depth = kBehindTabs});
    SetDrawHandler(UIDrawHandlers::Filled(Color{0, 0, 0, 0.6f}));
    const FontData font{.font = Corbeline::LocalizedFontManager::HeaderFont(),
                        .colors = {.color = "#FDF6DA", .shadow = "#000000"}};
    auto* reason = Add<Corbeline::UICTextbox>(this, {.width = 0.8 * ParentWidth}, text, font, Align::Center);
    reason->SetFontSize(kTextSize, ScreenHeight);
    reason->AdjustHeightToTextHeight(true);
}

void EventMenuSubState::Construct(MenuState* menu) {
    BmState::Construct(*menu);
    m_menuState = menu;
    for (const char* action : {"Back", "ExitGame", "ACTION_SHOW_BUTTON_SETUP"})
        PassAction(action);
}

void EventMenuSubState::Unlink() {
    BmState::Unlink();
    m_menuState = nullptr;
}

void EventMenuSubState::Enter() {
    BmState::Enter();
    UIMainMenu* menu = m_menuState->m_menu;
    menu->m_menuUIComponents->CreatePlayerBanner(GameMode::NONE, true, false);
    m_menuState->m_lobby->ChangeToDifferentArmyslots(GameMode::NONE);
    m_menuState->m_lobby->m_rightScroller->MoveToCamp(BackgroundScrollerRight::RAID_CAMP_INDEX);
    m_defaultButtonVisibilitySetup = New<ButtonSetup>(LobbyButtons{.showSettings = true});
    SetupMenuButtons();
    // It comes back when the army changes.
    menu->m_menuUIComponents->m_armyInstructionText->UpdateArmyPowerText();
    menu->m_menuUIComponents->HideArmyPowerInstructionText();
    m_lockedUI = New<UITabIsLocked>(menu, WhyLocked(GameMode::PVE, *m_playerData));
    m_lockedUI->Update();
}

void EventMenuSubState::Exit() {
    BmState::Exit();
    if (m_lockedUI) m_lockedUI->DestroyNow();
}

}  // namespace Brindlemark
