#include "meta/lobby/LobbyHomeState.h"

#include "battle/field/BrindlemarkLevel.h"
#include "battle/units/BrindlemarkUnitSystem.h"
#include "common/Actions.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "content/SoundManager.h"
#include "data/Player.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/Main.h"
#include "framework/TimerS.h"
#include "framework/UnloadUnusedAssets.h"
#include "meta/army/ArmyEditState.h"
#include "meta/army/ArmyPresetStrip.h"
#include "meta/battle/ModeBattles.h"
#include "meta/field/BackgroundScroller.h"
#include "meta/lobby/EdgeButtons.h"
#include "meta/lobby/LobbyBaseState.h"
#include "meta/lobby/WhatWaits.h"
#include "meta/player/QuestManager.h"
#include "meta/widgets/ArmyInstructionText.h"
#include "meta/widgets/FlyingResources.h"
#include "meta/widgets/LobbyScreen.h"
#include "meta/widgets/PlayerBanner.h"
#include "meta/widgets/UIMenuComponents.h"

namespace Brindlemark {

using Scroller = BackgroundScrollerRight;

void LobbyHomeState::Construct(const IBmState& shared, LobbyBaseState* lobby) {
    constexpr float kSleepTime = 5;
    ArmyFieldState::Construct(shared, kSleepTime);
    m_lobby = lobby;
    for (const char* action : {Actions::ACTION_SHOW_BUTTON_SETUP, Actions::ACTION_BUTTON_SETUP_LOCK_STATE})
        PassAction(action);
    for (const char* action : ModeBattles::ALL_ACTIONS)
        PassAction(action);
    SetAction(Actions::BACK, {this, &LobbyHomeState::AskToExit});
    SetAction(LobbyScreen::ACTION_LEAVE, {this, [this] { m_lobby->GoTo({}); }});
    SetAction(Actions::ACTION_HIDE_ARMY_POWER_TEXT,
              {this, [this] { Components()->HideArmyPowerInstructionText(); }});
    EventS::SubscribeToEvent(m_stateEntity, Scroller::EVENT_SOURCE, Scroller::EVENT_SCROLL_STARTED,
                             {this, &LobbyHomeState::RollToBattleStarted});
    EventS::SubscribeToEvent(m_stateEntity, Scroller::EVENT_SOURCE,
                             Scroller::EVENT_TRIED_TO_ROLL_INVALID_ARMY,
                             {this, &LobbyHomeState::TriedToRollInvalidArmy});
}

void LobbyHomeState::Enter() {
    m_lobby->m_rightScroller->ResetDragState();
    LobbyBaseState::ClearBattlefield();
    m_lobby->FitBattlefields();
    ArmyFieldState::Enter();
    m_inventory->SyncUnitNodeLevels(*m_currentLevel, true);
    CreateView();
    m_flyingResourcesManager = m_lobby->Welcome(this, {this, [this] {
                                                           SlideViewIn();
                                                           m_hasArrived = true;
                                                           m_ticksSinceOpened = 0;  // of resting
                                                           EnableArmyPresets();
                                                       }});
}

void LobbyHomeState::Execute() {
    constexpr float kTick = 1 / 60.0f;
    ++m_ticksSinceOpened;
    ArmyFieldState::Execute();
    BrindlemarkUnitSystem::MenuUpdate();
    LobbyScreen* screen = IsRetired() ? nullptr : Screen();
    if (screen) ShowWhatWasLearnt(*screen);
    if (screen && !IsFieldMoving())  // into a battle, which would end what has just opened
        WhatWaits::Open(*m_lobby, screen, kTick * static_cast<float>(m_ticksSinceOpened));
}

/// What a lesson was about comes as soon as it has ended.
void LobbyHomeState::ShowWhatWasLearnt(LobbyScreen& screen) {
    const FtueManager& lessons = *GameManager::m_ftueManager;
    const std::optional<FtueSteps> before = std::exchange(m_nextLesson, lessons.m_nextFtueStep);
    if (!before || before == m_nextLesson || !Components()) return;
    EnableArmyPresets();
    if (lessons.ShowResources()) Components()->SetResourceVisibility(true, true);
    if (Main::m_currentGame->GetActiveStateOfType<ArmyEditState>()) return;
    Components()->CreatePlayerBanner(screen.m_banner, true, true);
    screen.SetupMenuButtons();
}

void LobbyHomeState::Exit() {
    ArmyFieldState::Exit();
    m_exitQuestion.Close();
    m_inventory->SetCurrentValuesToUIValues(true);
}

void LobbyHomeState::StateDataUpdated() {
    if (PlayerCanvas* banner = Components() ? Components()->m_playerBanner.Get() : nullptr)
        banner->m_banner->m_playerData = m_playerData;
}

void LobbyHomeState::OpenScreen(LobbyScreen* screen) {
    m_subStateMachine->ChangeState(screen);
    m_ticksSinceOpened = 0;
}

LobbyScreen* LobbyHomeState::Screen() const {
    return m_subStateMachine ? dynamic_cast<LobbyScreen*>(m_subStateMachine->GetCurrentState()) : nullptr;
}

// --- The army and its field

void LobbyHomeState::RollToBattleStarted() {
    if (IsRetired()) return;
    const bool hasPowerLeft = m_levelArmyPower->GetCurrentValue() < m_maxArmyPower->GetCurrentValue();
    if (hasPowerLeft || !m_currentLevel->m_isValidArmy) Components()->BounceArmyPowerInstructionText();
    RemoveAction(Actions::BACK);
}

void LobbyHomeState::TriedToRollInvalidArmy() {
    Components()->m_armyInstructionText->UpdateArmyPowerText();
    Components()->BounceArmyPowerInstructionText();
}

/// Lets the player flick through the armies, if there are several.
void LobbyHomeState::EnableArmyPresets() {
    constexpr float kBehindButtons = 220;
    if (!m_hasArrived || Components()->m_armyPresets || !GameManager::m_ftueManager->ShowAndEnableArmySlots())
        return;
    auto* surface =
        Add<UICanvas>(Components()->m_leftContainer.Get(),
                      {.width = 0.95 * RelativeTo::ParentWidth, .align = {.x = 0}, .depth = kBehindButtons},
                      true, "Left scroller");
    surface->Update();
    Components()->m_armyPresets = New<UICArmyPresetSelection>(surface, m_inventory->m_armySlots);
    m_lobby->m_leftScroller->SetTouchArea(surface->m_TAC);
    m_lobby->m_leftScroller->ResetToIdleState();
    if (!m_inventory->m_armySlots->GetActiveArmySlot()->IsMultiSlot())
        EventS::SendEventImmidiately(Scroller::EVENT_SOURCE, Scroller::EVENT_DISABLE_SCROLLER,
                                     SlideVisibilityData::LEFT);
}

/// The touch that opened a screen is no touch of the army.
bool LobbyHomeState::CanTouchArmy() const {
    return m_ticksSinceOpened > 0 && ArmyFieldState::CanTouchArmy();
}

bool LobbyHomeState::IsFieldMoving() const {
    return m_lobby->m_rightScroller->IsMoving() || m_lobby->m_leftScroller->IsMoving();
}

void LobbyHomeState::GroupSelected(UnitGroupNode*) {
    ArmyEditState::OpenOn(*m_lobby, ArmyEditState::UNITS);
}

/// It opens where the screen has its contents.
void LobbyHomeState::EditorOpened() {
    m_lobby->EnableCamp(false);
    if (const LobbyScreen* screen = Screen()) screen->m_container->Hide();
}

void LobbyHomeState::EditorClosed() {
    m_lobby->EnableCamp(true);
    const LobbyScreen* screen = Screen();
    if (IsRetired() || !Components() || !screen || !screen->m_container) return;
    screen->m_container->Show();
    screen->m_container->Update();  // it may have changed meanwhile
    Components()->CreatePlayerBanner(screen->m_banner, true, true);
}

}  // namespace Brindlemark
