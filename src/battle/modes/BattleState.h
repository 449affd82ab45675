#pragma once

#include "app/BmState.h"

namespace Brindlemark {

/// The base of all battle screens.
class BattleState : public BmState {
  public:
    TYPE_NAME(BattleState)
    bool m_ended = false;
    /// The game has to start anew as soon as the battle is over.
    bool m_restartRequired = false;
};

}  // namespace Brindlemark
