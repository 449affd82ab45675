#pragma once

#include "meta/battle/BattleState.h"

namespace Brindlemark {

class GenericItemData;
class UIHuntBattleState;

namespace Data {
class ClaimedGachaData;
class HuntContractDataObject;
class HuntEventDataObject;
class HuntMatchResultData;
class PlayerHuntDataObject;
}  // namespace Data

/// A battle for a hunt's contract. All contracts count what happens in it.
class HuntBattleState final : public BattleState {
  public:
    TYPE_NAME(HuntBattleState)
    void Construct(const IBmState& shared, Lobby* lobby, TransformC* rightSlide,
                   Data::HuntContractDataObject* contract, bool isAutoRolled);

    bool IsRanked() const override { return false; }
    UIBattleState* CreateMenu() override;
    void SearchOpponent() override;
    void SendResults() override;
    void ResultSendOk(HttpC* c) override;
    bool IsResultKnown() const override { return m_result; }
    void CreateResultUI() override;
    void ResultsSeen() override;
    void CallExitAction() override;

  private:
    /// The contract's own. None once it has ended, even if the next one has begun.
    const Data::HuntEventDataObject* Event() const;
    void ShowOpponent();
    void BeginNewContracts();
    void SplitTownReward();
    void ShowRewards();
    /// The map, if there is something new on it, and then what the town gives.
    void ShowTown();
    void Refused();
    UIHuntBattleState& Menu() const;

    Link<Data::HuntContractDataObject> m_contract{Self()};
    /// As it was when the battle began.
    Link<Data::HuntEventDataObject> m_hunt{Self()};
    Link<Data::PlayerHuntDataObject> m_oldProgress{Self()};
    Link<Data::HuntMatchResultData> m_result{Self()};
    /// Revealed on its own, after the way there.
    Link<Data::ClaimedGachaData> m_townReward{Self()};
    bool m_hasSearched = false, m_isNewTown = false;
};

}  // namespace Brindlemark
