#pragma once

#include "net/LoginGame.h"

namespace Corbeline {

/// Takes the game from its start to a player who is logged in, and brings it up to date when it comes back
/// from the background.
class LoginState : public State {
  public:
    TYPE_NAME(LoginState)
    static constexpr const char* EVENT_SOURCE = "LoginState";
    /// Both are sent at once.
    static constexpr const char* EVENT_START_RELOGIN = "EVENT_START_RELOGIN";
    static constexpr const char* EVENT_RELOGIN_FINISHED = "EVENT_RELOGIN_FINISHED";

    /// Does nothing when another one is logging in.
    void Enter() override;
    void Exit() override;

    /// From then on, logins only bring the game up to date.
    static inline bool m_startUpSequenceCompleted = false;
    static inline bool m_loggingIn = false;

  private:
    void StartUpCompleted();
    void SyncCompleted();
};

/// Runs the phases of a start one after another behind a loading screen. The phases are states that tell it
/// by these actions how far they are.
class StartUpState : public State {
  public:
    TYPE_NAME(StartUpState)
    static constexpr const char* CLIENT_VERSION_PROGRESS = "CLIENT_VERSION_PROGRESS";
    static constexpr const char* PRELOAD_PROGRESS = "PRELOAD_PROGRESS";
    static constexpr const char* PRELOAD_TEXT = "PRELOAD_TEXT";
    static constexpr const char* AUTHENTICATION_PROGRESS = "AUTHENTICATION_PROGRESS";
    static constexpr const char* METAGAME_PROGRESS = "METAGAME_PROGRESS";
    /// With the server's configuration.
    static constexpr const char* ACTION_CLIENT_VERSION_OK = "ACTION_CLIENT_VERSION_OK";
    static constexpr const char* ACTION_PRELOAD_OK = "ACTION_PRELOAD_OK";
    static constexpr const char* ACTION_AUTHENTICATION_OK = "ACTION_AUTHENTICATION_OK";
    static constexpr const char* ACTION_METAGAME_OK = "ACTION_METAGAME_OK";

    static constexpr const char* EVENT_SOURCE_START_UP_STATE = "EVENT_SOURCE_START_UP_STATE";
    static constexpr const char* EVENT_START_UP_FINISHED = "EVENT_START_UP_FINISHED";

    void Construct(Delegate<void()> startUpCompleted);

    void Enter() override;
    void Execute() override;
    void Exit() override;

    /// Left for the next start, which then needn't ask for it.
    static inline Ref<ClientConfigData> m_clientConfig;

  protected:
    virtual LoadingScreen* CreateLoadingScreen();
    virtual void ClientVersionOK(const std::string& action, const Any& config);
    virtual void PreloadOK(const std::string& action);
    virtual void PlayerAuthenticated(const std::string& action);
    virtual void MetagameSynced(const std::string& action);

    virtual bool IsFinished() const { return m_finishedCount >= kPhasesThatFinish; }
    virtual void FinishStartup();

    /// The share of the bar that a phase has filled; it never gets smaller.
    void UpdateProgressUI(const std::string& action, const Any& progress);
    /// Has the game go on, once.
    void Complete();

    Link<StateMachine> m_preloadStateMachine{Self()}, m_metagameStateMachine{Self()};
    /// Without the version check, which goes on until the preload has finished.
    static constexpr int kPhasesThatFinish = 3;
    int m_finishedCount = 0;
    /// Analytics hear how far players get.
    bool m_getMetrics = true;

  private:
    void UpdateInfoText(const std::string& action, const Any& text);
    void SendFunnelEvent(const char* step) const;

    Dropped<Delegate<void()>> d_startUpCompletedDelegate{Self()};
    Ref<LoadingScreen> m_loadingScreen;
    std::map<std::string, float> m_progress;
};

/// The short form for a game that was away: without logging in and loading anew, unless the server wants it.
class SyncState : public StartUpState {
  public:
    TYPE_NAME(SyncState)
    void Construct(Delegate<void()> startUpCompleted);

  protected:
    LoadingScreen* CreateLoadingScreen() override;
    void ClientVersionOK(const std::string& action, const Any& config) override;
    bool IsFinished() const override;
    void FinishStartup() override;
};

}  // namespace Corbeline
