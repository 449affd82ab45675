#pragma once

#include "meta/battle/UIModeBattleState.h"

namespace Brindlemark {

namespace Data {
class ClaimedPlayerGachaData;
}  // namespace Data

/// Tells which wave of which challenge it is, before the fight and after it.
class UISkirmishBattleState final : public UIModeBattleState {
  public:
    TYPE_NAME(UISkirmishBattleState)
    /// Both count from 0.
    void Construct(BattleState* state, int wave, int day);
    void CreateSkirmishEnterUI();

    void CreateBattleResultText(BattleFight::EndResult endResult) override;
    void CreateSkirmishResultUI(bool won);
    /// Of the whole challenge. They may come before its result is shown.
    void SetBattleRewards(Data::ClaimedPlayerGachaData* rewards);
    /// The challenge is completed: the result tells that instead of the wave.
    void TweenCompleteTextsIn();

  protected:
    UICPlayerBanner* MakeOpponentBanner(const UIPlace& place, Data::PlayerProfileData* profile) override;

  private:
    std::string WaveText() const;

    Handle<UITextBase> m_waveText;
    Link<Data::ClaimedPlayerGachaData> m_rewards{Self()};
    int m_wave = 0, m_day = 0;
};

}  // namespace Brindlemark
