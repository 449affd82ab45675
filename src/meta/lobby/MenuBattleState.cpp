#include "meta/lobby/MenuBattleState.h"

#include "content/ResourceManager.h"
#include "data/Player.h"
#include "engine/Skeleton.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/PrefabS.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"
#include "meta/army/ArmyInstructionText.h"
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

    UIMenuComponents& besideTabs = *m_menuState->m_menu->m_menuUIComponents;
    besideTabs.CreatePlayerBanner(GameMode::PVP, true, false);
    lobby->ChangeToPresetLevels();
    besideTabs.m_armyInstructionText->UpdateArmyPowerText(true);
    lobby->m_rightScroller->MoveToCamp(BackgroundScrollerRight::PVP_CAMP_INDEX);
    m_defaultButtonVisibilitySetup = New<ButtonSetup>(LobbyButtons{.showSettings = true});
    SetupMenuButtons();

    using Tabs = Corbeline::UINavigationTabsMainRight;
    EventS::SubscribeToEvent(m_stateEntity, Tabs::EVENT_SOURCE, Tabs::EVENT_CHANGE_SUB_TAB,
                             {this, [this](EventC*, const Any&) { ShowFlick(); }});
    if (m_playerData->wins + m_playerData->losses == 0) ShowFlick();
}

void MenuBattleState::ShowFlick() {
    constexpr float kSize = 0.03f;
    if (m_hand) return;
    auto* place =
        Add<UICanvas>(m_menuState->m_menu.Get(),
                      {.offset = {1.0 / 7, 0, RelativeTo::ScreenWidth}, .depth = -25}, false, "Hand");
    place->Update();
    m_hand = place;
    PrefabC* hand = PrefabS::AddComponent(
        place->m_TC, Vector3(0), ResourceManager::GetObjectTemplate(BM_RESOURCE::TutorialHand_Template));
    hand->p_object->SetLocalScale(Vector3(kSize * static_cast<float>(UIManager::ScreenWidth)));
    PrefabS::SetCamera(hand, place->m_camera);
    hand->p_skeletalAnimation->Play(0, "Flick", true);
}

void MenuBattleState::Exit() {
    BmState::Exit();
    m_menuState->m_menu->m_menuUIComponents->HideArmyPowerInstructionText();
    if (m_hand) m_hand->DestroyNow();
    m_menuState->m_lobby->m_rightScroller->SetTouchArea(nullptr);
    TouchAreaS::EnableAllTouchAreas();
}

}  // namespace Brindlemark
