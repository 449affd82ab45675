#include "meta/lobby/MenuBattleState.h"

#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/TouchAreaS.h"
#include "meta/field/BackgroundScroller.h"
#include "meta/lobby/BaseState.h"
#include "meta/lobby/MenuState.h"
#include "meta/lobby/UIMainMenu.h"
#include "meta/lobby/UIMenuComponents.h"

namespace Brindlemark {

void MenuBattleState::Construct(MenuState* menu, UIComponent* container) {
    BmState::Construct(*menu);
    m_menuState = menu;
    m_parentContainer = container;
    for (const char* action : {"Back", "CancelExit", "ExitGame", "ACTION_SHOW_BUTTON_SETUP"})
        PassAction(action);
}

void MenuBattleState::Unlink() {
    BmState::Unlink();
    m_menuState = nullptr;
}

void MenuBattleState::Enter() {
    BmState::Enter();
    BaseState* lobby = m_menuState->m_lobby;
    auto* surface = Add<UICanvas>(m_parentContainer.Get(), {.depth = 5}, true, "SCROLL CANVAS");
    surface->Update();
    lobby->m_rightScroller->SetTouchArea(surface->m_TAC);
    EventS::SubscribeToEvent(
        m_stateEntity, BackgroundScrollerRight::EVENT_SOURCE, BackgroundScrollerRight::EVENT_SCROLL_STARTED,
        {lobby,
         [lobby](EventC*, const Any& isAutomatic) { lobby->ChangeToBattleState(isAutomatic.Get<bool>()); }});

    m_menuState->m_menu->m_menuUIComponents->CreatePlayerBanner(GameMode::PVP, true, false);
    lobby->ChangeToPresetLevels();
    lobby->m_rightScroller->MoveToCamp(BackgroundScrollerRight::PVP_CAMP_INDEX);
    m_defaultButtonVisibilitySetup = New<ButtonSetup>(LobbyButtons{.showSettings = true});
    SetupMenuButtons();
}

void MenuBattleState::Exit() {
    BmState::Exit();
    m_menuState->m_lobby->m_rightScroller->SetTouchArea(nullptr);
    TouchAreaS::EnableAllTouchAreas();
}

}  // namespace Brindlemark
