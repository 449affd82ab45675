#pragma once

#include "common/BmState.h"
#include "meta/raids/RaidKind.h"

class UIComponent;

namespace Brindlemark {

class UIRaidBoard;
class UIWholeScreen;

/// The boss, the time that is left and who fought, over the whole screen.
class RaidOverviewState final : public BmState {
  public:
    TYPE_NAME(RaidOverviewState)
    void Construct(const IBmState& shared, const RaidKind& kind);
    void Enter() override;
    void Execute() override;
    void Exit() override;

  private:
    void ShowBoard();
    void Leave();
    void ExplainBoss();

    const RaidKind* m_kind = nullptr;
    Link<UIWholeScreen> m_ui{Self()};
    Handle<UIComponent> m_place;  ///< of the board
    Handle<UIRaidBoard> m_board;  ///< none until it was loaded
    int m_ticks = 0;
};

}  // namespace Brindlemark
