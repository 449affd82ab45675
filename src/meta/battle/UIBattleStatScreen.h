#pragma once

#include "battle/modes/BattleFight.h"
#include "ui/widgets/Covers.h"

namespace Brindlemark {

class BattleState;

/// What each group has done in a battle: damage, what it took, healing and kills, the player's on the left.
class UIBattleStatScreen final : public UIWholeScreen {
  public:
    TYPE_NAME(UIBattleStatScreen)
    void Construct(BattleState* battle, Delegate<void()> exitAction);

    /// "99999", "123.5K", "250M".
    static std::string GetFormattedAmountText(float amount);

  private:
    void CreateTitle(BattleFight::EndResult result);
    void CreateBanners(BattleState& battle);
    void CreateTable(const BattleState& battle, bool isPlayer);
    void CreateExitButton(Delegate<void()> exitAction);
};

}  // namespace Brindlemark
