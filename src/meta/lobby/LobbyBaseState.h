#pragma once

#include "app/BmState.h"
#include "base/Maths.h"
#include "framework/TweenS.h"

namespace Brindlemark {

/// Claims of the camp's pools that the server hasn't answered yet.
struct LobbyFlags {
    bool m_goldClaimInProgress = false, m_bonusRpClaimInProgress = false, m_autorollClaimInProgress = false;
};

/// What all lobbies have: the view of the camp, which widens with the player's rank, and the pools that fill
/// while the player is away.
class LobbyBaseState : public BmState, public LobbyFlags {
  public:
    TYPE_NAME(LobbyBaseState)

    /// The player has logged in again, and this is their new record.
    virtual void SetPlayerData(Data::PlayerData* newPlayerData);
    /// The game went to the background in the middle of a battle.
    virtual void PauseGame() {}
    /// The game is back.
    virtual void ResumeGame() {}

    // --- The camera.
    /// At which a battlefield of that width fills the view. Screens wider than 16:9 see more beside it,
    /// taller ones more above and below.
    static float CalculateCamOrthoSize(float levelWidth);
    /// At once; a zoom that runs goes on.
    void SetupCamera(float levelWidth);
    /// Calls back when it is there, which is at once when nothing changes. Another zoom takes its place.
    /// Until somebody allows it again, settings can't be opened.
    void TweenCamera(float levelWidth, Delegate<void()> ready, TweenStyle style, float duration);
    /// From `min` for the smallest battlefield to `max` for the largest.
    float GetValueBetweenRelativeToCurrentZoom(float min, float max) const;

    // --- The camp's pools, as they are now.
    int GetCurrentGold() const;
    int GetCurrentBonusRP() const;
    int GetCurrentAutoRollPoolAmount() const;
    /// The player can't hold more than some.
    int GetCurrentAutoRollClaimableAmount() const;
    bool DailyLimitReached() const { return DailyGoldRemaining() < 1; }
    // What is claimed is gone at once; the server's answer then tells what is left.
    void ResetLastGoldClaimed();
    void ResetLastRPClaimed();
    /// Those that can't be claimed stay.
    void ResetLastAutoRollsClaimed();

    /// Settings may not be opened while the lobby turns into something else.
    static inline bool AllowEntryToClanAndSettingsState = false;

    Handle<TweenC> m_cameraZoomTwc;
    /// The strips of battlefields follow another army's size at once.
    bool m_isFastZoomChangeInProgress = false;

  protected:
    /// Has the camera follow a zoom. Once per tick.
    void UpdateCamera();

  private:
    void PlaceCamera(float orthoSize);
    Delegate<void()> m_zoomReady;
};

}  // namespace Brindlemark
