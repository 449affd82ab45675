/*
 * Stands in for the game during login tests: what the login asks for is appended to one log, which
 * tests compare as a whole. The phases handed out are blank states, so a login moves on only when
 * the test calls the matching action on its start-up state. Two flags set by the test decide
 * whether the metagame is out of date and whether a restart must wait.
 */
#pragma once

#include "data/ClientConfig.h"
#include "net/LoginState.h"
#include "support/EmptyGame.h"

namespace Corbeline {

/// Writes down what the login asks of it. Its phases do nothing by themselves.
class LoggingGame final : public EmptyGame, public LoginGame {
  public:
    // Names end with a space so that a log reads as "version metagame ".
    void Login(bool restart) override { m_log += restart ? "restart " : "login "; }

    StartUpState* GetStartupState(Delegate<void()> done) override { return New<StartUpState>(done); }
    StartUpState* GetSyncState(Delegate<void()> done) override { return New<SyncState>(done); }
    // Both kinds of login keep their screen in the same field, so it shows the latest one.
    LoadingScreen* CreateStartupLoadingScreen(StartUpState*) override { return m_screen = New<Screen>(); }
    LoadingScreen* CreateSyncLoadingScreen(StartUpState*) override { return m_screen = New<Screen>(); }
    State* GetClientVersionState() override { return Phase("version "); }
    void ClientVersionOK(StartUpState*, const ClientConfigData*) override {}
    State* GetPreloadState(const ClientConfigData*) override { return Phase("preload "); }
    // One file in the configuration is enough to need a preload.
    bool PreloadNeeded(const ClientConfigData* config) override { return !config->files.empty(); }
    void PreloadFinished(StartUpState*) override {}
    State* GetAuthenticatePlayerState() override { return Phase("login "); }
    void ProcessAuthenticationResponse(HttpC*) override {}
    State* GetSyncMetagameState() override { return Phase("metagame "); }
    bool MetaSyncNeeded() override { return m_isConfigurationOld; }
    bool PutOffRestart() override { return m_isInBattle; }
    void LoginFinished() override { m_log += "finished "; }
    void ReLoginFinished() override { m_log += "up to date "; }

    struct Screen final : LoadingScreen {
        void SetLoadingBarProgression(float progress) override { m_progress = progress; }
        float m_progress = 0;
    };
    // The name is logged when the login asks for the phase, not when the state is entered.
    State* Phase(const char* name) {
        m_log += name;
        return New<State>();
    }

    std::string m_log;
    Ref<Screen> m_screen;
    bool m_isConfigurationOld = false;
    bool m_isInBattle = false;

  private:
    // Lets go of the screen so that the game doesn't keep it alive.
    void Unlink() override { m_screen = nullptr; }
};

}  // namespace Corbeline
