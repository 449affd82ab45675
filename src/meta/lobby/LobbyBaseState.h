#pragma once

#include <span>

#include "meta/field/Lobby.h"
#include "meta/player/PlayerInventoryData.h"

class TransformC;

namespace Centrifugo {
class CentrifugoWebsocketProtobuf;
}

namespace Corbeline {
class UINoticePopup;
}

namespace Brindlemark {

class EdgeButtons;
class FlyingResourcesManager;
class LobbyHomeState;
class QuestBanners;
class UILobbyEdges;
class UnitGroup;
class UserRealtimeChannel;
enum class LobbyControl;
struct EdgeButton;

namespace Data {
class UserChannelMessage;
}

/// What every lobby is: the player's armies on their fields, the camp beside them, and the road into battles
/// and out. A layout derives from it; it has the screen between battles, and knows where its controls stand.
class LobbyBaseState : public Lobby, public SharesPlayerData {
  public:
    TYPE_NAME(LobbyBaseState)
    using Armies = std::vector<Ref<Data::LevelData>>;

    /// The player's ranked armies by slot, and those of all other modes.
    void Construct(Data::PlayerData* playerData, const Armies& levels, const Armies& eventLevels);
    void Enter() override;
    void Execute() override;
    void Exit() override;

    // --- What a layout adds.

    /// Shows the screen between battles, in the lobby's own machine. It opens where the mode's battles begin;
    /// with NONE, where players begin who have just come.
    virtual void ShowHome(GameMode mode = GameMode::PVP) = 0;
    /// Leads to a place between battles.
    virtual void Open(const LobbyPlace& place) { ShowHome(place.mode); }
    /// None for what the layout doesn't have, or doesn't show now.
    virtual UIComponent* Find(LobbyControl control) const;
    /// Those of the home screen.
    UIMenuComponents* Components() const override;
    UIComponent* Overlay() const override;
    LobbyScreen* MakeScreen(GameMode mode, UIComponent* container) override;

    void GoTo(const LobbyPlace& place) final;
    /// Calls the action once the player has come there.
    void GoToAndCall(const LobbyPlace& place, const char* action, const Any& data = {});
    bool HasSideScreen(std::string_view action) const override;
    bool IsPlayerBusy() const override;
    UIComponent* ArmyButton() const final;

    // --- Data.

    void StateDataUpdated() override;
    /// The player has logged in again, and this is their new record.
    void SetPlayerData(Data::PlayerData* newPlayerData) override;
    /// The game went to the background in the middle of a battle.
    virtual void PauseGame();
    /// The game is back.
    virtual void ResumeGame();
    /// The game has to start anew. The player is told so between battles.
    bool m_startsAnew = false;
    /// The player has come to a screen or back to the game, and others have given fragments meanwhile. What
    /// comes later waits until the next time, so that it is told together.
    bool m_tellsOfGifts = false;

    // --- Battles.

    void StartBattlesFrom(UIComponent* surface, MakeBattle make = {}) override;
    /// None where no battle begins.
    UIComponent* BattleSurface() const;
    /// While something lies over that surface it doesn't move.
    void EnableCamp(bool enabled);
    /// The right strip has begun to roll. An army that isn't full is pointed out first.
    void ChangeToBattleState(bool autoRolled);
    void GrowBattlefields(Delegate<void()> then) override;
    void ResizeBattlefields(int rank, Delegate<void()> then) override;
    /// The same at once, and the camp as well, whatever has changed the player's record.
    void FitBattlefields();
    /// Home, or into the next battle while that goes on by itself.
    void ExitedBattleState();
    void GoHome(GameMode mode = GameMode::PVP) override;
    /// A screen between battles is there: opens what waits before it, then has it come in, and lets fly what
    /// the player has won. Answers who does that, as long as the screen holds it.
    FlyingResourcesManager* Welcome(BmState* home, Delegate<void()> comeIn);
    bool TakeAutoRoll() override;
    void LeaveBattle(Delegate<void()> next) override;
    bool CanLeaveBattle() const override;
    State* MakeFoundOffer(BattleState* battle, const ShopBlock* offer, bool isTargeted) override;
    void MakeRoomForResult() override;
    /// The player watches them: a screen over their battle would take one of them for the player.
    bool DoOthersFight() const;
    /// Of what the last battle has left, before the army stands on it again.
    static void ClearBattlefield();

    // --- Armies. One is shown: that of the open screen's mode.

    /// To which the field of the shown army has grown: the player's rank, or the saga's region.
    int ArmyRank() const;
    void ChangeToDifferentArmyslots(GameMode type) override;
    void ArtifactsChanged() override;
    void ShowArmyOf(Data::LevelData* army, int rank) override;
    void ShowOwnArmy() override;
    bool IsCampFree() const override;

    // --- Parts of some screens that others show, too: LobbyFavours.cpp.

    State* MakeClanChat(const IBmState& clans, UIComponent* content) override;
    void SeeClanChat() override;
    Corbeline::RequestCallbacks HoldingClanChat(const Corbeline::RequestCallbacks& callbacks) override;
    ArmyScreen* MakeArtifactTab(ArmyEditState* editor, UIComponent* container) override;
    void AddRaidScore(UIComponent* row, const Data::TeamDataObject& clan) override;
    UIComponent* AddQuestsButton(UIComponent* parent, const UIPlace& place, BmState* screen) override;

    Link<EdgeButtons> m_edgeButtons{Self()};
    /// Through which the server tells what can't wait.
    Link<Centrifugo::CentrifugoWebsocketProtobuf> m_realtimeConnection{Self()};

  protected:
    /// The buttons along the edges, over all that runs in the lobby.
    virtual std::span<const EdgeButton> Edges() const { return {}; }
    /// Commanders lead armies here, and what they know counts.
    virtual bool HasCommanders() const { return false; }
    /// A battle has to look at the army's size first.
    virtual void ClearForBattle() {}
    /// The player has come to a place. The action falls away with the screen there.
    void CallActionThere(State* screen);

  private:
    void RegisterActions();
    void LookForGifts();
    void SetupButtons(const Any& setup);
    LobbyHomeState* Home() const;

    // --- The army.
    void CreateArmy();
    void HoldBackSeasonRewards() const;
    void CreateBackground();
    void LoadLevel(Data::LevelData* levelData);
    void PutUpLevel(int rank, bool assemble = true);
    void UpdateArtifacts();
    void ArtifactSlotChangedOnArmy(const ArtifactChangedEvent& change);
    void ChangeLevel(int index);
    void ParentArmyToScroller();
    void SetArmyParent(TransformC* parent);
    void ChangeLeftSlide();
    void LeftSideScrollStarted();
    void LeftSideScrollEnded();
    void UpdateZoomLevelsOnArmyChange();

    // --- Battles.
    void ProceedToBattle(bool autoRolled);

    // --- The server.
    void CreateMidnightTimer();
    void FetchNewDay();
    void CreateRealtimeConnection();
    void RefreshRealtimeConnectionToken();
    void UserRealtimeMessageReceived(Data::UserChannelMessage* message);
    void UpdateRations();
    void UpdateSagaPrice() const;
    void TellNewSeason();

    Armies m_levels, m_eventLevels;
    Link<Data::LevelData> m_heldLevelData{Self()};
    Handle<TransformC> m_presetScrollerTc;
    Handle<UIComponent> m_campSurface;
    bool m_isCampEnabled = true;
    Dropped<MakeBattle> m_makeBattle{Self()};
    std::optional<LobbyPlace> m_placeAfterBattle;
    const char* m_actionThere = nullptr;
    Dropped<Any> m_actionsData{Self()};
    Link<QuestBanners> m_questBanners{Self()};
    Link<UserRealtimeChannel> m_userChannel{Self()};
    Handle<HttpC> m_tokenRequest;
    Handle<Corbeline::UINoticePopup> m_reloginUI;
    Handle<UILobbyEdges> m_edges;
    bool m_isScrolling = false, m_isSetupLocked = false;
    int m_rankBeforeBattle = 0;
};

}  // namespace Brindlemark
