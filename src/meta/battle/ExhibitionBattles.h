#pragma once

#include "meta/battle/WatchedBattleState.h"

namespace Brindlemark {

class ExhibitionBattleDataObject;
class OpponentData;

/// Two others meet, and the player looks on: the army on the left stands where the player's stood.
class ExhibitionBattleState : public WatchedBattleState {
  public:
    TYPE_NAME(ExhibitionBattleState)
    void Construct(const IBmState& shared, Lobby* lobby, TransformC* rightSlide,
                   const Ref<ExhibitionBattleDataObject>& armies);
    void Enter() override;
    void StateDataUpdated() override;
    void SearchOpponent() override;
    void CreateOpponentLevel() override;
    void ScrollFinished() override;
    void CreateSurrenderButton() override {}

  private:
    bool AreUnitsBoosted() const override { return false; }
    void PackPlayerArmy(bool isLast) override;
    void Unlink() override;

    Ref<ExhibitionBattleDataObject> m_armies;
    Ref<Data::PlayerData> m_leftPlayer;
};

/// The player's own army, with all that it has, against that of another player.
class FriendlyMatchBattleState final : public WatchedBattleState {
  public:
    TYPE_NAME(FriendlyMatchBattleState)
    void Construct(const IBmState& shared, Lobby* lobby, TransformC* rightSlide,
                   const std::string& opponentId);
    void SearchOpponent() override;

  private:
    void Found(HttpC* c);
    void Refused();

    std::string m_opponentId;
};

}  // namespace Brindlemark
