/*
 * Brings the game's services up and down and runs the login. Initialize starts the services and
 * ends in Login, which puts a LoginState on the main state machine, or on a second one when a
 * screen is already there, so that the screen stays during a relogin. A return from the background
 * can go through the same Login, and ReLoginFinished then resumes the game. Shutdown waits briefly
 * for requests under way before it clears both machines and the services.
 */
#include "main/FrameworkGame.h"

#include <algorithm>
#include <chrono>
#include <thread>

#include "base/Numbers.h"
#include "common/Settings.h"
#include "content/AssetBundleManager.h"
#include "content/Downloads.h"
#include "content/LanguageManager.h"
#include "data/ClientConfig.h"
#include "data/Config.h"
#include "data/FileVersions.h"
#include "editor/NetworkedUnits.h"
#include "editor/UndoManager.h"
#include "engine/WebRequest.h"
#include "framework/CameraS.h"
#include "framework/Debug.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/ExpiringCache.h"
#include "framework/FrameworkLoop.h"
#include "framework/HttpS.h"
#include "framework/ServerTime.h"
#include "framework/SoundS.h"
#include "level/LevelManager.h"
#include "net/AnalyticsS.h"
#include "net/FacebookManager.h"
#include "net/FailureManager.h"
#include "net/GooglePlayManager.h"
#include "net/IAPManager.h"
#include "net/LoginState.h"
#include "net/Metrics.h"
#include "net/PersistentData.h"
#include "net/PushNotificationManager.h"
#include "net/SupportManager.h"
#include "ui/core/UIManager.h"

namespace Corbeline {

Game::Game() {
    m_stateMachine = New<StateMachine>();
    m_reloginStateMachine = New<StateMachine>();
}

static void InitializeSounds() {
    // Muting only one of the two leaves the mixer on.
    const bool isSilent = Settings::muteSound && Settings::muteMusic;
    SoundS::Initialize();
    AudioMiddlewareManager::LoadBank("Game.bank");
    SoundS::m_canPlaySounds = !isSilent;
    SoundS::MuteMixer(isSilent);
}

// The order matters: InitializeSounds and SetPerfMode read Settings, SupportManager needs
// Config::m_config, and Login comes last, when the services are up.
void Game::Initialize(IScene*) {
    Debug::Initialize(false, true, false, false);
    Config::Initialize();
    Settings::Initialize();
    FileVersions::Initialize();
    DownloadHandler::RemoveDamaged();
    FacebookManager::Initialize();
    if (GooglePlayManager::IsSupported()) GooglePlayManager::Login();
    CacheManager::Initialize();
    AssetBundleManager::Initialize();
    EntityManager::Initialize();
    HttpS::Initialize();
    LanguageManager::Initialize(false);

    FrameworkLoop::StartComponents();
    CameraS::Initialize();
    InitializeSounds();
    UIManager::Initialize();
    UnitS::Initialize();

    GameLogicInitialize();
    InitPhysics();
    InitializeFailureManager();
    PersistentData::Init();
    InitializeUISpritesheet();
    Main::SetPerfMode(Settings::perfMode);
    SupportManager::Initialize(Config::m_config->SUPPORT_APP_ID, Config::m_config->SUPPORT_DOMAIN);
    Login(false);
}

/// What was sent in the last frame is to reach the server.
static void WaitForLastRequests() {
    constexpr int kLongestMs = 300;
    // Requests that haven't been fired don't hold up the end.
    const auto isUnderWay = [](const HttpC* c) { return c->fired && !c->request->IsDone(); };
    // This makes up to 300 sleeps of at least 1 ms each, so the wait can last somewhat longer than
    // 300 ms.
    for (int i = 0; i < kLongestMs && std::ranges::any_of(HttpS::LiveComponents(), isUnderWay); ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
}

void Game::Shutdown() {
    // Must come before HttpS::Shutdown, as it goes through the live requests.
    WaitForLastRequests();
    for (StateMachine* machine : {m_stateMachine.Get(), m_reloginStateMachine.Get()}) {
        machine->Destroy();
        machine->ForgetChanges();
    }
    // These are static and outlast this object, so without the reset a later start would find the
    // start-up marked as completed.
    LoginState::m_startUpSequenceCompleted = false;
    StartUpState::m_clientConfig = nullptr;

    UndoManager::Purge();
    LevelManager::DestroyCurrentLevel();

    IAPManager::Shutdown();
    FacebookManager::Shutdown();
    AnalyticsS::Shutdown();
    SupportManager::Shutdown();
    PersistentData::Shutdown();
    GooglePlayManager::Shutdown();
    FailureManager::Shutdown();
    UIManager::Shutdown();
    EntityManager::Shutdown();
    UnitS::Shutdown();
    FrameworkLoop::StopComponents();

    // The services that Initialize brought up early go last and in reverse order, from HttpS back
    // to Config.
    HttpS::Shutdown();
    AssetBundleManager::Shutdown();
    CacheManager::Shutdown();
    FileVersions::Shutdown();
    Settings::Shutdown();
    Config::Shutdown();
}

// --- Screens

State* Game::GetCurrentState() {
    // Follows the sub state machines down to the last one that has a state. The result is null
    // when the main machine has none.
    State* innermost = nullptr;
    for (const StateMachine* machine = m_stateMachine; machine && machine->GetCurrentState();
         machine = innermost->m_subStateMachine)
        innermost = machine->GetCurrentState();
    return innermost;
}

// Asks from the outermost state inwards, and the first match wins. The caller must turn the void
// pointer back into the same type that match made it from.
void* Game::FindActiveState(void* (*match)(State*)) {
    for (const StateMachine* machine = m_stateMachine; machine && machine->GetCurrentState();
         machine = machine->GetCurrentState()->m_subStateMachine) {
        if (void* found = match(machine->GetCurrentState())) return found;
    }
    return nullptr;
}

// --- Background

void Game::OnApplicationPause(bool pauseStatus) {
    const double now = Main::m_EPOCHSeconds;
    isApplicationPaused = true;
    pauseStatus ? UnitS::PauseUnitLogic() : UnitS::ContinueUnitLogic();
    if (pauseStatus) {
        PauseGame();
        m_lastOutOfFocusTime = now;
        return;
    }
    FacebookManager::ReturnedFromBackground();
    // Until the return this holds the moment of leaving, from here on the length of the absence:
    // away at 1000 and back at 1240 gives 240.
    m_lastOutOfFocusTime = now - m_lastOutOfFocusTime;
    // With a failure message, a purchase or an ad the game resumes without a new login. Otherwise
    // resuming is left to the end of the relogin.
    if (FailureManager::m_handler->m_message || IAPManager::m_inProgress || ReturningFromAds()) {
        ResumeGame();
    } else {
        Login(false);
    }
}

// --- Login

void Game::Login(bool restart) {
    State* screen = m_stateMachine->GetCurrentState();
    if (screen && !restart) {
        // A request that comes while a login is running is dropped, so two don't run side by side.
        const bool isLoggingIn =
            dynamic_cast<LoginState*>(screen) || m_reloginStateMachine->GetCurrentState();
        if (!isLoggingIn) StartLogin(true);
        return;
    }
    IAPManager::ResetState();
    // A full login replaces a relogin that may still be running.
    m_reloginStateMachine->Destroy();
    if (restart) LoginState::m_startUpSequenceCompleted = LoginState::m_loggingIn = false;
    StartLogin(false);
}

void Game::StartLogin(bool relogin) {
    (relogin ? m_reloginStateMachine : m_stateMachine)->ChangeState(New<LoginState>());
}

void Game::ClientVersionOK(StartUpState*, const ClientConfigData* config) {
    constexpr float kSecondsBetweenPings = 60;
    Settings::server = config->serverId;
    // The answer may have waited while the game was in the background, or for a new start.
    const double secondsSince = Main::m_EPOCHSeconds - config->receivedAt;
    // An answer received at second 100 and used at 102.5 is passed on as 2500 ms old.
    ServerTime::Sync(config->serverTime, TruncToInt64(secondsSince * 1000));
    IAPManager::Initialize(config->products);
    AnalyticsS::Initialize(config->analyticsProxyUrl, kSecondsBetweenPings);
}

void Game::PreloadFinished(StartUpState*) {
    AssetBundleManager::LoadAssetBundles();
}

void Game::LoginFinished() {
    SupportManager::SetUser(Settings::playerId, Settings::playerName);
    Metrics::SetUserId(Settings::playerId);
    Metrics::SetInstallIdAndInstallDate();
    RegisterPushNotifications();
    ContinuePopupFlow();
}

void Game::RegisterPushNotifications() {
    PushNotificationManager::Initialize();
    PushNotificationManager::ClearNotifications();
}

void Game::ReLoginFinished() {
    constexpr double kLongestBreakInSession = 180;
    ResumeGame();
    // Login drops requests while this machine has a state, so it has to be cleared for the next
    // relogin.
    m_reloginStateMachine->Destroy();
    EventS::SendEvent(GAME_EVENT_SOURCE, RELOGIN_FINISHED_EVENT);
    // An absence of exactly 180 seconds still belongs to the old session, while one of 240 gets a
    // new id.
    if (m_lastOutOfFocusTime > kLongestBreakInSession) Metrics::SetSessionID();
}

}  // namespace Corbeline
