#pragma once

#include "battle/modes/BattleFight.h"
#include "battle/modes/ScreenShake.h"

class EventC;
class HttpC;
class TransformC;

namespace Brindlemark {

class ArtifactMiniIcon;
class BaseState;

/// A battle as the player sees it, from the search for an opponent to the result. This is the ranked one;
/// other kinds derive from it.
///
/// The lobby's strip of battlefields rolls meanwhile. Once the opponent's army is ready, the strip lands on
/// its field, the army's units hop, and the countdown begins.
class BattleState : public BattleFight {
  public:
    TYPE_NAME(BattleState)
    /// The slide is that on which the opponent's army lands.
    void Construct(const IBmState& shared, BaseState* lobby, TransformC* rightSlide);

    void Enter() override;
    void Execute() override;
    void Exit() override;
    void BattleStateUpdate() override;
    void StartBattle() override;

    // --- Steps that other kinds of battles replace.
    virtual void SearchOpponent();
    virtual void CreateOpponentLevel();
    /// The opponent stands on the field.
    virtual void ScrollFinished();
    virtual void SendResults();
    virtual void CreateResultUI();
    virtual void LandingJump(const Any& inertia, BrindlemarkLevel* level, bool isLeft);

    void SetArtifactMiniIconActivePulseState(const std::string& artifactID, bool enemy, bool active) override;
    void ActivationPulseOnArtifactMiniIcon(const std::string& artifactID, bool enemy) override;

    /// The levels of both armies' units, until the fight begins.
    void CreateBannersIfNeeded();

    Ref<UIBattleState> m_menu;
    Ref<Data::MatchStartDataObject> m_matchData;
    Ref<Data::MatchResponseDataObject> m_matchResultData;
    Ref<Data::PlayerProfileData> m_opponentProfile;
    bool m_rankedUp = false, m_rankedUpLeague = false;

  protected:
    /// The player sees the opponent before the fight and may choose another army. Set before the battle is
    /// entered.
    bool m_editArmyBeforeBattle = false;
    void TakeOpponent(const Data::MatchDataObject& match);
    void BerserkUp(int stacks) override;
    void FightEnded(EndResult result) override;
    bool IsSlowDownAreaTouched() const override;
    void Unlink() override;

  private:
    // --- The way to the fight.
    void RegisterActions();
    void PackPlayerArmy(bool isLast);
    void PackUnits(BrindlemarkLevel& level, Data::LevelData& army, int rank, int encounter, bool isLast);
    void SearchOpponentOk(HttpC* c);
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
    void LevelPresetChanged();
    void EndArmyChoice();
    void StartBattleManually();
    void ExitBattleBeforeStarting();

    // --- The result.
    void ResultSendOk(HttpC* c);
    void CheckRankupProgress(int newRating);
    void CheckLeagueRankupProgress(int newRating);
    void UpdatePlayerData();
    void ResultsUpdate();
    void LeaveField();

    Ref<BaseState> m_parentBasestate;
    /// For the opponent's army.
    Handle<HttpC> m_levelRequest;
    Handle<TransformC> m_scrollParentRight, m_scrollTCRight;
    bool m_opponentPack = false, m_allPacked = false;
    bool m_bannersCreated = false;
    bool m_resultUICreated = false, m_resultUIFinished = false, m_transitioningFromBattleState = false;
    int m_rightLandingJumpInProgressUnitCount = 0;
    double m_endTime = 0;  ///< of the fight, in the game's time since the battle was entered
    GameplayCameraScreenShakeState m_gamePlayCameraScreenShake;
};

}  // namespace Brindlemark
