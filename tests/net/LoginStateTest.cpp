#include "net/LoginState.h"

#include "data/ClientConfig.h"
#include "support/Framework.h"

namespace Corbeline {
namespace {

/// Writes down what the login asks of it. Its phases do nothing by themselves.
class LoggingGame final : public IGame, public LoginGame {
  public:
    void Initialize(IScene*) override {}
    void Update() override {}
    void LateUpdate() override {}
    void OnApplicationPause(bool) override {}
    void OnApplicationFocus(bool) override {}
    void PauseAll() override {}
    void ResumeAll() override {}
    void RemoveComponent(BasicComponent*) override {}
    void CreateConfig() override {}
    void Login(bool restart) override { m_log += restart ? "restart " : "login "; }

    StartUpState* GetStartupState(Delegate<void()> done) override { return New<StartUpState>(done); }
    StartUpState* GetSyncState(Delegate<void()> done) override { return New<SyncState>(done); }
    LoadingScreen* CreateStartupLoadingScreen(StartUpState*) override { return m_screen = New<Screen>(); }
    LoadingScreen* CreateSyncLoadingScreen(StartUpState*) override { return m_screen = New<Screen>(); }
    State* GetClientVersionState() override { return Phase("version "); }
    void ClientVersionOK(StartUpState*, const ClientConfigData*) override {}
    State* GetPreloadState(const ClientConfigData*) override { return Phase("preload "); }
    void PreloadFinished(StartUpState*) override {}
    State* GetAuthenticatePlayerState() override { return Phase("login "); }
    void ProcessAuthenticationResponse(HttpC*) override {}
    State* GetSyncMetagameState() override { return Phase("metagame "); }
    bool MetaSyncNeeded() override { return m_isConfigurationOld; }
    void LoginFinished() override { m_log += "finished "; }
    void ReLoginFinished() override { m_log += "up to date "; }

    struct Screen final : LoadingScreen {
        void SetLoadingBarProgression(float progress) override { m_progress = progress; }
        float m_progress = 0;
    };
    State* Phase(const char* name) {
        m_log += name;
        return New<State>();
    }

    std::string m_log;
    Ref<Screen> m_screen;
    bool m_isConfigurationOld = false;

  private:
    void* FindActiveState(void* (*)(State*)) override { return nullptr; }
    void Unlink() override { m_screen = nullptr; }
};

class Logins : public FrameworkTest {
  protected:
    void SetUp() override {
        FrameworkTest::SetUp();
        Main::m_currentGame = m_game = New<LoggingGame>();
        LoginState::m_startUpSequenceCompleted = false;
    }
    void TearDown() override {
        m_machine->Destroy();
        m_machine = nullptr;
        StartUpState::m_clientConfig = nullptr;
        LoginState::m_startUpSequenceCompleted = false;
        Main::m_currentGame = nullptr;
        m_game = nullptr;
        FrameworkTest::TearDown();
    }
    void DuringStates() override { m_machine->Update(); }

    /// Begins a login and answers its start-up state.
    State* Begin() {
        m_machine->ChangeState(New<LoginState>());
        Step();
        return m_machine->GetCurrentState()->m_subStateMachine->GetCurrentState();
    }

    Ref<LoggingGame> m_game;
    Ref<StateMachine> m_machine = New<StateMachine>();
};

TEST_F(Logins, GoThroughTheirPhases) {
    State* start = Begin();
    const struct {
        const char* action;
        Any argument;
        float progress;
    } steps[] = {
        {StartUpState::CLIENT_VERSION_PROGRESS, 0.1f, 0.1f},
        {StartUpState::CLIENT_VERSION_PROGRESS, 0.05f, 0.1f},
        {StartUpState::ACTION_CLIENT_VERSION_OK, New<ClientConfigData>(), 0.1f},
        {StartUpState::PRELOAD_PROGRESS, 0.7f, 0.8f},
        {StartUpState::ACTION_PRELOAD_OK, {}, 0.8f},
        {StartUpState::ACTION_AUTHENTICATION_OK, {}, 0.8f},
        {StartUpState::METAGAME_PROGRESS, 0.25f, 1.05f},
        {StartUpState::ACTION_METAGAME_OK, {}, 1.05f},
    };
    for (const auto& step : steps) {
        start->CallAction(step.action, step.argument);
        Step();
        EXPECT_FLOAT_EQ(m_game->m_screen->m_progress, step.progress) << step.action;
    }
    Step(3);
    EXPECT_EQ(m_game->m_log, "version preload login metagame finished ");
    m_machine->Destroy();
    EXPECT_TRUE(m_game->m_screen->IsRetired());
}

TEST_F(Logins, OnlyBringTheGameUpToDateAfterTheFirst) {
    const struct {
        bool isConfigurationOld, wantsLogin;
        const char* log;
    } cases[] = {
        {false, false, "version metagame up to date "},
        {true, false, "version restart "},
        {false, true, "version restart "},
    };
    for (const auto& expected : cases) {
        LoginState::m_startUpSequenceCompleted = true;
        StartUpState::m_clientConfig = nullptr;
        m_game->m_log.clear();
        m_game->m_isConfigurationOld = expected.isConfigurationOld;
        State* sync = Begin();
        auto* config = New<ClientConfigData>();
        config->relogin = expected.wantsLogin;
        sync->CallAction(StartUpState::ACTION_CLIENT_VERSION_OK, config);
        Step();
        sync->CallAction(StartUpState::ACTION_METAGAME_OK);
        Step(2);
        EXPECT_EQ(m_game->m_log, expected.log);
    }

    LoginState::m_startUpSequenceCompleted = false;
    m_game->m_log.clear();
    Begin();
    EXPECT_EQ(m_game->m_log, "preload ") << "the restart needn't ask for the configuration again";
}

}  // namespace
}  // namespace Corbeline
