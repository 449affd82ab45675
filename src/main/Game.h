#pragma once

#include <memory>
#include <optional>

#include "backend/server/LocalServer.h"
#include "main/FrameworkGame.h"
#include "net/services/DesktopServices.h"

class TimerC;

namespace Corbeline {
class UIRootContainer;
}

namespace Brindlemark {

class LessonPlayer;

namespace Data {
class LevelData;
class PlayerData;
}  // namespace Data

/// The game: what it starts beside the framework, the order of each frame, and the way from the login to the
/// lobby.
class Game final : public Corbeline::Game {
  public:
    TYPE_NAME(Game)
    Game();

    void Initialize(IScene* scene) override;
    void Shutdown() override;
    /// One frame, which is one tick.
    void Update() override;
    /// While nobody sees the game, only its services go on.
    void UpdateHidden();
    void OnApplicationFocus(bool focusStatus) override;
    void OnApplicationPause(bool pauseStatus) override;

    void PauseAll() override { paused = true; }
    void ResumeAll() override { paused = false; }
    void InitPhysics() override;
    void RemoveComponent(BasicComponent* component) override;
    void CreateConfig() override;
    void Login(bool restart) override;

    Corbeline::StartUpState* GetStartupState(Delegate<void()> completeAction) override;
    Corbeline::StartUpState* GetSyncState(Delegate<void()> completeAction) override;
    Corbeline::LoadingScreen* CreateStartupLoadingScreen(Corbeline::StartUpState* state) override;
    Corbeline::LoadingScreen* CreateSyncLoadingScreen(Corbeline::StartUpState* state) override;
    State* GetClientVersionState() override;
    State* GetPreloadState(const Corbeline::ClientConfigData* config) override;
    bool PreloadNeeded(const Corbeline::ClientConfigData* config) override;
    State* GetAuthenticatePlayerState() override;
    void ProcessAuthenticationResponse(HttpC* c) override;
    State* GetSyncMetagameState() override;
    bool MetaSyncNeeded() override;
    bool PutOffRestart() override;
    bool IsUpToDate() override;
    void LoginFinished() override;

    /// Takes over what the server tells of the player.
    void SetPlayerData(Data::PlayerData* playerData);

    /// From the last login; empty before it.
    Link<Data::PlayerData> m_playerData{Self()};
    /// The player's ranked armies by slot; slots without one hold none.
    Dropped<std::vector<Ref<Data::LevelData>>> m_playerLevels{Self()};
    /// The armies of all other modes, which their versions name.
    Dropped<std::vector<Ref<Data::LevelData>>> m_eventLevels{Self()};
    /// Neither game logic nor physics go on.
    bool paused = false;
    /// What new players are told and shown.
    Link<LessonPlayer> m_lessons{Self()};
    /// What the player is asked or told between login and lobby.
    Link<Corbeline::UIRootContainer> m_popup{Self()};

    /// Hears of each pass of a frame when it is over, to measure them.
    static inline void (*s_passEnded)(const char* pass) = nullptr;

  protected:
    void GameLogicInitialize() override;
    void InitializeFailureManager() override;
    void InitializeUISpritesheet() override;
    void PauseGame() override;
    void ResumeGame() override;
    bool ReturningFromAds() override;
    void StartLogin(bool relogin) override;
    void ContinuePopupFlow() override;

  private:
    void StartServer();
    void KeepServerRunning();
    void GameLogicUpdate();
    void PhysicsUpdate(float deltaTime);

    void ClosePopup();
    void AfterPlayerConsentChecked();
    void AfterPlayerCMPConsentChecked();
    void EnterLobby();

    /// While the game runs.
    std::optional<Corbeline::DesktopServices> m_services;
    /// Only without another one in the settings.
    std::unique_ptr<Backend::LocalServer> m_server;
};

}  // namespace Brindlemark
