#pragma once

#include "meta/battle/UIModeBattleState.h"

namespace Brindlemark {

class SagaBattleState;
class SagaEncounterConfig;

/// The start button tells what the fight costs.
class UISagaBattleState final : public UIModeBattleState {
  public:
    TYPE_NAME(UISagaBattleState)
    void Construct(SagaBattleState* state, const SagaEncounterConfig* encounter);

    void CreateStartAndExitBattleButtons(bool isBattleEnabled, bool isExitEnabled) override;
    void CreateBattleResultText(BattleFight::EndResult endResult) override;
    /// As it is now.
    void ShowPrice();
    void CreateSagaResultUI(bool won);

  protected:
    UICPlayerBanner* MakeOpponentBanner(const UIPlace& place, Data::PlayerProfileData* profile) override;

  private:
    Link<SagaBattleState> m_sagaBattle{Self()};
    Link<const SagaEncounterConfig> m_sagaEncounter{Self()};
};

}  // namespace Brindlemark
