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
    void ShowOpponent();
    void BeginNewContracts();
    void SplitTownReward();
    void ShowRewards();
    /// The map, if there is something new on it, and then what the town gives.
    void ShowTown();
    void Refused();
    UIHuntBattleState& Menu() const;
    void Unlink() override;

    Ref<Data::HuntContractDataObject> m_contract;
    /// As it was when the battle began.
    Ref<Data::HuntEventDataObject> m_hunt;
    Ref<Data::PlayerHuntDataObject> m_oldProgress;
    Ref<Data::HuntMatchResultData> m_result;
    /// Revealed on its own, after the way there.
    Ref<Data::ClaimedGachaData> m_townReward;
    bool m_hasSearched = false, m_isNewTown = false;
};

}  // namespace Brindlemark
