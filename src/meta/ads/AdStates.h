#pragma once

#include "app/BmState.h"

namespace Brindlemark {

// Screens during which an advertisement may cover the game.

class AdSequenceState : public BmState {
  public:
    TYPE_NAME(AdSequenceState)
};

class RollOfferState : public BmState {
  public:
    TYPE_NAME(RollOfferState)
};

class ConfirmAdPopupState : public BmState {
  public:
    TYPE_NAME(ConfirmAdPopupState)
    /// Set whenever the game goes to the background or comes back; who has seen it clears it.
    static inline bool applicationPaused = false;
};

}  // namespace Brindlemark
