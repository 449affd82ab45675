#pragma once

#include <unordered_set>

#include "meta/battle/BattleState.h"

namespace Brindlemark {

class GenericItemData;
class SagaEncounterConfig;
class UICGachaRewardBase;
class UISagaBattleState;

namespace Data {
class ClaimedGachaData;
class ClaimedPlayerGachaData;
class MatchStartDataAndAdditionalParameters;
class SagaMatchStartDataObject;
enum class SagaButtonState;
}  // namespace Data

/// How the rewards of an encounter are shown.
struct SagaDebrief {
    /// With the result. A chest is one thing there.
    std::vector<Ref<GenericItemData>> shown;
    /// After it: what comes out of chests, and all that the player never had before.
    std::vector<Ref<Data::ClaimedGachaData>> revealed;
    /// Unit groups that the player may have from now on. They are shown last.
    std::vector<std::string> unlocked;

    static SagaDebrief Of(const Data::ClaimedPlayerGachaData& rewards,
                          const std::unordered_set<std::string>& ownedItems);
};

/// A battle of the saga. The player first sees the army that waits there and can change the own one; the
/// fight is paid for when it begins.
class SagaBattleState final : public BattleState {
  public:
    TYPE_NAME(SagaBattleState)
    static constexpr const char *ACTION_TRY_AGAIN = "ACTION_TRY_AGAIN",
                                *ACTION_TRY_AGAIN_AND_GO_TO_INVENTORY =
                                    "ACTION_TRY_AGAIN_AND_GO_TO_INVENTORY",
                                *ACTION_USE_POWER_STONES = "ACTION_USE_POWER_STONES",
                                *ACTION_UPDATE_SAGA_BUTTON_STATE = "ACTION_UPDATE_SAGA_BUTTON_STATE";
    using Retry = Data::MatchStartDataAndAdditionalParameters;

    /// The player's next encounter, or one that is tried again.
    void Construct(const IBmState& shared, Lobby* lobby, TransformC* rightSlide,
                   const Retry* again = nullptr);

    bool IsRanked() const override { return false; }
    bool CountsForQuests() const override { return true; }
    bool IsFighting() const override { return m_isPaid && !m_ended; }
    UIBattleState* CreateMenu() override;
    void SearchOpponent() override;
    void ScrollFinished() override;
    void StartBattleManually() override;
    void SelectedArmyForBattle() override;
    void StartBattle() override;
    void CreateSurrenderButton() override;
    void SendResults() override;
    void ResultSendOk(HttpC* c) override;
    void CreateResultUI() override;
    void ResultsSeen() override;
    void CallExitAction() override;
    /// Battlefields of the saga grow with its regions.
    int GetPlayerRank() const override;

    /// What the next fight is paid with: energy, else an advertisement, else gems.
    Data::SagaButtonState Payment() const;
    /// In gems.
    int GemPrice() const;
    /// To the resource bar.
    void SendResourceFlying(const UICGachaRewardBase& reward);

    Link<SagaEncounterConfig> m_sagaEncounter{Self()};
    Dropped<SagaDebrief> m_debrief{Self()};

  private:
    Data::SagaMatchStartDataObject* KnownArmy() const;
    void TakeArmy(HttpC* c);
    void ShowArmy();
    void WatchAd();
    void PaymentTaken(HttpC* c);
    void TakeRewards(const Data::ClaimedPlayerGachaData& rewards);
    void TryAgain(int armyTab);
    UISagaBattleState& Menu() const;

    bool m_isPaid = false, m_won = false;
    /// Settled when the player begins: meanwhile energy may come.
    Data::SagaButtonState m_payment{};
    /// The army editor's tab that opens as soon as the opponent stands; -1 for none.
    int m_firstArmyTab = -1;
    std::vector<std::string> m_sentResources;
    /// Until the next one is there.
    static inline bool s_adsAvailable = true;
};

}  // namespace Brindlemark
