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
#include "meta/player/ModeLocks.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/saga/SagaMenu.h"
#include "meta/saga/WorldMapState.h"
#include "meta/widgets/UIMenuComponents.h"

namespace Brindlemark {

void MenuSagaState::Construct(Lobby* lobby, UIComponent* container) {
    LobbyScreen::Construct(lobby, container);
    PassAction(ModeBattles::ACTION_NEXT_SAGA_BATTLE);
    SetAction(ACTION_WORLD_MAP_LEFT, Delegate<void()>(this, &MenuSagaState::ShowChapter));
}

void MenuSagaState::Enter() {
    LobbyScreen::Enter();
    ShowOnField(GameMode::SAGA, GameMode::SAGA);
    const bool isOpen = WhyLocked(GameMode::SAGA, *m_playerData).empty();
    TellWhatArmyLacks(isOpen);
    ShowButtons({.showArmyEdit = true, .showWorldMapButton = true, .showWebShopButton = true});
    if (isOpen) PointAtUpgrades(this);
    ShowChapter();
}

void MenuSagaState::Execute() {
    LobbyScreen::Execute();
    // The way into a new region is shown on the map.
    if (!m_hasOpenedMap && !m_subStateMachine->GetCurrentState() && !m_lobby->IsPlayerBusy() &&
        NewsSince(m_lobby->m_seenInSaga, m_playerData->saga->Position()) == SagaNews::Region)
        m_hasOpenedMap = m_lobby->CallAction(WorldMapState::ACTION_ENTER);
}

/// The player may have come further on another device.
void MenuSagaState::StateDataUpdated() {
    if (m_sagaMenu && m_playerData->saga->Position() != m_shown) ShowChapter();
}

bool MenuSagaState::IsShowingNews() const {
    return Main::m_gameTimeSinceAppStarted < m_newsEnd;
}

void MenuSagaState::ShowChapter() {
    std::optional<SagaPosition>& seen = m_lobby->m_seenInSaga;
    const SagaPosition now = m_playerData->saga->Position();
    const SagaNews news = NewsSince(seen, now);
    if (news != SagaNews::Region) seen = now;
    m_shown = now;
    constexpr double kLongest = 4;
    if (news != SagaNews::None) m_newsEnd = Main::m_gameTimeSinceAppStarted + kLongest;
    if (m_sagaMenu) m_sagaMenu->DestroyNow();
    m_sagaMenu = New<UISagaMenu>(m_container, m_lobby, news);

    if (m_playerData->saga->sagaComplete)
        Lock(I18n::Translate("saga_completed_locked"));
    else
        LockUntilRankOf(GameMode::SAGA);
}

void MenuSagaState::Exit() {
    LobbyScreen::Exit();
    if (m_beside) m_beside->HideArmyPowerInstructionText();
    m_currentLevel->RemoveUpgradeLevelPlaques(true);
}

}  // namespace Brindlemark
