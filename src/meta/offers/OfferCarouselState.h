#pragma once

#include <map>
#include <optional>
#include <set>

#include "common/BmState.h"
#include "meta/offers/OfferCarouselView.h"
#include "meta/shop/ShopCards.h"

namespace Brindlemark {

class UIPriceButton;

/// Shows the shop's offers in a row, from which they can be bought at once. Afterwards all of them were seen.
class OfferCarouselState final : public BmState {
  public:
    TYPE_NAME(OfferCarouselState)
    /// Those that the player has yet to see; the first one after a login has all that there are. Closes by
    /// itself when there is nothing to show.
    void Construct(BmState* lobby, Delegate<void()> exitAction);
    void Enter() override;
    void Execute() override;
    void Exit() override;

  private:
    std::vector<UIOfferCarousel::Card> Cards();
    std::optional<ShopOffer> FindOffer(const std::string& id) const;
    void AddOffer(UIComponent* place, const ShopOffer& offer);
    void PurchaseOffer(const std::string& id);
    void Refresh();
    void Close();

    Link<UIOfferCarousel> m_offerCarouselUI{Self()};
    std::vector<std::string> m_itemList, m_popupOfferItemList;
    Dropped<std::map<std::string, Handle<UIPriceButton>>> m_buttons{Self()};
    Dropped<std::map<std::string, ShopOffer>> m_boughtOffers{Self()};
    std::set<std::string> m_pendingPurchases;
    bool m_isEmpty = false;
    Dropped<Delegate<void()>> m_exitAction{Self()};
};

/// The same one after the other, as questions whether to buy. Those that are declined get a badge in the
/// shop.
class OfferingState final : public BmState {
  public:
    TYPE_NAME(OfferingState)
    void Construct(BmState* lobby, Delegate<void()> doneCallback);
    void Enter() override;

  private:
    void ShowOffer();
    void Close();
    Dropped<Delegate<void()>> m_doneCallback{Self()};
};

/// There are offers that the player has yet to see.
bool AreThereOffers();
/// Opens whichever of the two the shop wants over the lobby's screen, and calls back when they were seen.
void OpenOffers(BmState* screen, const Delegate<void()>& then);

}  // namespace Brindlemark
