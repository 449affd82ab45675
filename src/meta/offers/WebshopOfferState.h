#pragma once

#include "app/BmState.h"
#include "meta/offers/OfferCarouselView.h"

class WebShopItems;

namespace Brindlemark {

/// Shows what the player has bought in the web shop and got since, once.
class WebshopOfferState final : public BmState {
  public:
    TYPE_NAME(WebshopOfferState)
    /// Over the lobby's screen, if there is something to show. Answers whether there is, and calls back when
    /// it was seen.
    static bool OpenIfNeeded(BmState* screen, const Delegate<void()>& then);
    void Construct(BmState* screen, Delegate<void()> then);
    void Enter() override;
    void Execute() override;
    void Exit() override;

  private:
    void AddGoods(UIComponent* place, const WebShopItems& goods);
    void Close();
    void Unlink() override;
    Ref<UIOfferCarousel> m_webshopOfferUI;
    Delegate<void()> m_then;
    bool m_hasNothing = false;
};

}  // namespace Brindlemark
