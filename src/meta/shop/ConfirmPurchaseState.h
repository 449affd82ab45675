#pragma once

#include "app/BmState.h"

namespace Brindlemark {

enum class PurchaseConfirmationState {
    Considering,
    WaitingServerResponse,
    PurchaseCompleted,
    ErrorOnPurchase
};

/// The player thinks about buying something from the shop, or buys it. The shop doesn't change meanwhile.
class ConfirmPurchaseState : public BmState {
  public:
    TYPE_NAME(ConfirmPurchaseState)
    PurchaseConfirmationState m_currentPurchaseState = PurchaseConfirmationState::Considering;
};

}  // namespace Brindlemark
