#pragma once

#include "app/BmState.h"

namespace Brindlemark {

/// The base of all battle screens.
class BattleState : public BmState {
  public:
    TYPE_NAME(BattleState)
    bool m_ended = false;
};

}  // namespace Brindlemark
