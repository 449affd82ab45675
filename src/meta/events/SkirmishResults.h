#pragma once

#include "meta/battle/UIModeResults.h"

namespace Brindlemark {

class UICSkirmishRewards;

/// A mark for each wave of a challenge. After the last one comes the event's path, on which the player gets
/// on by a step; that waits for the server's rewards.
class UIBlockSkirmishBattleResults final : public UIModeResults {
  public:
    TYPE_NAME(UIBlockSkirmishBattleResults)
    void Construct(UIComponent* container, int wave, bool won);
    void Open() override;
    /// Of the whole challenge.
    void RewardsAreThere();

    /// The battle's result makes room.
    Dropped<Delegate<void()>> m_tweenResultText{Self()};
    /// It tells of the challenge from now on.
    Dropped<Delegate<void()>> m_tweenCompleteTexts{Self()};

  protected:
    void FinishStage() override;

  private:
    UICanvas* AddMark(UIComponent* row, int wave);
    void MarksAreIn();
    void ShowRewards();

    Handle<UICanvas> m_marks;
    Handle<UICSkirmishRewards> m_rewardBar;
    int m_wave = 0;
    bool m_won = false, m_hasRewards = false, m_areMarksIn = false;
};

}  // namespace Brindlemark
