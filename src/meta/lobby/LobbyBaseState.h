#pragma once

#include "app/BmState.h"
#include "base/Maths.h"
#include "data/Saga.h"
#include "framework/TweenS.h"

class TransformC;
class UIComponent;

namespace Centrifugo {
class CentrifugoWebsocketProtobuf;
}

namespace Corbeline {
class ChangeTabEventData;
class UINoticePopup;
}  // namespace Corbeline

namespace Brindlemark {

class BackgroundManager;
class BackgroundScrollerLeft;
class BackgroundScrollerRight;
class DailyQuestBackgroundLoadingSystem;
class EdgeButtons;
class ModeBattles;
class UIMenuComponents;
class UnitGroup;
enum class LobbyControl;

namespace Artifacts {
class ArtifactInventoryItem;
}
namespace Data {
class UserChannelMessage;
}

/// Claims of the camp's pools that the server hasn't answered yet.
struct LobbyFlags {
    bool m_goldClaimInProgress = false, m_bonusRpClaimInProgress = false, m_autorollClaimInProgress = false;
};

/// Asks the lobby to put an artifact into a slot of the army that it shows. None empties the slot.
class ArtifactChangedEvent final : public Object {
  public:
    TYPE_NAME(ArtifactChangedEvent)
    static constexpr const char *EVENT_SOURCE = "ArtifactInventoryStateEventSource",
                                *EVENT_CHANGED = "ArtifactInventoryStateChangedArtifactEvent";
    int slotIndex = 0;
    Ref<Artifacts::ArtifactInventoryItem> artifactItem;
};

/// What every lobby is: the player's armies on their fields, the camp beside them, and the road into battles
/// and out. A layout derives from it; it has the screen between battles, and knows where its controls stand.
class LobbyBaseState : public BmState, public LobbyFlags {
  public:
    TYPE_NAME(LobbyBaseState)
    static constexpr const char *EVENT_SOURCE = "BaseState",
                                *EVENT_LEVEL_PRESET_CHANGED = "EVENT_LEVEL_CHANGED",
                                *EVENT_PRESET_SCROLL_STARTED = "EVENT_PRESET_SCROLL_STARTED",
                                *EVENT_PRESET_SCROLL_ENDED = "EVENT_PRESET_SCROLL_ENDED";
    /// Sent with the army's record.
    static constexpr const char* EVENT_ARMY_ARTIFACTS_CHANGED = "CurrentArmyArtifactsChanged";
    using Armies = std::vector<Ref<Data::LevelData>>;
    /// How far the player was in the saga when it was shown last; none before that.
    std::optional<SagaPosition> m_seenInSaga;
    /// The player asked for the season pass in a battle.
    bool m_showSeasonPassShopAfterBattle = false;
    /// Opened when the menu is there again. None for that of the battle.
    Ref<Corbeline::ChangeTabEventData> m_tabAfterBattle;

    /// The player's ranked armies by slot, and those of all other modes.
    void Construct(Data::PlayerData* playerData, const Armies& levels, const Armies& eventLevels);
    void Enter() override;
    void Execute() override;
    void Exit() override;

    // --- What a layout adds.

    /// Shows the screen between battles: a LobbyHomeState, in the lobby's own machine. It opens where the
    /// mode's battles begin.
    virtual void ShowHome(GameMode mode = GameMode::PVP) = 0;
    /// None for what the layout doesn't have, or doesn't show now.
    virtual UIComponent* Find(LobbyControl control) const;
    /// The resource bar and all else that its screens share. None during battles.
    virtual UIMenuComponents* Components() const { return nullptr; }

    // --- Data.

    void StateDataUpdated() override;
    /// The player has logged in again, and this is their new record.
    virtual void SetPlayerData(Data::PlayerData* newPlayerData);
    /// The game went to the background in the middle of a battle.
    virtual void PauseGame();
    /// The game is back.
    virtual void ResumeGame() {}
    /// The player has to log in again, and is told so once.
    void TellNewSeason();

    // --- Battles.

    /// A flick on the surface begins one, as long as the screen runs.
    void StartBattlesFrom(const BmState& screen, UIComponent* surface);
    /// While something lies over that surface it doesn't move.
    void EnableCamp(bool enabled);
    /// The right strip has begun to roll. An army that isn't full is pointed out first.
    void ChangeToBattleState(bool autoRolled);
    /// Has the battlefields change to the size that the army's has now, and calls back.
    void GrowBattlefields(Delegate<void()> then);
    /// The same at once, and the camp as well, whatever has changed the player's record.
    void FitBattlefields();
    /// Home, or into the next battle while that goes on by itself.
    void ExitedBattleState();
    void GoHome(GameMode mode = GameMode::PVP);
    /// Pays for a battle that begins by itself. Answers whether the player wants that and can.
    bool TakeAutoRoll();
    /// For another one, which may begin when the field is clear.
    void LeaveBattle(Delegate<void()> next);
    /// Of what the last battle has left, before the army stands on it again.
    static void ClearBattlefield();

    // --- Armies. One is shown: that of the open screen's mode.

    void ChangeToDifferentArmyslots(GameMode type);
    /// After the player's artifacts have changed, of which the army may carry some.
    void ArtifactsChanged();
    /// To the ranked ones.
    void ChangeToPresetLevels() { ChangeToDifferentArmyslots(GameMode::PVP); }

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
    Ref<BackgroundManager> m_backgroundManager;
    Ref<BackgroundScrollerLeft> m_leftScroller;
    Ref<BackgroundScrollerRight> m_rightScroller;
    /// Those of the layout; none where it has none.
    Ref<EdgeButtons> m_edgeButtons;
    /// Through which the server tells what can't wait.
    Ref<Centrifugo::CentrifugoWebsocketProtobuf> m_realtimeConnection;
    Ref<DailyQuestBackgroundLoadingSystem> m_questRefresh;
    Ref<ModeBattles> m_modeBattles;

  protected:
    /// Has the camera follow a zoom. Once per tick.
    void UpdateCamera();
    /// A battle has to look at the army's size first.
    virtual void ClearForBattle() {}
    void Unlink() override;

  private:
    void RegisterActions();
    void SetupButtons(const Any& setup);
    void PlaceCamera(float orthoSize);

    // --- The army.
    void CreateArmy();
    void HoldBackSeasonRewards() const;
    void CreateBackground();
    void LoadLevel(Data::LevelData* levelData);
    void PutUpLevel();
    void UpdateArtifacts();
    void ArtifactSlotChangedOnArmy(const ArtifactChangedEvent& change);
    void ChangeLevel(int index);
    void ParentArmyToScroller();
    void SetArmyParent(TransformC* parent);
    void ChangeLeftSlide();
    void LeftSideScrollStarted();
    void LeftSideScrollEnded();
    int ArmyRank() const;
    void UpdateZoomLevelsOnArmyChange();

    // --- Battles.
    void ProceedToBattle(bool autoRolled);

    // --- The server.
    void CreateMidnightTimer();
    void CreateRealtimeConnection();
    void RefreshRealtimeConnectionToken();
    void UserRealtimeMessageReceived(Data::UserChannelMessage* message) const;
    void UpdateRations();

    Armies m_levels, m_eventLevels;
    Ref<Data::LevelData> m_heldLevelData;
    Handle<TransformC> m_presetScrollerTc;
    Handle<UIComponent> m_campSurface;
    Delegate<void()> m_zoomReady;
    Handle<Corbeline::UINoticePopup> m_reloginUI;
    bool m_isScrolling = false, m_isSetupLocked = false;
    int m_rankBeforeBattle = 0;
};

}  // namespace Brindlemark
