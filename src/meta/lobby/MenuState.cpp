#include "meta/lobby/MenuState.h"

#include "app/GameManager.h"
#include "battle/field/BrindlemarkLevel.h"
#include "battle/units/BrindlemarkUnitSystem.h"
#include "battle/units/UnitDatabase.h"
#include "content/AssetPacker.h"
#include "content/SoundManager.h"
#include "engine/Application.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/Main.h"
#include "framework/TimerS.h"
#include "framework/TouchAreaS.h"
#include "framework/UnloadUnusedAssets.h"
#include "level/LevelManager.h"
#include "meta/army/ArmyInstructionText.h"
#include "meta/field/BackgroundScroller.h"
#include "meta/gacha/GachaRewardData.h"
#include "meta/inventory/PlayerInventoryData.h"
#include "meta/lobby/BaseState.h"
#include "meta/lobby/LockedTabs.h"
#include "meta/lobby/MenuBattleState.h"
#include "meta/lobby/UIMainMenu.h"
#include "meta/lobby/UIMenuComponents.h"
#include "meta/widgets/FlyingResources.h"
#include "meta/widgets/PlayerBanner.h"
#include "net/Metrics.h"
#include "ui/materials/BMUIConfig.h"

namespace Brindlemark {

using Corbeline::UINavigationTabsMainRight, Corbeline::UINoticePopup;

void MenuState::SubMenuState::Init(bool sagaEnabled) {
    int next = BATTLE;
    SAGA = sagaEnabled ? ++next : NONE;
    for (int* tab : {&EVENT, &RAID, &SHOP})
        *tab = ++next;
}

void MenuState::Construct(const IBmState& shared, BaseState* lobby) {
    constexpr float kSleepTime = 5;
    ArmyFieldState::Construct(shared, kSleepTime);
    m_lobby = lobby;
    SetAction("Back", {this, [this] { m_menu->CreateExitPrompt(); }});
    SetAction("CancelExit", {this, [this] { m_menu->CloseExitPrompt(); }});
    SetAction("ExitGame", Delegate<void()>(&MenuState::ExitGame));
    SetAction("ACTION_HIDE_ARMY_POWER_TEXT",
              {this, [this] { m_menu->m_menuUIComponents->HideArmyPowerInstructionText(); }});
    PassAction("ACTION_SHOW_BUTTON_SETUP");
    EventS::SubscribeToEvent(m_stateEntity, UINavigationTabsMainRight::EVENT_SOURCE_MAIN_MENU,
                             UINavigationTabsMainRight::EVENT_MAIN_MENU_CHANGE_TAB,
                             {this, &MenuState::ChangeMainMenuTab});
    EventS::SubscribeToEvent(m_stateEntity, BackgroundScrollerRight::EVENT_SOURCE,
                             BackgroundScrollerRight::EVENT_SCROLL_STARTED,
                             {this, [this](EventC*, const Any&) { RollToBattleStarted(); }});
    EventS::SubscribeToEvent(m_stateEntity, BackgroundScrollerRight::EVENT_SOURCE,
                             BackgroundScrollerRight::EVENT_TRIED_TO_ROLL_INVALID_ARMY,
                             {this, [this](EventC*, const Any&) { TriedToRollInvalidArmy(); }});
}

void MenuState::Unlink() {
    ArmyFieldState::Unlink();
    m_lobby = nullptr;
    m_menu = nullptr;
    m_flyingResourcesManager = nullptr;
}

void MenuState::Enter() {
    m_lobby->m_rightScroller->ResetDragState();
    // What the battle has left.
    GameManager::m_packer->Reset();
    UnitDatabase::ClearSpawnerUnitGroups();
    UnitDatabase::ClearAnimationDatas(true);
    LevelManager::ResetCurrentLevel();
    m_currentLevel->SetLevelSize(static_cast<float>(m_playerData->rank));
    ArmyFieldState::Enter();
    m_inventory->SyncUnitNodeLevels(*m_currentLevel, true);

    m_menu = New<UIMainMenu>(this, SubMenuState::BATTLE);
    m_flyingResourcesManager =
        New<FlyingResourcesManager>(ResourceValues(m_inventory, &PlayerInventoryData::GetObservableValue),
                                    m_menu->m_menuUIComponents->m_resourceBar);
    GameManager::m_unloader->Unload({this, [this] {
                                         if (IsRetired()) return;
                                         SoundManager::PlayMusic(0);
                                         SoundManager::PlayAmbientNoise();
                                         TweenInMenuUI();
                                     }});
}

void MenuState::Execute() {
    ++m_ticksFromStateChange;
    if (shouldRelogin && !m_reloginUI) OpenReloginDialogue();
    m_menu->UpdateShopTab();
    ArmyFieldState::Execute();
    BrindlemarkUnitSystem::MenuUpdate();
}

void MenuState::Exit() {
    ArmyFieldState::Exit();
    m_menu->Destroy();
    if (m_reloginUI) m_reloginUI->DestroyNow();
    m_inventory->SetCurrentValuesToUIValues(true);
}

void MenuState::StateDataUpdated() {
    if (const auto& banner = m_menu ? m_menu->m_menuUIComponents->m_playerBanner : nullptr)
        banner->m_banner->m_playerData = m_playerData;
}

// --- Tabs

void MenuState::ChangeMainMenuTab(EventC*, const Any& data) {
    const auto* change = data.As<Corbeline::ChangeTabEventData>();
    BmState* tab = change ? CreateTab(change->mainTab, change->container) : nullptr;
    if (!tab) return;
    change->container->DestroyChildren();
    m_subStateMachine->ChangeState(tab);
    if (m_currentTabIndex != SubMenuState::NONE && change->playSFX)
        SoundManager::PlayUISound("/UIButtonGeneral");
    m_currentTabIndex = change->mainTab;
    m_ticksFromStateChange = 0;
}

BmState* MenuState::CreateTab(int tab, UIComponent* container) {
    using Tab = SubMenuState;
    if (tab == Tab::BATTLE) return New<MenuBattleState>(this, container);
    if (tab == Tab::NONE) return nullptr;
    if (tab == Tab::SAGA) return New<MenuSagaState>(this);
    if (tab == Tab::EVENT) return New<MenuEventsState>(this);
    if (tab == Tab::RAID) return New<EventMenuSubState>(this);
    return tab == Tab::SHOP ? New<MenuShopState>(this) : nullptr;
}

void MenuState::TweenInMenuUI() {
    m_menu->TweenTabsIn();
    EnableArmyPresets();
    VisualizeResourceChangesAfterBattling();
}

void MenuState::VisualizeResourceChangesAfterBattling() {
    constexpr double kUntilLaidOut = 0.05;
    auto* rewards = New<GachaRewardData>();
    for (const auto& [key, look] : BMUIConfig::ResourceUIDatas()) {
        const ObservableValue* value = m_inventory->GetObservableValue(key);
        const int gain = value ? value->GetCurrentValue() - TruncToInt32(value->GetUIValue()) : 0;
        if (gain > 0)
            rewards->m_claimedRewards.push_back(
                New<GenericItemData>(std::string(ItemKinds::RESOURCE), key, 0, gain));
    }
    if (rewards->m_claimedRewards.empty()) return;
    const Ref<GachaRewardData> held = rewards;
    TimerS::CallLater(m_stateEntity, "resources", kUntilLaidOut,
                      {this, [this, held] {
                           m_flyingResourcesManager->SendFlyingResourcesFromRewardScreen(held, m_stateEntity);
                       }});
}

void MenuState::ExitGame() {
    Engine::Quit();
    Metrics::SendQuitEvent();
}

/// What the player does meanwhile is lost, so the button is the only way on.
void MenuState::OpenReloginDialogue() {
    TouchAreaS::CancelAllTouches();
    m_reloginUI = New<UINoticePopup>(
        this, UINoticePopup::Notice{"SeasonChangePopupTitle", {"SeasonChangePopupText"}, "Ok"},
        Delegate<void()>(this, [] { Main::m_currentGame->Login(true); }), UIConfig::StoneMaterial());
    m_reloginUI->CoverAll();
    PauseAction("Back");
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
    m_lobby->m_leftScroller->SetTouchArea(surface->m_TAC);
    m_lobby->m_leftScroller->ResetToIdleState();
    if (!m_inventory->m_armySlots->GetActiveArmySlot()->IsMultiSlot())
        EventS::SendEventImmidiately(BackgroundScrollerRight::EVENT_SOURCE,
                                     BackgroundScrollerRight::EVENT_DISABLE_SCROLLER,
                                     SlideVisibilityData::LEFT);
}

/// The touch that opened a tab is no touch of the army.
bool MenuState::CanTouchArmy() const {
    return m_hasArmyEditor && m_ticksFromStateChange > 0 && ArmyFieldState::CanTouchArmy();
}

void MenuState::GroupSelected(UnitGroupNode*) {
    m_parentState->CallAction("ENTER_ARMY_EDIT_STATE");
}

}  // namespace Brindlemark
