#include "meta/lobby/MenuState.h"

#include "app/GameManager.h"
#include "battle/field/BrindlemarkLevel.h"
#include "battle/field/Walls.h"
#include "battle/units/BrindlemarkUnitSystem.h"
#include "battle/units/UnitDatabase.h"
#include "content/AssetPacker.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "engine/Application.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/Main.h"
#include "framework/TimerS.h"
#include "framework/UnloadUnusedAssets.h"
#include "level/LevelManager.h"
#include "meta/field/BackgroundScroller.h"
#include "meta/gacha/GachaRewardData.h"
#include "meta/inventory/PlayerInventoryData.h"
#include "meta/lobby/BaseState.h"
#include "meta/lobby/MenuBattleState.h"
#include "meta/lobby/UIMainMenu.h"
#include "meta/lobby/UIMenuComponents.h"
#include "meta/widgets/FlyingResources.h"
#include "meta/widgets/PlayerBanner.h"
#include "physics/ChipmunkProS.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/UIForegroundText.h"

namespace Brindlemark {

using Corbeline::UINavigationTabsMainRight;

void MenuState::Construct(const IBmState& shared, BaseState* lobby) {
    BmState::Construct(shared);
    m_lobby = lobby;
    const auto on = [this](const char* action, auto handler) {
        SetAction(action, Action(this, [handler](const std::string&) { handler(); }));
    };
    on("Back", [this] { PromptExitGame(); });
    on("CancelExit", [this] { m_menu->CloseExitPrompt(); });
    on("ExitGame", [] { Engine::Quit(); });
    PassAction("ACTION_SHOW_BUTTON_SETUP");
    EventS::SubscribeToEvent(m_stateEntity, UINavigationTabsMainRight::EVENT_SOURCE_MAIN_MENU,
                             UINavigationTabsMainRight::EVENT_MAIN_MENU_CHANGE_TAB,
                             {this, &MenuState::ChangeMainMenuTab});
    EventS::SubscribeToEvent(
        m_stateEntity, BackgroundScrollerRight::EVENT_SOURCE,
        BackgroundScrollerRight::EVENT_TRIED_TO_ROLL_INVALID_ARMY,
        {this, [](EventC*, const Any&) {
             if (auto* text = UIForegroundText::m_foregroundTextCamera.Get())
                 text->AddMessage(I18n::Translate("No active units on the field."), 0.7f, 0.5f, {0.5f, 0.5f});
         }});
}

void MenuState::Unlink() {
    BmState::Unlink();
    m_lobby = nullptr;
    m_menu = nullptr;
    m_flyingResourcesManager = nullptr;
}

void MenuState::Enter() {
    BmState::Enter();
    SetPhysics(true);
    m_lobby->m_rightScroller->ResetDragState();
    // What the battle has left.
    GameManager::m_packer->Reset();
    UnitDatabase::ClearSpawnerUnitGroups();
    UnitDatabase::ClearAnimationDatas(true);
    LevelManager::ResetCurrentLevel();
    m_lobby->LockArmy();
    m_currentLevel->SetLevelSize(static_cast<float>(m_playerData->rank));
    CreateEditBounds();
    m_inventory->SyncUnitNodeLevels(*m_currentLevel, true);

    m_menu = New<UIMainMenu>(this, BATTLE);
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
    if (shouldRelogin) return Main::m_currentGame->Login(true);
    // The army settles quickly.
    for (int i = 0; i < 2; ++i)
        ChipmunkProS::Update(2 * Main::m_dt);
    BrindlemarkUnitSystem::MenuUpdate();
    BmState::Execute();
}

void MenuState::Exit() {
    BmState::Exit();
    SetPhysics(false);
    m_menu->Destroy();
    m_inventory->SetCurrentValuesToUIValues(true);
}

void MenuState::StateDataUpdated() {
    if (const auto& banner = m_menu ? m_menu->m_menuUIComponents->m_playerBanner : nullptr)
        banner->m_banner->m_playerData = m_playerData;
}

// --- Tabs

void MenuState::ChangeMainMenuTab(EventC*, const Any& data) {
    const auto* change = data.As<Corbeline::ChangeTabEventData>();
    if (!change || change->mainTab != BATTLE || !change->container) return;
    change->container->DestroyChildren();
    m_subStateMachine->ChangeState(New<MenuBattleState>(this, change->container));
    if (m_currentTabIndex != NONE && change->playSFX) SoundManager::PlayUISound("/UIButtonGeneral");
    m_currentTabIndex = change->mainTab;
}

void MenuState::TweenInMenuUI() {
    m_menu->TweenTabsIn();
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
    TimerS::AddComponent(m_stateEntity, "resources", kUntilLaidOut, 0, false,
                         {this, [this, held](TimerC* timer) {
                              TimerS::RemoveComponent(timer);
                              m_flyingResourcesManager->SendFlyingResourcesFromRewardScreen(held,
                                                                                            m_stateEntity);
                          }});
}

void MenuState::PointOutArmyPower() {
    if (auto* text = UIForegroundText::m_foregroundTextCamera.Get())
        text->AddMessage(I18n::Translate("Army power not fully used."), 0.7f, 0.5f, {0.27f, 0.75f});
}

void MenuState::PromptExitGame() {
    m_menu->CreateExitPrompt();
}

// --- The army's field

void MenuState::CreateEditBounds() {
    if (m_editAreaCmb) ChipmunkProS::RemoveBody(m_editAreaCmb);
    const Vector2 size(m_currentLevel->m_editWidth, m_currentLevel->m_editHeight);
    m_editAreaCmb = AddWalls(m_stateEntity, {-size.x / 2 - 1, 0}, size, 1, 1);
}

void MenuState::SetPhysics(bool edit) {
    ChipmunkProWrapper::ucpSpaceSetSleepTimeThreshold(edit ? 5 : 0.5f);
    ChipmunkProWrapper::ucpSpaceSetIterations(edit ? 15 : 3);
    ChipmunkProWrapper::ucpSpaceSetIdleSpeedThreshold(edit ? 0.0001f : 0.5f);
}

}  // namespace Brindlemark
