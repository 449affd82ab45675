#pragma once

#include "meta/army/ArmyFieldState.h"

namespace Brindlemark {

/// The player moves the own army's groups just before a battle, in sight of the opponent.
class BattleEditorState final : public ArmyFieldState {
  public:
    TYPE_NAME(BattleEditorState)
    void Construct(const BmState& battle);
    void Enter() override;
    void Exit() override;

  private:
    void OpenInfo(UnitGroupNode& group);
};

}  // namespace Brindlemark
