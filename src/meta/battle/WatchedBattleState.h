#pragma once

#include "common/Actions.h"
#include "meta/battle/BattleState.h"
#include "meta/battle/ModeBattles.h"
#include "meta/battle/UIBattleState.h"
#include "meta/field/Lobby.h"

namespace Brindlemark {

/// A battle of whichever kind that counts for nothing. The server doesn't hear how it ends, and with a touch
/// after the end the player is in the lobby again.
template <class Battle>
class WatchedBattle : public Battle {
  public:
    bool IsRanked() const override { return false; }
    void StartBattle() override {
        Battle::StartBattle();
        if constexpr (std::is_same_v<Battle, BattleState>) this->RemoveAction(Actions::BACK);
    }
    /// The armies go on celebrating, since there is no result to be shown.
    void SendResults() override { this->m_menu->ProceedOnTouch(); }
    bool IsResultKnown() const override { return false; }
    void CallExitAction() override { this->m_parentBasestate->m_modeBattles->EndWatched(); }

  protected:
    /// Both armies have room, whoever of the two has come further.
    int FieldRank() const override {
        const int rank = Battle::FieldRank();
        return this->m_opponentProfile ? std::max(rank, this->m_opponentProfile->rank) : rank;
    }
    void CountForAbilities() override {}
};

using WatchedBattleState = WatchedBattle<BattleState>;

}  // namespace Brindlemark
