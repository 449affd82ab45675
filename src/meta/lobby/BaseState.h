#pragma once

#include "meta/lobby/LobbyBaseState.h"

class EventC;
class TimerC;

namespace Centrifugo {
class CentrifugoWebsocketProtobuf;
}

namespace Brindlemark {

class BackgroundManager;
class BackgroundScrollerLeft;
class BackgroundScrollerRight;
class MenuState;
class UIBaseState;
class UnitGroup;

namespace Artifacts {
class ArtifactInventoryItem;
}
namespace Data {
class UserChannelMessage;
}

/// Asks the lobby to put an artifact into a slot of the army that it shows. None empties the slot.
class ArtifactChangedEvent final : public Object {
  public:
    TYPE_NAME(ArtifactChangedEvent)
    static constexpr const char *EVENT_SOURCE = "ArtifactInventoryStateEventSource",
                                *EVENT_CHANGED = "ArtifactInventoryStateChangedArtifactEvent";
    int slotIndex = 0;
    Ref<Artifacts::ArtifactInventoryItem> artifactItem;
};

/// The lobby. In it run the menu, with the camp and the player's armies, or a battle.
class BaseState final : public LobbyBaseState {
  public:
    TYPE_NAME(BaseState)
    static constexpr const char *EVENT_SOURCE = "BaseState",
                                *EVENT_LEVEL_PRESET_CHANGED = "EVENT_LEVEL_CHANGED",
                                *EVENT_PRESET_SCROLL_STARTED = "EVENT_PRESET_SCROLL_STARTED",
                                *EVENT_PRESET_SCROLL_ENDED = "EVENT_PRESET_SCROLL_ENDED";
    /// Sent with the army's record.
    static constexpr const char* EVENT_ARMY_ARTIFACTS_CHANGED = "CurrentArmyArtifactsChanged";
    using Armies = std::vector<Ref<Data::LevelData>>;

    /// The player's ranked armies by slot, and those of all other modes.
    void Construct(Data::PlayerData* playerData, const Armies& levels, const Armies& eventLevels);
    void Enter() override;
    void Execute() override;
    void Exit() override;

    void StateDataUpdated() override;
    void PauseGame() override { SwitchToSettingsState(); }

    // --- Battles.
    /// The right strip has begun to roll. An army that isn't full is pointed out first.
    void ChangeToBattleState(bool autoRolled);
    /// Has the battlefields change their size with the player's rank, then goes back to the menu.
    void ExitedBattleAfterRankup();
    void ExitedBattleState();

    // --- Armies. One is shown: that of the menu's tab.
    void ChangeToDifferentArmyslots(GameMode type);
    /// To the ranked ones.
    void ChangeToPresetLevels() { ChangeToDifferentArmyslots(GameMode::PVP); }

    void SwitchToSettingsState();

    Ref<UIBaseState> m_menu;
    Ref<MenuState> m_childMenuState;  ///< none during battles
    Ref<BackgroundManager> m_backgroundManager;
    Ref<BackgroundScrollerLeft> m_leftScroller;
    Ref<BackgroundScrollerRight> m_rightScroller;
    bool m_isArmyEdittingOpen = false;
    /// Through which the server tells what can't wait.
    Ref<Centrifugo::CentrifugoWebsocketProtobuf> m_realtimeConnection;

  private:
    void RegisterActions();
    void CreateArmy();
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
    void ProceedToBattle();
    void QueueMenu();
    void SetupMenuButtons(const Any& setup);
    void CreateMidnightTimer();
    void CreateRealtimeConnection();
    void RefreshRealtimeConnectionToken();
    void UserRealtimeMessageReceived(Data::UserChannelMessage* message) const;
    void UpdateRations();
    void Unlink() override;

    Armies m_levels, m_eventLevels;
    Ref<Data::LevelData> m_heldLevelData;
    Handle<TransformC> m_presetScrollerTc;
    bool m_isScrolling = false, m_isSetupLocked = false;
};

}  // namespace Brindlemark
