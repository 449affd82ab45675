#include "meta/lobby/BaseState.h"

#include "app/BattleEffects.h"
#include "app/FtueManager.h"
#include "app/GameManager.h"
#include "app/Settings.h"
#include "battle/artifacts/ArmyEffects.h"
#include "battle/field/BrindlemarkLevel.h"
#include "battle/units/SideDependantUnitValues.h"
#include "battle/units/UnitGroup.h"
#include "battle/units/UnitObjectPool.h"
#include "content/AssetBundleManager.h"
#include "content/ResourceManager.h"
#include "content/SoundManager.h"
#include "data/Artifacts.h"
#include "data/Quests.h"
#include "data/Raid.h"
#include "data/Rations.h"
#include "data/RealTime.h"
#include "data/Saga.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/Main.h"
#include "framework/ParticleEffectManager.h"
#include "framework/RenderTextures.h"
#include "framework/ServerTime.h"
#include "framework/TimerS.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"
#include "level/LevelManager.h"
#include "meta/battle/BattleState.h"
#include "meta/field/BackgroundScroller.h"
#include "meta/inventory/PlayerInventoryData.h"
#include "meta/lobby/LockedTabs.h"
#include "meta/lobby/MenuState.h"
#include "meta/lobby/ResourceBarManager.h"
#include "meta/lobby/UIBaseState.h"
#include "meta/lobby/UIMainMenu.h"
#include "meta/settings/NotificationManager.h"
#include "meta/settings/SettingsState.h"
#include "meta/shop/ShopDataManager.h"
#include "native/ChipmunkProWrapper.h"
#include "net/Realtime.h"
#include "ui/widgets/UIForegroundText.h"

namespace Brindlemark {

using Scroller = BackgroundScrollerRight;

// --- Life

void BaseState::Construct(Data::PlayerData* playerData, const Armies& levels, const Armies& eventLevels) {
    constexpr int kUnitObjects = 100;
    constexpr float kFingerRadius = 6;
    BmState::Construct({.m_playerData = playerData});
    m_levels = levels;
    m_eventLevels = eventLevels;
    SlideDataManager::Initialize(playerData->rank, playerData->saga ? playerData->saga->region : 1,
                                 GameManager::GetLeagueAtMmr(playerData->mmr));
    SoundManager::Initialize(m_stateEntity);
    TouchAreaS::m_fingerRadius = kFingerRadius;
    AddBattleEffects();
    New<UnitObjectPool>(kUnitObjects, ResourceManager::GetObjectTemplate(BM_RESOURCE::Shadow_Template),
                        kUnitObjects, kUnitObjects);
    UIForegroundText::m_foregroundTextCamera = New<UIForegroundText>(this);
    ResourceBarManager::Reset();
    RegisterActions();
}

void BaseState::RegisterActions() {
    SetAction(BattleState::ACTION_EXIT_BATTLE_STATE, {this, [this] { ExitedBattleState(); }});
    SetAction(BattleState::ACTION_EXIT_BATTLE_STATE_AFTER_RANKUP,
              {this, [this] { ExitedBattleAfterRankup(); }});
    SetAction("ACTION_SETTINGS", {this, [this] { SwitchToSettingsState(); }});
    SetAction("TWEEN_SETTINGS_IN", {this, [this] { m_menu->ShowSettingsButton(true); }});
    SetAction("TWEEN_SETTINGS_OUT", {this, [this] { m_menu->ShowSettingsButton(false); }});
    SetAction("ACTION_SHOW_BUTTON_SETUP",
              {this, [this](const std::string&, const Any& setup) { SetupMenuButtons(setup); }});
    SetAction("ACTION_BUTTON_SETUP_LOCK_STATE", {this, [this](const std::string&, const Any& locked) {
                                                     m_isSetupLocked = locked.Get<bool>();
                                                 }});

    const auto subscribe = [this](const char* event, auto handler) {
        EventS::SubscribeToEvent(m_stateEntity, Scroller::EVENT_SOURCE, event,
                                 {this, [handler](EventC*, const Any& data) { handler(data); }});
    };
    subscribe(Scroller::EVENT_LEFT_SIDE_SCROLLING_STARTED, [this](const Any&) { LeftSideScrollStarted(); });
    subscribe(Scroller::EVENT_LEFT_SLIDE_SCROLLING_ENDED, [this](const Any&) { LeftSideScrollEnded(); });
    subscribe(Scroller::EVENT_CHANGE_PRESET, [this](const Any& index) { ChangeLevel(index.Get<int>()); });
    EventS::SubscribeToEvent(m_stateEntity, ArtifactChangedEvent::EVENT_SOURCE,
                             ArtifactChangedEvent::EVENT_CHANGED,
                             {this, [this](EventC*, const Any& data) {
                                  if (const auto* change = data.As<ArtifactChangedEvent>())
                                      ArtifactSlotChangedOnArmy(*change);
                              }});
}

void BaseState::Enter() {
    BmState::Enter();
    MenuState::SubMenuState::Init(!GameManager::IsSagaDisabled(*m_playerData));
    CreateRealtimeConnection();
    AllowEntryToClanAndSettingsState = true;
    GameManager::DisableAutoplay();
    CreateArmy();
    NotificationManager::LoadAllNotifications();
    NotificationManager::SynchNotificationsWithInventoryItems(*m_inventory);
    SetupCamera(BrindlemarkLevel::LayerWidthByRank(static_cast<float>(m_playerData->rank)));
    CreateBackground();
    m_menu = New<UIBaseState>(this);
    QueueMenu();
    CreateMidnightTimer();
    ShopDataManager::Init(this);
}

void BaseState::Execute() {
    m_realtimeConnection->Update();
    ParticleEffectManager::Update();
    UpdateCamera();
    if (m_inventory->m_isResourcesDirty) m_inventory->ResourcesSync();
    UpdateRations();
    ShopDataManager::Execute();
    BmState::Execute();
    m_leftScroller->Update();
    m_rightScroller->Update();
}

void BaseState::Exit() {
    BmState::Exit();
    ShopDataManager::Shutdown();
    m_menu->Destroy();
    m_leftScroller->Destroy();
    m_rightScroller->Destroy();
    m_backgroundManager->Destroy();
    UIForegroundText::m_foregroundTextCamera->DestroyNow();
    LevelManager::DestroyCurrentLevel();
    m_currentLevel = nullptr;
    m_realtimeConnection->Destroy();
    UnitObjectPool::Shutdown();
    SlideDataManager::Shutdown();
    TouchAreaS::Enable();  // they are off just before a battle
}

void BaseState::Unlink() {
    LobbyBaseState::Unlink();
    m_menu = nullptr;
    m_childMenuState = nullptr;
    m_backgroundManager = nullptr;
    m_leftScroller = nullptr;
    m_rightScroller = nullptr;
    m_heldLevelData = nullptr;
    m_realtimeConnection = nullptr;
}

/// All screens that run in the lobby share its data.
void BaseState::StateDataUpdated() {
    m_inventory->SetNewPlayerData(m_playerData);
    for (const StateMachine* machine = m_subStateMachine; machine && machine->GetCurrentState();
         machine = machine->GetCurrentState()->m_subStateMachine) {
        auto* screen = dynamic_cast<BmState*>(machine->GetCurrentState());
        if (!screen) continue;
        screen->m_currentLevel = m_currentLevel;
        screen->m_currentLevelData = m_currentLevelData;
        screen->m_playerData = m_playerData;
        screen->StateDataUpdated();
    }
}

void BaseState::CreateRealtimeConnection() {
    constexpr int kRefreshThresholdSeconds = 3600;
    Ref<Data::RealtimeConfig> config = m_playerData->realtimeConfig;
    if (!config) config = New<Data::RealtimeConfig>();
    m_realtimeConnection = New<Centrifugo::CentrifugoWebsocketProtobuf>(
        config->messagingUrl, config->messagingToken,
        Delegate<void()>(this, &BaseState::RefreshRealtimeConnectionToken), kRefreshThresholdSeconds);
    if (!config->userChannel.empty())
        New<UserRealtimeChannel>(
            *config, m_realtimeConnection.Get(),
            UserRealtimeChannel::Callback(this, &BaseState::UserRealtimeMessageReceived));
}

void BaseState::RefreshRealtimeConnectionToken() {
    Data::MessagingToken::GetMessagingToken({this, [this](Data::MessagingToken* answer) {
                                                 if (answer && m_realtimeConnection)
                                                     m_realtimeConnection->RefreshToken(
                                                         answer->messagingToken);
                                             }});
}

void BaseState::UserRealtimeMessageReceived(Data::UserChannelMessage* message) const {
    const auto* progress = dynamic_cast<const Data::QuestRealTimeUpdatePackage*>(message);
    if (!progress || progress->questType == "achievement") return;
    if (const auto* quest = GameManager::m_dailyAndWeeklyQuestsDictionary.Find(progress->quest))
        m_playerData->UpdateDailyWeeklyQuestProgression(*progress, (*quest)->requiredAmount);
}

/// A few seconds after the server's midnight, battles give gold again.
void BaseState::CreateMidnightTimer() {
    constexpr double kDay = 86400, kAfterMidnight = 10;
    const int64_t secondsLeft =
        static_cast<int64_t>(kDay) - Corbeline::ServerTime::EpochSeconds() % static_cast<int64_t>(kDay);
    TimerS::AddTickerComponent(m_stateEntity, "Midnight timer", kDay,
                               static_cast<double>(secondsLeft) - kDay + kAfterMidnight, false,
                               {this, [this](TimerC*) { m_inventory->ResetGoldPoolLeft(); }});
}

/// They come in by themselves, for what the player has unlocked.
void BaseState::UpdateRations() {
    const auto isOpen = [this](const auto& config) {
        return config && m_playerData->rank >= config->pveFeatureUnlockRank;
    };
    const auto update = [](Data::RationCounter* rations, ObservableValue& shown) {
        if (!rations || !rations->HasNewRations()) return;
        shown.SetCurrentValue(rations->amount);
        shown.SetUIValue(rations->amount);
    };
    const Data::PlayerResources& own = *m_playerData->resources;
    if (isOpen(GameManager::m_raidConfig)) update(own.rations, *m_inventory->m_rations);
    if (m_playerData->rank > 1) update(own.energyRations, *m_inventory->m_energyRations);
    if (isOpen(GameManager::m_globalRaidConfig)) update(own.etherealRations, *m_inventory->m_etherealRations);
}

// --- The army

int BaseState::ArmyRank() const {
    const bool isSaga = m_inventory && m_inventory->m_armySlots->m_currentArmySlotsType == GameMode::SAGA;
    if (!isSaga) return m_playerData->rank;
    return m_playerData->saga ? m_playerData->saga->region : 1;
}

void BaseState::CreateArmy() {
    int slot = ArmySlotLevelData::GetIndexByVersion(GameMode::PVP, m_playerData->activeArmy);
    const bool isThere =
        slot >= 0 && slot < static_cast<int>(m_levels.size()) && m_levels[static_cast<size_t>(slot)];
    if (!isThere) slot = 0;
    if (!m_levels.front()) m_levels.front() = Data::LevelData::CreateEmptyLevelData();
    Settings::currentLevelIndex = static_cast<int16_t>(slot);
    m_currentLevelData = m_levels[static_cast<size_t>(slot)];

    PutUpLevel();
    m_inventory =
        New<PlayerInventoryData>(m_playerData, m_currentLevel,
                                 ArmySlotLevelManager::Start{.pvpLevels = m_levels,
                                                             .eventLevels = m_eventLevels,
                                                             .pvpIndex = slot,
                                                             .pveIndex = Settings::currentPVELevelIndex,
                                                             .activeArmy = m_playerData->activeArmy});
    UpdateArtifacts();
    m_inventory->SyncUnitNodeLevels(*m_currentLevel, true);
    m_levelArmyPower = New<ObservableValue>(m_currentLevel->armyPower);
    m_maxArmyPower = New<ObservableValue>(GameManager::MaxArmyCost(*m_playerData));
    m_maxSagaArmyPower = New<ObservableValue>(GameManager::SagaMaxArmyCost(*m_playerData));
}

/// What the army's units wear stays loaded as long as it is shown.
static void HoldSkins(Data::LevelData* data, const BrindlemarkLevel* level, bool hold) {
    if (!data || !level) return;
    std::vector<std::string> names;
    for (const Ref<UnitGroupNode>& node : level->GetUnitGroupNodes())
        names.push_back(node->m_groupData->unitName);
    for (const std::string& asset : data->GetUnitSkinAssetNames(names))
        Corbeline::AssetBundleManager::SetBundlesDisableUnloadingFlag(asset, hold);
}

void BaseState::PutUpLevel() {
    HoldSkins(m_heldLevelData, m_currentLevel, false);
    SideDependantUnitValues::Shutdown();  // what artifacts gave the army before
    const auto rank = static_cast<float>(ArmyRank());
    if (m_currentLevelData->unitGroupsOnSlide.IsNull() && !m_currentLevelData->data.IsNull() &&
        LevelManager::LoadLevel(*m_currentLevelData->data, true))
        m_currentLevel = dynamic_cast<BrindlemarkLevel*>(LevelManager::m_currentLevel.Get());
    else
        m_currentLevel =
            BrindlemarkLevel::LoadLevel(m_currentLevelData->unitGroupsOnSlide, m_currentLevelData->skills,
                                        m_playerData->name, rank, true, false);
    m_currentLevel->SetLevelSize(rank);
    m_currentLevel->UpdateArmyCost();
    m_heldLevelData = m_currentLevelData;
    HoldSkins(m_currentLevelData, m_currentLevel, true);
}

/// The army has those that the player still has, and shows what they do.
void BaseState::UpdateArtifacts() {
    m_currentLevelData->UpdateEquippedArtifactsToInventoryArtifacts(m_inventory->m_playerArtifactDictionary,
                                                                    m_playerData->rank);
    Artifacts::ArmyEffects::ApplyAnyDynamicArtifactMainEffectsToEditorArmy(m_currentLevelData->artifacts);
    EventS::SendEventImmidiately(EVENT_SOURCE, EVENT_ARMY_ARTIFACTS_CHANGED, m_currentLevelData.Get());
}

void BaseState::ArtifactSlotChangedOnArmy(const ArtifactChangedEvent& change) {
    const Artifacts::ArtifactInventoryItem* item = change.artifactItem;
    if (item &&
        !GameManager::CheckIfArtifactIsValidForArtifactSlot(change.slotIndex, *item, m_playerData->rank))
        return;
    Artifacts::ArmyEffects::RemoveAnyDynamicArtifactMainEffectsToEditorArmy(m_currentLevelData->artifacts);
    m_currentLevelData->SetArtifactSlotContent(change.slotIndex, item);
    UpdateArtifacts();
}

void BaseState::LoadLevel(Data::LevelData* levelData) {
    m_currentLevelData = levelData ? levelData : Data::LevelData::CreateEmptyLevelData();
    PutUpLevel();
    UpdateArtifacts();
    SetupCamera(BrindlemarkLevel::LayerWidthByRank(static_cast<float>(ArmyRank())));
    m_inventory->m_armySlots->m_currentLevel = m_currentLevel;
    m_inventory->SyncUnitNodeLevels(*m_currentLevel, true);
    m_levelArmyPower->SetCurrentValue(m_currentLevel->armyPower);
    m_levelArmyPower->SetUIValue(m_currentLevel->armyPower);
    ParentArmyToScroller();
}

void BaseState::SetArmyParent(TransformC* parent) {
    for (const Ref<UnitGroup>& group : m_currentLevel->GetAllUnitGroups()) {
        if (parent)
            TransformS::ParentComponentWithoutPositionChange(group->m_TC, parent);
        else if (group->m_TC->parent)
            TransformS::UnparentComponent(group->m_TC, true);
    }
}

/// It moves along with its battlefield.
void BaseState::ParentArmyToScroller() {
    if (!m_presetScrollerTc) {
        m_presetScrollerTc = TransformS::AddComponent(m_stateEntity);
        TransformS::ParentComponent(m_presetScrollerTc, m_backgroundManager->m_leftSlideTC);
    }
    TransformS::SetGlobalPosition(m_presetScrollerTc, Vector3(0));
    SetArmyParent(m_presetScrollerTc);
    const Vector3 place = m_presetScrollerTc->transform->LocalPosition();
    TransformS::SetPosition(
        m_presetScrollerTc,
        {place.x, m_backgroundManager->GetPresetArmyLocalPositionY(m_backgroundManager->CurrentArmyIndex()),
         place.z});
}

void BaseState::LeftSideScrollStarted() {
    ChipmunkProWrapper::ucpSpaceSetSleepTimeThreshold(0);  // nobody sleeps on a moving field
    ParentArmyToScroller();
    m_isScrolling = true;
    EventS::SendEvent(EVENT_SOURCE, EVENT_PRESET_SCROLL_STARTED);
}

void BaseState::LeftSideScrollEnded() {
    constexpr float kSleepTime = 0.5f;
    if (!std::exchange(m_isScrolling, false)) return;
    ChipmunkProWrapper::ucpSpaceSetSleepTimeThreshold(kSleepTime);
    SetArmyParent(nullptr);
    EventS::SendEvent(EVENT_SOURCE, EVENT_PRESET_SCROLL_ENDED);
}

/// The player has rolled another army into view.
void BaseState::ChangeLevel(int index) {
    ArmySlotLevelManager& armies = *m_inventory->m_armySlots;
    armies.SaveCurrentLevel(false);
    armies.ChangeArmySlotIndex(index);
    LoadLevel(armies.GetCurrentLevel());
    EventS::SendEventImmidiately(Scroller::EVENT_SOURCE, Scroller::EVENT_BATTLE_DRAW_ORDERS);
    StateDataUpdated();
    EventS::SendEventImmidiately(EVENT_SOURCE, EVENT_LEVEL_PRESET_CHANGED);
}

void BaseState::UpdateZoomLevelsOnArmyChange() {
    constexpr float kDuration = 0.2f;
    const int rank = ArmyRank();
    m_isFastZoomChangeInProgress = true;
    m_currentLevel->SetLevelSize(static_cast<float>(rank));
    TweenCamera(BrindlemarkLevel::LayerWidthByRank(static_cast<float>(rank)),
                {this,
                 [this] {
                     m_isFastZoomChangeInProgress = false;
                     AllowEntryToClanAndSettingsState = true;
                 }},
                TweenStyle::CubicOut, kDuration);
    m_backgroundManager->ChangeSize(rank);
}

void BaseState::ChangeToDifferentArmyslots(GameMode type) {
    ArmySlotLevelManager& armies = *m_inventory->m_armySlots;
    const GameMode oldType = armies.m_currentArmySlotsType, oldMultiType = armies.m_currentMultiSlotsType;
    if (oldType == type) {
        if (type == GameMode::NONE) ChangeLeftSlide();
        return;
    }
    TouchAreaS::CancelAllTouches();
    armies.ChangeActiveArmySlotType(type);
    if (oldType == GameMode::SAGA || type == GameMode::SAGA) UpdateZoomLevelsOnArmyChange();
    const bool isMulti = armies.GetActiveArmySlot()->IsMultiSlot();
    if (oldMultiType != type && isMulti) {
        m_backgroundManager->LeftSideArmiesChanged();
        m_leftScroller->m_ySlideIndex = m_backgroundManager->VisualArmySlotIndex();
    }
    LoadLevel(armies.GetCurrentLevel());
    ChangeLeftSlide();
    EventS::SendEventImmidiately(Scroller::EVENT_SOURCE, Scroller::EVENT_BATTLE_DRAW_ORDERS);
    StateDataUpdated();
    if (m_childMenuState) m_childMenuState->CreateEditBounds();
    EventS::SendEventImmidiately(EVENT_SOURCE, EVENT_LEVEL_PRESET_CHANGED);
    SetArmyParent(nullptr);
    EventS::SendEventImmidiately(Scroller::EVENT_SOURCE,
                                 isMulti ? Scroller::EVENT_ENABLE_SCROLLER : Scroller::EVENT_DISABLE_SCROLLER,
                                 SlideVisibilityData::LEFT);
}

/// An army brings its field along. Where there is none, the field is the tab's.
void BaseState::ChangeLeftSlide() {
    std::string slide(m_currentLevelData->slide);
    if (m_inventory->m_armySlots->m_currentArmySlotsType == GameMode::NONE)
        slide = Main::m_currentGame->GetActiveStateOfType<MenuEventsState>()
                    ? SlideDataManager::DEFAULT_EVENT_SLIDE_NAME
                    : SlideDataManager::DEFAULT_RAID_SLIDE_NAME;
    EventS::SendEventImmidiately(Scroller::EVENT_SOURCE, Scroller::EVENT_CHANGE_LEFT_SLIDE, slide);
}

void BaseState::CreateBackground() {
    m_backgroundManager = New<BackgroundManager>(m_inventory->m_armySlots, m_playerData->rank);
    m_leftScroller = New<BackgroundScrollerLeft>(m_backgroundManager);
    m_rightScroller = New<BackgroundScrollerRight>(m_backgroundManager);
    m_backgroundManager->m_rightScroller = m_rightScroller;
}

// --- Battles

void BaseState::ChangeToBattleState(bool autoRolled) {
    constexpr double kInstructionTime = 2;
    if (m_isArmyEdittingOpen) return;
    TouchAreaS::CancelAllTouches();
    m_backgroundManager->SetBlurTexture(ResourceManager::GetTexture(BM_RESOURCE::scroll_1_Texture2D));
    SetupMenuButtons(New<ButtonSetup>(LobbyButtons()));
    m_inventory->m_armySlots->SaveCurrentLevel(false);
    m_inventory->m_armySlots->SendDirtyLevelsToServer();
    Corbeline::AssetBundleManager::UnloadAllUnusedBundles();

    const bool isFull = m_currentLevel->armyPower >= GetArmySensitiveMaxPower()->GetCurrentValue();
    if (isFull || autoRolled || !GameManager::m_ftueManager->IsFirstFtueCompleted()) return ProceedToBattle();
    TouchAreaS::Disable();
    if (m_childMenuState) m_childMenuState->m_menu->ClearForBattle();
    TimerS::CallLater(m_stateEntity, "bounce_army_text", kInstructionTime,
                      {this, &BaseState::ProceedToBattle});
}

void BaseState::ProceedToBattle() {
    TouchAreaS::Enable();
    m_childMenuState = nullptr;
    m_subStateMachine->ChangeStateImmediately(
        New<BattleState>(*this, this, m_backgroundManager->m_rightSlideTC));
}

void BaseState::QueueMenu() {
    if (!m_subStateMachine) New<StateMachine>(this);
    m_childMenuState = New<MenuState>(*this, this);
    m_subStateMachine->ChangeState(m_childMenuState);
}

void BaseState::ExitedBattleState() {
    RenderTextureManager::SwitchRenderTextureToMainCamera();
    AllowEntryToClanAndSettingsState = true;
    GameManager::m_tweenInPlayerBanner = false;
    QueueMenu();
}

void BaseState::ExitedBattleAfterRankup() {
    constexpr float kDuration = 1;
    const int rank = m_playerData->rank;
    RenderTextureManager::SwitchRenderTextureToMainCamera();
    m_currentLevel->SetLevelSize(static_cast<float>(rank));
    m_backgroundManager->ChangeSize(rank);
    TweenCamera(BrindlemarkLevel::LayerWidthByRank(static_cast<float>(rank)),
                {this, &BaseState::ExitedBattleState}, TweenStyle::CubicInOut, kDuration);
    SoundManager::PlaySingleShot("/LevelSizeIncrease", CameraS::m_mainCamera->Owner()->Position());
}

// --- Edge buttons and side screens

void BaseState::SetupMenuButtons(const Any& setup) {
    const auto* buttons = setup.As<ButtonSetup>();
    if (buttons && !m_isSetupLocked) m_menu->ShowSettingsButton(buttons->showSettings);
}

void BaseState::SwitchToSettingsState() {
    auto* screen = dynamic_cast<BmState*>(Main::m_currentGame->GetCurrentState());
    const bool isOpen = Main::m_currentGame->GetActiveStateOfType<SettingsState>();
    if (isOpen || !screen || !AllowEntryToClanAndSettingsState) return;
    TouchAreaS::CancelAllTouches();
    if (!screen->m_subStateMachine) New<StateMachine>(screen);
    screen->m_subStateMachine->ChangeStateImmediately(New<SettingsState>(*screen));
}

}  // namespace Brindlemark
