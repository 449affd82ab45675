#pragma once

#include <optional>

#include "battle/modes/BattleFight.h"
#include "battle/modes/ScreenShake.h"
#include "meta/army/ArmyEditHost.h"

class EventC;
class HttpC;
class TransformC;

namespace Brindlemark {

class AbilityManager;
class ArtifactMiniIcon;
class FlyingResourcesManager;
class Lobby;
class UnitGroupNode;

namespace Data {
class EventLevelUpdateData;
}

/// A battle as the player sees it, from the search for an opponent to the result. This is the ranked one;
/// other kinds derive from it.
///
/// The lobby's strip of battlefields rolls meanwhile. Once the opponent's army is ready, the strip lands on
/// its field, the army's units hop, and the countdown begins.
class BattleState : public BattleFight, public ArmyEditHost {
  public:
    TYPE_NAME(BattleState)
    /// The slide is that on which the opponent's army lands.
    void Construct(const IBmState& shared, Lobby* lobby, TransformC* rightSlide, bool isAutoRolled = false);

    void Enter() override;
    void Execute() override;
    void Exit() override;
    void BattleStateUpdate() override;
    void StartBattle() override;

    /// For the player's rating. All other kinds say no.
    virtual bool IsRanked() const { return true; }
    bool CountsForQuests() const override { return IsRanked(); }
    /// Both armies are known, and nothing is needed of the server until one has won.
    virtual bool IsFighting() const { return m_opponentPack && !m_ended; }
    /// Its player data are those of one of them.
    virtual bool IsBetweenOthers() const { return false; }

    // --- Steps that other kinds of battles replace, in their order. What they do for the rating is
    // RankedMatch's.
    virtual UIBattleState* CreateMenu();
    /// Ends in TakeOpponent().
    virtual void SearchOpponent();
    virtual void CreateOpponentLevel();
    /// The opponent stands on the field.
    virtual void ScrollFinished();
    /// The player has seen the opponent and begins the fight, or asks for it.
    virtual void StartBattleManually();
    /// The army is as it will fight.
    virtual void SelectedArmyForBattle();
    virtual void CreateSurrenderButton();
    virtual void SendResults();
    virtual void ResultSendOk(HttpC* c);
    /// All is there that CreateResultUI() shows.
    virtual bool IsResultKnown() const;
    virtual void CreateResultUI();
    /// The player has seen the result. Ends in CallExitAction().
    virtual void ResultsSeen();
    /// Home, or wherever the battle was begun.
    virtual void CallExitAction() { CallAction(ACTION_EXIT_BATTLE_STATE); }
    virtual void LandingJump(const Any& inertia, BrindlemarkLevel* level, bool isLeft);

    void SetArtifactMiniIconActivePulseState(const std::string& artifactID, bool enemy, bool active) override;
    void ActivationPulseOnArtifactMiniIcon(const std::string& artifactID, bool enemy) override;
    void ProgressKillQuests(const std::string& unitName) override;
    void ShowBlizzard(bool enemy, bool withWind) override;

    // --- The player may edit the army once the opponent is there.
    UIMenuComponents* Components() const override;
    bool IsFieldMoving() const override;
    void EditorOpened() override;
    void EditorClosed() override;

    // --- The player wants to go elsewhere.
    /// Not in a fight.
    bool CanBeLeft() const;
    /// After it, the player still reads the result.
    void LeaveBeforeFight();

    /// The levels of both armies' units, until the fight begins.
    void CreateBannersIfNeeded();

    /// Puts the army onto one of the strips, at the panel of that height, with which it then moves. The
    /// ground that it stands on is the owner's.
    static TransformC* PutOntoStrip(Entity* owner, BrindlemarkLevel& army, TransformC* strip, float height);

    /// The player holds an ability over the field, which almost stands still in this tick.
    void ApplyDragAbilitySlow();

    Link<UIBattleState> m_menu{Self()};
    Link<AbilityManager> m_abilityManager{Self()};
    Link<Data::MatchStartDataObject> m_matchData{Self()};
    Link<Data::MatchResponseDataObject> m_matchResultData{Self()};
    Link<Data::PlayerProfileData> m_opponentProfile{Self()};
    bool m_rankedUp = false, m_rankedUpLeague = false;
    /// The player's best rating has come to a new reward.
    bool m_newTopCardThresholdReached = false;
    std::optional<int> m_keysWon;  ///< none for players without chests
    int m_manaWon = 0;
    /// For later tools: no result is shown, the battle is left as soon as the server has answered.
    bool m_debug = false;
    /// For later lessons with a battle of their own: it is about abilities, so the player has them.
    bool m_isAbilityFtue = false;

  protected:
    /// The player sees the opponent before the fight and may choose another army. Set before the battle is
    /// entered.
    bool m_editArmyBeforeBattle = false;
    /// An auto-roll was paid for this battle; its server does the same.
    bool m_isAutoRolled = false;
    /// Both armies are there. The fight waits for whoever has something to say first.
    virtual bool MayCountDown() const { return true; }
    /// Banners tell who fights.
    virtual bool ShowsPlayers() const { return true; }
    void SearchOpponentOk(HttpC* c);
    void TakeOpponent(const Data::MatchDataObject& match);
    /// Fetches what isn't there: the army's content, or the profile.
    void TakeOpponent(Data::LevelData* army, Data::PlayerProfileData* profile);
    /// In armies of high ranks the lowest units fight at the level of the others.
    virtual bool AreUnitsBoosted() const;
    virtual void PackPlayerArmy(bool isLast);
    void PackUnits(BrindlemarkLevel& level, Data::LevelData& army, int rank, int encounter, bool isLast);
    /// Abilities come after so many battles.
    virtual void CountForAbilities();
    void HandleQuestProgressionAfterBattle();
    /// The mode's armies, of which the current one fights, for a server that keeps them with the battle.
    Data::EventLevelUpdateData ArmiesFor(GameMode mode) const;
    void BerserkUp(int stacks) override;
    void FightEnded(EndResult result) override;
    bool IsSlowDownAreaTouched() const override;

    Link<Lobby> m_parentBasestate{Self()};
    Handle<TransformC> m_scrollParentRight;

  private:
    friend class RankedMatch;

    // --- The way to the fight.
    void RegisterActions();
    bool HasFoundOffer() const;
    Handle<State> m_foundOffer;
    void ProfileGetOk(HttpC* c);
    void LevelLoadOk(Data::LevelData* army);
    void LoadOpponent();
    void BattleAssetsPacked();
    void BringInOpponent();
    void AllAssetsHaveBeenPacked();
    /// None for an artifact that doesn't stand on the side's banner.
    ArtifactMiniIcon* FindArtifactMiniIcon(const std::string& artifactID, bool enemy) const;
    static void SetPhysics(const UnitGroup& group, bool enabled);

    // --- The choice of an army.
    void BeginArmyChoice();
    void ShowStartButtons();
    /// Where units can still be raised, it marks those that can.
    void ShowOwnLevels() const;
    void RemoveGroup(UnitGroupNode* group);
    void LevelPresetChanged();
    void EndArmyChoice();
    void ExitBattleBeforeStarting();

    // --- The result.
    void OpenRankPath();
    bool IsCelebrated() const;
    void ResultsUpdate();
    void LeaveField();

    Link<BattleWholeScreenEffects> m_wholeScreenEffects{Self()};
    Link<FlyingResourcesManager> m_flyingResourcesManager{Self()};
    /// For the opponent's army.
    Handle<HttpC> m_levelRequest;
    Handle<TransformC> m_scrollTCRight;
    bool m_opponentPack = false, m_allPacked = false;
    bool m_bannersCreated = false;
    bool m_resultUICreated = false, m_resultUIFinished = false, m_transitioningFromBattleState = false;
    int m_rightLandingJumpInProgressUnitCount = 0;
    double m_endTime = 0;  ///< of the fight, in the game's time since the battle was entered
    bool m_hasSeenEnd = false;
    GameplayCameraScreenShakeState m_gamePlayCameraScreenShake;
};

}  // namespace Brindlemark
