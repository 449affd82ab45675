#pragma once

#include "common/BmState.h"
#include "net/IAPManager.h"

namespace Brindlemark {

class UIFramedPopup;

/// Buys something for real money:
///
///     BuyInStore(this, product, {this, &ConfirmPurchaseState::StoreHasAnswered});
///
/// Answers false when the store doesn't have it now, or when there is no such product. Of purchases that were
/// paid earlier, the first one is finished instead, unless the server refuses it. The player has read what
/// went wrong, if anything did, before it calls back with none. What somebody has to approve first may still
/// come.
using StoreAnswer = Delegate<void(Corbeline::FinishedPurchase*, bool isDeferred)>;
bool BuyInStore(BmState* screen, const Corbeline::ServerProduct* product, const StoreAnswer& done);

/// Grants what was paid for when the game ended, and shows it.
class FinishPendingPurchasesState final : public BmState {
  public:
    TYPE_NAME(FinishPendingPurchasesState)
    void Construct(BmState* screen);
    void Enter() override;
    void Exit() override;

  private:
    void BackAfterIAPPurchase(Corbeline::FinishedPurchase* purchase,
                              Corbeline::IAPPurchaseDialogueReturnState state);

    Link<BmState> m_screen{Self()};
    Link<UIFramedPopup> m_ui{Self()};
};

/// Takes over what the server has granted, shows it, and lets it fly to the resource bar.
void ShowStorePurchase(BmState* screen, const Corbeline::FinishedPurchase& purchase,
                       const Delegate<void()>& then);

}  // namespace Brindlemark
