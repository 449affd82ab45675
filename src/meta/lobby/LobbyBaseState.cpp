#include "meta/lobby/LobbyBaseState.h"

#include "base/Memory.h"
#include "battle/field/BrindlemarkLevel.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroup.h"
#include "battle/units/UnitObjectPool.h"
#include "common/Actions.h"
#include "common/BattleEffects.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "common/RankLadders.h"
#include "content/AssetBundleManager.h"
#include "content/AssetPacker.h"
#include "content/I18n.h"
#include "content/ResourceManager.h"
#include "content/SoundManager.h"
#include "data/GameConfig.h"
#include "data/News.h"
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
#include "framework/UnloadUnusedAssets.h"
#include "level/LevelManager.h"
#include "meta/army/ArmyEditState.h"
#include "meta/battle/BattleState.h"
#include "meta/battle/FtueBattleState.h"
#include "meta/battle/ModeBattles.h"
#include "meta/chat/ClanChat.h"
#include "meta/clans/ClanNotes.h"
#include "meta/clans/ClanState.h"
#include "meta/collection/ItemTooltips.h"
#include "meta/field/BackgroundScroller.h"
#include "meta/gacha/Treasury.h"
#include "meta/lobby/LobbyEdges.h"
#include "meta/lobby/LobbyHomeState.h"
#include "meta/lobby/ModeScreens.h"
#include "meta/lobby/SideScreens.h"
#include "meta/lobby/WhatWaits.h"
#include "meta/player/EventConfigDataLoader.h"
#include "meta/player/GachaSlots.h"
#include "meta/player/ModeLocks.h"
#include "meta/player/NotificationManager.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/player/QuestManager.h"
#include "meta/player/QuestRefresh.h"
#include "meta/player/ShopDataManager.h"
#include "meta/quests/QuestBanners.h"
#include "meta/saga/MenuSagaState.h"
#include "meta/saga/SagaBattleState.h"
#include "meta/widgets/Badges.h"
#include "meta/widgets/FlyingResources.h"
#include "meta/widgets/ResourceBar.h"
#include "meta/widgets/UIMenuComponents.h"
#include "net/Realtime.h"
#include "net/Requests.h"
#include "ui/materials/UIConfig.h"
#include "ui/widgets/Navigation.h"
#include "ui/widgets/Popups.h"
#include "ui/widgets/UIForegroundText.h"

namespace Brindlemark {

using Scroller = BackgroundScrollerRight;

// --- Life

void LobbyBaseState::Construct(Data::PlayerData* playerData, const Armies& levels,
                               const Armies& eventLevels) {
    constexpr int kUnitObjects = 100;
    constexpr float kFingerRadius = 6;
    LobbyMemory::Clear();
    BmState::Construct({.m_playerData = playerData});
    m_levels = levels;
    m_eventLevels = eventLevels;
    SlideDataManager::Initialize(playerData->rank, playerData->saga ? playerData->saga->region : 1,
                                 RankLadders::GetLeagueAtMmr(playerData->mmr));
    SoundManager::Initialize(m_stateEntity);
    TouchAreaS::m_fingerRadius = kFingerRadius;
    AddBattleEffects();
    New<UnitObjectPool>(kUnitObjects, ResourceManager::GetObjectTemplate(BM_RESOURCE::Shadow_Template),
                        kUnitObjects, kUnitObjects);
    UIForegroundText::m_foregroundTextCamera = New<UIForegroundText>(this);
    m_modeBattles = New<ModeBattles>(this);
    m_clanNotes = New<ClanNotes>();
    RegisterActions();
}

void LobbyBaseState::RegisterActions() {
    SetAction(BattleState::ACTION_EXIT_BATTLE_STATE, {this, &LobbyBaseState::ExitedBattleState});
    SetAction(BattleState::ACTION_EXIT_BATTLE_STATE_AFTER_RANKUP,
              {this, [this] { GrowBattlefields({this, &LobbyBaseState::ExitedBattleState}); }});
    SideScreens::Register(*this);
    SetAction(Actions::ACTION_EXIT_ARMY_EDIT_STATE,
              {this, [] {
                   if (auto* editor = Main::m_currentGame->GetActiveStateOfType<ArmyEditState>())
                       editor->ExitPressed();
               }});
    for (const bool in : {true, false})
        SetAction(in ? Actions::TWEEN_SETTINGS_IN : Actions::TWEEN_SETTINGS_OUT,
                  {this, [this, in] {
                       if (m_edgeButtons)
                           for (const LobbyControl control :
                                {LobbyControl::Settings, LobbyControl::Options, LobbyControl::Clan})
                               m_edgeButtons->Slide(control, in);
                   }});
    SetAction(Actions::ACTION_SHOW_BUTTON_SETUP, {this, [this](const Any& setup) { SetupButtons(setup); }});
    SetAction(Actions::ACTION_BUTTON_SETUP_LOCK_STATE,
              {this, [this](const Any& locked) { m_isSetupLocked = locked.Get<bool>(); }});

    const auto subscribe = [this](const char* event, auto handler) {
        EventS::SubscribeToEvent(m_stateEntity, Scroller::EVENT_SOURCE, event, {this, handler});
    };
    subscribe(Scroller::EVENT_LEFT_SIDE_SCROLLING_STARTED, [this] { LeftSideScrollStarted(); });
    subscribe(Scroller::EVENT_LEFT_SLIDE_SCROLLING_ENDED, [this] { LeftSideScrollEnded(); });
    subscribe(Scroller::EVENT_SCROLL_STARTED, [this](const Any& isAutomatic) {
        if (m_campSurface) ChangeToBattleState(isAutomatic.Get<bool>());
    });
    subscribe(Scroller::EVENT_CHANGE_PRESET, [this](const Any& index) { ChangeLevel(index.Get<int>()); });
    EventS::SubscribeToEvent(m_stateEntity, ArtifactChangedEvent::EVENT_SOURCE,
                             ArtifactChangedEvent::EVENT_CHANGED,
                             {this, [this](const Any& data) {
                                  if (const auto* change = data.As<ArtifactChangedEvent>())
                                      ArtifactSlotChangedOnArmy(*change);
                              }});
}

static UICResources::Explanation ExplainResource(std::string_view resource) {
    const ItemExplanation known = ExplanationOfResource(resource);
    if (known.lines.empty()) return {};
    return {known.lines.front().text, known.lines.front().color, known.description};
}

void LobbyBaseState::Enter() {
    UICResources::s_explanation = &ExplainResource;
    BmState::Enter();
    CreateRealtimeConnection();
    m_clanChat = New<ClanChat>(this, m_realtimeConnection);
    AllowEntryToClanAndSettingsState = true;
    GameManager::DisableAutoplay();
    CreateArmy();
    m_questBanners = New<QuestBanners>(m_stateEntity);
    Treasury::LoadAhead();
    NotificationManager::LoadAllNotifications();
    NotificationManager::SynchNotificationsWithInventoryItems(*m_inventory);
    SetupCamera(BrindlemarkLevel::LayerWidthByRank(static_cast<float>(m_playerData->rank)));
    CreateBackground();
    if (!m_subStateMachine) New<StateMachine>(this);
    ShowHome(GameMode::NONE);
    m_edges = New<UILobbyEdges>(this, Edges());
    CreateMidnightTimer();
    ShopDataManager::Init(this);
    m_questRefresh = New<DailyQuestBackgroundLoadingSystem>(this, m_realtimeConnection);
}

void LobbyBaseState::Execute() {
    m_realtimeConnection->Update();
    m_clanChat->Step();
    ParticleEffectManager::Update();
    UpdateCamera();
    if (m_inventory->m_isResourcesDirty) m_inventory->ResourcesSync();
    m_inventory->m_gachaSlots->Update();
    UpdateRations();
    // Without the first catalogue the game can't go on.
    if (!ShopDataManager::CurrentShopData() || m_questRefresh->MayAsk()) ShopDataManager::Execute();
    m_questRefresh->CheckForRefreshingQuestDatas();
    // Between the waves of a skirmish there is no screen.
    const State* screen = m_subStateMachine->GetCurrentState();
    if (m_startsAnew && screen && !dynamic_cast<const BattleFight*>(screen)) TellNewSeason();
    BmState::Execute();
    m_leftScroller->Update();
    m_rightScroller->Update();
}

void LobbyBaseState::Exit() {
    BmState::Exit();
    ShopDataManager::Shutdown();
    m_questBanners->Destroy();
    if (m_reloginUI) m_reloginUI->DestroyNow();
    m_edges->Destroy();
    m_leftScroller->Destroy();
    m_rightScroller->Destroy();
    m_backgroundManager->Destroy();
    UIForegroundText::m_foregroundTextCamera->DestroyNow();
    LevelManager::DestroyCurrentLevel();
    m_currentLevel = nullptr;
    if (m_userChannel) m_userChannel->UnSubscribe();
    m_clanChat->Destroy();
    m_realtimeConnection->Destroy();
    UnitObjectPool::Shutdown();
    SlideDataManager::Shutdown();
    TouchAreaS::Enable();  // they are off just before a battle
}

/// All screens that run in the lobby share its data.
void LobbyBaseState::StateDataUpdated() {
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

void LobbyBaseState::SetPlayerData(Data::PlayerData* newPlayerData) {
    if (!newPlayerData->adSequence) newPlayerData->adSequence = m_playerData->adSequence;
    m_playerData = newPlayerData;
    StateDataUpdated();
}

void LobbyBaseState::PauseGame() {
    CallAction(Actions::ACTION_SETTINGS);
}

/// Achievements such as a visit to one of our pages have sent the game away just when the server was to be
/// told.
void LobbyBaseState::ResumeGame() {
    m_inventory->m_questManager->SendToServer();
    LookForGifts();
}

void LobbyBaseState::LookForGifts() {
    const Data::FragmentRequestDataObject* request = m_playerData->fragmentRequest;
    m_tellsOfGifts = request && request->HasUnseenDonors();
}

/// What the player does meanwhile is lost, so the button is the only way on.
void LobbyBaseState::TellNewSeason() {
    if (m_reloginUI) return;
    m_reloginUI = New<Corbeline::UIPopupInformativeFailure>(
        "SeasonChangePopupTitle", "SeasonChangePopupText", this,
        Delegate<void()>(this, [] { Main::m_currentGame->Login(true); }));
    m_reloginUI->HoldBack();
}

// --- Ways

void LobbyBaseState::GoTo(const LobbyPlace& place) {
    auto* battle = dynamic_cast<BattleState*>(m_subStateMachine->GetCurrentState());
    if (!battle) return Open(place);
    if (!battle->CanBeLeft()) return;
    m_placeAfterBattle = place;
    battle->LeaveBeforeFight();
}

void LobbyBaseState::GoToAndCall(const LobbyPlace& place, const char* action, const Any& data) {
    m_actionThere = action;
    m_actionsData = data;
    GoTo(place);
}

void LobbyBaseState::CallActionThere(State* screen) {
    constexpr double kUntilOpen = 0.3;
    if (const char* action = std::exchange(m_actionThere, nullptr))
        TimerS::CallLater(
            screen->m_stateEntity, "action there", kUntilOpen,
            {this, [this, action, data = std::exchange(m_actionsData, Any())] { CallAction(action, data); }});
}

UIComponent* LobbyBaseState::ArmyButton() const {
    return Find(LobbyControl::ArmyEdit);
}

bool LobbyBaseState::HasSideScreen(std::string_view action) const {
    return SideScreens::Find(action);
}

LobbyHomeState* LobbyBaseState::Home() const {
    return m_subStateMachine ? dynamic_cast<LobbyHomeState*>(m_subStateMachine->GetCurrentState()) : nullptr;
}

UIMenuComponents* LobbyBaseState::Components() const {
    const LobbyHomeState* home = Home();
    return home ? home->Components() : nullptr;
}

UIComponent* LobbyBaseState::Overlay() const {
    const LobbyHomeState* home = Home();
    return home ? home->View() : nullptr;
}

LobbyScreen* LobbyBaseState::MakeScreen(GameMode mode, UIComponent* container) {
    return MakeModeScreen(mode, this, container);
}

// --- The edges

UIComponent* LobbyBaseState::Find(LobbyControl control) const {
    return m_edgeButtons ? m_edgeButtons->Find(control) : nullptr;
}

void LobbyBaseState::SetupButtons(const Any& setup) {
    const auto* buttons = setup.As<ButtonSetup>();
    if (!buttons || m_isSetupLocked || !m_edgeButtons) return;
    const GameMode army = GetArmySlotsType();
    const std::string screen(army == GameMode::NONE                             ? "menu"
                             : army == GameMode::PVE                            ? "raid"
                             : GameManager::m_ftueManager->RunFtueBattleState() ? "ftue"
                                                                                : ModeRow::Of(army).event);
    m_edgeButtons->Show(*buttons, screen + "_screen");
}

// --- What the server tells

void LobbyBaseState::CreateRealtimeConnection() {
    constexpr int kRefreshThresholdSeconds = 3600;
    Ref<Data::RealtimeConfig> config = m_playerData->realtimeConfig;
    if (!config) config = New<Data::RealtimeConfig>();
    m_realtimeConnection = New<Centrifugo::CentrifugoWebsocketProtobuf>(
        config->messagingUrl, config->messagingToken,
        Delegate<void()>(this, &LobbyBaseState::RefreshRealtimeConnectionToken), kRefreshThresholdSeconds);
    if (!config->userChannel.empty())
        m_userChannel = New<UserRealtimeChannel>(
            *config, m_realtimeConnection.Get(),
            UserRealtimeChannel::Callback(this, &LobbyBaseState::UserRealtimeMessageReceived));
}

void LobbyBaseState::RefreshRealtimeConnectionToken() {
    if (m_tokenRequest) return;  // which may wait for the player, who has yet to press "Retry"
    m_tokenRequest = Data::MessagingToken::GetMessagingToken({this, [this](Data::MessagingToken* answer) {
                                                                  if (answer && m_realtimeConnection)
                                                                      m_realtimeConnection->RefreshToken(
                                                                          answer->messagingToken);
                                                              }});
}

void LobbyBaseState::UserRealtimeMessageReceived(Data::UserChannelMessage* message) {
    if (dynamic_cast<const Data::ClanNews*>(message)) return ClanState::LookForNews(this);
    const auto* progress = dynamic_cast<const Data::QuestRealTimeUpdatePackage*>(message);
    if (!progress) {
        if (ModeBattles::s_listensToServer) m_modeBattles->Invite(message);
        return;
    }
    QuestManager& quests = *m_inventory->m_questManager;
    if (progress->questType == "achievement")
        return quests.ProgressQuestsUsingRealtimeConnectionData(progress->quest, progress->currentAmount);
    const auto* quest = GameConfig::m_dailyAndWeeklyQuestsDictionary.Find(progress->quest);
    if (quest && m_playerData->UpdateDailyWeeklyQuestProgression(*progress, (*quest)->requiredAmount))
        m_questBanners->Tell(**quest);
}

/// The server's day. It begins a few seconds late, so that the server agrees.
static int64_t Today() {
    constexpr int64_t kDay = 86400, kAfterMidnight = 10;
    return (Corbeline::ServerTime::EpochSeconds() - kAfterMidnight) / kDay;
}

/// Battles give gold again, the day's ads and prices begin anew, and events may have changed. No timer counts
/// while the game is in the background.
void LobbyBaseState::CreateMidnightTimer() {
    const auto look = [this](TimerC* timer) {
        const int64_t today = Today();
        if (timer->customObject.Get<int64_t>() == today || !m_questRefresh->MayAsk()) return;
        timer->customObject = today;
        EventConfigDataLoader::GetNewData();
        FetchNewDay();
    };
    constexpr double kSecond = 1;
    TimerS::AddTickerComponent(m_stateEntity, "Midnight timer", kSecond, 0, false, {this, look})
        ->customObject = Today();
}

/// Also the news and the home screen's banners, which else come with the login. The server has counted what
/// the player has done since midnight.
void LobbyBaseState::FetchNewDay() {
    const auto take = [this](HttpC* c) {
        const auto* now = Corbeline::AnswerOf<Data::PlayerData>(c);
        if (!now || IsRetired()) return;
        m_playerData->uiLobbyItems = now->uiLobbyItems;
        m_playerData->news = now->news;
        m_playerData->goldPoolLeft = now->goldPoolLeft;
        m_playerData->playerWheelOfFortune = now->playerWheelOfFortune;
        m_playerData->playerEnergyModel = now->playerEnergyModel;
        UpdateSagaPrice();
        EventS::SendEvent(UIMessageCenterButton::EVENT_SOURCE, UIMessageCenterButton::EVENT_NEWS_SEEN);
    };
    Data::PlayerData::GetFromServer({.ok = {this, take}});
}

/// They come in by themselves, for what the player has unlocked.
void LobbyBaseState::UpdateRations() {
    const auto isOpen = [this](const auto& config) {
        return config && m_playerData->rank >= config->pveFeatureUnlockRank;
    };
    const auto update = [](Data::RationCounter* rations, ObservableValue& shown) {
        if (!rations || !rations->HasNewRations()) return false;
        shown.SetCurrentValue(rations->amount);
        shown.SetUIValue(rations->amount);
        return true;
    };
    const Data::PlayerResources& own = *m_playerData->resources;
    if (isOpen(GameConfig::m_raidConfig)) update(own.rations, *m_inventory->m_rations);
    if (m_playerData->rank > 1 && update(own.energyRations, *m_inventory->m_energyRations)) UpdateSagaPrice();
    if (isOpen(GameConfig::m_globalRaidConfig)) update(own.etherealRations, *m_inventory->m_etherealRations);
}

/// A battle of the saga may be waiting for its player.
void LobbyBaseState::UpdateSagaPrice() const {
    TellScreen(m_subStateMachine->GetCurrentState(), SagaBattleState::ACTION_UPDATE_SAGA_BUTTON_STATE);
}

// --- Battles

void LobbyBaseState::StartBattlesFrom(UIComponent* surface, MakeBattle make) {
    m_campSurface = surface;
    m_makeBattle = std::move(make);
    EnableCamp(m_isCampEnabled);  // screens bring their surface up to date below an open editor, too
}

UIComponent* LobbyBaseState::BattleSurface() const {
    return m_campSurface;
}

void LobbyBaseState::EnableCamp(bool enabled) {
    m_isCampEnabled = enabled;
    m_rightScroller->SetTouchArea(enabled && m_campSurface ? m_campSurface->m_TAC.Get() : nullptr);
}

bool LobbyBaseState::IsCampFree() const {
    if (!m_campSurface || m_leftScroller->IsMoving() || m_rightScroller->IsMoving()) return false;
    const Vector3 middle = m_campSurface->m_TC->transform->Position();
    return TouchAreaS::IsTouchable(m_campSurface->m_TAC,
                                   Vector2(m_campSurface->m_camera->WorldToScreen(middle)));
}

void LobbyBaseState::ChangeToBattleState(bool autoRolled) {
    constexpr double kInstructionTime = 2;
    TouchAreaS::CancelAllTouches();
    m_backgroundManager->SetBlurTexture(ResourceManager::GetTexture(BM_RESOURCE::scroll_1_Texture2D));
    const bool goesOn = !m_makeBattle && GameManager::GetAutoplayEnabled();
    SetupButtons(New<ButtonSetup>(LobbyButtons{.showAutospins = goesOn}));
    m_inventory->m_armySlots->SaveCurrentLevel(false);
    m_inventory->m_armySlots->SendDirtyLevelsToServer();
    Corbeline::AssetBundleManager::UnloadAllUnusedBundles();

    const bool isFull = m_currentLevel->armyPower >= GetArmySensitiveMaxPower()->GetCurrentValue();
    if (isFull || autoRolled || m_makeBattle || !GameManager::m_ftueManager->IsFirstFtueCompleted())
        return ProceedToBattle(autoRolled);
    TouchAreaS::Disable();
    ClearForBattle();
    TimerS::CallLater(m_stateEntity, "bounce_army_text", kInstructionTime,
                      {this, [this] { ProceedToBattle(false); }});
}

void LobbyBaseState::ProceedToBattle(bool autoRolled) {
    TouchAreaS::Enable();
    m_rankBeforeBattle = m_playerData->rank;
    TransformC* slide = m_backgroundManager->m_rightSlideTC;
    if (m_makeBattle) return m_subStateMachine->ChangeStateImmediately(m_makeBattle(slide));
    m_subStateMachine->ChangeStateImmediately(
        GameManager::m_ftueManager->RunFtueBattleState()
            ? New<FtueBattleState>(*this, this, slide)
            : static_cast<BattleState*>(New<BattleState>(*this, this, slide, autoRolled)));
}

void LobbyBaseState::ExitedBattleState() {
    const bool isChestFull = m_inventory->m_gachaSlots->HasAnyGachaProgressedToNextState();
    const bool hasRisen = m_playerData->rank > m_rankBeforeBattle;
    if (isChestFull || hasRisen || !TakeAutoRoll()) {
        if (GameManager::GetAutoplayEnabled())
            m_autoRollStop = {GameMode::PVP, isChestFull ? "autoroll_chest"
                                             : hasRisen  ? "autoroll_rank"
                                                         : "autoroll_other"};
        return GoHome();
    }
    LeaveBattle({this, [this] {
                     m_rightScroller->StartRolling({.isAutomatic = true});
                     ChangeToBattleState(true);
                 }});
}

void LobbyBaseState::GoHome(GameMode mode) {
    RenderTextureManager::SwitchRenderTextureToMainCamera();
    AllowEntryToClanAndSettingsState = true;
    GameManager::m_tweenInPlayerBanner = false;
    // Players can choose another language in a battle.
    if (m_edges->m_locale != I18n::GetLocale()) {
        m_edges->DestroyNow();
        m_edges = New<UILobbyEdges>(this, Edges());
    }
    ShowHome(mode);
}

FlyingResourcesManager* LobbyBaseState::Welcome(BmState* home, Delegate<void()> comeIn) {
    constexpr double kUntilLaidOut = 0.05;
    auto* flying = New<FlyingResourcesManager>(
        ResourceValues(m_inventory, &PlayerInventoryData::GetObservableValue), Components()->m_resourceBar);
    flying->SetTarget("autoRolls", Find(LobbyControl::Autoplay));
    for (const char* forSeason : {"bonusRP", "SeasonExp"})
        flying->SetTarget(forSeason, Find(LobbyControl::SeasonPath));
    const Delegate<void()> arrive = {
        home, [this, home, comeIn = std::move(comeIn)] {
            if (home->IsRetired()) return;
            comeIn();
            TimerS::CallLater(home->m_stateEntity, "resources", kUntilLaidOut,
                              {home, [home] {
                                   const auto* saga =
                                       Main::m_currentGame->GetActiveStateOfType<MenuSagaState>();
                                   if (saga && saga->HasOpenedMap()) return;  // they fly after it
                                   FlyingResourcesManager::SendGains(*home->m_inventory, home->m_stateEntity);
                               }});
            if (const auto place = std::exchange(m_placeAfterBattle, {})) return Open(*place);
            CallActionThere(home);
        }};
    m_inventory->m_questManager->SendToServer();  // what didn't get through after the battle
    LookForGifts();
    GameManager::m_unloader->Unload({home, [this, home, arrive] {
                                         if (home->IsRetired()) return;
                                         constexpr float kUsual = 0, kFirst = 4;
                                         const bool isFirst = GameManager::m_ftueManager->NextFtueStepIsThis(
                                             FtueSteps::giveName);
                                         SoundManager::PlayMusic(isFirst ? kFirst : kUsual);
                                         SoundManager::PlayAmbientNoise();
                                         WhatWaits::OpenFirst(*this, home, arrive);
                                     }});
    return flying;
}

void LobbyBaseState::GrowBattlefields(Delegate<void()> then) {
    RenderTextureManager::SwitchRenderTextureToMainCamera();
    ResizeBattlefields(ArmyRank(), std::move(then));
    SoundManager::PlaySingleShot("/LevelSizeIncrease", CameraS::m_mainCamera->Owner()->Position());
}

void LobbyBaseState::ResizeBattlefields(int rank, Delegate<void()> then) {
    constexpr float kDuration = 1;
    m_currentLevel->SetLevelSize(static_cast<float>(rank));
    m_backgroundManager->ChangeSize(rank);
    TweenCamera(BrindlemarkLevel::LayerWidthByRank(static_cast<float>(rank)), std::move(then),
                TweenStyle::CubicInOut, kDuration);
}

void LobbyBaseState::FitBattlefields() {
    const int rank = ArmyRank();
    SlideDataManager::PlayerRankedUp(m_playerData->rank);
    m_currentLevel->SetLevelSize(static_cast<float>(rank));
    if (m_backgroundManager->CurrentOrthoSize() == BackgroundManager::GetOrthoSizeForRank(rank)) return;
    SetupCamera(BrindlemarkLevel::LayerWidthByRank(static_cast<float>(rank)));
    m_backgroundManager->ChangeSize(rank);
}

bool LobbyBaseState::TakeAutoRoll() {
    if (!GameManager::GetAutoplayEnabled() || m_placeAfterBattle || m_startsAnew ||
        WhatWaits::EndsAutoplay(*this))
        return false;
    if (m_inventory->m_autoRolls->GetCurrentValue() < 1) {
        GameManager::DisableAutoplay();
        return false;
    }
    const int left = --m_playerData->resources->autoRolls;
    m_inventory->m_autoRolls->SetCurrentValue(left);
    m_inventory->m_autoRolls->SetUIValue(left);
    if (left == 0) EventS::SendEvent(GameManager::GAME_MANAGER_EVENT, GameManager::EVENT_AUTOPLAY_REACHED_0);
    return true;
}

bool LobbyBaseState::DoOthersFight() const {
    const auto* battle = dynamic_cast<const BattleState*>(m_subStateMachine->GetCurrentState());
    return battle && battle->IsBetweenOthers();
}

void LobbyBaseState::LeaveBattle(Delegate<void()> next) {
    RenderTextureManager::SwitchRenderTextureToMainCamera();
    m_subStateMachine->ClearState();
    ClearBattlefield();
    GameManager::m_unloader->Unload({this, [this, next = std::move(next)] {
                                         if (!IsRetired()) next();
                                     }});
}

void LobbyBaseState::ClearBattlefield() {
    // The very first battle was packed during the start.
    if (!ModeBattles::IsFirstBattleDue()) GameManager::m_packer->Reset();
    UnitDatabase::ClearSpawnerUnitGroups();
    UnitDatabase::ClearAnimationDatas(true);
    LevelManager::ResetCurrentLevel();
}

}  // namespace Brindlemark
