#pragma once

#include "common/BmState.h"
#include "meta/offers/OfferCarouselView.h"

class WebShopItems;

namespace Brindlemark {

/// Shows what the player has bought in the web shop and got since, once.
class WebshopOfferState final : public BmState {
  public:
    TYPE_NAME(WebshopOfferState)
    /// Calls back when the player has seen it.
    void Construct(BmState* screen, Delegate<void()> then);
    void Enter() override;
    void Execute() override;
    void Exit() override;

  private:
    void AddGoods(UIComponent* place, const WebShopItems& goods);
    void Close();
    Link<UIOfferCarousel> m_webshopOfferUI{Self()};
    Dropped<Delegate<void()>> m_then{Self()};
    bool m_hasNothing = false;
};

}  // namespace Brindlemark
