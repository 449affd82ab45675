#pragma once

#include "common/BmState.h"
#include "meta/shop/ShopCards.h"

namespace Corbeline {
class ServerProduct;
}

namespace Brindlemark {

class UIRollOfferContainer;

/// What a search for an opponent may find instead: a wagon that is opened with a tap, and sells what is in
/// it. Bought or declined, it ends in the lobby.
class RollOfferState final : public BmState {
  public:
    TYPE_NAME(RollOfferState)
    static constexpr const char *ACTION_CONFIRM_PURCHASE = "ACTION_CONFIRM_PURCHASE",
                                *ACTION_NO_THANKS_PRESSED = "ACTION_NO_THANKS_PRESSED";
    /// A targeted one was chosen for this player.
    void Construct(BmState* battle, const ShopBlock* block, bool isTargeted);
    void Enter() override;
    void Execute() override;
    void Exit() override;

    const ShopOffer& Offer() const { return m_offer; }
    bool IsTargeted() const { return m_targetedOffer; }
    /// Takes no decision, so there is nothing to decline.
    bool IsFree() const;

  private:
    /// With the card that lies over it. Nobody wants to see the offer again once it was bought.
    void CloseWagon();
    void MakeUnitsPartyHard();
    void NoThanksPressed();
    void Decline();
    void ConfirmPurchase();
    void WatchAd();
    void StartInGameCurrencyPurchase();
    void StartIapPurchase();
    Ref<Corbeline::ServerProduct> Product() const;
    void ShowButtons();
    void ReturnToLobby();

    Link<BmState> m_battle{Self()};
    Dropped<ShopOffer> m_offer{Self()};
    bool m_targetedOffer = false;
    /// The player has decided, and waits for what follows.
    bool m_isDecided = false;
    Link<UIRollOfferContainer> m_rollOfferContainer{Self()};
};

}  // namespace Brindlemark
