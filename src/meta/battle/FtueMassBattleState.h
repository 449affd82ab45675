#pragma once

#include "meta/battle/ExhibitionBattles.h"

namespace Brindlemark {

/// The first thing that new players see: two great armies fight, and nobody has to do anything. A lesson
/// speaks before it and after it, and tells the battle when to go on.
class FtueMassBattleState final : public ExhibitionBattleState {
  public:
    TYPE_NAME(FtueMassBattleState)
    /// None when the server has no such battle.
    static ExhibitionBattleDataObject* Armies();
    /// Ahead of the battle, which then begins at once. False when there is nothing to pack.
    static bool PackArmies(Delegate<void()> done);

    UIBattleState* CreateMenu() override;
    void Exit() override;
    void BerserkTimerUpdate() override;
    void SendResults() override {}
    bool UnitsHaveHealthBars() const override { return false; }
    void FightEnded(EndResult result) override;

    bool IsReady() const { return m_subState == BattleSubState::PACKING; }
    void Begin() { m_mayBegin = true; }
    bool IsOver() const { return m_ended; }
    /// To the lobby.
    void Leave();
    bool IsLeaving() const { return m_isLeaving; }

  protected:
    bool MayCountDown() const override { return m_mayBegin; }
    bool ShowsPlayers() const override { return false; }
    void CountForAbilities() override;

  private:
    bool m_mayBegin = false, m_isLeaving = false;
};

}  // namespace Brindlemark
