/*
 * Walks a login through its phases with a game that only logs, once as a first start and once as a
 * later check for news. The fixture owns the state machine and updates it as part of each step,
 * and tests push the login forward by calling actions on the state that Begin returns. The static
 * m_startUpSequenceCompleted chooses between the two kinds of login and m_clientConfig lets a
 * login skip asking for the version, so both must be set before Begin and cleaned up afterwards.
 */
#include "net/LoggingGame.h"
#include "support/Framework.h"

namespace Corbeline {
namespace {

class Logins : public FrameworkTest {
  protected:
    void SetUp() override {
        FrameworkTest::SetUp();
        Main::m_currentGame = m_game = New<LoggingGame>();
        LoginState::m_startUpSequenceCompleted = false;
    }
    void TearDown() override {
        // The machine goes first, while the game and the configuration that its states may use are
        // still there.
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
        // The inner state machine has its state only after a step, so this must come before the
        // next line.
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
    // The configuration had no files, yet a first login goes through the preload phase all the
    // same.
    EXPECT_EQ(m_game->m_log, "version preload login metagame finished ");
    m_machine->Destroy();
    EXPECT_TRUE(m_game->m_screen->IsRetired());
}

TEST_F(Logins, OnlyBringTheGameUpToDateAfterTheFirst) {
    const struct {
        bool isConfigurationOld, hasNewFile, wantsLogin, isInBattle;
        const char* log;
    } cases[] = {
        {false, false, false, true, "version metagame up to date "},
        {true, false, false, true, "version up to date "},
        {false, true, false, false, "version restart "},
        {true, false, false, false, "version restart "},
        {false, false, true, true, "version restart "},
    };
    for (const auto& expected : cases) {
        LoginState::m_startUpSequenceCompleted = true;
        // Without this the configuration of the case before would still be there and the version
        // phase would be left out.
        StartUpState::m_clientConfig = nullptr;
        m_game->m_log.clear();
        m_game->m_isConfigurationOld = expected.isConfigurationOld;
        m_game->m_isInBattle = expected.isInBattle;
        State* sync = Begin();
        auto* config = New<ClientConfigData>();
        config->relogin = expected.wantsLogin;
        if (expected.hasNewFile) config->files.push_back(New<FileMetaModel>());
        sync->CallAction(StartUpState::ACTION_CLIENT_VERSION_OK, config);
        Step();
        // Sent in each case, though only the first row has a metagame phase to finish.
        sync->CallAction(StartUpState::ACTION_METAGAME_OK);
        Step(2);
        EXPECT_EQ(m_game->m_log, expected.log);
    }

    // The configuration of the last case is left in place on purpose: a first login that finds one
    // starts with the preload.
    LoginState::m_startUpSequenceCompleted = false;
    m_game->m_log.clear();
    Begin();
    EXPECT_EQ(m_game->m_log, "preload ") << "the restart needn't ask for the configuration again";
}

}  // namespace
}  // namespace Corbeline
