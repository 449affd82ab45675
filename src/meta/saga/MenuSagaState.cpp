#include "meta/saga/MenuSagaState.h"

#include "battle/field/BrindlemarkLevel.h"
#include "content/I18n.h"
#include "data/Player.h"
#include "framework/Entity.h"
#include "framework/Main.h"
#include "framework/TimerS.h"
#include "meta/army/UpgradeMarks.h"
#include "meta/battle/ModeBattles.h"
#include "meta/field/BackgroundScroller.h"
#include "meta/lobby/BaseState.h"
#include "meta/lobby/LockedTabs.h"
#include "meta/lobby/MenuState.h"
#include "meta/lobby/UIMainMenu.h"
#include "meta/player/ModeLocks.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/saga/SagaMenu.h"
#include "meta/saga/WorldMapState.h"
#include "meta/widgets/ArmyInstructionText.h"
#include "meta/widgets/UIMenuComponents.h"

namespace Brindlemark {

void MenuSagaState::Construct(MenuState* menu, UIComponent* container) {
    BmState::Construct(*menu);
    m_menuState = menu;
    m_parentContainer = container;
    for (const char* action :
         {"Back", "ExitGame", "ACTION_SHOW_BUTTON_SETUP", ModeBattles::ACTION_NEXT_SAGA_BATTLE})
        PassAction(action);
    SetAction(ACTION_WORLD_MAP_LEFT, Delegate<void()>(this, &MenuSagaState::ShowChapter));
}

void MenuSagaState::Unlink() {
    BmState::Unlink();
    m_menuState = nullptr;
}

void MenuSagaState::Enter() {
    BmState::Enter();
    UIMenuComponents& besideTabs = *m_menuState->m_menu->m_menuUIComponents;
    besideTabs.CreatePlayerBanner(GameMode::NONE, true, true);
    m_menuState->m_lobby->ChangeToDifferentArmyslots(GameMode::SAGA);
    const bool isOpen = WhyLocked(GameMode::SAGA, *m_playerData).empty();
    besideTabs.m_armyInstructionText->UpdateArmyPowerText(isOpen);
    if (!isOpen) besideTabs.HideArmyPowerInstructionText();
    m_menuState->m_lobby->m_rightScroller->MoveToCamp(BackgroundScrollerRight::SAGA_CAMP_INDEX);
    m_defaultButtonVisibilitySetup = New<ButtonSetup>(LobbyButtons{.showSettings = true,
                                                                   .showArmyEdit = true,
                                                                   .showClans = true,
                                                                   .showQuests = true,
                                                                   .showMessageCenter = true,
                                                                   .showSeasonPathButton = true,
                                                                   .showWorldMapButton = true,
                                                                   .showWebShopButton = true});
    SetupMenuButtons();
    if (isOpen) PointAtUpgrades(this);
    ShowChapter();
}

void MenuSagaState::Execute() {
    BmState::Execute();
    // The way into a new region is shown on the map.
    if (!m_hasOpenedMap && !m_subStateMachine->GetCurrentState() &&
        NewsSince(m_menuState->m_lobby->m_seenInSaga, m_playerData->saga->Position()) == SagaNews::Region)
        m_hasOpenedMap = m_menuState->m_lobby->CallAction(WorldMapState::ACTION_ENTER);
}

bool MenuSagaState::IsShowingNews() const {
    return Main::m_gameTimeSinceAppStarted < m_newsEnd;
}

void MenuSagaState::ShowChapter() {
    std::optional<SagaPosition>& seen = m_menuState->m_lobby->m_seenInSaga;
    const SagaPosition now = m_playerData->saga->Position();
    const SagaNews news = NewsSince(seen, now);
    if (news != SagaNews::Region) seen = now;
    constexpr double kLongest = 4;
    if (news != SagaNews::None) m_newsEnd = Main::m_gameTimeSinceAppStarted + kLongest;
    if (m_sagaMenu) m_sagaMenu->DestroyNow();
    m_sagaMenu = New<UISagaMenu>(m_parentContainer, m_menuState->m_lobby, news);

    std::string whyLocked = WhyLocked(GameMode::SAGA, *m_playerData);
    if (m_playerData->saga->sagaComplete) whyLocked = I18n::Translate("saga_completed_locked");
    if (whyLocked.empty() || m_lockedUI) return;
    m_lockedUI = New<UITabIsLocked>(m_menuState->m_menu, whyLocked);
    m_lockedUI->Update();
}

void MenuSagaState::Exit() {
    BmState::Exit();
    m_menuState->m_menu->m_menuUIComponents->HideArmyPowerInstructionText();
    m_currentLevel->RemoveUpgradeLevelPlaques(true);
    if (m_lockedUI) m_lockedUI->DestroyNow();
}

}  // namespace Brindlemark
