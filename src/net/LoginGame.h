#pragma once

#include "common/State.h"

class HttpC;

namespace Corbeline {

class ClientConfigData;
class StartUpState;

/// What covers the game while it starts. The UI derives what players see.
class LoadingScreen : public Object {
  public:
    TYPE_NAME(LoadingScreen)
    /// From 0 to 1; more counts as 1.
    virtual void SetLoadingBarProgression(float progress) {}
    /// What is being loaded; "" for nothing that takes long.
    virtual void SetPreloadText(const std::string& text) {}
    virtual void Destroy() { Retire(); }
};

/// What the login asks the game for; the game object implements it. The shares are those of the loading bar.
class LoginGame {
  public:
    virtual ~LoginGame() = default;
    /// The running game; throws when there is none that logs in.
    static LoginGame& Current();

    // --- How the game starts, and how it comes back after it was away.
    virtual StartUpState* GetStartupState(Delegate<void()> completeAction) = 0;
    virtual StartUpState* GetSyncState(Delegate<void()> completeAction) = 0;
    virtual LoadingScreen* CreateStartupLoadingScreen(StartUpState* state) = 0;
    virtual LoadingScreen* CreateSyncLoadingScreen(StartUpState* state) = 0;

    // --- The phases, in their order, and what the game does after each.
    virtual State* GetClientVersionState() = 0;
    virtual float GetClientVersionMaxProgress() { return 0.1f; }
    virtual void ClientVersionOK(StartUpState* state, const ClientConfigData* config) = 0;

    virtual State* GetPreloadState(const ClientConfigData* config) = 0;
    /// Whether the server has files that the device lacks and needs.
    virtual bool PreloadNeeded(const ClientConfigData* config) = 0;
    virtual float GetPreloadMaxProgress() { return 0.7f; }
    virtual void PreloadFinished(StartUpState* state) = 0;

    virtual State* GetAuthenticatePlayerState() = 0;
    virtual float GetAuthenticateMaxProgress() { return 0.1f; }
    /// Takes the server's answer to the login.
    virtual void ProcessAuthenticationResponse(HttpC* c) = 0;
    virtual void PlayerAuthenticated(StartUpState* state) {}

    virtual State* GetSyncMetagameState() = 0;
    virtual float GetMetagameMaxProgress() { return 0.1f; }
    virtual void MetagameSynced(StartUpState* state) {}
    /// Whether the game's configuration has changed on the server since it was fetched.
    virtual bool MetaSyncNeeded() { return false; }

    /// The game is back, but has to start anew. A screen that the player shouldn't be thrown out of may do
    /// that later by itself; then it answers true.
    virtual bool PutOffRestart() { return false; }
    /// What the screens need after a return may still be on its way.
    virtual bool IsUpToDate() { return true; }

    virtual void LoginFinished() = 0;
    virtual void ReLoginFinished() = 0;
};

}  // namespace Corbeline
