#include "net/LoginState.h"

#include "common/Actions.h"
#include "data/ClientConfig.h"
#include "framework/EventS.h"
#include "framework/Main.h"
#include "net/Metrics.h"

namespace Corbeline {

LoginGame& LoginGame::Current() {
    LoginGame* game = dynamic_cast<LoginGame*>(Main::m_currentGame.Get());
    if (!game) ThrowNone("game that logs in");
    return *game;
}

// --- The login

void LoginState::Enter() {
    State::Enter();
    if (m_loggingIn) return;
    m_loggingIn = true;
    if (m_startUpSequenceCompleted) {
        m_subStateMachine->ChangeState(LoginGame::Current().GetSyncState({this, &LoginState::SyncCompleted}));
        EventS::SendEventImmidiately(EVENT_SOURCE, EVENT_START_RELOGIN);
    } else {
        m_subStateMachine->ChangeState(
            LoginGame::Current().GetStartupState({this, &LoginState::StartUpCompleted}));
    }
}

void LoginState::Exit() {
    State::Exit();
    m_loggingIn = false;
}

void LoginState::StartUpCompleted() {
    m_startUpSequenceCompleted = true;
    LoginGame::Current().LoginFinished();
}

void LoginState::SyncCompleted() {
    m_startUpSequenceCompleted = true;
    LoginGame::Current().ReLoginFinished();
    EventS::SendEventImmidiately(EVENT_SOURCE, EVENT_RELOGIN_FINISHED);
}

// --- The start

void StartUpState::Construct(Delegate<void()> startUpCompleted) {
    State::Construct();
    d_startUpCompletedDelegate = std::move(startUpCompleted);
    m_preloadStateMachine = New<StateMachine>(this);
    m_metagameStateMachine = New<StateMachine>(this);
    for (const char* progress :
         {CLIENT_VERSION_PROGRESS, PRELOAD_PROGRESS, AUTHENTICATION_PROGRESS, METAGAME_PROGRESS})
        SetAction(progress, {this, &StartUpState::UpdateProgressUI});
    SetAction(PRELOAD_TEXT, {this, &StartUpState::UpdateInfoText});
    SetAction(ACTION_CLIENT_VERSION_OK, {this, &StartUpState::ClientVersionOK});
    SetAction(ACTION_PRELOAD_OK, {this, &StartUpState::PreloadOK});
    SetAction(ACTION_AUTHENTICATION_OK, {this, &StartUpState::PlayerAuthenticated});
    SetAction(ACTION_METAGAME_OK, {this, &StartUpState::MetagameSynced});
}

LoadingScreen* StartUpState::CreateLoadingScreen() {
    return LoginGame::Current().CreateStartupLoadingScreen(this);
}

void StartUpState::SendFunnelEvent(const char* step) const {
    if (m_getMetrics) Metrics::SendLaunchEvent(step);
}

void StartUpState::Enter() {
    State::Enter();
    SendFunnelEvent("client_version_check");
    m_loadingScreen = CreateLoadingScreen();
    if (m_clientConfig) {
        UpdateProgressUI(CLIENT_VERSION_PROGRESS, LoginGame::Current().GetClientVersionMaxProgress());
        ClientVersionOK(ACTION_CLIENT_VERSION_OK, m_clientConfig);
    } else {
        m_subStateMachine->ChangeState(LoginGame::Current().GetClientVersionState());
    }
}

void StartUpState::Execute() {
    State::Execute();
    if (!IsRetired()) m_preloadStateMachine->Update();
    if (!IsRetired()) m_metagameStateMachine->Update();
    if (!IsRetired() && d_startUpCompletedDelegate && IsFinished()) FinishStartup();
}

void StartUpState::Exit() {
    for (StateMachine* machine : {m_preloadStateMachine.Get(), m_metagameStateMachine.Get()}) {
        machine->Destroy();
        machine->ForgetChanges();
    }
    if (m_loadingScreen) m_loadingScreen->Destroy();
    m_loadingScreen = nullptr;
    Metrics::SendLaunchEvent("loadscreen_end");
    State::Exit();
}

static ClientConfigData* ConfigOf(const Any& action) {
    ClientConfigData* config = action.As<ClientConfigData>();
    if (!config) ThrowNone("client configuration");
    return config;
}

void StartUpState::ClientVersionOK(const std::string&, const Any& config) {
    LoginGame& game = LoginGame::Current();
    const ClientConfigData* data = ConfigOf(config);
    SendFunnelEvent("preload_start");
    game.ClientVersionOK(this, data);
    m_preloadStateMachine->ChangeState(game.GetPreloadState(data));
}

void StartUpState::PreloadOK(const std::string&) {
    ++m_finishedCount;
    m_preloadStateMachine->Destroy();
    SendFunnelEvent("authenticate_player_start");
    LoginGame::Current().PreloadFinished(this);
    m_subStateMachine->ChangeState(LoginGame::Current().GetAuthenticatePlayerState());
}

void StartUpState::PlayerAuthenticated(const std::string&) {
    ++m_finishedCount;
    m_subStateMachine->Destroy();
    SendFunnelEvent("metagame_synch_start");
    LoginGame::Current().PlayerAuthenticated(this);
    m_metagameStateMachine->ChangeState(LoginGame::Current().GetSyncMetagameState());
}

void StartUpState::MetagameSynced(const std::string&) {
    ++m_finishedCount;
    m_metagameStateMachine->Destroy();
    LoginGame::Current().MetagameSynced(this);
    for (StateMachine* machine : {m_subStateMachine.Get(), m_preloadStateMachine.Get()}) {
        TellScreen(machine->GetCurrentState(), ACTION_METAGAME_OK);
    }
}

void StartUpState::UpdateProgressUI(const std::string& action, const Any& progress) {
    float& phase = m_progress[action];
    phase = std::max(phase, progress.Get<float>());
    float total = 0;
    for (const auto& [name, share] : m_progress)
        total += share;
    if (m_loadingScreen) m_loadingScreen->SetLoadingBarProgression(total);
}

void StartUpState::UpdateInfoText(const std::string&, const Any& text) {
    if (m_loadingScreen) m_loadingScreen->SetPreloadText(text.Get<std::string>());
}

void StartUpState::FinishStartup() {
    SendFunnelEvent("metagame_synch_end");
    EventS::SendEvent(EVENT_SOURCE_START_UP_STATE, EVENT_START_UP_FINISHED);
    Complete();
}

void StartUpState::Complete() {
    m_clientConfig = nullptr;
    if (const auto completed = std::exchange(d_startUpCompletedDelegate, nullptr)) completed();
}

// --- The return

void SyncState::Construct(Delegate<void()> startUpCompleted) {
    StartUpState::Construct(std::move(startUpCompleted));
    m_getMetrics = false;
}

bool SyncState::IsFinished() const {
    return StartUpState::IsFinished() && LoginGame::Current().IsUpToDate();
}

void SyncState::FinishStartup() {
    Complete();
}

LoadingScreen* SyncState::CreateLoadingScreen() {
    return LoginGame::Current().CreateSyncLoadingScreen(this);
}

void SyncState::ClientVersionOK(const std::string&, const Any& config) {
    LoginGame& game = LoginGame::Current();
    ClientConfigData* data = ConfigOf(config);
    game.ClientVersionOK(this, data);
    if (data->relogin || game.PreloadNeeded(data) || game.MetaSyncNeeded()) {
        if (!data->relogin && game.PutOffRestart()) return Complete();
        m_clientConfig = data;
        return Main::m_currentGame->Login(true);
    }
    UpdateProgressUI(PRELOAD_PROGRESS, game.GetPreloadMaxProgress());
    UpdateProgressUI(AUTHENTICATION_PROGRESS, game.GetAuthenticateMaxProgress());
    m_finishedCount += 2;
    m_subStateMachine->Destroy();
    m_metagameStateMachine->ChangeState(game.GetSyncMetagameState());
}

}  // namespace Corbeline
