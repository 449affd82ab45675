#pragma once

#include "meta/ads/AdOfferButton.h"

namespace Brindlemark {

class BmState;

namespace Data {
class MatchStartDataObject;
}

/// Multiplies a victory's gold, for an advertisement.
class UIGoldAdButton final : public UIAdOfferButton {
  public:
    TYPE_NAME(UIGoldAdButton)
    /// Beside the gold's cell. The listener gets the gold that has come besides.
    void Construct(UIComponent* cell, BmState* screen, const Data::MatchStartDataObject* match,
                   Delegate<void(int)> earned);

  private:
    void WatchAd();
    void AskForGold();

    Link<BmState> m_screen{Self()};
    Link<const Data::MatchStartDataObject> m_match{Self()};
    Dropped<Delegate<void(int)>> m_earned{Self()};
};

}  // namespace Brindlemark
