#include "meta/lobby/MenuState.h"

#include "app/GameManager.h"
#include "battle/field/BrindlemarkLevel.h"
#include "content/SoundManager.h"
#include "engine/Application.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/Main.h"
#include "framework/TimerS.h"
#include "framework/TouchAreaS.h"
#include "framework/UnloadUnusedAssets.h"
#include "meta/army/ArmyEditState.h"
#include "meta/army/ArmyPresetStrip.h"
#include "meta/battle/ModeBattles.h"
#include "meta/camp/MenuBattleState.h"
#include "meta/events/MenuEventsState.h"
#include "meta/field/BackgroundScroller.h"
#include "meta/lobby/BaseState.h"
#include "meta/lobby/EdgeButtons.h"
#include "meta/lobby/LockedTabs.h"
#include "meta/lobby/UIMainMenu.h"
#include "meta/offers/OfferCarouselState.h"
#include "meta/offers/WebshopOfferState.h"
#include "meta/player/GachaRewardData.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/player/QuestManager.h"
#include "meta/player/ShopDataManager.h"
#include "meta/progression/PreviousSeason.h"
#include "meta/progression/SeasonPassOffer.h"
#include "meta/progression/SeasonTimer.h"
#include "meta/saga/MenuSagaState.h"
#include "meta/shop/MenuShopState.h"
#include "meta/shop/StorePurchases.h"
#include "meta/widgets/ArmyInstructionText.h"
#include "meta/widgets/Effects.h"
#include "meta/widgets/FlyingResources.h"
#include "meta/widgets/PlayerBanner.h"
#include "meta/widgets/UIMenuComponents.h"
#include "net/Metrics.h"

namespace Brindlemark {

using Corbeline::UINavigationTabsMainRight;

void MenuState::SubMenuState::Init(bool sagaEnabled) {
    int next = BATTLE;
    SAGA = sagaEnabled ? ++next : NONE;
    for (int* tab : {&EVENT, &RAID, &SHOP})
        *tab = ++next;
}

int MenuState::SubMenuState::Of(GameMode mode) {
    const int tab = mode == GameMode::SAGA                                 ? SAGA
                    : mode == GameMode::SKIRMISH || mode == GameMode::HUNT ? EVENT
                    : mode == GameMode::PVE                                ? RAID
                                                                           : BATTLE;
    return tab == NONE ? BATTLE : tab;
}

void MenuState::Construct(const IBmState& shared, BaseState* lobby, GameMode mode) {
    LobbyHomeState::Construct(shared, lobby);
    m_lobby = lobby;
    m_startMode = mode;
    for (const char* action : ModeBattles::ALL_ACTIONS)
        PassAction(action);
    SetAction("Back", {this, [this] { m_menu->CreateExitPrompt(); }});
    SetAction("ExitGame", {&MenuState::ExitGame});
    SetAction("ACTION_HIDE_ARMY_POWER_TEXT",
              {this, [this] { m_menu->m_menuUIComponents->HideArmyPowerInstructionText(); }});
    EventS::SubscribeToEvent(m_stateEntity, UINavigationTabsMainRight::EVENT_SOURCE_MAIN_MENU,
                             UINavigationTabsMainRight::EVENT_MAIN_MENU_CHANGE_TAB,
                             {this, &MenuState::ChangeMainMenuTab});
    EventS::SubscribeToEvent(m_stateEntity, BackgroundScrollerRight::EVENT_SOURCE,
                             BackgroundScrollerRight::EVENT_SCROLL_STARTED,
                             {this, &MenuState::RollToBattleStarted});
    EventS::SubscribeToEvent(m_stateEntity, BackgroundScrollerRight::EVENT_SOURCE,
                             BackgroundScrollerRight::EVENT_TRIED_TO_ROLL_INVALID_ARMY,
                             {this, &MenuState::TriedToRollInvalidArmy});
}

void MenuState::Unlink() {
    LobbyHomeState::Unlink();
    m_lobby = nullptr;
    m_menu = nullptr;
    m_flyingResourcesManager = nullptr;
}

void MenuState::Enter() {
    LobbyHomeState::Enter();
    m_menu = New<UIMainMenu>(this, SubMenuState::Of(m_startMode));
    m_inventory->m_questManager->SendToServer();  // what didn't get through after the battle
    m_flyingResourcesManager =
        New<FlyingResourcesManager>(ResourceValues(m_inventory, &PlayerInventoryData::GetObservableValue),
                                    m_menu->m_menuUIComponents->m_resourceBar);
    m_flyingResourcesManager->SetTarget("autoRolls", m_lobby->Find(LobbyControl::Autoplay));
    m_flyingResourcesManager->SetTarget("bonusRP", m_lobby->Find(LobbyControl::SeasonPath));
    GameManager::m_unloader->Unload({this, [this] {
                                         if (IsRetired()) return;
                                         SoundManager::PlayMusic(0);
                                         SoundManager::PlayAmbientNoise();
                                         ShowPreviousSeasonRewards(this, {this, &MenuState::TweenInMenuUI});
                                     }});
}

void MenuState::Execute() {
    ++m_ticksFromStateChange;
    m_menu->UpdateShopTab();
    LobbyHomeState::Execute();
    ShowWhatWaits();
}

/// Goods that were paid for and never came, offers that the player has yet to see, and what was bought in the
/// web shop: one after the other, and only while nothing else is open. The season pass comes last, if at all.
void MenuState::ShowWhatWaits() {
    constexpr int kUntilTabHasSettled = 90;
    if (IsRetired() || m_ticksFromStateChange < kUntilTabHasSettled) return;
    auto* tab = static_cast<BmState*>(m_subStateMachine->GetCurrentState());
    if (const auto* saga = dynamic_cast<MenuSagaState*>(tab); saga && saga->IsShowingNews()) return;
    if (!tab || !tab->m_subStateMachine || tab->m_subStateMachine->GetCurrentState() ||
        !ShopDataManager::IsShopDataAvailable())
        return;
    if (FinishPendingPurchasesState::OpenIfNeeded(tab)) return;
    const Ref<BmState> screen = tab;
    const Delegate<void()> then{
        tab, [screen] {
            if (!screen->IsRetired() && screen->m_playerData->webshopNotifications.empty())
                OfferSeasonPassByChance(screen);
        }};
    if (!OpenOffers(tab, then)) WebshopOfferState::OpenIfNeeded(tab, then);
}

void MenuState::Exit() {
    LobbyHomeState::Exit();
    m_menu->Destroy();
}

void MenuState::StateDataUpdated() {
    if (const auto& banner = m_menu ? m_menu->m_menuUIComponents->m_playerBanner : nullptr)
        banner->m_banner->m_playerData = m_playerData;
}

// --- Tabs

void MenuState::ChangeMainMenuTab(const Any& data) {
    const auto* change = data.As<Corbeline::ChangeTabEventData>();
    BmState* tab = change ? CreateTab(*change) : nullptr;
    if (!tab) return;
    change->container->DestroyChildren();
    m_subStateMachine->ChangeState(tab);
    if (m_currentTabIndex != SubMenuState::NONE && change->playSFX)
        SoundManager::PlayUISound("/UIButtonGeneral");
    m_currentTabIndex = change->mainTab;
    m_ticksFromStateChange = 0;
}

BmState* MenuState::CreateTab(const Corbeline::ChangeTabEventData& change) {
    using Tab = SubMenuState;
    const int tab = change.mainTab;
    UIComponent* container = change.container;
    if (tab == Tab::BATTLE) return New<MenuBattleState>(this, container);
    if (tab == Tab::NONE) return nullptr;
    if (tab == Tab::SAGA) return New<MenuSagaState>(this, container);
    if (tab == Tab::EVENT) return New<MenuEventsState>(this, container);
    if (tab == Tab::RAID) return New<EventMenuSubState>(this);
    if (tab != Tab::SHOP) return nullptr;
    return New<MenuShopState>(this, container, change.subTab, change.position);
}

void MenuState::TweenInMenuUI() {
    m_menu->TweenTabsIn();
    EnableArmyPresets();
    constexpr double kUntilLaidOut = 0.05;  // what was won flies to the resource bar
    TimerS::CallLater(m_stateEntity, "resources", kUntilLaidOut,
                      {this, [this] { FlyingResourcesManager::SendGains(*m_inventory, m_stateEntity); }});
    constexpr double kUntilSeasonsEnd = 4.5;
    TimerS::CallLater(m_stateEntity, "season", kUntilSeasonsEnd, {this, &MenuState::TellSeasonsEnd});
    if (const std::optional<LobbyPlace> place = m_lobby->TakePlaceAfterBattle()) m_lobby->Open(*place);
}

/// Only to players who look at the lobby.
void MenuState::TellSeasonsEnd() {
    UIComponent* button = m_lobby->Find(LobbyControl::SeasonPath);
    const bool isSeen = button && button->m_TAC && button->m_TAC->m_active &&
                        Main::m_currentGame->GetCurrentState() == m_subStateMachine->GetCurrentState();
    if (isSeen && std::exchange(s_tellsSeasonsEnd, false)) ShowSeasonTimer(button);
}

void MenuState::ExitGame() {
    Engine::Quit();
    Metrics::SendQuitEvent();
}

// --- The army and its field

void MenuState::RollToBattleStarted() {
    if (IsRetired()) return;
    const bool hasPowerLeft = m_levelArmyPower->GetCurrentValue() < m_maxArmyPower->GetCurrentValue();
    if (hasPowerLeft || !m_currentLevel->m_isValidArmy)
        m_menu->m_menuUIComponents->BounceArmyPowerInstructionText();
    RemoveAction("Back");
}

void MenuState::TriedToRollInvalidArmy() {
    m_menu->m_menuUIComponents->m_armyInstructionText->UpdateArmyPowerText();
    m_menu->m_menuUIComponents->BounceArmyPowerInstructionText();
}

/// Lets the player flick through the armies, if there are several.
void MenuState::EnableArmyPresets() {
    constexpr float kBehindButtons = 220;
    auto* surface =
        Add<UICanvas>(m_menu->m_menuUIComponents->m_leftContainer.Get(),
                      {.width = 0.95 * RelativeTo::ParentWidth, .align = {.x = 0}, .depth = kBehindButtons},
                      true, "Left scroller");
    surface->Update();
    Components()->m_armyPresets = New<UICArmyPresetSelection>(surface, m_inventory->m_armySlots);
    m_lobby->m_leftScroller->SetTouchArea(surface->m_TAC);
    m_lobby->m_leftScroller->ResetToIdleState();
    if (!m_inventory->m_armySlots->GetActiveArmySlot()->IsMultiSlot())
        EventS::SendEventImmidiately(BackgroundScrollerRight::EVENT_SOURCE,
                                     BackgroundScrollerRight::EVENT_DISABLE_SCROLLER,
                                     SlideVisibilityData::LEFT);
}

/// The touch that opened a tab is no touch of the army.
bool MenuState::CanTouchArmy() const {
    return m_ticksFromStateChange > 0 && LobbyHomeState::CanTouchArmy();
}

UIMenuComponents* MenuState::Components() const {
    return m_menu ? m_menu->m_menuUIComponents.Get() : nullptr;
}

bool MenuState::IsFieldMoving() const {
    return m_lobby->m_rightScroller->IsMoving() || m_lobby->m_leftScroller->IsMoving();
}

void MenuState::EditorOpened() {
    m_lobby->EnableCamp(false);
    m_menu->m_tabbedContainer->m_contentContainer->Hide();  // the shop lies where the editor opens
    // Whose army it is.
    const int index = SubMenuState::Of(GetArmySlotsType());
    UIComponent* tab = m_menu->m_tabbedContainer->m_tabs->m_childs.at(static_cast<size_t>(index));
    m_tabLight = New<UICSidetabHighlighter>(tab, m_inventory->m_armySlots->GetCurrentArmySlotColor(),
                                            index == SubMenuState::BATTLE);
    m_tabLight->Update();
}

void MenuState::EditorClosed() {
    m_lobby->EnableCamp(true);
    if (m_tabLight) m_tabLight->DestroyNow();
    const bool isRanked = m_currentTabIndex == SubMenuState::BATTLE;
    if (!m_menu || m_menu->IsRetired()) return;
    UIComponent* content = m_menu->m_tabbedContainer->m_contentContainer;
    content->Show();
    content->Update();  // it may have changed meanwhile
    Components()->CreatePlayerBanner(isRanked ? GameMode::PVP : GameMode::NONE, true, false);
}

void MenuState::GroupSelected(UnitGroupNode*) {
    ArmyEditState::TargetSubTab = ArmyEditState::UNITS;
    m_parentState->CallAction("ENTER_ARMY_EDIT_STATE");
}

}  // namespace Brindlemark
