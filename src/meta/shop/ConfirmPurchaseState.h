#pragma once

#include "common/BmState.h"
#include "meta/player/ShopDataManager.h"
#include "meta/shop/ShopCards.h"

namespace Corbeline {
class FinishedPurchase;
}

namespace Brindlemark {

class UIConfirmPurchaseState;
class UIPriceButton;

namespace Data {
class ClaimedPlayerGachaData;
}

enum class PurchaseConfirmationState {
    Considering,
    WaitingServerResponse,
    PurchaseCompleted,
    ErrorOnPurchase
};

/// How one ends. What somebody has to approve first may still come.
enum class PurchaseEnd { Declined, Failed, Deferred, Bought };

/// Takes the player through a purchase: asks, has it paid, shows what has come and lets it fly to the
/// resource bar:
///
///     ConfirmPurchaseState::Open(this, item, {this, &OffersState::Refresh});
///
/// It runs in the sub-machine of the screen, which is free again when it calls back. The shop doesn't change
/// meanwhile.
class ConfirmPurchaseState final : public BmState, public ShopPurchase {
  public:
    TYPE_NAME(ConfirmPurchaseState)
    using Then = Delegate<void(PurchaseEnd)>;

    /// A screen that shows the goods itself has the player's yes already: the button that was pressed there
    /// takes the place of the question. The source is for the analytics.
    static void Open(BmState* screen, const PurchasableItem& item, Then then = {},
                     UIPriceButton* pressed = nullptr, const char* source = "shop_offer");

    void Construct(BmState* screen, const PurchasableItem& item, Then then, UIPriceButton* pressed,
                   const char* source);
    void Enter() override;
    void Execute() override;
    void Exit() override;
    bool HasBegun() const override {
        return m_currentPurchaseState != PurchaseConfirmationState::Considering;
    }

    PurchaseConfirmationState m_currentPurchaseState = PurchaseConfirmationState::Considering;

  private:
    void ConfirmPressed();
    void Pay();
    void PayInStore();
    // The player may have left meanwhile, but has paid all the same.
    void StoreHasAnswered(BmState* screen, Corbeline::FinishedPurchase* purchase, bool isDeferred);
    void ServerConfirmationReceived(BmState* screen, const ShopOffer& offer, HttpC* answer);
    void Leave();
    void End(PurchaseEnd end);
    void ShowThatItWaits();
    /// What messages stand over.
    const UIComponent* Face() const;

    Link<BmState> m_screen{Self()};
    Dropped<ShopOffer> m_offer{Self()};
    Dropped<Then> m_then{Self()};
    Handle<UIPriceButton> m_pressed;
    bool m_isConfirmed = false;
    const char* m_source = "";
    Link<UIConfirmPurchaseState> m_view{Self()};
};

/// Takes over the server's answer to a purchase: what the player has now, and what the shop sells next. Then
/// shows the goods over the screen and calls back, unless the screen has ended.
void TakePurchase(BmState* screen, const PurchasableItem& bought, const Data::ClaimedPlayerGachaData& answer,
                  const Delegate<void()>& then);

}  // namespace Brindlemark
