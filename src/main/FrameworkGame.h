#pragma once

#include "common/Actions.h"
#include "framework/Main.h"
#include "net/LoginGame.h"

namespace Corbeline {

/// What every game on this framework does: starts all systems, logs the player in, and decides what happens
/// when it comes back from the background.
class Game : public IGame, public LoginGame {
  public:
    TYPE_NAME(Game)
    static constexpr const char* ACTION_BACK_BUTTON_PRESSED = Actions::BACK;
    static constexpr const char* GAME_EVENT_SOURCE = "GAME_EVENT_SOURCE";
    static constexpr const char* RELOGIN_FINISHED_EVENT = "RELOGIN_FINISHED_EVENT";

    Game();

    void Initialize(IScene* scene) override;
    /// Gives everything back; the program ends with it.
    virtual void Shutdown();
    void LateUpdate() override {}

    void OnApplicationPause(bool pauseStatus) override;
    void OnApplicationFocus(bool focusStatus) override {}

    State* GetCurrentState() override;
    /// Brings the game up to date beside the present screen. When there is none yet, or with `restart`, all
    /// of the start runs instead.
    void Login(bool restart) override;

    void ClientVersionOK(StartUpState* state, const ClientConfigData* config) override;
    void PreloadFinished(StartUpState* state) override;
    void LoginFinished() override;
    void ReLoginFinished() override;

    /// Holds a login state only while the game comes up to date. The screens are in m_stateMachine.
    Link<StateMachine> m_reloginStateMachine{Self()};
    /// Seconds: when the game went to the background, and after its return, how long it was there.
    double m_lastOutOfFocusTime = 0;

  protected:
    // --- What a game settles for itself.
    virtual void GameLogicInitialize() {}
    virtual void InitializeFailureManager() = 0;
    virtual void InitializeUISpritesheet() = 0;
    virtual void PauseGame() {}
    virtual void ResumeGame() {}
    /// An advertisement covered the game, which looks like leaving it.
    virtual bool ReturningFromAds() { return false; }
    virtual void StartLogin(bool relogin);
    /// What is left between the login and the first screen.
    virtual void ContinuePopupFlow() {}
    virtual void RegisterPushNotifications();

  private:
    void* FindActiveState(void* (*match)(State*)) override;
};

}  // namespace Corbeline
