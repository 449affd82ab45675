#pragma once

#include "meta/battle/BattleState.h"

namespace Brindlemark {

/// One of the nine battles that lead new players into the game. Who waits there, and what it brings, is
/// always the same. It ends a lesson of its own; all that is explained around it are others.
class FtueBattleState final : public BattleState {
  public:
    TYPE_NAME(FtueBattleState)
    bool IsRanked() const override { return false; }
    void SearchOpponent() override;
    void StartBattle() override;
    void CreateSurrenderButton() override;
    void SendResults() override;
    void ResultSendOk(HttpC* c) override;

  protected:
    /// The first one is introduced when the opponent is there.
    bool MayCountDown() const override;

  private:
    /// From 0 to 8.
    int Number() const;

    // As the server counts them: anew from the first rank on.
    int m_army = 0, m_rank = 0;
    /// When it was first asked whether the countdown may begin.
    mutable std::optional<double> m_landedAt;
};

}  // namespace Brindlemark
